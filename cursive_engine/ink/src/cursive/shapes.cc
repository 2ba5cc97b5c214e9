// The smoothed stroke is laid on a grid, and only the cells that it passes count from then on. An open stroke is a line
// or an arrow if its cells lie near the line between its ends. Of a closed one the distance from the centre of gravity
// is followed around: corners are its maxima, sides its minima, and a circle has neither.
#include "cursive/shapes.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace cursive {
namespace {

// Keeps the products below within 64 bits: a difference is at most 2^21, so 100 * dy * dy stays
// under 2^49.
constexpr int kMaxCoordinate = 1 << 20;
constexpr int kMinSize = 5;
constexpr int kMinPoints = 5;
constexpr int kMaxCells = 32000;  // in a row or column
constexpr int kGapShare = 10;     // a gap of so small a part of the size leaves a shape closed

struct Point {
  int64_t x, y;
  bool operator==(const Point&) const = default;
};

// The point is the middle of the cell, not a point of the stroke; all measuring after LayOnGrid
// uses these middles.
struct Cell : Point {
  int64_t column, row;
};

// `cell` is the index into cells_, that is, the place along the stroke.
struct Extremum : Point {
  int cell;
  bool isMaximum;
};

struct Box {
  int64_t left, top, right, bottom;
};

// Rounds down: the root of 200 is 14.
int64_t Root(int64_t square) { return static_cast<int64_t>(std::sqrt(static_cast<double>(square))); }

int64_t Distance(const Point& a, const Point& b) { return Root((a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y)); }

// The range must hold at least one point, as the first is read before the loop; `last` itself is
// left out.
Box BoxOf(const Point* first, const Point* last) {
  Box box{first->x, first->y, first->x, first->y};
  for (; first != last; ++first) {
    box.left = std::min(box.left, first->x);
    box.top = std::min(box.top, first->y);
    box.right = std::max(box.right, first->x);
    box.bottom = std::max(box.bottom, first->y);
  }
  return box;
}

// Narrows [*start, *end) to the part between the two points near the ends that are closest to each other, if that part
// is closed.
bool IsConnected(const std::vector<Point>& points, int* start, int* end) {
  const int last = static_cast<int>(points.size()) - 1;
  // At most ten points at each end are tried, and at most a quarter of the stroke: 41 points give
  // 10, 9 points give 2.
  const int reach = std::min(last / 4, 10);
  const auto closeness = [&](int s, int e) {
    return std::max(std::abs(points[s].x - points[e].x), std::abs(points[s].y - points[e].y));
  };
  int s = 0, e = last;
  int64_t best = closeness(s, e);
  for (int i = 0; i < reach; ++i) {
    for (int j = last - 1; j >= last - reach; --j) {
      if (closeness(i, j) >= best) continue;
      best = closeness(i, j);
      s = i;
      e = j;
    }
  }
  const Box whole = BoxOf(points.data(), points.data() + points.size());
  // For a stroke 200 wide and 100 high the gap is 20, so ends 19 apart still count as closed and
  // ends 20 apart don't. The lower bound lets small strokes through more easily, which the test
  // further down makes up for.
  const int64_t gap =
      std::max<int64_t>(reach, std::max(whole.right - whole.left, whole.bottom - whole.top) / kGapShare);
  // On every return of false *start and *end keep the caller's values, which cover the whole
  // stroke.
  if (best >= gap || e <= reach || s >= e - reach) return false;

  const Box box = BoxOf(&points[s], &points[e]);
  // In a small stroke the ends may pass the first test though they lie almost its whole width
  // apart. Here a part 9 wide allows no more than 9 * 2 / 3 + 1 = 7.
  if (std::abs(points[e - 1].x - points[s].x) > (box.right - box.left) * 2 / 3 + 1 ||
      std::abs(points[e - 1].y - points[s].y) > (box.bottom - box.top) * 2 / 3 + 1) {
    return false;
  }
  *start = s;
  *end = e;
  return true;
}

// A point that follows the pen by a third of the way at each of three steps between two points.
std::vector<Point> Smooth(const Point* points, int count) {
  // Works on doubled coordinates so that dividing by three loses less, and halves them at the end.
  // From x = 0 to 30, the first target is 20, the pen goes to 6, and the point comes out at 3.
  std::vector<Point> smooth{{2 * points[0].x, 2 * points[0].y}};
  Point pen = smooth[0];
  for (int i = 1; i < count; ++i) {
    const Point from{2 * points[i - 1].x, 2 * points[i - 1].y};
    for (int k = 1; k <= (i == 1 ? 1 : 3); ++k) {
      const Point target{from.x + k * 2 * (points[i].x - points[i - 1].x) / 3,
                         from.y + k * 2 * (points[i].y - points[i - 1].y) / 3};
      pen = {pen.x + (target.x - pen.x) / 3, pen.y + (target.y - pen.y) / 3};
      // Steps too small to move the pen add nothing, so the result may have fewer points than the
      // stroke.
      if (pen != smooth.back()) smooth.push_back(pen);
    }
  }
  // The pen lags behind, so the true end is added; otherwise the stroke would come out too short.
  smooth.push_back({2 * points[count - 1].x, 2 * points[count - 1].y});
  for (Point& point : smooth) point = {point.x / 2, point.y / 2};
  return smooth;
}

// Works for one stroke. LayOnGrid comes first and must succeed, since it sets the cells, their
// size and the centre that StraightLine and ConnectedShape measure with. It adds to cells_ without
// clearing them, so a second stroke needs a new object.
class ShapeRecognizer {
 public:
  explicit ShapeRecognizer(std::vector<POINTS>* out) : out_(out) {}

  bool LayOnGrid(const std::vector<Point>& points, bool closed) {
    if (points.size() < kMinPoints) return false;
    box_ = BoxOf(points.data(), points.data() + points.size());
    const int64_t width = box_.right - box_.left, height = box_.bottom - box_.top;
    // Only a stroke that is small both ways is refused; a level or upright line has hardly any
    // extent in one of them.
    if (width < kMinSize && height < kMinSize) return false;
    // A closed stroke of 200 by 100 gets cells of (20 + 10 + 2) / 4 = 8, an open one cells of 20 /
    // 2 = 10.
    cell_ = closed ? (width / 10 + height / 10 + 2) / 4 : std::max(width / 10, height / 10) / 2;
    // Corners of small shapes show only on a fine grid, on which lines would tremble.
    const int64_t finest = closed ? 3 : 5;
    // Taken from the size before it is raised to the finest one. The coarser the grid, the more
    // cells must confirm a turn.
    level_ = cell_ <= finest ? 1 : cell_ < 15 ? 2 : 3;
    cell_ = std::max(cell_, finest);
    // Half a cell of room on each side keeps the outermost points inside the grid.
    const int64_t margin = (cell_ + 1) / 2;
    box_ = {box_.left - margin, box_.top - margin, box_.right + margin, box_.bottom + margin};
    if ((box_.right - box_.left) / cell_ + 1 > kMaxCells || (box_.bottom - box_.top) / cell_ + 1 > kMaxCells) {
      return false;
    }

    // A cell has its edges: a stroke that has come to one leaves it only behind the far edge.
    const auto has = [&](int64_t start, int64_t index, int64_t value) {
      return start + index * cell_ <= value && value <= start + (index + 1) * cell_;
    };
    for (size_t i = 0; i < points.size();) {
      // Taking one off puts a point on an edge into the cell before it: with cells of 5, a point
      // 10 from the left falls into column 1, which spans 5 to 10. A point thus lies within its
      // own cell, and the loop below moves on by at least one.
      const int64_t column = std::max<int64_t>(points[i].x - box_.left - 1, 0) / cell_;
      const int64_t row = std::max<int64_t>(points[i].y - box_.top - 1, 0) / cell_;
      const Cell cell{{box_.left + column * cell_ + cell_ / 2, box_.top + row * cell_ + cell_ / 2}, column, row};
      // A stroke that wavers between neighbouring cells would enter them again and again, so the
      // last four are looked through. Coming back later does count, as it must for closed shapes
      // and the way back from an arrow's tip.
      const auto recent = cells_.end() - std::min<size_t>(cells_.size(), 4);
      if (std::none_of(recent, cells_.end(), [&](const Cell& c) { return c.column == column && c.row == row; })) {
        cells_.push_back(cell);
      }
      while (i < points.size() && has(box_.left, column, points[i].x) && has(box_.top, row, points[i].y)) ++i;
    }

    centre_ = {0, 0};
    // Averages cells rather than points, so a place where the pen lingered weighs no more than
    // others.
    for (const Cell& cell : cells_) centre_ = {centre_.x + cell.x, centre_.y + cell.y};
    const auto count = static_cast<int64_t>(cells_.size());
    centre_ = {centre_.x / count, centre_.y / count};
    return true;
  }

  // Tests the cells up to the tip for a line and draws the ends, made level or upright where they
  // nearly are. The points in the output count only if the result isn't 0: they are written before
  // the mask is asked for kLine.
  int StraightLine(int mask) {
    Point start = cells_.front(), end = cells_.back();
    int64_t dx = end.x - start.x, dy = end.y - start.y;
    const int total = static_cast<int>(cells_.size());
    int count = total;
    bool arrow = false;
    if (dx != 0 && dy != 0) {
      // The way back from the tip is the head of an arrow.
      int farthest = 0;
      for (int i = 0; i < total; ++i) {
        if (Distance(cells_[i], start) >= Distance(cells_[farthest], start)) farthest = i;
      }
      // The tip must lie in the second half with at least three cells behind it. Of 20 cells, that
      // allows the indices 11 to 16. The head is then left out of the tests below through `count`.
      if (farthest > total / 2 && farthest < total - 3) {
        arrow = true;
        end = cells_[farthest];
        count = farthest + 1;
        dx = end.x - start.x;
        dy = end.y - start.y;
      }
    }

    int backward = 0;
    int64_t wayX = 0, wayY = 0;
    for (int i = 1; i < count; ++i) {
      const int64_t stepX = cells_[i].x - cells_[i - 1].x, stepY = cells_[i].y - cells_[i - 1].y;
      // A step against the main direction in either axis counts as backward, and up to a tenth of
      // the cells may do so. The total way in each axis may exceed the direct one by two cells,
      // which catches wavy strokes.
      if (stepX * dx < 0 || stepY * dy < 0) ++backward;
      wayX += std::abs(stepX);
      wayY += std::abs(stepY);
    }
    if (backward > count / 10 || wayX > std::abs(dx) + 2 * cell_ || wayY > std::abs(dy) + 2 * cell_) return 0;

    const auto all = [&](auto isNear) { return std::all_of(cells_.begin(), cells_.begin() + count, isNear); };
    // Handled apart from the slanted case, which divides by dx.
    if (std::abs(dx) <= cell_) {
      start.x = end.x = (start.x + end.x) / 2;
      if (!all([&](const Cell& cell) { return std::abs(cell.x - start.x) <= 2 * cell_; })) return 0;
    } else if (std::abs(dy) <= cell_) {
      start.y = end.y = (start.y + end.y) / 2;
      if (!all([&](const Cell& cell) { return std::abs(cell.y - start.y) <= 2 * cell_; })) return 0;
    } else {
      // Height of the line at x = 0. The error of a cell is measured upright and divided by the
      // root of 1 + slope², both times ten to save digits: at a slope of 1 the divisor is 15, so
      // an error of 30 counts as 20.
      const int64_t offset = start.y - dy * start.x / dx;
      const int64_t length = Root(100 * dy * dy / (dx * dx) + 100) + 1;
      if (!all([&](const Cell& cell) {
            return std::abs((cell.x * 10 * dy / dx + (offset - cell.y) * 10) / length) <= 3 * cell_;
          })) {
        return 0;
      }
    }
    Draw({start, end});
    if (arrow && (mask & kArrow) != 0) {
      DrawHead(start, end);
      return kArrow;
    }
    return mask & kLine;
  }

  int ConnectedShape(int mask) {
    const int count = static_cast<int>(cells_.size());
    std::vector<int64_t> radii;
    int64_t mean = 0;
    // The distance from the centre, cell by cell, is the curve in which corners and sides are
    // sought.
    for (const Cell& cell : cells_) {
      radii.push_back(Distance(cell, centre_));
      mean += radii.back();
    }
    mean /= count;

    int minima = 0, maxima = 0;
    const std::vector<Extremum> extrema = FindExtrema(radii, &minima, &maxima);
    std::vector<Point> corners;
    for (const Extremum& extremum : extrema) {
      if (extremum.isMaximum) corners.push_back(extremum);
    }

    // Asked first, because its many turns would rule out the other shapes anyway and the scan
    // stops counting early.
    if ((mask & kZigzag) != 0 && minima > 3 && maxima > 3 && IsZigzag(extrema)) return kZigzag;
    // minima and maxima count the turns before close ones are dropped, `corners` holds those that
    // are left. Asking for four of each rejects strokes with extra wiggles.
    if ((mask & kQuadrilateral) != 0 && minima == 4 && maxima == 4 && corners.size() == 4 &&
        HasSides(corners, extrema)) {
      Point &a = corners[0], &b = corners[1], &c = corners[2], &d = corners[3];
      if (Straighten(a, b, c, d) && Straighten(b, c, d, a)) {
        Draw({a, b, c, d, a});
        return kQuadrilateral;
      }
      return 0;  // a tilted one stays as it was drawn: it would pass for a circle
    }
    if ((mask & kCircle) != 0) {
      const int64_t radius = CircleRadius(radii, mean);
      const auto far =
          std::count_if(radii.begin(), radii.end(), [&](int64_t r) { return std::abs(r - radius) > 2 * cell_; });
      // About one cell in twenty may lie off the circle, rounded: 29 cells allow 1, 30 allow 2.
      if (std::abs(mean - radius) <= cell_ && far <= (count + 10) / 20) {
        DrawCircle(std::max<int64_t>(radius, 1));
        return kCircle;
      }
    }
    // Comes after the circle, so a rounded triangle turns into a circle if the mask allows both.
    if ((mask & kTriangle) != 0 && minima == 3 && maxima == 3 && corners.size() == 3 && HasSides(corners, extrema)) {
      Draw({corners[0], corners[1], corners[2], corners[0]});
      return kTriangle;
    }
    return 0;
  }

 private:
  void Draw(std::initializer_list<Point> points) {
    out_->clear();
    for (const Point& point : points) out_->push_back({static_cast<float>(point.x), static_cast<float>(point.y)});
  }

  // Two barbs, 4 units to each side of a point 24 units before the tip.
  void DrawHead(Point start, Point end) {
    constexpr double kLength = 23.9;
    constexpr int64_t kSide = 4;
    // Swaps the axes of steep arrows so that dx is the larger difference and the slope is at most
    // 1; the barbs are swapped back when they are added.
    const bool steep = std::abs(end.y - start.y) >= std::abs(end.x - start.x);
    if (steep) {
      std::swap(start.x, start.y);
      std::swap(end.x, end.y);
    }
    const auto dx = static_cast<double>(end.x - start.x), dy = static_cast<double>(end.y - start.y);
    if (dx == 0) return;
    // The share of the length that falls on the x axis. For an arrow along (40, 30) it is 23.9 *
    // 40 / 50, rounded up to 20, which puts the base 20 back and 15 up or down.
    const double back = std::ceil(kLength * std::fabs(dx) / std::sqrt(dx * dx + dy * dy)) * (dx > 0 ? 1 : -1);
    const Point base{end.x - std::llround(back), std::llround(static_cast<double>(end.y) - back * dy / dx)};
    Point barbs[2] = {{base.x, base.y - kSide}, {base.x, base.y + kSide}};
    if (dy != 0) {
      // The barbs lie across the shaft: for (40, 30) the offset is (3, -4) and its opposite.
      const int64_t x = std::llround(kSide * std::fabs(dy / dx));
      const int64_t y = dx * dy > 0 ? -kSide : kSide;
      barbs[0] = {base.x + x, base.y + y};
      barbs[1] = {base.x - x, base.y - y};
      if (x == 0 && !steep) barbs[1].x += dx < dy ? 1 : -1;
    }
    for (Point barb : barbs) {
      if (steep) std::swap(barb.x, barb.y);
      out_->push_back({static_cast<float>(barb.x), static_cast<float>(barb.y)});
    }
    // Back to the tip, which Draw must have put in second place before. The output is then start,
    // tip, barb, barb, tip.
    out_->push_back((*out_)[1]);
  }

  void DrawCircle(int64_t radius) {
    out_->clear();
    const auto draw = [&](int64_t x, int side) {
      const double y = std::sqrt(static_cast<double>(radius * radius - x * x));
      out_->push_back(
          {static_cast<float>(centre_.x + x), static_cast<float>(static_cast<double>(centre_.y) + side * y)});
    };
    // One half from left to right, then the other half back, ending where it began: 4 * radius + 1
    // points, so 5 for a radius of 1.
    for (int64_t x = -radius; x <= radius; ++x) draw(x, 1);
    for (int64_t x = radius - 1; x >= -radius; --x) draw(x, -1);
  }

  // The turns of the distance, each confirmed by more than `level_` cells behind it. The counts are those before turns
  // too close to each other are dropped.
  std::vector<Extremum> FindExtrema(const std::vector<int64_t>& radii, int* minima, int* maxima) const {
    std::vector<Extremum> extrema;
    int direction = 0, place = 0, run = 0;
    int64_t value = radii[0];
    const auto scan = [&](int first, int last) {
      // More than four of both kinds rule out every shape but the zigzag, so counting further
      // would change nothing.
      for (int i = first; i < last && (*minima <= 4 || *maxima <= 4); ++i) {
        if (direction == 0) {
          direction = radii[i] < value ? -1 : radii[i] > value ? 1 : 0;
          value = radii[i];
        } else if ((radii[i] - value) * direction >= 0) {
          value = radii[i];
          place = i;
          // With a level of 1, the distances 10, 12, 14, 13, 12 give a maximum at the third cell:
          // 13 is the first cell behind it, and 12 the second, which confirms it. Reaching the old
          // extreme again starts the count anew.
          run = 0;
        } else if (++run > level_) {
          extrema.push_back({cells_[place], place, direction > 0});
          ++*(direction > 0 ? maxima : minima);
          direction = -direction;
          value = radii[i];
          place = i;
          run = 0;
        }
      }
    };
    scan(1, static_cast<int>(radii.size()));
    // The curve is closed.
    if (!extrema.empty()) scan(1, extrema[0].cell);

    for (size_t i = 1; i < extrema.size(); ++i) {
      // The neighbour of the last turn is the first one, as the curve is closed.
      const Extremum& next = extrema[i + 1 < extrema.size() ? i + 1 : 0];
      if (std::abs(extrema[i].cell - extrema[i - 1].cell) <= level_ ||
          std::abs(extrema[i].cell - next.cell) <= level_) {
        extrema.erase(extrema.begin() + i);
      }
    }
    return extrema;
  }

  bool IsZigzag(const std::vector<Extremum>& extrema) const {
    // Must be more than one and a half times as wide as high: 150 by 100 is just too narrow.
    if (2 * (box_.right - box_.left) <= 3 * (box_.bottom - box_.top)) return false;
    int previous = 0;
    for (const Extremum& extremum : extrema) {
      if (!extremum.isMaximum) continue;
      if (!IsMonotonous(previous + 1, extremum.cell - 1)) return false;
      previous = extremum.cell;
    }
    return true;
  }

  // Flat, always in the same direction across, and hardly ever back up or down.
  bool IsMonotonous(int first, int last) const {
    if (last - first <= 1) return false;
    // A tenth at each end is left out when finding the direction, as the stroke bends there.
    const int margin = (last - first) / 10;
    const int64_t dx = cells_[last - margin].x - cells_[first + margin].x;
    const int64_t dy = cells_[last - margin].y - cells_[first + margin].y;
    if (std::abs(dy) > std::abs(dx / 3)) return false;
    int backward = 0;
    for (int i = first + 1; i <= last; ++i) {
      const int64_t stepY = cells_[i].y - cells_[i - 1].y;
      if ((cells_[i].x - cells_[i - 1].x) * dx < 0) return false;
      if (stepY * dy > 0) backward = 0;
      // Allows three steps back in a row and fails at the fourth; only a step forward, not a level
      // one, starts the count anew.
      if (stepY * dy < 0 && backward++ > 2) return false;
    }
    return true;
  }

  // Whether there is a minimum near the line between each two neighbouring corners.
  bool HasSides(const std::vector<Point>& corners, const std::vector<Extremum>& extrema) const {
    for (size_t i = 0; i < corners.size(); ++i) {
      const Point &a = corners[i], &b = corners[(i + 1) % corners.size()];
      const int64_t dx = b.x - a.x, dy = b.y - a.y;
      // Corners this close together leave no room for a side between them.
      if (std::abs(dx) + std::abs(dy) < 3 * cell_) return false;
      const auto supports = [&](const Extremum& p) {
        // The minimum must lie within the box around both corners, widened by a cell.
        if (p.isMaximum || p.x < std::min(a.x, b.x) - cell_ || p.x > std::max(a.x, b.x) + cell_ ||
            p.y < std::min(a.y, b.y) - cell_ || p.y > std::max(a.y, b.y) + cell_) {
          return false;
        }
        if (dx == 0) return std::abs(a.x - p.x) <= 3 * cell_;
        // The upright distance from the line, turned into the direct one as in StraightLine. The
        // root is at least 10, so only dx needs the check above.
        const int64_t above = a.y - p.y + dy * p.x / dx - dy * a.x / dx;
        return std::abs(above * 10 / Root(100 * dy * dy / (dx * dx) + 100)) <= 3 * cell_;
      };
      if (std::none_of(extrema.begin(), extrema.end(), supports)) return false;
    }
    return true;
  }

  // Makes the sides a-b and c-d upright or level, or the diagonals of a diamond.
  bool Straighten(Point& a, Point& b, Point& c, Point& d) const {
    // Works on the corners in place. ConnectedShape calls it twice, the second time shifted by one
    // corner, so that the first call sets one pair of opposite sides and the second the other
    // pair. One side near enough to upright or level is enough to set both.
    const int64_t level = 3 * cell_, diagonal = 4 * cell_;
    if (std::abs(b.x - a.x) <= level || std::abs(c.x - d.x) <= level) {
      c.x = d.x = (c.x + d.x) / 2;
      a.x = b.x = (a.x + b.x) / 2;
    } else if (std::abs(b.y - a.y) <= level || std::abs(c.y - d.y) <= level) {
      c.y = d.y = (c.y + d.y) / 2;
      a.y = b.y = (a.y + b.y) / 2;
    } else if (std::abs(c.x - a.x) <= diagonal && std::abs(d.y - b.y) <= diagonal) {
      // The diagonals give the middle. The lower and the right corner are then put as far from it
      // as the upper and the left one: with the middle at 50 and the upper corner at 20, the lower
      // goes to 80.
      const int64_t x = a.x = c.x = (a.x + c.x) / 2;
      const int64_t y = b.y = d.y = (b.y + d.y) / 2;
      (a.y < c.y ? c.y : a.y) = 2 * y - std::min(a.y, c.y);
      (b.x < d.x ? d.x : b.x) = 2 * x - std::min(b.x, d.x);
    } else if (std::abs(d.x - b.x) <= diagonal && std::abs(c.y - a.y) <= diagonal) {
      const int64_t x = b.x = d.x = (b.x + d.x) / 2;
      const int64_t y = a.y = c.y = (a.y + c.y) / 2;
      (b.y < d.y ? d.y : b.y) = 2 * y - std::min(b.y, d.y);
      (c.x <= a.x ? a.x : c.x) = 2 * x - std::min(a.x, c.x);
    } else {
      return false;
    }
    return true;
  }

  // The middle between the mean of the distances above the average and that of those below.
  static int64_t CircleRadius(const std::vector<int64_t>& radii, int64_t mean) {
    // For 9, 9 and 12 with a mean of 10, the distances above average 2 over it and those below 1
    // under it, so the result is (2 + 20 - 1) / 2 = 10.
    int64_t above = 0, below = 0, countAbove = 0, countBelow = 0;
    for (int64_t radius : radii) {
      if (radius > mean) {
        above += radius - mean;
        ++countAbove;
      } else if (radius < mean) {
        below += mean - radius;
        ++countBelow;
      }
    }
    // Without distances on both sides there is no middle to find, and the division below would be
    // by zero.
    if (countAbove == 0 || countBelow == 0) return mean;
    return (above / countAbove + 2 * mean - below / countBelow) / 2;
  }

  std::vector<POINTS>* const out_;
  // In the order of the stroke, which the tests for lines, turns and zigzags rely on.
  std::vector<Cell> cells_;
  Box box_ = {};
  Point centre_ = {};
  int64_t cell_ = 0;
  int level_ = 0;  // how many cells confirm a turn
};

}  // namespace

// Returns the one flag of `mask` that was recognised, with its points in `out`, or 0. The stroke
// is cut to its closed part if it has one, smoothed, laid on the grid and then matched.
int RecognizeShape(const POINT* stroke, int count, int mask, std::vector<POINTS>* out) {
  if (count < kMinPoints) return 0;
  std::vector<Point> points;
  for (int i = 0; i < count; ++i) {
    points.push_back({stroke[i].x, stroke[i].y});
    if (std::abs(points[i].x) > kMaxCoordinate || std::abs(points[i].y) > kMaxCoordinate) return 0;
  }
  int start = 0, end = count;
  const bool closed = IsConnected(points, &start, &end);
  ShapeRecognizer recognizer(out);
  if (!recognizer.LayOnGrid(Smooth(&points[start], end - start), closed)) return 0;
  // Tried on open strokes too, before the others. Passing this flag alone keeps the call from
  // returning or drawing any other closed shape.
  if ((mask & kZigzag) != 0 && recognizer.ConnectedShape(kZigzag) != 0) return kZigzag;
  mask &= ~kZigzag;
  return closed ? recognizer.ConnectedShape(mask) : recognizer.StraightLine(mask);
}

}  // namespace cursive
