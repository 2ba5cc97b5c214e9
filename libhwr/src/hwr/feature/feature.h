#pragma once

#include "hwr/trace.h"
#include "porting/utility/processormanager.h"
#include "porting/utility/prototype.h"

namespace kavrin::hwr {

// The results of the features and segmentation steps of one recognition, by the producer's kId. A producer P declares
// its record as P::DataType; map.Find<P>() gives it, or null.
using FeatureMap = PrototypeMap<int>;

// Measures the strokes of a trace and stores the result under its kId for later stages.
class Feature : public ProcessorPrototype {
 public:
  virtual Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) = 0;
  virtual Result ConvertTuple(const FeatureMap&, MutableArray<int>*) { return 7; }
};

using FeatureExtractor = ProcessorManagerMap<Feature>;

}  // namespace kavrin::hwr
