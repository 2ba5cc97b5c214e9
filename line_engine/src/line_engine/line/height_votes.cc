/*
 * Compares a box with boxes whose kind is known and counts the relations that hold, out of those
 * that a given letter case would lead to. Heights and offsets become 1/256 of a reference box's
 * height, so the tests don't depend on the size of the writing. CountHeightVotes picks the tests
 * by case, and the helpers hold the tolerances. Nothing is kept between calls.
 */
#include "line_engine/line/height_votes.h"

#include <cstdlib>

namespace line_engine {

namespace {

// In 1/256.
int Ratio(int value, const LetterHeight& to) { return to.height > 0 ? value * 256 / to.height : 0; }
// About 0.38 to 0.62. A box 20 high against one of 40 gives 20 * 256 / 40 = 128, which is half.
bool IsHalf(int ratio) { return ratio >= 97 && ratio <= 159; }
bool IsSameHeight(const LetterHeight& a, const LetterHeight& b) {
  const int ratio = Ratio(a.height, b);
  return ratio >= 193 && ratio <= 319;
}

bool SharesCenter(const LetterHeight& known, const LetterHeight& c, int tolerance) {
  // The tolerance is a share of the known height. At 32, an eighth, the centers of boxes 40 high
  // may be 4 apart (25) but not 5 (32).
  const int off = std::abs((c.top + c.bottom) / 2 - (known.top + known.bottom) / 2);
  return IsSameHeight(c, known) && Ratio(off, known) < tolerance;
}
bool IsHalfAndOff(int height_ratio, int offset_ratio) { return IsHalf(height_ratio) && IsHalf(offset_ratio); }
// Equally high, but half of its height lower.
bool IsLower(const LetterHeight& known, const LetterHeight& c, int overlap) {
  return IsSameHeight(c, known) && c.bottom > known.bottom && c.top > known.top && IsHalf(Ratio(overlap, known));
}

}  // namespace

int CountHeightVotes(const LetterHeight (&known)[5], const LetterHeight& c, LetterCase kind) {
  const LetterHeight &r0 = known[0], &r1 = known[1], &r2 = known[2], &r4 = known[4];
  bool v0 = false, v1 = false, v2 = false, v4 = false;
  switch (kind) {
    case LetterCase::kAscending:
      v4 = SharesCenter(r4, c, 32);
      v2 = IsHalfAndOff(Ratio(c.height, r2), Ratio(r2.bottom - c.bottom, r2));
      v1 = IsHalfAndOff(Ratio(c.height, r1), Ratio(c.top - r1.top, r1));
      v0 = IsHalfAndOff(Ratio(c.height, r0), Ratio(c.top - r0.top, r0));
      break;
    case LetterCase::kDescending:
      // Here the box in question is the taller one, so the known box is measured against it.
      v4 = IsHalfAndOff(Ratio(r4.height, c), Ratio(c.bottom - r4.bottom, c));
      v2 = SharesCenter(r2, c, 64);
      v1 = IsLower(r1, c, r1.bottom - c.top);
      v0 = IsLower(r0, c, r0.bottom - c.top);
      break;
    case LetterCase::kMiddle:
      v4 = IsHalfAndOff(Ratio(c.height, r4), Ratio(r4.top - c.top, c));
      v2 = IsLower(r2, c, c.bottom - r2.top);
      v1 = SharesCenter(r1, c, 32);
      v0 = SharesCenter(r0, c, 32);
      break;
  }
  return (r0.height > 0 && v0) + (r1.height > 0 && v1) + (r2.height > 0 && v2) + (r4.height > 0 && v4);
}

}  // namespace line_engine
