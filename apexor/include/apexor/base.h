#pragma once

#include <cstdint>
#include <string_view>

#include "porting/array.h"
#include "porting/memory.h"
#include "porting/string.h"
#include "porting/types.h"

// What every part of the template-matching engine shares: its result codes, root class and containers.
namespace SCRB {

using kavrin::WideChar;

// Root of the engine's classes. `new` answers null when the heap is exhausted.
using Object = kavrin::BuiltinBase;

enum [[nodiscard]] ResultCode : uint32_t;
enum ResultCode : uint32_t {
  kSuccess = 0,
  // Answers that stages give each other; for everybody else they're failures.
  kDegenerate = 0x10000000,  // too few points, a zero divisor, an unknown mode
  kNotFound = 0x10000001,
  kNotApplicable = 0x20000001,  // the measure has no meaning for this stroke
  kNoTargetCode = 0x20000002,
  // Errors.
  kStateMissing = 0x80000001,
  kNotOffered = 0x80000002,
  kObjectMissing = 0x80000003,  // also: the heap is exhausted
  kOutOfRange = 0x80000004,
  kMalformedImage = 0x80000006,
  kInvalidArgument = 0x80000007,
  kNoTemplateSet = 0x80000008,
  kTooCloseToTemplate = 0x80000009,
  kNoStrokes = 0x8000000A,
};

constexpr bool Failed(ResultCode code) { return code > 0x0FFFFFFF; }

// The porting layer's array, grown by doubling. All of that array's read and edit operations apply (size, [], begin,
// back, Clear, Erase, Resize, Insert); append with push_back.
template <typename T>
class vector : public kavrin::MutableArray<T> {
  using Base = kavrin::MutableArray<T>;

 public:
  // Makes room for n elements; a negative n asks for the default growth: 4, then twice the capacity.
  bool reserve(int32_t n) {
    if (n < 0) return Base::Reserve(this->capacity() == 0 ? 4 : size_t{2} * this->capacity());
    return Base::Reserve(static_cast<size_t>(n));
  }

  // False when there's no memory; the vector is then as before.
  bool push_back(const T& value) {
    if (this->size() < this->capacity()) return Base::PushBack(value);
    T kept(value);  // the value may lie in the storage that growing frees
    return reserve(-1) && Base::PushBack(std::move(kept));
  }
  bool push_back(T&& value) {
    if (this->size() < this->capacity()) return Base::PushBack(std::move(value));
    T kept(std::move(value));
    return reserve(-1) && Base::PushBack(std::move(kept));
  }

 private:
  using Base::PushBack;
  using Base::Reserve;
};

// A text that owns its characters. Without memory it's empty.
class string {
 public:
  string() = default;
  explicit string(std::u16string_view text) : m_text(text) {}

  bool push_back(WideChar c) { return m_text.PushBack(c); }
  uint32_t size() const { return m_text.size(); }
  bool empty() const { return m_text.empty(); }
  const WideChar* c_str() const { return m_text.CStr(); }
  std::u16string_view view() const { return m_text.view(); }

  friend bool operator==(const string& a, const string& b) { return a.m_text == b.m_text; }

 private:
  kavrin::WideString m_text;
};

}  // namespace SCRB
