#pragma once

#include "lm/processors.h"

namespace kavrin::lm {

struct WordForm;

// What the Latin, Cyrillic and Greek parsers tell of a word. They set and clear single bits: start every word with 0.
struct WordFlags {
  static constexpr int32_t kNumber = 0x1;         // digits beside letters
  static constexpr int32_t kOpenQuotation = 0x8;  // a quotation begins here and doesn't end, or ends and didn't begin
  static constexpr int32_t kPunctuation = 0x10;   // a mark in front, behind or between
  static constexpr int32_t kOnlyNumber = 0x100;   // nothing but a number
  static constexpr int32_t kOnlyPunctuation = 0x800;  // nothing but one mark
};

// Checks a word written in Latin script against its language's written form, for the path searches to weight it, and
// brings it into the form that dictionaries are asked for: a joining mark becomes a space, other marks vanish, a run of
// digits becomes one "0". "don't" gives "don t", "3rd," gives "0rd".
//
// Parse(word, out, valid, flags) takes null for flags. Of a word that isn't valid, out holds a useless beginning.
// A language without a written form here takes every word as valid and leaves out and flags alone.
class LatinSyntaxParser : public SyntaxParser {
 public:
  // With number_tag set, digits become "<num>".
  explicit LatinSyntaxParser(LanguageRange::Language language, bool number_tag = false);

  LatinSyntaxParser* Clone() const override { return new LatinSyntaxParser(*this); }

  using SyntaxParser::Parse;
  Result Parse(const WideString& word, WideString* out, bool* valid, int32_t* flags) override;

 private:
  const WordForm* form_ = nullptr;  // null for a language without one
  bool number_tag_;
};

}  // namespace kavrin::lm
