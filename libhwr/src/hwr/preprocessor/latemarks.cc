#include "hwr/preprocessor/latemarks.h"

#include <algorithm>
#include <cstdlib>
#include <span>

#include "hwr/preprocessor/sortstrokes.h"
#include "hwr/preprocessor/standardink.h"

namespace kavrin::hwr {

namespace {

struct Stroke {
  ConstRange range;  // with its mark
  Rect box;

  int64_t middle() const { return (int64_t{box.left} + box.right) / 2; }
};

// Where the last stroke belongs: its own place, or right behind an earlier one.
size_t FindPlace(std::span<const Stroke> strokes) {
  // The pen must have gone on so far; else the letter isn't finished, as an H before its bar.
  constexpr int64_t kGoneOn = StandardInk::kCharSize / 2;
  const size_t last = strokes.size() - 1;
  const Stroke& late = strokes[last];
  size_t place = last;
  int64_t nearest = INT64_MAX;
  int64_t right = INT32_MIN;
  for (size_t i = last; i-- > 0;) {
    const Stroke& other = strokes[i];
    const int64_t distance = std::abs(other.middle() - late.middle());
    if (distance < nearest) {
      nearest = distance;
      place = right - late.middle() > kGoneOn ? i + 1 : last;
    }
    right = std::max(right, other.middle());
  }
  return place;
}

}  // namespace

Result LateMarks::Run(Trace& trace) {
  return SortStrokes<Stroke>(trace, [](MutableArray<Stroke>& strokes) {
    bool in_order = true;
    for (uint32_t i = 0; i < strokes.size(); ++i) {
      const size_t place = FindPlace({strokes.begin(), i + size_t{1}});
      in_order &= place == i;
      std::rotate(strokes.begin() + place, strokes.begin() + i, strokes.begin() + i + 1);
    }
    return in_order;
  });
}

}  // namespace kavrin::hwr
