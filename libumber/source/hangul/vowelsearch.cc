/*
 * Finds the places in a sampled syllable where a vowel may lie and writes them to the shared vowel
 * slots. A Search turns segment types into runs, grows chains of runs in a table of nodes, copies
 * the chain under test into chain_, and checks it against the ink before and after it. What passes
 * is recorded with its borders and a penalty, to which recognition later adds its distances.
 * SRCH_SearchVowel empties the slots first, and the search over joined strokes then appends to
 * them. Its candidates need their shadows removed before their stroke numbers are restored.
 */
#include "hangul/vowelsearch.h"

#include <algorithm>
#include <cstdlib>

#include "hangul/angles.h"
#include "hangul/codes.h"
#include "hangul/match.h"
#include "hangul/preprocess.h"

// The samples are cut into level and upright runs. Chains of up to five runs are grown by a table whose states are the
// vowels that a chain can be, and each vowel is tested for its place and shape. A second search takes all strokes as
// one, which finds vowels drawn across pen lifts.
namespace umber {
namespace {

constexpr int kMaxRuns = 50;
constexpr int kMaxNodes = 80;
constexpr int kMaxPieces = 5;
// In the units of PAIR_TwoPtAngle, as a difference between the directions of two steps.
constexpr int kSharpTurn = 24;
constexpr int kOddVowel = 12;  // penalty

// States that aren't vowels themselves.
enum State : uint16_t {
  kDead = 0,
  kLevelLevel = 1,
  kUprightUpright = 2,
  kLevelUprightLevel = 3,
  kUprightLevel = 512,
  kUprightLevelUpright = 544,
  kLevelUpright = 768,
  kLevelUprightUpright = 800,
};

struct Node {
  int first, end;  // samples
  int segment;
  int parent;
  int run;
  int gap;  // samples left out on the way
  uint16_t state;
};

// Adds one run to a chain. Upright, level, upright, level, upright goes from kII through
// kUprightLevel, kUprightLevelUpright and kOA to kOAI, which uses all five pieces. A combination
// without an entry is dead and gets no node.
uint16_t GetNextState(uint16_t state, SegType direction) {
  if (direction == kLevelSeg) {
    switch (state) {
      case kEU:
        return kLevelLevel;
      case kII:
        return kUprightLevel;
      case kUprightUpright:
        return kYO;
      case kLevelUprightLevel:
      case kUprightLevel:
        return kYA;
      case kUprightLevelUpright:
        return kOA;
      case kLevelUpright:
        return kLevelUprightLevel;
      default:
        return kDead;
    }
  }
  switch (state) {
    case kEU:
      return kLevelUpright;
    case kII:
      return kUprightUpright;
    case kLevelLevel:
      return kYEO;
    case kLevelUprightLevel:
      return kUEO;
    case kUprightLevel:
      return kUprightLevelUpright;
    case kLevelUpright:
      return kLevelUprightUpright;
    case kYA:
      return kYAI;
    case kYEO:
      return kYEOI;
    case kOA:
      return kOAI;
    case kUEO:
      return kUEOI;
    default:
      return kDead;
  }
}

// The vowels that a chain of a state can be; 0 ends the list.
std::array<uint16_t, 4> GetReadings(uint16_t state) {
  switch (state) {
    case kLevelUprightLevel:
      return {kAA};
    case kUprightLevel:
      return {kAA, kOO};
    case kUprightLevelUpright:
      return {kAI, kOI};
    case kLevelUpright:
      // Fills all four places, so no 0 ends this list; the loop in Evaluate then stops at the end
      // of the array. ㅡ or ㅣ can be part of such a chain because a level run may belong to a
      // consonant that is drawn on into the stem.
      return {kEO, kEUI, kUU, kII};
    case kLevelUprightUpright:
      return {kEOI, kUI, kYU};
    case kLevelLevel:
    case kUprightUpright:
      return {};
    default:
      return {state};
  }
}

// Depends on the numeric order of the vowel codes.
bool IsEoType(uint16_t vowel) { return vowel >= kEO && vowel <= kYEOI; }

// kNoVowelHere for a single run keeps GrowChains from building on it. kNoConsonant makes Evaluate
// skip the other readings of the chain. kTested stops nothing, whether or not a candidate was
// recorded.
enum Verdict { kNoVowelHere, kTested, kNoConsonant };

// Looks for vowels in one record of samples.
class Search {
 public:
  Search(const tagKAVRC& rc, const tagPREP_CDATA& sample, const tagPREP_CDATA& prep)
      : lone_(rc.nRecogMode & kVowelMode), sample_(sample), prep_(prep), count_(sample.ucPointCount) {
    // Computed once, so each test gets the box of everything before or after a vowel without going
    // through the points again.
    before_[0] = behind_[count_] = Box(0, 0);
    for (int i = 0; i < count_; ++i) before_[i + 1] = before_[i].Union(Box(i, i + 1));
    for (int i = count_; i-- > 0;) behind_[i] = behind_[i + 1].Union(Box(i, i + 1));
  }

  // Ends early when there are too many runs or chains.
  void Run() {
    if (!FindRuns()) return;
    if (run_count_ >= 2) AddHookVariants();
    for (int i = 0; i < run_count_; ++i) {
      // Candidates recorded up to this point remain valid.
      if (!GrowChains(i)) return;
    }
  }

 private:
  int x(int k) const { return sample_.udPoints[k].x; }
  int y(int k) const { return sample_.udPoints[k].y; }
  int start(int segment) const { return sample_.cSegStart[segment]; }
  // The last sample of the segment itself, not one past it.
  int last(int segment) const { return sample_.cSegStart[segment + 1] - 1; }
  int Direction(int from, int to) const { return PAIR_TwoPtAngle(sample_.udPoints[from], sample_.udPoints[to]); }
  tagKAVRECT Box(int from, int end) const { return PREP_GetBoundingRectangleB(sample_.udPoints.data(), from, end); }

  bool FindRuns() {
    for (int s = 0; s < sample_.cSegCount; ++s) {
      // A type belongs to the step from one sample to the next. Level, level, upright from sample
      // 0 gives the runs 0 to 2 and 2 to 3, so neighbouring runs share a sample.
      for (int i = start(s); i < last(s);) {
        const SegType type = static_cast<SegType>(sample_.ucSegType[i]);
        int end = i + 1;
        if (type == kLevelSeg || type == kUprightSeg) {
          while (end < last(s) && sample_.ucSegType[end] == type) ++end;
          if (!AddRun(run_count_, {i, end, s, true, true, type})) return false;
        } else if (type == kEitherSeg) {
          // A step that may be either gets a run for each direction with the same samples.
          // GrowChains doesn't link the two, as they begin at the same place.
          if (!AddRun(run_count_, {i, end, s, true, true, kLevelSeg}) ||
              !AddRun(run_count_, {i, end, s, true, true, kUprightSeg})) {
            return false;
          }
        }
        // Steps of no type are passed over without a run.
        i = end;
      }
    }
    return true;
  }

  struct HVSegment {
    int first, end;  // samples
    int segment;
    bool may_start, may_continue;  // a vowel
    SegType direction;
  };

  bool AddRun(int place, const HVSegment& run) {
    if (run_count_ == kMaxRuns) return false;
    // Makes room in the middle, since runs have to stay in the order of the samples.
    std::copy_backward(runs_.begin() + place, runs_.begin() + run_count_, runs_.begin() + run_count_ + 1);
    runs_[place] = run;
    ++run_count_;
    return true;
  }

  // A run whose end or start is bent may be a vowel's stroke without that.
  void AddHookVariants() {
    for (int i = 0; i < run_count_ && run_count_ < kMaxRuns; ++i) {
      const HVSegment run = runs_[i];
      if (run.direction == kUprightSeg) {
        // Only a run of more than four steps that ends low and has samples after it can have a
        // hook at its foot.
        if (run.end - run.first <= 4 || run.end + 3 >= count_ || y(run.end) < 55) continue;
        int q = run.end - 2;
        // A turn counts only if the next two steps both differ sharply from the one before, so one
        // shaky step isn't taken for a hook.
        const auto turns = [&] {
          const int before = Direction(q - 1, q);
          return before - Direction(q, q + 1) > kSharpTurn && before - Direction(q + 1, q + 2) > kSharpTurn;
        };
        while (q > run.first && !turns()) --q;
        if (q == run.first) continue;
        // The shortened run goes before the full one with the same start, the order in which
        // GrowChains expects the two. It may be tested by itself but doesn't start longer chains;
        // the full run does that. Advancing i keeps the full run from being examined again.
        runs_[i].end = q;
        runs_[i].may_start = false;
        AddRun(++i, run);
      } else {
        // y grows downward, so this asks for a level run that climbs by more than 12 and ends near
        // the top.
        if (run.end - run.first < 4 || y(run.first) - y(run.end) <= 12 || y(run.end) >= 36) continue;
        const int from = run.end - (y(run.end) < y(run.end - 1) ? 1 : 2);
        // Walks back from the end to a sharp turn. If there is none, only the last step or two are
        // kept.
        int q = from;
        while (q > run.first && Direction(q, q - 1) - Direction(q + 1, q) <= kSharpTurn) --q;
        if (q == run.first) q = from;
        // The tail can only start a vowel, not continue one. It follows the full run in the list,
        // and i moves past it.
        AddRun(++i, {q, run.end, run.segment, true, false, kLevelSeg});
      }
    }
  }

  // False when there are too many chains.
  bool GrowChains(int run) {
    const HVSegment& root = runs_[run];
    // The table is filled level by level: nodes from level to level_end have one piece fewer than
    // those being added, and parent leads back to the root.
    nodes_[0] = {root.first, root.end, root.segment, -1, run, 0, root.direction == kLevelSeg ? kEU : kII};
    int count = 1;
    if (Evaluate(0) == kNoVowelHere || !root.may_start) return true;
    int level = 0;
    for (int pieces = 2; pieces <= kMaxPieces; ++pieces) {
      const int level_end = count;
      for (int n = level; n < level_end; ++n) {
        const Node node = nodes_[n];
        int gap = 0;
        int tried = 0;
        // Looks at no more than three runs, and stops once four or more steps would be skipped.
        for (int h = node.run + 1; h < run_count_ && tried < 3 && gap < 4; ++h) {
          const HVSegment& next = runs_[h];
          // The same start or end means another version of the run that the chain already has.
          if (next.first == node.first || next.end == node.end || !next.may_continue) continue;
          // A chain may go on into the next stroke but can't leave out a whole one.
          if (next.segment > node.segment + 1) break;
          ++tried;
          // A run's own steps count only against the runs after it. Behind a run of 2 steps and
          // one of 1, the first choice has a gap of 0, the second 2 and the third 3.
          const int gap_before = node.gap + gap;
          gap += next.end - next.first;
          const uint16_t state = GetNextState(node.state, next.direction);
          if (state == kDead) continue;
          if (count == kMaxNodes - 1) return false;
          nodes_[count] = {next.first, next.end, next.segment, n, h, gap_before, state};
          Evaluate(count);
          // The next entry is the longer version of the same run. Both are tested, but the node
          // keeps the longer end, from which further pieces grow.
          if (h + 1 < run_count_ && runs_[h + 1].first == next.first && runs_[h + 1].direction == next.direction) {
            nodes_[count].end = runs_[++h].end;
            Evaluate(count);
          }
          ++count;
        }
      }
      level = level_end;
    }
    return true;
  }

  Verdict Evaluate(int node) {
    pieces_ = 0;
    for (int n = node; n >= 0; n = nodes_[n].parent) ++pieces_;
    // Parents lead from the last piece to the first, so the chain is filled from the back and
    // chain_[0] is its start.
    for (int n = node, k = pieces_ - 1; n >= 0; n = nodes_[n].parent, --k) chain_[k] = nodes_[n];
    Verdict verdict = kTested;
    for (const uint16_t vowel : GetReadings(nodes_[node].state)) {
      if (vowel == 0) break;
      verdict = SRCH_CheckVowelCandidate(vowel);
      if (verdict == kNoConsonant) break;
    }
    return verdict;
  }

  // A vowel as found, with its boundaries and without the consonants.
  tagJUNG_CAND MakeCandidate(uint16_t vowel, int first, int end, const tagKAVRECT* after) const {
    tagJUNG_CAND cand{};
    cand.cFirstStroke = chain_[0].segment;
    cand.cLastStroke = chain_[pieces_ - 1].segment;
    // Vowel and consonants share the border samples at first; the caller moves them apart where a
    // border is also the end of a stroke.
    cand.ucVowelStart = cand.ucChoEnd = first;
    cand.ucVowelEnd = cand.ucJongStart = end;
    // The penalty is the starting value of the distance; recognition adds the match to it.
    cand.udJung = {vowel, 0, SRCH_GetVowelPenalty(vowel, after)};
    cand.udPieces.nCount = pieces_;
    for (int k = 0; k < pieces_; ++k) {
      cand.udPieces.ucStart[k] = static_cast<uint8_t>(chain_[k].first);
      cand.udPieces.ucEnd[k] = static_cast<uint8_t>(chain_[k].end);
    }
    return cand;
  }

  // Whether what's left on both sides can be consonants. The next candidate's place must be free.
  bool Record(const tagJUNG_CAND& cand) {
    if (hangul._cJungCand == kMaxVowelCands) return false;
    // A stroke that the vowel starts inside counts as one more on the left. With cFirstStroke 2
    // that makes 3.
    const int before = cand.cFirstStroke + (cand.ucVowelStart != start(cand.cFirstStroke) ? 1 : 0);
    // Of five strokes with the vowel's last at index 3, one is left if the vowel ends with its
    // stroke, otherwise two.
    const int after = sample_.cSegCount - cand.cLastStroke - (cand.ucVowelEnd == last(cand.cLastStroke) ? 1 : 0);
    if (before > 8 || after > 7) return false;
    hangul._udJungCand[hangul._cJungCand++] = cand;
    return true;
  }

  // The left tick of ㅓ may be drawn out of the consonant's last stroke: then it starts at the consonant's border.
  void RecordSplit(tagJUNG_CAND cand, const tagKAVRECT& before) {
    const auto& [first, end, segment, parent, run, gap, state] = chain_[0];
    // The tick must come from a later stroke, have at least two steps, begin within the
    // consonant's width and reach more than 4 units beyond it.
    if (!IsEoType(cand.udJung.unCode) || segment == 0 || end - first < 2 || x(first + 1) > before.nRight ||
        x(end) <= before.nRight + 4) {
      return;
    }
    int nearest = first + 1;
    for (int k = first + 1; k < end; ++k) {
      // Picks the inner sample closest to the consonant's right edge as the new border.
      if (std::abs(x(k) - before.nRight) < std::abs(x(nearest) - before.nRight)) nearest = k;
    }
    cand.ucVowelStart = cand.ucChoEnd = nearest;
    cand.udPieces.ucStart[0] = static_cast<uint8_t>(nearest);
    // RecognizeLetters takes the flag off again once the initial is done.
    cand.udJung.unCode |= kSplitVowel;
    Record(cand);
  }

  Verdict SRCH_CheckVowelCandidate(uint16_t vowel) {
    if (hangul._cJungCand == kMaxVowelCands) return kNoVowelHere;
    const Node& p0 = chain_[0];
    const Node& pl = chain_[pieces_ - 1];
    const int s0 = p0.first;
    const int el = pl.end;
    // A single sample left over at either end of a stroke is no letter, so the vowel takes it in.
    // With a stroke from 12 and a run from 13, first becomes 12.
    int first = s0 > 0 && s0 - 1 == start(p0.segment) ? s0 - 1 : s0;
    int end = el + 1 == last(pl.segment) ? el + 1 : el;

    // Where a vowel may stand alone, one candidate for each vowel and pair of strokes is recorded
    // without the tests of its place. If it can't be recorded, the usual tests still follow.
    if (lone_) {
      const tagJUNG_CAND cand = MakeCandidate(vowel, first, end, nullptr);
      const auto is_same = [&](const tagJUNG_CAND& other) {
        return other.udJung.unCode == vowel && other.cFirstStroke == cand.cFirstStroke &&
               other.cLastStroke == cand.cLastStroke;
      };
      const auto begin = hangul._udJungCand.begin();
      if (std::any_of(begin, begin + hangul._cJungCand, is_same)) return kTested;
      if (Record(cand)) {
        RecordSplit(cand, Box(0, 0));
        return kTested;
      }
    }

    if (s0 < 3) return kNoVowelHere;
    const bool opens = first == start(p0.segment);
    // When the vowel is cut from a stroke, the border sample belongs to the consonant's box as
    // well, hence the + 1.
    const tagKAVRECT before = before_[opens ? first : first + 1];
    if (before.Width() < 4 || before.Height() < 4) return kNoConsonant;
    const tagKAVRECT box = Box(first, end + 1);
    // A first stroke with just two dominant points is a straight line. If it is all that precedes
    // the vowel, it must run rightward and downward to pass as a consonant.
    if (sample_.cSegCount > 1 && s0 == start(1) && prep_.cSegStart[1] == 2 &&
        (prep_.udPoints[0].x >= prep_.udPoints[1].x || prep_.udPoints[0].y >= prep_.udPoints[1].y)) {
      return kTested;
    }
    if (!FitsBefore(vowel, before, box)) return kTested;

    tagKAVRECT after{};
    const bool has_after = el < count_ - 2;
    if (has_after) {
      after = behind_[end == last(pl.segment) ? end + 1 : end];
      if (!FitsAfter(vowel, box, after)) return kNoConsonant;
    } else {
      // One sample or none is left after the last run, too little for a final, so the vowel
      // extends to the end.
      end = count_ - 1;
    }
    if (!HasShape(vowel, before)) return kTested;

    tagJUNG_CAND cand = MakeCandidate(vowel, first, end, has_after ? &after : nullptr);
    const auto is_long = [](const tagKAVRECT& r) {
      // The + 1 keeps a flat box from having a side of 0. A box 49 by 9 gives 50 and 10, which is
      // just not long.
      const int width = r.Width() + 1;
      const int height = r.Height() + 1;
      return width > 5 * height || height > 5 * width;
    };
    if (is_long(before)) cand.udJung.nDist += kOddVowel;
    if (has_after && is_long(after)) cand.udJung.nDist += kOddVowel;

    const auto is_vague = [this](int k) { return sample_.ucSegType[k] == kNoSeg; };
    const int segment_first = start(p0.segment);
    const int segment_last = last(pl.segment);
    // The consonant ends with the previous stroke if the vowel opens its own, or if only two steps
    // without a type come before it. segment_first can't be 0 here, because s0 is at least 3.
    if (first == segment_first || (first == segment_first + 2 && is_vague(segment_first) && is_vague(first - 1))) {
      cand.ucChoEnd = segment_first - 1;
    }
    if (end == segment_last) {
      cand.ucJongStart = end + 1;
    } else if (end == segment_last - 2 && is_vague(end) && is_vague(end + 1)) {
      // Two vague steps at the end of the stroke go to the vowel, and the final starts with the
      // next stroke.
      cand.ucVowelEnd = segment_last;
      cand.ucJongStart = segment_last + 1;
    }
    const auto candidates = hangul._udJungCand.begin();
    const auto is_same = [&cand](const tagJUNG_CAND& other) {
      return cand.udJung.unCode == other.udJung.unCode && cand.ucVowelStart == other.ucVowelStart &&
             cand.ucVowelEnd == other.ucVowelEnd && cand.ucChoEnd == other.ucChoEnd &&
             cand.ucJongStart == other.ucJongStart;
    };
    // The split version is tried only after the plain one was new and had room.
    if (std::none_of(candidates, candidates + hangul._cJungCand, is_same) && Record(cand)) RecordSplit(cand, before);
    return kTested;
  }

  // Whether the vowel stands beside or under the consonant as it should.
  bool FitsBefore(uint16_t vowel, const tagKAVRECT& c, const tagKAVRECT& v) const {
    const Node& p0 = chain_[0];
    const int s0 = p0.first;
    const int e0 = p0.end;
    const int s1 = pieces_ > 1 ? chain_[1].first : s0;
    const Node& pl = chain_[pieces_ - 1];
    const int middle_x = (c.nLeft + c.nRight) / 2;
    // Twice the middle, so that comparisons with doubled values lose nothing to division.
    const int middle_y2 = c.nTop + c.nBottom;
    const bool opens = s0 == start(p0.segment);
    const bool is_o = vowel >= kOO && vowel <= kYO;
    if (is_o) {
      if (v.nLeft > c.nRight) return false;
      // A level run that starts right of the stem's start and above its middle looks like ㅏ rather
      // than ㅗ. With a stem from y 40 to 80, a run starting at 50 is refused, as 100 < 120.
      if (vowel != kYO && e0 - s0 > 1 && x(s0) < x(s1) && 2 * y(s1) < y(e0) + y(s0)) return false;
      if (s0 > start(p0.segment) + 2 && e0 - s0 < 3 && y(e0) < c.nBottom && y(s0) < middle_y2 / 2) return false;
    }
    // An initial's last stroke that runs on into the vowel's.
    const auto is_drawn_on = [&] { return opens && e0 - s0 >= 2 && e0 == s1 && y(s0) <= c.nTop; };
    const auto left_of = [&](const Node& n) { return std::min(x(n.first), x(n.end)); };
    switch (vowel) {
      case kEO:
      case kEOI:
        // The stem has to begin no lower than three quarters down the consonant: between 10 and 50
        // the limit is 40.
        if (x(s1) < middle_x || 4 * y(s1) > c.nTop + 3 * c.nBottom) return false;
        [[fallthrough]];
      case kYEO:
      case kYEOI:
        return y(s0) <= c.nBottom || 2 * x(s0) >= c.nLeft + c.nRight;
      case kUI:
        // The final upright has to start at least a quarter of the way above the bar, measured
        // from the consonant's top: with a top of 0 and a bar at 60, no lower than 45.
        return 3 * ((y(s0) + y(e0)) / 2) + c.nTop >= 4 * y(chain_[2].first) && (e0 == s1 || 2 * y(s1) >= middle_y2);
      case kYO:
        return x(s0) <= c.nRight || x(e0) <= c.nRight;
      case kUU:
      case kYU:
        return 2 * y(s0) >= middle_y2;
      case kOO:
        return (opens || e0 - s0 != 1 || y(e0) > c.nBottom) && y(s0) >= c.nTop && left_of(p0) <= c.nRight + 2;
      case kEU:
        return std::max(y(s0), y(e0)) + 5 >= c.nBottom && 2 * v.nTop >= middle_y2;
      case kEUI:
        return v.nLeft <= c.nRight && y(s0) + 1 >= c.nBottom && y(s1) <= c.nBottom;
      case kII:
        // Two pieces mean a level run before the stem, which is accepted only as the end of a
        // consonant drawn on into it.
        return y(s0) < c.nBottom && left_of(pl) >= middle_x && (pieces_ != 2 || is_drawn_on());
      case kAA:
        // Counted from the end, so that the stem is found with or without a level run before it.
        return y(s0) < c.nBottom && left_of(chain_[pieces_ - 2]) >= middle_x && (pieces_ != 3 || is_drawn_on());
      case kYA:
        return y(s0) < c.nBottom && left_of(chain_[pieces_ - 3]) >= middle_x && (pieces_ != 4 || is_drawn_on());
      case kAI:
      case kYAI:
        return y(s0) < c.nBottom && left_of(p0) >= middle_x;
      default:
        return true;
    }
  }

  // Whether what follows can be a final consonant.
  bool FitsAfter(uint16_t vowel, const tagKAVRECT& v, const tagKAVRECT& f) const {
    const Node& pl = chain_[pieces_ - 1];
    // The first sample of the final: the next stroke's, unless the vowel's last run stops two or
    // more samples before the end of its stroke.
    const int z = pl.end >= last(pl.segment) - 1 ? last(pl.segment) + 1 : pl.end;
    // As with an initial, a final of only two samples must go rightward and downward.
    if (count_ - z == 2 && (x(z + 1) <= x(z) || y(z + 1) <= y(z))) return false;
    // Ink wholly to the right whose top is well above the vowel's foot stands beside the vowel,
    // not under it.
    if (v.nRight <= f.nLeft && f.nTop + 2 < v.nBottom) return false;
    if (vowel == kEU) return f.nTop + 3 >= v.nTop;
    // The final must begin below three fifths of the vowel's bottom: with a bottom at 50, from 30
    // on.
    if (5 * f.nTop < 3 * v.nBottom) return false;
    switch (vowel) {
      case kOO:
      case kYO:
        return f.nTop > v.nTop + 1 && f.nBottom > v.nBottom;
      case kOI:
      case kUU:
      case kUEO:
      case kUEOI:
      case kUI:
      case kYU:
        return f.nTop > v.nTop + 1;
      default:
        return true;
    }
  }

  bool HasShape(uint16_t vowel, const tagKAVRECT& c) const {
    // First and end points of the pieces; those that a vowel doesn't have are never asked for.
    std::array<int, kMaxPieces> s{};
    std::array<int, kMaxPieces> e{};
    for (int k = 0; k < pieces_; ++k) {
      s[k] = chain_[k].first;
      e[k] = chain_[k].end;
    }
    const int l = pieces_ - 1;
    const auto min_x = [&](int k) { return std::min(x(s[k]), x(e[k])); };
    // The limits are fixed positions in the frame of the samples, so they hold only for
    // coordinates already brought to that scale.
    const bool ends_low_right = x(e[l]) >= 18 && y(e[l]) >= 10;
    const bool starts_left = x(s[0]) <= 35 && y(s[0]) >= 13;
    switch (vowel) {
      case kAA: {
        // The stem is the last piece but one, whether or not a run of the consonant leads the
        // chain.
        const int t = l - 1;
        return y(s[t]) <= 35 && x(s[t]) >= 19 && x(e[l]) >= 37 && x(s[l]) >= 25 && x(e[l]) > min_x(t);
      }
      case kAI:
        return y(s[0]) <= 35 && x(s[0]) >= 19 && ends_low_right && x(s[2]) >= min_x(0) && y(s[2]) <= 35 &&
               x(s[1]) >= 25;
      case kYA: {
        const int t = l - 2;
        return y(s[t]) <= 35 && x(s[t]) >= 19 && x(e[l]) >= 37 && x(s[l]) >= 19 && y(e[t]) >= y(s[t + 1]) &&
               y(s[l]) >= y(e[t + 1]) && x(e[l]) > x(e[t]);
      }
      case kYAI:
        return y(s[0]) <= 35 && x(s[0]) >= 19 && ends_low_right && x(s[1]) >= 18 && x(s[2]) >= 18 &&
               x(s[3]) >= x(e[0]) && y(e[0]) >= y(s[1]) && y(s[2]) <= y(e[0]) + 2 && y(s[2]) >= y(e[1]);
      case kEO:
        // A tick of one step in the same stroke as the stem, well above the consonant, is more
        // likely the start of the stem.
        if (chain_[0].segment == chain_[1].segment && e[0] - s[0] < 2 &&
            ((x(s[0]) - x(e[0]) <= 4 * (y(s[0]) - y(e[0])) && y(s[0]) + 5 < c.nTop) || y(s[0]) + 10 < c.nTop)) {
          return false;
        }
        return x(s[0]) <= 64 && ends_low_right && x(s[1]) >= x(s[0]) && y(s[1]) <= y(e[0]) + 2;
      case kEOI:
        return x(s[0]) <= 64 && ends_low_right && y(e[0]) >= y(s[1]) && x(e[0]) <= x(s[2]) + 2 && x(s[1]) <= x(s[2]);
      case kYEO:
        return x(s[0]) <= 64 && ends_low_right && y(s[2]) <= y(e[1]) && y(s[1]) > y(e[0]) && y(s[2]) <= 35;
      case kYEOI:
        return x(s[0]) <= 64 && ends_low_right && x(e[l - 1]) >= 18 && y(e[l - 1]) >= 10 && y(s[3]) <= 36 &&
               y(s[1]) > y(e[0]) && y(e[1]) >= y(s[2]) && x(s[3]) >= x(s[2]);
      case kOO:
        return x(e[1]) >= 25 && y(e[1]) >= 13 && x(s[1]) <= x(e[0]) + 2 && x(s[1]) <= 48;
      case kOA:
        return x(e[l]) >= 37 && y(s[2]) <= y(e[1]) + 2 && x(s[1]) <= 35 && x(s[3]) >= 25 && y(s[1]) >= 19;
      case kOAI:
        return ends_low_right && x(s[3]) >= 25 && min_x(2) <= x(s[3]) + 8 && y(e[1]) >= y(s[2]) && x(e[0]) >= x(s[1]);
      case kOI:
        return ends_low_right && y(e[1]) >= y(s[2]) && x(e[1]) >= x(e[0]) && x(s[1]) <= 35 && e[1] - s[1] >= 2 &&
               y(e[0]) > y(s[2]) && y(s[1]) >= 19;
      case kYO:
        return x(e[l]) >= 25 && y(e[l]) >= 13 && std::max(x(s[1]), x(e[1])) > min_x(0) && x(s[2]) <= 53;
      case kUU:
        // The last condition wants the middle of the stem no higher than the end of the bar: with
        // a bar ending at 40, a stem from 30 to 50 just passes.
        return starts_left && y(e[1]) >= 25 && x(s[1]) <= x(e[0]) + 2 && y(s[1]) + y(e[1]) >= 2 * y(e[0]);
      case kUEO:
        return starts_left && ends_low_right && y(e[2]) >= y(s[3]) &&
               (y(s[1]) + y(e[1])) / 2 >= std::min(y(s[0]), y(e[0])) && (x(s[2]) + x(e[2])) / 2 >= min_x(1);
      case kUEOI:
        return starts_left && ends_low_right && y(e[1]) > y(s[3]) && y(e[1]) > y(s[4]) && x(s[4]) >= x(s[3]) &&
               (x(s[2]) + x(e[2])) / 2 > min_x(1);
      case kUI:
        return starts_left && ends_low_right && y(e[0]) > y(s[2]) + 2 && y(e[1]) > y(e[0]) && y(s[1]) >= 13;
      case kYU:
        return starts_left && y(e[2]) >= 25 && y(s[1]) >= 13 && y(s[2]) >= 13 && y(e[1]) > y(e[0]) &&
               x(s[2]) > min_x(1);
      case kEU:
        return starts_left && x(e[0]) >= 25 && x(e[0]) - x(s[0]) >= 25 && y(e[0]) >= 10;
      case kEUI:
        return starts_left && x(e[1]) >= 18 && y(e[1]) >= 10 && y(s[1]) <= 36 && y(e[0]) >= y(s[1]);
      case kII:
        return y(s[l]) <= 35 && x(s[l]) >= 19 && ends_low_right;
      default:
        return false;
    }
  }

  // after: the box of what follows the vowel, if anything does.
  int SRCH_GetVowelPenalty(uint16_t vowel, const tagKAVRECT* after) const {
    const Node& p0 = chain_[0];
    const int s0 = p0.first;
    bool odd = false;
    if (IsEoType(vowel)) {
      // Applies to a chain that starts with a tail made by AddHookVariants, when the stroke hardly
      // bends where the tail begins.
      odd = p0.run > 0 && !runs_[p0.run].may_continue && s0 > start(p0.segment) &&
            Direction(s0, s0 - 1) - Direction(s0 + 1, s0) < 25;
    } else if (vowel == kUU) {
      const Node& p1 = chain_[1];
      const int s1 = p1.first;
      if (p1.end == last(p1.segment)) {
        const int bar_last = last(p0.segment);
        // If the bar's run stops one or two samples short of its stroke's end, the end of the
        // stroke is used instead.
        const int z = p0.end + 1 == bar_last || p0.end + 2 == bar_last ? bar_last : p0.end;
        odd = after != nullptr && y(s1) + y(p1.end) > 2 * y(z) && 2 * x(s1) < after->nLeft + after->nRight;
      } else {
        const int height = y(p1.end) - y(s1);
        // A short stem that goes further left than down, from the left half of the bar, is more
        // like a hook than a stroke.
        odd = height <= 5 && height < x(s1) - x(p1.end) && x(s1) < (x(s0) + x(p0.end)) / 2;
      }
    }
    // The last piece carries the gaps of the whole chain. Two skipped steps and an odd shape cost
    // 12 + 12 = 24.
    return 6 * chain_[pieces_ - 1].gap + (odd ? kOddVowel : 0);
  }

  const bool lone_;  // the vowel may stand alone
  const tagPREP_CDATA& sample_;
  const tagPREP_CDATA& prep_;
  const int count_;
  // The boxes of the samples before each one, and from each one on.
  std::array<tagKAVRECT, kMaxHangulPoints + 1> before_, behind_;
  std::array<HVSegment, kMaxRuns> runs_;
  int run_count_ = 0;
  std::array<Node, kMaxNodes> nodes_;
  std::array<Node, kMaxPieces> chain_;  // the one that is looked at
  int pieces_ = 0;
};

// Candidates from `first` on were found with all strokes as one. Drops those of whose pieces one was never drawn.
void SRCH_RemoveShadowStrokeVowel(const tagPREP_CDATA& sample, int first) {
  const auto begin = hangul._udJungCand.begin();
  const auto is_shadow = [&sample](const tagJUNG_CAND& cand) {
    for (int k = 0; k < cand.udPieces.nCount; ++k) {
      const auto types = sample.ucSegType.begin();
      // The types are those of the separate strokes, not of the joined copy. A piece without one
      // typed step there exists only because the strokes were joined.
      if (std::all_of(types + cand.udPieces.ucStart[k], types + cand.udPieces.ucEnd[k],
                      [](uint8_t type) { return type == kNoSeg; })) {
        return true;
      }
    }
    return false;
  };
  int kept = first;
  for (int i = first; i < hangul._cJungCand; ++i) {
    tagJUNG_CAND cand = hangul._udJungCand[i];
    if (is_shadow(cand)) continue;
    // The borders were found without regard to pen lifts. A vowel or final that begins on a step
    // without a type starts one sample later.
    if (sample.ucSegType[cand.ucVowelStart] == kNoSeg) ++cand.ucVowelStart;
    const auto starts = sample.cSegStart.begin();
    // If the consonant's end is the first sample of a later stroke, it goes back to the last
    // sample of the stroke before.
    if (std::find(starts + 1, starts + sample.cSegCount, cand.ucChoEnd) != starts + sample.cSegCount) --cand.ucChoEnd;
    if (cand.ucJongStart < sample.ucPointCount && sample.ucSegType[cand.ucJongStart] == kNoSeg) ++cand.ucJongStart;
    const auto is_same = [&cand](const tagJUNG_CAND& other) {
      return cand.udJung.unCode == other.udJung.unCode && cand.ucVowelStart == other.ucVowelStart &&
             cand.ucVowelEnd == other.ucVowelEnd && cand.ucChoEnd == other.ucChoEnd &&
             cand.ucJongStart == other.ucJongStart;
    };
    // Moved borders can make a candidate equal to an earlier one, from either search. Those that
    // stay are closed up in place, which works because kept doesn't pass i.
    if (std::none_of(begin, begin + kept, is_same)) hangul._udJungCand[kept++] = cand;
  }
  hangul._cJungCand = kept;
}

void SRCH_RestoreConnectedJungCand(const tagPREP_CDATA& sample, int first) {
  const auto segment_of = [&sample](int point) {
    const auto starts = sample.cSegStart.begin();
    // With starts 0, 10, 25 and three strokes, point 12 gives stroke 1 and point 10 does too,
    // since a start belongs to its own stroke.
    return static_cast<int>(std::upper_bound(starts + 1, starts + sample.cSegCount, point) - starts) - 1;
  };
  for (int i = first; i < hangul._cJungCand; ++i) {
    tagJUNG_CAND& cand = hangul._udJungCand[i];
    // The joined search saw a single stroke, so its stroke numbers are all 0 and have to be
    // derived from the final borders.
    cand.cFirstStroke = segment_of(cand.ucVowelStart);
    cand.cLastStroke = segment_of(cand.ucVowelEnd);
    // Vowels across pen lifts rank behind equally good ones found stroke by stroke.
    cand.udJung.nDist += kOddVowel;
  }
}

void SRCH_SearchVowelByConnect(const tagKAVRC& rc, const tagPREP_CDATA& sample, const tagPREP_CDATA& prep) {
  // With one stroke this would only repeat the first search.
  if (sample.cSegCount < 2) return;
  tagPREP_CDATA joined = sample;
  joined.cSegCount = 1;
  joined.cSegStart[1] = static_cast<uint8_t>(sample.ucPointCount);
  // The types must be set again, because the steps between strokes now lie inside a segment.
  PREP_SetSegmentType(joined);
  // Marks where the new candidates begin; those of the first search are only compared with, not
  // changed.
  const int first = hangul._cJungCand;
  Search(rc, joined, prep).Run();
  SRCH_RemoveShadowStrokeVowel(sample, first);
  SRCH_RestoreConnectedJungCand(sample, first);
}

}  // namespace

bool SRCH_SearchVowel(const tagKAVRC& rc, const tagPREP_CDATA& sample, const tagPREP_CDATA& prep) {
  hangul._cJungCand = 0;
  if (sample.ucPointCount == 0) return false;
  Search(rc, sample, prep).Run();
  // The second search is left out for fast recognition and outside the syllable modes.
  if (!HMAIN_GetFastRecognition() && (rc.nRecogMode & kSyllableModes) != 0) SRCH_SearchVowelByConnect(rc, sample, prep);
  return hangul._cJungCand > 0;
}

}  // namespace umber
