/*
 * Lays out a model file in memory, a header and then the records one after another, and writes
 * bytes to disk.
 */
#include "common/model_file.h"

#include <fstream>

#include "common/bytes_out.h"

namespace support {

std::vector<std::byte> ModelFileImage(const ModelFile& file) {
  constexpr size_t kHeaderSize = 96;
  std::vector<std::byte> image;
  size_t size = kHeaderSize;
  // 44 is the size of a record's head: four fields of 2 bytes, 28 zeros, the length and another
  // zero of 4 bytes each.
  for (const ModelRecord& record : file.records) size += 44 + record.data.size();
  image.reserve(size);

  Put<uint16_t>(&image, 0);  // signature
  Put(&image, file.version);
  Put(&image, static_cast<uint16_t>(file.language));
  Put(&image, static_cast<uint16_t>(file.records.size()));
  // Fills the rest of the header with zeros, so that the records begin at byte 96.
  image.resize(kHeaderSize);
  for (const ModelRecord& record : file.records) {
    for (const int32_t field : {record.model, record.db, record.language, record.vendor}) {
      Put(&image, static_cast<uint16_t>(field));
    }
    image.resize(image.size() + 28);
    Put(&image, static_cast<uint32_t>(record.data.size()));
    Put<uint32_t>(&image, 0);
    image.insert(image.end(), record.data.begin(), record.data.end());
  }
  return image;
}

bool WriteFile(const std::string& path, const std::vector<std::byte>& bytes) {
  std::ofstream out(path, std::ios::binary);
  out.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
  // Closing first brings out errors of the last buffered bytes.
  out.close();
  return !out.fail();
}

}  // namespace support
