// How well a stretch of a word's string looks like a letter: an elastic comparison with each of the letter's variants.
//
//   Matrix matrix(prototypes, xrdata);
//   matrix.SetStart(x);                         // the letter begins behind this element
//   if (matrix.CountSym(code, joined)) ...      // scores of the letter ending at columns first() to end() - 1
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "recognizer/prototypes.h"
#include "recognizer/search.h"

namespace recognizer {

inline constexpr int kStartWeight = 100;

class Matrix {
 public:
  // Both have to outlive it.
  Matrix(const Prototypes& prototypes, const lowlevel::xrdata_type& xrdata);
  virtual ~Matrix() = default;

  virtual void SetStart(int column);
  // Answers false when the letter has no prototypes that may stand here.
  virtual bool CountSym(int code, uint8_t contexts);

  const lowlevel::xrdata_type& xrdata() const { return xrdata_; }
  int first() const { return result_.first; }
  int end() const { return result_.end; }
  int score(int column) const { return scores_[column]; }
  int variant(int column) const { return winners_[column]; }

 protected:
  struct Range {
    int first;
    int end;
  };
  const Prototypes& prototypes_;
  const lowlevel::xrdata_type& xrdata_;
  Range input_ = {0, 0};
  Range result_ = {0, 0};
  int16_t scores_[lowlevel::kMaxXr + 2] = {};
  uint8_t winners_[lowlevel::kMaxXr + 2] = {};

 private:
  // What a letter's elements gain from those of the word, by column. Letters are tried at every place, so a letter and
  // an element are compared once a word and not once a place.
  struct Gains {
    const LetterTable* table = nullptr;
    std::unique_ptr<LetterTable> own;  // of a letter that brings none
    std::vector<int8_t> values;
    Range known = {0, 0};  // columns that were asked for
  };
  const Gains& Compare(int code, const Letter& letter, Range columns);

  Gains gains_[kCodes];
};

// The search with a given matrix, for measuring.
std::vector<Answer> Search(const lowlevel::rc_type& rc, const SearchSettings& settings, Matrix* matrix);

}  // namespace recognizer
