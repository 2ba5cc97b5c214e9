#include "hwr/feature/normalizevalue.h"

#include "hwr/common/analyzer.h"

namespace kavrin::hwr {

Result NormalizeValue::Run(const Trace& trace, const Segment& strokes, FeatureMap& map) {
  Size size;
  if (Analyzer::GetNormalizeRate(trace, strokes, size.rate) != kSuccess) return KAVRIN_FAIL(kFailed);
  (void)map.Store(new DataType(size));
  return kSuccess;
}

}  // namespace kavrin::hwr
