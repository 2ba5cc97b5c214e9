// Words that people wrote. What they wrote is known, but not where each letter lies: the best way to spell the text
// with the prototypes that there are tells it.
//
//   PeoplesWords words = ReadPeople(folder);
//   FindLetters(prototypes, &words);
//   for (const auto& word : words) AddLetters(*word, &letters);
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "common/ink_file.h"
#include "cursive/spelled_word.h"

namespace models {

// Which word of a line each stroke belongs to, from 0; -1 for none. The line's letters are known.
std::vector<int> WordsOfStrokes(const InkSample& line);

using PeoplesWords = std::vector<std::unique_ptr<SpelledWord>>;

// The words of a folder's words.ink and cuts.ink, and the single characters of its other files. Each word comes a
// second time, as somebody else might have written it.
PeoplesWords ReadPeople(const std::string& folder);

// Sets the cuts of each word. Those that fit worst get none: their labels are wrong.
void FindLetters(const recognizer::Prototypes& prototypes, PeoplesWords* words);

}  // namespace models
