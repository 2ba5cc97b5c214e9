#include "cconv/johab.h"

#include <algorithm>
#include <iterator>

#include "cconv/korean.h"
#include "cconv/korean_table.h"

// Syllables are numbered as in Unicode, 0 to 11171 from U+AC00. KS C 5601 lists 2350 of them in one table; the
// extension lists the others in the same order, so a position in it and a syllable's number differ by the count of
// table entries in front. One sorted table therefore serves both codes in both directions.
namespace kavrin::utility::korean {
namespace {

constexpr WideChar kFirstJamo = 0x3131;
constexpr WideChar kFiller = 0x3164;
constexpr WideChar kFirstSyllable = 0xAC00;
constexpr int kSyllables = 11172;
constexpr int kVowels = 21;
constexpr int kFinals = 28;

constexpr int kFill = 1;       // of the initial and the final field
constexpr int kVowelFill = 2;  // of the vowel field

constexpr uint16_t kFirstJohab = 0x8861;
constexpr uint16_t kLastJohab = 0xD3BD;
constexpr uint16_t kFirstJohabSymbol = 0xD931;
constexpr uint16_t kLastJohabSymbol = 0xDEF1;

// The trail bytes of the extension are 0x41-0x5A, 0x61-0x7A and 0x81-0xFE; from lead 0xA1 on they end at 0xA0.
constexpr int kLetters = 26;
constexpr int kLongRow = 178;
constexpr int kShortRow = 84;
constexpr int kLongRows = 32;

constexpr uint16_t Code(int lead, int trail) { return static_cast<uint16_t>(lead << 8 | trail); }

// What symbols look like in ASCII, in the order of their codes. All others of these rows look like two spaces. Row 0xA3
// is full-width ASCII and has a rule of its own.
struct Likeness {
  uint16_t symbol;
  char text[3];
};
constexpr Likeness kLikenesses[] = {
    {0xA1A9, " -"},  {0xA1AA, "--"}, {0xA1AB, "||"}, {0xA1AD, " ~"},  {0xA1AE, " '"}, {0xA1AF, " '"},  {0xA1B0, " \""},
    {0xA1B1, " \""}, {0xA1B2, " ["}, {0xA1B3, " ]"}, {0xA1B4, " <"},  {0xA1B5, " >"}, {0xA1B6, "<<"},  {0xA1B7, ">>"},
    {0xA1BC, " ["},  {0xA1BD, " ]"}, {0xA1C2, "<="}, {0xA1C3, ">="},  {0xA1C7, " '"}, {0xA1C8, " \""}, {0xA1E6, "->"},
    {0xA1E7, "<-"},  {0xA1EC, "<<"}, {0xA1ED, ">>"}, {0xA2A9, " \""}, {0xA2E2, "TM"}, {0xA5A1, " i"},  {0xA5A2, "ii"},
    {0xA5A4, "iv"},  {0xA5A5, " v"}, {0xA5A6, "vi"}, {0xA5A9, "ix"},  {0xA5AA, " x"}, {0xA5B0, " I"},  {0xA5B1, "II"},
    {0xA5B3, "IV"},  {0xA5B4, " V"}, {0xA5B5, "VI"}, {0xA5B8, "IX"},  {0xA5B9, " X"}, {0xA7A1, "ul"},  {0xA7A2, "ml"},
    {0xA7A3, "dl"},  {0xA7A4, " l"}, {0xA7A5, "kl"}, {0xA7A6, "cc"},  {0xA7AB, "fm"}, {0xA7AC, "nm"},  {0xA7AD, "um"},
    {0xA7AE, "mm"},  {0xA7AF, "cm"}, {0xA7B0, "km"}, {0xA7B5, "ha"},  {0xA7B6, "ug"}, {0xA7B7, "mg"},  {0xA7B8, "kg"},
    {0xA7B9, "kt"},  {0xA7BC, "dB"}, {0xA7BF, "ps"}, {0xA7C0, "ns"},  {0xA7C1, "us"}, {0xA7C2, "ms"},  {0xA7C3, "pV"},
    {0xA7C4, "nV"},  {0xA7C5, "uV"}, {0xA7C6, "mV"}, {0xA7C7, "kV"},  {0xA7C8, "MV"}, {0xA7C9, "pA"},  {0xA7CA, "nA"},
    {0xA7CB, "uA"},  {0xA7CC, "mA"}, {0xA7CD, "kA"}, {0xA7CE, "pW"},  {0xA7CF, "nW"}, {0xA7D0, "uW"},  {0xA7D1, "mW"},
    {0xA7D2, "kW"},  {0xA7D3, "MW"}, {0xA7D4, "Hz"}, {0xA7DC, "pF"},  {0xA7DD, "nF"}, {0xA7DE, "uF"},  {0xA7E0, "cd"},
    {0xA7E4, "sr"},  {0xA7E5, "Pa"}, {0xA7E9, "Wb"}, {0xA7EA, "lm"},  {0xA7EB, "lx"}, {0xA7EC, "Bq"},  {0xA7ED, "Gy"},
    {0xA7EE, "Sv"}};
static_assert(std::ranges::is_sorted(kLikenesses, {}, &Likeness::symbol));

uint16_t FullWidthLikeness(uint8_t trail) {
  if (trail == 0xA3 || trail == 0xFE) return Code(' ', ' ');
  const int ascii = trail - 0x80;
  return ascii == ',' || ascii == '.' ? Code(ascii, ' ') : Code(' ', ascii);
}

// The syllable at a place of the extension, or -1.
int ExtensionSyllable(uint8_t lead, uint8_t trail) {
  int column;
  if (trail >= 0x41 && trail <= 0x5A) {
    column = trail - 0x41;
  } else if (trail >= 0x61 && trail <= 0x7A) {
    column = trail - 0x61 + kLetters;
  } else if (trail >= 0x81) {
    column = trail - 0x81 + 2 * kLetters;
  } else {
    return -1;
  }
  const int row = lead - 0x81;
  const int place =
      row < kLongRows ? row * kLongRow + column : kLongRows * kLongRow + (row - kLongRows) * kShortRow + column;
  // The first table entry with more than `place` other syllables in front of it.
  int low = 0;
  int high = std::size(kKscSyllables);
  while (low < high) {
    const int middle = (low + high) / 2;
    if (kKscSyllables[middle] - middle > place) {
      high = middle;
    } else {
      low = middle + 1;
    }
  }
  return place + low < kSyllables ? place + low : -1;
}

uint16_t ExtensionCode(int place) {
  constexpr int kShortRowsAt = kLongRows * kLongRow;
  const bool long_row = place < kShortRowsAt;
  const int lead = long_row ? 0x81 + place / kLongRow : 0xA1 + (place - kShortRowsAt) / kShortRow;
  const int column = long_row ? place % kLongRow : (place - kShortRowsAt) % kShortRow;
  if (column < kLetters) return Code(lead, 0x41 + column);
  if (column < 2 * kLetters) return Code(lead, 0x61 + column - kLetters);
  return Code(lead, 0x81 + column - 2 * kLetters);
}

uint16_t SyllableToKsc(int syllable) {
  const int end = kKscHeads[syllable / kFinals + 1];
  int before = kKscHeads[syllable / kFinals];
  while (before < end && kKscSyllables[before] < syllable) ++before;
  if (before < end && kKscSyllables[before] == syllable) return Code(0xB0 + before / 94, 0xA1 + before % 94);
  return ExtensionCode(syllable - before);
}

uint16_t SyllableToJohab(int syllable) {
  const int initial = syllable / (kVowels * kFinals) + 2;
  const int v = syllable / kFinals % kVowels;
  const int vowel = v + 3 + 2 * ((v + 1) / 6);  // two values of every eight are unused
  const int f = syllable % kFinals;
  const int final = f <= 16 ? f + 1 : f + 2;
  return static_cast<uint16_t>(0x8000 | initial << 10 | vowel << 5 | final);
}

// A letter by itself, or the filler. They stand in the same order in KS C 5601 and in Unicode.
uint16_t LetterToKsc(uint16_t johab) {
  const int fills = ((johab >> 10 & 31) == kFill) + ((johab >> 5 & 31) == kVowelFill) + ((johab & 31) == kFill);
  const WideChar unit = kssm2uni(johab);
  const bool letter = fills == 2 && unit >= kFirstJamo && unit < kFiller;
  return letter || fills == 3 ? Code(0xA4, 0xA1 + unit - kFirstJamo) : kUnknown;
}

}  // namespace

uint16_t KscToJohab(uint8_t lead, uint8_t trail) {
  if (isKSC5601_XTND1(lead, trail) || isKSC5601_XTND2(lead, trail)) {
    const int syllable = ExtensionSyllable(lead, trail);
    return syllable < 0 ? kUnknown : SyllableToJohab(syllable);
  }
  if (const uint16_t syllable = KSSMcode(lead, trail); syllable != 0) return syllable;
  if (const uint16_t symbol = KSSMsymbol(lead, trail); symbol != 0) return symbol;
  return kUnknown;
}

uint16_t JohabToKsc(uint16_t johab) {
  if (johab >= kFirstJohab && johab <= kLastJohab) return KSC_code_ALL(johab);
  if (johab >= kFirstJohabSymbol && johab <= kLastJohabSymbol) return KSCsymbol(johab);
  return johab < kFirstJohab ? LetterToKsc(johab) : kUnknown;
}

uint16_t KSSMcode(uint8_t lead, uint8_t trail) {
  if (!isKSC5601H(lead) || !isKSC5601L(trail)) return 0;
  return SyllableToJohab(kKscSyllables[(lead - 0xB0) * 94 + trail - 0xA1]);
}

uint16_t KSSMsymbol(uint8_t lead, uint8_t trail) {
  if (!isKSC5601S(lead) || !isKSC5601L(trail)) return 0;
  if (lead == 0xA3) return FullWidthLikeness(trail);
  if (lead == 0xA4 && trail <= 0xD3) return kJohabOfJamo[trail - 0xA1];
  const uint16_t code = Code(lead, trail);
  const auto* found = std::ranges::lower_bound(kLikenesses, code, {}, &Likeness::symbol);
  if (found == std::end(kLikenesses) || found->symbol != code) return Code(' ', ' ');
  return Code(found->text[0], found->text[1]);
}

uint16_t KSC_code_ALL(uint16_t johab) {
  if (johab < kFirstJohab || johab > kLastJohab) return 0;
  const WideChar unit = kssm2uni(johab);
  if (unit >= kFirstSyllable) return SyllableToKsc(unit - kFirstSyllable);
  return LetterToKsc(johab);
}

uint16_t KSC_code(uint16_t johab) {
  const uint16_t code = KSC_code_ALL(johab);
  return isKSC5601H(code >> 8) && isKSC5601L(code & 0xFF) ? code : 0;
}

uint16_t KSCsymbol(uint16_t johab) {
  if (johab < kFirstJohabSymbol || johab > kLastJohabSymbol) return 0;
  // A Johab lead byte covers two rows of 94: trail bytes 0x31-0x7E, then 0x91-0xFE.
  const int trail = johab & 0xFF;
  int column;
  if (trail >= 0x31 && trail <= 0x7E) {
    column = trail - 0x31;
  } else if (trail >= 0x91 && trail <= 0xFE) {
    column = trail - 0x91 + 78;
  } else {
    return kUnknown;
  }
  const int row = ((johab >> 8) - 0xD9) * 2 + column / 94;
  const uint16_t code = Code(0xA1 + row, 0xA1 + column % 94);
  const auto* range = std::ranges::lower_bound(kKscSymbols, code, {}, &KscRange::last);
  return range != std::end(kKscSymbols) && code >= range->first ? code : kUnknown;
}

WideChar kssm2uni(uint16_t johab) {
  if (johab < 0x8000) return u'?';
  const int initial = johab >> 10 & 31;
  const int vowel = johab >> 5 & 31;
  const int final = johab & 31;
  if (initial == kFill) return vowel == kVowelFill ? kFinalJamo[final] : kVowelJamo[vowel];
  if (vowel == kVowelFill) return kInitialJamo[initial];
  // Fields that spell nothing show in the letter tables.
  if (kInitialJamo[initial] == kFiller || kVowelJamo[vowel] == kFiller) return u'?';
  if (final != kFill && kFinalJamo[final] == kFiller) return u'?';
  const int v = vowel - 3 - 2 * (vowel / 8);
  const int f = final <= 17 ? final - 1 : final - 2;
  return static_cast<WideChar>(kFirstSyllable + ((initial - 2) * kVowels + v) * kFinals + f);
}

uint16_t uni2kssm(WideChar unit) {
  if (unit >= kFirstJamo && unit < kFiller) return kJohabOfJamo[unit - kFirstJamo];
  if (unit >= kFirstSyllable && unit < kFirstSyllable + kSyllables) return SyllableToJohab(unit - kFirstSyllable);
  return kUnknown;
}

}  // namespace kavrin::utility::korean
