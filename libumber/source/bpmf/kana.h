#pragma once

#include "common/resample.h"
#include "pairs/character.h"

// What the rules for kana see: the vocabulary of pairs/character.h, and the ink behind the feature points.
//
// A rule is a row of landmarks and a comparison, and it reads like one: it doesn't ask whether each landmark exists.
// Every search takes and answers kNone. Reading a point that doesn't exist gives zeroes and silences the rule: Ask then
// answers kUndecided. Rules ask only where a missing landmark tells something.
namespace umber {

// Of feature points.
inline int Cross(const tagKAVPOINTB& a, const tagKAVPOINTB& b, const tagKAVPOINTB& c) {
  return kavRecClockwiseB(a, b, c);  // > 0: clockwise
}
inline int Distance(const tagKAVPOINTB& a, const tagKAVPOINTB& b) { return newGetPointDistB(a, b); }
inline int Direction(const tagKAVPOINTB& a, const tagKAVPOINTB& b) { return newGetTwoPtAngleB(a, b); }
inline int PreciseDirection(const tagKAVPOINTB& a, const tagKAVPOINTB& b) { return GetTwoPtAnglePreciseB(a, b); }

// Three smoothed points of the ink, relative to the middle one as it was written.
struct InkCorner {
  tagKAVPOINT a, b, c;
  int Turn() const { return kavRecClockwise(a, b, c); }  // > 0: clockwise
  bool Falls() const { return a.y < b.y && b.y < c.y; }
};

// A stroke of 12 points; see Stroke for what the searches find.
class KanaStroke {
 public:
  KanaStroke(const Stroke& stroke, const engStroke& data, const tagKAVPOINT* ink, int points, bool* lost)
      : stroke_(stroke), data_(data), ink_(ink), points_(points), lost_(lost) {}

  const StrokeBox& box() const { return data_; }

  const tagKAVPOINTB& operator[](int i) const { return stroke_[At(i)]; }
  int x(int i) const { return (*this)[i].x; }
  int y(int i) const { return (*this)[i].y; }

  int Highest(int from, int to) const { return Find(&Stroke::Highest, from, to); }
  int Lowest(int from, int to) const { return Find(&Stroke::Lowest, from, to); }
  int Leftmost(int from, int to) const { return Find(&Stroke::Leftmost, from, to); }
  int Rightmost(int from, int to) const { return Find(&Stroke::Rightmost, from, to); }
  int Max(int from, int to, int angle) const { return Find(&Stroke::Max, from, to, angle); }
  int Min(int from, int to, int angle) const { return Find(&Stroke::Min, from, to, angle); }
  int MaxPeak(int from, int to, int angle) const { return Find(&Stroke::MaxPeak, from, to, angle); }
  int MinPeak(int from, int to, int angle) const { return Find(&Stroke::MinPeak, from, to, angle); }

  Bulge Left(int a, int b) const { return a < 0 || b < 0 ? Bulge{} : stroke_.LeftBulge(a, std::min(b, 11)); }
  Bulge Right(int a, int b) const { return a < 0 || b < 0 ? Bulge{} : stroke_.RightBulge(a, std::min(b, 11)); }
  bool IsStraight(int limit) const { return stroke_.IsStraight(limit); }
  bool IsSteadyInX(int tolerance) const { return stroke_.IsSteadyInX(tolerance); }

  int Turn(int a, int b, int c) const { return stroke_.Turn(At(a), At(b), At(c)); }
  int Turn(int i) const { return Turn(i - 1, i, i + 1); }
  int Cross(int a, int b, int c) const { return stroke_.Cross(At(a), At(b), At(c)); }
  int Distance(int a, int b) const { return stroke_.Distance(At(a), At(b)); }
  int PreciseDirection(int a, int b) const { return stroke_.PreciseDirection(At(a), At(b)); }
  int Offset(int angle, int a, int b) const { return stroke_.Offset(angle, At(a), At(b)); }
  // How far point b lies from the line a to c, positive on the left as one goes.
  int Height(int a, int b, int c) const { return Share(Cross(a, b, c), Distance(a, c)); }

  // --- Ink ----------------------------------------------------------------------------------------------------------

  const tagKAVPOINT* ink() const { return ink_; }
  // The point of the ink that a feature point comes from.
  int Source(int i) const { return SourceIndex(data_, At(i)); }
  // The ink's corner at a feature point, with the points of the ink before and after it; none at the ends.
  std::optional<InkCorner> Corner(int before, int i, int after) const;
  // The size of the loop that the ink makes between two feature points, with the point split on it; 0 without one.
  int Loop(int from, int to, int split) const;

  // a / b; silences the rule when b is 0.
  int Share(int a, int b) const {
    if (b == 0) *lost_ = true;
    return b == 0 ? 0 : a / b;
  }

 private:
  int At(int i) const {
    if (i >= 0 && i < kFeaturePoints) return i;
    *lost_ = true;
    return 0;
  }
  template <typename Search, typename... Angle>
  int Find(Search search, int from, int to, Angle... angle) const {
    return from < 0 || to < from ? kNone : (stroke_.*search)(from, std::min(to, kFeaturePoints - 1), angle...);
  }

  Stroke stroke_;
  const engStroke& data_;
  const tagKAVPOINT* ink_;
  int points_;
  bool* lost_;
};

// Where a part of one stroke first meets a part of another: the points from a to b, and from c to d.
std::optional<tagKAVPOINTB> Meet(const KanaStroke& s, int a, int b, const KanaStroke& t, int c, int d);

class Kana {
 public:
  explicit Kana(const Character& c) : character_(c) {}
  Kana(const Kana&) = delete;
  Kana& operator=(const Kana&) = delete;

  int strokes() const { return character_.strokes(); }
  const StrokeBox& box() const { return character_.data; }
  KanaStroke operator[](int k) const;

  // Numbers of strokes, by their boxes. Of equal ones the last.
  int Deepest() const;  // KANAPAIR_GetMaxYStroke: reaches lowest
  int Topmost() const;
  int Rightmost() const;
  KanaStroke Deep() const { return (*this)[Deepest()]; }
  // Of two strokes the one that isn't the deepest.
  KanaStroke Other() const { return (*this)[1 - std::min(Deepest(), 1)]; }

  // How the last bulge to the right of a stroke turns, where the loops of は, ほ, ま are.
  enum BulgeTurn { kStraight = 0, kClockwise = 1, kOnward = 2 };
  BulgeTurn KANAPAIR_GetBulgeTurn(int stroke) const;

  // The rule's answer, kUndecided when it missed a landmark.
  template <typename Rule>
  auto Ask(Rule rule) const {
    lost_ = false;
    const auto answer = rule(*this);
    return lost_ ? decltype(answer){} : answer;
  }

 private:
  const Character& character_;
  mutable bool lost_ = false;
};

// Whether the ink has an arc between two of its points: it turns back in x (to the right) or in y (upward) and bulges
// on both sides of that place.
enum class ArcTurn { kRightward, kUpward };
bool KANAPAIR_FindArcTurn(const tagKAVPOINT* ink, int from, int to, ArcTurn turn);

// --- Tables of rules
// --------------------------------------------------------------------------------------------------

using KanaRule = char16_t (*)(const Kana&);

// For a first candidate with a number of strokes. What a rule decides may be looked at again in the same step.
struct KanaRow {
  char16_t top;
  int strokes;
  int bits;  // of the template's info; all of them are needed
  KanaRule rule;
  struct {
    char16_t code;  // when this is the answer so far
    KanaRule rule;
  } then[2] = {};
};

// The rows that fit, until one changes the first candidate. kUndecided when none does.
char16_t RunKanaRules(std::span<const KanaRow> rows, const Kana& kana, char16_t top, int info);

// The code instead of no decision.
inline char16_t Or(char16_t decided, char16_t code) { return decided != kUndecided ? decided : code; }

}  // namespace umber
