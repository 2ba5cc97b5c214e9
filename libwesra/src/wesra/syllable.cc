/*
 * Converts text between KS C 5601 and Johab in place, and replaces Hanja by their readings.
 * ForEachPair walks over the bytes and leaves ASCII alone; CodeToJohab and JohabToCode translate
 * one pair each. Since a pair always becomes a pair, the size of the text never changes.
 */
#include "wesra/syllable.h"

#include <algorithm>

#include "cconv/korean.h"
#include "wesra/lexicon_table.h"

namespace kavrin::wesra {
namespace {

namespace korean = utility::korean;

constexpr uint16_t kUnknown = 0x3F3F;  // "??"
constexpr int kColumns = 94;
constexpr int kFirstHanja = 0xCA;
constexpr int kLastHanja = 0xFD;

// Symbols stand in the order of KS C 5601; a lead byte holds two of its rows, with trail bytes 0x31 to 0x7E and 0x91 to
// 0xFE.
uint16_t SymbolToJohab(uint8_t lead, uint8_t trail) {
  if (lead == 0xA4 && trail <= 0xD3) return korean::KSSMsymbol(lead, trail);
  // Two rows of 94 share a lead byte. 0xA1A1 has place 0 and becomes 0xD931; 0xA2A1 has place 94,
  // past the 78 of the lower range, and becomes 0xD9A1. The way back is checked, and a code that
  // doesn't return to its start is unknown.
  const int row = lead - 0xA1;
  const int place = row % 2 * kColumns + trail - 0xA1;
  const int low = place < 0x7F - 0x31 ? 0x31 + place : 0x91 + place - (0x7F - 0x31);
  const auto code = static_cast<uint16_t>((0xD9 + row / 2) << 8 | low);
  return korean::KSCsymbol(code) == (lead << 8 | trail) ? code : kUnknown;
}

Syllable HanjaReadingOf(uint8_t lead, uint8_t trail) {
  const int place = (lead - kFirstHanja) * kColumns + trail - 0xA1;
  const HanjaReading* end = kHanjaReadings + kHanjaReadingCount;
  // Each entry stands for a run of places with the same reading. upper_bound finds the first run
  // behind the place, so the one before it holds the reading; the table has to begin at place 0.
  const HanjaReading* next =
      std::upper_bound(kHanjaReadings, end, place, [](int at, const HanjaReading& r) { return at < r.first; });
  return Johab(static_cast<char16_t>(0xAC00 + next[-1].syllable));
}

// At the start of a word ㄴ and ㄹ fall silent in front of ㅣ and the vowels that begin with it; ㄹ becomes ㄴ
// otherwise.
Syllable AtWordStart(Syllable s) {
  const bool r = Initial(s) == InitialOf(u'ㄹ');
  if (!r && Initial(s) != InitialOf(u'ㄴ')) return s;
  for (const char16_t vowel : std::u16string_view(u"ㅑㅕㅖㅛㅠㅣ")) {
    // 녀 becomes 여 and 력 becomes 역, while 로 only changes to 노 below.
    if (Vowel(s) == VowelOf(vowel)) return WithInitial(s, InitialOf(u'ㅇ'));
  }
  return r ? WithInitial(s, InitialOf(u'ㄴ')) : s;
}

uint16_t CodeToJohab(uint8_t lead, uint8_t trail) {
  // Syllables are tried first, then those of the extended set by way of Unicode. Symbols and Hanja
  // come last, once the trail byte is known to lie in a row of 94.
  if (const uint16_t syllable = korean::KSSMcode(lead, trail); syllable != 0) return syllable;
  if (korean::is_KSCODE_11172(lead, trail)) {
    char pair[3] = {static_cast<char>(lead), static_cast<char>(trail)};
    WideChar unit = 0;
    return korean::WidenBytes(pair, 2, &unit, 1) == 1 ? korean::uni2kssm(unit) : kUnknown;
  }
  if (trail < 0xA1 || trail > 0xFE) return kUnknown;
  if (korean::isKSC5601S(lead)) return SymbolToJohab(lead, trail);
  return lead >= kFirstHanja && lead <= kLastHanja ? HanjaReadingOf(lead, trail) : kUnknown;
}

uint16_t JohabToCode(uint16_t johab) {
  if (const uint16_t symbol = korean::KSCsymbol(johab); symbol != 0) return symbol;
  const WideChar unit = korean::kssm2uni(johab);
  char pair[2];
  if (unit == u'?' || korean::NarrowUnits(&unit, 1, pair, 2) != 2) return kUnknown;
  return static_cast<uint16_t>(static_cast<uint8_t>(pair[0]) << 8 | static_cast<uint8_t>(pair[1]));
}

template <typename Convert>
void ForEachPair(char* text, size_t size, Convert convert) {
  for (size_t at = 0; at < size; ++at) {
    if (text[at] >= 0) continue;
    // A lead byte without its trail becomes a single '?', so nothing is read behind the end.
    if (at + 1 == size) {
      text[at] = '?';
      break;
    }
    const uint16_t code = convert(static_cast<uint8_t>(text[at]), static_cast<uint8_t>(text[at + 1]));
    text[at] = static_cast<char>(code >> 8);
    text[++at] = static_cast<char>(code);
  }
}

}  // namespace

int SyllableIndex(Syllable s) {
  if (!IsHangul(s)) return -1;
  const uint16_t code = korean::KSC_code(s);
  // 0xB0A1 gives 0 and 0xB1A2 gives 94 + 1 = 95. Syllables without a code in the set give -1, so
  // callers must check before they index.
  return code == 0 ? -1 : ((code >> 8) - 0xB0) * kColumns + (code & 0xFF) - 0xA1;
}

void KscToJohab(char* text, size_t size) {
  // Read before the conversion, which wipes out whether the word began with a Hanja. A single
  // Hanja keeps its plain reading: 女 alone is 녀.
  const auto lead = static_cast<uint8_t>(size > 0 ? text[0] : 0);
  ForEachPair(text, size, CodeToJohab);
  if (size < 3 || lead < kFirstHanja || lead > kLastHanja) return;
  const Syllable first = AtWordStart(SyllableAt({text, size}, 0));
  text[0] = static_cast<char>(first >> 8);
  text[1] = static_cast<char>(first);
}

void ReadHanja(char* ksc, size_t size) {
  // The rule for the start of a word is not applied, so 女子 becomes 녀자 here.
  for (size_t at = 0; at + 1 < size; at += ksc[at] < 0 ? 2 : 1) {
    const auto lead = static_cast<uint8_t>(ksc[at]);
    const auto trail = static_cast<uint8_t>(ksc[at + 1]);
    if (lead < kFirstHanja || lead > kLastHanja || trail < 0xA1 || trail > 0xFE) continue;
    const uint16_t code = JohabToCode(HanjaReadingOf(lead, trail));
    ksc[at] = static_cast<char>(code >> 8);
    ksc[at + 1] = static_cast<char>(code);
  }
}

void JohabToKsc(char* text, size_t size) {
  ForEachPair(text, size,
              [](uint8_t lead, uint8_t trail) { return JohabToCode(static_cast<uint16_t>(lead << 8 | trail)); });
}

}  // namespace kavrin::wesra
