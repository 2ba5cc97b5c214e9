#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "lm/languagerange.h"

namespace models {

// The vocabulary block of a word list, which has a word a line. Empty, with a message on standard error, when there is
// no word. `common` is a list with the most common words first, or empty. docs/formats/word-sets.md tells what the
// block has.
std::vector<std::byte> MakeVocabulary(const std::string& path, const std::string& common,
                                      kavrin::lm::LanguageRange::Language language);

// The dictionary block of a word list for scripts that don't part words: the path search cuts a text into its words.
// Empty, with a message on standard error, when there is no word.
std::vector<std::byte> MakeDictionary(const std::string& path);

}  // namespace models
