// The order in which the recogniser reads: strokes are grouped into lines by the height at which they were written, and
// each line is put in order from left to right. Dots, accents and commas are too short to make lines; they go to the
// nearest one.
#include <algorithm>
#include <cstdlib>
#include <limits>

#include "cursive/inkdata.h"

namespace cursive {
namespace {

constexpr int kMinHeight = 4;  // of strokes that count for the average
constexpr int kMinStrokes = 4;
// Keeps sums of heights within 64 bits.
constexpr double kFarthest = 1 << 30;

int Height(const reco_stroke_type& stroke) { return std::abs(ToInt(double{stroke.bottom} - stroke.top)); }

int RightEnd(double right, double left) { return ToInt(right - left) / 8; }

// Whether a comes behind b in a line. That isn't an ordering: it ties strokes that nearly cover each other, and
// compares both ends of others. Dots and bars lie within their word's width, and come behind it.
bool IsBehind(const reco_stroke_type& a, const reco_stroke_type& b) {
  constexpr float kSame = 4;
  if (std::abs(b.left - a.left) < kSame && std::abs(b.right - a.right) < kSame) return false;
  if (a.left > b.left && a.right < b.right) return true;
  if (a.left != b.left) return a.left > b.left && a.right > b.right;
  return a.right - RightEnd(a.right, a.left) > b.right + RightEnd(b.right, b.left);
}

struct Line {
  int top, bottom;
};

// How far apart the keys of a line may lie. The strokes are sorted by key.
int LineThreshold(const std::vector<reco_stroke_type>& strokes, int averageHeight) {
  int64_t sum = 0, largest = 0, smallest = 32000;
  for (size_t i = 1; i < strokes.size(); ++i) {
    const int64_t gap = int64_t{strokes[i].key} - strokes[i - 1].key;
    sum += gap;
    largest = std::max(largest, gap);
    smallest = std::min(smallest, gap);
  }
  const int64_t threshold = ((largest - smallest) / 2 + sum / static_cast<int64_t>(strokes.size())) / 2;
  return static_cast<int>(std::max<int64_t>(threshold, averageHeight / 2));
}

// Numbers the lines of the tall strokes.
std::vector<Line> FindLines(std::vector<reco_stroke_type>* strokes, int averageHeight) {
  const int threshold = LineThreshold(*strokes, averageHeight);
  std::vector<Line> lines;
  int64_t sum = 0, members = 0;
  for (reco_stroke_type& stroke : *strokes) {
    if (Height(stroke) <= averageHeight / 3) continue;
    const int top = ToInt(stroke.top), bottom = ToInt(stroke.bottom);
    // Letters with and without tails lie far apart, but still beside each other.
    if (lines.empty() || (stroke.key - sum / members > threshold && stroke.key > lines.back().bottom)) {
      lines.push_back({top, bottom});
      sum = members = 0;
    }
    lines.back().top = std::min(lines.back().top, top);
    lines.back().bottom = std::max(lines.back().bottom, bottom);
    stroke.line = static_cast<int>(lines.size());
    sum += stroke.key;
    ++members;
  }
  return lines;
}

// The nearest line, or the last one that it reaches into.
int LineOfShortStroke(const reco_stroke_type& stroke, const std::vector<Line>& lines) {
  double nearest = std::numeric_limits<double>::infinity();
  int found = 0;
  for (size_t i = 0; i < lines.size(); ++i) {
    const double distance = std::max({0.0, double{stroke.top} - lines[i].bottom, lines[i].top - double{stroke.bottom}});
    if (distance > nearest) continue;
    nearest = distance;
    found = static_cast<int>(i) + 1;
  }
  return found;
}

}  // namespace

bool CInkData::CalcStrokeRect(const CVStroke* stroke, RECT* rect, bool withWidth, int* meanY) {
  if (stroke == nullptr || stroke->Shape().IsEmpty()) return false;
  const CVArray<CVPoint>& shape = stroke->Shape();
  *rect = {shape[0].x, shape[0].y, shape[0].x, shape[0].y};
  for (const CVPoint& point : shape) {
    rect->left = std::min(rect->left, point.x);
    rect->right = std::max(rect->right, point.x);
    rect->top = std::min(rect->top, point.y);
    rect->bottom = std::max(rect->bottom, point.y);
  }
  const float margin = withWidth ? static_cast<float>(stroke->width) + 1 : 1;
  *rect = {rect->left - margin, rect->top - margin, rect->right + margin, rect->bottom + margin};
  if (meanY == nullptr) return true;

  // Long steps are walked in thirds; the pen follows by a third of the way each time.
  const auto height = [&](int i) { return std::clamp<double>(shape[i].y, -kFarthest, kFarthest); };
  int64_t last = static_cast<int64_t>(height(0)), previous = last, sum = last, count = 1;
  for (int i = 1; i < shape.GetSize(); ++i) {
    const double y = height(i);
    sum = static_cast<int64_t>(static_cast<double>(sum) + y);
    ++count;
    for (int k = 1; k <= (i == 1 ? 1 : 3); ++k) {
      const auto target = static_cast<int64_t>(k * (y - previous) / 3 + previous);
      const int64_t next = last + (target - last) / 3;
      if (next != last) {
        sum += next;
        ++count;
      }
      last = next;
    }
    previous = static_cast<int64_t>(y);
  }
  *meanY = static_cast<int>(sum / count);
  return true;
}

std::vector<reco_stroke_type> CInkData::GetRecoStrokes(bool sort, bool selectedOnly, int limit) const {
  std::vector<reco_stroke_type> strokes;
  int64_t heights = 0;
  int tall = 0;
  const int total = limit > 0 ? std::min(limit, StrokesTotal()) : StrokesTotal();
  for (int i = 0; i < total; ++i) {
    if (!IsStrokeRecognizable(i) || (selectedOnly && !IsStrokeSelected(i))) continue;
    reco_stroke_type entry = {};
    RECT box;
    if (!CalcStrokeRect(GetStroke(i), &box, false, &entry.key)) continue;
    entry.stroke = i;
    entry.left = box.left;
    entry.top = box.top;
    entry.right = box.right;
    entry.bottom = box.bottom;
    strokes.push_back(entry);
    if (Height(entry) <= kMinHeight) continue;
    heights += Height(entry);
    ++tall;
  }
  if (!sort || tall < 2 || strokes.size() < kMinStrokes) return strokes;

  std::stable_sort(strokes.begin(), strokes.end(), [](const auto& a, const auto& b) { return a.key < b.key; });
  const std::vector<Line> lines = FindLines(&strokes, static_cast<int>(heights / tall));
  for (reco_stroke_type& stroke : strokes) {
    if (stroke.line == 0) stroke.line = LineOfShortStroke(stroke, lines);
  }

  // By insertion, since the result of other ways depends on the library where the comparison is no ordering.
  std::stable_sort(strokes.begin(), strokes.end(), [](const auto& a, const auto& b) { return a.line < b.line; });
  for (size_t i = 1; i < strokes.size(); ++i) {
    const reco_stroke_type stroke = strokes[i];
    size_t place = i;
    for (; place > 0 && strokes[place - 1].line == stroke.line && IsBehind(strokes[place - 1], stroke); --place) {
      strokes[place] = strokes[place - 1];
    }
    strokes[place] = stroke;
  }
  return strokes;
}

}  // namespace cursive
