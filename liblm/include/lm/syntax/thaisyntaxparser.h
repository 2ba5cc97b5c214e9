#pragma once

#include "lm/processors.h"

namespace kavrin::lm {

// Cuts Thai text, which has no spaces between words, into clusters: a consonant with the vowel signs, the tone mark and
// the final consonant that belong to it in writing. Text that can't be cut so is not valid Thai.
//
// Parse(text, out, valid, clusters, numbers) copies the clusters to out, with one space in place of every number, and
// counts both. Empty text is valid.
class ThaiSyntaxParser : public SyntaxParser {
 public:
  // The arguments are those of the other scripts' parsers; neither changes anything here.
  explicit ThaiSyntaxParser(LanguageRange::Language = LanguageRange::kThai, bool = false) {}

  ThaiSyntaxParser* Clone() const override { return new ThaiSyntaxParser(*this); }

  using SyntaxParser::Parse;
  Result Parse(const WideString& text, WideString* out, bool* valid, int32_t& clusters, int32_t& numbers) override;
};

}  // namespace kavrin::lm
