#pragma once

#include <optional>

#include "lm/ngrammodel.h"
#include "lm/searchmodeler.h"

namespace kavrin::lm {

// A search that prefers readings whose words often follow each other. It adds two readings to the context's path list,
// that of every position's first candidate and the best one it finds, and ranks the list anew.
//
// The n-gram model comes from the context's model data: blocks of type kLanguageModelVocab and kLanguageModel. Without
// them only the candidates' own scores count. Of the context's weights, number 1 is for the model's score of two
// neighbours in the search, number 2 for its score of a whole path; a missing weight is 0.
class KoreanSearchModeler : public SearchModeler {
 public:
  using SearchModeler::SearchModeler;

  KoreanSearchModeler* Clone() const override { return new KoreanSearchModeler(context_); }
  // Loads the model.
  Result Initialize() override;
  Result Run(Context& context) override;
  using SearchModeler::ComputeScore;
  double ComputeScore(MatrixNode* previous, Position candidate, Context& context) override;

 private:
  using Words = MutableArray<std::u16string_view>;

  // Whether the model has all words of a candidate.
  bool Knows(const Node& node) const;
  double ModelScore(const Words& words) const;
  // Gives the first known candidates a cell each, or the very first one when none is known.
  void PlaceCandidates(List<Node>& position, uint32_t column, SearchMatrix* matrix) const;
  // Appends the best reading of these candidates and ranks the paths.
  void MakePath(Context& context);
  void Rescore(Path& path, double weight) const;

  std::optional<MSNgramModel> model_;
  Words neighbours_;  // scratch space, to allocate it once
};

}  // namespace kavrin::lm
