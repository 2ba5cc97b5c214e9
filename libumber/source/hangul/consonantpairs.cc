/*
 * Decides between two similar consonants by measuring the path of the letter: its bulges, turns,
 * angles and extents. A rule finds a few landmarks among the samples, compares their proportions,
 * and gives back the matcher's code when a landmark is missing or the proportions lie between the
 * two letters. Rules that need more detail follow unOrgIndex from a sample to its place in the
 * ink. The choice of ㄷ or ㄹ instead reads the shared state in `hangul`, where _pudPdata,
 * _udPrepData and _pudNormal have to describe the same syllable at the time of the call.
 */
#include "hangul/consonantpairs.h"

#include <cstdlib>

#include "hangul/angles.h"
#include "hangul/preprocess.h"

namespace umber {
namespace {

// The sum of the horizontal and the vertical distance, which needs no root. From (10, 10) to (13,
// 14) it's 7.
template <typename Point>
int CityDist(const Point& a, const Point& b) {
  return std::abs(a.x - b.x) + std::abs(a.y - b.y);
}

// Lets a point of the ink be used beside samples, which have byte coordinates. Only values from 0
// to 255 come through unchanged.
tagKAVPOINTB Narrow(const tagKAVPOINT& p) { return {static_cast<uint8_t>(p.x), static_cast<uint8_t>(p.y)}; }

// The corners that make a ㄱ, a ㄴ or both: where the letter bulges most to each side. The start stands for none.
struct Corners {
  int upper, lower;
  int start_turn, end_turn;  // how the path turns over both, seen from the start and from the end
};

Corners MakeCorners(const Samples& q, int upper, int lower) {
  return {upper, lower, q.Cross(0, upper, lower), q.Cross(q.last(), lower, upper)};
}

}  // namespace

// With a bulge on one side or both, the order of the two corners says which letter the path begins
// like, and the turns at both ends say which of the two outweighs the other.
Verdict PAIR_DistinctGiyuk_Niun(const tagPREPJASO& jaso, uint16_t code) {
  const Samples q = SamplesOf(jaso);
  if (q.last() < 2) return {code};
  const Bulge left = q.LeftBulge(0, q.last());
  const Bulge right = q.RightBulge(0, q.last());
  // A straight path has no corner to go by, so the direction of its first step decides, and the
  // verdict isn't firm. A step of 30 right and 10 down gives ㄴ.
  if (left.height == 0 && right.height == 0) return {q.x(1) - q.x(0) > q.y(1) - q.y(0) ? kNiun : kGiyuk};
  const Corners c = MakeCorners(q, std::max(left.index, 0), std::max(right.index, 0));
  if (c.upper == c.lower) return {code};
  const bool giyuk_first = c.lower <= c.upper;
  const int near = giyuk_first ? c.start_turn : c.end_turn;
  const int far = giyuk_first ? c.end_turn : c.start_turn;
  if (c.start_turn < 0) return {giyuk_first ? kGiyuk : kNiun, true};
  if (!giyuk_first && c.end_turn < 0) return {kGiyuk, true};
  // Turns within a factor of 1.5 of each other decide nothing. With near 30 and far 25 the code
  // stays; near 10 and far 25 give ㄱ, near 30 and far 10 give ㄴ. A negative far turn gives ㄴ, too.
  if (far >= 0 && 3 * far >= 2 * near) return 3 * near >= 2 * far ? Verdict{code} : Verdict{kGiyuk, true};
  return {kNiun, true};
}

// A ㄹ needs a second corner after the first, with a turn that is strong enough beside the first
// one's. The other order of corners, or a path without bulges, leaves the code alone.
Verdict PAIR_PairRIUL_GIYUK(const tagPREPJASO& jaso, uint16_t code) {
  const Samples q = SamplesOf(jaso);
  if (q.last() < 3) return {code};
  const Bulge left = q.LeftBulge(0, q.last());
  const Bulge right = q.RightBulge(0, q.last());
  const int upper = std::max(left.index, 0);
  int lower = std::max(right.index, 0);
  if ((left.height == 0 && right.height == 0) || lower <= upper) return {code};
  // The bulge over the whole path can miss the true second corner. A bulge of 11 or more between
  // the two corners takes its place; a smaller one counts as a wobble.
  if (lower - upper > 1) {
    const Bulge between = q.RightBulge(upper, lower);
    if (between.height >= 11) lower = between.index;
  }
  const Corners c = MakeCorners(q, upper, lower);
  if (c.start_turn < 0) return {code};
  // With a start turn of 100, an end turn below 30 gives ㄱ and one above 50 gives ㄹ. From 30 to 50
  // the matcher's code stays.
  if (c.end_turn < 0 || 10 * c.end_turn < 3 * c.start_turn) return {kGiyuk, true};
  return c.start_turn < 2 * c.end_turn ? Verdict{kRiul, true} : Verdict{code};
}

// Measures between two points a little away from the corner, one on each arm, since the
// neighbouring points would mostly show the jitter of the pen. `corner` is an index into the whole
// ink, not into the stroke.
int PAIR_BetweenAngle(int stroke, int corner) {
  const tagKAVINKC& ink = *hangul._pudNormal;
  const tagKAVPOINT* p = ink.udPoints;
  const int start = ink.unStrokeEnd[stroke];
  const int end = ink.unStrokeEnd[stroke + 1];
  const tagKAVPOINT& c = p[corner];
  // The first arm begins more than a quarter of the corner's distance from the stroke's start, at
  // most 10, to the left of the corner. With the start at x 40 and the corner at 80, that is the
  // nearest earlier point with x below 70.
  const int band = std::min((c.x - p[start].x) / 4, 10);
  int back = corner - 1;
  while (back > start && c.x - p[back].x <= band) --back;
  if (back <= start) return 0;
  const tagKAVPOINT& b = p[back];

  // The other arm ends as far from the corner. It's too blunt when the path is still on the first arm's side there.
  const int reach = std::min(std::abs(c.y - b.y) + c.x - b.x, 12);
  int ahead = kNone;
  int least = 0;
  int off_line = 0;
  bool is_off = false;
  for (int j = corner + 1; j + 1 < end; ++j) {
    const int rest = reach - CityDist(c, p[j]);
    // The point whose distance is closest to `reach` wins, and the later one of two that are
    // equally close.
    if (ahead == kNone || std::abs(rest) <= least) {
      ahead = j;
      least = std::abs(rest);
    }
    // The cross product is at least 3 for a point on the upper side of the first arm. With b (60,
    // 20) and c (70, 20), the point (66, 19) gives 10 and (66, 21) gives -10.
    is_off = (b.y - p[j].y) * (c.x - b.x) - (c.y - b.y) * (b.x - p[j].x) >= 3;
    off_line += is_off;
    if (rest < 0 || p[j].y > c.y + 4) break;
  }
  if (ahead == kNone) return 0;
  // is_off is that of the last point looked at. One earlier point on the wrong side is forgiven,
  // two aren't.
  return is_off || off_line > 1 ? 151 : PAIR_ThreePtAngle(p[ahead], c, b);
}

// Looks for the upper right corner of the segment, then for the bars of a ㄹ after it, and measures
// the corner's angle only if the bars don't settle it.
uint16_t PAIR_DistinctDigut_Riul(int segment) {
  const tagPREP_CDATA& data = *hangul._pudPdata;
  const tagPREP_CDATA& prep = hangul._udPrepData;
  if (segment >= data.cSegCount) return 0;
  const Samples d = SamplesOf(data);
  const int first = data.cSegStart[segment];
  const int last = data.cSegStart[segment + 1] - 1;
  if (last <= first + 1) return 0;

  // The upper right corner.
  const tagKAVRECT box = PREP_GetBoundingRectangleB(d.points(), first, last + 1);
  int corner = first + 1;
  for (int i = first + 1; i < last; ++i) {
    // The smallest y - x is the farthest to the upper right: (80, 20) with -60 beats (70, 15) with
    // -55. The search ends with the first point below the middle, so that a lower corner isn't
    // taken.
    if (d.y(i) - d.x(i) < d.y(corner) - d.x(corner)) corner = i;
    if (2 * d.y(i) > box.nTop + box.nBottom) break;
  }
  // A ㄹ goes right again, and once more.
  const int wide = (d.x(corner) - d.x(first)) / 2;
  int runs = 0;
  bool was_left = true;
  for (int i = corner + 1; i < last; ++i) {
    const int step = d.x(i + 1) - d.x(i);
    // A run is a step of more than half the first bar's width that doesn't follow a step to the
    // right or straight down. With a bar from x 20 to 80 it has to be longer than 30.
    runs += step > wide && was_left;
    was_left = step < 0;
  }
  if (runs > 1) return kRiul;

  // Otherwise it comes back below its first bar in a sharp angle.
  const int stroke = segment == 0 ? 0 : prep.cSegCount - 1;
  // The angle is measured in the ink, so the corner's index there is needed. If the dominant
  // points aren't those of _udPrepData, the same point is looked up by its coordinates in the last
  // segment there, and without a match there is no answer.
  int index = data.unOrgIndex[corner];
  if (segment != 0 && &data != &prep) {
    const auto begin = prep.udPoints.begin();
    const auto end = begin + prep.cSegStart[stroke + 1];
    const auto found = std::find(begin + prep.cSegStart[stroke], end, d[corner]);
    if (found == end) return 0;
    index = prep.unOrgIndex[found - begin];
  }
  const int angle = PAIR_BetweenAngle(stroke, index);
  // The 151 of a blunt corner falls on the side of ㄷ.
  return angle == 0 ? 0 : angle > 149 ? kDigut : kRiul;
}

Verdict PAIR_newDistinctDigut_Riul(int segment, uint16_t code) {
  const uint16_t shape = PAIR_DistinctDigut_Riul(segment);
  return shape == 0 ? Verdict{code} : Verdict{shape, true};
}

// Tests go from the plainest sign to the finest: the bend of the first stroke, then how the second
// stroke and a third one lie to it, and at last the angle between the strokes.
Verdict PAIR_PairRIUL_TIUT(const tagKAVINKC& ink, const tagPREPJASO& jaso, uint16_t code) {
  const Samples q = SamplesOf(jaso);
  const InkPath k(ink.udPoints, ink.nPoints);
  if (q.last() < 3 || jaso.cSegCount < 2) return {code};
  const int next = jaso.cSegStart[1];
  const int start = jaso.unOrgIndex[0];
  const int end = jaso.unOrgIndex[next - 1];  // of the first stroke
  const int left = k.Leftmost(start, jaso.unOrgIndex[next / 2]);
  if (left == kNone) return {code};
  // The first stroke of a ㄹ has a corner, that of a ㅌ is a bar.
  const Bulge bend = k.LeftBulge(left, end);
  if (bend.height == 0) return {kTiut, true};
  // A bend deeper than a third of its chord is a corner: 21 on a chord of 60 gives ㄹ, 20 doesn't.
  if (k.Distance(left, end) < 3 * bend.height || (jaso.cSegCount == 2 && k.RightBulge(bend.index, end).height > 15)) {
    return {kRiul, true};
  }

  const int low = q.Min(next + 2, q.last(), 145);
  const int high = q.Max(next, low, 120);
  // With two segments this is the end of the samples, and `bar` is then looked for in the second
  // stroke.
  const int third = jaso.cSegStart[2];
  const int bar = jaso.cSegCount == 3 ? q.Highest(third, (third + q.last() + 1) / 2) : q.Max(next, low, 30);
  if (low == kNone || high == kNone || bar == kNone || bar == high) return {code};
  const int turn = kavRecClockwiseB(q[next], Narrow(k[left]), q[high]);
  if (turn <= 0) return {kTiut, true};
  if (bar != next) {
    const int bar_turn = q.Cross(next, bar, high);
    if (bar_turn >= 1 && 2 * bar_turn >= turn) return {kTiut, true};
  }

  // A hook at the end of the first stroke is no corner.
  int corner = bend.index;
  const int hook = CityDist(k[end], k[corner]);
  const int length = CityDist(k[start], k[end]);
  int angle = std::abs(PAIR_TwoPtAngle(k[corner], k[start]) - PAIR_TwoPtAngle(k[corner], k[end]));
  // Folds the difference into the smaller angle between the two directions, so 340 becomes 20.
  angle = std::min(angle, 360 - angle);
  // The shorter the hook is beside the stroke, the wider an angle still passes for a hook. With a
  // length of 50 and a hook of 8, an angle of 19 does and one of 25 doesn't.
  if (hook < 5 || (length > 5 * hook && angle < 11) || (length > 6 * hook && angle < 20) ||
      (length > 8 * hook && angle < 35)) {
    corner = start;
  }
  const int upper_left = q.Min(next, high - 1, 45);
  if (upper_left == kNone) return {code};
  const int difference = PAIR_TwoPtAngle(q[high], q[upper_left]) - PAIR_TwoPtAngle(q[next - 1], Narrow(k[corner]));
  // Up to 20, and for all negative differences, it's a ㅌ; from 50 a ㄹ; between them the code
  // stays.
  if (difference <= 20) return {kTiut, true};
  return difference < 50 ? Verdict{code} : Verdict{kRiul, true};
}

// A ㅂ is told from a ㅁ by its left side, which reaches above the bar that follows: between the left end of that bar
// and the upper right corner the path hangs through.

Verdict PAIR_PairMIUM_BIUP_1(const tagKAVINKC& ink, const tagPREPJASO& jaso, uint16_t code) {
  // `low` serves just to bound the search for the upper right corner, `high`. The corner and the
  // left end are then refined in the ink.
  const Samples q = SamplesOf(jaso);
  const InkPath k(ink.udPoints, ink.nPoints);
  if (q.last() < 2) return {code};
  const int low = q.Min(q.last() - 2, q.last() - 1, 135);
  const int high = q.Max(1, low - 1, 135);
  const int left = q.Min(1, high - 1, 150);
  if (low <= 0 || high <= 0 || left == kNone) return {code};
  const auto& index = jaso.unOrgIndex;
  const Bulge bend = k.LeftBulge(index[left], index[high] - 1);
  const int from = bend ? bend.index : index[left];
  const int top = k.Highest(index[high - 1], index[high + 1]);
  if (top == kNone) return {code};
  const int hang = k.RightBulge(from, top).height;
  if (hang < 3) return {kMium, true};
  if (hang > 5 && 10 * hang > k.Distance(from, top)) return {kBiup, true};
  // A middling hang is settled by how high the left end of the bar lies. With the letter starting
  // at y 20 and `left` at 60, it's a ㅂ if the bar begins below 30, a quarter of the way down.
  return {4 * k.y(from) > 3 * k.y(index[0]) + k.y(index[left]) ? kBiup : kMium, true};
}

Verdict PAIR_PairMIUM_BIUP_2(const tagKAVINKC& ink, const tagPREPJASO& jaso, uint16_t code) {
  const Samples q = SamplesOf(jaso);
  const InkPath k(ink.udPoints, ink.nPoints);
  if (jaso.cSegCount < 2) return {code};
  const int high = q.Max(jaso.cSegStart[1] + 1, q.last() - 1, 135);
  const int left = q.Min(jaso.cSegStart[1], high - 1, 135);
  if (high <= 0 || left == kNone) return {code};
  const auto& index = jaso.unOrgIndex;
  const Bulge bend = index[high] > 1 ? k.LeftBulge(index[left], index[high] - 2) : Bulge{};
  const int from = bend ? bend.index : index[left];
  // Stays within a third of the way to either neighbour. With ink indices 40, 52 and 64 the search
  // covers 48 to 56.
  const int top = k.Highest((index[high - 1] + 2 * index[high]) / 3, (index[high + 1] + 2 * index[high]) / 3);
  if (top == kNone) return {code};
  const Bulge hang = k.RightBulge(from, top);
  if (hang.height == 0) return {kMium, true};
  // A sag that is deepest in the left half, or hardly there, isn't that of a ㅂ, but it doesn't
  // rule one out either, so the verdict isn't firm.
  if (2 * k.x(hang.index) <= k.x(from) + k.x(top) || hang.height <= 2) return {kMium};
  return 9 * hang.height < k.Distance(from, top) ? Verdict{kMium} : Verdict{kBiup, true};
}

// The beginning decides: a level start of some length is the bar of a ㅈ, an upright one the leg of
// a ㅅ. Two first pieces of the same type count as one. The length is signed, so a start to the
// left or upward leaves the code as it is.
Verdict PAIR_DistinctSiot_Jiut(const tagPREPJASO& jaso, uint16_t code) {
  const Samples q = SamplesOf(jaso);
  const auto& types = jaso.ucSegType;
  if (q.last() < 2 || (types[0] != kLevelSeg && types[0] != kUprightSeg)) return {code};
  const int end = types[1] == types[0] ? 2 : 1;
  const bool is_upright = types[0] == kUprightSeg;
  const int length = is_upright ? q.y(end) - q.y(0) : q.x(end) - q.x(0);
  if (length < 9) return {code};
  return {is_upright ? kSiot : kJiut, true};
}

// Takes the second stroke for another ㄱ if it starts about as high as the first, is large enough
// beside it and has a corner of its own.
Verdict PAIR_DistinctJiut1GG2(int segment, uint16_t code) {
  const tagPREP_CDATA& data = *hangul._pudPdata;
  if (segment + 2 > data.cSegCount) return {code};
  const Samples d = SamplesOf(data);
  const int first = data.cSegStart[segment];
  const int next = data.cSegStart[segment + 1];
  const int last = data.cSegStart[segment + 2] - 1;
  if (last == next + 1) return {kJiut, true};
  const int top = d.y(d.Highest(first, next - 1));
  const int next_top = d.y(d.Highest(next, last));
  const int height = d.y(next - 1) - top;
  if (next_top < top && segment != 0) return {kSsangGiyuk, true};
  // With the first stroke's top at y 20 and its end at 80, a second stroke whose top is at 40 or
  // lower, or that ends at most 30 below its top, can't be a second ㄱ.
  if (next_top >= top + height / 3 || d.y(last) - next_top <= height / 2 ||
      d.x(d.Rightmost(next, last)) - d.x(next) <= (d.x(d.Rightmost(first, next - 1)) - d.x(first)) / 4) {
    return {kJiut};
  }
  // Whether the second stroke, too, has a corner with two arms worth the name.
  const int widest = last == next + 2 && segment == 0 ? 104 : 134;
  const auto is_corner = [&](int i) {
    const int angle = PAIR_DirectionAngle(d[i - 1], d[i], d[i + 1]);
    const int before = CityDist(d[i - 1], d[i]);
    const int after = CityDist(d[i], d[i + 1]);
    // The shorter arm must be more than a third of the longer one: 7 beside 20 will do, 6 won't.
    // Arms of equal length don't count.
    return angle >= 31 && angle <= widest && before != after && std::min(before, after) > std::max(before, after) / 3;
  };
  return d.First(next + 1, last - 1, is_corner) == kNone ? Verdict{kJiut} : Verdict{kSsangGiyuk, true};
}

// Compares the second stroke with the first: two points, or a small stroke low down, make a ㅈ. A
// stroke that starts to the right of the first, or doesn't have three points, is a second ㄱ; with
// three points its last step and its angle decide.
Verdict PAIR_DistinctGG1Jiut2(const tagPREPJASO& jaso, uint16_t code) {
  if (jaso.cSegCount < 2) return {code};
  const Samples q = SamplesOf(jaso);
  const int next = jaso.cSegStart[1];
  const int end = jaso.cSegStart[2];
  if (end - next == 2) return {kJiut, true};
  const tagKAVRECT a = PREP_GetBoundingRectangleB(q.points(), 0, next);
  const tagKAVRECT b = PREP_GetBoundingRectangleB(q.points(), next, end);
  if ((a.nTop + a.nBottom) / 2 < b.nTop && (a.Height()) / 2 > b.Height() && (a.Width()) / 2 > b.Width()) {
    return {kJiut, true};
  }
  if (q.x(next) > a.nRight || end - next != 3) return {kSsangGiyuk, true};
  const int down = q.y(next + 2) - q.y(next + 1);
  if (q.x(next + 2) - q.x(next + 1) >= down || down < 5) return {kJiut, true};
  const int angle = PAIR_DirectionAngle(q[next], q[next + 1], q[next + 2]);
  return {angle >= 16 && angle <= 134 ? kSsangGiyuk : kJiut, true};
}

}  // namespace umber
