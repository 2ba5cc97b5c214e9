#pragma once

#include <cassert>
#include <optional>
#include <span>
#include <type_traits>

#include "common/efeature.h"
#include "common/geometry.h"
#include "common/state.h"
#include "common/strokeshape.h"

// What rules for look-alikes see: the strokes of a character in a small vocabulary of shapes, and the best-model list.
//
// A rule is a function named for what it decides (pair_a_from_d_1: a d that may be an a). It takes the strokes that it
// looks at, or the whole character, and answers a code: one of the two, kUndecided to leave things as they are, or
// kNoCode to reject. Tables say which rule runs for which first candidate.
namespace umber {

inline constexpr char16_t kUndecided = 0;
inline constexpr int kNone = -1;  // no such point

// How far a stretch bulges from the line between its ends, and where. Without a bulge height is 0, index is kNone.
struct Bulge {
  int index = kNone;
  int height = 0;
  explicit operator bool() const { return index != kNone; }
};

// A view of a stroke's points, known by their numbers. Coordinates run from 0 to 100, y grows downward; angles and
// turns are those of geometry.h. Ranges include both ends; searches in an empty one answer kNone. Of equal points the
// first is found, by the Last... forms the last.
template <typename Point>
class Path {
 public:
  Path(const Point* points, int count) : points_(points), count_(count) {}

  const Point* points() const { return points_; }
  int last() const { return count_ - 1; }
  const Point& operator[](int i) const {
    assert(i >= 0 && i < count_);
    return points_[i];
  }
  int x(int i) const { return (*this)[i].x; }
  int y(int i) const { return (*this)[i].y; }

  int Lowest(int from, int to) const {
    return Find(from, to, [this](int a, int b) { return y(a) > y(b); });
  }
  int Highest(int from, int to) const {
    return Find(from, to, [this](int a, int b) { return y(a) < y(b); });
  }
  int Leftmost(int from, int to) const {
    return Find(from, to, [this](int a, int b) { return x(a) < x(b); });
  }
  int Rightmost(int from, int to) const {
    return Find(from, to, [this](int a, int b) { return x(a) > x(b); });
  }
  int LastHighest(int from, int to) const {
    return Find(from, to, [this](int a, int b) { return y(a) <= y(b); });
  }
  int LastLeftmost(int from, int to) const {
    return Find(from, to, [this](int a, int b) { return x(a) <= x(b); });
  }
  int LastRightmost(int from, int to) const {
    return Find(from, to, [this](int a, int b) { return x(a) >= x(b); });
  }

  // The whole stroke's extremes and box.
  int Top() const { return Highest(0, last()); }
  int Bottom() const { return Lowest(0, last()); }
  int Left() const { return Leftmost(0, last()); }
  int Right() const { return Rightmost(0, last()); }
  int min_x() const { return x(Left()); }
  int max_x() const { return x(Right()); }
  int min_y() const { return y(Top()); }
  int max_y() const { return y(Bottom()); }
  int width() const { return max_x() - min_x(); }
  int height() const { return max_y() - min_y(); }

  // The first or last point of a range that fits.
  template <typename Fits>
  int First(int from, int to, Fits fits) const {
    for (int i = from; i <= to; ++i) {
      if (fits(i)) return i;
    }
    return kNone;
  }
  template <typename Fits>
  int Last(int from, int to, Fits fits) const {
    for (int i = to; i >= from; --i) {
      if (fits(i)) return i;
    }
    return kNone;
  }

  int Direction(int a, int b) const { return newGetTwoPtAngle(Wide(a), Wide(b)); }               // steps of 5
  int Turn(int a, int b, int c) const { return newGetThreePtAngle(Wide(a), Wide(b), Wide(c)); }  // at b
  int Turn(int i) const { return Turn(i - 1, i, i + 1); }
  int Angle(int i) const { return 180 - std::abs(Turn(i)); }                                   // 180: straight
  int Cross(int a, int b, int c) const { return kavRecClockwise(Wide(a), Wide(b), Wide(c)); }  // > 0: clockwise
  int Distance(int a, int b) const { return newGetPointDist(Wide(a), Wide(b)); }

  // The point of a range with the sharpest angle. Both ends have neighbours.
  int Sharpest(int from, int to) const {
    return Find(from, to, [this](int a, int b) { return Angle(a) < Angle(b); });
  }

  // How far point b lies right of a line through point a, or above it, in hundredths. See kavGetXDist16.
  int XOffset(int slope, int a, int b) const { return kavGetXDist16(slope, Wide(a), Wide(b)); }
  int YOffset(int slope, int a, int b) const { return kavGetYDist16(slope, Wide(a), Wide(b)); }

  // The point farthest above a line at the angle, or farthest right of a steep one; Min: on the other side.
  int Max(int from, int to, int angle) const { return Extreme(from, to, angle, true); }
  int Min(int from, int to, int angle) const { return Extreme(from, to, angle, false); }

  // On the left or right as one goes from a to b: above, or below, a stretch drawn rightward.
  Bulge LeftBulge(int a, int b) const { return FindBulge(a, b, 1); }
  Bulge RightBulge(int a, int b) const { return FindBulge(a, b, 0); }

 protected:
  tagKAVPOINT Wide(int i) const { return {static_cast<int16_t>(x(i)), static_cast<int16_t>(y(i))}; }

 private:
  template <typename Better>
  int Find(int from, int to, Better better) const {
    if (to < from) return kNone;
    int found = from;
    for (int i = from + 1; i <= to; ++i) {
      if (better(i, found)) found = i;
    }
    return found;
  }

  int Extreme(int from, int to, int angle, bool largest) const {
    assert(to < from || (from >= 0 && to <= last()));
    constexpr auto kSearch = [] {
      if constexpr (std::is_same_v<Point, tagKAVPOINTB>) {
        return GetMaxDistSlope;
      } else {
        return GetMaxDistSlope16;
      }
    }();
    int index;
    return kSearch(points_, from, to, points_[0], angle % 360, largest, nullptr, &index) ? index : kNone;
  }
  Bulge FindBulge(int a, int b, int side) const {
    assert(b <= last());
    constexpr auto kSearch = [] {
      if constexpr (std::is_same_v<Point, tagKAVPOINTB>) {
        return kavGetMaxCurvePointB;
      } else {
        return kavGetMaxCurvePoint;
      }
    }();
    int index;
    int32_t height;
    if (!kSearch(points_, a, b, side, &index, &height)) return {};
    return {index, height};
  }

  const Point* points_;
  int count_;
};

using FineStroke = Path<tagKAVPOINT>;  // kMaxSimplePoints points

// One stroke's feature: 12 points.
class Stroke : public Path<tagKAVPOINTB> {
 public:
  explicit Stroke(const tagENGFEATURE& fet) : Path(fet.ucPoints, kFeaturePoints), fet_(fet) {}

  const tagENGFEATURE& feature() const { return fet_; }

  // The first point after from where the stroke turns back towards the line, or away from it.
  int MaxPeak(int from, int to, int angle) const { return Peak(from, to, angle, true); }
  int MinPeak(int from, int to, int angle) const { return Peak(from, to, angle, false); }
  // How far point b lies above a line at the angle through point a, or right of a steep one.
  int Offset(int angle, int a, int b) const { return GetPtLineDist(angle % 360, (*this)[a], (*this)[b]); }
  int PreciseDirection(int a, int b) const { return GetTwoPtAnglePreciseB((*this)[a], (*this)[b]); }  // steps of 1

  bool IsStraight(int limit) const { return kavIsStraightLine(fet_, limit); }
  // Whether the points 1 to 10 never go back, up or down, or sideways.
  bool IsSteadyInY(int tolerance) const { return IsStraightLineX(fet_, tolerance); }
  bool IsSteadyInX(int tolerance) const { return IsStraightLineY(fet_, tolerance); }

  // Where the line from a to b meets the one from c to d.
  std::optional<tagKAVPOINTB> Crossing(int a, int b, int c, int d) const;
  int Length() const;  // along the points

 private:
  int Peak(int from, int to, int angle, bool largest) const;

  const tagENGFEATURE& fet_;
};

// The character at hand. It refers to its parts and to the engine's best-model list, which a rule changes through it.
class Character {
 public:
  Character(const tagKAVRC& rc, const tagKAVINKC& ink, const tagENGFEATURE* fet, const engData& data = engine._cvtData)
      : rc(rc), ink(ink), data(data), fet_(fet) {}
  Character(const Character&) = delete;
  Character& operator=(const Character&) = delete;

  const tagKAVRC& rc;
  const tagKAVINKC& ink;
  const engData& data;  // for boxes; its points may be raw or reduced

  bool HasMode(uint32_t bits) const { return (rc.nRecogMode & bits) != 0; }  // one of them
  int strokes() const { return data.ucStrokes; }
  Stroke operator[](int k) const {
    assert(k >= 0 && k < strokes());
    return Stroke(fet_[k]);
  }
  // A stroke with 24 points. They are made on first need, for all rules of this character.
  FineStroke Fine(int k) const;
  // The stroke whose start, middle and end lie highest, or lowest; of equal ones the last.
  int TopStroke() const;
  int LowStroke() const;
  // By length; of equal ones the first.
  int LongStroke() const;
  int ShortStroke() const;

  // The best-model list: the first candidate, and those after it.
  char16_t Code(int i = 0) const { return engine._ucMinModels[i]; }
  int Distance(int i = 0) const { return engine._unMinDist[i]; }
  int Lead(int i = 1) const { return Distance(i) - Distance(0); }  // of the first over candidate i
  uint16_t Info() const { return engine._cModelInfo[0]; }
  bool Has(char16_t code) const;
  bool IsInLanguages(char16_t letter) const;  // of the request
  void SetCode(char16_t code) const { engine._ucMinModels[0] = code; }
  void AddDistance(int delta) const;  // to the first candidate's, within 0 and kNoMatch

 private:
  const tagENGFEATURE* fet_;
  mutable bool has_fine_ = false;
  mutable engData fine_;
};

// A rule as an entry of a table: it gets the character, or its first stroke, or its first two.
class Rule {
 public:
  using OfCharacter = char16_t (*)(const Character&);
  using OfStroke = char16_t (*)(const Stroke&);
  using OfTwo = char16_t (*)(const Stroke&, const Stroke&);
  template <typename Function>
  constexpr Rule(Function f) {  // functions, and lambdas without state
    if constexpr (std::is_convertible_v<Function, OfCharacter>) {
      character_ = f;
    } else if constexpr (std::is_convertible_v<Function, OfStroke>) {
      stroke_ = f;
    } else {
      two_ = f;
    }
  }
  char16_t operator()(const Character& c) const {
    return character_ != nullptr ? character_(c) : stroke_ != nullptr ? stroke_(c[0]) : two_(c[0], c[1]);
  }

 private:
  OfCharacter character_ = nullptr;
  OfStroke stroke_ = nullptr;
  OfTwo two_ = nullptr;
};

inline constexpr int kAnyStrokes = 0;
inline constexpr int kNoBit = 0;      // the rule needs none
inline constexpr int kAnyBit = 0x7f;  // a template without bits has no rules

// What the rules of a first candidate do once it has changed.
enum class If { kUnchanged, kAlways };

struct RuleRow {
  char16_t top;  // the first candidate before the table's first rule
  int strokes;
  int bits;  // one of them in the template's info enables the rule
  Rule rule;
  If runs = If::kUnchanged;
};

// Runs the rows that fit, in their order. Answers become the first candidate.
void RunRules(std::span<const RuleRow> rows, const Character& c);

}  // namespace umber
