#include "hwr/apexor/recognition_range.h"

namespace SCRB {
namespace {

// The codes of a class of characters. A range accepts them when its language is the class's and it has one of the
// class's options (or the class needs none).
struct CodeClass {
  uint32_t language;
  uint32_t options;
  WideChar first;
  WideChar last;
};

using L = LanguageRange;

constexpr CodeClass kClasses[] = {
    {L::kCommon, L::kDigits, u'0', u'9'},
    {L::kCommon, L::kSymbols, 0x21, 0x2F},
    {L::kCommon, L::kSymbols, 0x3A, 0x40},
    {L::kCommon, L::kSymbols, 0x5B, 0x60},
    {L::kCommon, L::kSymbols, 0x7B, 0x7E},
    {L::kCommon, L::kSymbols, 0xA1, 0xBF},
    {L::kCommon, L::kSymbols, 0xF7, 0xF7},
    {L::kEnglish, L::kUpperCase, u'A', u'Z'},
    {L::kEnglish, L::kLowerCase, u'a', u'z'},
    {L::kGreek, L::kUpperCase, 0x0386, 0x038F},
    {L::kGreek, L::kUpperCase, 0x0391, 0x03AB},
    {L::kGreek, L::kLowerCase, 0x0390, 0x0390},
    {L::kGreek, L::kLowerCase, 0x03AC, 0x03CE},
    {L::kKorean, L::kKoreanSyllables | 0x40, 0xAC00, 0xD7A3},
    {L::kKorean, L::kKoreanConsonants, 0x3131, 0x314E},
    {L::kKorean, L::kKoreanVowels, 0x314F, 0x3163},
    {L::kHiragana, 0, 0x3041, 0x309E},
    {L::kKatakana, 0, 0x30A1, 0x30FE},
    {L::kBopomofo, 0, 0x3105, 0x3129},
    {L::kHebrew, 0, 0x05D0, 0x05EA},
};

}  // namespace

bool LanguageRange::is_valid(WideChar code) const {
  for (const CodeClass& c : kClasses) {
    if (code < c.first || code > c.last) continue;
    // Digits and symbols may be asked for together with any script.
    if (c.language != kCommon && c.language != m_language) continue;
    if (c.options == 0 || (m_options & c.options) != 0) return true;
  }
  return false;
}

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
  const auto option = [bits](uint32_t wanted, uint32_t result) { return (bits & wanted) != 0 ? result : 0; };
  if (type.m_language & kKoreanBit) {
    Add({L::kKorean,
         option(0x300, L::kKoreanSyllables) | option(0x4, L::kKoreanConsonants) | option(0x8, L::kKoreanVowels)});
  }
  if (type.m_language & kLatinBit) Add({L::kEnglish, option(0x1, L::kUpperCase) | option(0x2, L::kLowerCase)});
  if (bits & 0x20) Add({L::kCommon, L::kDigits});
  if (bits & 0x40) Add({L::kCommon, L::kSymbols});
  if ((type.m_language & kJapaneseBit) && (bits & 0x400)) Add({L::kHiragana, 0});
  if ((type.m_language & kJapaneseBit) && (bits & 0x800)) Add({L::kKatakana, 0});
}

void RecoRange::Add(const LanguageRange& range) {
  if (std::find(m_ranges.begin(), m_ranges.end(), range) == m_ranges.end()) m_ranges.push_back(range);
}

bool RecoRange::is_valid(WideChar code) const {
  return std::any_of(m_ranges.begin(), m_ranges.end(), [code](const LanguageRange& r) { return r.is_valid(code); });
}

}  // namespace SCRB
