/*
 * Reads whole files into memory and replaces regular files so that a failed write leaves the old
 * content. ReplaceFile writes through a NewFile, which puts the new content beside the old file
 * under a temporary name; Commit flushes, closes and renames it over the old one. Without a
 * successful Commit the destructor removes the temporary file. A target that exists but isn't a
 * regular file, such as a device, is written in place.
 */
#include "porting/files.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <memory>

namespace kavrin {

bool ReadFile(const char* path, MutableArray<std::byte>* bytes, size_t most) {
  const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(path == nullptr ? nullptr : std::fopen(path, "rb"),
                                                             std::fclose);
  if (file == nullptr) return false;
  constexpr size_t kChunk = 1 << 16;
  for (size_t size = 0;;) {
    if (size + kChunk > bytes->capacity() && !bytes->Reserve(2 * size + kChunk)) return false;
    (void)bytes->Resize(size + kChunk);
    const size_t got = std::fread(bytes->data() + size, 1, kChunk, file.get());
    size += got;
    if (size > most) return false;
    // A short count means the end or an error; ferror tells which. A file of exactly 65536 bytes
    // takes a second read, which gets 0.
    if (got < kChunk) {
      (void)bytes->Resize(size);
      return std::ferror(file.get()) == 0;
    }
  }
}

NewFile::NewFile(const char* path) : path_(path) {
  // Follows links, so that the rename replaces the file itself and not the link to it.
  if (char* target = realpath(path_.CStr(), nullptr); target != nullptr) {
    path_ = target;
    std::free(target);
  }
  struct stat old;
  const bool replaces = lstat(path_.CStr(), &old) == 0;
  if (replaces && !S_ISREG(old.st_mode)) {
    file_ = std::fopen(path_.CStr(), "wb");
    return;
  }
  const String folder(path_.view().substr(0, path_.view().rfind('/') + 1));
  for (int n = 0; n < 100; ++n) {
    String name;
    beside_ = folder + name.Format(".new-%d-%d", static_cast<int>(getpid()), n);
    file_ = std::fopen(beside_.CStr(), "wbx");
    if (file_ != nullptr || errno != EEXIST) break;
  }
  if (file_ == nullptr) {
    beside_.Clear();
  } else if (replaces) {
    (void)fchmod(fileno(file_), old.st_mode & 07777);
  }
}

NewFile::~NewFile() {
  if (file_ != nullptr) std::fclose(file_);
  if (!beside_.empty()) unlink(beside_.CStr());
}

bool NewFile::Commit() {
  // On the disk before the name changes hands; some file systems can't tell and refuse to sync.
  bool written = std::ferror(file_) == 0 && std::fflush(file_) == 0;
  (void)fsync(fileno(file_));
  // The close stands first in the &&, because after a failed write it would otherwise be skipped
  // and the file would stay open.
  written = std::fclose(file_) == 0 && written;
  file_ = nullptr;
  if (!written) return false;
  if (beside_.empty()) return true;
  if (std::rename(beside_.CStr(), path_.CStr()) != 0) return false;
  beside_.Clear();
  return true;
}

bool ReplaceFile(const char* path, std::span<const std::byte> bytes) {
  if (path == nullptr || *path == '\0') return false;
  NewFile file(path);
  if (file.get() == nullptr) return false;
  return (bytes.empty() || std::fwrite(bytes.data(), 1, bytes.size(), file.get()) == bytes.size()) && file.Commit();
}

}  // namespace kavrin
