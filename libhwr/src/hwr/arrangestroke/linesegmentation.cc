#include "hwr/arrangestroke/linesegmentation.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

#include "hwr/common/analyzer.h"
#include "hwr/common/normalizespace.h"

namespace kavrin::hwr {

namespace {

using Numbers = LineSegmentation::Numbers;

// Fewer strokes are one line.
constexpr uint32_t kMinStrokes = 12;
// The scaled ink: its largest width and height, and its largest characters. A page of many lines gets more, so that
// there are blank rows between them.
constexpr int32_t kScaledSize = 250;
constexpr int32_t kLargestPage = 2000;
constexpr int32_t kLeastCharSize = 13;
constexpr int32_t kScaledCharSize = 25;

// Copies the writing strokes that have points, each closed by a mark; numbers[k] is the k-th one's number in `trace`.
bool CopyWriting(const Trace& trace, Trace& ink, Numbers& numbers) {
  const ConstSegment strokes(trace, Trace::kAnyMark);
  if (!strokes.complete() || !ink.Reserve(size_t{trace.size()} + 1) || !numbers.Reserve(strokes.size())) return false;
  for (uint32_t i = 0; i < strokes.size(); ++i) {
    const Point& last = *strokes[i].end();
    if (Trace::IsMark(last) && last.y == Trace::kEndErase) continue;
    const uint32_t size = ink.size();
    for (const Point& p : strokes[i]) {
      if (!Trace::IsMark(p)) ink.PushBack(p);
    }
    if (!Trace::IsMark(last)) ink.PushBack(last);
    if (ink.size() == size) continue;
    ink.PushBack(Trace::Mark(Trace::IsMark(last) ? last.y | Trace::kEndStroke : Trace::kEndStroke));
    numbers.PushBack(static_cast<int32_t>(i));
  }
  return true;
}

bool LineToTraceArray(const MutableArray<Numbers>& lines, const Trace& ink, MutableArray<Trace>& out) {
  const ConstSegment strokes(ink, Trace::kAnyMark);
  if (!strokes.complete() || !out.Resize(lines.size())) return false;
  for (uint32_t i = 0; i < lines.size(); ++i) {
    size_t size = 0;
    for (const int32_t k : lines[i]) size += strokes[k].size() + size_t{1};
    if (!out[i].Reserve(size)) return false;
    for (const int32_t k : lines[i]) {
      out[i].Append(strokes[k].begin(), strokes[k].end());
      out[i].PushBack(Trace::Mark(Trace::kEndStroke));
    }
  }
  return true;
}

bool MakeSingleLine(const Trace& ink, uint32_t strokes, MutableArray<Numbers>& lines, MutableArray<Trace>& out) {
  lines.Clear();
  out.Clear();
  if (!lines.Resize(1) || !lines[0].Resize(strokes) || !out.Resize(1)) return false;
  std::iota(lines[0].begin(), lines[0].end(), 0);
  return out[0].Assign(ink);
}

Rect Bound(const Trace& trace) { return Trace::GetPointBound(trace.All()); }

Rect Bound(const Numbers& line, const MutableArray<Rect>& bounds) {
  Rect box = bounds[line[0]];
  for (const int32_t k : line) {
    const Rect& b = bounds[k];
    box = box.Union(b);
  }
  return box;
}

// Scales the trace by one of the two and puts its corner at (0, 0).
bool Fit(NormalizeSpace::Mode mode, int32_t width, int32_t height, Trace& trace) {
  NormalizeSpace normalize;
  normalize.mode = mode;
  normalize.target = {0, 0, width, height};
  if (normalize.Run(trace) != kSuccess) return false;
  trace.Move({0, 0, 0});
  return true;
}

// Moves the strokes of lines[from] to lines[into].
void MergeTwoLine(MutableArray<Numbers>& lines, uint32_t into, uint32_t from) {
  // Without memory the line stays by itself, in place of being lost.
  if (!lines[into].Append(lines[from])) return;
  std::sort(lines[into].begin(), lines[into].end());
  lines.Erase(&lines[from]);
}

}  // namespace

int32_t LineSegmentation::Run(const Trace& trace, MutableArray<Trace>& lines) {
  lines_.Clear();
  Trace ink;
  Numbers numbers;
  if (!CopyWriting(trace, ink, numbers) || ink.empty()) return 1;
  MutableArray<Trace> result;
  const bool split = numbers.size() >= kMinStrokes && Split(ink) && LineToTraceArray(lines_, ink, result);
  if (!split && !MakeSingleLine(ink, numbers.size(), lines_, result)) return 1;
  for (Numbers& line : lines_) {
    for (int32_t& k : line) k = numbers[k];
  }
  lines.Swap(result);
  return 0;
}

int32_t LineSegmentation::RunFewStrokes(const Trace& trace, MutableArray<Trace>& lines) {
  Trace ink;
  Numbers numbers;
  if (!CopyWriting(trace, ink, numbers) || numbers.size() >= kMinStrokes) return 1;
  const bool split = (Split(ink) && lines_.size() > 1) || (SplitAtBlankRows(ink, 0) && lines_.size() > 1);
  return split && LineToTraceArray(lines_, ink, lines) ? 0 : 1;
}

int32_t LineSegmentation::RunStacked(const Trace& trace, MutableArray<Trace>& lines) {
  // The parts of a letter stand closer than this share of their height, lines don't.
  constexpr int32_t kLineGapPercent = 50;
  Trace ink;
  Numbers numbers;
  const bool split = CopyWriting(trace, ink, numbers) && SplitAtBlankRows(ink, kLineGapPercent) && lines_.size() > 1;
  return split && LineToTraceArray(lines_, ink, lines) ? 0 : 1;
}

int32_t LineSegmentation::Run(Trace* trace, Numbers* order) {
  MutableArray<Trace> lines;
  if (trace == nullptr || order == nullptr || Run(*trace, lines) != 0) return 1;
  Trace ink;
  Numbers numbers;
  for (uint32_t i = 0; i < lines.size(); ++i) {
    lines[i].back().y |= Trace::kEndLine;
    if (!ink.Append(lines[i]) || !numbers.Append(lines_[i])) return 1;
  }
  trace->Swap(ink);
  order->Swap(numbers);
  return 0;
}

bool LineSegmentation::Split(const Trace& ink) {
  Trace scaled(ink);
  if (!Normalize(scaled)) return false;
  int32_t char_size = EstimateCharSize(scaled);
  if (char_size == 0 || (char_size > kScaledCharSize && !Normalize(scaled, char_size))) return false;
  // A free band above the ink, for paths.
  scaled.Move({0, Margin(char_size) + 1, 0});

  Trace centres;
  CostMatrix matrix;
  Numbers starts;
  if (!AnalyzeCenterOfGravityTrace(scaled, centres) || !GetCostMatrix(scaled, centres, char_size, matrix) ||
      !FindPathStartingPoint(scaled, char_size, starts)) {
    return false;
  }
  MutableArray<Numbers> paths;
  for (const int32_t start : starts) {
    Numbers path;
    if (FindSegmentationPath(start, char_size, matrix, path) && !paths.PushBack(std::move(path))) return false;
  }
  if (paths.empty()) return false;

  const ConstSegment strokes(scaled, Trace::kAnyMark);
  MutableArray<Rect> bounds;
  if (!strokes.complete() || !bounds.Resize(strokes.size()) || !SeperateLine(paths, centres, lines_)) return false;
  for (uint32_t i = 0; i < strokes.size(); ++i) Trace::GetBound(strokes[i], bounds[i]);
  MergeLine(lines_, char_size, bounds);
  return true;
}

bool LineSegmentation::SplitAtBlankRows(const Trace& ink, int32_t gap_percent) {
  // Nobody writes more; a scribble of dots has them.
  constexpr uint32_t kMaxBands = 100;
  const ConstSegment strokes(ink, Trace::kAnyMark);
  MutableArray<std::pair<Rect, int32_t>> downward;
  if (!strokes.complete() || !downward.Reserve(strokes.size())) return false;
  for (uint32_t i = 0; i < strokes.size(); ++i) {
    downward.PushBack({Trace::GetPointBound(strokes[i]), static_cast<int32_t>(i)});
  }
  std::sort(downward.begin(), downward.end(), [](const auto& a, const auto& b) {
    return std::pair(a.first.top, a.second) < std::pair(b.first.top, b.second);
  });

  // What no blank row parts.
  struct Band {
    int64_t top;
    int64_t bottom;
    int64_t width;  // of the widest stroke
    Numbers strokes;
  };
  MutableArray<Band> bands;
  for (const auto& [box, stroke] : downward) {
    if (bands.empty() || box.top > bands.back().bottom + 1) {
      if (bands.size() == kMaxBands || !bands.PushBack({box.top, box.bottom, 0, {}})) return false;
    }
    Band& band = bands.back();
    band.bottom = std::max<int64_t>(band.bottom, box.bottom);
    band.width = std::max(band.width, box.Width());
    if (!band.strokes.PushBack(stroke)) return false;
  }

  // Join the closest two that can't be lines, until all can.
  while (bands.size() > 1) {
    int64_t tallest = 0;
    for (const Band& band : bands) tallest = std::max(tallest, band.bottom - band.top);
    const auto is_part = [&](const Band& band) {
      return 3 * (band.bottom - band.top) <= std::max(band.width, tallest);
    };
    const auto gap = [&](uint32_t i) { return bands[i].top - bands[i - 1].bottom; };
    uint32_t closest = 0;
    for (uint32_t i = 1; i < bands.size(); ++i) {
      const Band& a = bands[i - 1];
      const Band& b = bands[i];
      const int64_t height = std::max(a.bottom - a.top, b.bottom - b.top);
      const bool joins = is_part(a) || is_part(b) || 100 * gap(i) < gap_percent * height;
      if (joins && (closest == 0 || gap(i) < gap(closest))) closest = i;
    }
    if (closest == 0) break;
    Band& into = bands[closest - 1];
    const Band& from = bands[closest];
    if (!into.strokes.Append(from.strokes)) return false;
    into.bottom = from.bottom;
    into.width = std::max(into.width, from.width);
    bands.Erase(&bands[closest]);
  }

  lines_.Clear();
  for (Band& band : bands) {
    std::sort(band.strokes.begin(), band.strokes.end());
    if (!lines_.PushBack(std::move(band.strokes))) return false;
  }
  return true;
}

int32_t LineSegmentation::EstimateCharSize(const Trace& trace) {
  const ConstSegment strokes(trace, Trace::kEndStroke);
  MutableArray<int64_t> heights;
  (void)heights.Reserve(strokes.size());
  for (const ConstRange& stroke : strokes) heights.PushBack(Trace::GetPointBound(stroke).Height());
  if (heights.size() > 1) {
    int64_t* const half = heights.begin() + heights.size() / 2;
    std::nth_element(heights.begin(), half, heights.end());
    const int64_t mean = std::accumulate(half, heights.end(), int64_t{0}) / (heights.end() - half);
    if (mean != 0) return ClampToInt32(mean);
  }
  return ClampToInt32(Bound(trace).Height());
}

bool LineSegmentation::Normalize(Trace& trace) {
  const Rect box = Bound(trace);
  const int64_t side = std::max(box.Width(), box.Height());
  const int64_t char_size = std::max(EstimateCharSize(trace), 1);
  const int64_t wanted = side * kLeastCharSize / char_size;
  const auto size = static_cast<int32_t>(std::clamp<int64_t>(wanted, kScaledSize, kLargestPage));
  if (box.Width() > size && !Fit(NormalizeSpace::kFitWidth, size, size, trace)) return false;
  return Bound(trace).Height() <= size || Fit(NormalizeSpace::kFitHeight, size, size, trace);
}

bool LineSegmentation::Normalize(Trace& trace, int32_t& char_size) {
  const Rect box = Bound(trace);
  const int64_t width = box.Width() * kScaledCharSize / char_size;
  const int64_t height = box.Height() * kScaledCharSize / char_size;
  // Two thirds of a character.
  if (std::min(width, height) * 15 <= kScaledSize) return false;
  if (!Fit(NormalizeSpace::kFitHeight, ClampToInt32(width), ClampToInt32(height), trace)) return false;
  char_size = kScaledCharSize;
  return true;
}

bool LineSegmentation::SeperateLine(const MutableArray<Numbers>& paths, const Trace& centres,
                                    MutableArray<Numbers>& lines) {
  lines.Clear();
  if (!lines.Resize(paths.size() + size_t{1})) return false;
  int32_t stroke = 0;
  for (const Point& centre : centres) {
    if (Trace::IsMark(centre)) continue;
    // Paths may cross, so this is no binary search. A centre that is neither above the first path nor below the last
    // always has a neighbouring pair around it.
    const auto is_above = [&](uint32_t path) { return centre.y < paths[path][centre.x]; };
    uint32_t line = 0;
    if (!is_above(0)) {
      line = paths.size();
      if (is_above(paths.size() - 1)) {
        for (line = 1; is_above(line - 1) || !is_above(line);) ++line;
      }
    }
    if (!lines[line].PushBack(stroke++)) return false;
  }
  return true;
}

void LineSegmentation::MergeLine(MutableArray<Numbers>& lines, int32_t char_size, const MutableArray<Rect>& bounds) {
  const auto is_small = [&](int32_t k) {
    return bounds[k].Width() * 3 <= char_size && bounds[k].Height() * 3 <= char_size;
  };
  const auto all_small = [&](const Numbers& line) { return std::all_of(line.begin(), line.end(), is_small); };

  lines.Erase(std::remove_if(lines.begin(), lines.end(), [](const Numbers& line) { return line.empty(); }),
              lines.end());
  // Dots and accents belong to the line below, at the end to the one above.
  for (uint32_t i = 0; i + 1 < lines.size();) {
    const uint32_t count = lines.size();
    if (all_small(lines[i])) MergeTwoLine(lines, i + 1, i);
    if (lines.size() == count) ++i;
  }
  if (lines.size() > 1 && all_small(lines.back())) MergeTwoLine(lines, lines.size() - 2, lines.size() - 1);

  for (uint32_t i = 0; i + 1 < lines.size();) {
    const uint32_t count = lines.size();
    if (IsSameLine(lines[i], lines[i + 1], char_size, bounds)) MergeTwoLine(lines, i, i + 1);
    i = lines.size() == count ? i + 1 : 0;
  }
}

bool LineSegmentation::IsSameLine(const Numbers& a, const Numbers& b, int32_t char_size,
                                  const MutableArray<Rect>& bounds) {
  const Rect first = Bound(a, bounds);
  const Rect second = Bound(b, bounds);
  const int32_t gap_x = std::max(first.left, second.left) - 1 - std::min(first.right, second.right);
  const int32_t gap_y = std::max(first.top, second.top) - 1 - std::min(first.bottom, second.bottom);
  // Above each other by half a character, or apart in height.
  if (2 * gap_x <= -char_size || gap_y > 0) return false;
  const int32_t dx = (first.left + first.right - second.left - second.right) / 2;
  const int32_t dy = (first.top + first.bottom - second.top - second.bottom) / 2;
  return std::abs(dy) * 4 < std::abs(dx);
}

}  // namespace kavrin::hwr
