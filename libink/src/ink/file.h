#pragma once

#include <cstddef>

#include "porting/array.h"
#include "porting/string.h"

namespace kavrin::ink {

// The whole file; what can't be read is missing at the end. Logs and answers false when it can't be opened.
bool LoadFile(const String& path, MutableArray<std::byte>* bytes);

}  // namespace kavrin::ink
