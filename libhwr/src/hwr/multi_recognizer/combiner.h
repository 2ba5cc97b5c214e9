#pragma once

#include <string_view>

#include "hwr/multi_recognizer/block_aligner.h"

namespace kavrin::hwr {

// Makes one candidate list of those that several recognizers gave for the same ink. The scores of equal texts are added
// and each sum is halved, so a text that more recognizers propose ranks higher. A derived class may weigh otherwise.
class Combiner : public BuiltinBase {
 public:
  static constexpr int32_t kId = 9000;
  static constexpr std::string_view kName = "simplefusion_combiner";

  using Piece = BlockAligner::Piece;

  virtual int32_t get_id() const { return kId; }

  // Replaces `fused` by a list for each piece, best first, at most MultiRecognizer::kMaxCand long. It takes the
  // candidates out of `aligned`. 1, with both unchanged, when there is nothing or the pieces have different numbers of
  // lists.
  Result Combine(MutableArray<Piece>& aligned, MutableArray<Recognizer::Candidates>& fused);

 protected:
  virtual Result CombineImpl(MutableArray<Piece>& aligned, MutableArray<Recognizer::Candidates>& fused);
  // Adds the score of an equal text.
  virtual void FusionScore(Recognizer::Candidate& into, const Recognizer::Candidate& from);
  // Called once for each candidate that stays, after the last addition.
  virtual void FinalizeFusionScore(Recognizer::Candidate& candidate);

 private:
  static bool ValidateCand(const MutableArray<Piece>& aligned);
  void CompactionCandidate(Recognizer::Candidates& list);
};

}  // namespace kavrin::hwr
