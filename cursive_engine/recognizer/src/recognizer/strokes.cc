// How far apart lines have to be follows from the height of small letters, and that from how far the pen goes up and
// down.
#include "recognizer/strokes.h"

#include <algorithm>
#include <numeric>

namespace recognizer {

namespace {

// Shares of the height of small letters.
constexpr double kLineGap = 1.1;
constexpr double kMark = 0.8;  // strokes narrower and lower than this may be dots and bars of the word beside them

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

// Whether a stroke stands beside all of a line, and reaches into its height: as the hook of a "?", whose middle is far
// above the small letters before it.
bool StandsBeside(const Strokes& strokes, int stroke, const std::vector<int>& line) {
  constexpr double kShared = 0.3;  // of the lower one's height
  const Extent e = ExtentOf(strokes[stroke]);
  Extent all = ExtentOf(strokes[line[0]]);
  for (const int i : line) {
    const Extent o = ExtentOf(strokes[i]);
    all = {std::min(all.left, o.left), std::max(all.right, o.right), std::min(all.top, o.top),
           std::max(all.bottom, o.bottom)};
  }
  const int64_t shared = std::min(e.bottom, all.bottom) - std::max(e.top, all.top);
  const int64_t least = std::min(e.bottom - e.top, all.bottom - all.top);
  return (e.right < all.left || all.right < e.left) &&
         static_cast<double>(shared) > kShared * static_cast<double>(least);
}

double Middle(const std::vector<StrokePoint>& stroke) {
  std::vector<int32_t> heights;
  for (const StrokePoint& p : stroke) heights.push_back(p.y);
  const auto middle = heights.begin() + static_cast<long>(heights.size() / 2);
  std::nth_element(heights.begin(), middle, heights.end());
  return *middle;
}

// The middle of the ways up and down, without those shorter than that part of the highest stroke.
double MiddleWay(const Strokes& strokes, int part) {
  int64_t highest = 0, widest = 0;
  for (const auto& stroke : strokes) {
    if (stroke.empty()) continue;
    const Extent e = ExtentOf(stroke);
    highest = std::max(highest, e.bottom - e.top);
    widest = std::max(widest, e.right - e.left);
  }
  std::vector<double> ways;
  for (const auto& stroke : strokes) {
    if (!stroke.empty()) AddWays(stroke, static_cast<double>(highest) / part, &ways);
  }
  // Dashes alone, as of "=", have no height that tells anything.
  const auto width = static_cast<double>(widest);
  if (std::accumulate(ways.begin(), ways.end(), 0.0) < width / 2) return width;
  if (ways.empty()) return static_cast<double>(std::max<int64_t>(1, highest));
  const auto middle = ways.begin() + static_cast<long>(ways.size() / 2);
  std::nth_element(ways.begin(), middle, ways.end());
  return *middle;
}

}  // namespace

std::vector<int> ReadingOrder(const Strokes& strokes) {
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
    if (static_cast<double>(e.bottom - e.top) < kMark / 2 * height) {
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

double SmallLetterHeight(const Strokes& strokes) { return MiddleWay(strokes, 12); }

std::vector<std::vector<int>> CutLines(const Strokes& strokes) {
  // Printed letters begin and end with small hooks.
  const double height = MiddleWay(strokes, 5);

  struct Body {
    double middle;
    int stroke;
    double x;
  };
  std::vector<Body> words, marks;
  for (int i = 0; i < static_cast<int>(strokes.size()); ++i) {
    if (strokes[i].empty()) continue;
    const Extent e = ExtentOf(strokes[i]);
    const bool is_mark = static_cast<double>(e.bottom - e.top) < kMark * height;
    (is_mark ? marks : words).push_back({Middle(strokes[i]), i, static_cast<double>(e.left + e.right) / 2});
  }
  if (words.empty()) words.swap(marks);
  if (words.empty()) return {};
  // Level the lines: words that follow each other tell how far they climb or fall.
  std::vector<double> slopes = {0};
  for (size_t i = 1; i < words.size(); ++i) {
    const double x = words[i].x - words[i - 1].x, y = words[i].middle - words[i - 1].middle;
    if (x > height && std::abs(y) < kLineGap * height) slopes.push_back(y / x);
  }
  const auto slope = slopes.begin() + static_cast<long>(slopes.size() / 2);
  std::nth_element(slopes.begin(), slope, slopes.end());
  for (std::vector<Body>* bodies : {&words, &marks}) {
    for (Body& body : *bodies) body.middle -= *slope * body.x;
  }
  std::sort(words.begin(), words.end(), [](const Body& a, const Body& b) { return a.middle < b.middle; });
  std::vector<std::vector<int>> lines;
  std::vector<double> middles;
  for (size_t i = 0; i < words.size(); ++i) {
    if (i == 0 || words[i].middle - words[i - 1].middle > kLineGap * height) {
      lines.emplace_back();
      middles.push_back(0);
    }
    lines.back().push_back(words[i].stroke);
    middles.back() += (words[i].middle - middles.back()) / static_cast<double>(lines.back().size());
  }
  for (size_t i = 1; i < lines.size();) {
    const bool joins = (lines[i - 1].size() == 1 && StandsBeside(strokes, lines[i - 1][0], lines[i])) ||
                       (lines[i].size() == 1 && StandsBeside(strokes, lines[i][0], lines[i - 1]));
    if (!joins) {
      ++i;
      continue;
    }
    const size_t longer = lines[i].size() > lines[i - 1].size() ? i : i - 1;
    middles[i - 1] = middles[longer];
    lines[i - 1].insert(lines[i - 1].end(), lines[i].begin(), lines[i].end());
    lines.erase(lines.begin() + static_cast<long>(i));
    middles.erase(middles.begin() + static_cast<long>(i));
  }
  for (const Body& mark : marks) {
    // Most marks stand above their word.
    const auto distance = [&](double middle) { return std::abs(mark.middle + height / 2 - middle); };
    const auto nearest =
        std::min_element(middles.begin(), middles.end(), [&](double a, double b) { return distance(a) < distance(b); });
    lines[nearest - middles.begin()].push_back(mark.stroke);
  }
  for (std::vector<int>& line : lines) std::sort(line.begin(), line.end());
  return lines;
}

}  // namespace recognizer
