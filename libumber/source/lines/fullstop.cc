/*
 * Tells a full stop from the dot of an i by the stroke's size and its height beside the character
 * in front.
 */
#include "lines/fullstop.h"

#include <cstdlib>

#include "lines/helpers.h"

namespace umber {

bool IsDot(const tagKAVRC& rc, const tagKAVRECT& stroke, const PreviousCharacter* before) {
  constexpr int kSize = 7;
  const int height = stroke.Height();
  if (height + 1 >= kSize || stroke.Width() + 1 >= kSize) return false;
  if (before == nullptr || (rc.nRecogMode & kSymbolMode) != 0) return true;
  const tagKAVRECT& box = before->box;
  constexpr int kTolerance = 6;
  const bool is_alike = std::abs(box.Height() - height) <= kTolerance && std::abs(box.nTop - stroke.nTop) <= kTolerance;
  // A stroke wholly above the character counts only behind another stop of like size and height.
  return (before->code == '.' && is_alike) || stroke.nBottom > box.nTop;
}

}  // namespace umber
