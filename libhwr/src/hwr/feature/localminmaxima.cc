/*
 * Finds vertical turns in two ways that share no state. Run compares the rows of neighbouring
 * points and remembers the last direction; FindLocalValueByAngle reads the stored slopes, waits
 * for a steep step toward the turn and, at the next steep step away, marks the extreme point
 * between them. Both start afresh with each stroke.
 */
#include "hwr/feature/localminmaxima.h"

#include <algorithm>

#include "hwr/feature/slope.h"

namespace kavrin::hwr {
namespace {

// A direction as the angle above the horizontal, either way: 90 for straight up, -90 for straight down.
int32_t ConvertSlopeToUpDownValue(int32_t slope) { return 90 - (slope <= 180 ? slope : 360 - slope); }

}  // namespace

Result LocalMinMaxima::Run(const Trace& trace, const Segment& strokes, FeatureMap& map) {
  const WritingPoints points(trace, strokes);
  auto turns = MakeArray<LocalMinMaxima>(points.size());
  if (!points.complete() || turns == nullptr) return kSuccess;
  for (uint32_t i = 0; i < points.strokes(); ++i) {
    enum { kNone, kUp, kDown } before = kNone;
    // The last point is never visited and the first has no direction before it, so both keep 0.
    for (uint32_t k = points.first(i); k + 1 < points.first(i + 1); ++k) {
      const int32_t y = points.all()[k].y;
      const int32_t next = points.all()[k + 1].y;
      if (next > y) {
        if (before == kUp) (*turns)[k] = kHighest;
        before = kDown;
      } else if (next < y) {
        if (before == kDown) (*turns)[k] = kLowest;
        before = kUp;
      }
    }
  }
  (void)map.Store(turns.release());
  return kSuccess;
}

Result LocalMinMaxima::FindLocalValueByAngle(const WritingPoints& points, const FeatureMap& map, int32_t turn,
                                             MutableArray<bool>& flags) {
  constexpr int32_t kSteep = 30;
  const auto* slopes = FindArray<Slope>(map, points.size());
  if (slopes == nullptr) return KAVRIN_FAIL(kInvalidArgument);
  flags.Clear();
  if (!flags.Resize(points.size())) return KAVRIN_FAIL(kOutOfMemory);
  if (turn != kHighest && turn != kLowest) return kSuccess;

  const auto is_before = [=](const Point& a, const Point& b) { return turn == kHighest ? a.y < b.y : a.y > b.y; };
  const Point* const all = points.all().data();
  for (uint32_t i = 0; i < points.strokes(); ++i) {
    // The end of the first steep step toward the turn.
    const Point* start = nullptr;
    for (uint32_t k = points.first(i) + 1; k < points.first(i + 1); ++k) {
      // The factor makes a step toward the turn positive: slope 180, straight down, gives -90, and
      // 90 for kLowest.
      const int32_t angle = ConvertSlopeToUpDownValue((*slopes)[k - 1]) * turn;
      if (angle > kSteep && start == nullptr) start = all + k;
      if (angle < -kSteep && start != nullptr) {
        // Point k, where the step away ends, is left out. Of equally extreme points the first is
        // marked, where Run marks the last.
        flags[std::min_element(start, all + k, is_before) - all] = true;
        start = nullptr;
      }
    }
  }
  return kSuccess;
}

}  // namespace kavrin::hwr
