// What the files of the word list and the learner have in common: a header with the number of records, then these.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "porting/bytes.h"

namespace dictionary {

struct RecordHeader {
  static constexpr uint32_t kId = 1002;

  uint16_t language = 0;
  uint32_t count = 0;
  uint32_t pair = 0;  // only longer headers have it

  // The sizes are those of the header itself. Reading answers false for another kind of file, and when records are
  // missing altogether: a header alone is an empty file, or what is left of a full one.
  [[nodiscard]] bool Read(uint32_t size, kavrin::ByteReader* in) {
    uint32_t own_size, id;
    return in->ReadU32(&own_size) && own_size == size && in->ReadU32(&id) && id == kId && in->ReadU16(&language) &&
           in->Skip(6) && (size <= kShort || in->ReadU32(&pair)) && in->ReadU32(&count) && in->Skip(8) &&
           (count == 0) == (in->left() == 0);
  }
  void Write(uint32_t size, kavrin::ByteWriter* out) const {
    out->U32(size);
    out->U32(kId);
    out->U16(language);
    out->Zeros(6);
    if (size > kShort) out->U32(pair);
    out->U32(count);
    out->Zeros(8);
  }

  // As much of an image in memory as its records can take; empty when it has none.
  static std::span<const std::byte> ImageOf(const void* image, uint32_t size, size_t largest_record) {
    if (image == nullptr) return {};
    const auto* bytes = static_cast<const std::byte*>(image);
    const auto count = kavrin::LoadLittleEndian<uint32_t>(bytes + size - 12);
    return {bytes, count > 0 ? size + count * largest_record : 0};
  }

 private:
  static constexpr uint32_t kShort = 28;
};

}  // namespace dictionary
