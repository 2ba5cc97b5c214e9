// Apostrophes. They are written like the dot of an i, and often after the word. In French, Italian and Portuguese they
// follow a short word and stand in a gap; elsewhere they stand anywhere, and the question is whether an i waits for a
// dot.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/base.h"
#include "lowlevel/placement.h"
#include "lowlevel/shapes.h"

namespace lowlevel {
namespace {

// Decides whether an ST mark is an apostrophe and, if so, moves it between two breaks at its place
// in the word. RestoreApostroph turns away marks that are too low, then runs FindPlace, FindTops
// and one of the two language tests on a single Apostrophe object. The order matters: FindTops
// starts from the place that FindPlace leaves, and the tests read the tops on both sides. The
// tests work on the list as it stands, and it is rearranged in Insert, once they have passed.
constexpr int kUpperThird = 10161;
constexpr uint8_t kBesideApostrophe = 2;  // `extra` of the breaks around one

// An ending in zone 7 or lower is no top, even if its shape is that of an upper element.
bool IsUp(const SPEC_TYPE* e) {
  return Zone(e) < 7 ? IsUpperElem(e) || Is(e, GS3, GS4) : IsUpperElem(e) && e->mark != END;
}
bool IsWideBreak(const SPEC_TYPE* e) { return Is(e, ZZ2, ZZ4); }

SPEC_TYPE* NextUp(SPEC_TYPE* e) {
  do e = e->next;
  while (e && !IsUp(e));
  return e;
}
SPEC_TYPE* PreviousUp(SPEC_TYPE* e) {
  do e = e->prev;
  while (e && !IsUp(e));
  return e;
}

// Holds the state of one decision about one mark. place, inside, a and b are filled in step by
// step, so an object serves for a single mark and a single pass through its methods.
struct Apostrophe {
  low_type* low;
  SPEC_TYPE* m;
  const int16_t* x;
  const int16_t* y;
  bool romance;
  _RECT box;
  // x of the mark's middle point, from which the distances to the tops are measured.
  int xm;
  // The place: the element that the mark comes after, whether it lies within joined letters, and the tops beside it.
  SPEC_TYPE* place = nullptr;
  bool inside = true;
  SPEC_TYPE* a = nullptr;  // after
  SPEC_TYPE* b = nullptr;  // before

  Apostrophe(low_type* low_, SPEC_TYPE* mark)
      : low(low_), m(mark), x(low->x), y(low->y), romance(IsRomance(low->rc->language)), xm(x[Middle(mark)]) {
    GetTraceBox(x, y, m->first, m->last, &box);
  }

  int XOf(const SPEC_TYPE* e) const { return x[Middle(e)]; }

  // Finds the top nearest to the mark in x, then walks back and forth from it until the place lies
  // between a top on the left and one on the right, or at a break. False means that there is no
  // usable place.
  bool FindPlace() {
    SPEC_TYPE* head = low->specl;
    SPEC_TYPE* nearest = nullptr;
    int best = INT32_MAX;
    for (SPEC_TYPE* e = head->next; e; e = e->next) {
      if (e == m || !IsUp(e)) continue;
      const int i = e->next ? Middle(e) : e->first;
      if (IsLift(low, i)) return false;
      const int distance = std::abs(x[i] - xm);
      if (distance >= best) continue;
      best = distance;
      // A top to the right of the mark must come after it, so the search starts one element
      // earlier. With the mark at 100 and tops at 80 and 110, the second is nearer and its
      // predecessor is taken. At equal distances the earlier top stays.
      nearest = x[i] > xm ? e->prev : e;
    }
    if (!nearest) return false;
    const auto stops = [this](const SPEC_TYPE* e) { return romance ? IsWideBreak(e) : IsAnyBreak(e); };
    // Stops at the list head, at a break or at a top left of the mark; just the last of these
    // leaves the mark inside joined letters.
    SPEC_TYPE* p = nearest;
    while (p != head && !stops(p) && !(IsUp(p) && XOf(p) < xm)) p = p->prev;
    inside = p != head && !stops(p);
    while (p->next && !(IsUp(p->next) && p->next != m && xm < XOf(p->next))) {
      const bool stop = stops(p->next);
      // For a Romance language the place becomes the wide break itself, while otherwise it stays
      // on the last element before the break.
      if (!stop || romance) p = p->next;
      if (!stop) continue;
      inside = false;
      break;
    }
    // The Romance rule needs a gap, so a place within a joined word is refused here, though not
    // the head of the list.
    if (romance && p != head && !IsWideBreak(p)) return false;
    // Most bars stand before their letter.
    while (Is(p, XT) && !(p->extra & kRightOfLetter)) p = p->prev;
    place = p;
    return true;
  }

  void FindTops() {
    a = NextUp(place);
    b = place != low->specl && IsUp(place) ? place : PreviousUp(place);
    // The order of writing can differ from the order in x, so b may lie right of a. With the mark
    // at 100, b at 110 and a at 95, a is nearer and lies left of the mark, so a moves on to the
    // next top. Ten steps bound the search, and either pointer may become null.
    for (int i = 0; i < 10 && a && b && XOf(b) > XOf(a); ++i) {
      const SPEC_TYPE* nearer = std::abs(XOf(b) - xm) <= std::abs(XOf(a) - xm) ? b : a;
      if (XOf(nearer) < xm) {
        a = NextUp(a);
      } else {
        b = PreviousUp(b);
      }
    }
  }

  static void MakeBreak(SPEC_TYPE* e) {
    RefreshElem(e, DROP, ZZ4, static_cast<uint8_t>((e->place & kTurnBits) | 7));
    e->extra = kBesideApostrophe;
  }

  // Leaves a break, the mark and another break in the list, except that a mark at the very end
  // gets no second one. The result is false if AddBreak can't supply a break.
  bool Insert() {
    if (!IsAnyBreak(place)) {
      place = AddBreak(low, place, ZZ4, kBesideApostrophe, place->last, place->last);
      if (!place) return false;
    }
    MakeBreak(place);
    // The old neighbours must be read before the move. If their breaks met at the mark, they are
    // closed up over its points: with breaks 10 to 20 and 30 to 40 around a mark 20 to 30, both
    // now meet at 30. The second line relies on the value just set by the first.
    SPEC_TYPE *before = m->prev, *after = m->next;
    if (before && after) {
      if (IsAnyBreak(before) && before->last == m->first) before->last = after->first;
      if (IsAnyBreak(after) && after->first == m->last) after->first = before->last;
    }
    Move2ndAfter1st(place, m);
    if (place->first < m->first) place->last = m->first;
    if (!m->next) return true;
    if (!IsAnyBreak(m->next)) return AddBreak(low, m, ZZ4, kBesideApostrophe, m->last, m->last) != nullptr;
    MakeBreak(m->next);
    m->next->first = m->next->last = m->last;
    return true;
  }

  bool IsOwn(int i) const { return m->first <= i && i <= m->last; }
  // Tests the points from b to a, without pen lifts and the mark's own points. Both tops must be
  // set; English checks this before its first call.
  template <class Test>
  bool AnyPointBetween(Test test) const {
    for (int i = b->first; i < a->last; ++i) {
      if (y[i] != kPenLift && !IsOwn(i) && test(i)) return true;
    }
    return false;
  }

  bool English();
  bool French();

  bool MayStandOver() const;
  bool IsOnlyDot(bool tall_a, bool tall_b) const;
  bool HasShortWordBefore() const;
  bool LeavesGap(int size) const;
  bool AdjustFirstLetter(bool change) const;
  SPEC_TYPE* Back(int n, bool upper) const;
};

// A stem of its own, as an i has it.
bool IsNearI(SPEC_TYPE* e) {
  // Looks for a whole stroke of two turns, angles aside: an upper start followed directly by a
  // lower end.
  const bool begins = (e->shape == IU && (e->mark == BEG || e->mark == MIN || e->mark == STICK)) ||
                      (e->shape == UUT1 && Is(e->prev, ZZ3));
  const SPEC_TYPE* n = SkipAnglesAfter(e);
  return begins && Is(n, UDT2, ID) && n->mark == END;
}

// Whether an i beside the mark has no other dot.
bool Apostrophe::IsOnlyDot(bool tall_a, bool tall_b) const {
  const bool i_before = !tall_b && IsNearI(b), i_after = IsNearI(a);
  if (!i_before && (tall_a || !i_after)) return false;
  if (i_before && Is(b->prev, XT)) return false;
  if (!(i_before && tall_a) && i_after && Is(a->prev, XT)) return false;
  // The mark's position is mirrored at the stem. With a stem at 100 and the mark at 110, another
  // ST between 90 and 110 counts as the dot of that i, and the mark is free to be an apostrophe.
  const int other = 2 * x[(i_before ? b : a)->first] - xm;
  for (const SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if (e == m || e->shape != ST) continue;
    if (i_before ? other < XOf(e) && XOf(e) < xm : xm < XOf(e) && XOf(e) < other) return false;
  }
  return true;
}

// Over joined letters stand dots that went astray, and accents where there are any. Apostrophes stand before the last
// few letters.
bool Apostrophe::MayStandOver() const {
  constexpr int kMostTops = 3;
  int tops = 0;
  for (SPEC_TYPE* e = a; e; e = NextUp(e)) tops += e != m;
  return low->rc->language == kEnglish && tops <= kMostTops;
}

bool Apostrophe::English() {
  if (!a || !b) return false;
  // The strip beside the mark is its half width plus 5 on both sides of the centre: a box from 100
  // to 106 gives 95 to 111. Letter points in it count at whatever height they are.
  const int c = (box.left + box.right) / 2, reach = (box.right - box.left) / 2 + 5;
  const auto near = [&](int i) { return c - reach <= x[i] && x[i] <= c + reach; };
  const bool right_free = !AnyPointBetween([&](int i) { return near(i) && x[i] > c; });
  const bool left_free = !AnyPointBetween([&](int i) { return near(i) && x[i] <= c; });
  const bool free = left_free && right_free;

  const int foot = std::max(y[m->first], y[m->last]);
  // A neighbour is tall if its top is higher than the lower end of the mark. Two tall neighbours,
  // as around a mark between two stems, lift the limits on where it may stand.
  const bool tall_a = TopOf(low, a->first, a->last) < foot;
  const auto bar = [](const SPEC_TYPE* e) { return Is(e, XT); };
  const SPEC_TYPE *b1 = b->prev, *b2 = b1 ? b1->prev : nullptr;
  const auto high = [](const SPEC_TYPE* e) { return Zone(e) < 6 || Zone(e) > 8; };
  const bool after_bars = bar(b1) && bar(b2) && !bar(b2->prev) && high(b1) && high(b2);
  const bool tall_b = TopOf(low, b->first, b->last) < foot || after_bars;
  const bool both = tall_a && tall_b;
  const bool over = inside && !both;
  if (over && !MayStandOver()) return false;
  if (!over && !tall_a && !tall_b && !left_free && !right_free) return false;

  const int dx = std::abs(x[m->first] - x[m->last]), dy = std::abs(y[m->first] - y[m->last]);
  const int size = dx * dx + dy * dy;
  const auto square = [](int v) { return v * v; };
  // Roughly, the mark must rise by a third of its width: 10 for a width of 30.
  const bool steep = (10 * dx + 15) / 30 <= dy;
  if (both || free) {
    // The higher the mark stands, the longer it must be. With its foot at 10126 the limit is 96 /
    // 16 = 6, compared as squares, so a squared length of 36 is enough.
    if (size < square((10222 - foot) / 16)) return false;
  } else {
    const int t = kBaseLine - foot;
    if (size < square(after_bars ? (t + 5) / 10 : (t + 3) / 6)) return false;
  }
  if (both) {
    if (!steep) return false;
  } else if (size <= square((10216 - foot) / 4) && !free) {
    // A short mark in a crowded place must be steeper, about two thirds of its width: 10 for a
    // width of 15.
    if ((10 * dx + 7) / 15 > dy) return false;
  } else if (!steep) {
    return false;
  }

  // The slant is read from the initial points, which buffers[2] maps to, so that map must still be
  // intact here. A backslash has x and y changing in the same direction; another slant between two
  // tall letters skips the next two tests.
  const int16_t *xo = low->x_init, *yo = low->y_init, *map = low->buffers[2].ptr;
  const int from = map[m->first], to = map[m->last];
  const bool backslash = (xo[to] < xo[from] && yo[to] < yo[from]) || (xo[to] > xo[from] && yo[to] > yo[from]);
  if (!(both && !backslash)) {
    if (!left_free && (11 * dx + 5) / 10 > dy) return false;
    if (!both && IsOnlyDot(tall_a, tall_b)) return false;
  }
  // It mustn't touch a letter.
  if (AnyPointBetween([&](int i) { return box.left - 2 <= x[i] && x[i] <= box.right + 2 && y[i] < box.bottom; })) {
    return false;
  }
  return Insert();
}

// The n-th upper or lower turn before the place.
SPEC_TYPE* Apostrophe::Back(int n, bool upper) const {
  SPEC_TYPE* e = place;
  while (n > 0 && e && e != low->specl) {
    e = e->prev;
    if (!e || e == low->specl) return nullptr;
    if (IsAnyBreak(e) || IsXTorST(e) || IsAnyAngle(e)) continue;
    // A lower ending counts from zone 6 down. Reaching the head before the n-th turn gives null,
    // which the callers must expect.
    n -= upper ? IsUp(e) : IsLowerElem(e) && (e->mark != END || Zone(e) >= 6);
  }
  return n == 0 ? e : nullptr;
}

// At most two tops may stand before the place, or three when they make an m, an n or a letter with a descender.
bool Apostrophe::HasShortWordBefore() const {
  const SPEC_TYPE *u1 = Back(1, true), *u2 = Back(2, true), *u3 = Back(3, true);
  const SPEC_TYPE *l1 = Back(1, false), *l2 = Back(2, false);
  const auto in = [](const SPEC_TYPE* e, int from, int to) { return e && Zone(e) >= from && Zone(e) <= to; };
  const bool lows = in(l1, 8, 10) && in(l2, 8, 10);
  if (lows && in(u1, 4, 6) && in(u2, 4, 6) && Zone(u2) <= Zone(u1) && Zone(l2) >= Zone(l1) &&
      (l2->shape == UD2 || (l2->shape == UD && u2->shape == UUT2 && u1->shape != UU))) {
    return false;
  }
  // Three tops also pass if the first two are close together: at 10, 15 and 40, four times 5 is no
  // more than 25.
  const bool hump = Is(u2, UU, IU) && IsMark(u3, BEG) && IsMark(u1, END) && lows && in(u1, 1, 6) && in(u2, 1, 6) &&
                    in(u3, 1, 6) && 4 * (XOf(u2) - XOf(u3)) <= XOf(u1) - XOf(u2);

  int ups = 0, high = 0, lowers = 0, deep = 0, counted = 0, matched = 0, low_zone = 0, up_zone = 0;
  for (const SPEC_TYPE* e = place->prev; e && e != low->specl; e = e->prev) {
    const bool up = IsUp(e), lower = IsLowerElem(e) && (e->mark != END || Zone(e) > 5);
    if (!up && !lower) continue;
    const int zone = Zone(e);
    ups += up;
    high += up && zone < 4;
    lowers += !up;
    deep += !up && zone >= 11;
    bool fits = false;  // the turns of an m, from its end on
    // The turns come in reverse, a low one first. The first two set the zones that the later ones
    // must repeat, so matched reaches 6 just when three equal lows and three equal tops alternate.
    switch (++counted) {
      case 1:
        fits = !up && zone >= 8 && zone <= 10;
        low_zone = zone;
        break;
      case 2:
        fits = Is(e, UU, IU) && zone >= 4 && zone <= 6;
        up_zone = zone;
        break;
      case 3:
      case 5:
        fits = Is(e, ID, UD) && zone == low_zone;
        break;
      case 4:
        fits = Is(e, UU, IU) && zone == up_zone;
        break;
      case 6:
        fits = up && zone == up_zone;
        break;
    }
    matched += fits;
    if (ups > 4 || (ups == 4 && deep != 1)) return false;
    // This is tested again at each turn while the count of tops is three, so a further low turn
    // can still refuse the word. A fourth top needs exactly one low turn in zone 11 or deeper.
    if (ups == 3 && !(lowers == 3 && matched == 6) && !(deep == 1 && high == 0) && !(lowers == 2 && hump)) return false;
  }
  return true;
}

// Whether the word before ends with a loop and a falling end; or, to change, makes its one high letter a tall one.
bool Apostrophe::AdjustFirstLetter(bool change) const {
  const SPEC_TYPE* head = low->specl;
  SPEC_TYPE* q = place->prev;
  if (Is(q, ST)) q = q->prev;
  if (!q || q == head) return false;
  // The change is made if exactly one top above zone 7 precedes q; a second one leaves the word as
  // it is.
  if (change) {
    const auto previous = [&](SPEC_TYPE* e) {
      do e = PreviousUp(e);
      while (e && Zone(e) >= 7);
      return e;
    };
    SPEC_TYPE* v = previous(q);
    if (!v || previous(v)) return false;
    SetZone(v, 3);
    return true;
  }
  const SPEC_TYPE* r = q->prev;
  if (r && IsAnyAngle(r) && Zone(r) > 6) r = r->prev;
  if (!(q->shape == UDT2 || (q->shape == ID && q->mark == END)) || !Is(r, GS1, GU) || Zone(r) < 4 || Zone(r) > 6) {
    return false;
  }
  return !r->prev || r->prev == head || XOf(r) >= XOf(r->prev);
}

bool Apostrophe::LeavesGap(int size) const {
  const auto aside = [this](const SPEC_TYPE* e) { return e == place || e->shape == ST || IsAnyBreak(e); };
  int gap = 80;
  _RECT before, after;
  if (b) {
    const SPEC_TYPE* n = b->next && Zone(b->next) <= 7 ? b->next : b;
    if (aside(n)) n = n->prev;
    // The box starts at point 0, so everything written up to there must end left of the mark, not
    // just the nearest letter.
    GetTraceBox(x, y, 0, n->last, &before);
    if (before.right >= box.left) return false;
  }
  if (a) {
    const SPEC_TYPE* p = a->prev;
    if (aside(p)) p = p->next;
    const SPEC_TYPE* last = a->next && a->next->shape != ST ? a->next : a;
    GetTraceBox(x, y, p->first, last->last, &after);
    if (after.left <= box.right) return false;
  }
  if (a && b) gap = after.left - before.right;
  if (!b) return size > 150;
  if (!a) return true;
  const bool keep = low->rc->rec_flags & kKeepStrokes;
  // The sizes are squared diagonals of the mark's box. The ink before may rise above the mark by
  // no more than the mark's own height: with a mark from 10100 to 10130, its top may be at 10070
  // but no higher.
  return gap > 14 && size > (keep ? 299 : 449) && TopOf(low, 0, b->last) >= box.top - (box.bottom - box.top);
}

bool Apostrophe::French() {
  const int width = box.right - box.left, height = box.bottom - box.top, size = width * width + height * height;
  if (2 * height < width || (!a && !b) || !HasShortWordBefore()) return false;
  // At the end of a word a tiny mark is refused: 3 by 2 gives 13, which is not enough.
  if (!a && size <= 15) return false;
  if (a && AdjustFirstLetter(false)) return false;
  if (!LeavesGap(size)) return false;
  // This raises a letter's zone in the list, so it waits until the other tests have passed.
  if (b && !a) AdjustFirstLetter(true);
  return Insert();
}

}  // namespace

bool RestoreApostroph(low_type* low, SPEC_TYPE* mark) {
  // y grows downwards, so a mark whose middle is below the upper third is turned away before the
  // object is built.
  if (mark->shape != ST || low->y[Middle(mark)] > kUpperThird) return false;
  Apostrophe apostrophe(low, mark);
  if (!apostrophe.FindPlace()) return false;
  apostrophe.FindTops();
  return apostrophe.romance ? apostrophe.French() : apostrophe.English();
}

}  // namespace lowlevel
