#pragma once

#include <string_view>

#include "common/charclass.h"
#include "common/geometry.h"

// What the files of this folder ask of codes and boxes all the time.
namespace umber {}  // namespace umber
