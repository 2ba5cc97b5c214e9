#include "hwr/feature/mainsub.h"

#include <algorithm>

#include "hwr/common/analyzer.h"
#include "hwr/feature/baseapartlength.h"
#include "hwr/feature/baseline.h"
#include "hwr/feature/closedshape.h"
#include "hwr/feature/localminmaxima.h"
#include "hwr/feature/overlap.h"
#include "hwr/feature/segmentbound.h"
#include "hwr/feature/writingpoints.h"

namespace kavrin::hwr {
namespace {

bool IsWithin(int32_t value, int32_t low, int32_t high) { return low <= value && value <= high; }

// What is known of one stroke. The per-point values run along with its points.
struct Stroke {
  std::span<const Point> points;
  const int32_t* turns;
  const int32_t* shapes;
  const OverLap::Item* items;

  int64_t CountTurns(int32_t turn) const { return std::count(turns, turns + points.size(), turn); }
  template <typename Test>
  bool HasItem(Test test) const {
    return std::any_of(items, items + points.size(), test);
  }
};

// kMain for a stroke that covers more than half of the core zone's height, kSub for one outside of it; else `word`.
int32_t ClassifyByBaseLine(const Rect& box, const BaseLine::Zone& zone, int32_t word) {
  const int64_t height = zone.Height();
  const int64_t overlap = int64_t{std::min(box.bottom, zone.bottom)} - std::max(box.top, zone.top);
  if (overlap < 0) return MainSub::kSub;
  if (overlap > 0) return height / overlap <= 1 ? MainSub::kMain : word;
  return zone.top <= box.top && box.bottom <= zone.bottom ? MainSub::kMain : word;
}

// Of what the zone leaves open, only strokes that go up and down a lot are the body of a letter.
int32_t ClassifyByLocalMinMax(const Stroke& stroke) {
  constexpr int64_t kMaxSubTurns = 3;
  const int64_t turns = stroke.CountTurns(LocalMinMaxima::kHighest) + stroke.CountTurns(LocalMinMaxima::kLowest);
  return stroke.points.size() >= MainSub::kLimitPointSize && turns > kMaxSubTurns ? MainSub::kMain : MainSub::kSub;
}

// Where other strokes pass a sub stroke. One between others is a main stroke after all.
int32_t ClassifyBySubOverlap(const Stroke& stroke) {
  const bool above = stroke.HasItem([](const OverLap::Item& item) { return item.other_above; });
  const bool below = stroke.HasItem([](const OverLap::Item& item) { return item.other_below; });
  if (above && below) return MainSub::kMain;
  return MainSub::kSub | (above ? MainSub::kAbove : 0) | (below ? MainSub::kBelow : 0);
}

int32_t ClassifyByMainOverlap(int32_t apart) {
  if (apart == 0) return 0;
  return apart < 0 ? MainSub::kAbove : MainSub::kBelow;
}

int32_t ClassifyByDirection(const Point& from, const Point& to) {
  const int32_t slope = Analyzer::GetSlope(from, to) % 180;
  if (IsWithin(slope, 80, 100)) return MainSub::kHorizontal;
  if (IsWithin(slope, 11, 79)) return MainSub::kRising;
  return IsWithin(slope, 101, 169) ? MainSub::kFalling : 0;
}

int32_t ClassifyByType(const Stroke& stroke) {
  const int64_t tops = stroke.CountTurns(LocalMinMaxima::kHighest);
  const int64_t bottoms = stroke.CountTurns(LocalMinMaxima::kLowest);
  if (tops == 1 && bottoms == 0) return MainSub::kOneTop;
  if (tops == 0 && bottoms == 1) return MainSub::kOneBottom;
  if (tops == 1 && bottoms == 1) return MainSub::kTopAndBottom;
  const auto is_closed = [](int32_t shape) { return shape != ClosedShape::kOpen; };
  if (std::any_of(stroke.shapes, stroke.shapes + stroke.points.size(), is_closed) &&
      stroke.HasItem([](const OverLap::Item& item) { return item.self_above || item.self_below; })) {
    return MainSub::kClosed;
  }
  return ClassifyByDirection(stroke.points.front(), stroke.points.back());
}

}  // namespace

Result MainSub::Run(const Trace& trace, const Segment& strokes, FeatureMap& map) {
  const WritingPoints points(trace, strokes);
  auto words = MakeArray<MainSub>(strokes.size());
  if (!points.complete() || words == nullptr) return kSuccess;
  const auto* boxes = FindArray<SegmentBound>(map, strokes.size());
  const auto* apart = FindArray<BaseApartLength>(map, strokes.size());
  const auto* turns = FindArray<LocalMinMaxima>(map, points.size());
  const auto* items = FindArray<OverLap>(map, points.size());
  const auto* shapes = FindArray<ClosedShape>(map, points.size());
  const auto* zone = map.Find<BaseLine>();
  if (boxes == nullptr || apart == nullptr || turns == nullptr || items == nullptr || shapes == nullptr ||
      zone == nullptr) {
    return KAVRIN_FAIL(kInvalidArgument);
  }

  Trace ink;
  Analyzer::Values slopes;
  for (uint32_t i = 0; i < strokes.size(); ++i) {
    const uint32_t first = points.first(i);
    const Stroke stroke = {points[i], turns->begin() + first, shapes->begin() + first, items->begin() + first};
    // The first stroke is a main stroke unless it lies outside of the core zone, a single one always.
    int32_t word = i == 0 ? kMain : 0;
    if (strokes.size() > 1) word = ClassifyByBaseLine((*boxes)[i], *zone, word);
    if (word == 0) word = ClassifyByLocalMinMax(stroke);
    if (word == kSub) word = ClassifyBySubOverlap(stroke);
    if ((word & kMain) != 0) word |= ClassifyByMainOverlap((*apart)[i]);

    if (stroke.points.size() == 1) word |= kDot;
    if (stroke.points.size() > 1) {
      ink.Clear();
      if (!ink.Append(stroke.points.data(), stroke.points.data() + stroke.points.size()) ||
          Analyzer::GetSlope(stroke.points, slopes, 360) != kSuccess) {
        return kSuccess;
      }
      word |= ClassifyByType(stroke);
      if (Analyzer::IsStraightLine(ink)) word |= kStraight;
      if (IsScythe(slopes)) word |= kScythe;
    }
    (*words)[i] = word;
  }
  (void)map.Store(words.release());
  return kSuccess;
}

bool MainSub::IsScythe(const MutableArray<int32_t>& slopes) {
  // A larger drop of the direction from one step to the next is a bend back.
  constexpr int32_t kTremble = 19;
  const uint32_t size = slopes.size();
  if (size < 3) return false;
  const auto bends_on = [&](uint32_t k) { return slopes[k - 1] > slopes[k] + kTremble ? -1 : 1; };

  // The first step after which none heads up again, and how many more of the later ones bend on than back.
  uint32_t at = size - 1;
  int64_t balance = 0;
  for (; at > 0 && IsWithin(slopes[at], 90, 270); --at) balance += bends_on(at);
  // Whether the stroke stays down after step k. To be asked in the order of the steps.
  const auto stays_down = [&](uint32_t k) {
    if (k < at) return false;
    while (at < k) balance -= bends_on(++at);
    return balance >= 0;
  };

  for (uint32_t i = 0; i + 1 < size;) {
    const int32_t start = slopes[i];
    if (!IsWithin(start, 61, 119) || start >= slopes[i + 1]) {
      ++i;
      continue;
    }
    // The bend lasts until the direction falls below the one at its start.
    for (i += 2; i < size && slopes[i] >= start; ++i) {
      if (IsWithin(slopes[i], 151, 209) && stays_down(i)) return true;
    }
  }
  return false;
}

}  // namespace kavrin::hwr
