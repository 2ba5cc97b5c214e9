/*
 * Moves bytes to and from memory or a C FILE, with one position that reads and writes share. A
 * memory stream either owns buffer_ or looks at the caller's bytes; data_ points to whichever is
 * in use, and position_ stays between 0 and size_. ReadBytes works on top of either stream's Read.
 */
#include "cursive/stream.h"

#include <algorithm>
#include <climits>
#include <cstring>

namespace cursive {

bool CCVStream::ReadBytes(uint32_t size, std::vector<uint8_t>* bytes) {
  constexpr size_t kStep = 4096;
  bytes->clear();
  while (bytes->size() < size) {
    // As much again as has come already.
    const size_t start = bytes->size();
    // For 20000 bytes the steps are 4096, 4096, 8192 and 3616. A false claim thus fails at the
    // first step that the data can't fill, and what `bytes` then holds isn't to be used.
    const size_t count = std::min({size - start, std::max(start, kStep), size_t{INT_MAX}});
    bytes->resize(start + count);
    if (!Read(bytes->data() + start, static_cast<int>(count))) return false;
  }
  return true;
}

bool CCVMemStream::Write(const void* data, int size) {
  // Subtracting keeps the check itself from overflowing, which position_ + size could.
  if (readOnly_ || size < 0 || size > INT_MAX - position_) return false;
  if (size == 0) return true;
  const int end = position_ + size;
  if (end > size_) {
    buffer_.resize(end);
    // Growing may move the buffer, so data_ has to follow it.
    data_ = buffer_.data();
    size_ = end;
  }
  std::memcpy(buffer_.data() + position_, data, size);
  position_ = end;
  return true;
}

bool CCVMemStream::Read(void* data, int size) {
  if (size < 0 || size > size_ - position_) return false;
  if (size != 0) std::memcpy(data, data_ + position_, size);
  position_ += size;
  return true;
}

int CCVMemStream::SetPos(int offset, int origin) {
  if (origin == 0) {
    position_ = 0;
    return 0;
  }
  // In 64 bits, as the sum may not fit an int. With 100 bytes, offset 10 from the end gives 90.
  const int64_t position = origin == 1 ? int64_t{position_} + offset : int64_t{size_} - offset;
  if ((origin == 1 || origin == 2) && position >= 0 && position <= size_) position_ = static_cast<int>(position);
  return position_;
}

void CCVMemStream::SetData(const void* data, int size, bool copy) {
  const auto* bytes = static_cast<const uint8_t*>(data);
  buffer_.clear();
  size_ = data == nullptr ? 0 : std::max(size, 0);
  if (copy) buffer_.assign(bytes, bytes + size_);
  // Without a copy the caller's bytes must outlive their use here.
  data_ = copy ? buffer_.data() : bytes;
  position_ = 0;
  readOnly_ = !copy;
}

bool CCVFileStream::Write(const void* data, int size) {
  if (file_ == nullptr || size < 0) return false;
  return std::fwrite(data, 1, size, file_) == static_cast<size_t>(size);
}

bool CCVFileStream::Read(void* data, int size) {
  if (file_ == nullptr || size < 0) return false;
  return std::fread(data, 1, size, file_) == static_cast<size_t>(size);
}

int CCVFileStream::SetPos(int offset, int origin) { return file_ == nullptr ? 0 : std::fseek(file_, offset, origin); }

int CCVFileStream::GetSize() {
  if (file_ == nullptr) return 0;
  const long position = std::ftell(file_);
  if (position < 0 || std::fseek(file_, 0, SEEK_END) != 0) return 0;
  const long size = std::ftell(file_);
  // Measuring moves the file's position, so it is put back for the next read or write.
  std::fseek(file_, position, SEEK_SET);
  return static_cast<int>(std::clamp<long>(size, 0, INT_MAX));
}

}  // namespace cursive
