/*
 * Rates how usual a letter is behind the two before it, on a scale from 0 to 3. Symbols are first
 * mapped to 40 classes, and for each pair of classes the table holds a row of 40 ratings. The
 * table is either counted from the words of a dictionary or loaded from a file. Rate then reads it
 * and carries the last two classes in the caller's state, so letters have to be given in order,
 * and the table has to be filled before.
 */
#include "recognizer/triads.h"

#include <algorithm>
#include <cstring>
#include <string_view>

#include "lowlevel/base.h"
#include "lowlevel/types.h"
#include "porting/bytes.h"

namespace recognizer {

namespace {

constexpr int kClasses = 40;
// Ratings take two bits, so a row is 10 bytes long and the table 40 * 40 * 10 = 16000.
constexpr size_t kRow = kClasses / 4, kSize = kClasses * kClasses * kRow;

// Accented letters, by language. A class of a letter without accent makes the two one.
struct Extra {
  int symbol_class;
  std::string_view symbols;
};
constexpr Extra kGerman[] = {{29, "\xC4\xE4"}, {30, "\xD6\xF6"}, {31, "\xDC\xFC"}, {32, "\xDF"}};
constexpr Extra kRomance[] = {{28, "\xCB\xEB"}, {29, "\xC0\xE0\xF3"}, {30, "\xC7\xE7"}, {31, "\xC9\xE9"},
                              {32, "\xCF\xEF"}, {33, "\xD4\xF4"},     {34, "\xD9\xF9"}, {35, "\xC2\xE2"},
                              {36, "\xC8\xE8"}, {37, "\xCA\xEA"},     {38, "\xCE\xEE"}, {39, "\xDB\xFB"},
                              {41, "\x8C\x9C"}};
// Class 2 is that of a, so the first symbols here are rated as a. Class 99, like 41 above, lies
// beyond kClasses, so Rate answers -1 for its symbols.
constexpr Extra kNordic[] = {{2, "\x87\x8B\xC6\xCC\xE6\xE7"},
                             {6, "\x91\xE8"},
                             {9, "\xEA\xED"},
                             {10, "\x92\x93"},
                             {15, "\x84\x96"},
                             {16, "\x97\x98\x9B\xCD\xD6\xD8\xEE\xF1\xF6\xF8"},
                             {20, "\xA7"},
                             {22, "\x9C\xF2"},
                             {26, "\xD9"},
                             {28, "\x81\x8C"},
                             {29, "\x80\x88\x8A\xC4\xCB\xE4"},
                             {30, "\x82\x8D"},
                             {31, "\x83\x8E"},
                             {32, "\x95\xEC"},
                             {33, "\x85\x99\x9A\xEF"},
                             {34, "\x86\x9D\x9F\xF4"},
                             {35, "\x89\xC5\xE5"},
                             {36, "\x8F\xE9"},
                             {37, "\x90"},
                             {38, "\x94\xEB"},
                             {39, "\x9E\xF3"},
                             {99, "./@\\"}};

std::span<const Extra> ExtraOf(int language) {
  switch (language) {
    case lowlevel::kGerman:
      return kGerman;
    case lowlevel::kFrench:
    case lowlevel::kItalian:
    case lowlevel::kPortuguese:
      return kRomance;
    case lowlevel::kSwedish:
    case lowlevel::kNorwegian:
    case lowlevel::kDanish:
    case lowlevel::kFinnish:
      return kNordic;
    default:
      return {};
  }
}

// Of the letters that stand behind two others: unseen, rare, usual, common.
int RateShare(int count, int all) { return count == 0 ? 0 : count * 50 < all ? 1 : count * 8 < all ? 2 : 3; }

}  // namespace

// Classes start at 1 and 0 means none, so the users of a class subtract 1. The language's own
// symbols are looked up first.
int TriadClass(int language, uint8_t symbol) {
  for (const Extra& extra : ExtraOf(language)) {
    if (extra.symbols.find(static_cast<char>(symbol)) != std::string_view::npos) return extra.symbol_class;
  }
  // This bit folds capitals: T becomes t, class 21.
  const int letter = symbol | 0x20;
  if (letter >= 'a' && letter <= 'z' && symbol < 0x80) return letter - 'a' + 2;
  return symbol == ' ' ? 1 : symbol == '\'' ? kClasses : 0;
}

// Leaves the table empty for a compact dictionary and for one in which no word is found.
Triads::Triads(int language, const dictionary::PzDict& words) {
  if (words.compact()) return;
  for (int c = 0; c < 256; ++c) classes_[c] = static_cast<uint8_t>(TriadClass(language, static_cast<uint8_t>(c)));
  std::vector<int> counts(kClasses * kClasses * kClasses);
  // Goes through the tree of words depth first and returns how many words lie below a node. A
  // letter counts once for each word that runs through it.
  const auto walk = [&](const auto& self, const dictionary::fw_buf_type* at, int before, int last) -> int {
    dictionary::fw_buf_type symbols[dictionary::kMaxSymbols];
    const int count = words.GetNextSyms(at, symbols);
    int all = 0;
    for (int i = 0; i < count; ++i) {
      const int c = classes_[symbols[i].symbol] - 1;
      const bool known = c >= 0 && c < kClasses;
      int found = symbols[i].status >= dictionary::kWord;
      // A symbol without a class sets the pair back to two blanks, as at a word's start. Rate does
      // the same.
      if (symbols[i].status != dictionary::kLastWord) found += self(self, &symbols[i], known ? last : 0, known ? c : 0);
      if (known) counts[(before * kClasses + last) * kClasses + c] += found;
      all += found;
    }
    return all;
  };
  if (walk(walk, nullptr, 0, 0) == 0) return;
  table_.resize(kSize);
  for (int pair = 0; pair < kClasses * kClasses; ++pair) {
    const int* row = &counts[pair * kClasses];
    int all = 0;
    for (int c = 0; c < kClasses; ++c) all += row[c];
    for (int c = 0; c < kClasses; ++c) {
      // The bytes start as 0, so ratings can be or-ed in. Index 18 goes to byte 4 of its row, bits
      // 4 and 5.
      table_[pair * kRow + c / 4] |= static_cast<uint8_t>(RateShare(row[c], all) << c % 4 * 2);
    }
  }
}

// Classes and table change only after all checks, so a failed call leaves both as they were.
bool Triads::Load(int language, std::span<const std::byte> file) {
  kavrin::ByteReader reader(file);
  uint32_t offset, size, expected, sum = 0;
  std::span<const std::byte> head, body;
  if (!reader.ReadSpan(12, &head) || std::memcmp(head.data(), "Tr#3", 4) != 0 || !reader.ReadU32(&offset) ||
      !reader.ReadU32(&size) || !reader.ReadU32(&expected) || offset == 0 || size < kSize || !reader.Seek(offset) ||
      !reader.ReadSpan(size, &body)) {
    return false;
  }
  // The sum covers the whole body, though only its first kSize bytes are used.
  for (const std::byte b : body) sum += static_cast<uint8_t>(b);
  if (sum != expected) return false;
  for (int c = 0; c < 256; ++c) classes_[c] = static_cast<uint8_t>(TriadClass(language, static_cast<uint8_t>(c)));
  const auto* bytes = reinterpret_cast<const uint8_t*>(body.data());
  table_.assign(bytes, bytes + kSize);
  return true;
}

// The state has the class before last in its high byte and the last one in its low byte, both from
// 0 on.
int Triads::Rate(uint8_t symbol, uint16_t* state) const {
  const int c = classes_[symbol] - 1;
  if (c < 0 || c >= kClasses) {
    *state = 0;
    return -1;
  }
  const int before = *state >> 8, last = *state & 0xFF;
  *state = static_cast<uint16_t>(last << 8 | c);
  return table_[(before * kClasses + last) * kRow + c / 4] >> c % 4 * 2 & 3;
}

}  // namespace recognizer
