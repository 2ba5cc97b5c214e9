#include "hwr/optimalpath/pathsearch.h"

#include <algorithm>

namespace kavrin::hwr {

namespace {

constexpr int32_t kInfinite = BasicOptimalPath::kInfinite;

// A finite score in 32 bits.
int32_t Finite(int64_t score) {
  return static_cast<int32_t>(std::clamp<int64_t>(score, std::numeric_limits<int32_t>::min(), kInfinite - 1));
}

// Higher scores first, infinite ones last, equal ones in the reverse of their order.
template <typename Item, typename Score>
void Rank(MutableArray<Item>& items, Score score) {
  std::reverse(items.begin(), items.end());
  std::stable_sort(items.begin(), items.end(), [&](const Item& a, const Item& b) {
    const int32_t score_a = score(a);
    const int32_t score_b = score(b);
    return score_a != kInfinite && (score_b == kInfinite || score_a > score_b);
  });
}

}  // namespace

Result PathSearch::Run(MutableArray<BasicOptimalPath::Path>* results) {
  if (const Result result = MakeInitalPath(); result != kSuccess) return result;
  MutableArray<Open> finished(BasicOptimalPath::kMaxResultPathSize);
  while (!open_.empty()) {
    // The first of the best.
    const auto best = std::max_element(open_.begin(), open_.end(), [](const Open& a, const Open& b) {
      return b.score != kInfinite && (a.score == kInfinite || a.score < b.score);
    });
    if (best->score == kInfinite) break;
    const Open chosen = *best;
    open_.Erase(best);
    if (steps_[chosen.step].complete) {
      if (!finished.PushBack(chosen)) return KAVRIN_FAIL(kOutOfMemory);
      if (finished.size() >= BasicOptimalPath::kMaxResultPathSize) break;
      continue;
    }
    if (const Result result = ExpendPath(chosen.step); result != kSuccess) return result;
    if (open_.size() > BasicOptimalPath::kMaxSearchPathSize) PruneLowScorePath();
  }
  Rank(finished, [](const Open& path) { return path.score; });
  if (!results->Reserve(finished.size())) return KAVRIN_FAIL(kOutOfMemory);
  for (const Open& path : finished) {
    if (!results->Resize(results->size() + 1) || !MakePath(steps_[path.step], &results->back())) {
      return KAVRIN_FAIL(kOutOfMemory);
    }
  }
  return kSuccess;
}

Result PathSearch::MakeInitalPath() {
  for (uint32_t last = 0; last < matrix_.dimension(); ++last) {
    const auto& candidates = matrix_.At(0, last).candidates;
    for (uint32_t k = 0; k < candidates.size(); ++k) {
      if (!Add(kNone, {0, last, k}, candidates[k], true)) return KAVRIN_FAIL(kOutOfMemory);
    }
  }
  return open_.empty() ? kInvalidArgument : kSuccess;
}

Result PathSearch::ExpendPath(uint32_t index) {
  const Step parent = steps_[index];
  const uint32_t first = parent.link.last + 1;
  const auto& previous = matrix_.At(parent.link.first, parent.link.last);
  for (uint32_t last = first; last < matrix_.dimension(); ++last) {
    const auto& block = matrix_.At(first, last);
    if (block.candidates.empty()) continue;
    const bool split = hooks_.IsSpaceSplit(hooks_.SpaceSplit(previous, block), Text(parent));
    for (uint32_t k = 0; k < block.candidates.size(); ++k) {
      const BasicOptimalPath::Link link{first, last, k};
      if (!Add(index, link, block.candidates[k], false) || (split && !Add(index, link, block.candidates[k], true))) {
        return KAVRIN_FAIL(kOutOfMemory);
      }
    }
  }
  return kSuccess;
}

bool PathSearch::Add(uint32_t parent_index, const BasicOptimalPath::Link& link, const Recognizer::Candidate& candidate,
                     bool new_word) {
  Step step{};
  step.parent = parent_index;
  step.link = link;
  step.opens_word = new_word;
  step.complete = link.last + 1 == matrix_.dimension();
  step.text_begin = texts_.size();
  step.count = 1;
  step.words = 1;
  // One infinite part makes the whole path infinite; an average would hide it.
  bool infinite = candidate.score == kInfinite;

  size_t room = candidate.text.size();
  if (parent_index != kNone) {
    const Step& parent = steps_[parent_index];
    step.closed_total = parent.closed_total;
    step.words = parent.words + (new_word ? 1 : 0);
    if (new_word) {
      Segment closed{Text(parent), parent.sum, parent.count};
      const int32_t score = hooks_.ComputeScore(true, &closed, 0);
      infinite = infinite || score == kInfinite;
      step.closed_total += score;
    } else {
      step.sum = parent.sum;
      step.count = parent.count + 1;
      room += parent.text_size;
    }
  }
  // Texts grow by doubling: the buffer's own step is made for single strings.
  const size_t needed = texts_.size() + room;
  if (needed >= texts_.capacity() && !texts_.Reserve(std::max<size_t>(2 * needed, 4096))) return false;
  if (!new_word && !texts_.Append(Text(steps_[parent_index]))) return false;
  if (!texts_.Append(candidate.text.view())) return false;
  step.text_size = texts_.size() - step.text_begin;

  Segment segment{Text(step), step.sum, step.count};
  const int32_t score = hooks_.ComputeScore(step.complete, &segment, candidate.score);
  infinite = infinite || score == kInfinite;
  step.sum = segment.sum;
  step.score = infinite ? kInfinite : Finite((step.closed_total + score) / step.words);

  if (steps_.size() == steps_.capacity() && !steps_.Reserve(2 * size_t{steps_.size()})) return false;
  if (!steps_.PushBack(step)) return false;
  return open_.PushBack({step.score, steps_.size() - 1});
}

void PathSearch::PruneLowScorePath() {
  open_.Erase(std::remove_if(open_.begin(), open_.end(), [](const Open& path) { return path.score == kInfinite; }),
              open_.end());
  Rank(open_, [](const Open& path) { return path.score; });
  if (open_.size() > BasicOptimalPath::kSearchPathSize) {
    open_.Erase(open_.begin() + BasicOptimalPath::kSearchPathSize, open_.end());
  }
}

bool PathSearch::MakePath(const Step& last, BasicOptimalPath::Path* path) const {
  path->score = last.score;
  bool word_ends = true;
  for (const Step* step = &last;; step = &steps_[step->parent]) {
    if (!path->links.PushBack(step->link)) return false;
    if (word_ends && !path->words.PushBack(WideString(Text(*step)))) return false;
    word_ends = step->opens_word;
    if (step->parent == kNone) break;
  }
  std::reverse(path->links.begin(), path->links.end());
  std::reverse(path->words.begin(), path->words.end());
  return true;
}

}  // namespace kavrin::hwr
