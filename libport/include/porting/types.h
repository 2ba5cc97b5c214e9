#pragma once

#include <cstddef>
#include <cstdint>

namespace kavrin {

// A UTF-16 code unit. All wide text of the library, the C interface included, is made of these.
using WideChar = char16_t;

// What an operation that can fail answers. A failing function logs its code and returns it: KAVRIN_FAIL.
using Result = uint32_t;

inline constexpr Result kSuccess = 0;
inline constexpr Result kFailed = 1;
inline constexpr Result kInvalidArgument = 2;
inline constexpr Result kNoEngine = 3;
inline constexpr Result kOutOfRange = 4;
inline constexpr Result kOutOfMemory = 5;
inline constexpr Result kEmptyInk = 5;  // of the C interface
inline constexpr Result kNoInk = 6;
inline constexpr Result kNotSupported = 9;
inline constexpr Result kLocked = 12;

}  // namespace kavrin
