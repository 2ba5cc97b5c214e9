#pragma once

#include "lm/processors.h"

namespace kavrin::lm {

// The second corrector: brings the words of English candidates into the form that language models count: "U.S.A." is
// the three words U, S and A, a number is "<num>", a word of nothing but punctuation "<sym>". Words that don't look
// English stay as they are, and so do those of other languages.
class SyntaxRule : public Corrector {
 public:
  static constexpr int32_t kId = 2;

  explicit SyntaxRule(LanguageRange::Language language) : language_(language) {}
  SyntaxRule* Clone() const override { return new SyntaxRule(*this); }
  Result Run(Context& context) override;

  // The normal form of a word, with spaces where it falls apart. False when the word isn't accepted; out is then
  // undefined.
  bool Parse(const WideString& word, WideString& out) const {
    return language_ == LanguageRange::kEnglish && ParseEnglishSyntax(word, out);
  }

 private:
  static bool ParseEnglishSyntax(const WideString& word, WideString& out);

  LanguageRange::Language language_;
};

}  // namespace kavrin::lm
