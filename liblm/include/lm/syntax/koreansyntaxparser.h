#pragma once

#include <memory>

#include "lm/processors.h"
#include "wesra/koreanmorphologyanalyzer.h"

namespace kavrin::lm {

// What a Korean word is made of.
enum KoreanWordType : int32_t {
  kPlainNumber = 0,        // 123
  kFraction = 1,           // 1/2
  kPercentage = 2,         // 50%
  kOddNumber = 3,          // 1,23: a comma that groups no thousands
  kGroupedNumber = 4,      // 1,234
  kDecimal = 5,            // 3.5
  kLatin = 6,              // PC
  kLatinNumber = 7,        // MP3
  kLatinHangul = 8,        // PC방
  kLatinNumberHangul = 9,  // MP3를
  kHangulLatin = 10,       // 비타민C
  kHangulLatinHangul = 11,
  kHangulNumber = 12,
  kHangulNumberHangul = 13,
  kMeasure = 14,  // 3D
  kMeasureHangul = 15,
  kNumberHangul = 16,  // 3개; with other numbers up to 21, in the order of 0 to 5
  kHangul = 22,
  kContraction = 23,  // don't

  // Added to the type, so that "123!" gives 16.
  kTrailingMark = 0x10,
  kJamo = 0x4,  // ㅋㅋㅋ
};

// What Parse(word, out, valid, flags) adds to the bits of WordFlags.
struct KoreanWordFlags {
  static constexpr int32_t kLatin = 0x2;        // Latin letters beside Hangul
  static constexpr int32_t kOnlyLatin = 0x200;  // Latin letters without
  static constexpr int32_t kOnlyJamo = 0x400;   // ㅋㅋㅋ
  static constexpr int32_t kNegation = 0x1000;  // don't
};

// Sorts Korean words by what they are made of.
//
// Parse(word, pattern, key, valid, type) gives the type and the two strings that word sets are asked for. Key is the
// part that says what is meant (a number, a noun). Pattern is a letter for its kind with what follows the key: 3개 has
// the key 3 and the pattern A개, PC방을 the key PC방 and the pattern N을. Words of Hangul alone are their own pattern.
// *type must be 0 before the call.
class KoreanSyntaxParser : public SyntaxParser {
 public:
  // Words that mix scripts are cut by the analyser. Without one the parser opens its own in Initialize; it must outlive
  // the parser.
  explicit KoreanSyntaxParser(LanguageRange::Language language = LanguageRange::kKorean, bool number_tag = false,
                              ma::MorphologyAnalyzer* analyzer = nullptr)
      : language_(language), number_tag_(number_tag), analyzer_(analyzer) {}

  Result Initialize() override;
  KoreanSyntaxParser* Clone() const override;

  using SyntaxParser::Parse;
  Result Parse(const WideString& word, WideString* out, bool* valid, int32_t* flags) override;
  Result Parse(const WideString& word, WideString* pattern, WideString* key, bool* valid, int32_t* type) override;

 private:
  // Moves the noun that the word in *pattern begins with to *key.
  void Analyse(WideString* pattern, WideString* key);

  LanguageRange::Language language_;
  bool number_tag_;
  ma::MorphologyAnalyzer* analyzer_;
  std::unique_ptr<ma::KoreanMorphologyAnalyzer> own_;
};

}  // namespace kavrin::lm
