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

// The porting layer's array with the names of this engine. All of that array's read and edit operations apply (size,
// [], begin, back, Clear, Erase, Resize, Insert).
template <typename T>
class vector : public kavrin::MutableArray<T> {
  using Base = kavrin::MutableArray<T>;

 public:
  bool reserve(int32_t n) { return Base::Reserve(static_cast<size_t>(std::max(n, 0))); }

  // False when there's no memory; the vector is then as before.
  bool push_back(const T& value) { return Base::PushBack(value); }
  bool push_back(T&& value) { return Base::PushBack(std::move(value)); }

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
