/*
 * Decides whether a character code belongs to the scripts and classes asked for. A table of code
 * classes backs LanguageRange::is_valid, which RecoRange asks for each of its ranges until one
 * accepts. RecoRange's constructor turns the bits of a character type into such ranges, while
 * GetRange goes the other way, from a code to its range.
 */
#include "hwr/apexor/recognition_range.h"

namespace SCRB {
namespace {

// The codes of a class of characters. A range accepts them when its language is the class's and it has one of the
// class's options (or the class needs none).
struct CodeClass {
  uint32_t language;
  // One common bit is enough; 0 means that the language alone decides.
  uint32_t options;
  // Both ends belong to the class.
  WideChar first;
  WideChar last;
};

// A class with gaps takes several rows. Greek 0x0390 has its own because it's a lower-case letter
// between two upper-case blocks.
constexpr CodeClass kClasses[] = {
    {LanguageRange::kCommon, LanguageRange::kDigits, u'0', u'9'},
    {LanguageRange::kCommon, LanguageRange::kSymbols, 0x21, 0x2F},
    {LanguageRange::kCommon, LanguageRange::kSymbols, 0x3A, 0x40},
    {LanguageRange::kCommon, LanguageRange::kSymbols, 0x5B, 0x60},
    {LanguageRange::kCommon, LanguageRange::kSymbols, 0x7B, 0x7E},
    {LanguageRange::kCommon, LanguageRange::kSymbols, 0xA1, 0xBF},
    {LanguageRange::kCommon, LanguageRange::kSymbols, 0xF7, 0xF7},
    {LanguageRange::kEnglish, LanguageRange::kUpperCase, u'A', u'Z'},
    {LanguageRange::kEnglish, LanguageRange::kLowerCase, u'a', u'z'},
    {LanguageRange::kGreek, LanguageRange::kUpperCase, 0x0386, 0x038F},
    {LanguageRange::kGreek, LanguageRange::kUpperCase, 0x0391, 0x03AB},
    {LanguageRange::kGreek, LanguageRange::kLowerCase, 0x0390, 0x0390},
    {LanguageRange::kGreek, LanguageRange::kLowerCase, 0x03AC, 0x03CE},
    {LanguageRange::kKorean, LanguageRange::kKoreanSyllables | 0x40, 0xAC00, 0xD7A3},
    {LanguageRange::kKorean, LanguageRange::kKoreanConsonants, 0x3131, 0x314E},
    {LanguageRange::kKorean, LanguageRange::kKoreanVowels, 0x314F, 0x3163},
    {LanguageRange::kHiragana, 0, 0x3041, 0x309E},
    {LanguageRange::kKatakana, 0, 0x30A1, 0x30FE},
    {LanguageRange::kBopomofo, 0, 0x3105, 0x3129},
    {LanguageRange::kHebrew, 0, 0x05D0, 0x05EA},
};

}  // namespace

bool LanguageRange::is_valid(WideChar code) const {
  for (const CodeClass& c : kClasses) {
    if (code < c.first || code > c.last) continue;
    // Digits and symbols may be asked for together with any script.
    if (c.language != kCommon && c.language != m_language) continue;
    // Without a matching option the search goes on. An English range with kDigits accepts '5'
    // through the common row, but no letter.
    if (c.options == 0 || (m_options & c.options) != 0) return true;
  }
  return false;
}

// Greek, Bopomofo and Hebrew letters also end at the empty range, which accepts no code, since the
// common classes all need an option.
LanguageRange LanguageRange::GetRange(WideChar code) {
  const auto within = [code](WideChar first, WideChar last) { return code >= first && code <= last; };
  if (within(u'A', u'Z')) return {kEnglish, kUpperCase};
  if (within(u'a', u'z')) return {kEnglish, kLowerCase};
  if (within(0xAC00, 0xD7A3)) return {kKorean, kKoreanSyllables};
  if (within(0x3131, 0x314E)) return {kKorean, kKoreanConsonants};
  if (within(0x314F, 0x3163)) return {kKorean, kKoreanVowels};
  if (within(0x3041, 0x309E)) return {kHiragana, 0};
  if (within(0x30A1, 0x30FE)) return {kKatakana, 0};
  if (LanguageRange{kCommon, kSymbols}.is_valid(code)) return {kCommon, kSymbols};
  return {};
}

RecoRange::RecoRange(const CharType& type) {
  const uint32_t bits = type.m_type;
  // Any one of the wanted bits is enough, so 0x100 or 0x200 alone turns on Korean syllables.
  const auto option = [bits](uint32_t wanted, uint32_t result) { return (bits & wanted) != 0 ? result : 0; };
  if (type.m_language & kKoreanBit) {
    Add({LanguageRange::kKorean, option(0x300, LanguageRange::kKoreanSyllables) |
                                     option(0x4, LanguageRange::kKoreanConsonants) |
                                     option(0x8, LanguageRange::kKoreanVowels)});
  }
  // With neither case bit the range is added without options and accepts nothing. Type bits 0x22
  // give lower case and digits: 'a' and '7' pass, 'A' doesn't.
  if (type.m_language & kLatinBit)
    Add({LanguageRange::kEnglish, option(0x1, LanguageRange::kUpperCase) | option(0x2, LanguageRange::kLowerCase)});
  // Digits and symbols depend on the type bits alone, whatever the language.
  if (bits & 0x20) Add({LanguageRange::kCommon, LanguageRange::kDigits});
  if (bits & 0x40) Add({LanguageRange::kCommon, LanguageRange::kSymbols});
  // These ranges need no options, so the type bit has to be tested before adding them.
  if ((type.m_language & kJapaneseBit) && (bits & 0x400)) Add({LanguageRange::kHiragana, 0});
  if ((type.m_language & kJapaneseBit) && (bits & 0x800)) Add({LanguageRange::kKatakana, 0});
}

// Only an equal language with equal options counts as a duplicate. Ranges of one language with
// different options stay side by side.
void RecoRange::Add(const LanguageRange& range) {
  if (std::find(m_ranges.begin(), m_ranges.end(), range) == m_ranges.end()) m_ranges.push_back(range);
}

bool RecoRange::is_valid(WideChar code) const {
  return std::any_of(m_ranges.begin(), m_ranges.end(), [code](const LanguageRange& r) { return r.is_valid(code); });
}

}  // namespace SCRB
