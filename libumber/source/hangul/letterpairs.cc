/*
 * Measures the path of a letter to choose between shapes that look alike: how far strokes bulge,
 * how boxes and end points lie to each other, and which way parts run. y grows downwards. The
 * rules compute in integers, often as percentages or cross-multiplied ratios of the letter's own
 * lengths, and several have a middle band in which the given code stands. They keep no state
 * between calls; the rule for a two-stroke ㅅ changes distances in the result instead of answering.
 */
#include "hangul/letterpairs.h"

#include <cstdlib>

#include "common/candidates.h"
#include "hangul/preprocess.h"

namespace umber {
namespace {

template <typename Point>
bool IsLevel(const Point& a, const Point& b) {
  // The line is level if it goes less far down or up than aside: 9 in 10 gives 90 and passes, 10
  // in 10 gives 100 and doesn't. Equal x is sorted out first, as it would divide by zero.
  return a.x != b.x && std::abs(100 * (b.y - a.y) / (b.x - a.x)) <= 99;
}

tagKAVRECT BoxOf(const Letter& p, int stroke) { return p.Box(p.first(stroke), p.last(stroke)); }

// Where a line from top to bottom at x meets the points from to to.
std::optional<int> FindCrossing(const Letter& p, int from, int to, int x) {
  // The box is that of the whole letter, so the upright line spans it even when only part of the
  // path is searched. The first crossing in drawing order wins. Each step reads the point after i,
  // so `to` must itself be a point of the path.
  const tagKAVRECT box = p.Box();
  const tagKAVPOINTB top = {static_cast<uint8_t>(x), static_cast<uint8_t>(box.nTop)};
  const tagKAVPOINTB bottom = {static_cast<uint8_t>(x), static_cast<uint8_t>(box.nBottom)};
  for (int i = from; i < to; ++i) {
    tagKAVPOINTB crossing;
    if (kavGetIntersectPt(top, bottom, p[i], p[i + 1], crossing)) return crossing.y;
  }
  return std::nullopt;
}

}  // namespace

// `to` is the last point included, whereas the function called gets the position after it.
tagKAVRECT Letter::Box(int from, int to) const { return PREP_GetBoundingRectangleB(points(), from, to + 1); }

uint16_t PAIR_DistinctDigut_Riul2(const Letter& p, uint16_t code) {
  const int n = p.last() + 1;
  // Three points are the least with a corner between two ends; n / 2 is then at most n - 2, so the
  // point after the corner exists.
  if (n < 3) return code;
  // The ends of the stroke that goes back to the left.
  int right = p.Max(0, n / 2, 150);
  if (right == 0) right = p.Max(0, n / 2, 135);
  if (right == 0) return code;  // drawn from the right
  int left = p.Min(right + 1, n - 1, 120);
  if (left == n - 1) left = p.Min(right + 1, n - 1, 135);
  if (left == kNone) return code;
  if (left == n - 1) return kRiul;
  const int length = p.Distance(left, right);
  // The stroke back to the left is too steep for a ㄷ if it covers less than a fifth of its length
  // sideways.
  if (5 * (p.x(right) - p.x(left)) < length) return kRiul;

  // How far it lies below the first bar, in the middle.
  const int middle = (p.x(right) + p.x(left)) / 2;
  const int bar = FindCrossing(p, 0, right, middle).value_or(p.y(0));
  const std::optional<int> back = FindCrossing(p, right, left, middle);
  if (!back) return code;
  // The gap is judged against the length of the stroke back. With a length of 100, a gap under 15
  // is a ㄷ and one over 30 a ㄹ; from 15 to 30 it is a ㄷ only if the corner is sharp.
  const int gap = *back - bar;
  if (20 * gap < 3 * length) return kDigut;
  const bool is_sharp = p.Cross(right - 1, right, right + 1) < 1 || std::abs(p.Turn(right)) >= 111;
  return 3 * length >= 10 * gap && is_sharp ? kDigut : kRiul;
}

uint16_t PAIR_DistinctRiul_Tiut(const Letter& p, uint16_t code) {
  if (p.strokes() < 2) return code;
  // The 1 added keeps the division further down from failing on a flat letter.
  const int height = p.Box().Height() + 1;
  const int next = p.first(1);
  const Bulge corner = p.LeftBulge(0, p.last(0));
  // A first stroke that bulges by at least 30 percent of the height settles it before the second
  // stroke is looked at.
  if (corner && 3 * height <= 10 * corner.height) return kRiul;
  const int low = p.Min(next + 1, p.last(), 145);
  const Bulge bar = low == kNone ? Bulge{} : p.LeftBulge(next, low);
  if (!bar) return code;
  // Percent of the height by which the second stroke's corner lies below the end of the first
  // stroke. Up to 6 is a ㄹ, over 29 a ㅌ.
  const int below = 100 * (p.y(bar.index) - p.y(p.last(0))) / height;
  if (below <= 6) return kRiul;
  if (below > 29 || corner.height == 0) return kTiut;
  const int left = p.Min(next, low, 45);
  // Between these limits the drop at the left decides. With `below` 20, a drop of 15 gives 5 and a
  // ㅌ, a drop of 30 gives -10 and keeps the code, a drop of 45 gives -25 and a ㄹ.
  const int difference = below - 100 * (p.y(left) - p.y(0)) / height;
  return difference >= 0 ? kTiut : difference >= -19 ? code : kRiul;
}

void Confirm_2stk_SIOT(const Letter& p, tagKAVRESULT& result) {
  constexpr int kDoubtful = 100;
  const int distance = result.udCandList[0].nDist;
  // A stroke of one point has no direction, and a leading distance of 100 or more is doubtful
  // already.
  if (distance >= kDoubtful || p.strokes() < 2 || p.last(0) == p.first(0) || p.last(1) == p.first(1)) return;
  const int left_leg = p.Direction(p.Highest(0, 1), p.Lowest(p.last(0) - 1, p.last(0)));
  if (left_leg <= 234) return;
  const int next = p.first(1);
  // Too steep, or a right leg that goes down to the left.
  if (left_leg > 260 || p.Direction(p.Min(p.last(1) - 1, p.last(1), 40), p.Max(next, next + 1, 40)) > 170) {
    // Adds what the leading distance lacks to 100: 70 if it is 30.
    kavAddResScore(result, kDoubtful - distance);
  }
}

uint16_t PAIR_DistinctAA_OO(const Letter& p, uint16_t code) {
  const int c = p.last() + 1;
  if (c < 3) return code;
  const int top = p.Highest(0, c / 2);
  const int right = p.Rightmost(c - 3, c - 1);
  const Bulge corner = p.RightBulge(top, right);
  if (!corner) return code;
  const int down = p.Distance(top, corner.index);
  const int along = p.Distance(right, corner.index);
  if (down == 0 || along == 0) return code;
  // Compares the bulges of the two arms, since the short stroke of the vowel shows as a bulge in
  // one of them. The difference is taken in percent of the longer arm; from -12 to 12 it says too
  // little, and the shorter arm decides: 40 down and 100 along is a ㅗ.
  const int bend = p.LeftBulge(top, corner.index).height - p.LeftBulge(corner.index, right).height;
  const int ratio = 100 * bend / std::max(down, along);
  return ratio > 12 || (ratio >= -12 && down < along) ? kOO : kAA;
}

uint16_t PAIR_DistinctEO_UU(const Letter& p, uint16_t code) {
  const int end = p.last();
  const int corner = p.Max(0, end, 150);
  if (corner <= 0 || corner == end) return code;
  const int along = p.Distance(0, corner);
  const int down = p.Distance(end, corner);
  if (along == 0 || down == 0) return code;
  const int bend = p.RightBulge(0, corner).height - p.RightBulge(corner, end).height;
  const int ratio = 100 * bend / std::max(along, down);
  if (ratio > 10) return kEO;
  if (ratio < -10) return kUU;
  const int height = p.y(end) - p.y(corner);
  if (height == 0) return code;
  // Reached only when neither arm bulges clearly more. With a height of 50, a width of 70 gives
  // 140 and a ㅜ, 50 gives 100 and keeps the code, 30 gives 60 and a ㅓ.
  const int width = 100 * (p.x(corner) - p.x(0)) / height;
  return width > 130 ? kUU : width > 80 ? code : kEO;
}

uint16_t PAIR_DistinctEO_II(const Letter& p) {
  const tagKAVRECT box = p.Box();
  const Bulge bend = p.LeftBulge(0, p.last());
  // The bulge must reach a fifth of the longer side plus 1: for a side of 49, 10 is enough and 9
  // is not.
  return bend && 5 * bend.height >= std::max(box.Width(), box.Height()) + 1 ? kEO : kII;
}

uint16_t PAIR_DistinctEU_II(const tagKAVINKC& ink, int stroke) {
  // Entry `stroke` of the ends is where the stroke before ended, hence where this one begins.
  const tagKAVPOINT& first = ink.udPoints[ink.unStrokeEnd[stroke]];
  const tagKAVPOINT& last = ink.udPoints[ink.unStrokeEnd[stroke + 1] - 1];
  return IsLevel(first, last) ? kEU : kII;
}

uint16_t PAIR_DistinctEO_EUI(const Letter& p) {
  if (p.last() < 1) return kEO;
  const tagKAVRECT rest = p.Box(1, p.last());
  // The first point is compared with the box of the others. If that begins at 0 and is 70 high, a
  // start below 40 means ㅢ.
  return p.y(0) > rest.nTop + 4 * rest.Height() / 7 ? kEUI : kEO;
}

uint16_t PAIR_DistinctAI_OI(const Letter& p, uint16_t code) {
  if (p.strokes() != 3) return code;
  const tagKAVRECT stem = BoxOf(p, 0);
  const tagKAVRECT bar = BoxOf(p, 1);
  if (bar.Width() < bar.Height()) return code;
  // The stem of a ㅚ stands on the bar.
  return 5 * (stem.nBottom - (bar.nTop + bar.nBottom) / 2) < stem.Height() ? kOI : kAI;
}

uint16_t PAIR_DistinctUI_EOI(const Letter& p) {
  const int end = p.x(p.last(0));
  if (p.strokes() > 2) return 3 * end / 4 < p.x(p.Rightmost(p.first(1), p.last(1))) ? kEOI : kUI;
  return end > 3 * p.x(p.Rightmost(0, p.last(0))) / 4 ? kEOI : kUI;
}

uint16_t PAIR_DistinctUI_YEO(const Letter& p) {
  int from = 0;
  int to = p.last(0);
  if (p.strokes() >= 3) {
    from = p.first(1);
    to = p.last(1);
  } else {
    // With fewer than three strokes the part to measure is inside the first one. It starts at the
    // first step to the left and down, or at the stroke's beginning if there is none.
    const int turn = p.First(1, to - 1, [&p](int i) { return p.x(i) > p.x(i + 1) && p.y(i) < p.y(i + 1); });
    if (turn != kNone) from = turn;
  }
  return std::abs(p.x(to) - p.x(from)) > 4 * std::abs(p.y(to) - p.y(from)) ? kYEO : kUI;
}

uint16_t PAIR_DistinctUI_YU(const Letter& p) {
  const int start = p.first(p.strokes() - 1);
  if (start == 0) return kUI;
  const int top = p.y(p.Highest(0, start - 1));
  if (top == 0) return kYU;
  // The last stroke has to start no more than 1 above the top of the rest, and no farther right
  // than four fifths of its right edge: at 80 or less for an edge at 100.
  return top - 1 <= p.y(start) && 4 * p.x(p.Rightmost(0, start - 1)) / 5 >= p.x(start) ? kYU : kUI;
}

bool PAIR_DistinctSIOT_AA(const Letter& p) { return IsLevel(p[0], p[p.last(0)]); }

bool PAIR_DistinctJIUT_AA(const Letter& p) {
  int more_level = 0;
  // Counts level samples up and upright ones down. Six level and four upright leave 2, balanced
  // enough for a ㅈ.
  for (int i = 0; i <= p.last(); ++i) more_level += (p.type(i) == kLevelSeg) - (p.type(i) == kUprightSeg);
  return std::abs(more_level) <= 2;
}

bool PAIR_DistinctKIUK_AA(const Letter& p) {
  const tagKAVRECT box = BoxOf(p, 0);
  return 5 * box.Width() >= box.Height();
}

bool PAIR_DistinctTIUT_AA(const Letter& p) { return p.strokes() > 1 && p.x(p.last(1)) >= BoxOf(p, 0).nRight / 2; }

bool PAIR_DistinctTIUT_YEO(const Letter& p) { return PAIR_DistinctKIUK_AA(p); }

bool PAIR_DistinctMIUM_AI(const Letter& p) {
  if (p.strokes() < 2) return false;
  const int end = p.last(1);
  // The first point of the second stroke isn't point 0, so i - 1 exists; there it is the end of
  // the stroke before.
  const int left = p.Last(p.first(1), end, [&p](int i) { return p.x(i) < p.x(i - 1); });
  return p.x(end) - p.x(left == kNone ? 0 : left) >= 41;
}

bool PAIR_DistinctDigut_Riul2_II(const Letter& p) {
  const tagKAVRECT box = BoxOf(p, 0);
  return box.Width() <= 5 * box.Height() && box.Height() <= 5 * box.Width();
}

bool PAIR_DistinctEU_DIGUT_RIUL(const Letter& p) {
  const tagKAVRECT box = BoxOf(p, 0);
  return box.Width() > 5 * box.Height();
}

uint16_t PAIR_DistinctCHIUT_UI(const Letter& p, uint16_t code) {
  if (p.strokes() < 3) return code;
  return p.y(p.first(1)) < p.y(p.first(2)) ? kChiut : kUI;
}

uint16_t PAIR_DistinctJIUT_YU(const Letter& p, uint16_t code) {
  if (p.strokes() == 3) {
    const int length = p.Distance(0, p.last(0));
    if (length == 0) return code;
    // Where the third stroke starts relative to the second, in percent of the first stroke's
    // length. At -5 the directions of the two must differ by more than 55 for a ㅈ; at 10 it is a ㅠ
    // whatever they are.
    const int apart = 100 * (p.x(p.first(2)) - p.x(p.first(1))) / length;
    const int spread = p.Direction(p.first(1), p.last(1)) - p.Direction(p.first(2), p.last(2));
    return apart < -15 || (apart < 6 && std::abs(spread) > 55) ? kJiut : kYU;
  }
  if (p.strokes() != 2) return code;
  const int next = p.first(1);
  const int right = p.Max(1, next - 1, 120);
  const int length = right == kNone ? 0 : p.Distance(0, right);
  if (length == 0) return code;
  const int below = 100 * p.Cross(right, next, 0) / (length * length);
  if (below > 40) return kJiut;
  if (below <= 4) return kYU;
  const int top = p.Max(next, (next + p.last() + 1) / 2, 15);
  return p.Direction(right, 0) - p.Direction(p.last(), top) < 81 ? kJiut : kYU;
}

uint16_t PAIR_DistinctPIUP_YU(const Letter& p, uint16_t code) {
  if (p.strokes() < 3) return code;
  const Bulge bend = p.RightBulge(p.first(2), p.last(2));
  if (!bend) return kYU;
  // A bulge of more than three fifths of the first stroke's length is enough; a smaller one is
  // judged by the direction of its last part.
  if (5 * bend.height > 3 * p.Distance(0, p.last(0))) return kPiup;
  const int back = p.Direction(p.last(2), bend.index);
  return back > 155 ? kPiup : back < 145 ? kYU : code;
}

uint16_t PAIR_DistinctAA_OO_NIUN(const Letter& p, uint16_t code) {
  const int end = p.last();
  const int corner = p.RightBulge(0, end).index;
  if (corner == kNone) return code;
  const int from = end < 3 ? 0 : p.Max(0, 2, 150);
  const int to = end < 3 ? end : p.Max(end - 2, end, 120);
  const int turn = std::abs(p.Turn(corner));
  if (p.Cross(corner - 1, corner, corner + 1) > 0 && turn >= 5 && turn <= 120) return kOO;
  // A bend in one of the arms is where the vowel's short stroke begins.
  if (code != kAA) {
    // A bulge of two ninths of the arm counts by itself: 20 for an arm of 90. One of a tenth, 9
    // here, counts only if the arm starts more than two fifths of the way from the corner to the
    // far end.
    const Bulge bend = p.LeftBulge(from, corner);
    const int down = p.y(corner) - p.y(from);
    if (bend &&
        (2 * down <= 9 * bend.height || (down <= 10 * bend.height && 3 * p.x(corner) + 2 * p.x(to) < 5 * p.x(from)))) {
      return kOO;
    }
  }
  if (code != kOO) {
    const Bulge bend = p.LeftBulge(corner, to);
    const int along = p.x(to) - p.x(corner);
    if (bend && (2 * along <= 9 * bend.height ||
                 (along <= 10 * bend.height && 5 * p.y(to) < 3 * p.y(corner) + 2 * p.y(from)))) {
      return kAA;
    }
  }
  return kNiun;
}

uint16_t PAIR_DistinctEO_UU_GIYUK(const Letter& p, uint16_t code, int size) {
  const int end = p.last();
  const int corner = p.LeftBulge(0, end).index;
  if (corner == kNone) return code;
  const int to = end < 3 ? end : p.Min(end - 2, end, 140);
  // In an arm shorter than 30 percent of the letter's size any bulge counts. A longer one needs
  // two ninths of its length: 20 for an arm of 90.
  const auto is_vowel = [size](const Bulge& bend, int length) {
    return bend && (10 * length < 3 * size || 9 * bend.height >= 2 * length);
  };
  // A leading vowel rules out the other one; only a leading consonant has both arms tested.
  if (code != kUU && is_vowel(p.RightBulge(0, corner), p.x(corner) - p.x(0))) return kEO;
  if (code != kEO && is_vowel(p.RightBulge(corner, to), p.y(to) - p.y(corner))) return kUU;
  return kGiyuk;
}

uint16_t PAIR_DistinctSIOT_OO_1Stk(const Letter& p, uint16_t code, int size) {
  if (p.last() < 2) return code;
  const int foot = p.Min(1, p.last() - 1, 135);
  const int end = p.Max(foot + 1, p.last(), 70);
  const Bulge leg = p.LeftBulge(foot, end);
  return leg && 25 * leg.height >= 4 * size ? kSiot : kOO;
}

uint16_t PAIR_DistinctSIOT_OO_2Stk(const Letter& p, uint16_t code) {
  if (p.strokes() < 2 || p.last(1) < 2) return code;
  const int end = p.last();
  const int low = p.Lowest(1, p.last(0));
  const int left = p.Leftmost(p.first(1), p.last(1) - 1);
  // Compares how far `low` lies from the second stroke's chord with how far `left` lies from the
  // first one's. Multiplying by the lengths crosswise avoids the divisions.
  if (low == kNone || left == kNone) return code;
  // Which stroke reaches farther across the other.
  return p.Distance(0, low) * p.Cross(left, low, end) < p.Distance(end, left) * p.Cross(0, left, low) ? kSiot : kOO;
}

uint16_t PAIR_DistinctGiyuk_EU(const Letter& dominant, uint16_t code) {
  const int end = dominant.last();
  const Bulge corner = dominant.LeftBulge(0, end);
  if (!corner) return kEU;
  const int length = dominant.Distance(0, end);
  // For a length of 100, a bulge over 20 is a ㄱ and one under 12 a ㅡ. Between them the direction
  // from the corner back to the start decides, and from 150 to 190 the code stays.
  if (5 * corner.height > length) return kGiyuk;
  const int back = dominant.Direction(corner.index, 0);
  if (25 * corner.height < 3 * length || back > 190) return kEU;
  return back < 150 ? kGiyuk : code;
}

uint16_t PAIR_DistinctNiun_EU(const Letter& p, uint16_t code, int size) {
  const int end = p.last();
  if (end < 1) return code;
  const int from = p.Max(0, 1, 40);
  const int to = end == 1 ? 1 : p.Rightmost(end - 1, end);
  const Bulge corner = p.RightBulge(from, to);
  return corner && 10 * corner.height > size ? kNiun : kEU;
}

}  // namespace umber
