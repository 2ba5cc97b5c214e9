#pragma once

#include "lm/processors.h"

namespace kavrin::lm {

// The check of LatinSyntaxParser for Hebrew. Letters that have a form for the end of a word bear it nowhere else.
class HebrewSyntaxParser : public SyntaxParser {
 public:
  HebrewSyntaxParser* Clone() const override { return new HebrewSyntaxParser(*this); }

  using SyntaxParser::Parse;
  Result Parse(const WideString& word, WideString* out, bool* valid, int32_t* flags) override;
};

}  // namespace kavrin::lm
