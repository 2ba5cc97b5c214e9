/*
 * Translates between the penalties of letter variants and a packed table that has two bits for
 * each group of a character's variants. Exchange picks the direction, and Read and Write both go
 * through ForEachCharacter, so they agree on which entry belongs to which shapes. A write puts a
 * changed copy of the prototypes in use into own_, and the built-in ones stay as they are.
 */
#include "recognizer/shapes.h"

#include <scrb/reco.h>

#include <algorithm>
#include <iterator>
#include <utility>

#include "lowlevel/base.h"

namespace recognizer {

namespace {

constexpr int kFirst = 32, kGroups = 8;
constexpr uint8_t kPenalties[] = {0, 0, 3, kSwitchedOff};  // by what the table says

int GroupOf(const Variant& variant) { return variant.flags >> 1 & (kGroups - 1); }

// Four entries share a byte, the first in its top bits. Group 2 of "a" (97) has entry (97 - 32) *
// 8 + 2 = 522: byte 130, shift 2.
int ShiftOf(int entry) { return 6 - entry % 4 * 2; }

// Calls visit(code, the character's first entry). Of characters with the same shapes, such as a semicolon and an
// inverted question mark, only the first counts.
template <typename Visit>
void ForEachCharacter(int language, const Visit& visit) {
  bool seen[256] = {};
  for (int c = kFirst; c < 256; ++c) {
    const int code = lowlevel::OSToRec(c, language);
    if (!std::exchange(seen[code & 0xFF], true)) visit(code, (c - kFirst) * kGroups);
  }
}

}  // namespace

void Shapes::Read(uint8_t* table) const {
  std::fill(table, table + RECO_SHAPES_SIZE, uint8_t{0});
  ForEachCharacter(language_, [&](int code, int first) {
    const Letter* letter = prototypes().Find(code);
    if (letter == nullptr) return;
    uint8_t least[kGroups];  // the penalty
    // One above kSwitchedOff marks a group without shapes. Its entry stays 0, which Write takes
    // for no change.
    std::fill(std::begin(least), std::end(least), uint8_t{kSwitchedOff + 1});
    for (const Variant& v : letter->variants) {
      if (!v.elements.empty()) least[GroupOf(v)] = std::min(least[GroupOf(v)], v.penalty);
    }
    for (int group = 0; group < kGroups; ++group) {
      if (least[group] > kSwitchedOff) continue;
      // Several penalties share a state, so a table written back may change them: a 2 reads as
      // state 1 and comes back as 0.
      const int state = least[group] == kSwitchedOff ? 3 : least[group] < kPenalties[2] ? 1 : 2;
      table[(first + group) / 4] |= static_cast<uint8_t>(state << ShiftOf(first + group));
    }
  });
}

void Shapes::Write(const uint8_t* table) {
  auto changed = std::make_unique<Prototypes>(prototypes());
  ForEachCharacter(language_, [&](int code, int first) {
    const Letter* known = changed->Find(code);
    if (known == nullptr) return;
    Letter letter = *known;
    for (Variant& v : letter.variants) {
      const int entry = first + GroupOf(v), state = table[entry / 4] >> ShiftOf(entry) & 3;
      if (state != 0) v.penalty = kPenalties[state];
    }
    changed->Add(code) = std::move(letter);
  });
  own_ = std::move(changed);
}

int Shapes::Exchange(int what, uint8_t* table) {
  switch (what) {
    case RECO_DEFAULT_SHAPES:
      // This goes first, so that the table is filled from the built-in shapes.
      own_.reset();
      [[fallthrough]];
    case RECO_READ_SHAPES:
      Read(table);
      return 0;
    case RECO_WRITE_SHAPES:
      Write(table);
      return 0;
    default:
      return -1;
  }
}

}  // namespace recognizer
