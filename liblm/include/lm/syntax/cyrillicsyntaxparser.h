#pragma once

#include "lm/processors.h"

namespace kavrin::lm {

struct WordForm;

// The check of LatinSyntaxParser for Russian, Ukrainian, Bulgarian and Kazakh. For any other language Parse writes
// nothing, not even valid.
class CyrillicSyntaxParser : public SyntaxParser {
 public:
  explicit CyrillicSyntaxParser(LanguageRange::Language language, bool number_tag = false);

  CyrillicSyntaxParser* Clone() const override { return new CyrillicSyntaxParser(*this); }

  using SyntaxParser::Parse;
  Result Parse(const WideString& word, WideString* out, bool* valid, int32_t* flags) override;

 private:
  const WordForm* form_ = nullptr;  // null for a language without one
  bool number_tag_;
};

}  // namespace kavrin::lm
