#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "lm/languagerange.h"

namespace models {

// The vocabulary block of a word list, which has a word a line. Empty, with a message on standard error, when there is
// no word. All in small letters:
// - The words, with values from 0 on: how surprising the last letter is behind up to four others, in quarters of a bit
//   (0 for words of more than five letters), and 64 more for what is never written in small letters.
// - What the path search asks for after each letter of a word: the letters so far, the last five when there are more.
//   Unless they are words, these have the value -2 less the surprise.
// - A blank, which tells the path search that words can be told from other pieces.
std::vector<std::byte> MakeVocabulary(const std::string& path, kavrin::lm::LanguageRange::Language language);

// The dictionary block of a word list for scripts that don't part words: the path search cuts a text into its words.
// Empty, with a message on standard error, when there is no word.
std::vector<std::byte> MakeDictionary(const std::string& path);

}  // namespace models
