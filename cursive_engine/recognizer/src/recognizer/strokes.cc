#include "recognizer/strokes.h"

#include <algorithm>
#include <numeric>

namespace recognizer {

namespace {

// 64 bits, as differences of coordinates may not fit in 32.
struct Extent {
  int64_t left, right, top, bottom;
};

Extent ExtentOf(const std::vector<StrokePoint>& stroke) {
  Extent e = {stroke[0].x, stroke[0].x, stroke[0].y, stroke[0].y};
  for (const StrokePoint& p : stroke) {
    const int64_t x = p.x, y = p.y;
    e = {std::min(e.left, x), std::max(e.right, x), std::min(e.top, y), std::max(e.bottom, y)};
  }
  return e;
}

// Appends how far each way up or down goes. Turns within `least` don't count.
void AddWays(const std::vector<StrokePoint>& stroke, double least, std::vector<double>* ways) {
  double turn = stroke[0].y, far = stroke[0].y;  // where this way began, and where it has got to
  for (const auto& [x, y] : stroke) {
    const double way = far - turn;
    if (way == 0 ? y != turn : (y - far) * way > 0) {
      far = y;
    } else if (std::abs(y - far) > least) {
      if (std::abs(way) > least) ways->push_back(std::abs(way));
      turn = far;
      far = y;
    }
  }
  if (std::abs(far - turn) > least) ways->push_back(std::abs(far - turn));
}

}  // namespace

std::vector<int> ReadingOrder(const Strokes& strokes) {
  constexpr double kMark = 0.4;  // of the height of small letters: lower strokes may be dots and bars
  const double height = SmallLetterHeight(strokes);
  const auto distance = [](const Extent& a, const Extent& b) {
    const int64_t x = std::max({int64_t{0}, a.left - b.right, b.left - a.right});
    const int64_t y = std::max({int64_t{0}, a.top - b.bottom, b.top - a.bottom});
    return static_cast<double>(std::max(x, y));
  };
  std::vector<int> order, waiting;  // the marks since the last word
  Extent last = {};
  for (int i = 0; i < static_cast<int>(strokes.size()); ++i) {
    if (strokes[i].empty()) continue;
    const Extent e = ExtentOf(strokes[i]);
    if (static_cast<double>(e.bottom - e.top) < kMark * height) {
      waiting.push_back(i);
      continue;
    }
    const auto own = std::stable_partition(waiting.begin(), waiting.end(), [&](int mark) {
      const Extent m = ExtentOf(strokes[mark]);
      const double near = distance(m, e);
      const bool is_own = e.left <= m.left && m.right <= e.right && near < height;
      return !is_own || (!order.empty() && distance(m, last) <= near);
    });
    order.insert(order.end(), waiting.begin(), own);
    order.push_back(i);
    order.insert(order.end(), own, waiting.end());
    waiting.clear();
    last = e;
  }
  order.insert(order.end(), waiting.begin(), waiting.end());
  return order;
}

// The middle of the pen's ways up and down.
double SmallLetterHeight(const Strokes& strokes) {
  constexpr int kShortest = 12;  // the highest stroke is so many times as high as the shortest way that counts
  int64_t highest = 0, widest = 0;
  for (const auto& stroke : strokes) {
    if (stroke.empty()) continue;
    const Extent e = ExtentOf(stroke);
    highest = std::max(highest, e.bottom - e.top);
    widest = std::max(widest, e.right - e.left);
  }
  std::vector<double> ways;
  for (const auto& stroke : strokes) {
    if (!stroke.empty()) AddWays(stroke, static_cast<double>(highest) / kShortest, &ways);
  }
  // Dashes alone, as of "=", have no height that tells anything.
  const auto width = static_cast<double>(widest);
  if (std::accumulate(ways.begin(), ways.end(), 0.0) < width / 2) return width;
  if (ways.empty()) return static_cast<double>(std::max<int64_t>(1, highest));
  const auto middle = ways.begin() + static_cast<long>(ways.size() / 2);
  std::nth_element(ways.begin(), middle, ways.end());
  return *middle;
}

}  // namespace recognizer
