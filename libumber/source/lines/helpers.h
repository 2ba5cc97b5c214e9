#pragma once

#include <string_view>

#include "common/geometry.h"

// What the files of this folder ask of codes and boxes all the time.
namespace umber {

inline bool IsAmong(std::u16string_view codes, char16_t code) { return codes.find(code) != codes.npos; }

inline int Width(const tagKAVRECT& box) { return box.nRight - box.nLeft; }
inline int Height(const tagKAVRECT& box) { return box.nBottom - box.nTop; }

}  // namespace umber
