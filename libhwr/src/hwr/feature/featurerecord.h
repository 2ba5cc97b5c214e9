#pragma once

#include <memory>

#include "hwr/feature/feature.h"

namespace kavrin::hwr {

// What features leave in the feature map. Producer P names its record P::DataType; a reader takes map.Find<P>(), or for
// an array FindArray<P>(map, size). A reader that finds no usable record answers kInvalidArgument and stores nothing.
//
// A feature that runs out of memory stores nothing either, so a stored array is always whole.

// Some named values, as the members of Fields.
template <int kProducer, typename Fields>
class FeatureRecord : public Prototype<int>, public Fields {
 public:
  explicit FeatureRecord(const Fields& fields = {}) : Prototype(kProducer), Fields(fields) {}
  FeatureRecord* Clone() const override { return new FeatureRecord(*this); }
};

// A value for each stroke, or for each writing point in the numbering of WritingPoints.
template <int kProducer, typename T>
class FeatureArray : public Prototype<int>, public MutableArray<T> {
 public:
  FeatureArray() : Prototype(kProducer) {}
  FeatureArray* Clone() const override {
    auto copy = std::make_unique<FeatureArray>();
    return copy != nullptr && copy->Assign(*this) ? copy.release() : nullptr;
  }
};

// A new array for P with `size` value-initialised entries; null without memory.
template <typename P>
std::unique_ptr<typename P::DataType> MakeArray(uint32_t size) {
  auto array = std::make_unique<typename P::DataType>();
  if (array != nullptr && !(array->Reserve(size) && array->Resize(size))) array.reset();
  return array;
}

// The array that P stored, or null when there is none or it has fewer than `size` entries.
template <typename P>
const typename P::DataType* FindArray(const FeatureMap& map, uint32_t size) {
  const auto* array = map.Find<P>();
  return array != nullptr && array->size() >= size ? array : nullptr;
}

}  // namespace kavrin::hwr
