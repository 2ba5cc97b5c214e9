#include "common/gesture.h"

#include <cstdlib>
#include <utility>

#include "common/charclass.h"
#include "common/charpost.h"
#include "common/efeature.h"
#include "common/geometry.h"
#include "common/matching.h"
#include "common/resample.h"
#include "common/state.h"
#include "common/strokeshape.h"

namespace umber {
namespace {

constexpr uint16_t kVerticalEnter = 0x1;  // info bit: the row is an enter with a long stem, which must be straight

struct GestureModel {
  char16_t code;
  uint16_t info;
  uint16_t shapes;  // bits of the features that are compared with it
  tagKAVPOINTB points[kFeaturePoints];
};
constexpr GestureModel kModels[] = {
#include "common/gesturemodels.inc"
};

constexpr int kLast = kFeaturePoints - 1;

bool IsWithin(int least, int value, int most) { return least <= value && value <= most; }
int GetTurn(const tagKAVPOINTB& a, const tagKAVPOINTB& b, const tagKAVPOINTB& c) {
  return std::abs(newGetThreePtAngleB(a, b, c));
}

// Two straight arms with a corner between them.
struct Corner {
  int turn = 0;     // of the path; 0 when the stroke isn't such a shape
  int opening = 0;  // the direction midway between the arms, seen from the corner
};

// How far a part of the stroke bulges to either side, and where.
int32_t FindBulge(const tagKAVPOINTB* p, int start, int end, int* index) {
  int32_t most = 0;
  for (const int side : {0, 1}) {
    int i;
    int32_t height;
    if (!kavGetMaxCurvePointB(p, start, end, side, &i, &height) || height <= most) continue;
    most = height;
    *index = i;
  }
  return most;
}

Corner FindCorner(const tagKAVPOINTB* p) {
  constexpr int kMostBulge = 25;  // percent of an arm
  constexpr int kHook = 2;        // points at an end, where the pen lands or leaves in another direction
  int corner = 0;
  if (FindBulge(p, 0, kLast, &corner) == 0) return {};
  const auto farthest = [&](int from, int to) {
    return static_cast<int>(std::max_element(p + from, p + to + 1,
                                             [&](const tagKAVPOINTB& a, const tagKAVPOINTB& b) {
                                               return newGetPointDistB(p[corner], a) < newGetPointDistB(p[corner], b);
                                             }) -
                            p);
  };
  const int start = farthest(0, std::min(kHook, corner));
  const int end = farthest(std::max(kLast - kHook, corner), kLast);
  for (const auto& [from, to] : {std::pair(start, corner), std::pair(corner, end)}) {
    int index;
    if (100 * FindBulge(p, from, to, &index) > kMostBulge * newGetPointDistB(p[from], p[to])) return {};
  }
  const int first = GetTwoPtAnglePreciseB(p[corner], p[start]);
  const int second = GetTwoPtAnglePreciseB(p[corner], p[end]);
  const int between = (second - first + 540) % 360 - 180;
  return {180 - std::abs(between), (first + between / 2 + 360) % 360};
}

// A "v", flat or steep, or a stem with a foot to its left, which may be written from either end.
char16_t GetCornerGesture(const tagKAVPOINTB* p, const Corner& corner) {
  if (IsWithin(26, corner.turn, 160) && IsWithin(67, corner.opening, 113)) return kMergeGesture;
  if (!IsWithin(55, corner.turn, 125) || !IsWithin(114, corner.opening, 157)) return kNoGesture;
  return p[0].y < p[kLast].y ? kEnterGesture : kCornerGesture;
}

// One corner, or two: a corner between two points counts at both.
bool IsRightAng(const tagKAVPOINTB* p) {
  int corners = 0;
  int last_turn = GetTurn(p[1], p[2], p[3]);
  for (int k = 3; k <= 9; ++k) {
    const int turn = GetTurn(p[k - 1], p[k], p[k + 1]);
    corners += std::abs(turn - last_turn) > 45 || IsWithin(45, turn, 109);
    last_turn = turn;
  }
  return corners == 1 || corners == 2;
}

// How far a part of the stroke bulges, in percent of its length; -1 when it has none.
int GetBulge(const tagKAVPOINTB* p, int start, int end) {
  const int32_t length = newGetPointDistB(p[start], p[end]);
  if (length == 0) return -1;
  int index;
  int32_t height = 0;
  kavGetMaxCurvePointB(p, start, end, 1, &index, &height);
  return height * 100 / length;
}

// Two straight lines at about a right angle.
bool IsVerticalEnter(const tagKAVPOINTB* p) {
  int corner;
  int32_t height;
  if (!kavGetMaxCurvePointB(p, 0, kLast, 1, &corner, &height)) return false;
  const int stem = GetBulge(p, 0, corner);
  const int foot = GetBulge(p, corner, kLast);
  if (stem < 0 || foot < 0) return false;
  const int turn = GetTurn(p[0], p[corner], p[kLast]);
  return stem < 21 && foot < 16 && IsWithin(70, turn, 115) && (turn < 105 || stem < 11);
}

// Straight down, then level.
bool IsGestureReturn(const tagKAVPOINTB* p) {
  constexpr int kTolerance = 8;
  int corner;
  if (!GetPeakIdxSlope(p, 0, kLast, p[0], GetTwoPtAnglePreciseB(p[0], p[kLast]), true, nullptr, &corner)) return false;
  for (int i = 1; i < corner; ++i) {
    if (std::abs(p[i].x - p[corner].x) > kTolerance) return false;
  }
  for (int i = corner + 2; i < kLast; ++i) {
    if (std::abs(p[i].y - p[corner + 1].y) > kTolerance) return false;
  }
  return true;
}

// Up to its highest point the stroke hardly goes left.
bool isGestureUser1(const tagKAVPOINTB* p, int top) {
  int steps = 0;
  for (int k = 2; k <= std::min(top + 1, kLast - 1); ++k) steps += p[k + 1].x < p[k].x;
  return steps < 2;
}

int CountReversals(const tagKAVPOINTB* p, uint8_t tagKAVPOINTB::*coordinate) {
  int reversals = 0;
  int direction = 0;
  for (int k = 1; k < kLast; ++k) {
    const int step = p[k + 1].*coordinate - p[k].*coordinate;
    reversals += step * direction < 0;
    if (step != 0) direction = step;
  }
  return reversals;
}

// To and fro, crossing itself.
bool isGestureDelete(const tagKAVPOINTB* p) {
  if (!IsWithin(4, CountReversals(p, &tagKAVPOINTB::x) + CountReversals(p, &tagKAVPOINTB::y), 5)) return false;
  for (int i = 0; i <= 8; ++i) {
    for (int j = i + 2; j < kLast; ++j) {
      const bool up_then_down = p[i + 1].y < p[i].y && p[j + 1].y > p[j].y;
      if (!up_then_down && kavIsCrossing(p[i], p[i + 1], p[j], p[j + 1])) return true;
    }
  }
  return false;
}

bool AreCrossing(const tagKAVPOINT& a, const tagKAVPOINT& b, const tagKAVPOINT& c, const tagKAVPOINT& d) {
  const auto are_apart = [](const tagKAVPOINT& p, const tagKAVPOINT& q, const tagKAVPOINT& r, const tagKAVPOINT& s) {
    return int64_t{kavRecClockwise(p, q, r)} * kavRecClockwise(p, q, s) < 0;
  };
  return are_apart(a, b, c, d) && are_apart(c, d, a, b);
}

// The same of the ink itself: a feature's points can't follow more than five lines.
bool IsScribble(const tagKAVINKC& ink) {
  constexpr int kLeastLines = 4;
  const StrokeBox& box = engine._cvtData;
  const auto coordinate = box.nWidth >= box.nHeight ? &tagKAVPOINT::x : &tagKAVPOINT::y;
  const int least = box.nSize / 2;  // of a line, in its main direction
  tagKAVPOINT ends[kMaxCompactPoints];
  int lines = 0;
  ends[0] = ink.udPoints[0];
  tagKAVPOINT farthest = ends[0];
  int direction = 0;
  for (int i = 1; i < ink.nPoints; ++i) {
    const tagKAVPOINT& p = ink.udPoints[i];
    const int way = p.*coordinate - farthest.*coordinate;
    if (direction == 0 ? std::abs(way) >= least : way * direction > 0) {
      if (direction == 0) direction = way > 0 ? 1 : -1;
      farthest = p;
    } else if (direction != 0 && std::abs(way) >= least) {
      ends[++lines] = farthest;
      farthest = p;
      direction = -direction;
    }
  }
  if (direction != 0) ends[++lines] = farthest;
  if (lines < kLeastLines) return false;
  for (int i = 0; i < lines; ++i) {
    for (int k = i + 2; k < lines; ++k) {
      if (AreCrossing(ends[i], ends[i + 1], ends[k], ends[k + 1])) return true;
    }
  }
  return false;
}

// Whether the ends lie far apart for an arc that opens to the left or right (upright), or up or down.
bool IsOpenArc(const tagKAVPOINTB* p, bool upright) {
  const auto coordinate = upright ? &tagKAVPOINTB::y : &tagKAVPOINTB::x;
  const auto [least, most] =
      std::minmax_element(p, p + kFeaturePoints,
                          [&](const tagKAVPOINTB& a, const tagKAVPOINTB& b) { return a.*coordinate < b.*coordinate; });
  return (most->*coordinate - least->*coordinate) * 5 / 7 < std::abs(p[0].*coordinate - p[kLast].*coordinate);
}

struct Match {
  char16_t code = kNoGesture;
  uint16_t info = 0;
  int32_t distance = kNoMatch;
};

// The nearest row, unless it is too far or its own rule refuses it.
Match newTestGesture(const tagKAVRC& rc, tagENGFEATURE& fet) {
  constexpr int32_t kFarthest = 1370;
  constexpr char16_t kUnused = 11;
  Match best;
  Match second;
  for (const GestureModel& model : kModels) {
    if (model.code == kUnused || (fet.unShape & ~model.shapes) != 0 || !IsSameMode(rc, model.code)) continue;
    const Match match = {model.code, model.info, newEvalMatching(&fet, 1, model.points)};
    if (match.distance >= std::min(kFarthest, second.distance)) continue;
    if (match.distance < best.distance) {
      if (best.code != match.code) second = best;
      best = match;
    } else if (match.code != best.code) {
      second = match;
    }
  }

  const auto is_delete = [&fet](const Match& match) {
    return match.code == kDeleteGesture && match.distance < 1000 && isGestureDelete(fet.ucPoints);
  };
  if (is_delete(best)) return best;
  if (best.code == kDeleteGesture) return {};
  if (is_delete(second)) return second;
  if (best.distance < 500) {
    GetMinMaxValue4OneStroke(&fet, 0);
    return best.code != 4 || isGestureUser1(fet.ucPoints, fet.ucTopIdx) ? best : Match{};
  }
  // The user's own choice of gestures makes a poor match likelier.
  return best.distance <= 750 && _nUserCharSet != 0 && IsUserCharSet(best.code) ? best : Match{};
}

char16_t ArabicGestureConfirm(char16_t code, const tagENGFEATURE& fet) {
  switch (code) {
    case 3:
      return kNoGesture;
    case kEnterGesture:
      return IsGestureReturn(fet.ucPoints) ? code : char16_t{kNoGesture};
    default:
      return code;
  }
}

}  // namespace

char16_t GestureConfirm(char16_t code, uint16_t info, const tagENGFEATURE& fet) {
  const tagKAVPOINTB* p = fet.ucPoints;
  const auto if_true = [code](bool good) { return good ? code : char16_t{kNoGesture}; };
  switch (code) {
    case kEnterGesture:
      return if_true(IsRightAng(p) && ((info & kVerticalEnter) == 0 || IsVerticalEnter(p)));
    case kBackspaceGesture:
    case kSpaceGesture:
      return if_true((IsStraightLineX(fet, 7) || engine._cvtData.nHeight <= 6) && IsStraightLineY(fet, 0));
    case kDownGesture:
    case 0x2191:
    case 0x2193:
      return if_true(IsStraightLineY(fet, 5));
    case 0x2190:
    case 0x2192:
      return if_true(IsStraightLineX(fet, 5));
    case 0x2006:
    case 0x2009:
    case 0x200e:
      return if_true(!IsStraightLineY(fet, 2));
    case 0x2007:
    case 0x2008:
    case 0x200b:
    case 0x200c:
    case 0x200d:
      return if_true(!IsStraightLineX(fet, 2));
    case 0x207d:
    case 0x207e:
    case 0x208d:
    case 0x208e:
      return if_true(!IsStraightLineY(fet, 2) && IsOpenArc(p, true));
    case 0x25da:
    case 0x25db:
    case 0x25e0:
    case 0x25e1:
      return if_true(!IsStraightLineX(fet, 2) && IsOpenArc(p, false));
    default:
      return code;
  }
}

char16_t RecognizeGesture(const tagKAVRC& rc, const tagKAVINK& ink) {
  tagKAVINKC& compact = engine._udInkC;
  return Ink2InkC(compact, ink) && !IsTooShort(compact) ? kavRecognizeGesture(rc, compact) : char16_t{kNoGesture};
}

char16_t kavRecognizeGesture(const tagKAVRC& rc, const tagKAVINKC& ink) {
  if ((rc.nRecogMode & kGestureMode) == 0 || ink.nStrokes != 1 || !Ink2engData(rc, ink, engine._cvtData)) return 0;
  if (IsSameMode(rc, kDeleteGesture) && IsScribble(ink)) return kDeleteGesture;
  tagENGFEATURE& fet = engine._pFet[0];
  GetFeature(engine._cvtData, &fet);
  const Match match = newTestGesture(rc, fet);
  const Corner corner = FindCorner(fet.ucPoints);
  char16_t code = GetCornerGesture(fet.ucPoints, corner);
  // Corners that open elsewhere, and shapes of more lines.
  constexpr std::u16string_view kOthers = u"\x03\x04\x07\x09\x0a\x0c\x0f";
  // A steep "v" may be one of these: v, レ, a narrow 8. Nothing Korean looks like it.
  constexpr uint32_t kHaveSteepV = kLetterDigitModes | kKanaModes | kArabicScriptModes;
  if (code == kNoGesture || IsAmong(kOthers, match.code)) {
    code = GestureConfirm(match.code, match.info, fet);
  } else if (code == kMergeGesture && corner.turn > 109 && (rc.nRecogMode & kHaveSteepV) != 0) {
    return kNoGesture;
  }
  return (rc.nRecogMode & kArabicScriptModes) != 0 ? ArabicGestureConfirm(code, fet) : code;
}

}  // namespace umber
