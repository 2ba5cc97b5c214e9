// How each character may be written: for every one up to 16 variants, each a short string of elements as the analysis
// of joined writing makes them. The matrix compares them with a word's string.
//
//   const Prototypes& all = Prototypes::BuiltIn();
//   if (const Letter* a = all.Find(OSToRec('a', language))) ... a->variants[0].elements
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "lowlevel/types.h"

namespace recognizer {

inline constexpr int kMaxVariants = 16;
inline constexpr int kFirstCode = 32;  // codes of the engine's own set that can have prototypes
inline constexpr int kCodes = 168;

// Tables of small numbers, two to a byte, the even one in the high half.
template <int count>
class Nibbles {
 public:
  int operator[](int i) const { return i % 2 == 0 ? bytes_[i / 2] >> 4 : bytes_[i / 2] & 0xF; }
  void Set(int i, int value) {
    uint8_t& byte = bytes_[i / 2];
    byte = static_cast<uint8_t>(i % 2 == 0 ? (byte & 0x0F) | value << 4 : (byte & 0xF0) | value);
  }

 private:
  uint8_t bytes_[count / 2] = {};
};

// An element of a prototype: what it gains when it meets an element of a word.
struct xrp_type {
  uint8_t spare[2] = {};
  uint8_t flags = 0;  // kStrokeEdge: it meets only ends of strokes
  uint8_t skip = 0;   // what leaving it out costs
  Nibbles<64> types;  // 0: it doesn't meet this code at all
  Nibbles<16> heights;
  Nibbles<16> shifts;
  Nibbles<16> links;
  Nibbles<32> orients;

  // Negative when they don't go together well.
  int Gain(const lowlevel::xrd_el_type& xr) const {
    constexpr int kBase = -50;
    if ((flags & lowlevel::kStrokeEdge) && !(xr.flags & lowlevel::kStrokeEdge)) return kBase;
    const int type = types[xr.type & 63];
    if (type == 0) return kBase;
    return kBase + type + heights[xr.height & 15] + shifts[xr.shift & 15] + orients[xr.orient & 31] +
           links[xr.link & 15];
  }
};
static_assert(sizeof(xrp_type) == 76);

struct Variant {
  // Bit 0: it can't stand for the capital. Bits 1 to 3: its group of shapes. Bit 4: it may be all that was written.
  // Bits 5 and 6: it may follow a break, bit 7: it may be joined to what stands before it.
  uint8_t flags = 0;
  uint8_t penalty = 0;  // 0 to 7; 7 switches it off
  uint8_t band = 0;     // the letter's body, first and last sixteenth of its height
  uint8_t size = 0;     // least and largest height against its neighbours, of which small letters have 5 to 7
  std::vector<xrp_type> elements;
};

inline constexpr uint8_t kSwitchedOff = 7;

// Where a variant may stand, as bits of its flags.
inline constexpr uint8_t kAlone = 0x10, kAnywhere = 0xE0, kJoinedOn = 0x80;

// The last places of a small letter before that of raised ones hold shapes of its capital, by which words in capitals
// are found in a dictionary of small ones.
inline constexpr int kFirstCapitalShape = 11;
constexpr bool LooksLikeCapital(int code, int variant) {
  return code >= 'a' && code <= 'z' && variant >= kFirstCapitalShape && variant < kMaxVariants - 1;
}

struct Letter {
  uint8_t position = 0;  // highest and lowest middle: 10 is the base line, 5 a small letter's height above it
  std::array<Variant, kMaxVariants> variants;
};

// All elements of a letter's variants, arranged so that they are compared with an element of a word at once: an entry
// stands for element k of variant v and has the number k * kMaxVariants + v.
class LetterTable {
 public:
  LetterTable() = default;
  explicit LetterTable(const Letter& letter);

  int length() const { return length_; }  // of the longest variant
  const int16_t* skips(int k) const { return &skips_[k * kMaxVariants]; }
  // -1 for the variants that have element k, 0 for shorter ones.
  const int16_t* open(int k) const { return &open_[k * kMaxVariants]; }
  // What each entry gains from an element, as xrp_type::Gain tells it.
  void Compare(const lowlevel::xrd_el_type& xr, int8_t* gains) const;

 private:
  int length_ = 0;
  std::vector<int16_t> skips_, open_;
  std::vector<int8_t> rows_;  // a row of entries for each value that an element's attributes have
};

class Prototypes {
 public:
  // Those compiled in.
  static const Prototypes& BuiltIn();

  // Null for codes without prototypes.
  const Letter* Find(int code) const;
  // Null also for letters that didn't come by Parse.
  const LetterTable* FindTable(int code) const;
  Letter& Add(int code) {
    tables_[code - kFirstCode] = {};
    return letters_[code - kFirstCode].emplace();
  }

  // A line for each letter, variant and element, in hexadecimal. Parse answers false, and takes nothing, when the text
  // is damaged or was made for another version of the analysis.
  std::string Print() const;
  bool Parse(const std::string& text);

 private:
  std::array<std::optional<Letter>, kCodes> letters_;
  std::array<LetterTable, kCodes> tables_;
};

}  // namespace recognizer
