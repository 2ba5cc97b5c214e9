/*
 * Translates Hangul between Unicode, KS C, Johab and the engine's own 16-bit code, and answers
 * questions about the letters in it. The own code has the top bit set, then three fields of five
 * bits for initial, vowel and final, where 0 means none. Tables in the order of Unicode and their
 * inverses link the fields to the other codes, so a change to a field table reaches all
 * conversions. A consonant alone sits in the initial field if it can be one, else in the final
 * field.
 */
#include "hangul/codes.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "cconv/korean.h"

namespace umber {
namespace {

constexpr uint16_t kFirstConsonant = 0x3131;
constexpr uint16_t kFirstVowel = 0x314F;
constexpr uint16_t kFirstSyllable = 0xAC00;
constexpr int kSyllables = 11172;
constexpr int kFinals = 28;
constexpr int kSyllablesOfInitial = 21 * kFinals;

// Fields in the order of Unicode.
constexpr uint8_t kInitials[] = {1, 2, 4, 7, 8, 9, 17, 18, 19, 21, 22, 23, 24, 25, 26, 27, 28, 29, 30};
constexpr uint8_t kVowels[] = {2, 3, 4, 5, 6, 7, 10, 11, 12, 13, 14, 15, 18, 19, 20, 21, 22, 23, 26, 27, 28};
constexpr uint8_t kFinalsInOrder[] = {0,  1,  2,  3,  4,  5,  6,  7,  9,  10, 11, 12, 13, 14,
                                      15, 16, 17, 18, 20, 21, 22, 23, 24, 26, 27, 28, 29, 30};

// Where a field stands, or -1.
template <size_t n>
constexpr std::array<int8_t, 32> Invert(const uint8_t (&fields)[n]) {
  std::array<int8_t, 32> places{};
  places.fill(-1);
  for (size_t i = 0; i < n; ++i) places[fields[i]] = static_cast<int8_t>(i);
  return places;
}
constexpr auto kInitialPlaces = Invert(kInitials);
constexpr auto kVowelPlaces = Invert(kVowels);
constexpr auto kFinalPlaces = Invert(kFinalsInOrder);

// Johab fields, by this engine's.
constexpr uint8_t kKssmVowels[] = {2, 0, 3,  4,  5,  6,  7,  10, 0, 0, 11, 12, 13, 14, 15, 18,
                                   0, 0, 19, 20, 21, 22, 23, 26, 0, 0, 27, 28, 29, 0,  0,  0};

// Johab counts initials from 2 and has 1 for none. 가 has the places 0, 0 and 0, which gives the
// fields 2, 3 and 1, or 0x8861.
int KssmInitial(int field) { return field == 0 ? 1 : kInitialPlaces[field] < 0 ? 0 : kInitialPlaces[field] + 2; }
int KssmFinal(int field) {
  const int place = kFinalPlaces[field];
  if (place < 0) return 0;
  return place + (place <= 16 ? 1 : 2);  // the numbers leave one out
}

}  // namespace

uint16_t CODE_KsaCodeChange(uint16_t code, uint32_t mode) {
  // The Unicode bit is tested first and wins if both output bits are set.
  if ((mode & kUnicodeOutput) != 0) return CODE_Ksa2Unicode(code);
  return (mode & kKssmOutput) != 0 ? CODE_Ksa2Kssm(code) : CODE_Ksa2Ksc(code, mode);
}

uint16_t CODE_Ksa2Ksc(uint16_t code, uint32_t mode) {
  if ((mode & kRareHangulMode) != 0) return code;
  const int initial = InitialOf(code);
  const int vowel = VowelOf(code);
  // The fields of consonants follow the order of the letters in KS C: ㄱ is 1 and gives 0xA4A1.
  const auto lone_consonant = [](int field) { return static_cast<uint16_t>(field == 31 ? kNoKsc : 0xA4A0 + field); };
  if (vowel == 0) {
    const int field = initial != 0 ? initial : FinalOf(code);
    return field == 0 ? kNoKsc : lone_consonant(field);
  }
  const int place = kVowelPlaces[vowel];
  if (place < 0) return kNoKsc;
  // Without an initial this is a vowel letter, and a final is ignored.
  if (initial == 0) return static_cast<uint16_t>(0xA4BF + place);
  if (kInitialPlaces[initial] < 0 || kFinalPlaces[FinalOf(code)] < 0) return kNoKsc;
  // Goes by way of Johab, which the table expects; it has 0 for syllables that KS C lacks.
  const uint16_t ksc = kavrin::utility::korean::KSC_code(CODE_Ksa2Kssm(code));
  return ksc == 0 ? kNoKsc : ksc;
}

uint16_t CODE_Ksa2Kssm(uint16_t code) {
  return static_cast<uint16_t>(0x8000 | KssmInitial(InitialOf(code)) << 10 | kKssmVowels[VowelOf(code)] << 5 |
                               KssmFinal(FinalOf(code)));
}

uint16_t CODE_Ksa2Unicode(uint16_t code) {
  const int initial = InitialOf(code);
  const int vowel = kVowelPlaces[VowelOf(code)];
  // No vowel, or a field that stands for none, makes this a consonant letter.
  if (vowel < 0) return static_cast<uint16_t>(kFirstConsonant - 1 + (initial != 0 ? initial : FinalOf(code)));
  if (initial == 0) return static_cast<uint16_t>(kFirstVowel + vowel);
  // A field that is no final becomes 0, so the syllable is written open.
  const int final = std::max<int>(kFinalPlaces[FinalOf(code)], 0);
  return static_cast<uint16_t>(kFirstSyllable + kInitialPlaces[initial] * kSyllablesOfInitial + vowel * kFinals +
                               final);
}

uint16_t CODE_Unicode2Ksa(uint16_t unicode) {
  const int consonant = unicode - kFirstConsonant + 1;
  if (consonant >= 1 && consonant <= 30) {
    // ㄱ gives 0x8400, but ㄳ can't be an initial and goes to the final field as 0x8003.
    return static_cast<uint16_t>(0x8000 | (kInitialPlaces[consonant] < 0 ? consonant : consonant << 10));
  }
  const int vowel = unicode - kFirstVowel;
  if (vowel >= 0 && vowel < static_cast<int>(std::size(kVowels))) {
    return static_cast<uint16_t>(0x8000 | kVowels[vowel] << 5);
  }
  const int syllable = unicode - kFirstSyllable;
  if (syllable < 0 || syllable >= kSyllables) return kNotHangul;
  // For 각 the index is 1, so the places are 0, 0 and 1 and the fields 1, 2 and 1: 0x8441.
  return static_cast<uint16_t>(0x8000 | kInitials[syllable / kSyllablesOfInitial] << 10 |
                               kVowels[syllable % kSyllablesOfInitial / kFinals] << 5 |
                               kFinalsInOrder[syllable % kFinals]);
}

uint16_t CODE_UnicodeCodeChange(uint16_t unicode, uint32_t mode) {
  if ((mode & kUnicodeOutput) != 0) return unicode;
  const uint16_t code = CODE_Unicode2Ksa(unicode);
  // Characters that aren't Hangul pass through unchanged, whatever the mode.
  return code == kNotHangul ? unicode : CODE_KsaCodeChange(code, mode);
}

uint16_t ConvertKSA_Consonant_ForKSSM(uint16_t code) {
  const int field = InitialOf(code);
  // Moves the consonant to the final field. ㄸ, ㅃ and ㅉ can't be finals and stay in the initial
  // field. The top bit isn't set in the result.
  return static_cast<uint16_t>(kFinalPlaces[field] < 0 ? field << 10 : field);
}

int CLAS_GetJungsungType(uint16_t vowel) {
  const int field = VowelOf(vowel);
  // 0 is for the vowels from ㅏ to ㅖ and ㅣ, which stand to the right, 1 for those below, and 2 for
  // what remains.
  return (field >= 2 && field <= 11) || field == 28 ? 0 : MAIN_WhatTypeVowel(vowel) == 1 ? 1 : 2;
}

int MAIN_WhatTypeVowel(uint16_t vowel) {
  // Compares the whole code, not only its field, so a code with an initial or a final should be
  // stripped first.
  switch (vowel) {
    case kOO:
    case kYO:
    case kUU:
    case kYU:
    case kEU:
      return 1;
    case kOA:
    case kOAI:
    case kOI:
    case kUEO:
    case kUEOI:
    case kUI:
    case kEUI:
      return 2;
    default:
      return 0;
  }
}

int GetVowelStrokes(uint16_t vowel) {
  // In the order of kVowels: ㅏ has 2, ㅙ has 5, ㅡ and ㅣ have 1.
  constexpr uint8_t kStrokes[] = {2, 3, 3, 4, 2, 3, 3, 4, 2, 4, 5, 3, 3, 2, 4, 5, 3, 3, 1, 2, 1};
  const int place = kVowelPlaces[VowelOf(vowel)];
  return place < 0 ? 0 : kStrokes[place];
}

bool IsDoubleConsonant(uint16_t unicode) {
  constexpr char16_t kDouble[] = u"ㄲㄳㄵㄶㄸㄺㄻㄼㄽㄾㄿㅀㅃㅄㅆㅉ";
  // The array includes the zero that ends the string, so 0 must be ruled out first.
  return unicode != 0 && std::find(std::begin(kDouble), std::end(kDouble), unicode) != std::end(kDouble);
}

bool MATCH_IsPartialCode(uint16_t part, uint16_t whole) {
  switch (whole) {
    case kSsangGiyuk:
    case kSsangDigut:
    case kSsangBiup:
    case kSsangSiot:
    case kSsangJiut:
      // A double consonant is one above its single one in the initial field: ㄱ is 0x8400 and ㄲ
      // 0x8800.
      return part == whole - (1 << 10);
    default:
      return false;
  }
}

}  // namespace umber
