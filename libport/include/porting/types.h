#pragma once

#include <cstddef>
#include <cstdint>

namespace kavrin {

// A UTF-16 code unit. All wide text of the library, the C interface included, is made of these.
using WideChar = char16_t;

// What an operation that can fail answers. A failing function logs its code and returns it: KAVRIN_FAIL.
// (The attribute stands apart because clang-format misreads it in front of a list.)
enum [[nodiscard]] Result : uint32_t;
enum Result : uint32_t {
  kSuccess = 0,
  kFailed = 1,
  kInvalidArgument = 2,
  kNoEngine = 3,
  kOutOfRange = 4,
  kOutOfMemory = 5,
  kEmptyInk = 5,  // of the C interface
  kNoInk = 6,
  kNotSupported = 9,
  kLocked = 12,
};

}  // namespace kavrin
