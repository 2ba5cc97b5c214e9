// Features that look for the place where a stroke turns back, and tell how sharp the turn is. An index counts as a turn
// of x or y by its distance to the points two places before and after it, which passes over the jitter of single
// points.

#include <algorithm>
#include <cstdlib>

#include "hwr/apexor/character_features.h"
#include "hwr/apexor/feature_measures.h"
#include "hwr/apexor/ink_analyzer.h"

namespace SCRB {
namespace {

// The turning score when the stroke has no such turn; below every real score.
constexpr int32_t kNoTurn = -981;
// Points at either end of a stroke that are too near to the pen's landing and lifting to hold a turn.
constexpr int kEnd = 5;

using Axis = uint16_t tagPoint::*;

bool IsMinimum(int before, int after) { return (before <= 0 && after > 0) || (before < 0 && after >= 0); }
bool IsMaximum(int before, int after) { return (before >= 0 && after < 0) || (before > 0 && after <= 0); }

bool IsMinimumAt(const vector<tagPoint>& p, Axis axis, int i) {
  return IsMinimum(p[i].*axis - p[i - 2].*axis, p[i + 2].*axis - p[i].*axis);
}

// The heading's change at the middle point: 481 for a straight way, -500 for a full reversal.
int32_t TurningScore(const tagPoint& from, const tagPoint& at, const tagPoint& to) {
  int32_t turn = std::abs(Heading(at, to) - Heading(from, at));
  if (turn > 31415) turn = 62830 - turn;
  return ((31415 - turn) >> 5) - 500;
}

int32_t TurningScoreAt(const vector<tagPoint>& p, int i) { return TurningScore(p[i - 1], p[i], p[i + 1]); }

// The first turn towards growing values that doesn't lie on the far side of the box.
ResultCode FirstMinimum(const vector<tagPoint>& p, Axis axis, uint16_t far_side, int32_t* value) {
  *value = kNoTurn;
  const int end = static_cast<int>(p.size()) - kEnd;
  for (int i = kEnd; i < end; ++i) {
    if (p[i].*axis < far_side && IsMinimumAt(p, axis, i)) {
      *value = TurningScoreAt(p, i);
      break;
    }
  }
  return kSuccess;
}

// The farthest turn towards falling values. A stroke that starts at its farthest point has none: the points missing
// before the start count as equal to it, so that point 0 wins and isn't reported.
ResultCode LargestMaximum(const vector<tagPoint>& p, Axis axis, uint16_t near_side, int32_t* value) {
  int best = 0;
  uint16_t largest = near_side;
  const int end = static_cast<int>(p.size()) - 2 * kEnd;
  for (int i = 0; i < end; ++i) {
    const uint16_t c = p[i].*axis;
    if (c > largest && IsMaximum(c - p[std::max(i - 2, 0)].*axis, p[i + 2].*axis - c)) {
      largest = c;
      best = i;
    }
  }
  *value = best == 0 ? kNoTurn : TurningScoreAt(p, best);
  return kSuccess;
}

// The last topmost turn, when it has the two neighbours on either side that the measures need.
enum class TopTurn { kNone, kAtEnd, kFound };
TopTurn FindLastTopTurn(const vector<tagPoint>& p, int* index) {
  vector<uint16_t> minima;
  (void)InkAnalyzer::FindPeakPoint(&p, 1, 10, nullptr, &minima);
  if (minima.size() == 0) return TopTurn::kNone;
  *index = minima[minima.size() - 1];
  return *index > 1 && *index < static_cast<int>(p.size()) - 2 ? TopTurn::kFound : TopTurn::kAtEnd;
}

// Where to look for the crossing corner of a letter "a": from the topmost point of the stroke's first half, unless that
// lies too near to an end.
int SharpTurnStart(const Ink::Stroke& stroke, int otherwise) {
  const int half = static_cast<int>(stroke.m_points.size()) / 2;
  int16_t index = 0, top = 0;
  (void)InkAnalyzer::GetMinY(&stroke, 0, static_cast<int16_t>(half), &index, &top);
  return index >= 3 && index < half ? index : otherwise;
}

// The line at 80 per cent of the stroke's height.
int LowLine(const vector<tagPoint>& p) {
  tagRect box;
  (void)InkAnalyzer::GetBound(&p, &box);
  return (box.top + 4 * box.bottom) / 5;
}

bool IsSharpMinimum(int before, int after) {
  return ((before <= 0 && after >= 1) || (before < 0 && after == 0)) && std::abs(before) + std::abs(after) > 4;
}

}  // namespace

ResultCode Feature_XPeakMinus(const Ink::Stroke& stroke, int32_t* value) {
  return FirstMinimum(stroke.m_points, &tagPoint::x, BoundOf(stroke).right, value);
}

ResultCode Feature_YPeakMinus(const Ink::Stroke& stroke, int32_t* value) {
  return FirstMinimum(stroke.m_points, &tagPoint::y, BoundOf(stroke).bottom, value);
}

ResultCode Feature_XPeakPlus(const Ink::Stroke& stroke, int32_t* value) {
  return LargestMaximum(stroke.m_points, &tagPoint::x, BoundOf(stroke).left, value);
}

ResultCode Feature_YPeakPlus(const Ink::Stroke& stroke, int32_t* value) {
  return LargestMaximum(stroke.m_points, &tagPoint::y, BoundOf(stroke).top, value);
}

// A chain of at least two turns, each farther left than the one before.
ResultCode Feature_XPeakMinusSolo(const Ink::Stroke& stroke, int32_t* value) {
  const vector<tagPoint>& p = stroke.m_points;
  const int end = static_cast<int>(p.size()) - kEnd;
  uint16_t smallest = BoundOf(stroke).right;
  int first = 0, taken = 0;
  for (int i = kEnd; i < end; ++i) {
    if (p[i].x >= smallest || !IsMinimumAt(p, &tagPoint::x, i)) continue;
    smallest = p[i].x;
    if (taken++ == 0) first = i;
    i += 5;
  }
  *value = taken >= 2 ? TurningScoreAt(p, first) : kNoTurn;
  return kSuccess;
}

ResultCode Feature_XPeakCount(const Ink::Stroke& stroke, int32_t* value) {
  const vector<tagPoint>& p = stroke.m_points;
  int count = 0, direction = 0;
  for (int i = kEnd; i < static_cast<int>(p.size()) - kEnd; ++i) {
    const int step = p[i].x - p[i - 1].x;
    if (step == 0) continue;
    const int now = step > 0 ? 1 : -1;
    count += direction == -now;
    direction = now;
  }
  *value = count * 50;
  return kSuccess;
}

ResultCode Feature_BHPeakAngle(const Ink::Stroke& stroke, int32_t* value) {
  const vector<tagPoint>& p = stroke.m_points;
  *value = 0;
  int k = 0;
  const TopTurn turn = FindLastTopTurn(p, &k);
  if (turn == TopTurn::kNone) return kNotApplicable;
  *value = turn == TopTurn::kFound ? TurningScore(p[k - 2], p[k], p[k + 2]) : kNoTurn;
  return kSuccess;
}

ResultCode Feature_BHPeakArea(const Ink::Stroke& stroke, int32_t* value) {
  const vector<tagPoint>& p = stroke.m_points;
  *value = 0;
  int k = 0;
  const TopTurn turn = FindLastTopTurn(p, &k);
  if (turn == TopTurn::kNone) return kNotApplicable;
  if (turn == TopTurn::kFound) *value = ClampToInt32(std::abs(Cross(p[k - 2], p[k], p[k + 2])));
  return kSuccess;
}

ResultCode Feature_FitlinePeakDiff(const Ink::Stroke& stroke, int32_t* value) {
  int32_t slope = 0;
  uint32_t length = 0, deviation = 0;
  const ResultCode result = InkAnalyzer::FitLine(&stroke.m_points, &slope, &length, &deviation);
  *value = ClampToInt32(int64_t{deviation} * 10);
  return result;
}

ResultCode Feature_FitlinePeakAngle(const Ink::Stroke& stroke, int32_t* value) {
  const vector<tagPoint>& p = stroke.m_points;
  const int last = static_cast<int>(p.size()) - 1;
  int peak = 0;
  int64_t largest = 0;
  for (int i = 0; i < last; ++i) {
    const int64_t distance = std::abs(Cross(p[0], p[last], p[i]));
    if (distance > largest) {
      largest = distance;
      peak = i;
    }
  }
  *value = TurningScore(p[std::max(peak - 3, 0)], p[peak], p[std::min(peak + 3, last)]);
  return kSuccess;
}

ResultCode Feature_AIsXPeakMinus(const Ink::Stroke& stroke, int32_t* value) {
  const vector<tagPoint>& p = stroke.m_points;
  const int n = static_cast<int>(p.size());
  const int low_line = LowLine(p);
  bool found = false;
  for (int k = SharpTurnStart(stroke, n / 4); k > 0 && k + 1 < n && p[k].y <= low_line && !found; ++k) {
    found = IsSharpMinimum(p[k].x - p[k - 1].x, p[k + 1].x - p[k].x);
  }
  *value = YesOrNo(found);
  return kSuccess;
}

ResultCode Feature_AIsYPeakMinus(const Ink::Stroke& stroke, int32_t* value) {
  const vector<tagPoint>& p = stroke.m_points;
  const int n = static_cast<int>(p.size());
  const int low_line = LowLine(p);
  int k = SharpTurnStart(stroke, kEnd);
  while (k < n - kEnd && p[k].y <= low_line) ++k;
  bool found = false;
  for (; k < n - 2 && !found; ++k) found = IsSharpMinimum(p[k].y - p[k - 1].y, p[k + 1].y - p[k].y);
  *value = YesOrNo(found);
  return kSuccess;
}

}  // namespace SCRB
