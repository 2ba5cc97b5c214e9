#pragma once

#include <algorithm>

#include "hwr/trace.h"
#include "porting/utility/processormanager.h"
#include "porting/utility/prototype.h"

namespace kavrin::hwr {

class FeatureMap;

// Measures the strokes of a trace and stores the result under its kId for later stages.
class Feature : public ProcessorPrototype {
 public:
  virtual Result Run(const Trace& trace, const Segment& strokes, FeatureMap& map) = 0;
  virtual Result ConvertTuple(const FeatureMap&, MutableArray<int>*) { return Result{7}; }
};

using FeatureExtractor = ProcessorManagerMap<Feature>;

// The results of the features and segmentation steps of one recognition, by the producer's kId. A producer P declares
// its record as P::DataType; map.Find<P>() gives it, or null.
//
// A feature runs when its result is first asked for, since a single character rarely needs more than a few of them.
class FeatureMap : public PrototypeMap<int> {
 public:
  // Holds what is stored in it.
  FeatureMap() = default;
  // Has the registered features as well. All three must outlive the map.
  FeatureMap(const FeatureExtractor& features, const Trace& trace, const Segment& strokes)
      : features_(&features), trace_(&trace), strokes_(&strokes) {}

  Result Store(Prototype<int>* record) {
    const Result result = PrototypeMap::Store(record);
    exhausted_ = exhausted_ || result != kSuccess;
    return result;
  }
  // Whether a record is missing for want of memory. Readers do without it, so what they say isn't to be relied on.
  bool exhausted() const { return exhausted_; }

  template <typename P>
  const typename P::DataType* Find() const {
    if (features_ != nullptr && PrototypeMap::Find(P::kId) == nullptr) const_cast<FeatureMap*>(this)->Measure(P::kId);
    return PrototypeMap::Find<P>();
  }
  template <typename P>
  typename P::DataType* Find() {
    return const_cast<typename P::DataType*>(std::as_const(*this).template Find<P>());
  }

 private:
  void Measure(int id) {
    Feature* feature = features_->Find(id);
    // One that failed isn't asked again.
    if (feature == nullptr || std::find(asked_.begin(), asked_.end(), id) != asked_.end()) return;
    (void)asked_.PushBack(id);
    const Result result = feature->Run(*trace_, *strokes_, *this);
    if (result != kSuccess) (void)KAVRIN_FAIL(kFailed);
    exhausted_ = exhausted_ || result == kOutOfMemory;
  }

  const FeatureExtractor* features_ = nullptr;
  const Trace* trace_ = nullptr;
  const Segment* strokes_ = nullptr;
  MutableArray<int> asked_;
  bool exhausted_ = false;
};

}  // namespace kavrin::hwr
