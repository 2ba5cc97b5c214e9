/*
 * Finds the best readings of a line by always following the open path with the highest score.
 * Paths start at the first part, and following one opens a new path for each candidate that can
 * come next, in the same word or a new one. Open paths lie in a heap, often with just an upper
 * bound, and get their real score when they reach the front. Pruning keeps the heap small, and
 * past a limit of followed paths the search heads straight for the end. Finished paths are traced
 * back through their parents.
 */
#include "hwr/optimalpath/pathsearch.h"

#include <algorithm>

namespace kavrin::hwr {

namespace {

constexpr int32_t kInfinite = BasicOptimalPath::kInfinite;

// A finite score in 32 bits.
int32_t Finite(int64_t score) {
  // The upper limit stays below kInfinite, so that a very high score isn't taken for an infinite
  // one.
  return static_cast<int32_t>(std::clamp<int64_t>(score, std::numeric_limits<int32_t>::min(), kInfinite - 1));
}

}  // namespace

Result PathSearch::Run(MutableArray<BasicOptimalPath::Path>* results) {
  if (const Result result = MakeInitalPath(); result != kSuccess) return result;
  if (!FindWaysToEnd()) return KAVRIN_FAIL(kOutOfMemory);
  // No chain of candidates reaches the end, so there are no results, which isn't an error.
  if (!leads_to_end_[0]) return kSuccess;
  MutableArray<Step> finished(BasicOptimalPath::kMaxResultPathSize);
  while (!open_.empty() && open_.front().score != kInfinite) {
    if (followed_.size() >= hooks_.max_followed(matrix_.dimension())) {
      if (const Result result = Finish(&finished); result != kSuccess) return result;
      break;
    }
    Step best;
    if (!PopBest(&best)) return KAVRIN_FAIL(kOutOfMemory);
    // Settling can make a score infinite. As infinite ranks lowest, all other open paths are
    // infinite then, too.
    if (best.score == kInfinite) break;
    if (best.link.last + 1 == matrix_.dimension()) {
      if (!finished.PushBack(best)) return KAVRIN_FAIL(kOutOfMemory);
      if (finished.size() >= BasicOptimalPath::kMaxResultPathSize) break;
      continue;
    }
    if (const Result result = ExpendPath(best); result != kSuccess) return result;
    if (open_.size() > BasicOptimalPath::kMaxSearchPathSize && !PruneLowScorePath()) return KAVRIN_FAIL(kOutOfMemory);
  }
  // Of readings with the same score, the last one found comes first.
  std::reverse(finished.begin(), finished.end());
  // Paths can finish out of order, because the mean over words may rise: a word of 60 followed by
  // one of 100 gives 80.
  std::stable_sort(finished.begin(), finished.end(), [](const Step& a, const Step& b) { return a.score > b.score; });
  if (!results->Reserve(finished.size())) return KAVRIN_FAIL(kOutOfMemory);
  for (const Step& last : finished) {
    if (!results->Resize(results->size() + 1) || !MakePath(last, &results->back())) return KAVRIN_FAIL(kOutOfMemory);
  }
  return kSuccess;
}

Result PathSearch::MakeInitalPath() {
  for (uint32_t last = 0; last < matrix_.dimension(); ++last) {
    const auto& candidates = matrix_.At(0, last).candidates;
    for (uint32_t k = 0; k < candidates.size(); ++k) {
      if (!Add({0, last, k}, candidates[k], true)) return KAVRIN_FAIL(kOutOfMemory);
    }
  }
  return open_.empty() ? kInvalidArgument : kSuccess;
}

bool PathSearch::FindWaysToEnd() {
  const uint32_t parts = matrix_.dimension();
  if (!leads_to_end_.Resize(parts + size_t{1}, 0)) return false;
  leads_to_end_[parts] = 1;
  // Going backwards, the entry for last + 1 is known before it is needed. If of three parts only
  // the blocks 0 to 1 and 2 to 2 can be read, the entries become 1, 0, 1, 1, the last being the
  // end itself.
  for (uint32_t first = parts; first-- > 0;) {
    for (uint32_t last = first; last < parts && !leads_to_end_[first]; ++last) {
      const auto& candidates = matrix_.At(first, last).candidates;
      leads_to_end_[first] = leads_to_end_[last + 1] && std::any_of(candidates.begin(), candidates.end(),
                                                                    [](const auto& c) { return c.score != kInfinite; });
    }
  }
  return true;
}

Result PathSearch::Finish(MutableArray<Step>* finished) {
  const auto covers_more = [](const Step& a, const Step& b) {
    return a.link.last != b.link.last ? a.link.last > b.link.last : a > b;
  };
  const auto is_dead = [this](const Step& path) {
    // MakeInitalPath also opens paths that lead nowhere, so they are dropped here.
    return path.score == kInfinite || !leads_to_end_[path.link.last + 1];
  };
  // Scores may still turn out to be infinite, so this has an end of its own.
  const uint32_t most = followed_.size() + matrix_.dimension() + BasicOptimalPath::kMaxSearchPathSize;
  while (finished->size() < BasicOptimalPath::kMaxResultPathSize && followed_.size() < most) {
    for (Step& path : open_) {
      // The best path is taken below without PopBest, and following it needs the real score and
      // sum.
      if (!Settle(&path)) return KAVRIN_FAIL(kOutOfMemory);
    }
    open_.Erase(std::remove_if(open_.begin(), open_.end(), is_dead), open_.end());
    if (open_.empty()) break;
    const uint32_t kept = std::min(open_.size(), BasicOptimalPath::kSearchPathSize);
    std::partial_sort(open_.begin(), open_.begin() + kept, open_.end(), covers_more);
    open_.Resize(kept);
    const Step best = open_.front();
    open_.Erase(open_.begin());
    // The order by covered parts isn't that of the heap, which Add relies on when it pushes.
    std::make_heap(open_.begin(), open_.end());
    if (best.link.last + 1 == matrix_.dimension()) {
      if (!finished->PushBack(best)) return KAVRIN_FAIL(kOutOfMemory);
    } else if (const Result result = ExpendPath(best); result != kSuccess) {
      return result;
    }
  }
  return kSuccess;
}

Result PathSearch::ExpendPath(const Step& path) {
  // Add takes the last followed path as parent and text_ as its open word, so both must be set
  // before the loop.
  if (!followed_.PushBack(path) || !texts_.Write(path.text, &text_)) return KAVRIN_FAIL(kOutOfMemory);
  const uint32_t first = path.link.last + 1;
  const auto& previous = matrix_.At(path.link.first, path.link.last);
  for (uint32_t last = first; last < matrix_.dimension(); ++last) {
    const auto& block = matrix_.At(first, last);
    // Dead ends would crowd out a way that reads worse.
    if (block.candidates.empty() || !leads_to_end_[last + 1]) continue;
    const bool split = hooks_.IsSpaceSplit(hooks_.SpaceSplit(previous, block), text_);
    for (uint32_t k = 0; k < block.candidates.size(); ++k) {
      const BasicOptimalPath::Link link{first, last, k};
      // After "to", the candidate "day" opens "today" and, where a split is possible, also "to
      // day".
      if (!Add(link, block.candidates[k], false) || (split && !Add(link, block.candidates[k], true))) {
        return KAVRIN_FAIL(kOutOfMemory);
      }
    }
  }
  return kSuccess;
}

bool PathSearch::Add(const BasicOptimalPath::Link& link, const Recognizer::Candidate& candidate, bool new_word) {
  Step step{};
  step.parent = kNone;
  // One infinite part makes the whole path infinite; an average would hide it.
  bool infinite = candidate.score == kInfinite;
  if (!followed_.empty()) {
    // The copy brings along the sum and count of the open word. The parent must be settled, since
    // with a bound its sum would lack its last candidate.
    step = followed_.back();
    step.parent = followed_.size() - 1;
  }
  if (new_word) {
    if (!followed_.empty()) {
      // The word before ends here, so it is scored once more as complete, without a further
      // candidate. This works on a copy of the sum.
      Segment closed{text_, step.text, step.sum, step.count};
      const int32_t score = hooks_.ComputeScore(true, &closed, 0);
      infinite = infinite || score == kInfinite;
      step.closed_total += score;
    }
    step.text = TextTree::kEmpty;
    step.sum = 0;
    step.count = 0;
    ++step.words;
  }
  step.link = link;
  step.opens_word = new_word;
  step.order = opened_++;
  ++step.count;
  step.text = texts_.Extend(step.text, candidate.text);
  const uint32_t size = text_.size();
  // The candidate is added to the shared text_ for scoring and cut off again below, so that the
  // next one starts from the same text.
  if (step.text == TextTree::kNone || !text_.Append(candidate.text)) return false;

  Segment segment{new_word ? candidate.text.view() : text_.view(), step.text, step.sum, step.count};
  const std::optional<int32_t> bound = infinite ? std::nullopt : hooks_.BoundScore(segment, candidate.score);
  step.bound = bound.has_value();
  const int32_t score =
      bound ? *bound : hooks_.ComputeScore(link.last + 1 == matrix_.dimension(), &segment, candidate.score);
  text_.Resize(size);
  step.sum = segment.sum;
  // With 150 from two closed words and 90 for the open one, the path scores (150 + 90) / 3 = 80.
  step.score = infinite || score == kInfinite ? kInfinite : Finite((step.closed_total + score) / step.words);

  if (!open_.PushBack(step)) return false;
  std::push_heap(open_.begin(), open_.end());
  return true;
}

bool PathSearch::Settle(Step* path) {
  if (!path->bound) return true;
  // text_ belongs to the last followed path, so this one's word is written out elsewhere. The
  // score may fall, so callers must put the heap in order again.
  if (!texts_.Write(path->text, &settled_)) return false;
  const BasicOptimalPath::Link& link = path->link;
  const int32_t last = matrix_.At(link.first, link.last).candidates[link.candidate].score;
  Segment segment{settled_.view(), path->text, path->sum, path->count};
  const int32_t score = hooks_.ComputeScore(link.last + 1 == matrix_.dimension(), &segment, last);
  path->sum = segment.sum;
  path->score = score == kInfinite ? kInfinite : Finite((path->closed_total + score) / path->words);
  path->bound = false;
  return true;
}

bool PathSearch::PopBest(Step* path) {
  while (true) {
    std::pop_heap(open_.begin(), open_.end());
    if (!open_.back().bound) break;
    // A bound of 90 may settle at 70. Pushed back, it lets a path with a known 80 go first. Each
    // round settles one path, so the loop ends.
    if (!Settle(&open_.back())) return false;
    std::push_heap(open_.begin(), open_.end());
  }
  *path = open_.back();
  open_.Resize(open_.size() - 1);
  return true;
}

bool PathSearch::PruneLowScorePath() {
  open_.Erase(std::remove_if(open_.begin(), open_.end(), [](const Step& path) { return path.score == kInfinite; }),
              open_.end());
  // Pruning turns round the order of equal scores. Paths opened later still come after all of these.
  for (Step& path : open_) path.order = opened_ - 1 - path.order;
  std::make_heap(open_.begin(), open_.end());
  if (open_.size() <= BasicOptimalPath::kSearchPathSize) return true;
  // After the swap below, this holds the paths dropped by the last pruning.
  kept_.Resize(0);
  while (!open_.empty() && kept_.size() < BasicOptimalPath::kSearchPathSize) {
    Step best;
    if (!PopBest(&best)) return false;
    if (best.score == kInfinite) break;
    if (!kept_.PushBack(best)) return false;
  }
  // Sorted from the best down, which is a heap, too.
  std::swap(open_, kept_);
  return true;
}

bool PathSearch::MakePath(const Step& last, BasicOptimalPath::Path* path) const {
  path->score = last.score;
  bool word_ends = true;
  for (const Step* step = &last;; step = &followed_[step->parent]) {
    if (!path->links.PushBack(step->link)) return false;
    // A step has the whole text of its word so far, so the text is taken from the word's last step
    // only. Going back, that is the step before one that opens a word.
    if (word_ends) {
      WideString word;
      if (!texts_.Write(step->text, &word) || !path->words.PushBack(std::move(word))) return false;
    }
    word_ends = step->opens_word;
    if (step->parent == kNone) break;
  }
  std::reverse(path->links.begin(), path->links.end());
  std::reverse(path->words.begin(), path->words.end());
  return true;
}

}  // namespace kavrin::hwr
