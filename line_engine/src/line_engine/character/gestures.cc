/*
 * Recognizes editing gestures from the geometry of strokes: corners and a stroke to the left, an
 * arch written before a letter, and two upward strokes around other ink. Cheap tests on bounding
 * boxes come first, then the path itself is walked and its parts are tested for straightness or
 * for keeping a direction. Several walks search for a point on an edge of the box, so a stroke's
 * box must fit its points exactly. Y grows downward.
 */
#include "line_engine/character/gestures.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace line_engine {

namespace {

// 64 bits, because products of two coordinate differences, times up to 8, can exceed 32 bits.
struct Vector {
  int64_t x;
  int64_t y;
};

Vector Chord(const InkPoint& to, const InkPoint& from) { return {to.X() - from.X(), to.Y() - from.Y()}; }

// Within some 31 degrees of an axis.
bool IsAlong(const Vector& v, const Vector& axis) {
  // For the axis (10, 0) this asks that |y| be less than 3/5 of x: (10, 5) passes by 300 > 250,
  // (10, 6) fails by 300 > 300. A zero vector fails too, as both comparisons are strict.
  return (3 * axis.x + 5 * axis.y) * v.x > (5 * axis.x - 3 * axis.y) * v.y &&
         (5 * axis.x + 3 * axis.y) * v.y > (5 * axis.y - 3 * axis.x) * v.x;
}

int CityBlock(const InkPoint& a, const InkPoint& b) { return std::abs(a.X() - b.X()) + std::abs(a.Y() - b.Y()); }
int Steps(const InkPoint& a, const InkPoint& b) { return std::max(std::abs(a.X() - b.X()), std::abs(a.Y() - b.Y())); }

// Whether each part of a path that is at least `length` / `parts` long runs along its chord.
bool IsStraight(std::span<const InkPoint> path, int length, int parts) {
  // A window slides over the path: it grows until it is long enough, is tested, then loses its
  // first step. With length 100 and 4 parts, points 10 apart are tested as 0 to 30, 10 to 40 and
  // so on. The path must not be empty.
  const size_t last = path.size() - 1;
  // Points from the end back to the start, as do the chords of the windows, so the directions
  // agree.
  const Vector chord = Chord(path[0], path[last]);
  const auto runs_along = [&](size_t from, size_t to) { return IsAlong(Chord(path[from], path[to]), chord); };
  int64_t walked = 0;
  size_t from = 0, to = 0;
  while (to < last) {
    if (parts * walked < length) {
      walked += CityBlock(path[to], path[to + 1]);
      to++;
      continue;
    }
    if (from == to || !runs_along(from, to)) return false;
    walked -= CityBlock(path[from], path[from + 1]);
    from++;
  }
  // The end of the path is reached, so the window can only shrink; it is tested as long as it
  // exceeds a part.
  for (; parts * walked > length && from < to; from++) {
    if (!runs_along(from, to)) return false;
    walked -= CityBlock(path[from], path[from + 1]);
  }
  return true;
}

bool IsStraight(std::span<const InkPoint> path) {
  // A path that returns to its start has a chord without direction.
  if (path.front() == path.back()) return false;
  const Vector chord = Chord(path.front(), path.back());
  // The length is that of the chord, while windows are measured in city blocks: a chord of (30,
  // 40) gives 50, so a window has at least 13.
  return IsStraight(path, static_cast<int>(std::lround(std::hypot(chord.x, chord.y))), 4);
}

// A stroke of two legs, turned so that every corner gesture becomes one: down, then to the right. `start_top` and
// `end_right` are its box's edges there.
class Corner {
 public:
  // `mirror_x` for a second leg to the left, `mirror_y` for a first leg upward.
  Corner(std::span<const InkPoint> points, const InkBox& box, bool mirror_x, bool mirror_y)
      : m_points(points), m_box(box), m_mirror_x(mirror_x), m_mirror_y(mirror_y) {}

  // `check_first_leg` asks for a first leg that is long and steep enough. `start_beyond_corner`
  // chooses which end must not lie before the corner in x: the start if set, otherwise the end.
  bool Fits(bool check_first_leg, bool start_beyond_corner) const {
    const int width = m_box.Width(), height = m_box.Height(), last = static_cast<int>(m_points.size()) - 1;
    if (width < height) return false;
    int corner = 0;
    for (int i = 1; i <= last; i++) {
      // The corner is the point furthest toward the lower left, the first of equals. For (0, 0),
      // (0, 59), (99, 59) the differences are 0, 59 and -40, so it is the second point.
      if (Y(i) - X(i) > Y(corner) - X(corner)) corner = i;
    }
    // Where the legs begin and end.
    if (X(0) > width / 4 || X(last) < width - 1 - width / 4) return false;
    // Turning shifts the limits slightly: at height 60, a start at 20 passes only with
    // `m_mirror_y`, and so does an end at 29 in the next test.
    if (m_mirror_y ? 3 * Y(0) > height : 3 * Y(0) >= height) return false;
    if (m_mirror_y ? Y(last) < height - 1 - height / 2 : Y(last) < height / 2) return false;

    const int down = Y(corner), across = width - 1 - X(corner);
    if (Y(0) > Y(corner)) return false;
    if (check_first_leg && (down <= 7 || 2 * std::max(X(0), X(corner)) >= down)) return false;
    if (start_beyond_corner ? X(0) < X(corner) : X(last) < X(corner)) return false;
    // How far the higher end of the second leg lies above the bottom; it must stay under a third
    // of the leg.
    const int rise = height - 1 - std::min(Y(last), Y(corner));
    if (across <= 7 || 3 * rise >= across) return false;

    // Hooks at both ends may be short.
    int start = 0, hook = 0;
    // Whatever precedes the first point on the top edge is a hook, at most half as long as the
    // first leg is high. The leg itself is tested from there to the corner.
    for (; corner > 0 && Y(start) != 0; start++) {
      if (start == last) return false;
      hook += Steps(m_points[start], m_points[start + 1]);
    }
    if ((corner > 0 && start >= corner) || down < 2 * hook || !IsLeg(start, corner)) return false;
    int end = last, tail = 0;
    // The same from the other end: what follows the last point on the far edge may be a third of
    // the second leg.
    for (; X(end) != width - 1; end--) {
      if (end == 0) return false;
      tail += Steps(m_points[end], m_points[end - 1]);
    }
    return end > corner && across >= 3 * tail && IsLeg(corner, end);
  }

 private:
  int X(int i) const { return m_mirror_x ? m_box.right - m_points[i].X() : m_points[i].X() - m_box.left; }
  int Y(int i) const { return m_mirror_y ? m_box.bottom - m_points[i].Y() : m_points[i].Y() - m_box.top; }
  bool IsLeg(int from, int to) const { return IsStraight(m_points.subspan(from, to - from + 1)); }

  // Neither the points nor the box are copied, so both must outlive this object.
  std::span<const InkPoint> m_points;
  const InkBox& m_box;
  bool m_mirror_x;
  bool m_mirror_y;
};

bool IsStrokeToTheLeft(std::span<const InkPoint> points, const InkBox& box) {
  const int width = box.Width();
  if (width < 2 * box.Height() || points.front().X() < box.right - width / 8 ||
      points.back().X() > box.left + width / 8) {
    return false;
  }
  // Cuts off hooks before the first point on the right edge and after the last on the left edge.
  // The two searches have no other bound than the box fitting the points.
  size_t first = 0, last = points.size() - 1;
  while (points[first].X() != box.right) first++;
  while (points[last].X() != box.left) last--;
  if (first >= last) return false;
  const auto is_hook = [&](const InkPoint& a, const InkPoint& b) {
    const int offset = std::abs(a.Y() - b.Y());
    // At width 160 a hook may deviate by 20 in height, but not by 21.
    return offset <= 8 || width >= 8 * offset;
  };
  if (!is_hook(points.front(), points[first]) || !is_hook(points[last], points.back())) return false;
  const auto path = points.subspan(first, last - first + 1);
  // Sorted by falling x: vertical steps are allowed, any step back to the right is not.
  return std::is_sorted(path.begin(), path.end(), [](const InkPoint& a, const InkPoint& b) { return a.X() > b.X(); }) &&
         IsStraight(path, width, 3);
}

std::span<const InkPoint> PointsOf(const InkPoint* ink, const StrokeBox& stroke) {
  return {ink + stroke.first, static_cast<size_t>(stroke.count)};
}

// Whether the end of a stroke of some height is but a trembling of the pen.
bool IsSmall(std::span<const InkPoint> part, int height) {
  if (part.empty()) return true;
  InkBox box;
  MeasureInk(part.data(), static_cast<int>(part.size()), &box);
  const int w = box.Width(), h = box.Height();
  // At height 100 a width of 6 is still small, since 96 < 100, but 7 is not. Likewise a height of
  // 12 passes below and 13 doesn't.
  if (w >= 6 && (16 * w >= height || w > 15)) return false;
  return h < 6 || (8 * h < height && h < 16);
}

// From each point on, the path goes at most `slack` back. `sign` is 1 for a path that descends, -1 for one that rises.
bool KeepsDirection(std::span<const InkPoint> path, int sign, int slack) {
  // Compared with the furthest point so far, not with the previous one, so that small steps back
  // add up. With slack 2, a rise to 40 may be followed by 42 but not by 43.
  int furthest = sign * path[0].Y();
  for (const InkPoint& p : path) {
    if (sign * p.Y() < furthest - slack) return false;
    furthest = std::max(furthest, sign * p.Y());
  }
  return true;
}

bool IsArch(std::span<const InkPoint> points, const InkBox& box) {
  const int center_x = (box.left + box.right) >> 1, center_y = (box.top + box.bottom) >> 1;
  // Says nothing of which is left or right, so an arch may be drawn either way.
  const auto on_both_sides = [&](const InkPoint& a, const InkPoint& b) {
    return !(a.X() < center_x && b.X() < center_x) && !(a.X() > center_x && b.X() > center_x);
  };
  const auto higher = [](const InkPoint& a, const InkPoint& b) { return a.Y() < b.Y(); };
  const auto first = points.begin(), end = points.end();
  const auto top = std::min_element(first, end, higher);
  // The lowest points before and after the top are the feet; the top must lie strictly between
  // them.
  const auto left = std::max_element(first, top + 1, higher), right = std::max_element(top, end, higher);
  if (points.front().Y() < center_y || points.back().Y() < center_y || left >= top || right <= top ||
      !on_both_sides(points.front(), points.back()) || !on_both_sides(*left, *right)) {
    return false;
  }
  // The stroke may begin and end a little off its feet: by 25 for a box of 100 x 80, and by 8 for
  // small ones.
  const int64_t reach = std::max(std::max(box.Width(), box.Height()) / 4, 8);
  const auto is_near = [&](const InkPoint& a, const InkPoint& b) {
    const Vector v = Chord(a, b);
    return v.x * v.x + v.y * v.y <= reach * reach;
  };
  return is_near(points.front(), *left) && is_near(points.back(), *right) && KeepsDirection({left, top + 1}, -1, 3) &&
         KeepsDirection({top, right + 1}, 1, 3);
}

int CenterY(const InkBox& box) { return (box.top + box.bottom) >> 1; }
bool IsWithin(int y, const InkBox& box) { return y > box.top && y < box.bottom; }

}  // namespace

// The first shape that fits wins: up then right, down then right, down then left, and last a
// stroke to the left. The first leg is left unchecked for kReturn.
Gesture FindStrokeGesture(const Script& script, const InkPoint* ink, const StrokeBox& stroke) {
  const InkBox& box = stroke.box;
  // Both sides must be short for this: a flat stroke 20 long goes on.
  if (box.right - box.left < 20 && box.bottom - box.top < 20) return kNoGesture;
  const std::span<const InkPoint> points = PointsOf(ink, stroke);
  if (Corner(points, box, false, true).Fits(true, false)) return kTab;
  if (Corner(points, box, false, false).Fits(true, false)) return kSpace;
  if (Corner(points, box, true, false).Fits(false, !script.return_ends_left)) return kReturn;
  return IsStrokeToTheLeft(points, box) ? kBackspace : kNoGesture;
}

bool IsUpwardStroke(const InkPoint* ink, const StrokeBox& stroke) {
  const std::span<const InkPoint> points = PointsOf(ink, stroke);
  const int height = stroke.box.Height();
  if (points.size() < 2 || stroke.box.Width() > height / 4) return false;
  size_t low = 0, high = points.size() - 1;
  while (points[low].Y() != stroke.box.bottom) low++;
  while (points[high].Y() != stroke.box.top) high--;
  // The bottom must be reached before the top, which tells an upward stroke from a downward one.
  // What lies outside these two points may only be a trembling.
  return low < high && IsSmall(points.first(low), height) && IsSmall(points.subspan(high + 1), height) &&
         KeepsDirection(points.subspan(low, high - low + 1), -1, 2);
}

bool IsArchBeforeLetter(const InkPoint* ink, std::span<const StrokeBox> strokes) {
  if (strokes.size() < 2 || strokes.size() > 4) return false;
  const InkBox& arch = strokes[0].box;
  const InkBox letter = JoinBoxes(strokes.subspan(1)), all = JoinBoxes(strokes);
  // The heights may leave a gap of 5 between arch and letter: 0 to 40 and 45 to 95 pass, 46 to 96
  // doesn't. Sideways, the arch's middle must not pass the letter's left edge, nor its right edge
  // the letter's middle.
  return (arch.bottom - arch.top) + (letter.bottom - letter.top) + 5 >= all.bottom - all.top &&
         (arch.left + arch.right) >> 1 <= letter.left && arch.right <= (letter.left + letter.right) >> 1 &&
         IsArch(PointsOf(ink, strokes[0]), arch);
}

Gesture CommandOf(uint32_t letter) {
  switch (letter) {
    case 'C':
    case 'c':
      return kEditC;
    case 'Z':
    case 'z':
    // A 2 is taken for a Z, as 乂 is for an X below, their shapes being alike.
    case '2':
      return kEditZ;
    case 'V':
    case 'v':
      return kEditV;
    case 'X':
    case 'x':
    case u'乂':
      return kEditX;
    case 'A':
    case 'a':
      return kEditA;
    default:
      return kNoGesture;
  }
}

// Relies on stroke order: the left bracket first, then the right one, then what stands between
// them.
bool IsBetweenBrackets(const Script& script, const InkPoint* ink, std::span<const StrokeBox> strokes) {
  if (strokes.size() < 3) return false;
  const InkBox &left = strokes[0].box, &right = strokes[1].box, inner = JoinBoxes(strokes.subspan(2));
  // `bracket_slack` is a divisor, so larger values allow less: 10 lets the inner ink overhang
  // brackets 200 apart by less than 20. Zero allows none.
  const int slack = script.bracket_slack ? (right.right - left.left) / script.bracket_slack : 0;
  const auto side_by_side = [](const InkBox& a, const InkBox& b) {
    return IsWithin(CenterY(a), b) && IsWithin(CenterY(b), a);
  };
  return right.left > left.right && inner.left > left.left - slack && inner.right < right.right + slack &&
         side_by_side(left, right) && side_by_side(left, inner) && side_by_side(right, inner) &&
         IsUpwardStroke(ink, strokes[0]) && IsUpwardStroke(ink, strokes[1]);
}

}  // namespace line_engine
