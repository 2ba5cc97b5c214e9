#pragma once

#include <string_view>

#include "hwr/recognizer/recognizer.h"

namespace kavrin::hwr {

// Lines up what several recognizers made of one line of ink. They needn't agree on the number of blocks: the line is
// cut only at the spaces that all of them see, and between two cuts each one's blocks are joined into one candidate
// list.
//
// Scores go from 0 to 5000, higher is better.
class BlockAligner : public BuiltinBase {
 public:
  static constexpr int32_t kId = 10000;
  static constexpr std::string_view kName = "whitespace_alignment";

  using Blocks = MutableArray<Recognizer::Block>;
  // A piece of the line: a candidate list from each recognizer.
  using Piece = MutableArray<Recognizer::Candidates>;

  virtual int32_t get_id() const { return kId; }

  // Appends the pieces from left to right. `members` holds each recognizer's blocks, from left to right too.
  Result Align(const MutableArray<Blocks>& members, MutableArray<Piece>& aligned) const;

  // Appends a block's candidates to the texts so far: each of these with each of those, a space between, their scores
  // multiplied. The best MultiRecognizer::kMaxCand stay, best first; the first block's stay in their order. A block
  // without candidates empties the list, so that the next one starts anew.
  Result ConcatnateCandidate(const Recognizer::Candidates& candidates, Recognizer::Candidates& joined) const;

 private:
  // The blocks of a recognizer that belong to the current piece: from first to the one before second.
  using Cursor = Pair<uint32_t, uint32_t>;

  Result AddBlockCandidate(const MutableArray<Blocks>& members, const MutableArray<Cursor>& cursors,
                           MutableArray<Piece>& aligned) const;
};

}  // namespace kavrin::hwr
