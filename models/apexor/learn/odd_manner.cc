/*
 * Draws one other way to write the strokes: each further degree of oddity halves the odds, and
 * variants without oddity are ruled out.
 */
#include "apexor/learn/odd_manner.h"

#include <cmath>

namespace models {

bool WriteOddly(const std::vector<InkStroke>& strokes, bool any_order, Chance* chance, std::vector<InkStroke>* out) {
  constexpr int kOddest = 4;
  const std::vector<StrokeVariant> variants = any_order ? MakeLifts(strokes) : MakeVariants(strokes);
  const auto weight = [](const StrokeVariant& variant) {
    return variant.oddity == 0 || variant.oddity > kOddest ? 0 : std::exp2(-variant.oddity);
  };
  double all = 0;
  for (const StrokeVariant& variant : variants) all += weight(variant);
  double left = chance->Share() * all;
  for (const StrokeVariant& variant : variants) {
    left -= weight(variant);
    // With weights 0.5 and 0.25 and a share of 0.8, left goes from 0.6 to 0.1 to -0.15, so the
    // second is taken.
    if (weight(variant) == 0 || left > 0) continue;
    *out = variant.strokes;
    return true;
  }
  return false;
}

}  // namespace models
