// Two ways lead to the grid. The plain one (types 1 to 3) puts the centre of gravity into the middle and stretches what
// lies on either side of it up to the edge. The other (types 4 and 5) measures how far the ink spreads about its centre
// and scales by that, so that a single long stroke doesn't shrink all others.

#include "line_engine/character/prepare.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "line_engine/base.h"
#include "line_engine/limits.h"

namespace line_engine {

namespace {

using Map = std::array<uint8_t, kInkSide>;

void Apply(const Map& x, const Map& y, InkPoint* ink) {
  for (; !ink->IsInkEnd(); ink++) {
    if (!ink->IsMark()) *ink = {x[ink->x], y[ink->y]};
  }
}

// Maps from to to linearly onto low to high.
void MapInterval(Map* map, int from, int to, int low, int high) {
  const int length = to - from;
  for (int v = std::max(from, 0); v <= std::min(to, kInkSide - 1); v++) {
    (*map)[v] = static_cast<uint8_t>(length ? low + (length / 2 + (v - from) * (high - low)) / length : 31);
  }
}

void MapAboutCenter(Map* map, int low, int high, int pad, int64_t sum, int64_t weight) {
  if (low == high) {
    (*map)[low] = 31;
    return;
  }
  const int center = static_cast<int>((weight / 2 + sum) / weight);
  MapInterval(map, low - pad, center, 1, 31);
  MapInterval(map, center, high + pad, 31, 62);
}

int NormalizeByCenter(InkPoint* ink) {
  InkBox box;
  const int strokes = MeasureInk(ink, kMaxCharacterPoints, &box);
  const int width = box.Width(), height = box.Height();
  if (!strokes || (strokes == 1 && width < 2 && height < 2)) return 0;

  int64_t sum_x = 0, sum_y = 0, weight = 0;
  for (const InkPoint* p = ink; !p->IsInkEnd(); p++) {
    if (p->IsMark()) continue;
    const InkPoint& next = p[1];
    if (next.IsMark()) {
      sum_x += 2 * p->x;
      sum_y += 2 * p->y;
      weight += 2;
      continue;
    }
    const int length = std::max(std::abs(next.x - p->x), std::abs(next.y - p->y)) + 1;
    sum_x += (p->x + next.x) * length - 2 * next.x;
    sum_y += (p->y + next.y) * length - 2 * next.y;
    weight += 2 * length - 2;
  }
  Map x{}, y{};
  MapAboutCenter(&x, box.left, box.right, std::max(height - 2 * width, 0) / 2, sum_x, weight);
  MapAboutCenter(&y, box.top, box.bottom, std::max(width - 2 * height, 0) / 2, sum_y, weight);
  Apply(x, y, ink);
  return strokes;
}

// How much ink lies at each coordinate of an axis. Shares of whole intervals come in first; what is kept until they are
// summed up is the difference to the coordinate before.
class Profile {
 public:
  void AddSegment(int from, int to, int weight) {
    const int low = std::min(from, to), span = std::abs(to - from) + 1;
    Add(low, low + span, (span / 2 + weight) / span);
  }
  void AddPoint(int at, int weight) { Add(at, at + 1, weight); }

  struct Spread {
    int center;
    int spread;
  };
  Spread Measure(int low, int high, int factor, int offset, int least) const {
    int64_t share = 0, mass = 0, moment = 0, square = 0;
    for (int v = low; v <= high; v++) {
      share += m_steps[v];
      mass += share;
      moment += share * v;
      square += share * (v * v);
    }
    if (!mass) return {low, least};
    const int64_t center = (moment + mass / 2) / mass;
    square += center * (center * mass - 2 * moment);
    const int spread = SquareRoot(static_cast<int32_t>((square + mass / 2) / mass) * factor) + offset;
    return {static_cast<int>(center), spread < 1 ? least : spread};
  }

 private:
  void Add(int from, int to, int share) {
    m_steps[from] += share;
    m_steps[to] -= share;
  }

  std::array<int32_t, kInkSide + 1> m_steps{};
};

// Cells of an axis of the grid, so many to a spread, with the centre in the middle.
Map MapSpread(int low, int high, const Profile::Spread& spread, int middle, int edge, int scale) {
  Map map{};
  if (low == high) {
    map[low] = static_cast<uint8_t>(middle);
    return map;
  }
  // (scale * distance) / spread, step by step.
  const int step = scale / spread.spread, step_rest = scale % spread.spread;
  int cell = 0, rest = 0;
  for (int d = 0; d <= std::max(high - spread.center, spread.center - low); d++) {
    if (spread.center - d >= low) map[spread.center - d] = static_cast<uint8_t>(std::max(middle - cell, edge));
    if (spread.center + d <= high) map[spread.center + d] = static_cast<uint8_t>(std::min(middle + cell, 63 - edge));
    cell += step;
    rest += step_rest;
    if (rest >= spread.spread) {
      rest -= spread.spread;
      cell++;
    }
  }
  return map;
}

int NormalizeBySpread(const Script& script, bool wide, InkPoint* ink) {
  const int weight = wide ? 16 : 8;
  InkBox box;
  const int strokes = MeasureInk(ink, kMaxCharacterPoints, &box);
  if (!strokes || (strokes == 1 && box.Width() < 2 && box.Height() < 2)) return 0;

  Profile profile_x, profile_y;
  const int end_weight = script.segments_share_ends ? -weight : 0;
  const InkPoint *last = nullptr, *first = nullptr;
  int length = 2, points = 0;
  for (const InkPoint* p = ink; !p->IsInkEnd(); p++) {
    if (p->IsMark()) continue;
    points++;
    if (last) {
      const int steps = std::max(std::abs(p->x - last->x), std::abs(p->y - last->y)) + 1;
      profile_x.AddSegment(last->x, p->x, steps * weight);
      profile_y.AddSegment(last->y, p->y, steps * weight);
      profile_x.AddPoint(p->x, end_weight);
      profile_y.AddPoint(p->y, end_weight);
      length += steps;
    } else {
      first = p;
    }
    last = p;
  }
  profile_x.AddPoint(last->x, weight);
  profile_y.AddPoint(last->y, weight);
  if (!script.segments_share_ends) {
    profile_x.AddPoint(first->x, weight);
    profile_y.AddPoint(first->y, weight);
  }
  if (wide) {
    // Points stand close where the pen was slow, in corners and short strokes.
    const int share = static_cast<uint16_t>(weight * length / points);
    for (const InkPoint* p = ink; !p->IsInkEnd(); p++) {
      if (p->IsMark()) continue;
      profile_x.AddPoint(p->x, share);
      profile_y.AddPoint(p->y, share);
    }
  }

  const int factor = wide ? script.spread_factor : 19, offset = wide ? 0 : 4, least = wide ? 32 : 4;
  Profile::Spread x = profile_x.Measure(box.left, box.right, factor, offset, least);
  Profile::Spread y = profile_y.Measure(box.top, box.bottom, factor, offset, least);
  int& small = x.spread <= y.spread ? x.spread : y.spread;
  const int large = std::max(x.spread, y.spread);
  if (wide) {
    small = std::max(small, large * 47 / 64);
  } else {
    small += std::max(large - 2 * small, 0) / 2;
  }

  const int middle = wide ? 32 : 31, edge = wide ? 0 : 1, scale = wide ? script.spread_scale : 64;
  Apply(MapSpread(box.left, box.right, x, middle, edge, scale), MapSpread(box.top, box.bottom, y, middle, edge, scale),
        ink);
  return strokes;
}

}  // namespace

int CleanInk(const InkPoint* ink, std::span<InkPoint> clean) {
  // Room for the second point of a dot and the two marks.
  const size_t room = clean.size() - 3;
  size_t size = 0;
  int strokes = 0;
  while (strokes < kMaxStrokes && !ink->IsInkEnd() && size < room) {
    const size_t start = size;
    for (; !ink->IsMark() && size < room; ink++) {
      if (size == start || clean[size - 1] != *ink) clean[size++] = *ink;
    }
    while (ink->IsStrokeEnd()) ink++;
    if (size == start) continue;
    if (size == start + 1) {
      clean[size] = clean[start];
      size++;
    }
    clean[size++] = kStrokeEnd;
    strokes++;
  }
  clean[size] = kInkEnd;
  FitInk(clean.data(), kInkSide);
  return strokes;
}

void FitInk(InkPoint* ink, int side) {
  InkBox box;
  if (!MeasureInk(ink, kMaxCharacterPoints, &box)) return;
  if (box.left >= 0 && box.top >= 0 && box.right < side && box.bottom < side) return;
  const int extent = std::max(box.Width(), box.Height()), room = std::min(extent, side - 2);
  const int center_x = (box.left + box.right) >> 1, center_y = (box.top + box.bottom) >> 1;
  for (; !ink->IsInkEnd(); ink++) {
    if (ink->IsMark()) continue;
    ink->x = static_cast<uint16_t>((ink->X() - center_x) * room / extent + side / 2);
    ink->y = static_cast<uint16_t>((ink->Y() - center_y) * room / extent + side / 2);
  }
}

int NormalizeInk(const Script& script, int type, InkPoint* ink) {
  if (type < 1 || type > kFeatureTypes) return 0;
  return type < 4 ? NormalizeByCenter(ink) : NormalizeBySpread(script, type == 5, ink);
}

}  // namespace line_engine
