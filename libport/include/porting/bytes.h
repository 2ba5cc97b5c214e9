#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>

#include "porting/array.h"

namespace kavrin {

// Reads little-endian fields from a file image. Every read is checked: beyond the end it answers false, leaves the
// value alone and doesn't move. Records may stand at any address.
class ByteReader {
 public:
  ByteReader() = default;
  explicit ByteReader(std::span<const std::byte> bytes) : bytes_(bytes) {}
  ByteReader(const void* data, size_t size) : bytes_(static_cast<const std::byte*>(data), size) {}

  size_t size() const { return bytes_.size(); }
  size_t position() const { return position_; }
  size_t left() const { return bytes_.size() - position_; }

  [[nodiscard]] bool Seek(size_t position) {
    if (position > bytes_.size()) return false;
    position_ = position;
    return true;
  }
  [[nodiscard]] bool Skip(size_t count) {
    if (count > left()) return false;
    position_ += count;
    return true;
  }

  [[nodiscard]] bool ReadU8(uint8_t* value) { return Read(value); }
  [[nodiscard]] bool ReadU16(uint16_t* value) { return Read(value); }
  [[nodiscard]] bool ReadU32(uint32_t* value) { return Read(value); }
  [[nodiscard]] bool ReadI32(int32_t* value) { return Read(value); }

  // The next `count` bytes, in place.
  [[nodiscard]] bool ReadSpan(size_t count, std::span<const std::byte>* value) {
    if (count > left()) return false;
    *value = bytes_.subspan(position_, count);
    position_ += count;
    return true;
  }

 private:
  // Phones and servers are little-endian: memory order is file order.
  template <typename T>
  bool Read(T* value) {
    if (sizeof(T) > left()) return false;
    std::memcpy(value, bytes_.data() + position_, sizeof(T));
    position_ += sizeof(T);
    return true;
  }

  std::span<const std::byte> bytes_;
  size_t position_ = 0;
};

// One unaligned little-endian value at an address that was checked before.
template <typename T>
T LoadLittleEndian(const void* p) {
  T value;
  std::memcpy(&value, p, sizeof(T));
  return value;
}

// Appends little-endian fields to a byte array; ok() tells whether all of them fitted into memory.
class ByteWriter {
 public:
  explicit ByteWriter(MutableArray<std::byte>* out) : out_(out) {}

  void U8(uint8_t value) { Write(&value, sizeof(value)); }
  void U16(uint16_t value) { Write(&value, sizeof(value)); }
  void U32(uint32_t value) { Write(&value, sizeof(value)); }
  void I32(int32_t value) { Write(&value, sizeof(value)); }
  void Float(float value) { Write(&value, sizeof(value)); }
  void Double(double value) { Write(&value, sizeof(value)); }
  void Zeros(size_t count) { ok_ = out_->Resize(out_->size() + count) && ok_; }
  void Write(const void* data, size_t size) {
    const auto* bytes = static_cast<const std::byte*>(data);
    ok_ = ok_ && out_->Append(bytes, bytes + size);
  }

  bool ok() const { return ok_; }

 private:
  MutableArray<std::byte>* out_;
  bool ok_ = true;
};

}  // namespace kavrin
