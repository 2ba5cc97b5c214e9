// Tells gaps between words from those within them: a small net that sees a gap and what else is white in its line.
#pragma once

#include <array>

namespace recognizer {

// Widths are in units of the distance from letter to letter.
enum GapFeature {
  kGapWidth,           // thin ink counts in part
  kGapWhite,           // of it without any ink
  kGapWhole,           // between the bodies of the strokes
  kWhiteAmongLetters,  // share
  kLetterWidth,
  kLetterCount,     // in hundreds
  kLetterDistance,  // in heights of a small letter
  kMedianGap,       // of the line, by their white
  kWideGap,         // wider than four fifths of them
  kMeanOfOthers,
  kWidestOther,
  kGapsToALetter,
  kWayToWiderLeft,  // how far it is to the next gap that is no narrower, or to the line's end, in tens of letters
  kWayToWiderRight,
  kWhiteToHeight,  // in heights of a small letter, up to 3
  kInkLeft,        // to the gaps beside it, in tens of letters
  kInkRight,
  kGapFeatures
};
using GapFeatures = std::array<float, kGapFeatures>;

// -100 to 100; the higher, the surer it is that a word ends there.
int RateGap(const GapFeatures& gap);

}  // namespace recognizer
