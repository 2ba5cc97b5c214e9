#pragma once

#include <cstdint>
#include <cstring>
#include <string_view>

namespace kavrin::wesra {

// The longest beginning of `text` with at most `room` bytes that ends between characters. A byte with the top bit set
// begins a character of two bytes. Half a character at the end of the text is left out too.
constexpr std::string_view WholeCharacters(std::string_view text, size_t room) {
  size_t end = 0;
  while (end < text.size()) {
    const size_t next = end + (text[end] < 0 ? 2 : 1);
    if (next > text.size() || next > room) break;
    end = next;
  }
  return text.substr(0, end);
}

// Text in place, zero-terminated, with room for kRoom bytes. What doesn't fit is cut between characters, so the text
// never ends in half of one. Arguments may be parts of the string itself.
template <size_t kRoom>
class FixedString {
 public:
  constexpr FixedString() { data_[0] = 0; }
  FixedString(std::string_view text) { Assign(text); }

  constexpr operator std::string_view() const { return {data_, size_}; }
  constexpr std::string_view view() const { return {data_, size_}; }
  const char* c_str() const { return data_; }
  char* data() { return data_; }
  size_t size() const { return size_; }
  bool empty() const { return size_ == 0; }
  static constexpr size_t room() { return kRoom; }

  void Clear() { Truncate(0); }
  // `size` must lie between characters.
  void Truncate(size_t size) {
    if (size > size_) return;
    size_ = static_cast<uint16_t>(size);
    data_[size_] = 0;
  }
  // These answer whether all of the text fitted.
  bool Assign(std::string_view text) {
    const std::string_view whole = WholeCharacters(text, kRoom);
    const bool fits = whole.size() == text.size();
    std::memmove(data_, whole.data(), whole.size());
    size_ = static_cast<uint16_t>(whole.size());
    data_[size_] = 0;
    return fits;
  }
  bool Append(std::string_view text) {
    const std::string_view whole = WholeCharacters(text, kRoom - size_);
    const bool fits = whole.size() == text.size();
    std::memmove(data_ + size_, whole.data(), whole.size());
    size_ = static_cast<uint16_t>(size_ + whole.size());
    data_[size_] = 0;
    return fits;
  }
  // Text of another code, as much of it as fits.
  void AssignBytes(std::string_view bytes) {
    size_ = static_cast<uint16_t>(bytes.size() < kRoom ? bytes.size() : kRoom);
    std::memmove(data_, bytes.data(), size_);
    data_[size_] = 0;
  }

 private:
  static_assert(kRoom < 65536);
  uint16_t size_ = 0;
  char data_[kRoom + 1];  // what stands behind the text doesn't matter
};

}  // namespace kavrin::wesra
