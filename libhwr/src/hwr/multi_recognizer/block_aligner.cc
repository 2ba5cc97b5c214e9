/*
 * Cuts a line of ink into pieces and joins the blocks within each. Align takes the gaps of the
 * member with the fewest blocks and looks for each in the other members. The cursors hold, for
 * each member, the blocks since the last cut; at a shared gap AddBlockCandidate joins them with
 * ConcatnateCandidate, and only then do the cursors move on. What remains after the last cut forms
 * the final piece.
 */
#include "hwr/multi_recognizer/block_aligner.h"

#include <algorithm>
#include <array>
#include <limits>

#include "hwr/multi_recognizer/multi_recognizer.h"
#include "porting/sort.h"

namespace kavrin::hwr {
namespace {

using Blocks = BlockAligner::Blocks;
using Candidate = Recognizer::Candidate;

// The space between two blocks. Where they overlap, left is greater than right.
struct BlockGap {
  int32_t left;
  int32_t right;
};

// The block must have one before it, so its index is at least 1.
BlockGap GapBefore(const Blocks& blocks, uint32_t block) {
  return {blocks[block - 1].bound.right, blocks[block].bound.left};
}

// The last block with a gap before it that meets this one; 0 when there is none.
uint32_t FindBlockAfter(const Blocks& blocks, const BlockGap& gap) {
  for (uint32_t block = blocks.size(); block-- > 1;) {
    const BlockGap other = GapBefore(blocks, block);
    // Gaps that just touch meet too: 10 to 20 and 20 to 25 share the point 20. An overlap, say
    // left 20 and right 10, meets nothing, since the smaller right stays below the larger left.
    if (std::min(gap.right, other.right) >= std::max(gap.left, other.left)) return block;
  }
  return 0;
}

int32_t JoinScores(int32_t a, int32_t b) {
  constexpr double kScale = 5000.0;
  constexpr double kLowest = std::numeric_limits<int32_t>::min();
  // Treats 5000 as 1: 5000 and 2500 give 2500, 100 and 100 give 2. The clamp comes before the
  // cast, as casting a double that int32_t can't hold is undefined, and it stops one short of
  // kNoScore.
  return static_cast<int32_t>(std::clamp(a / kScale * (b / kScale) * kScale, kLowest, Recognizer::kNoScore - 1.0));
}

bool JoinTexts(const WideString& a, const WideString& b, WideString& out) {
  return out.Reserve(size_t{a.size()} + 1 + b.size()) && out.Append(a) && out.PushBack(u' ') && out.Append(b);
}

}  // namespace

Result BlockAligner::Align(const MutableArray<Blocks>& members, MutableArray<Piece>& aligned) const {
  if (members.empty()) return kSuccess;
  MutableArray<Cursor> cursors;
  if (!cursors.Resize(members.size())) return kOutOfMemory;

  // Nobody sees more cuts than the one with the fewest blocks.
  const Blocks& reference = *std::min_element(members.begin(), members.end(),
                                              [](const Blocks& a, const Blocks& b) { return a.size() < b.size(); });
  for (uint32_t block = 1; block < reference.size(); ++block) {
    const BlockGap gap = GapBefore(reference, block);
    bool all = true;
    for (uint32_t m = 0; m < members.size() && all; ++m) {
      // The reference uses its own index without a search. With a single member, therefore, each
      // block becomes a piece, even where blocks overlap.
      cursors[m].second = &members[m] == &reference ? block : FindBlockAfter(members[m], gap);
      all = cursors[m].second != 0;
    }
    // The cursors' first stays where it was, so the blocks on both sides of this gap end up in the
    // same piece.
    if (!all) continue;
    if (const Result result = AddBlockCandidate(members, cursors, aligned); result != kSuccess) return result;
    for (Cursor& cursor : cursors) cursor.first = cursor.second;
  }
  // The last piece runs to each member's end. It is added even without a cut, so a member without
  // blocks still leads to one piece.
  for (uint32_t m = 0; m < members.size(); ++m) cursors[m].second = members[m].size();
  return AddBlockCandidate(members, cursors, aligned);
}

Result BlockAligner::AddBlockCandidate(const MutableArray<Blocks>& members, const MutableArray<Cursor>& cursors,
                                       MutableArray<Piece>& aligned) const {
  Piece piece;
  if (!piece.Resize(members.size())) return kOutOfMemory;
  for (uint32_t m = 0; m < members.size(); ++m) {
    // When two gaps of the reference meet the same gap of another member, first equals second
    // there and its list stays empty.
    for (uint32_t block = cursors[m].first; block < cursors[m].second; ++block) {
      const Result result = ConcatnateCandidate(members[m][block].candidates, piece[m]);
      if (result != kSuccess) return result;
    }
  }
  return aligned.PushBack(std::move(piece)) ? kSuccess : kOutOfMemory;
}

Result BlockAligner::ConcatnateCandidate(const Recognizer::Candidates& candidates,
                                         Recognizer::Candidates& joined) const {
  constexpr uint32_t kMaxCand = MultiRecognizer::kMaxCand;
  // The first block is copied without sorting or rescoring, cut to kMaxCand from the front.
  if (joined.empty()) {
    const Candidate* first = candidates.begin();
    return joined.Append(first, first + std::min(candidates.size(), kMaxCand)) ? kSuccess : kOutOfMemory;
  }

  // Texts are only made for the pairs that stay.
  struct Joint {
    const Candidate* left;
    const Candidate* right;
    int32_t score;
  };
  std::array<Joint, kMaxCand> best;
  auto end = best.begin();
  // Has a meaning only once the array is full; until then pairs are added without comparing.
  auto worst = best.end();
  for (const Candidate& left : joined) {
    for (const Candidate& right : candidates) {
      int32_t score = JoinScores(right.score, left.score);
      if (score == 0) {
        // A product of 0 is taken only while nothing else has been. 50 and 50 give 0.5, cut to 0,
        // and that pair enters with 1; later zeros are dropped.
        if (end != best.begin()) continue;
        score = 1;  // better a poor text than none
      }
      if (end != best.end()) {
        *end++ = {&left, &right, score};
      } else if (score > worst->score) {
        *worst = {&left, &right, score};
      } else {
        // Equal to the worst isn't enough, so the earlier pair stays. This also skips the search
        // below, as nothing changed.
        continue;
      }
      if (end == best.end()) {
        worst = std::min_element(best.begin(), end, [](const Joint& a, const Joint& b) { return a.score < b.score; });
      }
    }
  }
  Sort(best.begin(), end, [](const Joint& a, const Joint& b) { return a.score > b.score; });

  // The pairs point into `joined`, so the new list is built apart and moved over at the end. If
  // memory runs out, `joined` is unchanged.
  Recognizer::Candidates sorted;
  if (!sorted.Resize(end - best.begin())) return kOutOfMemory;
  Candidate* candidate = sorted.begin();
  for (auto joint = best.begin(); joint != end; ++joint, ++candidate) {
    if (!JoinTexts(joint->left->text, joint->right->text, candidate->text)) return kOutOfMemory;
    candidate->score = joint->score;
    // After several joins the stroke count is that of the last block, while spare is still that of
    // the first.
    candidate->stroke_count = joint->right->stroke_count;
    candidate->spare = joint->left->spare;
  }
  joined = std::move(sorted);
  return kSuccess;
}

}  // namespace kavrin::hwr
