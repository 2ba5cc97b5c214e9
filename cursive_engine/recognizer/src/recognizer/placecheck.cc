/*
 * Charges a letter for standing at the wrong height on the line, and for a size or body that
 * doesn't fit the letters before it. The constructor works out the line once; Cost then measures
 * the newest letter of a partial answer with Place and compares it with the line and with up to
 * two earlier letters. All heights have the slope of the writing taken out first, so that letters
 * far apart can be compared. Four parts of at most 8 each make up a cost, so it lies between 0 and
 * 32.
 */
#include "recognizer/placecheck.h"

#include <algorithm>

#include "lowlevel/base.h"
#include "lowlevel/lowlevel.h"
#include "recognizer/boxes.h"

namespace recognizer {

namespace {

constexpr int kMaxCost = 8;
constexpr int kReliable = 70;

// The slope is the change of height over 128 units of width: with a slope of 16, a point 64 to the
// right of the left edge is shifted by 8.
int Slope(int x, int left, int slope) { return (x - left) * slope / 128; }

}  // namespace

PlaceCheck::PlaceCheck(const lowlevel::xrdata_type& xrdata, const lowlevel::rc_type& rc, const SearchSettings& settings,
                       std::span<const int> columns)
    : xrdata_(xrdata), rc_(rc), settings_(settings), columns_(columns), slope_(GetBaseBord(rc)) {
  // Both stay zero when neither source is reliable enough. line_ then stays zero too, which
  // switches off the line part of Cost and with it the division by double_height_.
  int height = 0, baseline = 0;
  if (rc.line_height > 0 && rc.base_conf >= kReliable) {
    height = rc.line_height;
    baseline = rc.baseline;
  } else if (rc.exp_line_height > 0 && rc.exp_base_conf >= kReliable) {
    height = rc.exp_line_height;
    baseline = rc.exp_baseline;
  }
  // Stands in for a neighbour of the first letter, so it asks for full confidence. With a base
  // line at 100 and a height of 32 it reaches from 68 to 100, with its body from 82 to 86.
  if (rc.exp_line_height > 0 && rc.exp_upper_conf == 100 && rc.exp_base_conf == 100) {
    const int top = rc.exp_baseline - rc.exp_line_height, bottom = rc.exp_baseline;
    model_ = {top, bottom, top + 7 * (bottom - top) / 16, top + 9 * (bottom - top) / 16, 5, 7, 0, 0, true};
  }
  double_height_ = 2 * height;
  if (height > 0 && baseline != 0) {
    // The base line is taken as it is at the middle of the ink, then levelled like the letters in
    // Place.
    const int middle = (rc.trace_box.left + rc.trace_box.right) / 2;
    line_ = 10 * (baseline - Slope(middle, rc.trace_box.left, slope_));
  }
}

// Fails when the letter has no box or no prototypes; the caller then leaves it out of the
// comparison. settings_.prototypes must be set.
bool PlaceCheck::Place(const Partial& partial, int letter, int from, int to, Placed* out) const {
  const auto symbol = static_cast<uint8_t>(partial.text[letter]);
  lowlevel::_RECT box;
  if (!GetSymBox(symbol, columns_[from] + 1, columns_[to] + 1, xrdata_, &box, settings_.language)) return false;
  const int shift = Slope((box.left + box.right) / 2, rc_.trace_box.left, slope_);
  out->top = box.top - shift;
  out->bottom = box.bottom - shift;
  const Letter* known = settings_.prototypes->Find(lowlevel::OSToRec(symbol, settings_.language));
  if (known == nullptr) return false;
  const Variant& variant = known->variants[partial.variants[letter]];
  // The halves of the byte are the first and last sixteenth of the body. A band of 0x4B in a box
  // 32 high runs from 8 to 24 below its top.
  out->band_top = out->top + (variant.band >> 4) * out->height() / 16;
  out->band_bottom = out->top + ((variant.band & 15) + 1) * out->height() / 16;
  out->smallest = variant.size >> 4;
  out->largest = variant.size & 15;
  out->highest = known->position >> 4;
  out->lowest = known->position & 15;
  out->known = true;
  return true;
}

// Compares the ratio of two heights, in percent, with the range that the expected sizes allow. If
// both letters have sizes 5 to 7, that is 71 to 140; heights of 20 and 40 give 50, which costs 71
// * 8 / 50 - 8 = 3. A ratio half the least or twice the most costs about the full 8. A size of
// zero means unknown, and returning early also keeps it out of the divisions.
int PlaceCheck::SizeCost(const Placed& previous, const Placed& current, bool halves) {
  if (!previous.smallest || !previous.largest || !current.smallest || !current.largest) return 0;
  constexpr int kLeast = 2, kMost = 14;  // beyond these a size says nothing
  const int ratio = std::max(1, previous.height() * 100 / std::max(1, current.height()));
  const int least = previous.smallest * 100 / current.largest, most = previous.largest * 100 / current.smallest;
  int cost = 0;
  if (ratio < least) {
    if (previous.smallest >= kLeast && current.largest <= kMost) cost = least * 8 / ratio - 8;
    if (halves && previous.smallest * 3 < current.largest) cost /= 2;
  } else if (most < ratio) {
    if (previous.largest <= kMost && current.smallest >= kLeast) cost = ratio * 8 / std::max(1, most) - 8;
    if (halves && current.smallest * 3 < previous.largest) cost /= 2;
  }
  return std::clamp(cost, 0, kMaxCost);
}

int PlaceCheck::Cost(const Partial& partial, int location) const {
  const int letter = partial.length - 1;
  if (letter < 0 || partial.spans[letter] == 0) return 0;
  Placed current;
  if (!Place(partial, letter, partial.source, location, &current)) return 0;
  int cost = 0;
  if (line_ != 0) {
    // Fifths of a line height, with 10 on the base line and smaller numbers above it. With a
    // height of 40 and a level base line at 200, a letter from 160 to 200 gets (1800 - 2000) / 80
    // + 10 = 8.
    const int position = (5 * (current.top + current.bottom) - line_) / double_height_ + 10;
    int distance = 0;
    // Highest 0 and lowest 15 are the ends of the scale and stand for no limit.
    if (current.highest != 0) distance = std::max(distance, current.highest - position);
    if (current.lowest != 15) distance = std::max(distance, position - current.lowest);
    cost += std::min(kMaxCost, 2 * distance);
  }

  // The two letters before it.
  int end = partial.source;
  Placed before[2];
  int found = 0;
  for (int i = letter - 1; i >= 0 && found < 2; --i) {
    // Letters without ink have no box; they take up no locations either, so end stays put.
    if (partial.spans[i] == 0) continue;
    const int begin = end - partial.spans[i];
    if (begin < 0 || !Place(partial, i, begin, end, &before[found])) break;
    ++found;
    end = begin;
  }
  if (found == 0 && letter == 0 && model_.known) before[found++] = model_;
  if (found == 0) return cost;
  const Placed& previous = before[0];
  const int high = std::max(current.height(), previous.height()), low = std::min(current.height(), previous.height());
  // Leans towards the taller letter: heights of 40 and 20 give 33, and a gap of 7 between the
  // bodies then costs 140 / 33 = 4. The floor of 20 keeps tiny marks from making every gap
  // expensive.
  const int scale = std::max(20, (2 * high + 1 + low) / 3);
  int gap = 0;
  // A body that reaches the edge of its box gives no limit on that side, so no gap is counted
  // there.
  if (current.band_bottom < previous.band_top && current.band_bottom != current.bottom &&
      previous.band_top != previous.top) {
    gap = previous.band_top - current.band_bottom;
  } else if (previous.band_bottom < current.band_top && previous.band_bottom != previous.bottom &&
             current.band_top != current.top) {
    gap = current.band_top - previous.band_bottom;
  }
  cost += std::min(kMaxCost, gap * 20 / scale);
  cost += SizeCost(previous, current, true);
  if (found == 2) {
    const int other = SizeCost(before[1], current, false);
    // Punctuation says little about size, so the letter before it counts in full; otherwise it is
    // a second opinion at half weight.
    cost += lowlevel::IsPunct(partial.text[letter - 1]) ? other : other / 2;
  }
  return cost;
}

}  // namespace recognizer
