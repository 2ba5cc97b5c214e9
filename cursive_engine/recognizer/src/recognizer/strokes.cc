// Words written in one go are long strokes, so that gaps between strokes are mostly gaps between words. How wide a gap
// has to be follows from the height of small letters, and that from how far the pen goes up and down.
#include "recognizer/strokes.h"

#include <algorithm>
#include <numeric>

namespace recognizer {

namespace {

// Shares of the height of small letters.
constexpr double kWordGap = 0.55;
constexpr double kMark = 0.8;  // strokes narrower and lower than this may be dots and bars of the word beside them

struct Extent {
  int32_t left, right, top, bottom;
};

Extent ExtentOf(const std::vector<StrokePoint>& stroke) {
  Extent e = {stroke[0].x, stroke[0].x, stroke[0].y, stroke[0].y};
  for (const auto& [x, y] : stroke) {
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

double SmallLetterHeight(const Strokes& strokes, int32_t line_height) {
  std::vector<double> ways;
  for (const auto& stroke : strokes) {
    if (!stroke.empty()) AddWays(stroke, line_height / 12.0, &ways);
  }
  if (ways.empty()) return std::max(1, line_height);
  const auto middle = ways.begin() + static_cast<long>(ways.size() / 2);
  std::nth_element(ways.begin(), middle, ways.end());
  return *middle;
}

}  // namespace

std::vector<std::vector<int>> CutWords(const Strokes& strokes) {
  std::vector<int> order;
  std::vector<Extent> extents(strokes.size());
  Extent line = {INT32_MAX, INT32_MIN, INT32_MAX, INT32_MIN};
  for (int i = 0; i < static_cast<int>(strokes.size()); ++i) {
    if (strokes[i].empty()) continue;
    const Extent& e = extents[i] = ExtentOf(strokes[i]);
    line = {0, 0, std::min(line.top, e.top), std::max(line.bottom, e.bottom)};
    order.push_back(i);
  }
  if (order.empty()) return {};
  const double height = SmallLetterHeight(strokes, line.bottom - line.top);
  std::sort(order.begin(), order.end(),
            [&](int a, int b) { return std::pair(extents[a].left, a) < std::pair(extents[b].left, b); });

  // Bars and dots stand apart from the body of the word beside them more often than words do.
  const auto is_mark = [&](const Extent& e) {
    return e.right - e.left < kMark * height && e.bottom - e.top < kMark * height;
  };
  struct Group {
    int32_t left, right;
    std::vector<int> strokes;
  };
  std::vector<Group> words;
  const bool only_marks = std::all_of(order.begin(), order.end(), [&](int i) { return is_mark(extents[i]); });
  for (const int i : order) {
    const Extent& e = extents[i];
    if (!only_marks && is_mark(e)) continue;
    if (words.empty() || e.left - words.back().right > kWordGap * height) words.push_back({e.left, e.right, {}});
    words.back().right = std::max(words.back().right, e.right);
    words.back().strokes.push_back(i);
  }
  for (const int i : order) {
    const Extent& e = extents[i];
    if (only_marks || !is_mark(e)) continue;
    const int64_t middle = (int64_t{e.left} + e.right) / 2;
    const auto distance = [&](const Group& w) { return std::max<int64_t>({w.left - middle, middle - w.right, 0}); };
    std::min_element(words.begin(), words.end(), [&](const Group& a, const Group& b) {
      return distance(a) < distance(b);
    })->strokes.push_back(i);
  }
  std::vector<std::vector<int>> result;
  for (Group& word : words) {
    std::sort(word.strokes.begin(), word.strokes.end());
    result.push_back(std::move(word.strokes));
  }
  return result;
}

}  // namespace recognizer
