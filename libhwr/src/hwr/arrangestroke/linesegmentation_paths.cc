// The grid of costs and the paths between the lines.

#include <algorithm>
#include <cstdlib>
#include <numeric>

#include "hwr/arrangestroke/linesegmentation.h"
#include "hwr/common/analyzer.h"
#include "porting/math.h"

namespace kavrin::hwr {

namespace {

using Numbers = LineSegmentation::Numbers;
using CostMatrix = LineSegmentation::CostMatrix;
using Valley = LineSegmentation::Valley;

constexpr int32_t kUnreachable = 0x1000000;
// For the space between strokes of one word.
constexpr int32_t kGapCost = 1000;

int32_t Distance(const Point& a, const Point& b) { return Math::Hypot(std::abs(a.x - b.x), std::abs(a.y - b.y)); }

// The pen's way from the stroke before to stroke i.
int32_t Gap(const Segment& strokes, uint32_t i) { return Distance(*(strokes[i - 1].end() - 1), *strokes[i].begin()); }

Point Centre(const Range& stroke) {
  int64_t x = 0;
  int64_t y = 0;
  for (const Point& p : stroke) {
    x += p.x;
    y += p.y;
  }
  return {static_cast<int32_t>(x / stroke.size()), static_cast<int32_t>(y / stroke.size()), 0};
}

// The longest gap inside a group: the mean of the largest third.
bool GetTemporalLineSegmentTh(const Segment& strokes, int32_t& threshold) {
  Numbers gaps;
  if (!gaps.Reserve(strokes.size())) return false;
  for (uint32_t i = 1; i < strokes.size(); ++i) gaps.PushBack(Gap(strokes, i));
  int32_t* const third = gaps.begin() + gaps.size() * 2 / 3;
  std::nth_element(gaps.begin(), third, gaps.end());
  threshold = static_cast<int32_t>(std::accumulate(third, gaps.end(), int64_t{0}) / (gaps.end() - third));
  return true;
}

// The mean length of a stroke.
bool GetTemporalStrokeLength(const Segment& strokes, int32_t& length) {
  Numbers steps;
  int64_t total = 0;
  for (const Range& stroke : strokes) {
    if (Analyzer::GetDistance(stroke, steps) != kSuccess) return false;
    total = std::accumulate(steps.begin(), steps.end(), total);
  }
  length = static_cast<int32_t>(total / strokes.size());
  return true;
}

// A line for each group: through its strokes, from edge to edge, at the height of their centres.
bool MakeGravityLines(const Segment& strokes, const Trace& centres, Trace& lines) {
  const Point* centre = centres.begin();
  for (const Range& stroke : strokes) {
    if (Trace::IsMark(*centre)) {
      if (!Analyzer::CloseStroke(lines)) return false;
      ++centre;
    }
    Rect box;
    Trace::GetBound(stroke, box);
    if (!lines.PushBack({box.left, centre->y, 0})) return false;
    if (box.right != box.left && !lines.PushBack({box.right, centre->y, 0})) return false;
    ++centre;
  }
  return Analyzer::CloseStroke(lines);
}

template <typename Image>
bool Draw(Trace& trace, int32_t width, int32_t height, Image& image) {
  const Segment strokes(trace, Trace::kAnyMark);
  return strokes.complete() && image.Resize(width, height) &&
         Analyzer::DrawTraceToImage(trace, strokes, image, false, 1) == kSuccess;
}

// How far the nearest ink lies from a pixel, looking both ways at once: up to `reach` - 1 pixels and no further than
// the nearer border. `reach` when there is none. The pixel is the index-th of `count`, which lie `stride` apart.
int32_t NearestInk(const uint8_t* pixel, ptrdiff_t stride, int32_t index, int32_t count, int32_t reach) {
  const int32_t limit = std::min(reach, std::min(index, count - 1 - index) + 1);
  for (int32_t k = 0; k < limit; ++k) {
    if (pixel[k * stride] != 0 || pixel[-k * stride] != 0) return k;
  }
  return reach;
}

// Makes the space dear between two strokes that follow each other in a row or column, when at most `tolerance` strokes
// were written in between. The second stroke doesn't begin the next pair.
void AddGaps(const int32_t* strokes, ptrdiff_t stride, int32_t count, int32_t tolerance, int32_t* costs) {
  for (int32_t i = 0; i < count;) {
    if (strokes[i * stride] == 0) {
      ++i;
      continue;
    }
    int32_t next = i + 1;
    while (next < count && strokes[next * stride] == 0) ++next;
    if (next == count) return;
    if (std::abs(strokes[next * stride] - strokes[i * stride]) <= tolerance) {
      for (; i < next; ++i) costs[i * stride] += kGapCost;
    }
    i = next + 1;
  }
}

}  // namespace

bool LineSegmentation::AnalyzeCenterOfGravityTrace(const Trace& trace, Trace& centres) {
  Trace copy(trace);
  const Segment strokes(copy, Trace::kAnyMark);
  int32_t gap = 0;
  int32_t length = 0;
  if (strokes.size() < 2 || !strokes.complete() || !GetTemporalLineSegmentTh(strokes, gap) ||
      !GetTemporalStrokeLength(strokes, length)) {
    return false;
  }
  const int32_t longest = std::min(gap, length);
  centres.Clear();
  for (uint32_t i = 0; i < strokes.size(); ++i) {
    if (i > 0 && Gap(strokes, i) > longest && !Analyzer::CloseStroke(centres)) return false;
    if (!centres.PushBack(Centre(strokes[i]))) return false;
  }
  return Analyzer::CloseStroke(centres);
}

bool LineSegmentation::GetCostMatrix(Trace& trace, const Trace& centres, int32_t char_size, CostMatrix& matrix) {
  const int32_t margin = Margin(char_size);
  Rect bound;
  Trace::GetBound(trace.All(), bound);
  const int32_t width = bound.right + 1;
  const int32_t height = bound.bottom + 1 + margin;

  const Segment strokes(trace, Trace::kAnyMark);
  Trace gravity;
  Analyzer::Image lines;
  Analyzer::Image ink;
  Analyzer::IntImage numbers;
  // How far the nearest ink in its row lies from each pixel.
  MutableArray<int32_t> distances;
  const size_t size = static_cast<size_t>(width) * height;
  matrix.cells.Clear();
  if (!strokes.complete() || !MakeGravityLines(strokes, centres, gravity) || !Draw(gravity, width, height, lines) ||
      !Draw(trace, width, height, ink) || !Draw(trace, width, height, numbers) || !distances.Resize(size) ||
      !matrix.cells.Resize(size)) {
    return false;
  }
  matrix.width = width;
  matrix.height = height;

  size_t at = 0;
  for (int32_t row = 0; row < height; ++row) {
    for (int32_t column = 0; column < width; ++column, ++at) {
      distances[at] = NearestInk(&ink.pixels[at], 1, column, width, margin);
    }
  }
  at = 0;
  for (int32_t row = 0; row < height; ++row) {
    for (int32_t column = 0; column < width; ++column, ++at) {
      int32_t cost = 4 * (margin - NearestInk(&lines.pixels[at], width, row, height, margin));
      // Ink at the same height or below. Cells under a line of ink stay cheap, so the path runs close to it.
      int32_t above_ink = 0;
      for (int32_t k = 0; k < std::min(margin / 2, height - row); ++k) {
        const int32_t distance = distances[at + static_cast<size_t>(k) * width];
        if (distance < margin) above_ink = std::max(above_ink, 2 * (margin - k) - distance);
      }
      cost += above_ink;
      if (lines.pixels[at] != 0) cost += CostMatrix::kInk;
      if (ink.pixels[at] != 0) cost += CostMatrix::kInk;
      matrix.cells[at] = cost;
    }
  }
  for (int32_t row = 0; row < height; ++row) {
    const size_t first = static_cast<size_t>(row) * width;
    AddGaps(&numbers.pixels[first], 1, width, 5, &matrix.cells[first]);
  }
  for (int32_t column = 0; column < width; ++column) {
    AddGaps(&numbers.pixels[column], width, height, 3, &matrix.cells[column]);
  }
  return true;
}

bool LineSegmentation::FindPathStartingPoint(const Trace& trace, int32_t char_size, Numbers& starts) {
  Trace strip;
  Numbers profile;
  if (!CutTrace(trace, {0, 35}, strip) ||
      Analyzer::Histogram(strip, Segment(strip, Trace::kAnyMark), Analyzer::kAxisY, profile, false, 1) != kSuccess) {
    return false;
  }
  Rect bound;
  Trace::GetBound(trace.All(), bound);
  MutableArray<Valley> valleys;
  if (!profile.Resize(bound.bottom + 1 + Margin(char_size), 0) || Analyzer::SmoothValues(profile) != kSuccess ||
      !GetValleyPosition(profile, 0, profile.size(), valleys) || valleys.empty()) {
    return false;
  }

  // Over two characters without a white row, there may be one that is only paler than its neighbours.
  MutableArray<Valley> inner;
  for (bool found = true; found;) {
    found = false;
    for (uint32_t i = 1; i < valleys.size(); ++i) {
      const int32_t last = valleys[i - 1].second;
      const int32_t next = valleys[i].first;
      if (next - last <= 2 * char_size) continue;
      inner.Clear();
      if (!GetValleyPosition(profile, last + 1, next, inner)) return false;
      const auto narrower = [](const Valley& a, const Valley& b) { return a.second - a.first < b.second - b.first; };
      const Valley* widest = std::max_element(inner.begin(), inner.end(), narrower);
      if (widest == inner.end() || widest->first == widest->second) continue;
      if (!valleys.Insert(&valleys[i], widest, widest + 1)) return false;
      ++i;
      found = true;
    }
  }
  return GetStartPosition(profile, valleys, char_size, starts);
}

bool LineSegmentation::CutTrace(const Trace& in, const Pair<int32_t, int32_t>& range, Trace& out) {
  Rect bound;
  Trace::GetBound(in.All(), bound);
  const int32_t left = (range.first * bound.right + (100 - range.first) * bound.left) / 100;
  const int32_t right = (range.second * bound.right + (100 - range.second) * bound.left) / 100;
  const auto is_inside = [&](const Point& p) { return left <= p.x && p.x <= right; };

  const ConstSegment strokes(in, Trace::kAnyMark);
  if (!strokes.complete()) return false;
  out.Clear();
  for (const ConstRange& stroke : strokes) {
    for (const Point& p : stroke) {
      const Point& before = &p == stroke.begin() ? p : *(&p - 1);
      if (is_inside(p) != is_inside(before)) {
        const int32_t x = std::min(p.x, before.x) < left ? left : right;
        if (!out.PushBack({x, p.y + (x - p.x) * (p.y - before.y) / (p.x - before.x), 0})) return false;
        if (!is_inside(p) && !Analyzer::CloseStroke(out)) return false;
      }
      if (is_inside(p) && !out.PushBack(p)) return false;
    }
    if (!stroke.empty() && is_inside(*(stroke.end() - 1)) && !Analyzer::CloseStroke(out)) return false;
  }
  return true;
}

bool LineSegmentation::GetValleyPosition(const Numbers& values, int32_t from, int32_t to,
                                         MutableArray<Valley>& valleys) {
  Numbers part;
  if (!part.Append(values.begin() + from, values.begin() + to)) return false;
  // Where all rows are alike, only white ones are a valley.
  int32_t threshold = 0;
  if (!Analyzer::GetThreshold(part, threshold)) return false;
  for (int32_t i = from; i < to; ++i) {
    if (values[i] > threshold) continue;
    const int32_t first = i;
    while (i + 1 < to && values[i + 1] <= threshold) ++i;
    if (!valleys.PushBack({first, i})) return false;
  }
  return true;
}

bool LineSegmentation::GetStartPosition(const Numbers& profile, const MutableArray<Valley>& valleys, int32_t char_size,
                                        Numbers& starts) {
  const int32_t high = char_size * 220 / 100;
  for (const auto& [first, last] : valleys) {
    const int32_t lines = (last + 1 - first) / high;
    if (lines == 0) {
      const int32_t middle = (first + last) / 2;
      const int32_t* lowest = std::min_element(&profile[first], &profile[last] + 1);
      if (!starts.PushBack(profile[middle] == *lowest ? middle : lowest - profile.begin())) return false;
      continue;
    }
    const int32_t parts = lines + 2;
    const auto border = [&, a = first, b = last](int32_t i) { return (b * i + a * (parts - i)) / parts; };
    for (int32_t i = 0; i < parts; ++i) {
      if (!starts.PushBack((border(i) + border(i + 1)) / 2)) return false;
    }
  }
  return true;
}

bool LineSegmentation::FindSegmentationPath(int32_t start, int32_t char_size, const CostMatrix& matrix, Numbers& path) {
  // The path keeps to a window of rows around its start.
  const int32_t top = std::max(0, start - 10 * char_size);
  const int32_t rows = std::min(start + 1 + 10 * char_size, matrix.height) - top;
  const int32_t width = matrix.width;
  // The cheapest way to each cell, column by column.
  Numbers sums;
  Numbers costs;
  if (!sums.Resize(static_cast<size_t>(width) * rows, kUnreachable) || !costs.Resize(rows) || !path.Resize(width)) {
    return false;
  }
  const auto sum = [&](int32_t column) { return &sums[static_cast<size_t>(column) * rows]; };

  // It begins straight, as long as a character's height above and below is free.
  const int32_t near_top = std::max(top, start - char_size);
  const int32_t near_bottom = std::min(start + char_size, top + rows);
  const auto is_free = [&](int32_t column) {
    for (int32_t row = near_top; row < near_bottom; ++row) {
      if (matrix.At(row, column) > 0) return false;
    }
    return true;
  };
  int32_t column = 1;
  sum(0)[start - top] = matrix.At(start, 0);
  for (; column < width && is_free(column); ++column) sum(column)[start - top] = 0;

  for (; column < width; ++column) {
    for (int32_t r = 0; r < rows; ++r) costs[r] = matrix.At(top + r, column);
    const int32_t* before = sum(column - 1);
    int32_t* now = sum(column);
    for (int32_t r = 0; r < rows; ++r) {
      // A step to the next row passes both cells, and costs 2 by itself.
      int32_t best = before[r] + costs[r];
      if (r > 0) best = std::min(best, before[r - 1] + 2 + costs[r - 1] + costs[r]);
      if (r + 1 < rows) best = std::min(best, before[r + 1] + 2 + costs[r + 1] + costs[r]);
      now[r] = std::min(best + costs[r], kUnreachable);
    }
    if (*std::min_element(now, now + rows) >= CostMatrix::kInk) return false;
  }

  const int32_t* last = sum(width - 1);
  int32_t row = static_cast<int32_t>(std::min_element(last, last + rows) - last);
  for (column = width - 1; column >= 0; --column) {
    const int32_t* now = sum(column);
    if (column < width - 1) {
      row = static_cast<int32_t>(std::min_element(now + std::max(0, row - 1), now + std::min(row + 2, rows)) - now);
    }
    if (now[row] >= CostMatrix::kInk) return false;
    path[column] = top + row;
  }
  return true;
}

}  // namespace kavrin::hwr
