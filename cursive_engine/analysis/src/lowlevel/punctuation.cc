// Marks that belong to no letter: full stops, hyphens, quotation marks and parentheses.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/base.h"
#include "lowlevel/placement.h"
#include "lowlevel/shapes.h"

namespace lowlevel {
namespace {

struct Span {
  int16_t least;
  int16_t most;
};
// Of no points: {32767, 0}, beside everything on either side.
Span XSpan(const low_type* low, int a, int b) {
  Span s;
  xMinMax(a, b, low->x, low->y, &s.least, &s.most);
  return s;
}
// When nothing follows, least is 32767, so tests for later ink reaching back to the left fail
// without a case of their own.
Span XAfter(const low_type* low, int i) { return XSpan(low, i + 1, low->n_points - 1); }

// kOpen hands the question on: IsLeading leaves it to IsStop or IsDash, and those leave it to
// punctuation(), which then accepts the mark if its carrier is the list's head.
enum Answer { kNo, kYes, kOpen };

// A mark that begins the list at the word's left edge.
Answer IsLeading(low_type* low, SPEC_TYPE* m) {
  const int16_t* x = low->x;
  const SPEC_TYPE* n = m->next;
  if (m->shape == ST) {
    if (n->shape == ST) return kYes;
    // A bar right after the dot holds back the break, unless ink after that bar lies left of the
    // bar's last point.
    if (n->shape != XT || (n->next && x[n->last] > XAfter(low, n->last).least)) insert_drop(low, m);
    return kYes;
  }
  // A bar gets past this line in zone 6 alone; other heights are left to IsDash.
  if (n->mark == HATCH_CROSS || Zone(m) >= 7 || Zone(m) <= 5) return kOpen;
  // The point two thirds along the bar, number 30 for points 10 to 40, must not lie right of the
  // leftmost later ink. A bar that reaches further over its successor stays undecided.
  if (x[(m->first + 2 * m->last) / 3] > XAfter(low, m->last).least) return kOpen;
  insert_drop(low, m);
  return kYes;
}

// Whether it is the only dot of an i or j, a little beside its stem.
bool IsDotOfI(const low_type* low, const SPEC_TYPE* stem, const SPEC_TYPE* m) {
  constexpr int kAside = 30, kTallest = 20;
  const int top = TopOf(low, m->first, m->last), bottom = BottomOf(low, m->first, m->last);
  // Is() is false for null, so a missing stem ends the test before it is read. A stem that already
  // follows a dot is refused, so a second dot isn't taken for its dot as well.
  return Is(stem, IU, UUT1) && Zone(stem) >= 4 && !Is(stem->prev, ST) && bottom - top < kTallest &&
         bottom < TopOf(low, stem->first, stem->last) && std::abs(low->x[Middle(m)] - low->x[Middle(stem)]) < kAside;
}

Answer IsStop(low_type* low, const SPEC_TYPE* carrier, SPEC_TYPE* m) {
  const int16_t* x = low->x;
  const int h = Zone(m);
  if (h > 6) {
    insert_drop(low, m);
    return kYes;
  }
  const SPEC_TYPE *n = m->next, *p = m->prev;
  // Zones 5 and 6 stay undecided. So does a smaller zone, unless the mark is the last element or
  // one final dot follows it.
  if (h >= 5 || (n && (n->shape != ST || n->next))) return kOpen;
  if (m->first == 1 || p == low->specl) return kYes;
  if (IsRomanceOrGerman(low->rc->language) && !n && (p->shape != ST || Zone(p) > 5)) return kNo;
  if (IsDotOfI(low, carrier, m)) return kNo;
  // What is left counts as a stop if both its ends lie right of all earlier ink. Without earlier
  // ink, most is 0.
  const int before = XSpan(low, 0, m->first - 1).most;
  return x[m->first] > before && x[m->last] > before ? kYes : kNo;
}

// Whether a bar crosses other ink, and so isn't a hyphen.
bool CrossesInk(const low_type* low, const SPEC_TYPE* bar, bool* followed) {
  const int16_t* x = low->x;
  const int left = std::min(x[bar->first], x[bar->last]), right = std::max(x[bar->first], x[bar->last]);
  const bool romance = IsRomance(low->rc->language);
  *followed = false;
  // Here the bar counts as crossing before any ink is measured, which keeps it from being taken as
  // a hyphen.
  if (romance && low->rc->rec_flags & kKeepStrokes && low->rc->line_mode != kNumberMode && Zone(bar) < 3) return true;
  int overlap = 0;
  // A bar directly before this one is passed over, so that two bars written together don't count
  // as ink for each other.
  const SPEC_TYPE* start = Is(bar->prev, XT) ? bar->prev : bar;
  if (start->prev && start->prev != low->specl) {
    overlap = XSpan(low, 0, start->first - 1).most - left;
    // Outside the Romance languages the slightest overlap decides; for those the amount is kept
    // and weighed at the end.
    if (overlap > 0 && !romance) return true;
  }
  const SPEC_TYPE* n = bar->next;
  if (!n) return romance && overlap > 0;
  const SPEC_TYPE* from = bar;
  if (n->shape == XT) {
    if (IsMark(n->next, HATCH_CROSS)) return true;
    // With a second bar next, the ink to compare begins behind that one. If nothing follows it,
    // from is null and the overlap on the left decides alone.
    from = n->next ? n : nullptr;
  } else {
    *followed = true;
  }
  if (from) overlap = std::max(overlap, right - XAfter(low, from->last).least);
  if (overlap <= 0) return false;
  if (!romance || TopOf(low, bar->first, bar->last) < kUpperLine) return true;
  if (low->rc->language != kPortuguese && Zone(bar) > 9) return true;
  // A quarter of the bar's width may lie over other ink: a bar 40 wide may overlap by (40 + 2) / 4
  // = 10, and 11 makes it a crossing.
  return overlap > (right - left + 2) / 4;
}

Answer IsDash(low_type* low, SPEC_TYPE* m, const Span& word) {
  const int16_t* x = low->x;
  const SPEC_TYPE* n = m->next;
  if (!n && (x[m->first] == word.most || x[m->last] == word.most)) {
    // At the word's right edge a bar whose ends are at most 30 apart in x becomes a dot. The shape
    // changes in the list itself, so later steps see ST.
    if (m->place > 5 && std::abs(x[m->first] - x[m->last]) <= 30) {
      m->shape = ST;
      return kYes;
    }
    // A longer last bar passes if its centre lies more than 10 right of all earlier ink; a bar at
    // the start of the list passes by its zone alone.
    const Span own = XSpan(low, m->first, m->last);
    if (Zone(m) >= 6 && Zone(m) <= 9 &&
        (m->first == 1 || m->prev == low->specl ||
         XSpan(low, 0, m->first - 1).most < (own.least + own.most) / 2 - 10)) {
      return kYes;
    }
  }
  if (IsMark(n, HATCH_CROSS)) return kNo;
  bool followed;
  if (CrossesInk(low, m, &followed)) return kOpen;
  // The break goes in after the crossing test, because a bar that stays undecided must leave the
  // list as it was.
  if (followed) insert_drop(low, m);
  return kYes;
}

// A stroke of two pointed or tailed ends.
bool IsStick(const SPEC_TYPE* a, const SPEC_TYPE* b) {
  const auto tip = [](const SPEC_TYPE* e) { return Is_IU_or_ID(e) || IsAnyArcWithTail(e); };
  return IsMark(a, BEG) && IsMark(b, END) && tip(a) && tip(b);
}

void MakeQuote(SPEC_TYPE* a, SPEC_TYPE* b) {
  a->shape = b->shape = ST;
  a->extra |= kPlaced | kQuote;
  b->extra |= kPlaced | kQuote;
}

// Leaves the list as head, a, b, break, rest. If b ends up last, insert_drop adds nothing.
void PutLeadingQuotes(low_type* low, SPEC_TYPE* a, SPEC_TYPE* b) {
  MakeQuote(a, b);
  Move2ndAfter1st(low->specl, a);
  Move2ndAfter1st(a, b);
  insert_drop(low, b);
}

// Needs b to stand directly behind a, since it is taken from a->next. The list x a b y becomes x y
// a b, then x y a break b, and at last x y break a b.
void PutTrailingQuotes(low_type* low, SPEC_TYPE* a) {
  SPEC_TYPE* b = a->next;
  MakeQuote(a, b);
  if (b->next) {
    SPEC_TYPE* last = b->next;
    while (last->next) last = last->next;
    Move2ndAfter1st(last, a);
    Move2ndAfter1st(a, b);
  }
  insert_drop(low, a);
  SPEC_TYPE *brk = a->next, *before = a->prev;
  // No break was made because there was no free element; the quotes keep their place without one.
  if (brk == b) return;
  Move2ndAfter1st(before, brk);
  // The new break takes over from one that already stood there, so that two don't follow each
  // other.
  if (IsAnyBreak(before)) DelFromSPECLList(before);
}

// -1: the points a..b stand left of all others, 1: right, 0: neither.
int Side(const low_type* low, int a, int b) {
  // The comparisons are strict, so a shared x gives 0. If there are no other points, both spans
  // are empty and the answer is -1.
  const Span own = XSpan(low, a, b), before = XSpan(low, 1, a - 1), after = XAfter(low, b);
  if (own.most < before.least && own.most < after.least) return -1;
  return own.least > before.most && own.least > after.most ? 1 : 0;
}

}  // namespace

// Returns null, with the list unchanged, when no element is free.
SPEC_TYPE* AddBreak(low_type* low, SPEC_TYPE* after, int shape, int extra, int first, int last) {
  SPEC_TYPE* e = NewSPECLElem(low);
  if (!e) return nullptr;
  RefreshElem(e, DROP, static_cast<uint8_t>(shape), 7);
  e->extra = static_cast<uint8_t>(extra);
  e->first = static_cast<int16_t>(first);
  e->last = static_cast<int16_t>(last);
  e->point1 = e->point2 = kNone;
  Insert2ndAfter1st(after, e);
  return e;
}

void insert_drop(low_type* low, SPEC_TYPE* mark) {
  SPEC_TYPE* n = mark->next;
  if (!n) return;
  // A break that is already there is turned into ZZ4, so calling this twice for a mark doesn't
  // stack breaks.
  if (IsAnyBreak(n)) {
    n->shape = ZZ4;
    n->extra = 1;
    return;
  }
  // The new break spans two steps past the mark if they exist: from 40 to 42 with 50 points, but
  // from 40 to 40 with 42.
  AddBreak(low, mark, ZZ4, 1, mark->last, mark->last + 2 < low->n_points ? mark->last + 2 : mark->last);
}

// True means the mark is dealt with as punctuation. On the way the list may gain breaks and the
// mark may change its shape, even though the result is a plain yes or no.
bool punctuation(low_type* low, const SPEC_TYPE* carrier, SPEC_TYPE* m) {
  const rc_type* rc = low->rc;
  const bool dot = m->shape == ST;
  if ((dot && m->extra & kUmlaut && IsUmlautSupport(rc->language)) || rc->rec_flags & kFixedScale) return false;
  if (rc->line_mode == kNumberMode) {
    // Number mode needs at least three elements in the list and doesn't ask for kPunctuation.
    const SPEC_TYPE* e = low->specl;
    for (int i = 0; i < 3; ++i) {
      e = e->next;
      if (!e) return false;
    }
  } else {
    // An apostrophe is tried before the kPunctuation test, so it is restored even when punctuation
    // is switched off.
    if (rc->language != kGerman && !(rc->mark_classes & 0x02) && dot && m->point2 == 0 && RestoreApostroph(low, m)) {
      return true;
    }
    if (!(rc->rec_flags & kPunctuation)) return false;
  }
  const int16_t* x = low->x;
  const Span word = XSpan(low, 0, low->n_points - 1);
  Answer answer = kOpen;
  if ((x[m->first] == word.least || x[m->last] == word.least) && m->prev == low->specl && m->next) {
    answer = IsLeading(low, m);
  }
  if (answer == kOpen) answer = dot ? IsStop(low, carrier, m) : IsDash(low, m, word);
  return answer == kOpen ? carrier == low->specl : answer == kYes;
}

// Tries three ways the pair may have been written: two marks in a row, a mark followed by a stick,
// and a stick followed by a break and a mark. The pair must stand wholly left or right of all
// other ink; otherwise the list stays as it is.
bool FindQuotes(low_type* low, SPEC_TYPE* m) {
  if (Zone(m) > 6) return false;
  SPEC_TYPE* n = m->next;
  const auto put = [&](SPEC_TYPE* a, SPEC_TYPE* b, int side) {
    if (side < 0) PutLeadingQuotes(low, a, b);
    if (side > 0) PutTrailingQuotes(low, a);
  };
  const auto join = [](SPEC_TYPE* stick) {  // into one element
    stick->extra = 0;
    stick->last = stick->next->last;
    DelFromSPECLList(stick->next);
  };
  if (n && IsXTorST(n) && Zone(n) < 7 && !(n->extra & kPlaced) && !IsMark(n->next, HATCH_CROSS)) {
    if (const int side = Side(low, m->first, n->last)) {
      put(m, n, side);
      return true;
    }
  }
  if (n && IsStick(n, n->next) && Zone(n) < 7 && Zone(n->next) < 7) {
    if (const int side = Side(low, m->first, n->next->last)) {
      // The stick becomes one element first, because the moves in put() take a quote as a single
      // element.
      join(n);
      put(m, n, side);
      return true;
    }
  }
  SPEC_TYPE* brk = m->prev;
  if (!brk || !IsAnyBreak(brk) || !brk->prev || !brk->prev->prev) return false;
  SPEC_TYPE *second = brk->prev, *first = second->prev;
  if (!IsStick(first, second) || Zone(first) > 6 || Zone(second) > 6) return false;
  const int side = Side(low, first->first, m->last);
  if (!side) return false;
  join(first);
  DelFromSPECLList(brk);
  // PutTrailingQuotes takes the second quote from a->next, so the stick is moved behind the mark
  // before the call.
  if (side > 0) Move2ndAfter1st(m, first);
  put(m, first, side);
  return true;
}

// An opening parenthesis that was written last comes first.
void FindMisplacedParentheses(low_type* low) {
  SPEC_TYPE* head = low->specl;
  for (SPEC_TYPE* e = head->next; e; e = e->next) {
    SPEC_TYPE *f = e->next, *p = e->prev;
    if (e->mark != BEG || Zone(e) >= 7 || !Is(e, UUT2, IU) || p == head) continue;
    if (!IsAnyBreak(p) && !IsXTorST(p) && p->mark != HATCH_CROSS) continue;
    if (!IsMark(f, END) || !Is(f, UDT2, ID) || Zone(f) <= 7 || !NULL_or_ZZ_after(f)) continue;
    const Span own = XSpan(low, e->first, f->last), before = XSpan(low, 0, e->first - 1);
    // The stroke has to begin left of all earlier ink and end more than two writing steps before
    // that ink's right edge. A last letter that merely leans back fails this.
    if (own.most + 2 * low->writing_step >= before.most || own.least >= before.least) continue;
    while (p != head && !IsAnyBreak(p)) p = p->prev;
    // Without an earlier break there is nothing to set the parenthesis off with, so the list stays
    // as it is.
    if (p == head) return;
    p->shape = ZZ4;
    // The break in front of the stroke moves along behind it: head a b break e f becomes head e f
    // break a b.
    Move2ndAfter1st(head, e);
    Move2ndAfter1st(e, f);
    Move2ndAfter1st(f, p);
    return;
  }
}

}  // namespace lowlevel
