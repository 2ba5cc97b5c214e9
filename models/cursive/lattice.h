// A word's string and all the ways to cut it into letters, to learn from: ratings of the stretches should make the
// word's text more likely than all other texts with all other cuts.
//
//   Lattice lattice(word);
//   for (size_t i = 0; i < lattice.views.size(); ++i) ... ratings, a row of CutNet::kOutputs for each
//   if (lattice.Compare(ratings, &slopes) < ...) ...
#pragma once

#include <vector>

#include "cursive/spelled_word.h"
#include "recognizer/letterview.h"

namespace models {

class Lattice {
 public:
  explicit Lattice(const SpelledWord& word);

  // Minus the logarithm of the text's likelihood, for each letter; infinite when the word can't be cut so. `slopes`
  // becomes its derivative by each rating.
  float Compare(const std::vector<float>& ratings, std::vector<float>* slopes) const;

  std::vector<recognizer::LetterView> views;  // of the stretches that may be letters

 private:
  struct Stretch {
    size_t from, to;  // places where letters may end
  };
  std::vector<Stretch> stretches_;  // in the order of their beginnings
  size_t places_ = 0;
  std::vector<size_t> text_;  // outputs
};

}  // namespace models
