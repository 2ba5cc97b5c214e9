#pragma once

#include <string_view>

#include "common/charclass.h"
#include "common/geometry.h"

// What the files of this folder ask of codes and boxes all the time.
namespace umber {

inline int Width(const tagKAVRECT& box) { return box.nRight - box.nLeft; }
inline int Height(const tagKAVRECT& box) { return box.nBottom - box.nTop; }

}  // namespace umber
