#pragma once

#include "hwr/feature/baseapartlength.h"
#include "hwr/feature/baseline.h"
#include "hwr/feature/closedshape.h"
#include "hwr/feature/corpusline.h"
#include "hwr/feature/localminmaxima.h"
#include "hwr/feature/mainsub.h"
#include "hwr/feature/normalizevalue.h"
#include "hwr/feature/overlap.h"
#include "hwr/feature/overlapvalue.h"
#include "hwr/feature/segmentbound.h"
#include "hwr/feature/slope.h"
#include "hwr/feature/slopestroke.h"
#include "hwr/feature/spacewidththreadhold.h"
#include "hwr/feature/tracelength.h"

namespace kavrin::hwr {

template <typename... Features>
Result RunFeatures(Trace& trace, FeatureMap& map) {
  const Segment strokes(trace, Trace::kAnyMark);
  if (!strokes.complete()) return kOutOfMemory;
  Result first_failure = kSuccess;
  const auto run = [&](Feature&& feature) {
    const Result result = feature.Run(trace, strokes, map);
    if (first_failure == kSuccess) first_failure = result;
  };
  (run(Features()), ...);
  return first_failure;
}

// For tests and benchmarks: all features of a word chain in their order. Unlike the engine it goes on after a failure;
// answers the first one.
inline Result RunChain(Trace& trace, FeatureMap& map) {
  return RunFeatures<SegmentBound, BaseLine, BaseApartLength, Slope, LocalMinMaxima, NormalizeValue, OverLap,
                     TraceLength, ClosedShape, OverLapValue, MainSub, CorpusLine, SlopeStroke, SpaceWidthThreadhold>(
      trace, map);
}

}  // namespace kavrin::hwr
