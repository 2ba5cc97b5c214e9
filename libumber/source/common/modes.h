#pragma once

#include <cstdint>

namespace umber {

// Bits of tagKAVRC::nRecogMode: the classes of characters that a request admits, and the form of the answers.
enum ModeBit : uint32_t {
  kConsonantMode = 0x1,  // single Hangul letters
  kKssmOutput = 0x4,
  kUnicodeOutput = 0x8,
  kRareHangulMode = 0x10,  // also syllables that KS C 5601 lacks
  kHangulMode = 0x20,
  kUpperMode = 0x40,
  kLowerMode = 0x80,
  kDigitMode = 0x100,  // beside an Arabic script: that script's digits instead of its letters
  kSymbolMode = 0x200,
  kGestureMode = 0x400,
  kUrduMode = 0x4000,
  kArabicSymbolMode = 0x8000,
  kNoDotMode1 = 0x10000,  // a single small mark isn't taken for a full stop at once
  kExtendedGestureMode = 0x20000,
  kBopomofoMode = 0x40000,
  kPersianMode = 0x80000,
  kNoDotMode2 = 0x100000,
  kArabicMode = 0x200000,
  kLineMode = 0x800000,
  kSecondSymbolMode = 0x2000000,
  kHiraganaMode = 0x4000000,
  kVowelMode = 0x10000000,  // single Hangul letters
  kKatakanaMode = 0x80000000,
};

inline constexpr uint32_t kLetterModes = kUpperMode | kLowerMode;
inline constexpr uint32_t kLetterDigitModes = kLetterModes | kDigitMode;
inline constexpr uint32_t kAlnumModes = kLetterDigitModes | kSymbolMode;
inline constexpr uint32_t kSymbolModes = kSymbolMode | kSecondSymbolMode;
inline constexpr uint32_t kArabicScriptModes = kUrduMode | kPersianMode | kArabicMode;
inline constexpr uint32_t kSyllableModes = kHangulMode | kRareHangulMode;
inline constexpr uint32_t kJasoModes = kConsonantMode | kVowelMode;
inline constexpr uint32_t kKoreanModes = kSyllableModes | kJasoModes;
inline constexpr uint32_t kKanaModes = kHiraganaMode | kKatakanaMode;

// Bits of tagKAVRC::nRecogOption.
enum OptionBit : uint32_t {
  kEmoticonOptions = 0x3,  // Hangul mixed with emoticons
  kRightToLeftOption = 0x4,
  // Members of a mixed request, see SetMixedMode.
  kMixedLower = 0x8,
  kMixedUpper = 0x10,
  kMixedDigits = 0x20,
  kMixedSecondSymbols = 0x40,
  kMixedSymbols = 0x80,
  kMixedHiragana = 0x100,
  kMixedKatakana = 0x200,
  kArabicDigitsOption = 0x400,  // Arabic-Indic digits beside the letters
};
inline constexpr uint32_t kMixedOptions = 0x3f8;

// Bits and masks of the European language words.
inline constexpr uint32_t kVietnamese = 0x20000000;          // nEuroLang1
inline constexpr uint32_t kPortuguese = 0x200000;            // nEuroLang1
inline constexpr uint32_t kBrazilian = 0x400000;             // nEuroLang1; read as Portuguese
inline constexpr uint32_t kExtendedLanguages1 = 0x77962131;  // nEuroLang1: letters of the Latin Extended templates
inline constexpr uint32_t kEuropeanLanguages1 = 0x7fbf7fff;  // nEuroLang1: accented letters get pair rules
inline constexpr uint32_t kLatinLanguages2 = 0x3ffc00;       // nEuroLang2: those in Latin script

}  // namespace umber
