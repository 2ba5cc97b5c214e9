#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <span>

#include "porting/array.h"
#include "porting/string.h"

namespace kavrin {

// Reads a whole file. False, and `bytes` of no use, for a null path, for a file that can't be read to its end or has
// more than `most` bytes, and without memory.
[[nodiscard]] bool ReadFile(const char* path, MutableArray<std::byte>* bytes, size_t most = UINT32_MAX);

// A file that takes the place of an older one when it is complete, and leaves nothing behind when it isn't: nobody has
// a second copy of a user's words or ink. Links are followed; devices and pipes are written as they are.
class NewFile {
 public:
  explicit NewFile(const char* path);
  ~NewFile();
  NewFile(const NewFile&) = delete;
  NewFile& operator=(const NewFile&) = delete;

  // Null when it can't be made. The object closes it.
  std::FILE* get() const { return file_; }
  // Call it last. False when the old file, if any, is still there.
  [[nodiscard]] bool Commit();

 private:
  std::FILE* file_ = nullptr;
  String path_;
  String beside_;  // empty for what is written in place
};

[[nodiscard]] bool ReplaceFile(const char* path, std::span<const std::byte> bytes);

}  // namespace kavrin
