// Words that people wrote. What they wrote is known, but not where each letter lies: the best way to spell the text
// with the prototypes that there are tells it.
//
//   PeoplesWords words = ReadPeople(folder);
//   FindLetters(prototypes, &words);
//   for (const auto& word : words) AddLetters(*word, &letters);
#pragma once

#include <memory>
#include <random>
#include <string>
#include <vector>

#include "common/ink_file.h"
#include "cursive/spelled_word.h"

namespace models {

// Which word of a line each stroke belongs to, from 0; -1 for none. The line's letters are known.
std::vector<int> WordsOfStrokes(const InkSample& line);

using PeoplesWords = std::vector<std::unique_ptr<SpelledWord>>;

// The words of a folder's words.ink and cuts.ink, and the single characters of its other files.
struct PeoplesInk {
  std::vector<InkSample> words, characters;
};
PeoplesInk ReadPeoplesInk(const std::string& folder);

// Writes a word as others might have done: leaning, wider, climbing. If it swells, some of its letters are larger than
// others; shapes that prototypes are made of would become blurred.
void BendWord(std::minstd_rand* random, bool swells, std::vector<InkStroke>* strokes);

// Puts them in the order in which the library reads them.
void OrderStrokes(std::vector<InkStroke>* strokes);

// Null when the analysis finds nothing.
std::unique_ptr<SpelledWord> Analyse(const InkSample& sample);

// All of a folder's ink, analysed. Each word of letters comes a second time, as somebody else might have written it.
PeoplesWords ReadPeople(const std::string& folder);

// Sets the cuts of each word. Those that fit worst get none: their labels are wrong.
void FindLetters(const recognizer::Prototypes& prototypes, PeoplesWords* words);

}  // namespace models
