/*
 * Redraws a character with random changes. Write scales the ink to a unit and spaces its points
 * evenly, then bends each stroke by itself, reverses, swaps and joins strokes, distorts the whole
 * and fits it into the final square. Everything random is drawn from one generator in the order of
 * the code, so a draw that is added, left out or moved changes all later ink of the same seed.
 */
#include "line/bend.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace models {

namespace {

// The character is as large as a unit; then all figures hold for any ink.
struct Point {
  double x;
  double y;
};
using Stroke = std::vector<Point>;

constexpr double kStep = 0.035;  // between points
constexpr int kSize = 510;

constexpr double kMove = 0.05;
constexpr double kTurn = 0.18;
constexpr double kBow = 0.10;
constexpr double kStretch = 0.20;
constexpr double kShear = 0.25;
constexpr double kLean = 0.12;
constexpr double kWarp = 0.45;

// Appends points up to and including the target; the stroke must already have one. A distance of
// 0.1 is 2.86 steps, so it gets 3 of 0.033. No distance at all still adds one point.
void LineTo(Point to, Stroke* stroke) {
  const Point from = stroke->back();
  const int steps = std::max(1, static_cast<int>(std::lround(std::hypot(to.x - from.x, to.y - from.y) / kStep)));
  for (int i = 1; i <= steps; ++i) {
    const double t = static_cast<double>(i) / steps;
    stroke->push_back({from.x + (to.x - from.x) * t, from.y + (to.y - from.y) * t});
  }
}

std::vector<Stroke> UnitStrokes(const std::vector<InkStroke>& ink) {
  const Box box = BoxOf(ink);
  // One size for both directions keeps the proportions: 200 by 100 becomes 1 by 0.5. The 1 keeps a
  // dot from dividing by zero.
  const double size = std::max({1, box.right - box.left, box.bottom - box.top});
  std::vector<Stroke> strokes;
  for (const InkStroke& points : ink) {
    if (points.empty()) continue;
    Stroke& stroke = strokes.emplace_back();
    const auto place = [&](const InkPoint& point) {
      return Point{(point.x - box.left) / size, (point.y - box.top) / size};
    };
    stroke.push_back(place(points.front()));
    // Points that crowd together, as a screen reports them, would keep corners from getting round.
    for (const InkPoint& ink_point : points) {
      const Point point = place(ink_point);
      // The last point is kept however near it is, so the stroke ends where it did. A stroke of
      // one point becomes two equal points.
      if (std::hypot(point.x - stroke.back().x, point.y - stroke.back().y) > kStep / 2 ||
          &ink_point == &points.back()) {
        LineTo(point, &stroke);
      }
    }
  }
  return strokes;
}

struct Area {
  Point low{1e9, 1e9};
  // Never 0, so that a dot can be divided by it.
  double size = 1e-6;  // of the longer side
};

Area AreaOf(const std::vector<Stroke>& strokes) {
  Area area;
  Point high{-1e9, -1e9};
  for (const Stroke& stroke : strokes) {
    for (const Point& point : stroke) {
      area.low = {std::min(area.low.x, point.x), std::min(area.low.y, point.y)};
      high = {std::max(high.x, point.x), std::max(high.y, point.y)};
    }
  }
  area.size = std::max({area.size, high.x - area.low.x, high.y - area.low.y});
  return area;
}

// Each inner point moves halfway to the middle of its neighbours: 0, 4, 0 becomes 0, 2, 0. The
// ends stay. before holds the old value, as the one in the stroke has already been changed.
void RoundCorners(int passes, Stroke* stroke) {
  for (int pass = 0; pass < passes; ++pass) {
    Point before = stroke->front();
    for (size_t i = 1; i + 1 < stroke->size(); ++i) {
      const Point here = (*stroke)[i];
      const Point next = (*stroke)[i + 1];
      (*stroke)[i] = {(before.x + 2 * here.x + next.x) / 4, (before.y + 2 * here.y + next.y) / 4};
      before = here;
    }
  }
}

}  // namespace

// The sum of two even draws makes small values likelier than large ones: 0.25 and 0.5 give -0.25.
double Bender::Little() {
  const auto one = [&] { return static_cast<double>(random_()) / static_cast<double>(std::mt19937::max()); };
  const double a = one();
  const double b = one();
  return a + b - 1;
}

// A share of 0 never happens, since no draw is below 0, but it still uses up a draw.
bool Bender::Happens(double share) { return static_cast<double>(random_()) < share * std::mt19937::max(); }

std::vector<InkStroke> Bender::Write(const std::vector<InkStroke>& ink, const Haste& haste) {
  std::vector<Stroke> strokes = UnitStrokes(ink);

  for (Stroke& stroke : strokes) {
    // Copies, because the loop below moves the ends themselves.
    const Point first = stroke.front();
    const Point last = stroke.back();
    const Point middle{(first.x + last.x) / 2, (first.y + last.y) / 2};
    const double turn = kTurn * haste.bent * Little();
    const double sine = std::sin(turn);
    const double cosine = std::cos(turn);
    const double stretch = 1 + kStretch * haste.bent * Little();
    const double bow = kBow * haste.bent * Little();
    // Braces fix the order of the two draws; arguments in parentheses could be evaluated in either
    // order.
    const Point move{kMove * haste.bent * Little(), kMove * haste.bent * Little()};
    for (size_t i = 0; i < stroke.size(); ++i) {
      const double t = static_cast<double>(i) / static_cast<double>(std::max<size_t>(1, stroke.size() - 1));
      // The bow is 0 at both ends and full at t = 0.5. It is multiplied by the line between the
      // ends, turned by a right angle, so it grows with the stroke, and a closed stroke gets none.
      const double aside = bow * 4 * t * (1 - t);
      const double x = (stroke[i].x - middle.x - aside * (last.y - first.y)) * stretch;
      const double y = (stroke[i].y - middle.y + aside * (last.x - first.x)) * stretch;
      stroke[i] = {middle.x + move.x + x * cosine - y * sine, middle.y + move.y + x * sine + y * cosine};
    }
    if (Happens(haste.reversed)) std::reverse(stroke.begin(), stroke.end());
  }
  // A stroke can move on more than once: when both swaps happen, A B C becomes B C A.
  for (size_t i = 0; i + 1 < strokes.size(); ++i) {
    if (Happens(haste.swapped)) std::swap(strokes[i], strokes[i + 1]);
  }

  std::vector<Stroke> written;
  for (Stroke& stroke : strokes) {
    if (!written.empty() && Happens(haste.joined)) {
      // The first point draws the line across the gap.
      for (const Point& point : stroke) LineTo(point, &written.back());
    } else {
      written.push_back(std::move(stroke));
    }
  }
  if (haste.joined > 0) {
    for (Stroke& stroke : written) RoundCorners(2, &stroke);
  }

  // The whole leans, and some of its parts get more room than others.
  const double shear = kShear * haste.bent * Little();
  const double lean = kLean * haste.bent * Little();
  // The exponential keeps the powers positive, from 0.64 to 1.57 when bent is 1. The middle, 0.5,
  // then lands between 0.34 and 0.64, while 0 and 1 stay.
  const Point power{std::exp(kWarp * haste.bent * Little()), std::exp(kWarp * haste.bent * Little())};
  // Brings the coordinates into 0 to 1 for pow: bent strokes may lie below 0, and a broken power
  // of a negative number is no number.
  const Area before = AreaOf(written);
  for (Stroke& stroke : written) {
    for (Point& point : stroke) {
      const double x = std::pow((point.x - before.low.x) / before.size, power.x);
      const double y = std::pow((point.y - before.low.y) / before.size, power.y);
      point = {x - shear * y, y + lean * x};
    }
  }

  // Measured again, since shear and lean push points out of the old area. The longer side then
  // fills 0 to kSize, and nothing is negative.
  const Area area = AreaOf(written);
  std::vector<InkStroke> result;
  for (const Stroke& stroke : written) {
    InkStroke& points = result.emplace_back();
    for (const Point& point : stroke) {
      points.push_back({static_cast<int>(std::lround((point.x - area.low.x) / area.size * kSize)),
                        static_cast<int>(std::lround((point.y - area.low.y) / area.size * kSize))});
    }
  }
  return result;
}

}  // namespace models
