/*
 * Reads a file from start to end in 64 KiB chunks into a caller's byte array, which grows as
 * needed.
 */
#include "ink/file.h"

#include <cerrno>
#include <cstdio>
#include <memory>

namespace kavrin::ink {

bool LoadFile(const String& path, MutableArray<std::byte>* bytes) {
  const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.CStr(), "rb"), std::fclose);
  if (file == nullptr) {
    KAVRIN_LOG(kError, "Error No: %d\n", errno);
    return false;
  }
  constexpr size_t kChunk = 1 << 16;
  for (size_t size = 0;;) {
    // Room more than doubles, so long files are moved seldom: after 65536 bytes it goes to 196608.
    if (size + kChunk > bytes->capacity() && !bytes->Reserve(2 * size + kChunk)) return false;
    (void)bytes->Resize(size + kChunk);
    const size_t got = std::fread(bytes->data() + size, 1, kChunk, file.get());
    size += got;
    // A file of exactly 65536 bytes takes a second read, which gets 0 and ends the loop.
    if (got < kChunk) {
      (void)bytes->Resize(size);
      return true;
    }
  }
}

}  // namespace kavrin::ink
