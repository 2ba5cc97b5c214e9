#pragma once

#include "lm/languagerange.h"
#include "lm/syntax/wordform.h"

namespace kavrin::lm {

enum Letters { kWithAscii, kOnlySet };

// For languages that aren't written in Latin letters.
inline constexpr auto kOtherScript = WordForm::kGrammars;

// A language's row in the one table of letters (locale.cc). The template recognizers take the set, in this order, as
// their characters and choose their templates by it; the word parsers accept it in words.
struct Alphabet {
  LanguageRange::Language language;
  Letters ascii;         // whether ASCII letters outside the set count as well
  const char* excluded;  // ASCII letters that are none in either case, even if the set has them
  WordForm form;         // its `letters` are the set, a string constant, or nothing where ASCII is enough
};

// Null for languages without a row.
const Alphabet* FindAlphabet(LanguageRange::Language language);

}  // namespace kavrin::lm
