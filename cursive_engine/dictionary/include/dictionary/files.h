// The user's words are in files that nobody has a second copy of: an old one stays until the new one is complete.
#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

namespace dictionary {

// Nothing for a null or empty path, and when the file can't be read to its end.
std::optional<std::vector<std::byte>> ReadFile(const char* path);
// Writes beside the file, then takes its place. False when the old file, if any, is still there.
[[nodiscard]] bool ReplaceFile(const char* path, std::span<const std::byte> bytes);

}  // namespace dictionary
