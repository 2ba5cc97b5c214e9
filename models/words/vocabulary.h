#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "lm/languagerange.h"

namespace models {

// The vocabulary block of a word list, which has a word a line. Empty, with a message on standard error, when there is
// no word. All in small letters:
// - The words, with the value 1.
// - What the path search asks for after each letter of a word: the letters so far, the last five when there are more.
//   These have the value -2 unless they are words.
// - A blank, which tells the path search that words can be told from other pieces.
std::vector<std::byte> MakeVocabulary(const std::string& path, kavrin::lm::LanguageRange::Language language);

// The dictionary block of a word list for scripts that don't part words: the path search cuts a text into its words.
// Empty, with a message on standard error, when there is no word.
std::vector<std::byte> MakeDictionary(const std::string& path);

}  // namespace models
