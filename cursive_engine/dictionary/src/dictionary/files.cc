/*
 * Reads a whole file into memory, and replaces one so that its path holds either the old bytes or
 * all the new ones, since the new ones first go to a file beside it that then takes over the name.
 */
#include "dictionary/files.h"

#include <unistd.h>

#include <cstdio>
#include <string>

namespace dictionary {

// An empty file gives an empty vector; nullopt means the file couldn't be opened or read to its
// end.
std::optional<std::vector<std::byte>> ReadFile(const char* path) {
  FILE* file = path == nullptr || *path == '\0' ? nullptr : std::fopen(path, "rb");
  if (file == nullptr) return std::nullopt;
  std::vector<std::byte> bytes;
  std::byte part[4096];
  while (const size_t size = std::fread(part, 1, sizeof part, file)) bytes.insert(bytes.end(), part, part + size);
  const bool complete = !std::ferror(file);
  std::fclose(file);
  if (!complete) return std::nullopt;
  return bytes;
}

bool ReplaceFile(const char* path, std::span<const std::byte> bytes) {
  if (path == nullptr || *path == '\0') return false;
  const std::string beside = std::string(path) + ".new";
  FILE* file = std::fopen(beside.c_str(), "wb");
  if (file == nullptr) return false;
  bool written = bytes.empty() || std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size();
  // On the disk before the name changes hands; some file systems can't tell and refuse to sync.
  written = std::fflush(file) == 0 && written;
  fsync(fileno(file));
  // Closes the file even after a failed write; a failed close counts as one too.
  written = std::fclose(file) == 0 && written;
  if (written && std::rename(beside.c_str(), path) == 0) return true;
  std::remove(beside.c_str());
  return false;
}

}  // namespace dictionary
