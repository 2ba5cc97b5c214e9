#include "recognizer/prototypes.h"

#include <algorithm>
#include <cstring>
#include <span>
#include <string_view>

namespace recognizer {

namespace {

const char kBuiltIn[] =
#include "recognizer/letters.inc"
    ;

constexpr char kDigits[] = "0123456789abcdef";

void AddLine(std::string* text, char kind, std::span<const uint8_t> bytes) {
  *text += kind;
  for (const uint8_t byte : bytes) {
    *text += kDigits[byte >> 4];
    *text += kDigits[byte & 0xF];
  }
  *text += '\n';
}

// False for another kind of line or another length.
bool ReadLine(std::string_view line, char kind, std::span<uint8_t> bytes) {
  if (line.size() != 1 + 2 * bytes.size() || line[0] != kind) return false;
  for (size_t i = 0; i < bytes.size(); ++i) {
    int byte = 0;
    for (const char c : line.substr(1 + 2 * i, 2)) {
      const char* digit = static_cast<const char*>(std::memchr(kDigits, c, 16));
      if (digit == nullptr) return false;
      byte = byte << 4 | static_cast<int>(digit - kDigits);
    }
    bytes[i] = static_cast<uint8_t>(byte);
  }
  return true;
}

std::span<uint8_t> Bytes(xrp_type& element) { return {reinterpret_cast<uint8_t*>(&element), sizeof element}; }

}  // namespace

int xrp_type::Gain(const lowlevel::xrd_el_type& xr) const {
  constexpr int kBase = -50;
  if ((flags & lowlevel::kStrokeEdge) && !(xr.flags & lowlevel::kStrokeEdge)) return kBase;
  const int type = types[xr.type & 63];
  if (type == 0) return kBase;
  return kBase + type + heights[xr.height & 15] + shifts[xr.shift & 15] + orients[xr.orient & 31] + links[xr.link & 15];
}

const Prototypes& Prototypes::BuiltIn() {
  static const Prototypes kAll = [] {
    Prototypes all;
    all.Parse(kBuiltIn);
    return all;
  }();
  return kAll;
}

const Letter* Prototypes::Find(int code) const {
  const int i = code - kFirstCode;
  return i >= 0 && i < kCodes && letters_[i] ? &*letters_[i] : nullptr;
}

std::string Prototypes::Print() const {
  std::string text;
  const uint8_t version = lowlevel::kAnalysisVersion;
  AddLine(&text, 'v', {&version, 1});
  for (int i = 0; i < kCodes; ++i) {
    if (!letters_[i]) continue;
    const uint8_t letter[] = {static_cast<uint8_t>(kFirstCode + i), letters_[i]->position};
    AddLine(&text, 'c', letter);
    for (int number = 0; number < kMaxVariants; ++number) {
      const Variant& v = letters_[i]->variants[number];
      if (v.elements.empty()) continue;
      const uint8_t variant[] = {static_cast<uint8_t>(number), v.flags, v.penalty, v.band, v.size};
      AddLine(&text, 's', variant);
      for (xrp_type element : v.elements) AddLine(&text, ' ', Bytes(element));
    }
  }
  return text;
}

bool Prototypes::Parse(const std::string& text) {
  Prototypes all;
  Letter* letter = nullptr;
  Variant* variant = nullptr;
  uint8_t version = 0;
  for (size_t at = 0, end; at < text.size(); at = end + 1) {
    end = std::min(text.find('\n', at), text.size());
    const std::string_view line(text.data() + at, end - at);
    uint8_t l[2], v[5];
    xrp_type element;
    if (at == 0) {
      if (!ReadLine(line, 'v', {&version, 1}) || version != lowlevel::kAnalysisVersion) return false;
    } else if (ReadLine(line, 'c', l)) {
      if (l[0] < kFirstCode || l[0] >= kFirstCode + kCodes) return false;
      letter = &all.Add(l[0]);
      letter->position = l[1];
      variant = nullptr;
    } else if (ReadLine(line, 's', v)) {
      if (letter == nullptr || v[0] >= kMaxVariants) return false;
      variant = &letter->variants[v[0]];
      *variant = {v[1], v[2], v[3], v[4], {}};
    } else if (ReadLine(line, ' ', Bytes(element))) {
      if (variant == nullptr) return false;
      variant->elements.push_back(element);
    } else {
      return false;
    }
  }
  if (version == 0) return false;
  *this = std::move(all);
  return true;
}

}  // namespace recognizer
