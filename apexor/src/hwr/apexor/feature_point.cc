/*
 * Finds characteristic points on a stroke, such as turning points, crossings or the neck of a
 * loop. A search block lists items; for each kind among them the manager runs one search, which
 * collects hits as point indices with an optional value. ComputeIndex then picks one hit for an
 * item by its mode and shifts it by its offset. The result holds one entry for each item, in the
 * block's order, except that a leading item of kind 1 gives the first and the last point instead.
 */
#include "hwr/apexor/feature_point.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <tuple>

#include "hwr/apexor/ink_analyzer.h"
#include "porting/library/debug.h"

namespace SCRB {
namespace {

using Points = vector<tagPoint>;
using Results = vector<FeaturePoint::Result>;

// The fields of a kind's parameter.
uint16_t Low(uint32_t param) { return static_cast<uint16_t>(param); }
// A param of 0x10010 means axis 1, which is y, and a low word of 16.
uint8_t Axis(uint32_t param) { return static_cast<uint8_t>(param >> 16); }

int32_t Coordinate(const tagPoint& point, uint32_t param) { return param >> 16 == 0 ? point.x : point.y; }

// The value serves modes 3 and 4 of ComputeIndex, which compare hits by it. Searches that leave it
// at 0 can't be used with mode 3, since that wants a value above 0.
void Add(Results* results, int32_t index, int32_t value = 0) {
  results->push_back({static_cast<uint16_t>(index), value});
}

ResultCode AddAll(Results* results, const vector<uint16_t>& indices) {
  for (uint16_t index : indices) Add(results, index);
  return indices.empty() ? kNotFound : kSuccess;
}

// Stands for the first and the last point; the manager handles it itself.
class FeaturePoint_All : public FeaturePoint {
  // The manager steps in only when this kind is the first item. In a later place the search
  // succeeds without hits, and ComputeIndex answers 0xFFFF.
  ResultCode Run(const Points*, uint32_t, Results*) const override { return kSuccess; }
};

// Makes each point a hit, so an item in the default mode can name a point directly by its index.
class FeaturePoint_Index : public FeaturePoint {
  ResultCode Run(const Points* points, uint32_t, Results* results) const override {
    for (int32_t i = 0; i < std::ssize(*points); ++i) Add(results, i);
    return kSuccess;
  }
};

class FeaturePoint_StartPoint : public FeaturePoint {
  ResultCode Run(const Points*, uint32_t, Results* results) const override {
    Add(results, 0);
    return kSuccess;
  }
};

class FeaturePoint_EndPoint : public FeaturePoint {
  ResultCode Run(const Points* points, uint32_t, Results* results) const override {
    Add(results, std::ssize(*points) - 1);
    return kSuccess;
  }
};

class FeaturePoint_Maxima : public FeaturePoint {
  ResultCode Run(const Points* points, uint32_t param, Results* results) const override {
    vector<uint16_t> peaks;
    // The low word is the threshold for a turn, the place that kDelta takes in
    // FeaturePoint_Bottleneck. The list that isn't wanted is passed as null.
    const ResultCode result = InkAnalyzer::FindPeakPoint(points, Axis(param), Low(param), &peaks, nullptr);
    return result != kSuccess ? result : AddAll(results, peaks);
  }
};

class FeaturePoint_Minima : public FeaturePoint {
  ResultCode Run(const Points* points, uint32_t param, Results* results) const override {
    vector<uint16_t> peaks;
    const ResultCode result = InkAnalyzer::FindPeakPoint(points, Axis(param), Low(param), nullptr, &peaks);
    return result != kSuccess ? result : AddAll(results, peaks);
  }
};

// The first point on one side of the box: 0 = left, 1 = top, 2 = right, 3 = bottom.
class FeaturePoint_NearestBound : public FeaturePoint {
  ResultCode Run(const Points* points, uint32_t param, Results* results) const override {
    if (param > 3) return kNotFound;
    tagRect box;
    (void)InkAnalyzer::GetBound(points, &box);
    // The order matches the numbering of param: even numbers are x sides, odd ones y sides, which
    // is how the axis below is chosen.
    const uint16_t sides[] = {box.left, box.top, box.right, box.bottom};
    const auto axis = param % 2 == 0 ? &tagPoint::x : &tagPoint::y;
    for (int32_t i = 0; i < std::ssize(*points); ++i) {
      // The comparison is exact, so a side without a point right on it ends in kNotFound. Of
      // several points on the side the earliest wins.
      if ((*points)[i].*axis != sides[param]) continue;
      Add(results, i);
      return kSuccess;
    }
    return kNotFound;
  }
};

// The neck of a loop: the closest pair of points on the two sides of the first lower turning point, each at least the
// low word of `param` away from it.
class FeaturePoint_Bottleneck : public FeaturePoint {
  ResultCode Run(const Points* points, uint32_t param, Results* results) const override {
    constexpr uint8_t kModeY = 1;
    constexpr int32_t kDelta = 16;
    const int32_t count = std::ssize(*points);
    if (count <= 3) return kDegenerate;
    vector<uint16_t> peaks;
    (void)InkAnalyzer::FindPeakPoint(points, kModeY, kDelta, &peaks, nullptr);
    // Y grows down the page, so a peak in y is a lower turning point.
    if (peaks.empty()) return kNotFound;
    // With the turning point at 10, a low word of 3 and 20 points, the first side is 0 to 6 and
    // the second 13 to 19.
    const int32_t before = peaks[0] - Low(param);
    const int32_t after = peaks[0] + Low(param);
    // Leaves at least one point on either side, so the loops below find a pair.
    if (before < 1 || after >= count) return kNotFound;

    int32_t smallest = INT32_MAX;
    int32_t first = 0;
    int32_t second = 0;
    for (int32_t i = 0; i < before; ++i) {
      for (int32_t j = after; j < count; ++j) {
        const tagPoint& a = (*points)[i];
        const tagPoint& b = (*points)[j];
        // Adds the horizontal and the vertical distance, which needs no root. On a tie the earlier
        // pair stays.
        const int32_t distance = std::abs(b.x - a.x) + std::abs(b.y - a.y);
        if (distance >= smallest) continue;
        smallest = distance;
        first = i;
        second = j;
      }
    }
    // The hits lie in stroke order, so mode 1 picks the near side of the neck and mode 2 the far
    // side.
    Add(results, first);
    Add(results, second);
    return kSuccess;
  }
};

class FeaturePoint_Interior : public FeaturePoint {
  ResultCode Run(const Points* points, uint32_t param, Results* results) const override {
    vector<uint16_t> found;
    (void)InkAnalyzer::FindInteriorPoint(points, Axis(param) != 0, Low(param), &found);
    if (found.empty()) return kNotFound;
    // Just the first interior point is reported, with its coordinate on the chosen axis as the
    // value.
    Add(results, found[0], Coordinate((*points)[found[0]], param));
    return kSuccess;
  }
};

// The smallest (low word 0) or largest coordinate of the first half.
class FeaturePoint_CoordMinMax : public FeaturePoint {
  ResultCode Run(const Points* points, uint32_t param, Results* results) const override {
    // 15 points give 7, and a single point gives 0. The cap keeps the count within the 16 signed
    // bits that the search takes.
    const auto half = static_cast<int16_t>(std::min<int64_t>(std::ssize(*points) / 2, INT16_MAX));
    int16_t min;
    int16_t max;
    (void)InkAnalyzer::FindMinMaxXY(points, Axis(param) != 0, 0, half, &min, &max);
    const int16_t index = Low(param) == 0 ? min : max;
    // A negative index must not reach the points, so it ends the search as not found.
    if (index < 0) return kNotFound;
    Add(results, index, Coordinate((*points)[index], param));
    return kSuccess;
  }
};

class FeaturePoint_Intersect : public FeaturePoint {
  ResultCode Run(const Points* points, uint32_t, Results* results) const override {
    vector<uint16_t> crossings;
    (void)InkAnalyzer::FindIntersectPoint(points, &crossings);
    return AddAll(results, crossings);
  }
};

// The point farthest from the chord between the first and the last point. Distances count in whole units, so that a
// hair's breadth doesn't move the hit.
class FeaturePoint_MaxRound : public FeaturePoint {
  ResultCode Run(const Points* points, uint32_t, Results* results) const override {
    const tagPoint first = points->front();
    const tagPoint last = points->back();
    const double dx = last.x - first.x;
    const double dy = last.y - first.y;
    const double length = std::sqrt(dx * dx + dy * dy);
    int32_t farthest = 0;
    int32_t largest = 0;
    // When the stroke ends where it began there's no chord to divide by. The loop is skipped and
    // point 0 is the hit, as it is for a straight stroke.
    for (int32_t i = 0; i < std::ssize(*points) && length > 0; ++i) {
      const tagPoint& point = (*points)[i];
      const double cross = dx * (point.y - first.y) - dy * (point.x - first.x);
      // The cross product over the chord's length is the distance from the line. For a chord from
      // 0,0 to 100,0 the point 50,40 gives 4000 / 100 = 40. Truncation makes 40.2 and 40.9 equal,
      // and then the earlier point stays.
      const int32_t distance = std::abs(static_cast<int32_t>(cross / length));
      if (distance <= largest) continue;
      largest = distance;
      farthest = i;
    }
    Add(results, farthest);
    return kSuccess;
  }
};

}  // namespace

FeaturePointManager* FeaturePointManager::GetInstance() {
  static FeaturePointManager manager;
  return &manager;
}

// The position in the table is the kind's number, so a new kind belongs at the end; moving a row
// would change what existing search blocks mean. The objects are static, so the pointer handed out
// stays valid.
ResultCode FeaturePointManager::GetObject(uint32_t kind, const FeaturePoint** out) const {
  static const FeaturePoint_All all;
  static const FeaturePoint_Index index;
  static const FeaturePoint_StartPoint start;
  static const FeaturePoint_EndPoint end;
  static const FeaturePoint_Maxima maxima;
  static const FeaturePoint_Minima minima;
  static const FeaturePoint_NearestBound nearestBound;
  static const FeaturePoint_Bottleneck bottleneck;
  static const FeaturePoint_Interior interior;
  static const FeaturePoint_CoordMinMax coordMinMax;
  static const FeaturePoint_Intersect intersect;
  static const FeaturePoint_MaxRound maxRound;
  static const FeaturePoint* const kKinds[] = {nullptr,      &all,       &index,        &start,      &end,
                                               &maxima,      &minima,    &nearestBound, &bottleneck, &interior,
                                               &coordMinMax, &intersect, &maxRound};
  if (kind == 0 || kind >= std::size(kKinds)) return kOutOfRange;
  *out = kKinds[kind];
  return kSuccess;
}

ResultCode FeaturePointManager::Run(uint16_t kind, const Points* points, uint32_t param, Results* results) const {
  constexpr uint16_t kHighestKind = 13;
  if (kind > kHighestKind) return kOutOfRange;
  results->Clear();
  if (kind == 0) return kDegenerate;
  const FeaturePoint* search = nullptr;
  const ResultCode result = GetObject(kind, &search);
  if (result != kSuccess) return result;
  // Searches such as FeaturePoint_MaxRound read the first and the last point unchecked, so an
  // empty list must stop here.
  if (points->empty()) return kNotFound;
  return search->Run(points, param, results);
}

ResultCode FeaturePointManager::Run(const Ink::Stroke* stroke, const SearchPoint* search, Results* results) const {
  constexpr uint16_t kKindAll = 1;
  results->Clear();
  const Points& points = stroke->m_points;
  // A stroke without points succeeds with no results, so a caller must look at the size before
  // reading an entry.
  if (points.empty()) return kSuccess;
  // Further items in the block are ignored in this case.
  if (search->items[0].kind == kKindAll) {
    Add(results, 0);
    Add(results, std::ssize(points) - 1);
    return kSuccess;
  }
  constexpr size_t kItems = std::tuple_size_v<decltype(search->items)>;
  size_t used = 0;
  // Puts in a placeholder for each item, so that entry k belongs to item k whatever order the
  // searches run in. The first item of kind 0 ends the block, even if others follow.
  while (used < kItems && search->items[used].kind != 0) {
    Add(results, 0);
    ++used;
  }
  // The loops below write entries by item number, so the two counts have to agree.
  if (results->size() != used) return kObjectMissing;

  // Items of one kind share one search.
  std::array<bool, kItems> done{};
  Results hits;
  // For the kinds 5, 3, 5 the first round fills entries 0 and 2, the second fills entry 1, and the
  // third is skipped. The shared search uses the param of the first item of its kind; those of
  // later ones aren't read.
  for (size_t i = 0; i < used; ++i) {
    if (done[i]) continue;
    const SearchPoint::Item& first = search->items[i];
    if (Failed(Run(first.kind, &points, first.param, &hits))) return kDegenerate;
    for (size_t k = i; k < used; ++k) {
      const SearchPoint::Item& item = search->items[k];
      if (item.kind != first.kind) continue;
      // Fills in the index alone; the value of an entry stays 0. One item that can't be resolved
      // fails the whole block, with the entries partly filled.
      if (Failed(ComputeIndex(&item, &points, &hits, &(*results)[k].index))) {
        KAVRIN_LOG(kDebug, "ComputeIndex return fail\n");
        return kDegenerate;
      }
      done[k] = true;
    }
  }
  return kSuccess;
}

// Picks a hit by mode, then moves it by the item's offset and keeps it on the stroke: hit 13 with
// offset 5 on 15 points gives 14. Without hits the answer is 0xFFFF with kSuccess, so callers must
// check for that before using it as an index.
ResultCode FeaturePointManager::ComputeIndex(const SearchPoint::Item* item, const Points* points, const Results* hits,
                                             uint16_t* index) const {
  if (hits->empty()) {
    *index = 0xFFFF;
    return kSuccess;
  }
  const FeaturePoint::Result* const begin = hits->begin();
  const FeaturePoint::Result* const end = hits->end();
  const auto byValue = [](const FeaturePoint::Result& a, const FeaturePoint::Result& b) { return a.value < b.value; };
  const FeaturePoint::Result* hit;
  switch (item->mode) {
    case 1:
      hit = begin;
      break;
    case 2:
      hit = end - 1;
      break;
    case 3:
      hit = std::max_element(begin, end, byValue);
      // Hits without a value all count as 0 and are turned down here.
      if (hit->value <= 0) return kStateMissing;
      break;
    case 4:
      hit = std::min_element(begin, end, byValue);
      if (hit->value == INT32_MAX) return kStateMissing;
      break;
    case 5:
      // Takes the first hit at or after a given point: with hits at 3, 8 and 12 and an item index
      // of 5 that's 8.
      hit = std::find_if(begin, end, [item](const FeaturePoint::Result& r) { return r.index >= item->index; });
      if (hit == end) return kStateMissing;
      break;
    default:
      // Here the item's index counts hits, not points. Past the end it means the last hit: index 5
      // among three hits gives the third.
      hit = begin + std::min<int32_t>(item->index, std::ssize(*hits) - 1);
  }
  *index = static_cast<uint16_t>(std::clamp<int32_t>(hit->index + item->offset, 0, std::ssize(*points) - 1));
  return kSuccess;
}

}  // namespace SCRB
