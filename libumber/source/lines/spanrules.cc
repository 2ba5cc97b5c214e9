/*
 * Changes the distances of a span's candidates by how its strokes lie to each other and to their
 * neighbours. RUNON_AlnumDistRegulation picks a rule by the code, the number of strokes and the
 * code read before; a rule that holds sets the first candidate's distance to kConfirmed.
 * RUNON_LatinDistRegulation works the other way and adds a penalty to the candidates. Shape tests
 * read engine._pFet by stroke number within the span, box tests ask the span's reader.
 */
#include "lines/spanrules.h"

#include "common/charclass.h"
#include "common/geometry.h"
#include "common/state.h"
#include "common/strokeshape.h"
#include "lines/cedilla.h"
#include "lines/helpers.h"

namespace umber {
namespace {

constexpr int32_t kConfirmed = 32;

void Confirm(const RunonSpan& span) { span.distance() = kConfirmed; }
// The limit keeps layout from rescuing a poor match: with 879, a distance of 800 becomes 32 and
// one of 1100 stays. A confirmed span stays at 32 however many rules follow.
void ConfirmUpTo(const RunonSpan& span, int32_t distance) {
  if (span.distance() <= distance) Confirm(span);
}

void Penalise(const RunonSpan& span, int32_t penalty) {
  for (int i = 0; i < span.result.nCand; ++i) span.result.udCandList[i].nDist += penalty;
}

// Strokes are counted from the span's first.
int GetOverlap(const RunonSpan& span, int p, int q) {
  const tagKAVRECT& a = span.reader.Box(span.first + p);
  const tagKAVRECT& b = span.reader.Box(span.first + q);
  return RUNON_OverlapRatio(a.nLeft, a.nRight, b.nLeft, b.nRight);
}

// Sets nearest even when the answer is false, and IsThreeStrokeK needs that to compare the arm's
// start with the stem. Of equal distances the first point wins.
bool IsNearStroke(const tagKAVPOINTB& p, const tagENGFEATURE& stroke, int limit, int* nearest) {
  int32_t least = 32767;
  for (int i = 0; i < kFeaturePoints; ++i) {
    const int32_t distance = newGetPointDistB(p, stroke.ucPoints[i]);
    if (distance >= least) continue;
    least = distance;
    *nearest = i;
  }
  return least < limit;
}

// A stem, then an arm up to the right that touches it, then a leg down from below the arm's top.
bool IsThreeStrokeK() {
  const tagENGFEATURE* fet = engine._pFet;
  const tagKAVPOINTB* arm = fet[1].ucPoints;
  const tagKAVPOINTB* leg = fet[2].ucPoints;
  constexpr int kLast = kFeaturePoints - 1;
  if (arm[kLast].y > arm[0].y) return false;
  int nearest = 0;
  // An arm that starts 5 or more away still passes if it starts on or to the left of the stem's
  // nearest point, as one that crosses the stem does.
  if (!IsNearStroke(arm[0], fet[0], 5, &nearest) && arm[0].x > fet[0].ucPoints[nearest].x) return false;
  const int leg_angle = newGetTwoPtAngleB(leg[0], leg[kLast]);
  const int arm_angle = newGetTwoPtAngleB(arm[0], arm[kLast]);
  int index, top;
  GetMinY4ManyPts(arm, 0, kLast, &index, &top);
  return leg_angle >= 290 && leg_angle <= 340 && leg[0].y > top && arm_angle > 0 && arm_angle < 90;
}

// The second stroke comes in to the stem and goes out again without a loop.
bool IsTwoStrokeK() {
  const tagKAVPOINTB* p = engine._pFet[1].ucPoints;
  // Looks for the first step to the right after point 1. The angle at the turn in front of it
  // decides alone, and a stroke without such a step is no K. Points up to p[11] are read.
  for (int i = 0; i <= 9; ++i) {
    if (p[i + 2].x > p[i + 1].x) return std::abs(newGetThreePtAngleB(p[i], p[i + 1], p[i + 2])) > 130;
  }
  return false;
}

// The bar begins inside the bow, in its lower part.
bool IsG() {
  const tagKAVPOINTB* bow = engine._pFet[0].ucPoints;
  const tagKAVPOINTB* bar = engine._pFet[1].ucPoints;
  constexpr int kLast = kFeaturePoints - 1;
  int index, right;
  GetMaxX4ManyPts(bow, 0, kFeaturePoints, &index, &right);
  const auto [high, low] = std::minmax(bow[0].y, bow[kLast].y);
  const tagKAVPOINTB& start = bar[kLast].x < bar[0].x ? bar[kLast] : bar[0];
  // y grows downwards, so high is the smaller value. With bow ends at 20 and 100, the bar's left
  // end must lie below (100 + 60) / 4 = 40.
  return start.x - right < 5 && start.y > (low + 3 * high) / 4;
}

// The last stroke begins where the one before ends.
void ConfirmLinkedEnds(const RunonSpan& span) {
  if (IsAmong(u"Kk", span.code()) && span.strokes() == 2 && IsTwoStrokeK()) Confirm(span);
  // Negative where the boxes overlap, which passes, too. A stroke that ends at 40 and one that
  // starts at 45 give 5 and count as linked; a start at 46 doesn't.
  const int gap = span.reader.Box(span.end - 1).nLeft - span.reader.Box(span.end - 2).nRight;
  if (gap <= 5) ConfirmUpTo(span, 847);
}

// An H: the bar reaches from one stem to the other.
void ConfirmLinkedSides(const RunonSpan& span) {
  const tagKAVINK& ink = span.reader.ink();
  const auto first_point = [&](int stroke) { return ink.udPoints + ink.unStrokeEnd[stroke]; };
  int left = span.end - 2;
  int right = span.end - 1;
  // A bar written last starts at the left stem, so the swap makes it the left stroke and the right
  // stem the one it's measured against.
  if (first_point(right)->x < first_point(left)->x) std::swap(left, right);
  const tagKAVPOINT& end = first_point(left + 1)[-1];
  const auto is_level = [&end](const tagKAVPOINT& p) { return std::abs(p.y - end.y) <= 9; };
  const tagKAVPOINT* start = std::find_if(first_point(right), first_point(right + 1), is_level);
  if (start == first_point(right + 1)) start = first_point(span.first);
  const int excess = end.x - start->x;
  const tagKAVRECT box = span.reader.Box(span.end - 2, span.end);
  // The first test also keeps zero out of the division. A left stroke written first may pass the
  // right one a little: of a width of 60, an excess of 12 gives 5 and passes, 13 gives 4 and
  // doesn't.
  if (excess <= 0 || (left < right && (box.Width()) / excess > 4)) ConfirmUpTo(span, 847);
}

// Whether one box stands over the other one.
bool IsOverlapVertical(const tagKAVRECT& a, const tagKAVRECT& b) {
  if (RUNON_OverlapRatio(a.nLeft, a.nRight, b.nLeft, b.nRight) <= 50) return false;
  const int third = b.Height() / 3;
  return a.nBottom < b.nTop + third || a.nTop > b.nBottom - third;
}

enum LinkRule { kNoLink, kOverlap, kEndLink, kSideLink };

// How a character of so many strokes is written.
LinkRule GetLinkRule(char16_t code, int n, char16_t before) {
  // No rule is given to a single stroke, and the rules count on that because they compare the
  // span's last two strokes. The code sets don't overlap, so the order of the tests doesn't
  // matter.
  if (IsAmong(u"489gty", code)) return n == 2 ? kOverlap : kNoLink;
  if (IsAmong(u"1AEFIJQTXZfijxzG", code)) return n == 2 || n == 3 ? kOverlap : kNoLink;
  if (IsAmong(u"DR", code)) return n == 2 ? kEndLink : n == 3 ? kOverlap : kNoLink;
  if (IsAmong(u"Kk", code)) {
    if (n == 2 && IsAmong(u"Cc", before)) return kEndLink;
    return n == 3 ? kOverlap : kNoLink;
  }
  if (IsAmong(u"MW", code)) return n >= 2 && n <= 4 ? kEndLink : kNoLink;
  switch (code) {
    case '7':
      return n == 2 ? kEndLink : kNoLink;
    case 'H':
      return n == 3 ? kSideLink : kNoLink;
    case 'N':
      return n == 2 || n == 3 ? kEndLink : kNoLink;
    case 'd':
      return n == 2 && IsAmong(u"Il", before) ? kEndLink : kNoLink;
    case 'w':
      return (n == 2 && before == 'v') || n == 4 ? kEndLink : kNoLink;
    default:
      return kNoLink;
  }
}

// The stroke of one that comes near to another within the strokes that a character may have.
bool HasExternalConnection(const RunonSpan& span, int limit) {
  const int last = std::min(span.end + kMaxCharacterStrokes, span.reader.ink().nStrokes);
  for (int i = std::max(span.first - kMaxCharacterStrokes, 0); i < last; ++i) {
    if (i != span.first && GetColumnsBetween(span.reader.Box(i), span.reader.Box(span.first)) <= limit) return true;
  }
  return false;
}

// The character that ends with the span's first stroke in the best text before its last one; 0 if there is none.
char16_t FindCharacterUpToFirst(const RunonSpan& span) {
  int end = span.end - 1;
  const t_Result* path = span.paths.Best(end);
  while (path != nullptr && path->unCode != 0) {
    // With first = 3 and end = 6 the walk starts at 5. A one-stroke character there leads to 4,
    // and the character that ends at 4 is the answer; a two-stroke one leads to 3, and the answer
    // is 0.
    if (end <= span.first + 1) return end == span.first + 1 ? path->unCode : u'\0';
    end -= path->cStrokes;
    path = &span.paths.Get(end, path->nPrevious);
  }
  return 0;
}

}  // namespace

void RUNON_AlnumDistRegulation(const RunonSpan& span, char16_t before, char16_t alone) {
  const int n = span.strokes();
  const char16_t code = span.code();
  if (code == 'G' && (n == 2 || n == 3) && IsAmong(u"fTJ", before) && IsG()) Confirm(span);
  switch (GetLinkRule(code, n, before)) {
    case kOverlap:
      RUNON_OverlapedCharRegulation(span);
      break;
    case kEndLink:
      ConfirmLinkedEnds(span);
      break;
    case kSideLink:
      ConfirmLinkedSides(span);
      break;
    case kNoLink:
      break;
  }
  if (n != 2) return;
  if (code == 'x' && IsAmong(u"LlcC", before)) ConfirmLinkedEnds(span);
  // Two circles, one over the other.
  const auto is_circle = [](char16_t c) { return c == '9' || c == '0'; };
  if (is_circle(before) && is_circle(alone) &&
      IsOverlapVertical(span.reader.Box(span.first), span.reader.Box(span.end - 1))) {
    span.result.nCand = std::max(span.result.nCand, 1);
    span.code() = '8';
    Confirm(span);
  }
}

// Both ends of a range count, so a single column has length 1 and the divisor isn't 0. For 0 to 40
// and 30 to 70 the overlap is 11 of 41 columns, thus 26.
int RUNON_OverlapRatio(int a0, int a1, int b0, int b1) {
  const int overlap = std::min(a1, b1) - std::max(a0, b0) + 1;
  const int shorter = std::min(a1 - a0, b1 - b0) + 1;
  if (overlap < 1) return 0;
  return overlap >= shorter ? 100 : overlap * 100 / shorter;
}

// Needs two strokes, and three for '%'. After the general test, the switch allows larger distances
// for some codes, such as 1023 instead of 879 for a 't' that overlaps by more than 90 percent.
void RUNON_OverlapedCharRegulation(const RunonSpan& span) {
  const int n = span.strokes();
  const char16_t code = span.code();
  const int overlap = GetOverlap(span, n - 2, n - 1);
  int least = 50;
  if (IsAmong(u"yKk", code)) least = 75;
  if (IsAmong(u"ijJ", code)) least = 40;
  if (code == 't') least = 33;
  if (code == 'Q') least = 25;
  if (IsAmong(u"«»", code)) least = 20;

  if (IsAmong(u"Kk", code) && n == 3 && span.distance() <= 1023 && IsThreeStrokeK()) Confirm(span);
  if (overlap > least) ConfirmUpTo(span, 879);
  switch (code) {
    case u'¤':
      if (overlap > 80) ConfirmUpTo(span, 2047);
      break;
    case u'®':
      if (overlap > 80) ConfirmUpTo(span, overlap == 100 ? kNoMatch : 1535);
      break;
    case '%': {
      const int largest = std::max({overlap, GetOverlap(span, n - 3, n - 2), GetOverlap(span, n - 3, n - 1)});
      ConfirmUpTo(span, largest > 90 ? 1535 : 879);
      break;
    }
    case 't':
    case 'g':
      if (overlap > 90) ConfirmUpTo(span, 1023);
      break;
    case '4':
      if (overlap > least) ConfirmUpTo(span, 1279);
      break;
    case '5':
      if (overlap > 4 * least / 5) ConfirmUpTo(span, overlap > 85 ? 1791 : 1279);
      break;
    case '8':
      if (overlap > 85) Confirm(span);
      break;
  }
}

void RUNON_LatinDistRegulation(const RunonSpan& span, char16_t before, int height) {
  if (span.distance() >= kNoMatch) return;
  const char16_t code = span.code();
  if (span.strokes() > 1) {
    // Rather a stem and another letter.
    if (code == 'k' && !IsAmong(u"Cc", before) && IsAmong(u"Il", FindCharacterUpToFirst(span))) Penalise(span, 300);
    return;
  }
  const tagKAVRECT& box = span.reader.Box(span.first);
  const int size = std::max({box.Width(), box.Height(), 1});
  const t_Result* path = span.paths.Best(span.first);
  // For a height of 101, a mark of up to 12 is tiny (96 against 101). At most one of the three
  // penalties applies, the first whose test holds.
  if (8 * size <= height && (IsAlphaMode(code) || IsEuropeanAlphabet(code))) {
    Penalise(span, 600);
  } else if (path != nullptr && path->unCode != 0 && IsLatinCedilla(span.rc, path->unCode, path->udRect, box)) {
    Penalise(span, 600);
  } else if (IsAmong(u"lILıļĮ", code) && HasExternalConnection(span, height / 20)) {
    Penalise(span, 300);
  }
}

}  // namespace umber
