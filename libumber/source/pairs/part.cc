/*
 * Copies the chosen strokes one after another into an ink of their own, counting stroke ends anew
 * from zero, then derives data and, if that succeeds, features from the copy.
 */
#include "pairs/part.h"

namespace umber {

Part::Part(const Character& whole, std::span<const int> strokes) : character_(whole.rc, ink_, fet_, data_) {
  ink_.nStrokes = ink_.nPoints = 0;
  ink_.unStrokeEnd[0] = 0;
  for (const int k : strokes) {
    const int start = whole.ink.unStrokeEnd[k];
    const int points = whole.ink.unStrokeEnd[k + 1] - start;
    std::copy_n(whole.ink.udPoints + start, points, ink_.udPoints + ink_.nPoints);
    ink_.nPoints += points;
    ink_.unStrokeEnd[++ink_.nStrokes] = static_cast<uint16_t>(ink_.nPoints);
  }
  valid_ = Ink2engData(whole.rc, ink_, data_);
  if (valid_) GetFeature(data_, fet_);
}

}  // namespace umber
