// How well a stretch of a word's string looks like a letter: an elastic comparison with each of the letter's variants.
//
//   Matrix matrix(prototypes, xrdata);
//   matrix.SetStart(x);                         // the letter begins behind this element
//   if (matrix.CountSym(code, joined)) ...      // scores of the letter ending at columns first() to end() - 1
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "recognizer/prototypes.h"

namespace recognizer {

inline constexpr int kStartWeight = 100;

// Costs of leaving out and gains of matching, of which the elastic comparison of a variant with a string is made:
// costs[c] is that of the word's element c, gains[k * count + c] what the variant's element k gains from it. `line`
// holds the scores before the letter, of which those from `start` to `end` - 1 matter, and gets those after it. Answers
// the range of columns where the letter may end.
struct Range {
  int first;
  int end;
};
Range CountVar(const Variant& variant, std::span<const uint8_t> costs, const int8_t* gains, Range input, int16_t* line);

class Matrix {
 public:
  // Both have to outlive it.
  Matrix(const Prototypes& prototypes, const lowlevel::xrdata_type& xrdata);

  void SetStart(int column);
  // Answers false when the letter has no prototypes that may stand here.
  bool CountSym(int code, uint8_t contexts);

  int first() const { return result_.first; }
  int end() const { return result_.end; }
  int score(int column) const { return scores_[column]; }
  int variant(int column) const { return winners_[column]; }

 private:
  const Prototypes& prototypes_;
  const lowlevel::xrdata_type& xrdata_;
  std::vector<uint8_t> costs_;
  // By code, once it was asked for: the gains of all its elements over the whole word. Letters are tried at every
  // place, so each pair of elements is compared once a word and not once a place.
  std::vector<int8_t> gains_[kCodes];
  Range input_ = {0, 0};
  int16_t input_line_[lowlevel::kMaxXr + 2] = {};
  int16_t scores_[lowlevel::kMaxXr + 2] = {};
  uint8_t winners_[lowlevel::kMaxXr + 2] = {};
  Range result_ = {0, 0};
};

}  // namespace recognizer
