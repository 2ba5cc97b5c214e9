#pragma once

#include <cstdint>
#include <cstdio>
#include <type_traits>
#include <vector>

namespace cursive {

// What the readers and writers of ink work on: memory, or a file that the caller opened.
class CCVStream {
 public:
  virtual ~CCVStream() = default;

  // Whole or not at all; no bytes always succeed.
  [[nodiscard]] virtual bool Write(const void* data, int size) = 0;
  [[nodiscard]] virtual bool Read(void* data, int size) = 0;
  // Origins: 0 the start, 1 the current position, 2 the end.
  virtual int SetPos(int offset, int origin) = 0;
  virtual int GetSize() = 0;

  // Fields are little-endian, as memory is on phones and servers.
  template <typename T>
  [[nodiscard]] bool Put(T value) {
    static_assert(std::is_arithmetic_v<T>);
    return Write(&value, sizeof(value));
  }
  template <typename T>
  [[nodiscard]] bool Get(T* value) {
    static_assert(std::is_arithmetic_v<T>);
    return Read(value, sizeof(*value));
  }

  // For sizes that a file claims: takes no more memory than there is data, but for a constant.
  [[nodiscard]] bool ReadBytes(uint32_t size, std::vector<uint8_t>* bytes);
};

class CCVMemStream : public CCVStream {
 public:
  // A growing buffer of its own ...
  CCVMemStream() = default;
  // ... or the caller's bytes, which can only be read.
  CCVMemStream(const void* data, int size) { SetData(data, size, false); }

  bool Write(const void* data, int size) override;
  bool Read(void* data, int size) override;
  // Answers the position, and leaves it where it is if the new one would lie outside. From the start the offset isn't
  // used; from the end it counts backward.
  int SetPos(int offset, int origin) override;
  int GetSize() override { return size_; }

  // A copy can be written to.
  void SetData(const void* data, int size, bool copy);
  const uint8_t* data() const { return data_; }

 private:
  std::vector<uint8_t> buffer_;
  const uint8_t* data_ = nullptr;
  int size_ = 0;
  int position_ = 0;
  bool readOnly_ = false;
};

// Doesn't close the file.
class CCVFileStream : public CCVStream {
 public:
  explicit CCVFileStream(FILE* file) : file_(file) {}

  bool Write(const void* data, int size) override;
  bool Read(void* data, int size) override;
  // As fseek: 0 for success.
  int SetPos(int offset, int origin) override;
  int GetSize() override;

 private:
  FILE* file_;
};

}  // namespace cursive
