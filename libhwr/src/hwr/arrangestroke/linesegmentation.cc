#include "hwr/arrangestroke/linesegmentation.h"

#include <algorithm>
#include <numeric>

namespace kavrin::hwr {

namespace {

using Numbers = LineSegmentation::Numbers;

// So many strokes may be one sign, such as "=" or "%".
constexpr uint32_t kSignStrokes = 3;
// Ink of so few strokes that can't be read as one line may be two short ones.
constexpr uint32_t kFewStrokes = 11;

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

}  // namespace

int32_t LineSegmentation::Run(const Trace& trace, MutableArray<Trace>& lines, LineForm form) {
  lines_.Clear();
  Trace ink;
  Numbers numbers;
  if (!CopyWriting(trace, ink, numbers) || ink.empty()) return 1;
  MutableArray<Trace> result;
  const bool may_be_sign = form != kJoined && numbers.size() <= kSignStrokes;
  const bool split = (may_be_sign ? SplitDigits(ink, form) : Split(ink, form)) && LineToTraceArray(lines_, ink, result);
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
  const bool split = CopyWriting(trace, ink, numbers) && numbers.size() <= kFewStrokes && SplitAtBlankRows(ink, 0) &&
                     lines_.size() > 1;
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

bool LineSegmentation::Split(const Trace& ink, LineForm form) {
  // The parts of a letter stand closer than this share of their height, lines don't.
  constexpr int32_t kLineGapPercent = 50;
  MutableArray<Numbers> lines;
  const bool found = FindLines(ink, form, lines);
  // Short lines of such characters as 一 look like parts of one.
  if (form == kStacked && SplitAtBlankRows(ink, kLineGapPercent) && lines_.size() > lines.size()) return true;
  lines_.Swap(lines);
  return found;
}

bool LineSegmentation::SplitDigits(const Trace& ink, LineForm form) {
  constexpr int32_t kLeastGap = 25;     // percent of the higher one
  constexpr int32_t kMostGap = 80;      // the dots of a colon stand farther apart
  constexpr int32_t kLeastHeight = 70;  // less is the dot of an i, which may be as long as the stem where both are thin
  constexpr int32_t kNeverEnough = 1000000;
  // The parts of these stand as far apart, but for bars.
  if (form == kStacked) return SplitAtBlankRows(ink, kNeverEnough) && lines_.size() > 1;
  if (form == kAlone || !SplitAtBlankRows(ink, kLeastGap)) return false;
  const ConstSegment strokes(ink, Trace::kAnyMark);
  if (!strokes.complete()) return false;
  const auto bound = [&](const Numbers& line) {
    Rect box = Trace::GetPointBound(strokes[line[0]]);
    for (const int32_t k : line) box = box.Union(Trace::GetPointBound(strokes[k]));
    return box;
  };
  for (uint32_t i = 1; i < lines_.size(); ++i) {
    const Rect above = bound(lines_[i - 1]);
    const Rect below = bound(lines_[i]);
    const auto [lower, higher] = std::minmax({above.Height(), below.Height()});
    const int64_t gap = int64_t{below.top} - above.bottom;
    const bool is_thin = 2 * std::max(above.Width(), below.Width()) < higher;
    if (is_thin || 100 * gap > kMostGap * higher || 100 * lower < kLeastHeight * higher) return false;
  }
  return lines_.size() > 1;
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
    int64_t widest = 0;
    for (const Band& band : bands) {
      tallest = std::max(tallest, band.bottom - band.top);
      widest = std::max(widest, band.width);
    }
    const auto is_part = [&](const Band& band) {
      return 3 * (band.bottom - band.top) <= std::max(band.width, tallest);
    };
    const auto gap = [&](uint32_t i) { return bands[i].top - bands[i - 1].bottom; };
    // A bar as far from others as a character is large: a line of 一 alone.
    const auto is_bar = [&](const Band& band) {
      return 4 * (band.bottom - band.top) <= band.width && 2 * band.width >= widest;
    };
    const auto is_apart = [&](uint32_t i) {
      return (is_bar(bands[i - 1]) || is_bar(bands[i])) && 10 * gap(i) >= 11 * std::max(tallest, widest);
    };
    uint32_t closest = 0;
    for (uint32_t i = 1; i < bands.size(); ++i) {
      const Band& a = bands[i - 1];
      const Band& b = bands[i];
      const int64_t height = std::max(a.bottom - a.top, b.bottom - b.top);
      const bool joins = !is_apart(i) && (is_part(a) || is_part(b) || 100 * gap(i) < gap_percent * height);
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

}  // namespace kavrin::hwr
