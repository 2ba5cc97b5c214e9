/*
 * Decides by the shape of the mark which of two similar accents a letter has, and changes the
 * letter to suit. Latin1_LatinEx_AccentPairWise takes the top stroke as the mark, tries the size
 * of a dot, and then runs the steps of kSteps for the accent the letter came with, each working on
 * what the steps before left. Letters with a dieresis whose marks are separate go to
 * LatinDieresisAccentPair instead. The rules look at points 0 to 11 of the mark, with y growing
 * downwards.
 */
#include "pairs/accentpairs.h"

#include <cstdlib>

#include "common/charclass.h"
#include "pairs/vietnamese.h"

namespace umber {
namespace {

// --- Sizes ------------------------------------------------------------------------------------------------------

// The largest stroke but two; 0 if there is no other.
int GetLargestOther(const engData& data, int a, int b) {
  int largest = 0;
  for (int k = 0; k < data.ucStrokes; ++k) {
    if (k != a && k != b) largest = std::max<int>(largest, data.udStroke[k].nSize);
  }
  return largest;
}

bool IsDotAccentSize(const engData& data, int mark) {
  const int size = data.udStroke[mark].nSize;
  // With 100 as the largest other size, up to 19 is a dot; with no other stroke only sizes below 3
  // are.
  return size < 3 || size < GetLargestOther(data, mark, mark) / 5;
}

bool IsTwoDotAccentSize(const engData& data, int a, int b) {
  const int limit = GetLargestOther(data, a, b) / 5;
  return data.udStroke[a].nSize <= limit && data.udStroke[b].nSize <= limit;
}

// Whether the mark is long and has no other one beside it.
bool HasOneMark(const Character& c, int mark) {
  constexpr int kLeastWidth = 15;
  if (c[mark].width() < kLeastWidth) return false;
  for (int k = 0; k < c.strokes(); ++k) {
    // Any stroke that begins above the mark's lower end, be it a second dot or a tall part of the
    // letter, counts as beside it.
    if (k != mark && c[k].min_y() < c[mark].max_y()) return false;
  }
  return c.strokes() > 1;
}

// --- Rules: the mark has one of two accents ---------------------------------------------------------------------

struct MarkShape : AccentShape {
  explicit MarkShape(const Stroke& mark)
      : AccentShape(GetAccentShapeInfo(mark)), extent(std::max(mark.width(), mark.height()) + 1) {}
  bool In(int least, int most) const { return least <= angle && angle <= most; }

  int extent;
};

// Whether three points side by side are level.
bool HasLevelPart(const Stroke& mark) {
  return mark.First(0, 9, [&](int i) { return mark.y(i) == mark.y(i + 1) && mark.y(i) == mark.y(i + 2); }) != kNone;
}

// The first point in the middle of the mark where it turns up or down.
int FindTurn(const Stroke& mark) {
  // Steps in opposite directions give a negative product. A level step gives 0 and is no turn
  // here.
  return mark.First(3, 8, [&](int i) { return (mark.y(i + 2) - mark.y(i)) * (mark.y(i) - mark.y(i - 2)) < 0; });
}

// Whether the line from start to end is steep enough for a grave or an acute.
bool IsSteep(const Stroke& mark) {
  const int dx = mark.x(11) - mark.x(0);
  // The slope in percent: 12 down over 30 across gives 40 and isn't enough, 13 gives 43. A
  // vertical mark doesn't count as steep, which also avoids a division by 0.
  return dx != 0 && std::abs(100 * (mark.y(11) - mark.y(0)) / dx) >= 41;
}

Accent pair_acute_from_caron(const Stroke& mark) {
  const MarkShape s(mark);
  // For nearly straight marks the angle decides, for bent ones the angle together with the way
  // they turn. With an extent of 31 a bulge of 6 is still straight, and 7 is bent.
  if (5 * s.bulge < s.extent) return s.In(200, 270) || s.In(20, 89) ? kAcute : kCaron;
  return (s.clockwise ? s.In(225, 320) : s.In(46, 134)) ? kAcute : kCaron;
}

Accent pair_macron_from_acute(const Stroke& mark) {
  const MarkShape s(mark);
  // A macron must be nearly straight and have an angle of up to 30, from 150 to 210, or from 335
  // on; anything else is an acute.
  return 5 * s.bulge >= s.extent || (s.In(31, 334) && !s.In(150, 210)) ? kAcute : kMacron;
}

Accent pair_acute_from_circumflex(const Stroke& mark) {
  const MarkShape s(mark);
  if (4 * s.bulge <= s.extent) return s.In(210, 269) || s.In(45, 89) ? kAcute : kCircumflex;
  return (s.clockwise ? s.In(225, 320) : s.In(45, 135)) ? kAcute : kCircumflex;
}

Accent pair_circumflex_from_acute(const Stroke& mark) {
  const MarkShape s(mark);
  if (3 * s.bulge <= s.extent) return kAcute;
  return (s.clockwise ? s.In(45, 320) : !s.In(136, 224)) ? kAcute : kCircumflex;
}

Accent pair_macron_from_caron(const Stroke& mark) {
  // Heights above 9 are a caron, and so are 6 to 9 unless a part is level; lower marks need a turn
  // as well.
  if (mark.height() > 9) return kCaron;
  if (HasLevelPart(mark)) return kMacron;
  return mark.height() > 5 || FindTurn(mark) != kNone ? kCaron : kMacron;
}

Accent pair_caron_from_circumflex(const Stroke& mark) {
  const int turn = FindTurn(mark);
  return pair_macron_from_caron(mark) == kCaron && turn != kNone && mark.y(1) < mark.y(turn) ? kCaron : kCircumflex;
}

Accent pair_ring_from_caron(const Stroke& mark) {
  return IsRingShape(mark) && std::abs(mark.x(0) - mark.x(11)) <= 7 ? kRing : kCaron;
}

Accent pair_tilde_from_caron(const Stroke& mark) {
  if (!IsTildeShape(mark)) return kCaron;
  // Finds where the mark begins to go down. If it does so at once, top is 1, and the test below
  // fails because a point isn't left of itself: a caron.
  int top = mark.First(1, 9, [&](int i) {
    return mark.y(i) < mark.y(i + 1) || (mark.y(i) == mark.y(i + 1) && mark.y(i) < mark.y(i + 2));
  });
  if (top == kNone) top = 10;
  return mark.x(1) < mark.x(top) && mark.y(1) >= mark.y(top) ? kTilde : kCaron;
}

Accent pair_tilde_from_macron(const Stroke& mark) {
  return IsTildeShape(mark) && mark.height() >= 9 && !HasLevelPart(mark) ? kTilde : kMacron;
}

Accent pair_circumflex_from_macron(const Stroke& mark) {
  if (!IsCircumflexShape(mark)) return kMacron;
  if (mark.height() < 11 && (HasLevelPart(mark) || mark.height() < 6)) return kMacron;
  const int turn = mark.First(3, 8, [&](int i) {
    // If the point two away is level with this one, the third is taken, so that a short flat top
    // still shows a turn. The range from 3 to 8 keeps both within 0 and 11.
    const int next = mark.y(i + 2) != mark.y(i) ? i + 2 : i + 3;
    const int before = mark.y(i - 2) != mark.y(i) ? i - 2 : i - 3;
    return (mark.y(next) - mark.y(i)) * (mark.y(i) - mark.y(before)) < 0;
  });
  return turn != kNone ? kCircumflex : kMacron;
}

Accent pair_circumflex_from_ring(const Stroke& mark) {
  if (!IsCircumflexShape(mark) || std::abs(mark.x(0) - mark.x(11)) < 17) return kRing;
  return pair_circumflex_from_macron(mark);
}

Accent pair_acute_from_macron(const Stroke& mark) { return IsAcuteShape(mark) && IsSteep(mark) ? kAcute : kMacron; }
Accent pair_grave_from_macron(const Stroke& mark) { return IsGraveShape(mark) && IsSteep(mark) ? kGrave : kMacron; }

Accent pair_acute_from_grave(const Stroke& mark) {
  if (pair_acute_from_macron(mark) == kMacron) return kGrave;
  const int dx = mark.x(11) - mark.x(0);
  const int dy = mark.y(11) - mark.y(0);
  // Opposite signs mean a line that rises to the right, whichever end it was drawn from.
  return (dx < 0 && dy > 0) || (dx > 0 && dy < 0) ? kAcute : kGrave;
}

Accent pair_dieresis_from_ring(const Stroke& mark) {
  // A ring comes back to where it began.
  int largest = 0;
  int back = 0;
  int before = 0;
  for (int i = 1; i <= 10; ++i) {
    const int distance = mark.Distance(0, i);
    largest = std::max(largest, distance);
    // Adds up each approach to the start. Distances that grow to 40 and fall to 5 give 35, and 4 *
    // 35 isn't below 40: a ring. A fall to 35 gives only 4 * 5 = 20: a dieresis.
    back += std::max(before - distance, 0);
    before = distance;
  }
  return largest >= 15 && 4 * back < largest ? kDieresis : kRing;
}

// Anything but a circumflex on top of one is a dot.
Accent pair_dot_from_circumflex(const Stroke& mark) {
  return pair_circumflex_from_acute(mark) == kCircumflex ? kCircumflex : kDotAbove;
}

// --- Their order ------------------------------------------------------------------------------------------------

constexpr int Only(Accent accent) { return 1 << accent; }
constexpr int kAlways = -1;

// For letters that had one accent at first: the others that are tried, one after the other.
constexpr struct {
  // first is the accent at the outset and doesn't follow the changes. The order of the steps
  // counts, since a later match overrides an earlier one.
  Accent first, tried;
  Accent (*rule)(const Stroke& mark);
  // A letter whose grave became an acute skips the macron step, whose mask lacks the acute, but
  // still gets to the circumflex.
  int accents = kAlways;  // the step is for letters that have one of these now
} kSteps[] = {
    {kGrave, kAcute, pair_acute_from_grave},
    {kGrave, kMacron, pair_grave_from_macron, ~Only(kAcute)},
    {kGrave, kCircumflex, pair_circumflex_from_macron},
    {kGrave, kTilde, pair_tilde_from_macron},
    {kGrave, kCaron, pair_caron_from_acute},

    {kAcute, kCaron, pair_caron_from_acute},
    {kAcute, kMacron, pair_macron_from_acute, ~Only(kCaron)},
    {kAcute, kCircumflex, pair_circumflex_from_acute, ~Only(kCaron)},

    {kCircumflex, kGrave, pair_grave_from_macron},
    {kCircumflex, kAcute, pair_acute_from_circumflex},
    {kCircumflex, kMacron, pair_circumflex_from_macron, ~(Only(kGrave) | Only(kAcute))},
    {kCircumflex, kCaron, pair_caron_from_circumflex, Only(kCircumflex)},
    {kCircumflex, kTilde, pair_tilde_from_macron},
    {kCircumflex, kDotAbove, pair_dot_from_circumflex, Only(kCircumflex)},

    {kTilde, kCircumflex, pair_circumflex_from_macron},

    {kRing, kDieresis, pair_dieresis_from_ring},
    {kRing, kGrave, pair_grave_from_macron},
    {kRing, kAcute, pair_acute_from_macron},
    {kRing, kCircumflex, pair_circumflex_from_ring},

    {kMacron, kGrave, pair_grave_from_macron},
    {kMacron, kAcute, pair_acute_from_macron},
    {kMacron, kCircumflex, pair_circumflex_from_macron},
    {kMacron, kTilde, pair_tilde_from_macron},

    {kCaron, kGrave, pair_grave_from_macron},
    {kCaron, kAcute, pair_acute_from_caron},
    {kCaron, kCircumflex, pair_circumflex_from_macron},
    {kCaron, kTilde, pair_tilde_from_caron},
    {kCaron, kRing, pair_ring_from_caron, ~Only(kAcute)},
    {kCaron, kMacron, pair_macron_from_caron, ~(Only(kGrave) | Only(kAcute))},

    // One mark where two dots should be.
    {kDieresis, kMacron, pair_tilde_from_macron},
    {kDieresis, kTilde, pair_tilde_from_macron},

    {kDotAbove, kAcute, pair_acute_from_caron},
    {kDotAbove, kGrave, pair_grave_from_macron},
    {kDotAbove, kCircumflex, pair_circumflex_from_macron},
    {kDotAbove, kCaron, pair_caron_from_acute},
};

// Two dots, or two strokes: the double acute.
void LatinDieresisAccentPair(const Character& c) {
  constexpr struct {
    Base base;
    char16_t dieresis, double_acute;
  } kLetters[] = {{kBaseO, u'Ö', u'Ő'}, {kBase_o, u'ö', u'ő'}, {kBaseU, u'Ü', u'Ű'}, {kBase_u, u'ü', u'ű'}};
  // Two marks and a letter take at least three strokes.
  if (c.strokes() < 3) return;
  const auto [first, second] = FindTopTwoStrokes(c);
  const int base = GetBaseCode(c.Code());
  for (const auto& letter : kLetters) {
    if (letter.base != base) continue;
    const char16_t code = IsTwoDotAccentSize(c.data, first, second) ? letter.dieresis : letter.double_acute;
    if (c.IsInLanguages(code)) c.SetCode(code);
  }
}

}  // namespace

// Needs at least two strokes. The two come back in the order of their indices, not of their
// height; at equal tops the earlier stroke is preferred.
std::pair<int, int> FindTopTwoStrokes(const Character& c) {
  int top = 0;
  for (int k = 1; k < c.strokes(); ++k) {
    if (c[k].min_y() < c[top].min_y()) top = k;
  }
  int next = top == 0 ? 1 : 0;
  for (int k = next + 1; k < c.strokes(); ++k) {
    if (k != top && c[k].min_y() < c[next].min_y()) next = k;
  }
  return {std::min(top, next), std::max(top, next)};
}

Accent pair_caron_from_acute(const Stroke& mark) {
  const MarkShape s(mark);
  if (s.turn > 174) return kAcute;
  // With an extent of 31 a bulge of 5 is an acute at any angle, and one of 8 only at angles above
  // 16; from 11 on the next line decides.
  if (3 * s.bulge <= s.extent && (s.angle > 16 || s.extent >= 6 * s.bulge)) return kAcute;
  // A caron is either clockwise with an angle from 91 to 269, or the other way round with an angle
  // outside that range.
  return s.In(91, 269) == s.clockwise ? kCaron : kAcute;
}

char16_t pair_i_from_13a_2(const Character& c) {
  const int mark = c.TopStroke();
  if (IsDotAccentSize(c.data, mark)) return 'i';
  return pair_circumflex_from_acute(c[mark]) == kCircumflex ? u'î' : u'ĺ';
}

void Latin1_LatinEx_AccentPairWise(const Character& c) {
  const int first = GetAccentType(c.Code());
  const int mark = c.TopStroke();
  if (first == kDieresis && !HasOneMark(c, mark)) return LatinDieresisAccentPair(c);
  // Refuses if the letter has no form with this accent or the languages of the request lack it;
  // the letter then stays as it is.
  const auto change = [&c](Accent accent) {
    const char16_t code = GetCorrespondCode(accent, c.Code());
    if (code == 0 || !MatchingEuroLang(c.rc, code)) return false;
    c.SetCode(code);
    return true;
  };
  // The size of a dot settles it only if the letter can take one; otherwise the steps still judge
  // the mark.
  if (IsDotAccentSize(c.data, mark) && change(kDotAbove)) return;
  for (const auto& step : kSteps) {
    if (step.first != first || (step.accents >> GetAccentType(c.Code()) & 1) == 0) continue;
    if (step.rule(c[mark]) == step.tried) change(step.tried);
  }
}

}  // namespace umber
