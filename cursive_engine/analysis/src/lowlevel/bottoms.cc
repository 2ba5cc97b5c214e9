// Whether the bottom between two tops is pointed, as in a v, or round, as in a u.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/shapes.h"
#include "lowlevel/steps.h"

namespace lowlevel {
namespace {

// Takes p and q a third of the way from the bottom towards either top and calls the bottom pointed
// when they are at most twice as far apart as it is deep. With b->last 10 and e->first 40, p is
// (10 + 80 + 1) / 3 = 30; a width of 20 then needs a depth of at least 10.
bool IsPointed(const low_type* low, const SPEC_TYPE* b, const SPEC_TYPE* e, const SPEC_TYPE* n) {
  const int16_t *x = low->x, *y = low->y;
  const int p = std::min<int>(e->first, (b->last + 2 * e->first + 1) / 3);
  const int q = std::max<int>(e->last, (n->first + 2 * e->last + 1) / 3);
  return std::abs(x[q] - x[p]) <= 2 * std::abs(y[Middle(e)] - (y[p] + y[q]) / 2);
}

void Adjust(const low_type* low, const SPEC_TYPE* b, SPEC_TYPE* e, const SPEC_TYPE* n) {
  const int16_t *x = low->x, *y = low->y;
  const int m = Middle(e), mb = Middle(b), mn = Middle(n);
  const int width = std::abs(x[e->last] - x[e->first]);
  if (width > 20 || (width > 15 && width > (std::abs(x[mn] - x[mb]) + 2) / 4)) return;
  if (Zone(n) == Zone(e) || Zone(b) == Zone(e)) return;
  if (brk_right(y, b->last, e->first) <= e->first && brk_right(y, e->last, n->first) <= n->first) return;

  const int before = CurvMeasure(x, y, mb, m, (m + 2 * mb + 1) / 3);
  const int after = CurvMeasure(x, y, m, mn, (m + 2 * mn + 1) / 3);
  const int whole = CurvMeasure(x, y, b->last, n->first, m);
  bool ask;
  // Sides that bend opposite ways leave the shape alone. When they agree, the whole decides: the
  // same bend gives UD at once, any other only makes the test for a point worthwhile.
  if (before && after) {
    if ((before < 0) != (after < 0)) return;
    ask = (whole < 0) != (before < 0);
    if (!ask) e->shape = UD;
  } else if (before || after) {
    ask = (whole < 0) != (before + after < 0);
  } else {
    // Neither side bends, so the bottom's own curve must exceed 16, whichever its sign.
    ask = std::abs(CurvMeasure(x, y, e->first, e->last, -1)) > 16;
  }
  if (ask && IsPointed(low, b, e, n)) e->shape = ID;
}

}  // namespace

void Adjust_I_U(low_type* low) {
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    const SPEC_TYPE *b = e->prev, *n = e->next;
    if (!n || e->mark == BEG || e->mark == END || b->last >= e->first || n->first <= e->last) continue;
    if (Is(e, ID, UD, UDT1, UDT2) && Is(b, UU, IU, UUT1, UUT2) && Is(n, UU, IU, UUT1, UUT2)) Adjust(low, b, e, n);
  }
}

}  // namespace lowlevel
