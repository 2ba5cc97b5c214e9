/*
 * Checks a word by the form of its language's alphabet; without one, every word is valid and out
 * and flags are left alone.
 */
#include "lm/syntax/latinsyntaxparser.h"

#include "lm/alphabet.h"
#include "lm/locale.h"

namespace kavrin::lm {

LatinSyntaxParser::LatinSyntaxParser(LanguageRange::Language language, bool number_tag) : number_tag_(number_tag) {
  if (Locale::IsLatin(language)) form_ = &FindAlphabet(language)->form;
}

Result LatinSyntaxParser::Parse(const WideString& word, WideString* out, bool* valid, int32_t* flags) {
  *valid = form_ == nullptr || form_->Parse(word, number_tag_, out, flags);
  return kSuccess;
}

}  // namespace kavrin::lm
