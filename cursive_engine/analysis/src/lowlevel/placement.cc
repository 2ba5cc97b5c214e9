// Which letter a bar or a dot belongs to. A bar that crosses a stem belongs to it; otherwise the nearest top below the
// mark gets it, measured along the word's slant.
#include "lowlevel/placement.h"

#include <algorithm>
#include <cstdlib>

#include "lowlevel/base.h"
#include "lowlevel/shapes.h"

namespace lowlevel {
namespace {

// Serves both as a score that a real candidate must not exceed and as the x of the head.
constexpr int kFar = INT16_MAX;

// A crossing stands in the list as two neighbouring elements, one for each pass of the pen.
bool IsPair(const SPEC_TYPE* e) { return IsMark(e, HATCH_CROSS) && IsMark(e->next, HATCH_CROSS); }

void MoveBefore(SPEC_TYPE* at, SPEC_TYPE* e) {
  if (at != e && at->prev != e) Move2ndAfter1st(at->prev, e);
}

// The last upper element that begins at or before a point.
SPEC_TYPE* FindClosestUpperElement(SPEC_TYPE* head, int point) {
  SPEC_TYPE *e = head, *n = head->next;
  // Marks and crossings are stepped over whatever their points, as they may stand out of the order
  // of writing. For point 50 and elements at 10, 30, 48 and 60 the walk stops at 60, and the way
  // back ends at 48 if that is an upper element, or at the head if none fits.
  for (; n && (IsXTorST(n) || n->mark == HATCH_CROSS || n->first <= point); n = n->next) e = n;
  if (n) e = n;
  while (e != head && !(IsUpperElem(e) && e->first <= point)) e = e->prev;
  return e;
}

// Finds a place in the list for each bar and dot. PlaceAll tries crossings first, then quotes,
// then distance; these routes choose a letter and, apart from Double and cedillas, hand it to Put,
// which moves the mark. The methods are const but change the list through the pointers, which the
// struct doesn't own.
struct Placer {
  low_type* low;
  const int16_t* x;
  const int16_t* y;
  int32_t language;
  int classes;  // of marks that the language has
  SPEC_TYPE* head;

  bool Romance() const { return IsRomance(language); }

  // --- Where a mark goes once its letter is known

  // Bars that stand right of their letter's stem come behind it.
  SPEC_TYPE* BesideLetter(SPEC_TYPE* t, SPEC_TYPE* bar) const {
    // The answer is the element that the bar is to follow. The letter's stroke is taken at the
    // bar's height, or at its rightmost point if nothing follows. With the stroke at x 100, a bar
    // from 80 to 110 (middle 95) goes before the letter, one from 95 to 125 (middle 110) behind
    // it.
    SPEC_TYPE* n = GetNextNonWeakElem(t);
    int16_t left, right;
    xMinMax(bar->first, bar->last, x, y, &left, &right);
    const bool last = NULL_or_ZZ_this(n);
    const int k = last ? ixMax(t->first, t->last, x, y) : iClosestToY(y, Middle(t), Middle(n), y[Middle(bar)]);
    if (k < 1 || x[k] >= (left + right) / 2) return t->prev;
    bar->extra |= kRightOfLetter;
    if (last) return t;
    const auto next = [](SPEC_TYPE* e) {
      do e = e->next;
      while (Is(e, XT));
      return e;
    };
    // If just one more element is left before the break, the bar goes behind that one too.
    SPEC_TYPE* after = next(n);
    return !NULL_or_ZZ_this(after) && NULL_or_ZZ_this(next(after)) ? after : n;
  }

  // A dot right of a letter may be a full stop behind the stroke. Answers the break that it comes behind.
  SPEC_TYPE* FullStopPlace(SPEC_TYPE* t, const SPEC_TYPE* dot) const {
    if ((IsUmlautSupport(language) && dot->extra & kUmlaut) || (IsCedillaSupport(language) && dot->extra & kCedilla) ||
        NULL_or_ZZ_after(t)) {
      return nullptr;
    }
    int16_t left, right, ignored;
    xMinMax(dot->first, dot->last, x, y, &left, &ignored);
    xMinMax(t->first, t->last, x, y, &ignored, &right);
    SPEC_TYPE* n = GetNextNonWeakElem(t);
    SPEC_TYPE* z = n ? n->next : nullptr;
    // The dot must lie wholly right of the letter, and beyond the next element at most one more
    // may come before the break.
    if (left <= right || !z) return nullptr;
    if (!IsAnyBreak(z)) {
      xMinMax(z->first, z->last, x, y, &ignored, &right);
      if (Zone(z) < 7 && left <= right) return nullptr;
      z = z->next;
      if (!z || !IsAnyBreak(z)) return nullptr;
    }
    // The break is changed here already, so a non-null answer has to be followed by moving the
    // dot.
    z->shape = ZZ4;
    z->extra |= 0x02;
    return z;
  }

  void Put(SPEC_TYPE* t, SPEC_TYPE* mark, bool found) const {
    if (!t) return;
    const bool bar = mark->shape == XT;
    // Punctuation is tried even when no letter was found; only cut bars are kept from it. After
    // that, a mark without a letter stays where it is.
    if (!(bar && mark->extra & kCutBar) && punctuation(low, t, mark)) return;
    if (t == head || !found) return;
    SPEC_TYPE* to = t->prev;
    bool full_stop = false;
    if (bar && !Romance()) {
      to = BesideLetter(t, mark);
    } else if (!bar && Romance()) {
      if (SPEC_TYPE* brk = FullStopPlace(t, mark)) {
        to = brk;
        full_stop = mark->mark != DOT;
      }
    }
    // The mark may already stand right before its letter, and an element can't be linked behind
    // itself.
    if (to != mark) Move2ndAfter1st(to, mark);
    if (full_stop) insert_drop(low, mark);
  }

  // --- Bars that cross something

  void PlaceCutBar(SPEC_TYPE* bar) const {
    bar->extra |= kAtCrossing;
    const SPEC_TYPE* stems = CrossedStems(low, bar);
    const int p = stems ? stems->point1 : kNone, g = p < 0 ? kNone : GetGroupNumber(low, p);
    SPEC_TYPE* t = head;
    if (g != kNone) {
      // Searches backwards from the bar for an upper element that begins in a range of points. For
      // a stroke from 40 to 90 crossed at 60, the range 40 to 60 is tried first and then 60 to 90.
      const auto last_upper = [&](int from, int to) {
        SPEC_TYPE* e = bar->prev;
        while (e != head && !(IsUpperElem(e) && from <= e->first && e->first <= to)) e = e->prev;
        return e;
      };
      const POINTS_GROUP& stroke = low->groups[g];
      t = last_upper(stroke.first, std::min<int>(p, stroke.last));
      if (t == head) t = last_upper(std::max<int>(p, stroke.first), stroke.last);
    }
    Put(t, bar, true);
  }

  // A bar across two letters, as over tt, is one for each.
  bool Double(SPEC_TYPE* bar) const {
    const SPEC_TYPE* stems = CrossedStems(low, bar);
    // Both stems and a free slot two places on are needed. Up to the check of both letters nothing
    // is changed, so on false the bar can still be placed in another way.
    if (!stems || stems->point1 < 0 || stems->point2 < 0 || bar + 2 >= low->specl + low->specl_len) return false;
    const int middle = x[Middle(bar)];
    int a = stems->point1, b = stems->point2;
    // The bar itself goes to the stem nearer to its middle, the copy to the other.
    if (std::abs(x[b] - middle) < std::abs(x[a] - middle)) std::swap(a, b);
    SPEC_TYPE *ca = FindClosestUpperElement(head, a), *cb = FindClosestUpperElement(head, b);
    if (ca == head || cb == head) return false;
    bar->extra |= kAtCrossing;
    SPEC_TYPE* copy = bar + 2;  // once the end of the bar's stroke
    *copy = *bar;
    // The copy also inherits kPlaced, which PlaceAll has set on the bar, so it isn't placed a
    // second time.
    copy->extra |= kSecondCopy;
    Insert2ndAfter1st(bar, copy);
    MoveBefore(ca, bar);
    MoveBefore(cb, copy);
    return true;
  }

  // The letter of one crossing: c is the pass in it.
  SPEC_TYPE* Carrier(const SPEC_TYPE* c, bool* found) const {
    // Widens the pass to its whole stroke, from pen lift to pen lift, so that letters of other
    // strokes don't count.
    int lo = c->first, hi = c->last;
    while (!IsLift(low, lo)) --lo;
    while (!IsLift(low, hi)) ++hi;
    SPEC_TYPE *before = head, *after = head;
    for (SPEC_TYPE* e = head->next; e; e = e->next) {
      if (IsXTorST(e) || IsAnyBreak(e) || e->mark == HATCH_CROSS || e->mark == ANGLE || e->mark == STROKE) continue;
      // Keeps the latest element that begins up to the crossing and the earliest one behind it,
      // compared by points and not by list order.
      if (lo < e->first && e->first <= c->first && (before == head || e->first >= before->first)) before = e;
      if (c->first < e->first && e->first < hi && (after == head || e->first <= after->first)) after = e;
    }
    if (before != head || after != head) *found = true;
    // An upper element before the crossing wins, then mostly an upper one after it. Between two
    // lower ones the letter is sought behind the second, and of two GS3 or GS4 the higher one is
    // taken.
    if (IsUpperElem(before)) return before;
    if (before == head || IsLowerElem(before)) {
      if (IsUpperElem(after)) return after;
      if (after == head) return before->prev;
      if (IsLowerElem(after) && after->next) return after->next;
      return Is(after, GS3, GS4) ? after : head;
    }
    if (!Is(before, GS3, GS4)) return head;
    if (IsUpperElem(after)) return after;
    if (after == head || IsLowerElem(after)) return before;
    if (!Is(after, GS3, GS4)) return head;
    return Zone(before) < Zone(after) ? before : after;
  }

  void PlaceCrossingBar(SPEC_TYPE* bar) const {
    bar->extra |= kAtCrossing;
    const int middle = x[Middle(bar)];
    SPEC_TYPE* best = head;
    int nearest = kFar, k = 0;
    bool found = false;
    for (SPEC_TYPE* e = bar->next; IsPair(e); e = e->next->next) {
      // One of the two passes is the bar's own; c is the other, in the letter.
      const SPEC_TYPE* c = e->first >= bar->first && e->first <= bar->last ? e->next : e;
      ++k;
      if (k == 1) bar->point1 = static_cast<int16_t>(Middle(c));
      if (k == 2) bar->point2 = static_cast<int16_t>(Middle(c));
      // With more than two crossings the points no longer name the stems, so both are cleared.
      if (k > 2) bar->point1 = bar->point2 = 0;
      SPEC_TYPE* t = Carrier(c, &found);
      if (!t) break;
      const int distance = std::abs(x[Middle(c)] - middle);
      // The crossing nearest to the bar's middle decides, and the later one on a tie. At distances
      // 30, 12 and 20 the second wins.
      if (k > 1 && distance > nearest) continue;
      best = t;
      nearest = distance;
    }
    Put(best, bar, k > 0 && found);
  }

  // --- Marks that cross nothing

  // Two dots over one letter are drawn towards their common middle.
  int PairShift(SPEC_TYPE* dot) const {
    const bool pairs = language == kGerman || language == kSwedish || language == kNorwegian || language == kDanish ||
                       language == kFinnish;
    SPEC_TYPE* other = dot->next;
    if (pairs && classes & 0x0A && Is(other, ST) && !(other->extra & kPlaced)) {
      // With a step of 20, dots 10 apart each move 5 and meet. At 12 each moves 10, at 24 only 2,
      // and from 30 on neither moves.
      const int w = low->writing_step, h = w / 2;
      const int d = x[Middle(dot)] - x[Middle(other)], distance = std::abs(d), sign = d < 0 ? -1 : 1;
      int shift = 0;
      if (distance <= h) {
        shift = -(d >> 1);
      } else if (distance < h + w) {
        shift = distance > w - (w + 2) / 4 ? sign * ((distance + 1) / 3 - h) : -sign * h;
      }
      dot->point2 = static_cast<int16_t>(dot->point2 + shift);
      // The other dot's share waits in its point2 until its own turn, when it is added to any
      // shift of that turn.
      other->point2 = static_cast<int16_t>(-shift);
    }
    return dot->point2;
  }

  bool MayCarryDot(const SPEC_TYPE* c) const {
    if (Is(c, UU, IU, GU, UUT1, UUT2, DUR, UR2, GS1, UU2)) return true;
    if (language != kEnglish && classes & 0x0E && Is(c, UL1, UL2)) return true;
    if (Romance() && classes & 0x06 && low->rc->line_mode != kNumberMode && c->shape == HM) return true;
    const bool beside = language == kFrench || language == kSpanish || language == kItalian || language == kDutch ||
                        language == kPortuguese || language == 11;
    return beside && classes & 0x04 && c->shape == GS4;
  }

  static bool MayCarryBar(const SPEC_TYPE* c, const SPEC_TYPE* bar) {
    return Is(c, UU, IU, GU, UUT1, UUT2, GS1, GS3, UU2) || (Is(c, DUR, GS4) && Zone(c) < Zone(bar));
  }

  // Letters were written before their marks.
  bool IsInTime(const SPEC_TYPE* c, const SPEC_TYPE* mark) const {
    // A letter finished before the mark began fits. In English, or when classes is 1, the two may
    // also overlap, and a mark written entirely before the letter fits if that is the first upper
    // element or GS3 behind it in the list.
    if (classes & 0x0E && c->last < mark->first) return true;
    if (language != kEnglish && classes != 1) return false;
    if (mark->last >= c->first) return true;
    const SPEC_TYPE* e = mark->next;
    while (e && !IsUpperElem(e) && e->shape != GS3) e = e->next;
    return e == c;
  }

  // Where the stroke through c passes at the height of point m; -1 if it doesn't.
  int SideAt(const SPEC_TYPE* c, int m) const {
    // The downstroke runs between c and a low turn next to it; the following neighbour is
    // preferred to the one before.
    const auto low_turn = [this](const SPEC_TYPE* e) { return e && e != head && IsLowerElem(e) && Zone(e) >= 7; };
    const SPEC_TYPE *a = c, *b = c->next;
    if (!low_turn(b)) {
      if (!low_turn(c->prev)) return -1;
      a = c->prev;
      b = c;
    }
    return iClosestToY(y, Middle(a), Middle(b), y[m]);
  }

  void PlaceByDistance(SPEC_TYPE* mark) const {
    const bool dot = mark->shape == ST;
    const int m = Middle(mark);
    int rx = x[m];
    bool cedilla = false;
    if (dot && IsCedillaSupport(language) && mark->extra & kCedilla) {
      // A cedilla without the full set of bits isn't placed by distance; it only changes places
      // with a break in front of it.
      if ((mark->extra & kCedillaAtPoint) != kCedillaAtPoint) {
        if (IsAnyBreak(mark->prev)) SwapThisAndNext(mark->prev);
        return;
      }
      cedilla = true;
      rx = mark->point1 < 0 ? (x[mark->first] + x[mark->last]) / 2 : x[mark->point1];
    }
    if (dot) rx += PairShift(mark);
    // Takes the dot along the slant to the middle line, where Upright puts the letters' points as
    // well. Bars are compared by their plain x.
    if (dot && !cedilla) rx -= SlopeShiftDx(kMiddleLine - y[m], low->slope);
    const bool wide = !dot && std::abs(x[mark->first] - x[mark->last]) > 80;

    SPEC_TYPE* best = head;
    int best_score = kFar;
    bool found = false;
    for (SPEC_TYPE* c = head->next; c && c->next; c = c->next) {
      if (IsAnyBreak(c) || IsXTorST(c) || c->mark == HATCH_CROSS) continue;
      const int h = Zone(c);
      // Low elements right before a break are ends of strokes and carry no mark; for dots the
      // limit is one zone higher.
      if (!cedilla && IsAnyBreak(c->next) && (h > 5 || (h == 5 && dot))) continue;
      const int r = c->shape == IU && c->extra & 0x20 ? Middle(c->next) : Middle(c);
      const int cx = dot ? Upright(low, r) : x[r];
      const bool above = y[m] < y[r];
      // A dot that isn't above the top may still belong to it if it lies left of a high beginning
      // of a stroke.
      const bool stem =
          dot && !cedilla && !above && h <= 5 && rx < cx && c->prev != head &&
          (c->shape == GU || (c->shape == IU && (c->mark == BEG || (c->mark == STICK && Turn(c) == kTurnClockwise))));
      bool fits;
      if (cedilla) {
        fits = (Is(c, UDT2, UD, UD2) || (c->shape == ID && c->mark == END)) && h >= 8 && c->last < mark->first;
      } else if (dot) {
        fits = (above || stem) && MayCarryDot(c) && h <= 9 && IsInTime(c, mark);
      } else {
        fits = MayCarryBar(c, mark) && h <= 6 && IsInTime(c, mark);
      }
      if (fits) {
        // For a wide bar the gap down to the letter counts too: 10 aside and 30 below gives 50,
        // which loses to 20 aside without a gap, 40.
        int score = 2 * std::abs(cx - rx);
        if (wide) score += std::max(TopOf(low, c->first, c->last) - BottomOf(low, mark->first, mark->last), 0);
        found = true;
        if (score <= best_score) {
          best_score = score;
          // Here the mark already stands right before c->prev, and choosing that element leaves it
          // there.
          best = stem && Is(c->prev, UDT1, ID) && c->prev->prev == mark ? c->prev : c;
        }
      }
      // A dot at the height of the strokes lies between two of them. If the downstroke passes left
      // of it, the candidates so far are dropped, this one included; the first downstroke at or
      // right of it ends the search.
      if (dot && !cedilla && !above && IsUpperElem(c)) {
        const int k = SideAt(c, m);
        if (k < 0) continue;
        if (x[k] >= x[m]) break;  // the dot is left of this downstroke
        best = head;
        best_score = kFar;
      }
    }
    if (!cedilla) return Put(best, mark, found);
    // Unlike other marks, a cedilla goes behind its element and not through Put.
    if (best != mark) Move2ndAfter1st(best, mark);
    const SPEC_TYPE* next = mark->next;
    if (best->shape == UD && next && !(next->shape == IU && NULL_or_ZZ_after(next))) insert_drop(low, mark);
  }

  // --- All of them

  void Reset(SPEC_TYPE* e) const {
    if (e->shape == XT) {
      if (e->extra & kCutBar) {
        e->extra = kCutBar;
        for (SPEC_TYPE *pair = e->next, *next; IsPair(pair); pair = next) {
          next = pair->next->next;
          // Crossings that begin behind the bar's end belong to the stroke it was cut from. The
          // next pair is fetched beforehand, because this one may leave the list.
          if (pair->first > e->last) DelCrossingFromSPECLList(pair);
        }
      } else {
        e->extra = 0;
      }
      e->point1 = e->point2 = 0;
    } else {
      const int extra = e->extra;
      if (IsUmlautSupport(language) && extra & kUmlaut) {
        e->extra = kUmlaut;
      } else if (IsCedillaSupport(language) && extra & kCedilla) {
        e->extra = extra & kCedillaAtPoint;
      } else {
        e->extra = IsAngstremSupport(language) ? extra & kRing : 0;
      }
      // point1 of a dot is kept, since a cedilla takes its x from there.
      e->point2 = 0;
    }
  }

  bool PlaceByCrossing(SPEC_TYPE* e) const {
    if (e->shape != XT) return false;
    if (e->extra & kCutBar) {
      // A cut bar or one with a crossing counts as done even if no letter was found, so quotes and
      // distance aren't tried for it.
      PlaceCutBar(e);
    } else if (!Double(e)) {
      if (!IsMark(e->next, HATCH_CROSS)) return false;
      PlaceCrossingBar(e);
    }
    return true;
  }

  void PlaceAll() const {
    // Resetting needs a pass of its own: in the loop below it would wipe the shift that PairShift
    // leaves for the next dot.
    for (SPEC_TYPE* e = head->next; e; e = e->next) {
      if (IsXTorST(e) && !(e->extra & kPlaced)) Reset(e);
    }
    for (SPEC_TYPE *e = head->next, *next; e; e = next) {
      next = e->next;
      if (!IsXTorST(e) || e->extra & kPlaced) continue;
      // Set before the mark moves, so that the loop passes over it if it lands further on.
      e->extra |= kPlaced;
      SPEC_TYPE* before = e->prev;
      if (PlaceByCrossing(e)) continue;
      if (FindQuotes(low, e)) {
        // FindQuotes may have changed the list around e, so the walk goes on from the element
        // before it and not from the saved one.
        next = before->next;
      } else {
        PlaceByDistance(e);
      }
    }
  }
};

}  // namespace

// Moves a point along the slant to the middle line, so that points of different heights can be
// compared by x.
int Upright(const low_type* low, int i) { return low->x[i] - SlopeShiftDx(kMiddleLine - low->y[i], low->slope); }

const SPEC_TYPE* CrossedStems(const low_type* low, const SPEC_TYPE* bar) {
  // Goes by the place in the array and not by the links: a bar's HATCH was stored right behind its
  // stroke's beginning, and moving the bar in the list doesn't change that.
  const SPEC_TYPE* hatch = bar + 1;
  return hatch < low->specl + low->specl_len && hatch->mark == HATCH ? hatch : nullptr;
}

SPEC_TYPE* GetNextNonWeakElem(SPEC_TYPE* e) {
  // Steps ahead before testing, so e must not be null; the answer is null at the end of the list.
  // Dots aren't skipped.
  do e = e->next;
  while (e && (IsAnyAngle(e) || IsAnyMovement(e) || Is(e, HM, XT)));
  return e;
}

void placement_XT_ST(low_type* low) {
  // The head stands for "no letter": far away, and of a middle height.
  SPEC_TYPE* head = low->specl;
  head->place = 6;
  low->x[0] = kFar;
  const Placer placer = {low, low->x, low->y, low->rc->language, low->rc->mark_classes, head};
  placer.PlaceAll();
  // The borrowed values are taken back, so that later steps find the head and point 0 at zero.
  head->place = 0;
  low->x[0] = 0;
}

}  // namespace lowlevel
