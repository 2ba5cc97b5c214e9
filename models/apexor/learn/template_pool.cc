/*
 * Holds the templates in two forms, as movable fractions in templates_ and as rounded, packed
 * points in points_, and measures ink against the packed ones. Index lays out the packed points
 * and the lists by type and stroke count; Update repacks a single template after its places
 * changed. Measure gives distances for a whole list, while Arrange and FindPath retrace one
 * comparison point by point for Follow. Both ways must pair strokes alike, or templates would be
 * pushed by points that they weren't compared with.
 */
#include "apexor/learn/template_pool.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numeric>

#include "hwr/apexor/ink_analyzer.h"
#include "hwr/apexor/lane_warping.h"
#include "hwr/apexor/point_cost.h"

namespace models {

void TemplatePool::Add(const Sample& sample) {
  const SCRB::PackedInk& ink = sample.ink.packed;
  LearntTemplate learnt;
  learnt.letter = sample.letter;
  learnt.type = sample.type;
  learnt.strokes = ink.strokes;
  std::copy(std::begin(ink.stroke_sizes), std::end(ink.stroke_sizes), learnt.sizes.begin());
  std::copy(std::begin(ink.outline.v), std::end(ink.outline.v), learnt.places.begin());
  learnt.dots = sample.ink.dots;
  templates_.push_back(std::move(learnt));
}

// Starts afresh from templates_, so it can be called again. References got from Find don't survive
// it.
void TemplatePool::Index() {
  first_.clear();
  lists_.clear();
  uint32_t strokes = 0;
  for (uint32_t i = 0; i < templates_.size(); ++i) {
    // Templates of 2, 1 and 3 strokes get 0, 2 and 3 here.
    first_.push_back(strokes);
    strokes += templates_[i].strokes;
    lists_[{templates_[i].type, templates_[i].strokes}].push_back(i);
    // Listed a second time under kAllTypes, so that a search without a type is a plain lookup too.
    lists_[{kAllTypes, templates_[i].strokes}].push_back(i);
  }
  // Strokes of the same size are matched together.
  for (auto& [key, list] : lists_) {
    // Lanes that run together all take as many rows as the longest stroke among them, so like
    // sizes waste least. Moving points doesn't change sizes, so the order stays right until the
    // next Index.
    std::stable_sort(list.begin(), list.end(),
                     [this](uint32_t a, uint32_t b) { return templates_[a].sizes < templates_[b].sizes; });
  }
  points_.assign(size_t{strokes} * kMostPoints, 0);
  for (uint32_t i = 0; i < templates_.size(); ++i) Update(i);
}

void TemplatePool::Update(uint32_t i) {
  const LearntTemplate& learnt = templates_[i];
  // Runs on across strokes, as their places lie one after another, whereas each packed stroke
  // begins at its own multiple of kMostPoints.
  uint32_t at = 0;
  for (uint32_t k = 0; k < learnt.strokes; ++k) {
    SCRB::tagPoint before;
    for (uint32_t p = 0; p < learnt.sizes[k]; ++p, ++at) {
      const SCRB::tagPoint point = {static_cast<uint16_t>(std::lround(learnt.places[at])),
                                    static_cast<uint16_t>(std::lround(learnt.places[kMostPoints + at]))};
      // The first point has no predecessor and gets direction 0; `before` isn't read until it is
      // set.
      const uint32_t code = p == 0 ? 0 : SCRB::InkAnalyzer::QuantizedSlope(&point, &before);
      // x is in the lowest byte, y in the next, and the direction in both upper ones: x 16, y 32
      // and direction 3 make 0x03032010. Coordinates must stay below 256 or they spill into the
      // next byte.
      stroke(i, k)[p] = point.x | uint32_t{point.y} << 8 | code * 0x1010000U;
      before = point;
    }
  }
}

const std::vector<uint32_t>& TemplatePool::Find(uint32_t type, uint32_t strokes) const {
  static const std::vector<uint32_t> kNone;
  const auto found = lists_.find({type, strokes});
  return found == lists_.end() ? kNone : found->second;
}

// Adds to `distances` rather than setting them, so that strokes can be summed; callers must start
// from 0.
void TemplatePool::Align(const SCRB::InkColumns& columns, const std::vector<uint32_t>& list, uint32_t k,
                         uint32_t* distances) const {
  const SCRB::LaneKernel& kernel = SCRB::GetLaneKernels()[0];
  SCRB::StrokeGroup group;
  for (size_t begin = 0; begin < list.size(); begin += kernel.lanes) {
    uint32_t rows = 0;
    for (uint32_t l = 0; l < kernel.lanes; ++l) {
      // Spare lanes of the last group repeat its first template, so that each lane has points to
      // read. With 8 lanes and 10 templates, the second group holds places 8 and 9 and then 8 six
      // times.
      const uint32_t i = list[begin + l < list.size() ? begin + l : begin];
      group.points[l] = stroke(i, k);
      group.sizes[l] = templates_[i].sizes[k];
      rows = std::max<uint32_t>(rows, templates_[i].sizes[k]);
    }
    kernel.align(columns, rows, &group);
    // Stops at the end of the list, so the repeated lanes aren't counted.
    for (uint32_t l = 0; l < kernel.lanes && begin + l < list.size(); ++l) {
      distances[begin + l] += static_cast<uint32_t>(group.distances[l]);
    }
  }
}

// The listed templates must have as many strokes as the ink, as those from Find with its stroke
// count do.
void TemplatePool::Measure(const SCRB::PackedInk& ink, const std::vector<uint32_t>& list,
                           std::vector<uint32_t>* distances) const {
  distances->assign(list.size(), 0);
  if (!IsAnyOrder(ink)) {
    // In fixed order stroke k is only compared with stroke k.
    for (uint32_t k = 0; k < ink.strokes; ++k) Align(SCRB::InkColumns(ink, k), list, k, distances->data());
    return;
  }
  const SCRB::PackedInk reversed = SCRB::Reverse(ink);
  std::vector<SCRB::StrokeDistances> pairs(list.size());
  std::vector<uint32_t> forwards(list.size());
  std::vector<uint32_t> backwards(list.size());
  for (uint32_t i = 0; i < ink.strokes; ++i) {
    for (uint32_t k = 0; k < ink.strokes; ++k) {
      std::fill(forwards.begin(), forwards.end(), 0);
      std::fill(backwards.begin(), backwards.end(), 0);
      Align(SCRB::InkColumns(ink, i), list, k, forwards.data());
      Align(SCRB::InkColumns(reversed, i), list, k, backwards.data());
      // The ink's stroke comes first, the template's second. Three strokes take 18 alignments here
      // instead of 3.
      for (size_t t = 0; t < list.size(); ++t) pairs[t][i][k] = std::min(forwards[t], backwards[t]);
    }
  }
  for (size_t t = 0; t < list.size(); ++t) (*distances)[t] = SCRB::PairStrokes(pairs[t], ink.strokes);
}

// Returns for each arranged point its place in the original ink, which visitors of Follow need to
// look it up. In fixed order it leaves `arranged` alone, so the caller must pass a copy of the
// ink.
std::array<uint8_t, kMostPoints> TemplatePool::Arrange(uint32_t i, const SCRB::PackedInk& ink,
                                                       SCRB::PackedInk* arranged) const {
  std::array<uint8_t, kMostPoints> points;
  std::iota(points.begin(), points.end(), 0);
  if (!IsAnyOrder(ink)) return points;
  const SCRB::PackedInk reversed = SCRB::Reverse(ink);
  SCRB::StrokeDistances distances;
  bool is_backwards[SCRB::kMostOrdered][SCRB::kMostOrdered];
  for (uint32_t own = 0; own < ink.strokes; ++own) {
    for (uint32_t k = 0; k < ink.strokes; ++k) {
      uint32_t forwards = 0;
      uint32_t backwards = 0;
      Align(SCRB::InkColumns(ink, own), {i}, k, &forwards);
      Align(SCRB::InkColumns(reversed, own), {i}, k, &backwards);
      distances[own][k] = std::min(forwards, backwards);
      // A tie counts as forwards.
      is_backwards[own][k] = backwards < forwards;
    }
  }
  uint8_t order[SCRB::kMostOrdered];
  (void)SCRB::PairStrokes(distances, ink.strokes, order);
  uint32_t at = 0;
  for (uint32_t k = 0; k < ink.strokes; ++k) {
    // The ink's stroke that was paired with the template's stroke k.
    const uint32_t own = order[k];
    const uint32_t size = ink.stroke_sizes[own];
    // Strokes of 5, 7 and 4 points begin at 0, 5 and 12.
    const uint32_t first = std::accumulate(ink.stroke_sizes, ink.stroke_sizes + own, 0U);
    const SCRB::PackedInk& from = is_backwards[own][k] ? reversed : ink;
    arranged->stroke_sizes[k] = ink.stroke_sizes[own];
    for (uint32_t p = 0; p < size; ++p, ++at) {
      // The last of those strokes, written backwards, gives 15, 14, 13, 12. The copied points come
      // from the reversed ink, where it still begins at 12.
      points[at] = static_cast<uint8_t>(first + (is_backwards[own][k] ? size - 1 - p : p));
      arranged->outline.v[at] = from.outline.v[first + p];
      arranged->outline.v[kMostPoints + at] = from.outline.v[kMostPoints + first + p];
      arranged->slopes[at] = from.slopes[first + p];
    }
  }
  return points;
}

// Fills a table with the least sum up to each pair of points, then walks back from the last pair.
// An empty stroke gives an empty path.
void TemplatePool::FindPath(const SCRB::PackedPoint* points, uint32_t size, const SCRB::PackedInk& ink, uint32_t from,
                            uint32_t count, std::vector<Step>* path) {
  constexpr uint32_t kFar = 0xFFFFFFFF;
  const auto weight = [&](uint32_t i, uint32_t j) {
    return SCRB::QSLOPE_COST_TABLE[points[i] >> 16 & 7][ink.slopes[from + j]];
  };
  // Row and column 0 stand before the first points.
  std::array<std::array<uint32_t, kMostPoints + 1>, kMostPoints + 1> sums;
  // The far border keeps paths from starting anywhere but at the first pair, which alone takes 0
  // as its sum before. Each other pair has a real neighbour, so nothing is added to kFar and it
  // can't overflow.
  sums[0].fill(kFar);
  for (uint32_t i = 0; i < size; ++i) {
    sums[i + 1][0] = kFar;
    const int x = static_cast<int>(points[i] & 0xFF);
    const int y = static_cast<int>(points[i] >> 8 & 0xFF);
    for (uint32_t j = 0; j < count; ++j) {
      const int far = std::abs(x - ink.outline.v[from + j]) + std::abs(y - ink.outline.v[kMostPoints + from + j]);
      const uint32_t before = std::min({sums[i][j], sums[i][j + 1], sums[i + 1][j]});
      sums[i + 1][j + 1] = (i + j == 0 ? 0 : before) + static_cast<uint32_t>(far) * weight(i, j);
    }
  }
  path->clear();
  for (uint32_t i = size, j = count; i > 0 && j > 0;) {
    path->push_back(
        {static_cast<uint8_t>(i - 1), static_cast<uint8_t>(j - 1), static_cast<float>(weight(i - 1, j - 1))});
    const uint32_t across = sums[i - 1][j - 1];
    const uint32_t up = sums[i - 1][j];
    const uint32_t left = sums[i][j - 1];
    // On a tie the diagonal step wins, then the one along the template. The walk ends after the
    // pair of first points.
    if (i + j == 2 || (across <= up && across <= left)) {
      --i, --j;
    } else if (up <= left) {
      --i;
    } else {
      --j;
    }
  }
}

}  // namespace models
