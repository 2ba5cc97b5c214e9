#include "lowlevel/bowls.h"

#include <algorithm>
#include <cstdlib>

#include "lowlevel/shapes.h"

namespace lowlevel {
namespace {

constexpr int kFirstPass = 99, kSecondPass = 100;  // `extra`

SPEC_TYPE* Skip(SPEC_TYPE* e, bool after) {
  e = after ? e->next : e->prev;
  return IsMark(e, ANGLE) ? (after ? e->next : e->prev) : e;
}

// How far apart the ends of a bowl may be, in percent of its width and height. `steep` ones get less for their height.
struct Tolerance {
  int x;
  int y;
  bool steep;
};

// A bottom with the tops before and after it.
struct Bowl {
  low_type* low;
  SPEC_TYPE* e;
  SPEC_TYPE* p;
  SPEC_TYPE* n;
  int highest;  // where a top counts as that of a tall letter
  const int16_t* x;
  const int16_t* y;
  int width = 0, height = 0;
  SPEC_TYPE* k = nullptr;  // what follows the second top

  Bowl(low_type* low_, SPEC_TYPE* e_, int limit)
      : low(low_), e(e_), p(Skip(e, false)), n(Skip(e, true)), highest(limit), x(low->x), y(low->y) {}

  bool IsCandidate() {
    if (!IsMark(p, MIN) || !IsMark(n, MIN)) return false;
    const int bottom = y[e->first];
    if (bottom < y[p->first] || bottom < y[n->first] || bottom - kUpperLine < kBaseLine - bottom) return false;
    width = std::abs(x[e->last] - x[e->first]);
    height = std::abs(y[e->last] - y[p->first]);
    k = Skip(n, true);
    return height <= 13 * width && width >= 7 && width <= 2 * height;
  }

  // Whether both sides are high enough for a bowl.
  bool IsDeep() const {
    const auto mean = [this](const SPEC_TYPE* s) { return (y[s->first] + y[s->last]) / 2; };
    const int before = mean(e) - mean(p), after = mean(e) - mean(n);
    return before >= 1 && after >= 1 && 2 * before < 5 * after;
  }
  bool IsAlone() const { return IsMark(Skip(p, false), BEG) && IsMark(k, END); }
  bool RunsLeft(const SPEC_TYPE* s) const { return x[s->first] > x[s->last]; }

  // How the pen goes on after the bowl.
  bool FindTolerance(Tolerance* t) const {
    if (height > 5 * width) {
      *t = {IsAlone() && RunsLeft(p) && RunsLeft(n) ? 30 : 20, 20, true};
      return IsDeep();
    }
    const bool small = y[n->first] >= kUpperLine && height <= kLineUnits / 2;
    const bool descends = IsMark(k, MAX) && y[k->first] > y[e->first] + height / 3;
    if (small || descends) {
      *t = {20, 20, true};
      return descends || IsDeep();
    }
    *t = {35, 40, false};
    if (p->point1 > 0 && (y[p->point1] <= highest || y[p->point1] - highest < height / 6)) {
      t->x = 20;
      return true;
    }
    if (y[n->first] > y[p->first] + height / 3 + 5) {
      *t = {20, 70, false};
      return true;
    }
    if (IsMark(k, END)) t->x = 40;
    return IsDeep();
  }

  // The points of both sides that lie closest; false when they are too far apart.
  bool FindEnds(int* a, int* b) const {
    // Drawn leftward, the bowl is closed by its second side alone, and nothing else may be in its stroke.
    const bool forward = x[e->last] <= x[e->first];
    Tolerance t = {40, 20, false};
    if (forward ? !IsAlone() || x[p->first] < x[n->last] : !FindTolerance(&t)) return false;
    int right = e->last;  // where the second side has risen by a quarter
    while (right < n->last && y[e->last] - y[right] < (y[e->last] - y[n->first]) / 4) ++right;
    int64_t best = INT64_MAX;
    int best_dx = 0, best_dy = 0;
    for (int i = p->first; i <= e->first; ++i) {
      for (int j = right; j <= n->last; ++j) {
        const int dy = y[j] - y[i], dx = x[j] - x[i] + (low->slope > 0 ? SlopeShiftDx(dy, low->slope) : 0);
        const int64_t d = int64_t{dx} * dx + int64_t{dy} * dy;
        if (d >= best) continue;
        best = d;
        best_dx = std::abs(dx);
        best_dy = std::abs(dy);
        *a = i;
        *b = j;
      }
    }
    const int tx = width * t.x / 100 + (t.x > 35 ? height / 10 : t.x > 30 ? height / 6 : 0), ty = height * t.y / 100;
    const int rest = tx - best_dx;
    return best < INT64_MAX && rest > 0 && best_dy < (forward ? rest : t.steep ? rest / 2 : rest * 7 / 4) + ty;
  }
};

}  // namespace

int Circle(low_type* low) {
  const int top = low->box.top;
  const int limit = top < 10048 ? kUpperLine - (kUpperLine - top) / 2 : 10094;
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if (e->mark != MAX) continue;
    Bowl bowl(low, e, limit);
    int a = 0, b = 0;
    if (!bowl.IsCandidate() || !bowl.FindEnds(&a, &b)) continue;
    return Mark(low, CROSS, 0, 0, kFirstPass, b, b, b, kNone) || Mark(low, CROSS, 0, 0, kSecondPass, a, a, a, kNone);
  }
  return 0;
}

}  // namespace lowlevel
