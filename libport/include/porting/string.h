#pragma once

#include <algorithm>
#include <cstdarg>
#include <string_view>
#include <utility>

#include "porting/array.h"
#include "porting/memory.h"

namespace kavrin {

template <typename C>
struct CharTraits {
  using CharType = C;
};

// A growable string: bytes of KS C 5601 text (char) or UTF-16 units (WideChar). The size leaves out the terminating
// zero, which always stands after the last unit, so CStr() is free. Operations that find no memory keep or shorten the
// text; they never write past the storage.
//
// A short text lies in the object itself and needs no heap, so pointers into a string don't survive a move of it.
template <typename C, typename Traits = CharTraits<C>>
class BasicString {
 public:
  using ValueType = C;
  using value_type = C;
  using View = std::basic_string_view<C>;

  BasicString() = default;
  // Null gives the empty string.
  BasicString(const C* text) {  // NOLINT: literals are strings
    if (text != nullptr) (void)Append(View(text, Memory::StrLen(text)));
  }
  explicit BasicString(View text) { (void)Append(text); }
  BasicString(const BasicString& other) { (void)Append(other.view()); }
  BasicString(BasicString&& other) noexcept { Take(other); }
  ~BasicString() { Free(); }

  BasicString& operator=(const BasicString& other) {
    if (this != &other) (void)Assign(other.view());
    return *this;
  }
  BasicString& operator=(BasicString&& other) noexcept {
    if (this == &other) return *this;
    Free();
    Take(other);
    return *this;
  }
  BasicString& operator=(const C* text) {
    if (!Assign(text == nullptr ? View() : View(text, Memory::StrLen(text)))) (void)KAVRIN_FAIL(kOutOfMemory);
    return *this;
  }

  uint32_t size() const { return size_; }
  // Units that fit, the zero included.
  uint32_t capacity() const { return capacity_; }
  bool empty() const { return size_ == 0; }
  C* data() { return data_; }
  const C* data() const { return data_; }
  C* begin() { return data_; }
  C* end() { return data_ + size_; }
  const C* begin() const { return data_; }
  const C* end() const { return data_ + size_; }
  C& operator[](size_t i) { return data_[i]; }
  const C& operator[](size_t i) const { return data_[i]; }
  C& front() { return data_[0]; }
  const C& front() const { return data_[0]; }
  C& back() { return data_[size_ - 1]; }
  const C& back() const { return data_[size_ - 1]; }

  View view() const { return View(data_, size_); }
  operator View() const { return view(); }  // NOLINT: a string is readable text everywhere
  const C* CStr() const { return data_; }

  // The text must not be a part of this string.
  [[nodiscard]] bool Assign(View text) {
    Clear();
    return Append(text);
  }

  // The text must not be a part of this string.
  bool Append(View text) {
    if (!MakeRoom(size_ + text.size())) return false;
    std::copy(text.begin(), text.end(), end());
    SetSize(size_ + text.size());
    return true;
  }

  bool PushBack(C unit) {
    if (!MakeRoom(size_ + size_t{1})) return false;
    *end() = unit;
    SetSize(size_ + size_t{1});
    return true;
  }

  bool Resize(size_t n, C fill = C()) {
    if (!MakeRoom(n)) return false;
    if (n > size_) std::fill(end(), data_ + n, fill);
    SetSize(n);
    return true;
  }

  // Makes room for exactly n units and the zero when there is less.
  bool Reserve(size_t n) {
    if (n < capacity_) return true;
    C* room = n < UINT32_MAX ? static_cast<C*>(Memory::AllocateArray(n + 1, sizeof(C))) : nullptr;
    if (room == nullptr) {
      (void)KAVRIN_FAIL(kOutOfMemory);
      return false;
    }
    std::copy(data_, end() + 1, room);
    Free();
    data_ = room;
    capacity_ = static_cast<uint32_t>(n) + 1;
    return true;
  }

  void Clear() { SetSize(0); }

  C* Erase(C* position) {
    std::copy(position + 1, end(), position);
    SetSize(size_ - 1);
    return position;
  }

  void Swap(BasicString& other) noexcept { std::swap(*this, other); }

  // Replaces the text with printf output, cut to 999 bytes; null or no memory leaves it empty.
  __attribute__((format(printf, 2, 3))) BasicString& Format(const char* format, ...) requires std::is_same_v<C, char> {
    Clear();
    if (format == nullptr) return *this;
    char scratch[1000];
    va_list args;
    va_start(args, format);
    const int length = Memory::SNPrintF(scratch, sizeof(scratch), format, args);
    va_end(args);
    if (length > 0 && !Append(View(scratch, std::min<size_t>(length, sizeof(scratch) - 1)))) {
      (void)KAVRIN_FAIL(kOutOfMemory);
    }
    return *this;
  }

  // Up to `length` units from pos; empty when pos is at or beyond the end.
  BasicString SubStr(size_t pos, size_t length) const {
    return pos >= size() ? BasicString() : BasicString(view().substr(pos, length));
  }

  friend BasicString operator+(const BasicString& a, const BasicString& b) {
    BasicString sum;
    if (sum.Reserve(size_t{a.size()} + b.size())) {
      (void)sum.Append(a.view());
      (void)sum.Append(b.view());
    }
    return sum;
  }
  BasicString& operator+=(View text) {
    (void)Append(text);
    return *this;
  }
  BasicString& operator+=(C unit) {
    (void)PushBack(unit);
    return *this;
  }

  friend bool operator==(const BasicString& a, const BasicString& b) { return a.view() == b.view(); }
  friend bool operator==(const BasicString& a, const C* b) { return a.view() == View(b); }
  friend bool operator<(const BasicString& a, const BasicString& b) { return a.view() < b.view(); }

 private:
  static constexpr uint32_t kGrowStep = 32;
  static constexpr uint32_t kShortCapacity = 16 / sizeof(C);

  // Room for n units and the zero, with spare units when it has to grow.
  bool MakeRoom(size_t n) { return n < capacity_ || Reserve(n + kGrowStep - 1); }

  void SetSize(size_t n) {
    size_ = static_cast<uint32_t>(n);
    data_[n] = C();
  }

  void Free() {
    if (data_ != short_) Memory::Deallocate(data_);
  }

  // Replaces members that own nothing by the other's, which is empty then.
  void Take(BasicString& other) {
    std::copy(std::begin(other.short_), std::end(other.short_), short_);
    data_ = other.data_ == other.short_ ? short_ : other.data_;
    size_ = other.size_;
    capacity_ = other.capacity_;
    other.data_ = other.short_;
    other.capacity_ = kShortCapacity;
    other.Clear();
  }

  C* data_ = short_;
  uint32_t size_ = 0;
  uint32_t capacity_ = kShortCapacity;
  C short_[kShortCapacity] = {};
};

using String = BasicString<char>;
using WideString = BasicString<WideChar>;

// Splits text at a delimiter into the non-empty pieces, replacing what `tokens` held.
template <typename S>
void Tokenize(const S& text, typename S::ValueType delimiter, MutableArray<S>* tokens) {
  tokens->Clear();
  const auto view = text.view();
  for (size_t at = 0; at < view.size();) {
    const size_t stop = std::min(view.find(delimiter, at), view.size());
    if (stop > at) tokens->PushBack(S(view.substr(at, stop - at)));
    at = stop + 1;
  }
}

}  // namespace kavrin
