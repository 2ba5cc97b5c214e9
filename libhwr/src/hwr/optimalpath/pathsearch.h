#pragma once

#include "hwr/optimalpath/basicoptimalpath.h"

namespace kavrin::hwr {

// The search behind BasicOptimalPath::Run, for one line. Every path that ever was open is a step in one array that
// names its parent; texts stand one behind the other in one buffer, each made from its parent's. Nothing is copied
// whole.
class PathSearch {
 public:
  PathSearch(BasicOptimalPath* hooks, const Recognizer::BlockMatrix& matrix) : hooks_(*hooks), matrix_(matrix) {}

  // Collects the finished readings, best first. 2 when no candidate covers the first part, 5 without memory.
  Result Run(MutableArray<BasicOptimalPath::Path>* results);

 private:
  using Segment = BasicOptimalPath::Segment;
  static constexpr uint32_t kNone = UINT32_MAX;

  struct Step {
    uint32_t parent;
    BasicOptimalPath::Link link;
    // The open word.
    uint32_t text_begin;
    uint32_t text_size;
    int64_t sum;
    int32_t count;
    bool opens_word;
    bool complete;
    // The scores of the words before the open one.
    int64_t closed_total;
    int32_t words;
    int32_t score;
  };

  // Open paths in the order in which they were added; the score stands beside the step for the scan.
  struct Open {
    int32_t score;
    uint32_t step;
  };

  Result MakeInitalPath();
  Result ExpendPath(uint32_t index);
  void PruneLowScorePath();

  // Opens a path that goes on from `parent` with a candidate, in the open word or in a new one.
  bool Add(uint32_t parent, const BasicOptimalPath::Link& link, const Recognizer::Candidate& candidate, bool new_word);
  std::u16string_view Text(const Step& step) const { return texts_.view().substr(step.text_begin, step.text_size); }
  bool MakePath(const Step& last, BasicOptimalPath::Path* path) const;

  BasicOptimalPath& hooks_;
  const Recognizer::BlockMatrix& matrix_;
  MutableArray<Step> steps_{1024};
  MutableArray<Open> open_{kOpenRoom};
  WideString texts_;

  static constexpr uint32_t kOpenRoom = 2 * BasicOptimalPath::kMaxSearchPathSize;
};

}  // namespace kavrin::hwr
