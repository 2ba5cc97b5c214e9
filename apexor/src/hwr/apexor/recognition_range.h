#pragma once

#include "apexor/char_type.h"

// Which character codes belong to the scripts and classes that somebody asks for.
namespace SCRB {

// One script with its classes of letters, or digits and symbols of no script.
struct LanguageRange {
  enum Language : uint32_t {
    kCommon = 0,
    kEnglish = 1,
    kGreek = 33,
    kKorean = 101,
    kHiragana = 104,
    kKatakana = 105,
    kBopomofo = 107,
    kHebrew = 113,
  };
  enum Option : uint32_t {
    kDigits = 0x1,
    kSymbols = 0x2,
    kKoreanConsonants = 0x10,
    kKoreanVowels = 0x20,
    kKoreanSyllables = 0x80,
    kUpperCase = 0x10000,
    kLowerCase = 0x20000,
  };
  uint32_t m_language = kCommon;
  uint32_t m_options = 0;

  bool is_valid(WideChar code) const;

  // The range that a code belongs to. That of a digit or an unknown code is empty.
  static LanguageRange GetRange(WideChar code);
  friend bool operator==(const LanguageRange&, const LanguageRange&) = default;
};

// The union of language ranges.
class RecoRange {
 public:
  RecoRange() = default;
  // What a character type asks for.
  explicit RecoRange(const CharType& type);

  void Add(const LanguageRange& range);
  bool is_valid(WideChar code) const;
  const vector<LanguageRange>& ranges() const { return m_ranges; }

 private:
  vector<LanguageRange> m_ranges;
};

}  // namespace SCRB
