/*
 * Gives each stroke of several points new ones at even distances along its path. Run cuts the
 * trace into strokes, measures them as Paths, fills bins_ with a point count for each stroke and
 * lets Resample build the new trace in old_trace_ before it swaps the two. A failure before the
 * swap therefore leaves the caller's trace untouched. GetPointMaps works afterwards from
 * old_trace_ and bins_, which must come from the same Run.
 */
#include "hwr/preprocessor/normalizetimespace.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <span>

#include "hwr/common/analyzer.h"

namespace kavrin::hwr {
namespace {

using Stroke = std::span<const Point>;

// Coordinates and distances are handled in tenths.
constexpr int32_t kPrecision = 10;
// New points to a stretch of ink as long as the writing's core is high.
constexpr int64_t kNormalizeRate = 8;

__extension__ using Int128 = __int128;

// Cuts the quotient towards 0. The divisor must not be 0 and the quotient must fit 64 bits; only
// the product may be larger, and then the division is done in 128 bits.
int64_t MulDiv(int64_t a, int64_t b, int64_t divisor) {
  int64_t product;
  if (!__builtin_mul_overflow(a, b, &product)) return product / divisor;
  return static_cast<int64_t>(Int128{a} * b / divisor);
}

int64_t GetDistance(const Point& a, const Point& b, int32_t precision) {
  const int64_t dx = (int64_t{a.x} - b.x) * precision;
  const int64_t dy = (int64_t{a.y} - b.y) * precision;
  // Up to here the squares fit, and the root is rounded to the same number.
  constexpr int64_t kShort = 1 << 24;
  // Two squares of 2^24 add up to 2^49 at most, which int64_t and double both hold exactly.
  if (std::max(std::abs(dx), std::abs(dy)) <= kShort) {
    return static_cast<int64_t>(std::sqrt(static_cast<double>(dx * dx + dy * dy)) + 0.5);
  }
  // In tenths a difference can exceed 4 * 10^10, and its square would overflow int64_t.
  return static_cast<int64_t>(std::hypot(static_cast<double>(dx), static_cast<double>(dy)) + 0.5);
}

int64_t GetLength(Stroke stroke, int32_t precision) {
  int64_t length = 0;
  for (size_t i = 1; i < stroke.size(); ++i) length += GetDistance(stroke[i - 1], stroke[i], precision);
  return length;
}

// Even places from 0 to `length`, one after the other.
class EvenPlaces {
 public:
  // Ten units for 4 points make 3 steps of 3 with a rest of 1, so the places are 0, 3, 6 and 10:
  // the last one is exactly the length. A count below 2 still gets one step, which keeps the
  // divisor above 0.
  EvenPlaces(int64_t length, int64_t count)
      : steps_(std::max<int64_t>(count - 1, 1)), step_(length / steps_), rest_(length % steps_) {}

  int64_t Next() {
    const int64_t place = place_;
    place_ += step_;
    part_ += rest_;
    // The rest is smaller than steps_, so one carry at a time is enough.
    if (part_ >= steps_) {
      part_ -= steps_;
      ++place_;
    }
    return place;
  }

 private:
  int64_t steps_;
  int64_t step_;
  int64_t rest_;
  int64_t place_ = 0;
  int64_t part_ = 0;  // what `place_` lacks, in 1 / steps_
};

// Half a unit is added before the division: 125 becomes 130 / 10 = 13.
int32_t FromTenths(int64_t tenths) { return static_cast<int32_t>((tenths + kPrecision / 2) / kPrecision); }

// A small closed stroke keeps its extent: it goes out to its farthest point.
int32_t GetFarthest(Stroke stroke, int32_t Point::*coordinate) {
  const auto distance = [&](const Point& p) { return std::abs(int64_t{p.*coordinate} - stroke[0].*coordinate); };
  const Point* farthest = &stroke[0];
  for (const Point& p : stroke) {
    // Of equally far points the first one stays.
    if (distance(p) > distance(*farthest)) farthest = &p;
  }
  return FromTenths(int64_t{farthest->*coordinate} * kPrecision);
}

// Writes `count` points at even distances along the stroke.
void Interpolate(Stroke stroke, const int64_t* distances, int64_t count, Point* out) {
  const auto between = [](int64_t from, int64_t to, int64_t along, int64_t step) {
    return FromTenths(from * kPrecision + MulDiv(along, (to - from) * kPrecision, step));
  };
  // Needs a stroke with points, a count of at least 2 and room for that many points in `out`.
  const Point& first = stroke.front();
  const Point& last = stroke.back();
  out[0] = {FromTenths(int64_t{first.x} * kPrecision), FromTenths(int64_t{first.y} * kPrecision), 0};
  out[count - 1] = {FromTenths(int64_t{last.x} * kPrecision), FromTenths(int64_t{last.y} * kPrecision), 0};
  if (count == 2) {
    if (first.x == last.x) out[1].x = GetFarthest(stroke, &Point::x);
    if (first.y == last.y) out[1].y = GetFarthest(stroke, &Point::y);
    return;
  }

  const size_t last_index = stroke.size() - 1;
  EvenPlaces places(distances[last_index], count);
  // Place 0 is the first point, which is already written.
  places.Next();
  size_t next = 1;
  for (int64_t k = 1; k < count - 1; ++k) {
    const int64_t place = places.Next();
    while (next < last_index && distances[next] <= place) ++next;
    // Places ascend, so `next` never goes back. The place lies at or behind point next - 1, and
    // points at the same distance, where the pen rested, have been passed.
    const Point& from = stroke[next - 1];
    const Point& to = stroke[next];
    const int64_t along = place - distances[next - 1];
    // Only a stroke of no length has no step here.
    const int64_t step = std::max<int64_t>(distances[next] - distances[next - 1], 1);
    // With 40 units from `from` to `to`, a place 125 tenths along a step of 400 gives 125 tenths,
    // or 13.
    out[k] = {between(from.x, to.x, along, step), between(from.y, to.y, along, step), 0};
  }
}

// Appends `base` plus the index of the nearest target for each place, of equally near ones the first. Both ascend from
// 0.
void AppendNearest(std::span<const int64_t> places, std::span<const int64_t> targets, uint32_t base,
                   MutableArray<uint32_t>& out) {
  uint32_t below = 0;  // the first of the greatest targets below the place
  uint32_t next = 0;   // the first target that isn't below it
  for (const int64_t place : places) {
    for (; next < targets.size() && targets[next] < place; ++next) {
      // Among equal targets `below` stays at the first, so a place next to a resting pen gets the
      // first point of the rest.
      if (targets[next] != targets[below]) below = next;
    }
    // A tie goes to the lower target: place 500 between 0 and 1000 gets the one at 0. Behind the
    // last target there is only `below`.
    const bool is_next = next < targets.size() && targets[next] - place < place - targets[below];
    out.PushBack(base + (is_next ? next : below));
  }
}

}  // namespace

NormalizeTimeSpace::Paths::Paths(const Trace& trace, const Segment& strokes) : points_(trace, strokes) {
  // All the room is reserved here, so the loop below needs no more memory. If any part lacks
  // memory the loop is skipped.
  complete_ = strokes.complete() && points_.complete() && distances_.Reserve(points_.size());
  for (uint32_t i = 0; complete_ && i < size(); ++i) {
    const Stroke stroke = points_[i];
    int64_t distance = 0;
    for (size_t k = 0; k < stroke.size(); ++k) {
      // Each stroke counts from 0 again, with one entry for each point, so that points_.first()
      // also finds a stroke's distances.
      if (k > 0) distance += GetDistance(stroke[k - 1], stroke[k], kPrecision);
      distances_.PushBack(distance);
    }
  }
}

Result NormalizeTimeSpace::Run(Trace& trace) {
  const Segment strokes(trace, Trace::kAnyMark);
  const Paths paths(trace, strokes);
  // Start clears what the last Run left before anything can fail, so a failed Run leaves nothing
  // for GetPointMaps.
  if (!Start(paths)) return kOutOfMemory;
  if (setting_value > 0) {
    if (!GetBinsBySettingValue(paths.points())) return kSuccess;
  } else if (!GetBinsByHistogram(trace, strokes, paths)) {
    return KAVRIN_FAIL(kFailed);
  }
  return Resample(paths, trace);
}

bool NormalizeTimeSpace::GetBinsByHistogram(const Trace& trace, const Segment& strokes, const Paths& paths) {
  const WritingPoints& points = paths.points();
  bool only_dots = true;
  for (uint32_t i = 0; i < points.strokes(); ++i) {
    bins_.PushBack(points[i].size());
    only_dots &= points[i].size() <= 1;
  }
  // Dots need no measure, as their sizes already are their counts. Without a single point this is
  // false and Run fails.
  if (only_dots) return points.first(points.strokes()) > 0;

  // Rows 0 to 49 give 49 * 2 + 2 = 100. Reversed rows give 0 or less, which GetBinsByRate refuses.
  if (band_top != band_bottom) return GetBinsByRate(paths, (int64_t{band_bottom} - band_top) * 2 + 2);
  int32_t rate = 0;
  return Analyzer::GetNormalizeRate(trace, strokes, rate) == kSuccess && GetBinsByRate(paths, rate);
}

bool NormalizeTimeSpace::GetBinsByRate(const Paths& paths, int64_t rate) {
  bins_.Clear();
  if (rate < 1) return false;
  int64_t total = 0;
  for (uint32_t i = 0; i < paths.size(); ++i) {
    const int64_t length = paths.length(i);
    total += length;
    // Beyond this the stroke alone gets too many points, and the product may not fit.
    if (length / rate > 2 * kMaxPoints) return false;
    // The 99 rounds a started step up. A length of 1000 tenths at rate 100 gives 800 hundredths of
    // a step, so 8 steps and 9 points; 1010 tenths give 808, so 9 steps and 10 points.
    const int64_t count = (length * kNormalizeRate * kPrecision / rate + 99) / 100 + 1;
    const int64_t size = paths.points()[i].size();
    bins_.PushBack(size <= 1 ? size : std::max<int64_t>(count, 2));
  }
  return total != 0;
}

bool NormalizeTimeSpace::GetBinsBySettingValue(const WritingPoints& points) {
  int64_t total = 0;
  for (uint32_t i = 0; i < points.strokes(); ++i) total += GetLength(points[i], 1);
  if (total == 0) return false;
  int64_t rest = setting_value;
  for (uint32_t i = 0; i < points.strokes(); ++i) {
    const Stroke stroke = points[i];
    // Lengths 30 and 10 with a setting of 8 get 6 and 2 points. The division rounds down, while
    // the minimum of 2 can use more than a stroke's share.
    const int64_t count = std::max<int64_t>(MulDiv(GetLength(stroke, 1), setting_value, total), 2);
    bins_.PushBack(stroke.size() <= 1 ? stroke.size() : count);
    rest -= bins_.back();
  }
  // The stroke with the most points takes what rounding left over or used too much.
  int64_t& largest = *std::max_element(bins_.begin(), bins_.end());
  // Five strokes of 2 points with a setting of 11 leave 1, and the first of them gets 3. Two
  // strokes of 2 with a setting of 1 leave -3, but the minimum holds, so the sum can exceed the
  // setting.
  largest = std::max<int64_t>(largest + rest, 2);
  return true;
}

Result NormalizeTimeSpace::Resample(const Paths& paths, Trace& trace) {
  const int64_t total = std::accumulate(bins_.begin(), bins_.end(), int64_t{0});
  if (total > kMaxPoints) return KAVRIN_FAIL(kFailed);
  Trace& out = old_trace_;
  // Room for all points and one mark for each stroke, taken before the first write.
  if (!out.Reserve(total + paths.size())) return kOutOfMemory;
  for (uint32_t i = 0; i < paths.size(); ++i) {
    const Stroke stroke = paths.points()[i];
    // A stroke without points disappears together with its mark.
    if (stroke.empty()) continue;
    if (stroke.size() == 1) {
      out.PushBack(stroke[0]);
    } else {
      const uint32_t at = out.size();
      out.Resize(at + bins_[i]);
      Interpolate(stroke, paths.distances(i), bins_[i], out.begin() + at);
    }
    // The new mark is kEndStroke, whatever mark ended the stroke before.
    out.PushBack(Trace::Mark(Trace::kEndStroke));
  }
  trace.Swap(out);
  return kSuccess;
}

NormalizeTimeSpace::PointMaps NormalizeTimeSpace::GetPointMaps() const {
  PointMaps maps;
  Trace trace(old_trace_);
  // Cut at the same marks as in Run, so that bins_[i] belongs to stroke i here too.
  const Paths paths(trace, Segment(trace, Trace::kAnyMark));
  MutableArray<int64_t> places;
  const int64_t total = std::accumulate(bins_.begin(), bins_.end(), int64_t{0});
  if (trace.empty() || !paths.complete() || !places.Reserve(total) || !maps.forward.Reserve(paths.points().size()) ||
      !maps.inverse.Reserve(total)) {
    return maps;
  }
  for (uint32_t i = 0; i < paths.size(); ++i) {
    if (paths.points()[i].empty()) continue;
    EvenPlaces even(paths.length(i), bins_[i]);
    places.Clear();
    for (int64_t k = 0; k < bins_[i]; ++k) places.PushBack(even.Next());
    const std::span<const int64_t> old_places(paths.distances(i), paths.points()[i].size());
    const std::span<const int64_t> new_places(places.begin(), places.end());
    // One entry was appended for each point of the earlier strokes, so the sizes are the numbers
    // of this stroke's first points. Both must be read before AppendNearest adds to the maps.
    const uint32_t first_old = maps.forward.size();
    const uint32_t first_new = maps.inverse.size();
    AppendNearest(old_places, new_places, first_new, maps.forward);
    AppendNearest(new_places, old_places, first_old, maps.inverse);
  }
  return maps;
}

}  // namespace kavrin::hwr
