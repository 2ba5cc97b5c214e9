#pragma once

#include "lm/processors.h"

namespace kavrin::lm {

// The check of LatinSyntaxParser for Greek, whatever language it is built with.
class GreekSyntaxParser : public SyntaxParser {
 public:
  explicit GreekSyntaxParser(LanguageRange::Language = LanguageRange::kGreek, bool number_tag = false)
      : number_tag_(number_tag) {}

  GreekSyntaxParser* Clone() const override { return new GreekSyntaxParser(*this); }

  using SyntaxParser::Parse;
  Result Parse(const WideString& word, WideString* out, bool* valid, int32_t* flags) override;

 private:
  bool number_tag_;
};

}  // namespace kavrin::lm
