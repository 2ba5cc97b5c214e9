/*
 * Stores the rate that Analyzer measures over the strokes, or passes its error on and stores
 * nothing.
 */
#include "hwr/feature/normalizevalue.h"

#include "hwr/common/analyzer.h"

namespace kavrin::hwr {

Result NormalizeValue::Run(const Trace& trace, const Segment& strokes, FeatureMap& map) {
  Size size;
  const Result result = Analyzer::GetNormalizeRate(trace, strokes, size.rate);
  if (result != kSuccess) return KAVRIN_FAIL(result);
  return map.Store(new DataType(size));
}

}  // namespace kavrin::hwr
