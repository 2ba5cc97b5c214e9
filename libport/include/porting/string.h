#pragma once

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

// A string over the growable array: bytes of KS C 5601 text (char) or UTF-16 units (WideChar). The size leaves out the
// terminating zero, which always stands after the last unit, so CStr() is free. Operations that find no memory keep or
// shorten the text; they never write past the storage.
template <typename C, typename Traits = CharTraits<C>>
class BasicString : private MutableArray<C> {
  using Array = MutableArray<C>;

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
  BasicString(const BasicString& other) : Array() { (void)Append(other.view()); }
  BasicString(BasicString&& other) noexcept = default;

  BasicString& operator=(const BasicString& other) {
    if (this != &other) (void)Assign(other.view());
    return *this;
  }
  BasicString& operator=(BasicString&& other) noexcept = default;
  BasicString& operator=(const C* text) {
    if (!Assign(text == nullptr ? View() : View(text, Memory::StrLen(text)))) KAVRIN_FAIL(kOutOfMemory);
    return *this;
  }

  using Array::operator new;
  using Array::operator delete;
  using Array::back;
  using Array::begin;
  using Array::capacity;
  using Array::data;
  using Array::empty;
  using Array::end;
  using Array::front;
  using Array::size;
  using Array::operator[];

  View view() const { return View(data(), size()); }
  operator View() const { return view(); }  // NOLINT: a string is readable text everywhere
  const C* CStr() const { return capacity() == 0 ? &kEmpty : data(); }

  // The text must not be a part of this string.
  [[nodiscard]] bool Assign(View text) {
    Clear();
    return Append(text);
  }

  // The text must not be a part of this string.
  bool Append(View text) {
    if (text.empty()) return true;
    if (!MakeRoom(size() + text.size())) return false;
    (void)Array::Append(text.data(), text.data() + text.size());
    return Close();
  }

  bool PushBack(C unit) {
    if (!MakeRoom(size() + size_t{1})) return false;
    (void)Array::PushBack(unit);
    return Close();
  }

  bool Resize(size_t n, C fill = C()) {
    if (n > size() && !MakeRoom(n)) return false;
    (void)Array::Resize(n, fill);
    return Close();
  }

  bool Reserve(size_t n) {
    if (n < capacity()) return true;
    if (!Array::Reserve(n > UINT32_MAX ? n : n + 1)) return false;
    return Close();
  }

  void Clear() {
    Array::Clear();
    Close();
  }

  C* Erase(C* position) {
    C* next = Array::Erase(position);
    Close();
    return next;
  }

  void Swap(BasicString& other) noexcept { Array::Swap(other); }

  // Replaces the text with printf output, cut to 999 bytes; null or no memory leaves it empty.
  __attribute__((format(printf, 2, 3))) BasicString& Format(const char* format, ...) requires std::is_same_v<C, char> {
    Clear();
    if (format == nullptr) return *this;
    char scratch[1000];
    va_list args;
    va_start(args, format);
    const int length = Memory::SNPrintF(scratch, sizeof(scratch), format, args);
    va_end(args);
    if (length > 0 && !Append(View(scratch, std::min<size_t>(length, sizeof(scratch) - 1)))) KAVRIN_FAIL(kOutOfMemory);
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
  static constexpr C kEmpty = C();

  // Room for n units and the zero, with the array's spare step.
  bool MakeRoom(size_t n) { return n < capacity() || Array::Grow(n); }

  bool Close() {
    if (capacity() != 0) *end() = C();
    return true;
  }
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
