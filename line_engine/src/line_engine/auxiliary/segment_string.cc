/*
 * Reduces ink to a string of straight segments, each with a binned direction and length. Strokes
 * are first scaled and smoothed, then points where the direction changes are marked as corners,
 * and of corners close together only the sharpest is kept. The kept points of all strokes form one
 * sequence, so the way from one stroke to the next gives a segment as well.
 */
#include "line_engine/auxiliary/segment_string.h"

#include <algorithm>
#include <array>

#include "line_engine/base.h"
#include "line_engine/limits.h"

namespace line_engine {

namespace {

constexpr int kMaxPoints = 506;
constexpr int kSide = 16383;

struct Place {
  int x;
  int y;
  bool operator==(const Place&) const = default;
};

struct Corner {
  int direction;  // to the next point
  int turn;       // from the segment before, in degrees
  bool is_corner;
};

struct Strokes {
  std::array<Place, kMaxPoints> points;
  int ends[kMaxStrokes];  // behind the last point
  int count = 0;

  int Begin(int stroke) const { return stroke ? ends[stroke - 1] : 0; }
};

int SignedDegrees(int dx, int dy, const SegmentScale& scale) {
  const int a = std::abs(dx), b = std::abs(dy);
  if (!a && !b) return 0;
  // The table is entered with the shorter side over the longer in 128ths, 0 to 128: dx 100 and dy
  // 50 read entry 64. Steep lines take the complement to 90. As y grows downwards, positive angles
  // point down.
  const int angle = a >= b ? scale.angles[b * 128 / a] : 90 - scale.angles[a * 128 / b];
  if (dx > 0) return dy < 0 ? -angle : angle;
  return dy > 0 ? 180 - angle : angle - 180;
}

int DegreesBetween(int a, int b) {
  const int difference = std::abs(b - a);
  // Takes the short way round: 170 and -170 are 20 apart, not 340. Both must lie within -180 to
  // 180.
  return difference <= 180 ? difference : 360 - difference;
}

// The strokes brought to one size, each smoothed. Strokes without extent are left out.
Strokes Prepare(const InkPoint* ink) {
  InkBox box;
  MeasureInk(ink, kMaxPoints, &box);
  const int extent = std::max({box.right - box.left, box.bottom - box.top, 1});
  // A whole factor, so an extent of 100 is multiplied by 163 and reaches 16300. Ink larger than
  // kSide isn't shrunk.
  const int scale = std::max(kSide / extent, 1);

  Strokes strokes;
  int written = 0;
  for (int i = 0, begun = 0; begun < kMaxStrokes && i < kMaxPoints && !ink[i].IsInkEnd(); i++) {
    if (ink[i].IsMark()) continue;
    std::array<Place, kMaxPoints> raw;
    int size = 0;
    for (; i < kMaxPoints && !ink[i].IsMark(); i++) {
      raw[size++] = {(ink[i].X() - box.left) * scale, (ink[i].Y() - box.top) * scale};
    }
    // Strokes dropped below count too, so at most kMaxStrokes are read and `ends` can't overflow.
    begun++;
    const int start = written;
    for (int k = 0; k < size; k++) {
      int64_t x = 0, y = 0;
      for (int d = -4; d <= 4; d++) {
        // The weights 1 to 5 and back to 1 add up to 25. Ends are repeated where neighbours lack,
        // which pulls them inwards: two points at 0 and 16300 become 6520 and 9780.
        const Place& p = raw[std::clamp(k + d, 0, size - 1)];
        const int weight = 5 - std::abs(d);
        x += weight * p.x;
        y += weight * p.y;
      }
      const Place smooth{static_cast<int>(x / 25), static_cast<int>(y / 25)};
      // Dropping repeated points gives every pair of neighbours a direction.
      if (written == start || strokes.points[written - 1] != smooth) strokes.points[written++] = smooth;
    }
    if (written < start + 2) {
      written = start;
    } else {
      strokes.ends[strokes.count++] = written;
    }
    // Must come before the loop's own step, which would pass over the mark that ends the ink.
    if (i == kMaxPoints || ink[i].IsInkEnd()) break;
  }
  return strokes;
}

void FindCorners(const Strokes& strokes, const SegmentScale& scale, Corner* corners) {
  const auto direction = [&](int i) {
    const Place &a = strokes.points[i], &b = strokes.points[i + 1];
    return SignedDegrees(b.x - a.x, b.y - a.y, scale);
  };
  for (int s = 0; s < strokes.count; s++) {
    const int begin = strokes.Begin(s), end = strokes.ends[s];
    for (int i = begin; i < end; i++) {
      const bool inner = i > begin && i < end - 1;
      // The ends of a stroke are corners with turn 0, and its last point has no direction of its
      // own. All turns must be known before the next loop, which looks one point ahead.
      corners[i] = {i < end - 1 ? direction(i) : 0, 0, !inner};
      if (inner) corners[i].turn = DegreesBetween(corners[i - 1].direction, corners[i].direction);
    }
    // Dictionaries are trained with a first segment that counts as level here.
    if (!s) corners[0].direction = 0;
    // From the last corner on the direction may also drift away slowly.
    int last = begin;
    for (int i = begin + 1; i < end - 1; i++) {
      const int turn = corners[i].turn;
      const bool is_peak = turn >= corners[i - 1].turn && turn >= corners[i + 1].turn && turn > 10;
      // A curve that turns 5 degrees at each point has no peak, but at the fifth point it is 25
      // degrees from the last corner and gets one.
      corners[i].is_corner = is_peak || DegreesBetween(corners[last].direction, corners[i].direction) > 20;
      if (corners[i].is_corner) last = i;
    }
  }
}

// Whether a corner is the sharpest of its surroundings.
bool IsKept(const Strokes& strokes, int stroke, const Corner* corners, int at) {
  constexpr int kReach = 655;
  const auto is_near = [&](int i) {
    const int dx = std::abs(strokes.points[i].x - strokes.points[at].x);
    const int dy = std::abs(strokes.points[i].y - strokes.points[at].y);
    // An estimate of the distance without a root: 600 and 100 give 650 and are near, 600 and 120
    // give 660 and aren't.
    return std::max(dx, dy) + std::min(dx, dy) / 2 <= kReach;
  };
  // Surroundings are followed along the stroke, so another part of it that passes close by doesn't
  // count.
  int first = at, end = at + 1;
  while (first > strokes.Begin(stroke) && is_near(first - 1)) first--;
  while (end < strokes.ends[stroke] && is_near(end)) end++;
  int sharpest = -1, turn = 0;
  for (int i = first; i < end; i++) {
    if (!corners[i].is_corner || corners[i].turn <= turn) continue;
    sharpest = i;
    turn = corners[i].turn;
  }
  // Where nothing nearby turns, only the ends of the stroke stay. An end close to a real corner
  // gives way to it, and of equal turns the first wins.
  return sharpest < 0 ? at == first || at == strokes.ends[stroke] - 1 : at == sharpest;
}

// The bin whose centre is nearest, the lower one between two.
uint8_t BinOf(int value, const Column<uint16_t>& centers) {
  int k = 0;
  while (k < centers.size && centers[k] <= value) k++;
  if (k == 0) return 0;
  if (k == centers.size) return static_cast<uint8_t>(k - 1);
  // The centres must ascend. Between 0 and 20 a value of 10 goes to the lower bin and 11 to the
  // upper.
  return static_cast<uint8_t>(centers[k - 1] + centers[k] < 2 * value ? k : k - 1);
}

}  // namespace

int DirectionInDegrees(int dx, int dy, const SegmentScale& scale) {
  const int degrees = SignedDegrees(dx, dy, scale);
  return degrees < 0 ? degrees + 360 : degrees;
}

SegmentString MakeSegmentString(const InkPoint* ink, const SegmentScale& scale, SegmentCoding coding) {
  const Strokes strokes = Prepare(ink);
  std::array<Corner, kMaxPoints> corners;
  FindCorners(strokes, scale, corners.data());

  // A stroke may add its last point a second time below, so there is more room than there are
  // points.
  std::array<Place, 2 * kMaxPoints> kept;
  std::array<bool, 2 * kMaxPoints> ends_stroke{};
  int size = 0;
  for (int s = 0; s < strokes.count; s++) {
    int found = 0;
    for (int i = strokes.Begin(s); i < strokes.ends[s]; i++) {
      if (!corners[i].is_corner || !IsKept(strokes, s, corners.data(), i)) continue;
      found++;
      if (!size || kept[size - 1] != strokes.points[i]) kept[size++] = strokes.points[i];
    }
    // With one corner left the stroke would have no segment of its own, so its last point is
    // added.
    if (found == 1) kept[size++] = strokes.points[strokes.ends[s] - 1];
    if (size) ends_stroke[size - 1] = true;
  }

  SegmentString string;
  // There is one segment fewer than points, so fewer than two points give an empty string. What
  // goes beyond kMax is cut off.
  string.count = std::clamp(size - 1, 0, SegmentString::kMax);
  for (int i = 0; i < string.count; i++) {
    const int dx = kept[i + 1].x - kept[i].x, dy = kept[i + 1].y - kept[i].y;
    string.lengths[i] = BinOf(VectorLength(dx, dy), scale.lengths);
    if (coding == SegmentCoding::kBins) {
      string.directions[i] = BinOf(DirectionInDegrees(dx, dy, scale), scale.directions);
    } else {
      // A segment that starts at a stroke's last point is the way to the next stroke, and is coded
      // apart from 32 on.
      string.directions[i] = static_cast<uint8_t>(ends_stroke[i] ? 32 + Direction(dx, dy, 8) : Direction(dx, dy, 32));
    }
  }
  return string;
}

}  // namespace line_engine
