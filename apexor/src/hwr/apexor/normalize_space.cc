/*
 * Brings an ink to a common size and then to a common number of points. The first step finds the
 * bounds of the ink, derives a fixed-point factor for each axis and maps the points of strokes and
 * shapes with them. The second measures each stroke, shares out the wanted points by length and
 * resamples stroke by stroke, reusing its buffers from one ink to the next.
 */
#include "hwr/apexor/normalize_space.h"

#include <algorithm>

#include "hwr/apexor/ink_analyzer.h"

namespace SCRB {
namespace {

constexpr uint32_t kUnit = 10000;  // a scale factor of 1

// A target of 100 for the range 50 to 250 gives 100 * 10000 / 200 = 5000, a half. A range without
// extent gets a factor of 1, which avoids dividing by zero.
uint32_t ScaleFactor(uint16_t target, uint16_t from, uint16_t to) {
  return to > from ? target * kUnit / (to - from) : kUnit;
}

uint16_t Scale(uint32_t value, uint32_t factor) { return static_cast<uint16_t>(uint64_t{value} * factor / kUnit); }

}  // namespace

ResultCode NormallizeSpace::Run(Ink* ink) {
  tagRect bound;
  (void)InkAnalyzer::GetBound(ink, &bound, InkAnalyzer::kSkipNone, false);
  if (bound.left > bound.right) return kSuccess;  // no points

  tagRect& box = ink->m_box;
  const bool isUnset = box.left == kUnset || box.top == kUnset || box.right == kUnset || box.bottom == kUnset;
  if (m_pContext->m_bBound && isUnset) FillBox(bound, &box);

  const uint32_t maxRatio = m_pContext->m_value.max_scale_ratio;
  uint32_t scaleX = ScaleFactor(m_pContext->m_size.x, bound.left, bound.right);
  uint32_t scaleY = ScaleFactor(m_pContext->m_size.y, bound.top, bound.bottom);
  // With a target of 100 on both axes, a dash 200 wide and 2 high gets the factors 5000 and
  // 500000. If their ratio of 100 exceeds the maximum, its height stays 2. The max with 1 guards
  // against a factor that was rounded down to 0.
  if (scaleY / std::max(scaleX, 1u) > maxRatio) {
    scaleY = kUnit;
  } else if (scaleX / std::max(scaleY, 1u) > maxRatio) {
    scaleX = kUnit;
  }

  // Dots and head lines may lie outside the strokes' box; they move to its edge.
  const auto normalize = [&](tagPoint& point) {
    // Without the clamp, a point left of the box would give a negative difference and wrap around
    // in Scale.
    point.x = Scale(std::clamp(point.x, bound.left, bound.right) - bound.left, scaleX);
    point.y = Scale(std::clamp(point.y, bound.top, bound.bottom) - bound.top, scaleY);
  };
  for (Ink::Stroke& stroke : ink->m_strokes) std::for_each(stroke.m_points.begin(), stroke.m_points.end(), normalize);
  for (Shape& shape : ink->m_shapes) std::for_each(shape.m_points.begin(), shape.m_points.end(), normalize);
  return kSuccess;
}

void NormallizeSpace::FillBox(const tagRect& bound, tagRect* box) const {
  const tagRect& area = m_pContext->m_bound;
  const uint32_t scaleX = ScaleFactor(m_pContext->m_size.x, area.left, area.right);
  const uint32_t scaleY = ScaleFactor(m_pContext->m_size.y, area.top, area.bottom);
  *box = {Scale(bound.left, scaleX), Scale(bound.top, scaleY), Scale(bound.right, scaleX), Scale(bound.bottom, scaleY)};
}

ResultCode NormallizeTimeSpace::Run(Ink* ink) {
  // Clearing first resets the lengths, to which ShareOutPoints only adds.
  m_shares.Clear();
  if (!m_shares.Resize(ink->m_strokes.size())) return kObjectMissing;
  ShareOutPoints(*ink);
  for (uint32_t i = 0; i < m_shares.size(); ++i) {
    Ink::Stroke& stroke = ink->m_strokes[i];
    // A single point has no segment to interpolate on, so it's doubled to reach the least number
    // of two.
    const bool resampled =
        stroke.m_points.size() == 1
            ? stroke.m_points.push_back(stroke.m_points[0])
            : ComputeLinearInterpolation(&stroke, static_cast<uint32_t>(m_shares[i].count), m_shares[i].length);
    if (!resampled) return kObjectMissing;
  }
  return kSuccess;
}

void NormallizeTimeSpace::ShareOutPoints(const Ink& ink) {
  constexpr int64_t kLeast = 2;
  const int64_t wanted = m_pContext->m_value.point_count;
  uint64_t total = 0;
  for (uint32_t i = 0; i < m_shares.size(); ++i) {
    const vector<tagPoint>& points = ink.m_strokes[i].m_points;
    for (uint32_t k = 1; k < points.size(); ++k) m_shares[i].length += CityBlock(points[k - 1], points[k]);
    m_shares[i].count = kLeast;
    total += m_shares[i].length;
  }
  // Strokes without any length keep two points each, and the division below is avoided.
  if (total == 0) return;

  int64_t surplus = -wanted;
  for (Share& share : m_shares) {
    // Rounds to the nearest count: for 30 points, lengths of 100 and 50 give 204980 / 10000 = 20
    // and 104990 / 10000 = 10.
    const uint64_t rounded = (share.length * kUnit / total * wanted + kUnit / 2) / kUnit;
    share.count = std::max(kLeast, static_cast<int64_t>(rounded));
    surplus += share.count;
  }
  // One stroke makes up for the rounding; where many strokes got their least number, the sum stays too high.
  const auto byCount = [](const Share& a, const Share& b) { return a.count < b.count; };
  // Seven equal strokes sharing 30 points get 4 each, 28 in all, so the first of them takes the 2
  // missing and has 6. Two equal ones sharing 5 get 3 each, and the first gives one back.
  Share* const corrected = surplus < 0 ? std::min_element(m_shares.begin(), m_shares.end(), byCount)
                                       : std::max_element(m_shares.begin(), m_shares.end(), byCount);
  corrected->count = std::max(kLeast, corrected->count - surplus);
}

// `count` must be at least 2, as the step divides by count - 1, and `length` must be the
// city-block length of these same points.
bool NormallizeTimeSpace::ComputeLinearInterpolation(Ink::Stroke* stroke, uint32_t count, uint64_t length) {
  constexpr uint64_t kOne = 4096;  // fixed point with 12 fraction bits
  const vector<tagPoint>& points = stroke->m_points;
  if (points.size() < 2) return true;
  m_resampled.Clear();
  // Reserves for all `count` points, so the pushes below can go unchecked.
  if (!m_resampled.reserve(static_cast<int32_t>(count))) return false;

  m_resampled.push_back(points.front());
  // Length 10 and 5 points give 40960 / 4 = 10240, which is 2.5 units. Rounding down keeps each
  // target within the length, so the loop below never steps past the last point.
  const uint64_t step = length * kOne / (count - 1);
  uint32_t next = 1;    // the end of the segment that holds the target
  uint64_t before = 0;  // distance from the stroke's start to the segment's start
  uint64_t segment = CityBlock(points[0], points[1]);
  for (uint32_t k = 1; k + 1 < count; ++k) {
    const uint64_t target = k * step;
    while ((before + segment) * kOne < target) {
      before += segment;
      segment = CityBlock(points[next], points[next + 1]);
      ++next;
    }
    const tagPoint& a = points[next - 1];
    const tagPoint& b = points[next];
    // The target lies at or behind the segment's start, so the difference can't wrap. In a first
    // segment of length 4, the target 10240 gives 2560 of 4096; from x = 0 to 4 that is 2.5,
    // stored as 2.
    const int64_t fraction = segment == 0 ? 0 : static_cast<int64_t>((target - before * kOne) / segment);
    m_resampled.push_back({static_cast<uint16_t>(a.x + (b.x - a.x) * fraction / int64_t{kOne}),
                           static_cast<uint16_t>(a.y + (b.y - a.y) * fraction / int64_t{kOne})});
  }
  // Adds the end point itself, so that rounding can't shorten the stroke.
  m_resampled.push_back(points.back());
  stroke->m_points.Swap(m_resampled);
  return true;
}

}  // namespace SCRB
