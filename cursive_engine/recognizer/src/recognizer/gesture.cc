// Tells editing strokes by their measures: the box around the stroke, how far the pen travelled in it, and the point
// that lies farthest from the line between the ends, which parts the stroke into two legs.
#include <scrb/hwr.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {

using Int = int64_t;

constexpr float kFarthest = 1 << 24;  // floats hold every integer up to here
constexpr float kPenLift = -1;
// With six points last_ is at least 5, so IsLoop still has four points after leaving out two.
constexpr int kFewestPoints = 6;

// Cuts towards zero. A float that is too large or not a number has no defined result here, which
// is why GestureCheck turns wild points away before it makes a Stroke.
Int Trunc(float v) { return static_cast<Int>(v); }

// Both ends belong to the range, hence the + 1. A range of one point gives 0 by 0.
struct Box {
  Box(const CGPoint* points, int from, int to) {
    const auto [left, right] =
        std::minmax_element(points + from, points + to + 1, [](CGPoint a, CGPoint b) { return a.x < b.x; });
    const auto [top, bottom] =
        std::minmax_element(points + from, points + to + 1, [](CGPoint a, CGPoint b) { return a.y < b.y; });
    w = Trunc(right->x - left->x);
    h = Trunc(bottom->y - top->y);
  }
  Int w, h;
};

// The tests look at a stroke of points 0 to last with no negative coordinate.
class Stroke {
 public:
  Stroke(const CGPoint* points, int last);
  uint32_t Check(uint32_t mask, Int unit, Int min_length) const;

 private:
  struct Extreme {
    int index;
    Int value;
  };

  // The smallest (sign -1) or largest (1) coordinate among the points from `from` to before `to`, unless the seed is.
  Extreme Find(float CGPoint::*axis, int sign, int from, int to, Extreme seed) const {
    for (int k = from; k < to; ++k) {
      // The sign turns the comparison round for the smallest. The value kept is cut to an integer:
      // with sign 1 a second point at 5.5 beats the 5 kept from the first, so the later index
      // wins.
      if ((p_[k].*axis - seed.value) * sign > 0) seed = {k, Trunc(p_[k].*axis)};
    }
    return seed;
  }
  bool IsMonotone(int a, int b, int kx, int ky) const;
  int FarPoint() const;

  bool IsUp(Int min_length) const;
  bool IsDown(Int min_length) const;
  bool IsUpAndDown() const;
  bool IsDownAndUp() const;
  uint32_t Corner(uint32_t mask) const;
  bool IsRight(Int min_length) const;
  bool IsLeft() const;
  bool IsDiagonalAndBack() const;
  bool IsCheckMark() const;
  bool IsRightAndBack() const;
  bool IsLeftAndBack() const;
  bool IsWideCaret() const;
  bool IsLoop() const;
  uint32_t Arc(uint32_t mask) const;

  // Borrowed from the caller of GestureCheck; a Stroke doesn't outlive that call.
  const CGPoint* p_;
  int last_;
  float min_x_, max_x_, min_y_, max_y_;
  int i_min_x_ = 0, i_max_x_ = 0, i_min_y_ = 0, i_max_y_ = 0;
  Int x0_, y0_, xe_, ye_;            // the ends, as integers
  Int w_, h_;                        // the box around the stroke
  Int travel_x_ = 0, travel_y_ = 0;  // the pen's way
  int far_;
  CGPoint f_;              // the far point
  Int w1_, h1_, w2_, h2_;  // the boxes around the legs before and behind it
};

Stroke::Stroke(const CGPoint* points, int last)
    : p_(points),
      last_(last),
      x0_(Trunc(points[0].x)),
      y0_(Trunc(points[0].y)),
      xe_(Trunc(points[last].x)),
      ye_(Trunc(points[last].y)) {
  min_x_ = max_x_ = static_cast<float>(x0_);
  min_y_ = max_y_ = static_cast<float>(y0_);
  for (int k = 1; k <= last; ++k) {
    const auto [x, y] = p_[k];
    // The comma puts both assignments under the if. As the comparison is strict, the index stays
    // at the first point that reaches the extreme.
    if (x < min_x_) min_x_ = x, i_min_x_ = k;
    if (x > max_x_) max_x_ = x, i_max_x_ = k;
    if (y < min_y_) min_y_ = y, i_min_y_ = k;
    if (y > max_y_) max_y_ = y, i_max_y_ = k;
    // Each step is cut before it is added, so steps shorter than 1 count as no way at all.
    travel_x_ += std::abs(Trunc(x - p_[k - 1].x));
    travel_y_ += std::abs(Trunc(y - p_[k - 1].y));
  }
  w_ = Trunc(max_x_ - min_x_);
  h_ = Trunc(max_y_ - min_y_);
  // FarPoint needs the ends set above, and the boxes of the legs need far_. The far point belongs
  // to both legs.
  far_ = FarPoint();
  f_ = p_[far_];
  const Box before(p_, 0, far_), behind(p_, far_, last_);
  w1_ = before.w, h1_ = before.h, w2_ = behind.w, h2_ = behind.h;
}

// The middle one where several in a row are equally far.
int Stroke::FarPoint() const {
  const Int dx = Trunc(p_[last_].x - p_[0].x), dy = Trunc(p_[last_].y - p_[0].y);
  Int best = -1;
  int from = 0, to = 0;
  for (int k = 1; k <= last_; ++k) {
    // The distance from the line times the line's length, which is the same for every point, so
    // there is no need to divide. Coordinates up to 2^24 keep the products within 64 bits.
    const Int d = std::abs((Trunc(p_[k].y) - y0_) * dx - (Trunc(p_[k].x) - x0_) * dy);
    if (d > best) {
      best = d;
      from = to = k;
    } else if (d == best && to == k - 1) {
      to = k;
    }
  }
  // Distances 3, 7, 7, 7, 2 at points 1 to 5 give from 2 and to 4, so point 3. Where the ends
  // coincide every distance is 0 and the middle of the stroke results.
  return (from + to) / 2;
}

// Whether the pen never turns back on its way from a to b by more than a part of the way: the kx-th in x, the ky-th in
// y. 0 allows everything.
bool Stroke::IsMonotone(int a, int b, int kx, int ky) const {
  // The callers may name a and b in either order. The references that minmax returns are to the
  // parameters, which live long enough.
  const auto [lo, hi] = std::minmax(a, b);
  const auto holds = [&, lo = lo, hi = hi](float CGPoint::*axis, int factor) {
    const Int way = Trunc(p_[hi].*axis - p_[lo].*axis);
    const int sign = way < 0 ? -1 : 1;
    Int reached = Trunc(p_[lo].*axis);
    for (int k = lo + 1; k <= hi; ++k) {
      const float ahead = (p_[k].*axis - reached) * sign;
      if (ahead > 0) {
        // The turning back is measured from the farthest point reached so far. With a way of 100
        // and factor 6, going back 16 makes 96 and passes, but 17 makes 102 and fails.
        reached = Trunc(p_[k].*axis);
      } else if (std::abs(way) < Trunc(-ahead) * factor) {
        return false;
      }
    }
    return true;
  };
  return holds(&CGPoint::x, kx) && holds(&CGPoint::y, ky);
}

// y grows downwards, so max_y_ is the bottom. At a height of 100 the stroke may be 25 wide, has to
// start within 20 of the bottom and end within 20 of the top, and may travel 150 in y.
bool Stroke::IsUp(Int min_length) const {
  return w_ <= h_ / 4 && max_y_ - y0_ <= h_ / 5 && ye_ - min_y_ <= h_ / 5 && w_ >= travel_x_ / 5 &&
         travel_y_ <= h_ + h_ / 2 && h_ >= min_length && IsMonotone(i_max_y_, i_min_y_, 0, 6);
}

bool Stroke::IsDown(Int min_length) const {
  return w_ <= h_ / 4 && max_y_ - ye_ <= h_ / 5 && y0_ - min_y_ <= h_ / 5 && w_ >= travel_x_ / 5 &&
         travel_y_ <= h_ + h_ / 2 && h_ >= min_length && IsMonotone(i_min_y_, i_max_y_, 0, 6);
}

bool Stroke::IsUpAndDown() const {
  if (h_ < 4 * w_ || (max_y_ - y0_) * 4 > h_ || (max_y_ - ye_) * 4 > h_) return false;
  if (w_ < travel_x_ / 6 || h_ < travel_y_ / 3) return false;
  // The search for the lowest point on each side starts from the top itself. A side without a
  // lower point keeps that value and fails the test below: at a height of 60 its 60 * 6 is more
  // than 300.
  const Extreme top = {i_min_y_, Trunc(min_y_)};
  const Extreme a = Find(&CGPoint::y, 1, 0, i_min_y_, top), b = Find(&CGPoint::y, 1, i_min_y_ + 1, last_ + 1, top);
  return (max_y_ - a.value) * 6 <= 5 * h_ && (max_y_ - b.value) * 6 <= 5 * h_ && IsMonotone(a.index, i_min_y_, 0, 6) &&
         IsMonotone(i_min_y_, b.index, 0, 6);
}

// IsUpAndDown upside down: the ends lie in the top quarter, and the highest points on both sides
// of the bottom are sought.
bool Stroke::IsDownAndUp() const {
  if (w_ > h_ / 4 || (ye_ - min_y_) * 4 > h_ || (y0_ - min_y_) * 4 > h_) return false;
  if (w_ < travel_x_ / 6 || h_ < travel_y_ / 3) return false;
  const Extreme bottom = {i_max_y_, Trunc(max_y_)};
  const Extreme a = Find(&CGPoint::y, -1, 0, i_max_y_, bottom);
  const Extreme b = Find(&CGPoint::y, -1, i_max_y_ + 1, last_ + 1, bottom);
  return (a.value - min_y_) * 6 <= 5 * h_ && (b.value - min_y_) * 6 <= 5 * h_ && IsMonotone(a.index, i_max_y_, 0, 6) &&
         IsMonotone(i_max_y_, b.index, 0, 6);
}

// A vertical leg, then a longer horizontal one.
uint32_t Stroke::Corner(uint32_t mask) const {
  if (h1_ <= 3 * w1_ || w2_ <= 4 * h2_ || h1_ >= w2_ || w_ <= travel_x_ / 4 || travel_y_ / 4 >= h_) return 0;
  if (!IsMonotone(0, far_, 0, 6) || !IsMonotone(far_, last_, 8, 0)) return 0;
  const bool down = f_.y > y0_, up = f_.y < y0_;
  if (f_.x > xe_) return mask & (down ? HWR_GESTURE_DOWN_LEFT : up ? HWR_GESTURE_UP_LEFT : 0);
  // Down and right asks for more than the other corners: with a second leg of 100 the first may be
  // 75 high, where the others allow 99.
  if (down && h1_ <= 3 * w2_ / 4) return mask & HWR_GESTURE_DOWN_RIGHT;
  return up ? mask & HWR_GESTURE_UP_RIGHT : 0;
}

// The width has to exceed min_length, while IsUp and IsDown accept a height equal to it. A
// perfectly flat line passes, so Check asks this outside its tests for a height.
bool Stroke::IsRight(Int min_length) const {
  return w_ > 0 && h_ <= w_ / 3 && x0_ - min_x_ <= w_ / 5 && max_x_ - xe_ <= w_ / 5 &&
         IsMonotone(i_min_x_, i_max_x_, 8, 0) && travel_x_ < w_ + w_ / 2 && (travel_y_ - h_) / 3 <= h_ &&
         w_ > min_length;
}

// Takes no min_length, because Check uses the length to choose between the two gestures to the
// left.
bool Stroke::IsLeft() const {
  return w_ > 0 && h_ <= w_ / 3 && xe_ - min_x_ <= w_ / 5 && max_x_ - x0_ <= w_ / 5 && travel_x_ < w_ + w_ / 2 &&
         h_ >= (travel_y_ - h_) / 3 && IsMonotone(i_max_x_, i_min_x_, 8, 0);
}

// Both ends lie in the lower left quarter of the box and the far point in the upper right one.
bool Stroke::IsDiagonalAndBack() const {
  return w_ > 0 && (max_y_ - y0_) * 4 <= h_ && (x0_ - min_x_) * 4 <= w_ && (max_y_ - ye_) * 4 <= h_ &&
         (xe_ - min_x_) * 4 <= w_ && (f_.y - min_y_) * 4 <= h_ && (max_x_ - f_.x) * 4 <= w_ &&
         IsMonotone(0, far_, 6, 8) && IsMonotone(far_, last_, 6, 8);
}

bool Stroke::IsCheckMark() const {
  if (f_.y <= y0_ || f_.y <= ye_ || xe_ <= f_.x) return false;
  // The comparisons of w1_ and w2_ also turn away legs of height 0, by which the slants below
  // would divide.
  if (h1_ > 3 * h2_ / 4 || h2_ < 4 * h_ / 5 || w1_ >= 2 * h1_ || w2_ >= 2 * h2_) return false;
  if (w2_ <= w_ / 4 || w1_ >= 2 * w_ / 3 || f_.x - x0_ <= -h1_) return false;
  if (!IsMonotone(0, far_, 0, 8) || !IsMonotone(far_, last_, 6, 8)) return false;
  // The slant of the legs, in percent.
  const Int r1 = static_cast<Int>((x0_ - f_.x) * 100.0 / h1_), r2 = 100 * w2_ / h2_;
  // A first leg that goes 10 to the right and 20 down has slant -50, and a second that goes 30 to
  // the right and 40 up has 75. The limits are wider where the second leg is more than twice as
  // high.
  if (f_.x > x0_ && h2_ > 2 * h1_) return r1 >= -161 && r1 <= 17 && r2 >= 20 && r2 <= 133;
  return r1 >= -113 && r1 <= 15 && r2 >= 31 && r2 <= 113;
}

bool Stroke::IsRightAndBack() const {
  if (w_ <= 0 || h_ > w_ / 4 || (xe_ - min_x_) * 5 > w_ || (x0_ - min_x_) * 5 > w_) return false;
  if (w_ < travel_x_ / 3 || h_ < travel_y_ / 4) return false;
  // The search starts from the pen's first point here, and from the rightmost point for the way
  // back, so each index names a point of the stroke even if nothing lies farther left.
  const Extreme a = Find(&CGPoint::x, -1, 0, i_max_x_, {0, x0_});
  const Extreme b = Find(&CGPoint::x, -1, i_max_x_ + 1, last_ + 1, {i_max_x_, Trunc(max_x_)});
  return IsMonotone(a.index, i_max_x_, 6, 0) && IsMonotone(i_max_x_, b.index, 6, 0);
}

bool Stroke::IsLeftAndBack() const {
  if (w_ <= 0 || h_ > w_ / 4 || (max_x_ - xe_) * 5 > w_ || (max_x_ - x0_) * 5 > w_) return false;
  if (w_ < travel_x_ / 3 || h_ < travel_y_ / 4) return false;
  const Extreme a = Find(&CGPoint::x, 1, 0, i_min_x_, {0, x0_});
  const Extreme b = Find(&CGPoint::x, 1, i_min_x_ + 1, last_ + 1, {i_min_x_, Trunc(min_x_)});
  return IsMonotone(a.index, i_min_x_, 6, 0) && IsMonotone(i_min_x_, b.index, 6, 0);
}

// The far point lies above both ends and between them. In a box 90 high one leg has to be at least
// 72 high and the other 60, so a caret with one short leg fails.
bool Stroke::IsWideCaret() const {
  if (f_.y >= y0_ || f_.y >= ye_ || xe_ <= f_.x || f_.x <= x0_) return false;
  if (w_ < travel_x_ / 3 || h_ < travel_y_ / 4) return false;
  return w1_ <= 2 * w2_ && w2_ <= 2 * w1_ && h1_ <= 3 * h2_ / 2 && h2_ <= 3 * h1_ / 2 &&
         std::max(h1_, h2_) >= 4 * h_ / 5 && std::min(h1_, h2_) >= 2 * h_ / 3 && w1_ <= 3 * h1_ / 2 && h1_ <= 3 * w1_ &&
         w2_ <= 3 * h2_ / 2 && h2_ <= 3 * w2_ && IsMonotone(0, far_, 6, 8) && IsMonotone(far_, last_, 6, 8);
}

// A loop encloses a good part of its box. The pen's last two points may stray.
bool Stroke::IsLoop() const {
  // A closed loop travels about twice its width and height and passes, whereas a stroke that goes
  // straight across travels its width once and fails.
  if (w_ <= 0 || h_ <= 0 || 8 * w_ >= 5 * travel_x_ || 8 * h_ >= 5 * travel_y_) return false;
  const int end = last_ - 2;
  double area = 0;  // twice the area
  // Sums the signed areas under the edges, with the last point joined to point 0. Parts that turn
  // in opposite directions cancel out, so a figure of eight may enclose next to nothing.
  for (int k = 0; k <= end; ++k) {
    const CGPoint a = p_[k], b = p_[k == end ? 0 : k + 1];
    area -= (static_cast<double>(a.y) + b.y) * (static_cast<double>(b.x) - a.x);
  }
  // In a box of 30 by 30 the area has to be more than 300, a third of it.
  return static_cast<double>(w_ * h_) < 3 * std::trunc(std::abs(area) / 2);
}

uint32_t Stroke::Arc(uint32_t mask) const {
  const CGPoint a = p_[0], b = p_[last_];
  if (w_ < 1 || h_ < w_ / 4 || a.x == b.x) return 0;
  const bool right = b.x > a.x, below = f_.y > a.y && f_.y > b.y, above = f_.y < a.y && f_.y < b.y;
  if (!below && !above) return 0;
  // The answer follows the direction of turning: going right through a low point and going left
  // over a high one both give HWR_GESTURE_ARC_BELOW.
  return mask & (right == below ? HWR_GESTURE_ARC_BELOW : HWR_GESTURE_ARC_ABOVE);
}

// The first test that holds decides, so the order matters for strokes that would pass several. A
// shape that the mask doesn't ask for is passed over and the later ones get their chance.
uint32_t Stroke::Check(uint32_t mask, Int unit, Int min_length) const {
  const auto asked = [mask](uint32_t gesture) { return (mask & gesture) != 0; };
  if (unit > 0) {
    // Seven and a half and ten units, rounded up: unit 3 gives 23 and 30. A stroke up to 23 each
    // way can be a mark, and what is otherwise below 30 both ways is no gesture. A unit of 0 or
    // less turns both limits off.
    const Int mark = (15 * unit + 1) / 2, least = (20 * unit + 1) / 2;
    if (asked(HWR_GESTURE_MARK) && w_ <= mark && h_ <= mark) return HWR_GESTURE_MARK;
    if (w_ < least && h_ < least) return 0;
  }
  // Without a height the comparisons with parts of h_ would hold as 0 <= 0, and a stroke of no
  // size could pass for one upwards.
  if (h_ > 0) {
    if (asked(HWR_GESTURE_UP) && IsUp(min_length)) return HWR_GESTURE_UP;
    if (asked(HWR_GESTURE_DOWN) && IsDown(min_length)) return HWR_GESTURE_DOWN;
    if (asked(HWR_GESTURE_UP_AND_DOWN) && IsUpAndDown()) return HWR_GESTURE_UP_AND_DOWN;
    if (asked(HWR_GESTURE_DOWN_AND_UP) && IsDownAndUp()) return HWR_GESTURE_DOWN_AND_UP;
    if (const uint32_t corner = Corner(mask)) return corner;
  }
  if (asked(HWR_GESTURE_RIGHT) && IsRight(min_length)) return HWR_GESTURE_RIGHT;
  // HWR_GESTURE_LEFT in the mask asks for both: a longer stroke is answered with
  // HWR_GESTURE_LONG_LEFT even if the mask lacks that.
  if (asked(HWR_GESTURE_LEFT) && IsLeft()) return w_ > min_length ? HWR_GESTURE_LONG_LEFT : HWR_GESTURE_LEFT;
  if (h_ > 0) {
    if (asked(HWR_GESTURE_DIAGONAL_AND_BACK) && IsDiagonalAndBack()) return HWR_GESTURE_DIAGONAL_AND_BACK;
    if (asked(HWR_GESTURE_CHECK_MARK) && IsCheckMark()) return HWR_GESTURE_CHECK_MARK;
  }
  if (asked(HWR_GESTURE_RIGHT_AND_BACK) && IsRightAndBack()) return HWR_GESTURE_RIGHT_AND_BACK;
  if (asked(HWR_GESTURE_LEFT_AND_BACK) && IsLeftAndBack()) return HWR_GESTURE_LEFT_AND_BACK;
  if (asked(HWR_GESTURE_CARET) && h_ > 0 && IsWideCaret()) return HWR_GESTURE_CARET;
  if (asked(HWR_GESTURE_LOOP) && IsLoop()) return HWR_GESTURE_LOOP;
  return Arc(mask);
}

}  // namespace

uint32_t GestureCheck(uint32_t mask, const CGPoint* points, int32_t count, int32_t unit, int32_t min_length) {
  if (mask == 0 || points == nullptr || count < kFewestPoints) return 0;
  const CGPoint* end = points + count;
  // Also true for what isn't a number.
  const auto is_wild = [](CGPoint p) { return !(std::abs(p.x) <= kFarthest && std::abs(p.y) <= kFarthest); };
  // Looks at every point given, so a wild one behind the first stroke also gives 0.
  if (std::any_of(points, end, is_wild)) return 0;
  const CGPoint* first = std::find_if(points, end, [](CGPoint p) { return p.y != kPenLift; });
  // Leading pen lifts are skipped, and the first negative coordinate ends the stroke, so later
  // strokes are ignored and Stroke sees no negative ones. If there are just pen lifts, both
  // pointers are end and the length is 0.
  const CGPoint* behind = std::find_if(first, end, [](CGPoint p) { return p.x < 0 || p.y < 0; });
  if (behind - first < kFewestPoints) return 0;
  return Stroke(first, static_cast<int>(behind - first) - 1).Check(mask, unit, min_length);
}
