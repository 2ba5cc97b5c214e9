// Colons: two dots one above the other, written one right after the other. Each was placed like the dot of an i; here
// they come together to where they stand in the word.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/placement.h"
#include "lowlevel/shapes.h"
#include "lowlevel/steps.h"

namespace lowlevel {
namespace {

constexpr int kMaxDots = 8;
// Larger than any dx that IsColon accepts, so a dot without a neighbour passes the comparison with
// its gap.
constexpr int kAlone = INT16_MAX;

struct ColonDot {
  SPEC_TYPE* e;
  int gap;  // to the element that it may belong to
};

bool IsCandidate(const SPEC_TYPE* e) { return e->shape == ST || (e->shape == XT && !(e->extra & kAtCrossing)); }

// Gathers up to kMaxDots dots and short bars with the distance to the element each may belong to:
// the one behind it in the list, or the upper element before it for a bar right of its letter. A
// break or the end of the list there gives kAlone.
int CollectDots(const low_type* low, ColonDot* dots) {
  const int16_t* x = low->x;
  int count = 0;
  for (SPEC_TYPE* e = low->specl->next; e && count < kMaxDots; e = e->next) {
    if (!IsCandidate(e)) continue;
    const bool right = e->shape == XT && e->extra & kRightOfLetter;
    const SPEC_TYPE* n = right ? e->prev : e->next;
    while (n && n != low->specl && (right ? !IsUpperElem(n) : IsCandidate(n))) n = right ? n->prev : n->next;
    const int gap = NULL_or_ZZ_this(n) || n == low->specl ? kAlone : std::abs(x[Middle(e)] - x[Middle(n)]);
    if (e->shape == XT) {
      int16_t left, most;
      xMinMax(e->first, e->last, x, low->y, &left, &most);
      // A bar passes as a dot only if it stands clear of its neighbour and is no wider than the
      // gap: 30 wide with a gap of 50 will do, a gap of 39 won't.
      if (gap <= 39 || most - left > gap) continue;
    }
    dots[count++] = {e, gap};
  }
  return count;
}

// Whether it is rather the dot of the i that follows.
bool LooksLikeIAndPoint(const low_type* low, const SPEC_TYPE* dot, int dx) {
  const int16_t *x = low->x, *y = low->y;
  const SPEC_TYPE* u = dot->next;
  if (!u || !IsUpperElem(u)) return false;
  const int m = Middle(dot);
  // Finds the highest of the middle and both ends. The dot fits an i if it lies left of that
  // point, or above it and less than dx to its right.
  int k = Middle(u);
  for (int i : {u->first, u->last}) {
    if (y[i] < y[k]) k = i;
  }
  return x[m] < x[k] || (y[m] < y[k] && x[m] - x[k] < dx);
}

bool IsColon(const low_type* low, const ColonDot& one, const ColonDot& two) {
  const int16_t *x = low->x, *y = low->y;
  const SPEC_TYPE *d1 = one.e, *d2 = two.e;
  // Two dots of which neither is below zone 6 and one is as high as zone 2 are no colon.
  if (Zone(d1) <= 6 && Zone(d2) <= 6 && std::min(Zone(d1), Zone(d2)) <= 2) return false;
  // Exactly one point may separate the dots, whichever came first: one ends at 57, the other
  // starts at 59.
  if (d2->last != d1->first - 2 && d1->last != d2->first - 2) return false;
  const int m1 = Middle(d1), m2 = Middle(d2), dx = std::abs(x[m1] - x[m2]), dy = std::abs(y[m1] - y[m2]);
  if (dx >= 81 || dy < 20 || dy > 160) return false;
  // Normally dy must be at least one and a half times dx. A flatter pair, such as dx 30 and dy 40,
  // passes only if the dots are closer in x to each other than to their neighbours.
  if (dx + dx / 2 > dy && !(dx < dy && dx < one.gap && dx < two.gap)) return false;
  if (std::max(x[m1], x[m2]) >= low->box.right - 39 &&
      (LooksLikeIAndPoint(low, d1, dx) || LooksLikeIAndPoint(low, d2, dx))) {
    return false;
  }
  return BottomOf(low, d2->first, d2->last) <= TopOf(low, d1->first, d1->last) ||
         BottomOf(low, d1->first, d1->last) <= TopOf(low, d2->first, d2->last);
}

// Closes the gap that a moved element leaves between two breaks.
void AdjustBegEndWithoutPoint(const SPEC_TYPE* e) {
  // Must run before the element is moved, while its links still show the place that it leaves.
  SPEC_TYPE *p = e->prev, *n = e->next;
  if (!p || !n) return;
  if (IsAnyBreak(p) && p->last == e->first) p->last = n->first;
  if (IsAnyBreak(n) && n->first == e->last) n->first = p->last;
}

// The break, or outermost element, nearest to a place; null when there is none.
SPEC_TYPE* FindTarget(const low_type* low, const SPEC_TYPE* d1, const SPEC_TYPE* d2, int xc, SPEC_TYPE* first,
                      SPEC_TYPE* last) {
  const int16_t* x = low->x;
  SPEC_TYPE* target = nullptr;
  int best = INT32_MAX;
  bool left = false, right = false;
  for (SPEC_TYPE* e = first; e; e = e->next) {
    if (!IsAnyBreak(e) && e != first && e != last) continue;
    // The break between the two dots is no place for them.
    if (IsAnyBreak(e) && e->prev == d1 && e->next == d2) continue;
    if (IsLift(low, e->first) || (e->next && IsLift(low, e->last))) return nullptr;
    int xe = (x[e->first] + x[e->last]) / 2;
    if (!e->next) {
      xe = low->box.right;
    } else if (IsAnyBreak(e)) {
      // For a break right before the pair, the far side is what follows the pair, since the dots
      // themselves are about to leave.
      const SPEC_TYPE* between = e->next == d1 ? d1->next : nullptr;
      if (between && IsAnyBreak(between) && between->next == d2 && d2->next) {
        const SPEC_TYPE* s = d2->next;
        xe = (x[e->first] + x[IsAnyBreak(s) && s->next ? s->last : s->first]) / 2;
      } else if (x[e->first] >= x[e->last]) {
        xe = x[e->first];
      }
    }
    (xe >= xc ? right : left) = true;
    if (std::abs(xe - xc) >= best) continue;
    best = std::abs(xe - xc);
    target = e;
  }
  if (!target) return nullptr;
  // With nothing on one side of xc the colon belongs at that end of the word, whatever was
  // nearest.
  if (!left) target = first;
  if (!right) target = last;
  // Goes back over bars and dots before the target and moves it ahead of those that lie right of
  // xc. A mark older than either dot ends the walk, as does a stroke once a mark has been met.
  bool met = false;
  for (SPEC_TYPE* e = target->prev; e && e != low->specl; e = e->prev) {
    if (IsAnyBreak(e)) continue;
    if (IsXTorST(e)) {
      if (e != d1 && e != d2 && (e->first < d1->first || e->first < d2->first)) break;
      met = true;
      if (e != d1 && e != d2 && x[Middle(e)] > xc) target = e;
    } else if (met) {
      break;
    }
  }
  return target;
}

// Joins each run of breaks into one that covers them all; it is ZZ4 if any of them was, else ZZ2.
void MergeBreaks(const low_type* low) {
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    while (IsAnyBreak(e) && e->next && IsAnyBreak(e->next)) {
      SPEC_TYPE* n = e->next;
      e->shape = e->shape == ZZ4 || n->shape == ZZ4 ? ZZ4 : ZZ2;
      e->first = std::min(e->first, n->first);
      e->last = std::max(e->last, n->last);
      DelFromSPECLList(n);
    }
  }
}

void PutColonAtItsPlace(low_type* low, SPEC_TYPE* d1, SPEC_TYPE* d2) {
  const int xc = (low->x[Middle(d1)] + low->x[Middle(d2)]) / 2;
  SPEC_TYPE *first = nullptr, *last = nullptr;
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if (IsXTorST(e)) continue;
    if (!first) first = e;
    last = e;
  }
  if (!last) return;
  SPEC_TYPE* target = FindTarget(low, d1, d2, xc, first, last);
  if (!target) return;
  if (IsAnyBreak(target)) {
    const SPEC_TYPE* before = d1->prev == low->specl ? nullptr : d1->prev;
    // Breaks or the ends of the list already enclose the pair, and the target is one of them.
    if (d1->next == d2 && NULL_or_ZZ_this(before) && NULL_or_ZZ_after(d2) && (target == before || target == d2->next)) {
      return;  // it stands there already
    }
  } else {
    // An element as target gets a new break of no length, behind it if it is the last one, else
    // before it.
    const int at = target == last ? target->last : target->first;
    target = AddBreak(low, target == last ? target : target->prev, ZZ2, 0, at, at);
    if (!target) return;
  }
  AdjustBegEndWithoutPoint(d1);
  AdjustBegEndWithoutPoint(d2);
  // The dot with the smaller zone goes first, so the order in the list doesn't depend on which was
  // written first.
  if (Zone(d1) > Zone(d2)) std::swap(d1, d2);
  Move2ndAfter1st(target, d1);
  Move2ndAfter1st(d1, d2);
  if (target->first < d1->first) target->last = d1->first;
  SPEC_TYPE* n = d2->next;
  if (n && IsAnyBreak(n)) {
    if (n->last > d2->last) n->first = d2->last;
  } else if (n) {
    // The new break has to run forward in the trace, so its ends depend on whether the dot was
    // written before or after n.
    const bool ahead = d2->last < n->first;
    AddBreak(low, d2, ZZ2, 0, ahead ? d2->last : n->last, ahead ? n->first : d2->first);
  }
  // Taking the dots from their old places can leave breaks side by side.
  MergeBreaks(low);
}

}  // namespace

// Tries each pair once. Both dots are cleared after a match, which keeps a dot out of a second
// colon and ends the inner loop.
int RestoreColons(low_type* low) {
  ColonDot dots[kMaxDots];
  const int count = CollectDots(low, dots);
  for (int i = 0; i < count; ++i) {
    for (int j = i + 1; dots[i].e && j < count; ++j) {
      if (!dots[j].e || !IsColon(low, dots[i], dots[j])) continue;
      PutColonAtItsPlace(low, dots[i].e, dots[j].e);
      dots[i].e = dots[j].e = nullptr;
    }
  }
  return 0;
}

}  // namespace lowlevel
