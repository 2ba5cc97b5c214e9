#pragma once

#include "hwr/optimalpath/basicoptimalpath.h"
#include "hwr/optimalpath/texttree.h"

namespace kavrin::hwr {

// The search behind BasicOptimalPath::Run, for one line. A path is a step that names the one before it. Most paths are
// opened, pruned and forgotten; only the followed ones are kept, and texts are numbers, so that a long line needs
// little memory.
class PathSearch {
 public:
  PathSearch(BasicOptimalPath* hooks, const Recognizer::BlockMatrix& matrix) : hooks_(*hooks), matrix_(matrix) {}

  // Collects the finished readings, best first. 2 when no candidate covers the first part, 5 without memory.
  Result Run(MutableArray<BasicOptimalPath::Path>* results);

 private:
  using Segment = BasicOptimalPath::Segment;
  static constexpr uint32_t kNone = UINT32_MAX;

  struct Step {
    int32_t score;
    uint32_t order;   // of open paths with the same score, the lowest is followed first
    uint32_t parent;  // in followed_
    BasicOptimalPath::Link link;
    // The open word.
    uint32_t text;
    int32_t count;
    int64_t sum;
    // The scores of the words before the open one.
    int64_t closed_total;
    int32_t words;
    bool opens_word;
    bool bound;  // the score is what it can be at most; the sum is that without the last candidate

    // Whether the other path is followed first.
    bool operator<(const Step& other) const { return rank() < other.rank(); }
    bool operator>(const Step& other) const { return other < *this; }
    // One number to compare, as heaps do little else. An infinite score becomes the lowest, 0.
    uint64_t rank() const {
      return uint64_t{static_cast<uint32_t>(score) - static_cast<uint32_t>(BasicOptimalPath::kInfinite)} << 32 | ~order;
    }
  };

  Result MakeInitalPath();
  Result ExpendPath(const Step& path);
  [[nodiscard]] bool PruneLowScorePath();  // false without memory
  // Finds the parts from which candidates lead to the end of the line. False without memory.
  bool FindWaysToEnd();
  // Goes straight to the end, from the paths that cover most of the line.
  Result Finish(MutableArray<Step>* finished);

  // Opens the path that goes on from the last followed one with a candidate, in the open word or in a new one.
  bool Add(const BasicOptimalPath::Link& link, const Recognizer::Candidate& candidate, bool new_word);
  // Finds the score of a path that has only a bound. False without memory.
  bool Settle(Step* path);
  // Takes the best open path out, with its score.
  bool PopBest(Step* path);
  bool MakePath(const Step& last, BasicOptimalPath::Path* path) const;

  BasicOptimalPath& hooks_;
  const Recognizer::BlockMatrix& matrix_;
  MutableArray<Step> open_{2 * BasicOptimalPath::kMaxSearchPathSize};  // a heap, the best in front
  MutableArray<Step> kept_;                                            // while pruning
  uint32_t opened_ = 0;
  MutableArray<Step> followed_{1024};
  MutableArray<uint8_t> leads_to_end_;  // by part
  TextTree texts_;
  WideString text_;     // of the last followed path
  WideString settled_;  // of that which got its score last
};

}  // namespace kavrin::hwr
