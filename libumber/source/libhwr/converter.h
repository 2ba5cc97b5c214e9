#pragma once

#include "common/segments.h"
#include "hwr/recognizer/recognizer.h"

namespace kavrin::hwr {

// Translates between the character engine's records and the framework's types.
struct Converter {
  // Replaces the trace by the ink, each stroke closed by a mark. 5 without memory.
  static Result ConvertInk(const umber::tagKAVINK& ink, Trace& trace);

  enum MatrixType {
    // Distances of mixed lines, where 120 is the worst. Letters whose shape leaves the case open, or that are often
    // written like another, bring that one along.
    kMixedMatrix,
    // Those of lines of letters and digits, up to 30000.
    kAlnumMatrix,
  };
  // The readings of a word as blocks with the framework's scores. Blocks that belong to no reading are left out; if
  // there are no others, the matrix is empty. 5 without memory.
  static Result ConvertMatrix(const umber::tagMATRIXLST& word, MatrixType type, Recognizer::BlockMatrix& matrix);

  // The framework's score for a distance in mixed lines.
  static int32_t ToScore(int32_t distance);

  // The texts of words as characters with a space between words; the number of these, at most kMaxResults. Each word
  // has its texts in the same order; ranks that a word lacks are left out.
  static int ConvertCandidates(const MutableArray<Recognizer::Candidates>& words, umber::tagKAVRESULT* results);
};

}  // namespace kavrin::hwr
