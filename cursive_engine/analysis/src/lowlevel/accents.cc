// Marks over letters that are strokes of their own: the two dots of an umlaut drawn in one, the ring over an å, and the
// raised circle of a numero sign.
#include <algorithm>

#include "lowlevel/base.h"
#include "lowlevel/placement.h"
#include "lowlevel/shapes.h"

namespace lowlevel {
namespace {

// Three separate passes walk the element list and turn high strokes into ST marks, or settle where
// such marks stand. find_umlaut and find_angstrem collapse a whole stroke into one element, or two
// for some French and German umlauts, and unlink the rest, so their loops go on from what stays in
// the list. find_numero works on strokes that are ST already and closes the sign with a drop.
// Heights are y values that grow downwards, so a smaller y or zone is higher.
constexpr int kNumeroArea = 200;

// Whether something stands below a stroke and within its width: then it is part of a letter.
bool IsOverLetter(const low_type* low, const SPEC_TYPE* first, const SPEC_TYPE* last) {
  _RECT own;
  GetTraceBox(low->x, low->y, first->first, last->last, &own);
  bool inside = false;
  for (const SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if (e == first) inside = true;
    if (!inside && !IsAnyBreak(e) && !IsXTorST(e)) {
      _RECT box;
      GetTraceBox(low->x, low->y, e->first, e->last, &box);
      if (box.left >= own.left && box.right <= own.right && box.bottom < own.bottom) return true;
    }
    if (e == last) inside = false;
  }
  return false;
}

// Whether a stroke stands beside the word, or has the dot that ends the word below it.
bool IsExclamationOrQuestionSign(const low_type* low, const SPEC_TYPE* first, const SPEC_TYPE* last) {
  // The first test needs a break and then a bar or mark as the very last element. The second
  // compares x ranges with the ink written before: a stroke from 50 to 70 and earlier ink from 0
  // to 40 are disjoint, so the stroke stands beside the word.
  const SPEC_TYPE* brk = last->next;
  if (brk && IsAnyBreak(brk) && brk->next && IsXTorST(brk->next) && !brk->next->next) return true;
  int16_t a0, a1, b0, b1;
  xMinMax(first->first, last->last, low->x, low->y, &a0, &a1);
  xMinMax(0, first->first - 1, low->x, low->y, &b0, &b1);
  return b0 > a1 || b1 < a0;
}

// The end of a stroke that may be an umlaut's dots, and how many turns it has; null if it can't be.
SPEC_TYPE* EndOfUmlaut(SPEC_TYPE* s, int* count) {
  int high = 0;
  *count = 0;
  for (SPEC_TYPE* e = s; !NULL_or_ZZ_this(e); e = e->next) {
    if (!Is(e, S_ARC, Z_ARC, HM) && !IsAnyAngle(e)) {
      if (Zone(e) > 5 || !(Is(e, IU, ID, UU, UD) || IsAnyArcWithTail(e))) return nullptr;
      ++*count;
    }
    high += Zone(e) < 4;
    // Up to five turns pass, and elements in zones below 4 must number at least half of them,
    // rounded down: 5 turns need two. high also includes the arcs and angles that count leaves
    // out. A break or the end of the list before an END element gives null.
    if (e->mark == END) return *count > 5 || high < *count / 2 ? nullptr : e;
  }
  return nullptr;
}

void MakeUmlaut(const low_type* low, SPEC_TYPE* s) {
  const int16_t* y = low->y;
  int count;
  SPEC_TYPE* e = EndOfUmlaut(s, &count);
  if (!e || find_CROSS(low, s->first, e->last) || IsOverLetter(low, s, e) || IsExclamationOrQuestionSign(low, s, e)) {
    return;
  }
  // With no earlier pen lift, a single stroke precedes this one, so it has to be shown that the
  // second stands higher than the first.
  if (brk_left(y, s->first - 2, 0) <= 0) {
    const SPEC_TYPE* brk = s->prev;
    if (!IsAnyBreak(brk) || brk->prev == low->specl) return;
    if (SecondHigherFirst(low, brk, 1, brk->first, s->first, e->last)) return;
  }
  const int32_t language = low->rc->language;
  SPEC_TYPE *second = s->next, *after = e->next;
  const int middle = (TopOf(low, s->first, e->last) + BottomOf(low, s->first, e->last)) / 2;
  s->place = static_cast<uint8_t>(HeightInLine(middle, low));
  s->shape = ST;
  s->last = e->last;
  if (language != kFrench && language != kGerman) {
    s->extra = kUmlaut;
  } else if (count > 2) {
    s->extra = kUmlaut;
    // If no other mark stands beside the stroke, its second element becomes a copy of the first,
    // so that two marks remain. The links are kept aside because the copy overwrites them. The
    // copy carries BEG too, but its shape ST makes EndOfUmlaut refuse it when the loop in
    // find_umlaut reaches it.
    const bool has_other = IsXTorST(s->prev) || (after && IsAnyBreak(after) && after->next && IsXTorST(after->next));
    if (!has_other && second != after) {
      SPEC_TYPE *next = second->next, *prev = second->prev;
      *second = *s;
      second->next = next;
      second->prev = prev;
      Attach2ndTo1st(second, after);
      return;
    }
  }
  Attach2ndTo1st(s, after);
}

// Whether the stroke from s to z is a ring over what was written before b's stroke.
bool IsRing(const low_type* low, const SPEC_TYPE* b, const SPEC_TYPE* s, const SPEC_TYPE* z, const _RECT& ring) {
  const int16_t *x = low->x, *y = low->y;
  if (b == low->specl || b->first < 2) return false;
  const int p = brk_left(y, b->first - 2, 0);
  _RECT letter;
  GetTraceBox(x, y, std::max(p, 0) + 1, b->first - 2, &letter);
  // With a writing step of 30, the ring's centre must lie less than 20 beyond the letter's right
  // edge, and width plus height must stay under 90. The centre has to be above the letter's top,
  // not the whole ring, so the two may touch.
  const int middle = (ring.top + ring.bottom) / 2, step = low->writing_step;
  return middle < kUpperLine && ring.bottom <= 10160 && middle < letter.top &&
         (ring.left + ring.right) / 2 < letter.right + (2 * step + 1) / 3 &&
         ring.right - ring.left + ring.bottom - ring.top < 3 * step && !IsExclamationOrQuestionSign(low, s, z) &&
         !find_CROSS(low, s->first, z->last);
}

}  // namespace

void find_umlaut(low_type* low) {
  for (SPEC_TYPE* s = low->specl->next; s; s = s->next) {
    if (s->mark == BEG && s->first != 1) MakeUmlaut(low, s);
  }
}

void find_angstrem(low_type* low) {
  const int16_t *x = low->x, *y = low->y;
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if ((e->mark != BEG && e->prev->mark != DROP) || e->shape == ST) continue;
    SPEC_TYPE* s = e;
    while (s && (s->shape == XT || s->mark == HATCH_CROSS || s->mark == DROP)) s = s->next;
    if (!s) return;
    SPEC_TYPE* z = s;
    while (z->mark != END && z->next && z->next->mark != DROP) z = z->next;
    const SPEC_TYPE* b = e->prev;
    while (b != low->specl && (IsXTorST(b) || b->mark == DROP)) b = b->prev;
    // The ring is measured from pen lift to pen lift, not between the ends of its elements, and
    // the new mark takes over these bounds.
    const int lo = brk_left(y, s->first, 0), hi = brk_right(y, z->last, low->n_points - 1);
    _RECT ring;
    GetTraceBox(x, y, lo + 1, hi - 1, &ring);
    if (IsRing(low, b, s, z, ring)) {
      RefreshElem(s, BEG, ST, static_cast<uint8_t>(HeightInLine((ring.top + ring.bottom) / 2, low)));
      s->extra = kRing | kUmlaut;
      s->first = static_cast<int16_t>(lo + 1);
      s->last = static_cast<int16_t>(hi - 1);
      Attach2ndTo1st(s, z->next);
      if (e->prev->mark == DROP) e->prev->shape = ZZ2;
      if (IsMark(s->next, DROP)) s->next->shape = ZZ2;
      e = s;
    } else {
      e = z;
    }
  }
}

void find_numero(low_type* low) {
  const int16_t *x = low->x, *y = low->y;
  for (SPEC_TYPE* s = low->specl->next; s; s = s->next) {
    if (s->shape != ST || s->first == 1 || Zone(s) > 7) continue;
    _RECT own, before, after;
    GetTraceBox(x, y, s->first, s->last, &own);
    // The mark must stand in a clear gap with letters on both sides: ink that ends at 40 and
    // starts again at 65 admits a mark from 45 to 60.
    if (!GetTraceBoxWithoutXT_ST(low, 1, s->first - 2, &before) ||
        !GetTraceBoxWithoutXT_ST(low, s->last + 2, low->n_points - 2, &after) || own.left <= before.right ||
        own.right >= after.left) {
      continue;
    }
    SPEC_TYPE *p = s->prev, *n = s->next;
    const auto overlaps = [&](const SPEC_TYPE* bar) {
      if (!Is(bar, XT)) return false;
      _RECT box;
      GetTraceBox(x, y, bar->first, bar->last, &box);
      return xHardOverlapRect(&box, &own, false);
    };
    const bool has_bar = (Is(p, XT) && Zone(p) >= Zone(s)) || (Is(n, XT) && Zone(n) >= Zone(s));
    const bool bar_before = has_bar && overlaps(p), bar_after = has_bar && overlaps(n);
    // A single overlapping bar becomes part of the sign, and on either path it ends up behind the
    // mark. With no such bar, or one on both sides, the mark has to cross itself instead.
    if (bar_before != bar_after) {
      SPEC_TYPE* bar = bar_after ? n : p;
      bar->extra = s->extra = kPlaced;
      insert_drop(low, bar_after ? n : s);
      if (bar_before) Move2ndAfter1st(s, p);
    } else if (CurveHasSelfCrossing(x, y, s->first, s->last, nullptr, nullptr, kNumeroArea)) {
      s->extra = kPlaced;
      insert_drop(low, s);
    }
  }
}

}  // namespace lowlevel
