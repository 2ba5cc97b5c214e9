/*
 * Joins the strokes to letter blocks, drops the small ones, moves the broad ones to the front and
 * takes the median of their tops and of their bottoms. So a single letter that rises or hangs out
 * of the line doesn't move the zone.
 */
#include "hwr/feature/hebrewbaseline.h"

#include <algorithm>

#include "hwr/feature/corpusline.h"

namespace kavrin::hwr {

namespace {

bool IsBroad(const CorpusLine::Block& block) { return 2 * block.rect.Width() >= block.height(); }

}  // namespace

Result HebrewBaseLine::Run(const Trace&, const Segment& strokes, FeatureMap& map) {
  MutableArray<CorpusLine::Block> letters;
  if (!CorpusLine::BlockConstruct(strokes, letters)) return KAVRIN_FAIL(kOutOfMemory);
  // Dots and dashes say nothing of the lines.
  int64_t highest = 0;
  for (const auto& letter : letters) highest = std::max(highest, letter.height());
  const auto end =
      std::remove_if(letters.begin(), letters.end(), [=](const auto& letter) { return 4 * letter.height() < highest; });
  auto last = std::stable_partition(letters.begin(), end, IsBroad);
  // Without a broad letter all that are left count, so only ink without letters gets the default
  // zone.
  if (last == letters.begin()) last = end;
  BaseLine::Zone zone;
  if (const auto count = last - letters.begin(); count > 0) {
    // Of two letters, the one that doesn't leave the zone tells.
    auto* const top = letters.begin() + count / 2;
    // Tops 10 and 20 give 20, bottoms 50 and 60 give 50.
    std::nth_element(letters.begin(), top, last, [](const auto& a, const auto& b) { return a.top < b.top; });
    zone.top = top->top;
    auto* const bottom = letters.begin() + (count - 1) / 2;
    std::nth_element(letters.begin(), bottom, last, [](const auto& a, const auto& b) { return a.bottom < b.bottom; });
    zone.bottom = bottom->bottom;
  }
  return map.Store(new DataType(zone));
}

}  // namespace kavrin::hwr
