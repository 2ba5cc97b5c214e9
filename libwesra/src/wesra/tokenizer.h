#pragma once

#include <string_view>

#include "wesra/options.h"

namespace kavrin::wesra {

// Cuts a sentence into words: runs between blanks, with punctuation and symbols as words of their own. 1,234.5 and
// e-mail stay whole. In Johab only blanks separate words.
class Tokenizer {
 public:
  Tokenizer(std::string_view text, Options* options) : text_(WholeCharacters(text, text.size())), options_(options) {}
  // The next word, at most 54 bytes, or an empty text at the end.
  std::string_view Next();

 private:
  std::string_view NextJohab();

  std::string_view text_;  // what is left
  Options* options_;
};

bool IsPunctuation(char c);
// Marks that end a sentence or a part of it, quotes and brackets.
bool IsSentenceMark(char c);
// A two-byte symbol of KS C 5601 at the beginning of the text; single letters of Hangul are none.
bool IsKscSymbol(std::string_view text);
bool IsKscHanja(std::string_view text);

}  // namespace kavrin::wesra
