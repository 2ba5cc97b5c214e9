#pragma once

#include <string>
#include <vector>

#include "cursive/letter_maker.h"
#include "recognizer/word.h"

namespace models {

// A word whose letters are known in its string.
struct SpelledWord {
  struct Line {
    double height = 0;  // of small letters; 0 where nothing tells it
    double baseline = 0;
    double slope = 0;  // downward
  };

  std::string text;
  int language = 0;
  recognizer::WordInk ink;
  std::vector<int> cuts;  // the element that ends each letter, after a 0; empty while they are unknown
  Line line;
  bool composed = false;
};

void AddLetters(const SpelledWord& word, Letters* letters);

}  // namespace models
