#pragma once

#include "lm/context.h"
#include "porting/matrix.h"
#include "porting/utility/processormanager.h"

namespace kavrin::lm {

// Finds the best reading of the whole lattice for each candidate of its last position and ranks these readings. A
// subclass changes how a candidate is scored.
class SearchModeler : public ProcessorPrototype {
 public:
  // Only the first candidates of a position take part.
  static constexpr uint32_t kCandidates = 10;

  using Position = List<Node>::IterList;

  // The best reading that ends in one candidate.
  struct MatrixNode {
    double score = Path::kNoScore;
    Position candidate;         // unset while the cell holds none
    int32_t previous_row = -1;  // of the cell before, in the previous position

    bool empty() const { return candidate == Position(); }
  };

  explicit SearchModeler(const Context* context) : context_(context) {}

  SearchModeler* Clone() const override;

  // Appends the readings to the context's path list and ranks the list.
  virtual Result Run(Context& context);
  // The score of a reading that begins with a candidate, and of one that goes on with it.
  virtual double ComputeScore(Position candidate, Context& context);
  virtual double ComputeScore(MatrixNode* previous, Position candidate, Context& context);

  // Higher scores first, unscored paths last.
  static bool ScoreCompare(const Path& a, const Path& b) { return RanksBefore(a.score, b.score); }
  static bool RanksBefore(double score, double other);

 protected:
  // A column of cells for each word position, a row for each of its first candidates.
  using SearchMatrix = Matrix<MatrixNode>;

  // What a reading's score must exceed to be chosen.
  static constexpr double kLowestScore = -2147483648.0;

  // Finds the best reading for each candidate that was put in the matrix.
  void FindReadings(Context& context, SearchMatrix* matrix);
  // Appends the reading that ends in a row of the last column to the context's paths. False without
  // memory.
  static bool AppendReading(const SearchMatrix& matrix, uint32_t last_row, Context& context);

  const Context* context_;
};

using SearchModelerManager = ProcessorManager<SearchModeler>;

}  // namespace kavrin::lm
