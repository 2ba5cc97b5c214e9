#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

// Writes model files; docs/formats/model-file.md describes them.

namespace support {

// The numbers are those of lm::Resource and lm::LanguageRange.
struct ModelRecord {
  int32_t language = 0;
  int32_t vendor = 0;
  int32_t model = 0;
  int32_t db = 0;
  std::vector<std::byte> data;
};

struct ModelFile {
  int32_t language = 0;
  uint16_t version = 0;  // between a static and an add-on file the higher one wins
  std::vector<ModelRecord> records;
};

std::vector<std::byte> ModelFileImage(const ModelFile& file);

// False when the file can't be written whole.
[[nodiscard]] bool WriteFile(const std::string& path, const std::vector<std::byte>& bytes);

}  // namespace support
