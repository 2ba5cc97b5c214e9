/*
 * Separates a vowel from the consonants that were drawn in one go with it. It acts only at a
 * border where the parts still touch: the consonant's end equals the vowel's start, or the vowel's
 * end equals the final's start. The vowel's code picks the rule for each side, the side before the
 * vowel first. The rules walk over the sampled points and their segment types in the shared
 * sampling, and write the new borders into the candidate.
 */
#include "hangul/ligature.h"

#include <algorithm>
#include <cstdlib>

#include "hangul/codes.h"

namespace umber {
namespace {

// The samples around one vowel.
class Joint {
 public:
  // Needs the candidate's strokes to be set and the sampling to be that of the same ink, as the
  // limits of the walks come from both.
  explicit Joint(tagJUNG_CAND& cand)
      : cand_(cand),
        start_(data_.cSegStart[cand.cFirstStroke]),
        last_start_(data_.cSegStart[cand.cLastStroke]),
        last_(data_.cSegStart[cand.cLastStroke + 1] - 1) {}

  // The tick of ㅗ runs on from the consonant: its last points are enough.
  void CheckCJTypeOO() {
    const int first = cand_.ucVowelStart;
    const int run = GetRun(kUprightSeg);
    // Keeps the last three samples of the run. A vowel start at 10 with a run of 6 moves to 13,
    // and 10 to 12 then belong to neither letter.
    if (run >= 4) cand_.ucVowelStart = first + run - 3;
  }

  void CheckCJTypeEO() {
    const int first = cand_.ucVowelStart;
    const int before = first - 1;
    if (before < start_ || type(before) == kLevelSeg) return;
    const int run = GetRun(kLevelSeg);
    if (run > 3 && std::abs(dx(first)) < 2 * std::abs(dy(first))) cand_.ucVowelStart = first + run - 3;
    // Steeply up means at least twice as far up as aside: 3 aside and 6 up passes, 4 aside and 6
    // up doesn't.
    const auto is_steeply_up = [this](int k) { return dy(k) < 0 && 2 * std::abs(dx(k)) <= -dy(k); };
    if (type(before) != kNoSeg || !is_steeply_up(before)) return;
    // Goes back over the untyped samples of the rise to the upright one in which the consonant
    // ended. The consonant is cut off there only if that sample isn't to the right of the vowel's
    // start, which may just have moved.
    int q = first - 2;
    while (q > start_ && type(q) == kNoSeg) --q;
    if (q > start_ && is_steeply_up(q + 1) && type(q) == kUprightSeg && x(q) <= x(cand_.ucVowelStart)) {
      cand_.ucChoEnd = q + 1;
    }
  }

  void CheckCJTypeUU() {
    const int first = cand_.ucVowelStart;
    int k = first - 1;
    if (k < start_) return;
    if (dy(k) > 0 && -dx(k) <= dy(k) && type(k) != kLevelSeg) {
      int level = first - 2;
      while (level > start_ && type(level) != kLevelSeg) --level;
      // The level part is then at first - 5 or before, so first - 3 is still inside the stroke.
      if (k - level > 3) k = first - 3;
    }
    // Looks back for the last typed sample that doesn't run mainly to the left; the consonant ends
    // right after it. A level sample stops the search and leaves the choice to the lines below.
    for (; k >= start_ && type(k) != kLevelSeg; --k) {
      if (type(k) != kNoSeg && (dy(k) <= 0 || dy(k) >= -dx(k))) {
        cand_.ucChoEnd = k + 1;
        return;
      }
    }
    if (k < start_) return;
    const int end = type(k + 1) != kNoSeg ? k + 2 : k + 3 < first ? k + 3 : first - 1;
    // If the level sample is the one just before the vowel and the next is typed, k + 2 would be
    // first + 1; the minimum keeps the consonant from reaching into the vowel.
    cand_.ucChoEnd = std::min(end, first);
  }

  void CheckCJTypeII() {
    const int first = cand_.ucVowelStart;
    for (int k = first - 1; k > start_; --k) {
      if (type(k) == kUprightSeg) {
        // Leaves the upright part two more samples. With the vowel at 20, an upright sample at 15
        // ends the consonant at 18, while one at 18 or 19 changes nothing.
        if (k != first - 1 && k + 2 < first) cand_.ucChoEnd = k + 3;
        return;
      }
      if (type(k) != kNoSeg && (dy(k) >= 0 || -dy(k) < std::abs(dx(k)))) {
        cand_.ucChoEnd = k + 1;
        return;
      }
    }
  }

  void CheckJJTypeEU() { cand_.ucJongStart = WalkDown(1); }

  void CheckJJTypeAA() {
    const int end = cand_.ucVowelEnd;
    const int stop = WalkDown(3);
    if (stop != end) {
      if (stop != last_) {
        cand_.ucJongStart = stop;
      } else if (last_ - end > 2) {
        // The walk used up the stroke, so its last samples are kept for the final.
        cand_.ucJongStart = stop - 2;
      }
    }
    // What follows compares with the end of the whole syllable, so it holds only if the vowel's
    // last stroke is the last one drawn.
    if (cand_.cLastStroke != data_.cSegCount - 1) return;
    const int final = cand_.ucJongStart;
    const int count = data_.ucPointCount;
    if (final >= count - 1) return;
    int run_end = final;
    while (run_end < count - 1 && type(run_end) == kLevelSeg) ++run_end;
    if (run_end == count - 1) {
      // The rest is level to its end. One sample more is taken in front, but none from before the
      // vowel's end.
      cand_.ucJongStart = std::max(final - 1, end);
    } else if (y(count - 1) < y(final)) {
      const int level = FindLevel(final - 1);
      if (level > end) cand_.ucJongStart = level;
    }
  }

  void CheckJJTypeII() {
    const int end = cand_.ucVowelEnd;
    const int count = data_.ucPointCount;
    if (cand_.cLastStroke == data_.cSegCount - 1 && y(count - 1) < y(end)) {
      // Such a vowel end, at a y of 57 or less with the pen going up after it, stays as it is.
      if (5 * y(end) < 288 && end < last_ && dy(end) < 0) return;
      const int level = FindLevel(end - 1);
      if (level >= 0) cand_.ucVowelEnd = cand_.ucJongStart = level;
      return;
    }
    const auto is_flat = [this](int k) { return dy(k) > 0 && dy(k) < std::abs(dx(k)); };
    // Leaves at least the last two samples of the stroke to the final.
    const int limit = last_ - 2;
    if (end < limit && type(end) != kLevelSeg && is_flat(end)) {
      int k = end + 1;
      while (k < limit && type(k) != kLevelSeg && is_flat(k)) ++k;
      cand_.ucJongStart = k;
    } else {
      cand_.ucJongStart = end;
    }
    int k = end - 1;
    if (k <= last_start_) return;
    if (is_flat(k)) {
      do --k;
      while (k > last_start_ && is_flat(k));
    }
    // The flat samples before the vowel's end belong to the joining stroke, but are cut off only
    // if an upright stem lies before them.
    if (type(k) == kUprightSeg) cand_.ucVowelEnd = k + 1;
  }

 private:
  int x(int k) const { return data_.udPoints[k].x; }
  int y(int k) const { return data_.udPoints[k].y; }
  int dx(int k) const { return x(k + 1) - x(k); }  // to the next sample
  int dy(int k) const { return y(k + 1) - y(k); }
  int type(int k) const { return data_.ucSegType[k]; }

  // Samples of a type from the vowel's start on, within its stroke.
  int GetRun(SegType wanted) const {
    const int last = data_.cSegStart[cand_.cFirstStroke + 1] - 1;
    int k = cand_.ucVowelStart;
    while (k < last && type(k) == wanted) ++k;
    return k - cand_.ucVowelStart;
  }

  // From the vowel's end on as long as the pen goes down and not steeply: steep is `factor` times as far down as aside.
  int WalkDown(int factor) const {
    const int end = cand_.ucVowelEnd;
    if (end >= last_ || type(end) == kLevelSeg) return end;
    int k = end;
    for (; k < last_ && dy(k) > 0 && (k == end || type(k) != kLevelSeg); ++k) {
      // Distance of dx from 1. With factor 3 and dx 3 this is 2, so the walk stops as soon as dy
      // reaches 7.
      const int aside = dx(k) <= 1 ? 1 - dx(k) : dx(k) - 1;
      if (factor * aside <= dy(k) - 1) break;
    }
    return k;
  }

  // From `from` back through the last stroke: the sample as high as the end of the syllable, -1 for none.
  int FindLevel(int from) const {
    const int count = data_.ucPointCount;
    const int end = cand_.ucVowelEnd;
    int target = y(count - 1);
    if (y(count - 2) < y(end) && y(count - 2) < target) target = y(count - 2);
    int nearest = 127;
    int found = -1;
    for (int k = from; k > last_start_; --k) {
      const int distance = std::abs(y(k) - target);
      // The first sample above the target ends the search. It is taken if it is at most 3 worse
      // than the nearest so far: for a target of 100 and a nearest of 104, 94 is taken, but 92
      // leaves the one at 104.
      if (y(k) < target) return distance <= nearest + 3 ? k : found;
      if (distance < nearest) {
        nearest = distance;
        found = k;
      }
    }
    return found;
  }

  // Stays the first member: the constructor reads the positions below through it, and members are
  // set in the order of their declaration.
  const tagPREP_CDATA& data_ = hangul._udSampling;
  tagJUNG_CAND& cand_;
  const int start_;       // of the stroke in which the vowel begins
  const int last_start_;  // of that in which it ends
  const int last_;
};

}  // namespace

// The flag for a split vowel is removed first, as the rules are chosen by the plain code.
void LIGAT_RemoveLigarture(tagJUNG_CAND& cand) {
  const uint16_t vowel = cand.udJung.unCode & ~kSplitVowel;
  Joint joint(cand);
  if (cand.ucVowelStart == cand.ucChoEnd) {
    if (vowel >= kUU && vowel <= kEUI) {
      joint.CheckCJTypeUU();
    } else if (vowel >= kOO && vowel <= kYO) {
      joint.CheckCJTypeOO();
    } else if (vowel >= kEO && vowel <= kYEOI) {
      joint.CheckCJTypeEO();
    } else {
      joint.CheckCJTypeII();
    }
  }
  if (cand.ucVowelEnd == cand.ucJongStart) {
    switch (vowel) {
      case kAA:
      case kYA:
      case kOA:
        return joint.CheckJJTypeAA();
      case kOO:
      case kYO:
      case kEU:
        return joint.CheckJJTypeEU();
      default:
        return joint.CheckJJTypeII();
    }
  }
}

}  // namespace umber
