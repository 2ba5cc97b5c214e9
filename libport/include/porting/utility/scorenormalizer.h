#pragma once

#include <cstdint>
#include <type_traits>

#include "porting/memory.h"

namespace kavrin {

// Brings an engine's own scores to the framework's scale: 0 is the best, 5000 the worst, 0x7fffffff no score.
template <typename T>
class AbstractScoreNormalizer : public BuiltinBase {
 public:
  virtual T Convert(T score) const = 0;
};

// A straight line between two bounds and a fixed value beyond each. An engine that rates from 0 to 5000, higher is
// better, has
//
//   LinearScoreNormalizer<int>(-5000, 5000, 0, 0, 0x7fffffff, 5000, false)
template <typename T>
class LinearScoreNormalizer : public AbstractScoreNormalizer<T> {
 public:
  // slope: output units per 5000 input units. base: the output at the first bound, where the line starts.
  // ascending: the first bound is the lower one.
  constexpr LinearScoreNormalizer(T slope, T first_bound, T second_bound, T base, T beyond_first, T beyond_second,
                                  bool ascending)
      : slope_(slope),
        first_bound_(first_bound),
        second_bound_(second_bound),
        base_(base),
        beyond_first_(beyond_first),
        beyond_second_(beyond_second),
        ascending_(ascending) {}

  T Convert(T score) const override {
    if (ascending_ ? score < first_bound_ : score > first_bound_) return beyond_first_;
    if (ascending_ ? score > second_bound_ : score < second_bound_) return beyond_second_;
    using Wide = std::conditional_t<std::is_integral_v<T>, int64_t, T>;
    return static_cast<T>(base_ + (Wide{score} - first_bound_) * slope_ / 5000);
  }

 private:
  T slope_;
  T first_bound_;
  T second_bound_;
  T base_;
  T beyond_first_;
  T beyond_second_;
  bool ascending_;
};

}  // namespace kavrin
