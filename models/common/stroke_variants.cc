#include "common/stroke_variants.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <numeric>

namespace models {

namespace {

using Strokes = std::vector<InkStroke>;

// Shares of the character's size.
constexpr double kSmallestPiece = 0.15;  // a pen lift leaves no shorter piece
constexpr double kCornerReach = 0.08;    // the directions before and behind a corner are taken this far away
constexpr double kJoinGap = 0.12;        // strokes that end and begin this near may be written in one
constexpr double kFastJoinGap = 0.4;     // the same in characters of three strokes and more, which are written faster

constexpr double kCornerTurn = 0.9;  // a smaller turn, in radians, isn't a corner
constexpr size_t kCorners = 2;       // of a stroke, the sharpest

constexpr size_t kFewStrokes = 3;

// More strokes have too many orders; for these only neighbours are exchanged.
constexpr size_t kAllOrders = 4;

double Distance(const InkPoint& a, const InkPoint& b) { return std::hypot(a.x - b.x, a.y - b.y); }

double SizeOf(const Strokes& strokes) {
  const Box box = BoxOf(strokes);
  return std::max({box.right - box.left, box.bottom - box.top, 1});
}

// Where a stroke turns sharply, as indexes, the sharpest first.
std::vector<size_t> FindCorners(const InkStroke& stroke, double size) {
  std::vector<double> way(stroke.size(), 0.0);
  for (size_t i = 1; i < stroke.size(); ++i) way[i] = way[i - 1] + Distance(stroke[i - 1], stroke[i]);
  struct Corner {
    double angle;
    size_t at;
  };
  std::vector<Corner> corners;
  for (size_t i = 1; i + 1 < stroke.size(); ++i) {
    if (way[i] < kSmallestPiece * size || way.back() - way[i] < kSmallestPiece * size) continue;
    const size_t before = std::max<std::ptrdiff_t>(
        std::upper_bound(way.begin(), way.end(), way[i] - kCornerReach * size) - way.begin() - 1, 0);
    const size_t behind = std::min<size_t>(
        std::lower_bound(way.begin(), way.end(), way[i] + kCornerReach * size) - way.begin(), stroke.size() - 1);
    const double in = std::atan2(stroke[i].y - stroke[before].y, stroke[i].x - stroke[before].x);
    const double out = std::atan2(stroke[behind].y - stroke[i].y, stroke[behind].x - stroke[i].x);
    const double angle = std::abs(std::remainder(out - in, 2 * M_PI));
    if (angle > kCornerTurn) corners.push_back({angle, i});
  }
  std::stable_sort(corners.begin(), corners.end(), [](const Corner& a, const Corner& b) { return a.angle > b.angle; });
  std::vector<size_t> found;
  for (const Corner& corner : corners) {
    const bool apart = std::all_of(found.begin(), found.end(), [&](size_t other) {
      return std::abs(way[other] - way[corner.at]) > kSmallestPiece * size;
    });
    if (apart) found.push_back(corner.at);
    if (found.size() == kCorners) break;
  }
  return found;
}

// Adds the strokes with one more pen lift, for every place that offers one.
void Split(const Strokes& strokes, double size, std::vector<Strokes>* out) {
  for (size_t i = 0; i < strokes.size(); ++i) {
    for (const size_t corner : FindCorners(strokes[i], size)) {
      Strokes split = strokes;
      split[i].resize(corner + 1);
      split.insert(split.begin() + i + 1, InkStroke(strokes[i].begin() + corner, strokes[i].end()));
      out->push_back(std::move(split));
    }
  }
}

// Adds the strokes with one pen lift fewer, where a stroke begins, or ends, near the end of one before it.
void Join(const Strokes& strokes, double size, std::vector<Strokes>* out) {
  const double gap = (strokes.size() > 2 ? kFastJoinGap : kJoinGap) * size;
  for (size_t i = 0; i < strokes.size(); ++i) {
    for (size_t j = i + 1; j < strokes.size(); ++j) {
      for (const int backwards : {0, 1, 2, 3}) {
        InkStroke first = strokes[i];
        InkStroke second = strokes[j];
        if ((backwards & 1) != 0) std::reverse(first.begin(), first.end());
        if ((backwards & 2) != 0) std::reverse(second.begin(), second.end());
        if (Distance(first.back(), second.front()) >= gap) continue;
        first.insert(first.end(), second.begin(), second.end());
        Strokes joined = strokes;
        joined[i] = std::move(first);
        joined.erase(joined.begin() + j);
        out->push_back(std::move(joined));
      }
    }
  }
}

std::vector<std::vector<size_t>> Orders(size_t count) {
  std::vector<size_t> order(count);
  std::iota(order.begin(), order.end(), 0);
  std::vector<std::vector<size_t>> orders;
  if (count <= kAllOrders) {
    do orders.push_back(order);
    while (std::next_permutation(order.begin(), order.end()));
    return orders;
  }
  orders.push_back(order);
  for (size_t i = 0; i + 1 < count; ++i) {
    orders.push_back(order);
    std::swap(orders.back()[i], orders.back()[i + 1]);
  }
  // The last stroke first, and the first one last.
  orders.push_back(order);
  std::rotate(orders.back().begin(), orders.back().end() - 1, orders.back().end());
  orders.push_back(order);
  std::rotate(orders.back().begin(), orders.back().begin() + 1, orders.back().end());
  return orders;
}

int Exchanges(const std::vector<size_t>& order) {
  int count = 0;
  for (size_t i = 0; i < order.size(); ++i) {
    for (size_t j = i + 1; j < order.size(); ++j) count += order[i] > order[j] ? 1 : 0;
  }
  return count;
}

}  // namespace

std::vector<StrokeVariant> MakeLifts(const Strokes& strokes) {
  const double size = SizeOf(strokes);
  std::vector<Strokes> lifted = {strokes};
  Split(strokes, size, &lifted);
  Join(strokes, size, &lifted);
  const size_t once = lifted.size();
  for (size_t i = 1; i < once; ++i) Split(Strokes(lifted[i]), size, &lifted);
  std::vector<StrokeVariant> variants;
  for (size_t i = 0; i < lifted.size(); ++i) variants.push_back({std::move(lifted[i]), i == 0 ? 0 : i < once ? 2 : 4});
  return variants;
}

std::vector<StrokeVariant> MakeVariants(const Strokes& strokes) {
  std::vector<StrokeVariant> variants;
  for (const auto& [base, lifts] : MakeLifts(strokes)) {
    for (const auto& order : Orders(base.size())) {
      // Far from the sample already: only nearly in its order.
      if (lifts == 4 && Exchanges(order) > 1) continue;
      StrokeVariant variant{{}, lifts + Exchanges(order)};
      for (const size_t k : order) variant.strokes.push_back(base[k]);
      variants.push_back(variant);
      // One stroke backwards, where the rest is nearly as written.
      if (lifts == 4 || Exchanges(order) > 1) continue;
      // Of few strokes nobody also lifts the pen elsewhere and exchanges two.
      if (base.size() <= kFewStrokes && lifts > 0 && Exchanges(order) > 0) continue;
      variant.oddity += 2;
      for (InkStroke& stroke : variant.strokes) {
        std::reverse(stroke.begin(), stroke.end());
        variants.push_back(variant);
        std::reverse(stroke.begin(), stroke.end());
      }
    }
  }
  std::stable_sort(variants.begin(), variants.end(),
                   [](const StrokeVariant& a, const StrokeVariant& b) { return a.oddity < b.oddity; });
  return variants;
}

}  // namespace models
