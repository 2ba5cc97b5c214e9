/*
 * Ranks paths again by the words they spell, trying other candidates in place of the best ones.
 * For each path WordComposer goes through the combinations that GetLimits admits and keeps up to
 * kMaxMixedPaths of them, from all paths together. A score is ten times the mean distance, plus
 * what RangeCost asks for changes of script, less a reward for words that Dictionary knows. The
 * paths are only read until the last one is added; then WriteTo puts the kept combinations into
 * the caller's array, best first.
 */
#include "lines/mixrev.h"

#include <string_view>

#include "common/calls.h"
#include "common/charclass.h"
#include "common/coderange.h"
#include "lines/searchtree.h"
#include "lines/worddict.h"
#include "lines/wordrev.h"

namespace umber {
namespace {

constexpr int kMaxCombinations = 500;
constexpr int32_t kWorst = 32767;
constexpr int32_t kClose = 9;  // alternatives that may be part of a known word
constexpr int32_t kNear = 15;  // those that compete
constexpr int kMaxCachedWord = 6;

struct Composition {
  int path;
  int32_t score;
  uint8_t candidates[kMaxSegmentBlocks];
};

// For each character, the last candidate that is looked at.
struct Limits {
  uint8_t all[kMaxSegmentBlocks] = {};
  uint8_t near[kMaxSegmentBlocks] = {};
  uint8_t close[kMaxSegmentBlocks] = {};
};

// Alternatives are admitted in the order of their distances from the best, until there are too many combinations.
Limits GetLimits(const tagPATHCANDIDATE& path) {
  struct Alternative {
    int32_t difference;
    int character;
    int candidate;
    auto operator<=>(const Alternative&) const = default;
  } alternatives[kMaxSegmentBlocks * kMaxCandidates];
  int count = 0;
  for (int i = 0; i < path.nChar; ++i) {
    const tagKAVRESULT& result = *path.udSeg[i].pudResult;
    for (int k = 1; k < result.nCand; ++k) {
      alternatives[count++] = {result.udCandList[k].nDist - result.udCandList[0].nDist, i, k};
    }
  }
  std::sort(alternatives, alternatives + count);
  Limits limits;
  int combinations = 1;
  for (const Alternative* a = alternatives; a < alternatives + count; ++a) {
    // The product of (limit + 1) over all characters: the character's old factor is divided out
    // and the new one put in, so the division leaves no rest. Nine characters with two candidates
    // each would make 512, so the ninth alternative and all that are farther off stay out.
    combinations = (a->candidate + 1) * combinations / (limits.all[a->character] + 1);
    if (combinations > kMaxCombinations) break;
    const auto candidate = static_cast<uint8_t>(a->candidate);
    limits.all[a->character] = candidate;
    if (a->difference < kNear) limits.near[a->character] = candidate;
    if (a->difference < kClose) limits.close[a->character] = candidate;
  }
  return limits;
}

// Asks the dictionary for the same word once only.
class Dictionary {
 public:
  // Callers ask only for words of two or more characters, so a dictionary without such words is as
  // good as none.
  bool empty() const { return longest_ < 2; }

  // Numbers are as good as words.
  bool Has(std::u16string_view word) {
    if (std::all_of(word.begin(), word.end(), IsNumericMode)) return true;
    // Longer words go to the dictionary each time and don't fill the trees.
    if (word.size() > kMaxCachedWord) return kavCheckWordInDict(word);
    if (found_.Search(word)) return true;
    if (missing_.Search(word)) return false;
    const bool has = kavCheckWordInDict(word);
    // Misses are remembered as well, since most of the work is the same wrong words coming back
    // from one combination to the next.
    has ? found_.Insert(word) : missing_.Insert(word);
    return has;
  }

 private:
  const int longest_ = GetDictMaxWordLen();
  tagKTSTREE<128> found_;
  tagKTSTREE<512> missing_;
};

// What changes of script cost, less what brackets and sums give back.
class RangeCost {
 public:
  explicit RangeCost(int characters) : has_brackets_(characters >= 3) {}

  int32_t cost() const { return cost_; }
  int range() const { return range_; }

  void Add(char16_t code, int range) {
    constexpr std::u16string_view kOpening = u"([{<";
    constexpr std::u16string_view kClosing = u")]}>";
    constexpr std::u16string_view kOperators = u"xX=*";
    // The first character has nothing before it and costs nothing.
    const int32_t change = count_ == 0 ? 0 : CRANGE_GetRangePenalty(range_, range);
    cost_ += change;

    if (range_ == kDigitRange && count_ > 0 && kOperators.find(code) != kOperators.npos) {
      is_sum_ = true;
      sum_change_ = change;
    } else {
      // A digit behind the operator completes the sum and gives back both changes, so the operator
      // in "2x3" costs nothing. Anything else behind it leaves the cost as it is.
      if (is_sum_ && range == kDigitRange) cost_ -= change + sum_change_;
      is_sum_ = false;
    }

    if (range == kSymbolRange && has_brackets_) {
      if (const size_t kind = kOpening.find(code); kind != kOpening.npos) {
        open_ |= 1 << kind;
        // A later opening bracket starts the count of changes anew.
        opened_at_ = count_;
        bracket_change_ = 0;
      }
    }
    if (open_ != 0) {
      // Takes in the change to the bracket and the one to the character behind it.
      if (count_ <= opened_at_ + 1) bracket_change_ += change;
      const size_t kind = kClosing.find(code);
      // Both strings list the kinds in the same order, so a bracket closes only its own kind. With
      // a symbol right before it, as in "()", nothing is given back.
      if (range == kSymbolRange && kind != kClosing.npos && (open_ & 1 << kind) != 0 && range_ != kSymbolRange) {
        // In "a(b)c" half of the three changes from a to the closing bracket comes back; the one
        // from there to c is paid in full.
        cost_ -= (bracket_change_ + change) / 2;
        open_ = 0;
      }
    }
    range_ = range;
    ++count_;
  }

 private:
  const bool has_brackets_;
  int count_ = 0;
  int range_ = kOtherRange;  // of the last character
  int32_t cost_ = 0;
  bool is_sum_ = false;  // a digit and an operator
  int32_t sum_change_ = 0;
  int open_ = 0;  // a bit for each kind of bracket
  int opened_at_ = 0;
  int32_t bracket_change_ = 0;  // to the bracket and on from it
};

class WordComposer {
 public:
  WordComposer(const tagKAVRC& rc, const tagPATHCANDIDATE* paths) : rc_(rc), paths_(paths) {}

  void AddPath(int p) {
    const tagPATHCANDIDATE& path = paths_[p];
    const Limits limits = GetLimits(path);
    for (int i = 0; i < path.nChar; ++i) {
      for (int k = 0; k <= limits.all[i]; ++k) {
        // The table is filled anew for each path, so GetScore may be used only for the path that
        // is being added.
        ranges_[i][k] = CRANGE_GetCodeRange(path.udSeg[i].pudResult->udCandList[k].unCode);
      }
    }
    Composition next{p, 0, {}};
    do {
      AddCombination(limits, next);
    } while (WORDREV_GetNextMixCase(next.candidates, limits.all, path.nChar));
  }

  int WriteTo(tagPATHCANDIDATE* out) {
    for (int i = 1; i < count_; ++i) {
      // Moves up only past those it beats, so combinations that tie stay in the order they were
      // found.
      int place = i;
      while (place > 0 && IsBefore(kept_[i], kept_[place - 1])) --place;
      std::rotate(kept_ + place, kept_ + i, kept_ + i + 1);
    }
    for (int i = 0; i < count_; ++i) {
      // Several combinations can come from one path, so out must not be the array that paths_
      // points to.
      out[i] = paths_[kept_[i].path];
      out[i].nScore = kept_[i].score;
      for (int k = 0; k < out[i].nChar; ++k) out[i].udSeg[k].nCandIdx = kept_[i].candidates[k];
    }
    return count_;
  }

 private:
  const tagCANDINFO& Candidate(const Composition& c, int i) const {
    return paths_[c.path].udSeg[i].pudResult->udCandList[c.candidates[i]];
  }

  bool IsKana(const Composition& c) const {
    if ((rc_.nRecogMode & kKanaModes) == 0) return true;
    char16_t before = 0;
    for (int i = 0; i < paths_[c.path].nChar; ++i) {
      const char16_t code = Candidate(c, i).unCode;
      if (!KANACTX_MayFollow(before, code, kIterationMarkRules)) return false;
      before = code;
    }
    return true;
  }

  void AddCombination(const Limits& limits, Composition& next) {
    if (!IsKana(next)) return;
    const int n = paths_[next.path].nChar;
    const bool is_full = count_ == kMaxMixedPaths;
    // No character may use a candidate beyond its near limit.
    const bool is_near = std::equal(next.candidates, next.candidates + n, limits.near, std::less_equal<>());
    if (!is_full) {
      // Combinations with a far candidate get the worst score unseen. They only fill free places,
      // and near ones that come later push them out.
      next.score = is_near ? GetScore(limits, next, INT32_MAX) : kWorst;
      if (next.score < kWorst || !is_near) kept_[count_++] = next;
      return;
    }
    if (!is_near) return;
    Composition* worst = std::max_element(kept_, kept_ + count_,
                                          [](const Composition& a, const Composition& b) { return a.score < b.score; });
    // Turns the worst kept score back into a sum of distances: 600 with two characters is 120, and
    // 40 more leave room for what known words take off. Beyond that the rest of the combination
    // needn't be looked at.
    next.score = GetScore(limits, next, worst->score * n / 10 + 40);
    if (next.score < worst->score) *worst = next;
  }

  // kWorst when distances add up to more than the limit.
  int32_t GetScore(const Limits& limits, const Composition& c, int32_t limit) {
    const tagPATHCANDIDATE& path = paths_[c.path];
    const int n = path.nChar;
    char16_t codes[kMaxSegmentBlocks];
    int32_t sum = path.nPenalty;
    RangeCost ranges(n);
    int run = 0;           // where the row of characters of one range begins
    bool is_close = true;  // all its candidates are near the best
    const auto is_word = [&](int end) {
      return end - run >= 2 && dictionary_.Has({codes + run, static_cast<size_t>(end - run)});
    };
    for (int i = 0; i < n; ++i) {
      const tagCANDINFO& candidate = Candidate(c, i);
      const int range = ranges_[i][c.candidates[i]];
      const bool is_change = i > 0 && range != ranges.range();
      codes[i] = candidate.unCode;
      sum += candidate.nDist;
      is_close = is_close && c.candidates[i] <= limits.close[i];
      ranges.Add(candidate.unCode, range);
      if (sum > limit) return kWorst;
      if (!is_change) continue;
      if (is_close && !dictionary_.empty() && is_word(i)) sum -= 2 * (i - run);
      run = i;
      is_close = true;
    }
    // The last run has no change of range behind it, so it is judged here. If it is the whole
    // word, only the second reward counts: 6 for each character, which lowers the score by 60.
    if (is_close && !dictionary_.empty()) {
      if (run > 0 && is_word(n)) sum -= 2 * (n - run);
      if (n > 1 && dictionary_.Has({codes, static_cast<size_t>(n)})) sum -= 6 * (n - run);
    }
    return std::min(ranges.cost() + sum * 10 / n, kWorst);
  }

  bool IsNumber(const Composition& c) const {
    const int n = paths_[c.path].nChar;
    for (int i = 0; i < n; ++i) {
      if (!IsNumericMode(Candidate(c, i).unCode)) return false;
    }
    return true;
  }

  // Letters win over digits that look like them, unless all of them do.
  bool IsBefore(const Composition& a, const Composition& b) const {
    if (a.score != b.score) return a.score < b.score;
    // At equal scores a reading made of numeric characters only comes first, then the one with
    // fewer characters.
    if (const bool is_number = IsNumber(a); is_number != IsNumber(b)) return is_number;
    const tagPATHCANDIDATE& path = paths_[a.path];
    const tagPATHCANDIDATE& other = paths_[b.path];
    if (path.nChar != other.nChar) return path.nChar < other.nChar;
    for (int i = 0; i < path.nChar; ++i) {
      // Only the same character with different candidates can be compared; of two equally distant
      // ones the earlier in its list wins.
      if (path.udSeg[i].pudResult != other.udSeg[i].pudResult || a.candidates[i] == b.candidates[i]) continue;
      if (Candidate(a, i).nDist == Candidate(b, i).nDist) return a.candidates[i] < b.candidates[i];
    }
    return false;
  }

  const tagKAVRC& rc_;
  const tagPATHCANDIDATE* const paths_;
  Dictionary dictionary_;
  Composition kept_[kMaxMixedPaths];
  int count_ = 0;
  CODERANGE ranges_[kMaxSegmentBlocks][kMaxCandidates];
};

}  // namespace

int MIXREV_PostWordComposition(const tagKAVRC& rc, tagPATHCANDIDATE* paths, int count) {
  // Read from a copy, because WriteTo fills the caller's array while it still needs the paths.
  // That array needs room for kMaxMixedPaths, as more can come out than went in.
  tagPATHCANDIDATE from[kMaxMixedPaths];
  std::copy_n(paths, count, from);
  WordComposer composer(rc, from);
  for (int p = 0; p < count; ++p) composer.AddPath(p);
  const int composed = composer.WriteTo(paths);
  // If no combination was kept, nothing was written, and the caller's paths stand as they came.
  return composed == 0 ? count : composed;
}

}  // namespace umber
