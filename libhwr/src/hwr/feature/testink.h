#pragma once

#include <random>

#include "hwr/trace.h"

namespace kavrin::hwr {

// For tests that compare a fast search with an obvious one: calls test with inks of few and many points, on a grid so
// small that points and lines often meet.
template <typename Test>
void ForRandomInk(Test test) {
  std::mt19937 random(1);
  const auto pick = [&](int32_t low, int32_t high) {
    return low + static_cast<int32_t>(random() % static_cast<uint32_t>(high - low + 1));
  };
  for (int32_t i = 0; i < 300; ++i) {
    const int32_t size = pick(2, 30);
    const int32_t points = pick(1, 10) * pick(1, 10);
    Trace trace;
    for (int32_t stroke = pick(1, 5); stroke > 0; --stroke) {
      for (int32_t k = pick(1, points); k > 0; --k) trace.PushBack({pick(-size, size), pick(-size, size), 0});
      trace.PushBack(Trace::Mark(Trace::kEndStroke));
    }
    test(trace);
  }
}

}  // namespace kavrin::hwr
