// Which strokes and turning points may carry the writing line: not dots, bars, punctuation and the hooks with which
// strokes begin and end.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/border.h"
#include "lowlevel/geometry.h"

namespace lowlevel {
namespace {

// The cross product of a→b and a→p: its sign tells the side of the chord on which p lies, its size
// is the distance from the chord times the chord's length. For (0,0), (10,0) and (5,3) it is 30.
// The products of 16-bit differences can exceed 32 bits, hence the wide type.
int64_t Cross(const int16_t* x, const int16_t* y, int a, int b, int p) {
  return int64_t{x[b] - x[a]} * (y[p] - y[a]) - int64_t{y[b] - y[a]} * (x[p] - x[a]);
}

// A stroke of the filtered trajectory.
struct Stroke {
  int begin = 0;
  int end = 0;
  _RECT box = {};
};

// Goes back to the stroke's BEG without a null check, so `end` must belong to a stroke. All
// indices refer to the filtered trajectory.
Stroke StrokeOf(const low_type* low, const SPEC_TYPE* end) {
  const SPEC_TYPE* beg = end;
  while (beg->mark != BEG) beg = beg->prev;
  Stroke s = {beg->first, end->last, {}};
  GetTraceBox(FilteredX(low), FilteredY(low), s.begin, s.end, &s.box);
  return s;
}

// The height must be at least about three quarters of the width: 30 for a width of 40.
bool IsSteep(int dx, int dy) { return std::abs(dy) >= std::abs(dx) - Quarter(std::abs(dx)); }

bool str_com(int begin, int end, const int16_t* x, const int16_t* y, int k) {
  return straight_stroke(begin, end, x, y, k) && IsSteep(x[end] - x[begin], y[end] - y[begin]);
}

// Straight or curved; a curve with a hook, 10 or -10, counts as well.
bool com(const low_type* low, const SPEC_TYPE* end, int k) {
  const Stroke s = StrokeOf(low, end);
  return str_com(s.begin, s.end, FilteredX(low), FilteredY(low), k) ||
         curve_com_or_brkt(low, end, s.begin, s.end, k, kTextMode) != 0;
}

// Both sides must stay below a third of `size`: with 20 the limit is 21 / 3 = 7, so 6 still
// passes.
bool pnt(const _RECT& box, int size) {
  return box.right - box.left < (size + 1) / 3 && box.bottom - box.top < (size + 1) / 3;
}

// A level bar, perhaps with a small hook at its ends.
bool hor_stroke(const SPEC_TYPE* end, const int16_t* x, const int16_t* y, int strokes) {
  int turns = 0;
  const SPEC_TYPE* beg = end->prev;
  for (; beg->mark != BEG; beg = beg->prev) ++turns;
  // A word's only stroke may have more turns and still be a bar. The number classifier passes 1 to
  // get this wider limit.
  if ((turns > 3 && strokes >= 2) || (turns > 5 && strokes == 1)) return false;
  const int b = beg->first, e = end->last;
  const auto dx = [&](int i, int j) { return std::abs(x[j] - x[i]); };
  const auto dy = [&](int i, int j) { return std::abs(y[j] - y[i]); };
  // A straighter stroke may slope more. At a width of 90 the ends may differ by less than 50 here,
  // but by less than 30 under the looser straightness of the next test.
  if (straight_stroke(b, e, x, y, 5) && 18 * dy(b, e) < 10 * dx(b, e)) return true;
  if (straight_stroke(b, e, x, y, 4) && 30 * dy(b, e) < 10 * dx(b, e)) return true;
  // The farthest point of each half is where a hook would turn into the bar.
  const int middle = (b + e) / 2;
  const int f1 = iMostFarFromChord(x, y, b, middle), f2 = iMostFarFromChord(x, y, middle, e);
  const auto bar = [&](int i, int j) {
    // What is cut off at either end must be shorter than a quarter of the bar's width in both
    // directions, or it is more than a hook.
    const int hook = Quarter(dx(i, j));
    const auto is_short = [&](int k, int l) { return k == l || (dx(k, l) < hook && dy(k, l) < hook); };
    return straight_stroke(i, j, x, y, 5) && 20 * dy(i, j) < 10 * dx(i, j) && is_short(b, i) && is_short(j, e);
  };
  // Tried with hooks at both ends, at the beginning only, and at the end only.
  return bar(f1, f2) || bar(f1, e) || bar(b, f2);
}

// Whether the stem from upper point m crosses a bar or, with `near`, passes through its box. `depth` is the stem's
// height.
bool is_t_min(const low_type* low, const SPEC_TYPE* m, const Stroke& bar, bool near, int* depth) {
  const int16_t *x = FilteredX(low), *y = FilteredY(low);
  // The stem runs to the lower point after m, or to the one before it if none follows. Without
  // either, `depth` stays unset, so callers may read it only after a true result.
  const SPEC_TYPE* n = IsMax(m->next) ? m->next : m->prev;
  if (!IsMax(n)) return false;
  const int top = YOf(low, m), bottom = YOf(low, n), step = low->rc->filter_step;
  const bool crosses =
      is_cross(x[m->last], top, x[n->first], bottom, x[bar.begin], y[bar.begin], x[bar.end], y[bar.end]);
  const int run = x[m->last] - x[m->first];
  *depth = bottom - top;
  // A narrow top may also pass by nearness: the bar's lower edge must lie between the stem's ends
  // and the top within a step of the bar's sides.
  if (std::abs(run) < step) {
    return crosses || (near && top < bar.box.bottom && bar.box.bottom < bottom && XOf(low, m) > bar.box.left - step &&
                       XOf(low, m) < bar.box.right + step);
  }
  // A wide top must run leftward and really cross the bar, whose middle must lie below the stem's
  // upper quarter: under 125 for a stem from 100 to 200.
  return run < 0 && Quarter(bottom) + top - Quarter(top) < (bar.box.top + bar.box.bottom) >> 1 && crosses;
}

// Run goes through the list once and gives each top and bottom a place. At an END the whole stroke
// is judged, which may replace the places of its own points and mark tops of earlier strokes as
// standing under a bar or a dot. A top in turn looks back at the stroke before it through
// `before_` and `after_bar_`. Punctuation comes last, as it needs the stroke total and the last
// END, and overrules what was set before.
class Classifier {
 public:
  Classifier(low_type* low, int amplitude, int max_amplitude, int amplitude_count)
      : low_(low),
        x_(FilteredX(low)),
        y_(FilteredY(low)),
        amplitude_(amplitude),
        most_(max_amplitude),
        amplitudes_(amplitude_count),
        step_(low->rc->filter_step),
        german_(low->rc->language == kGerman),
        bars_(!(low->rc->rec_flags & kDigitsInText)) {}

  StrokeClasses Run() {
    // Must come first: TopAtEnd and the test for bars already need the total while the main loop
    // runs.
    CountStrokes();
    for (SPEC_TYPE* e = low_->specl->next; e; e = e->next) {
      switch (e->mark) {
        case BEG:
          ++stroke_;
          break;
        case MIN:
          e->shape = 0;
          e->place = Top(e);
          break;
        case MAX:
          e->shape = 0;
          e->place = kPlain;
          Bottom(e);
          break;
        case END:
          End(e);
          last_end_ = e;
          break;
        default:
          break;
      }
    }
    Punctuation();
    return result_;
  }

 private:
  int Run(const SPEC_TYPE* e) const { return x_[e->last] - x_[e->first]; }  // positive: rightward
  int Y(const SPEC_TYPE* e) const { return YOf(low_, e); }
  int X(const SPEC_TYPE* e) const { return XOf(low_, e); }

  // One stroke with more than 3 tops or more than 3 bottoms is enough to clear `short_strokes`;
  // the counts start anew at every BEG.
  void CountStrokes() {
    result_.short_strokes = true;
    int tops = 0, bottoms = 0;
    for (const SPEC_TYPE* e = low_->specl->next; e; e = e->next) {
      if (e->mark == BEG) tops = bottoms = 0;
      tops += e->mark == MIN;
      bottoms += e->mark == MAX;
      if (tops > 3 || bottoms > 3) result_.short_strokes = false;
      result_.strokes += e->mark == END;
    }
  }

  // Replaces the places of all points and of the END; BEG stays as it is. The last call for a
  // stroke wins.
  static void SetStroke(SPEC_TYPE* end, uint8_t place) {
    for (SPEC_TYPE* e = end; e->mark != BEG; e = e->prev) e->place = place;
  }

  // Marks an upper point whose stem a bar crosses.
  bool UnderBar(SPEC_TYPE* e, const Stroke& bar, bool near) {
    int depth;
    if (!is_t_min(low_, e, bar, near, &depth)) return false;
    e->place = kUnderBar;
    result_.bar_height = std::max(result_.bar_height, depth);
    // A top that runs leftward by a step or more counts for `bar_height` only.
    if (Run(e) > -step_) result_.safe_bar_height = std::max(result_.safe_bar_height, depth);
    return true;
  }

  uint8_t Top(SPEC_TYPE* e) {
    const SPEC_TYPE *p = e->prev, *n = e->next;
    e->place = kPlain;
    // For a bar drawn before its stem; only the stroke just before is considered. Later rules may
    // replace the place, but the bar heights stay recorded. CrossStems handles bars drawn after
    // the stem.
    if (bars_ && after_bar_ && IsMax(n)) UnderBar(e, before_, false);
    if (n->mark == END) {
      TopAtEnd(e, p);
    }
    if (p->mark == BEG) {
      const int d = IsMax(n) ? Y(n) - Y(e) : 0;
      // With `most_` 100 and `amplitude_` 40 the first drop may be up to min(104 >> 3, 20) = 13 to
      // count as a lead-in. A drop of up to 12 counts whatever the amplitudes are.
      if (IsMax(n) && ((d <= (most_ + 4) >> 3 && d <= amplitude_ >> 1) || d <= 12)) e->place = kLeadInMin;
    } else if (IsMax(p) && Y(p) >= Y(e) && Run(p) < 0 && IsMax(n) && Y(n) >= Y(e) && Run(n) > 0 &&
               std::max(Y(p), Y(n)) - Y(e) < (most_ + 1) / 3 && IsMin(p->prev)) {
      // The pen comes leftward through the bottom before and leaves rightward through the one
      // after, both less than a third of `most_` below this top.
      e->place = kLoopTop;
    }
    return e->place;
  }

  void TopAtEnd(SPEC_TYPE* e, const SPEC_TYPE* p) {
    if (!IsMax(p)) return;
    // In German a final top that runs far enough to the right, three quarters of `amplitude_`,
    // isn't taken for a lead-out by its small rise.
    if (Y(p) - Y(e) < std::max(amplitude_, 12) && (!german_ || Run(e) < amplitude_ - Quarter(amplitude_))) {
      e->place = kLeadOutMin;
    }
    const int last = e->last, from = p->point1;
    // The bend is judged only in the word's last stroke or when the stroke ends at the left or
    // right edge of the word.
    if (stroke_ == result_.strokes || x_[last] <= low_->box.left + step_ || x_[last] >= low_->box.right - step_) {
      // It bends back.
      const int far = iMostFarFromChord(x_, y_, from, last);
      if (Cross(x_, y_, from, last, far) > 0) e->place = kLeadOutMin;
    }
    // Stands last so that a loop overrules the lead-out set above.
    if (Y(p) > Y(e) && Run(p) < 0) e->place = kLoopTop;
  }

  // The tests run from weak to strong: a later one replaces the place set by an earlier one, and
  // kPlain stays if none applies.
  void Bottom(SPEC_TYPE* e) {
    SPEC_TYPE *p = e->prev, *n = e->next;
    const bool after_top = IsMin(p), before_top = IsMin(n);
    if (p->mark == BEG) {
      const SPEC_TYPE* second = before_top ? n->next : nullptr;
      // In a word with more than 5 amplitudes the first bottom is a lead-in if the next one lies
      // lower, in German regardless of that. In any stroke a small rise to the following top is
      // enough.
      if ((amplitudes_ > 5 && stroke_ == 1 && (german_ || (IsMax(second) && Y(second) > Y(e)))) ||
          (before_top && Y(e) - Y(n) < std::max(amplitude_, 12))) {
        e->place = kLeadInMax;
      }
    }
    if (n->mark == END && after_top) {
      const int d = Y(e) - Y(p), run = std::abs(Run(e));
      // With `most_` 100 a final drop must be at least 14 to count. In German 13 is enough, or 12
      // if the bottom also runs for three quarters of `amplitude_`.
      const bool deep = german_ ? d > 11 && 10 * d > most_ && (8 * d > most_ || run >= amplitude_ - Quarter(amplitude_))
                                : d > std::max((most_ + 4) >> 3, 12);
      if (!deep) e->place = kLeadOutMax;
    }
    if (after_top && IsMax(p->prev)) {
      const SPEC_TYPE* pp = p->prev;
      // The first condition means that this bottom lies higher than the one before by more than a
      // quarter of its own depth. With the top at 100 and this bottom at 140, the earlier one must
      // lie below 150.
      if (5 * Y(e) - Y(p) < 4 * Y(pp) && Run(pp) > 0 && Run(p) < 0 && x_[pp->first] < X(e) &&
          x_[e->first] < std::min(x_[pp->last], x_[p->first]) + step_) {
        e->place = kReversedMax;
      }
    }
    if (before_top && IsMax(n->next)) {
      const SPEC_TYPE* nn = n->next;
      const int x = X(e);
      // This bottom lies above the next one and, in x, inside both the next bottom's run and the
      // leftward run of the top between them, so the following loop encloses it.
      if (Y(nn) > Y(e) && x > x_[nn->first] && x < x_[nn->last] && x < x_[n->first] && x > x_[n->last]) {
        e->place = kHiddenMax;
        // If the stroke begins with a top that the same loop covers, that top is hidden, too. This
        // changes a place that was already given.
        if (german_ && after_top && p->prev->mark == BEG && Y(n) < Y(p) && X(p) < x &&
            std::min(x_[nn->first], x_[n->last]) < X(p)) {
          p->place = kHiddenMin;
        }
      }
    }
  }

  // A short stroke above and to the right of an earlier part that reaches below it.
  bool IsLate(const SPEC_TYPE* end, const Stroke& s) const {
    const _RECT& box = s.box;
    int tops = 0, bottoms = 0;
    const SPEC_TYPE* beg = end->prev;
    for (; beg->mark != BEG; beg = beg->prev) {
      tops += beg->mark == MIN;
      bottoms += beg->mark == MAX;
    }
    // The word's first stroke can't be late, as nothing stands before it.
    if (stroke_ == 1 || tops > 2 || bottoms > 2) return false;
    const auto below = [&](const SPEC_TYPE* k) { return k && Y(k) > box.bottom; };
    const auto ends_stroke = [](const SPEC_TYPE* k) { return k->next && k->next->mark == END; };
    const auto next_top = [](const SPEC_TYPE* k, bool ahead) {
      do k = ahead ? k->next : k->prev;
      while (k && k->mark != MIN);
      return k;
    };
    // Goes back over earlier strokes and looks only at free tops that aren't to the right of this
    // stroke. A top within its width makes it late if it lies lower; one further left settles the
    // question either way.
    for (const SPEC_TYPE* p = beg->prev; p && p->prev; p = p->prev) {
      if (p->mark != MIN || (p->place != kPlain && p->place != kUnderDot) || X(p) > box.right) continue;
      if (X(p) >= box.left) {
        if (below(p) && !ends_stroke(p)) return true;
        continue;
      }
      if (!below(p)) return false;
      const SPEC_TYPE *next = next_top(p, true), *before = next_top(p, false);
      // The address comparison keeps to tops before this stroke; it supposes that the elements lie
      // in one array in list order.
      if (!ends_stroke(p) && next && next < end && below(next) && (german_ || X(next) > box.right)) return true;
      return before && below(before) && !ends_stroke(before) &&
             (german_ || straight_stroke(s.begin, s.end, x_, y_, 5) || box.bottom - box.top < amplitude_ >> 1);
    }
    // Reached when no free top lies to the left. The word's first top then decides: its run must
    // begin left of the stroke's right edge, and reach from there to its point over more than half
    // of the stroke's width.
    const SPEC_TYPE* first = low_->specl->next;
    while (first->mark != MIN && first->mark != END) first = first->next;
    if (first->mark != MIN || first->place != kPlain || !below(first)) return false;
    const int left = std::min(x_[first->first], x_[first->last]);
    return left < box.right && (X(first) - left) * 2 > box.right - box.left;
  }

  // A small stroke high in the word: its stem is the nearest free upper point below it.
  bool is_i_point(const SPEC_TYPE* end, const _RECT& box) {
    const int third = (amplitude_ + 1) / 3;
    // The stroke must end in the upper two thirds of the word: above 300 if the word reaches from
    // 100 to 400. Both its sides must be less than a third of `amplitude_`.
    if (box.bottom >= (low_->box.top + 1) / 3 + (2 * low_->box.bottom + 1) / 3 || box.bottom - box.top >= third ||
        box.right - box.left >= third) {
      return false;
    }
    const SPEC_TYPE* beg = end->prev;
    while (beg->mark != BEG) beg = beg->prev;
    SPEC_TYPE* stem = nullptr;
    // The starting value is the search limit: half the stroke's width or two filter steps,
    // whichever is more. The added 1 lets a stem at exactly that distance pass.
    int nearest = std::max((box.right - box.left) / 2, 2 * step_) + 1;
    const int middle = (box.left >> 1) + (box.right >> 1);
    for (SPEC_TYPE* e = low_->specl->next; e != beg; e = e->next) {
      if (e->mark != MIN || e->next->mark == END || Y(e) <= box.bottom) continue;
      // kUnderDot isn't excluded, so two dots may share one stem.
      if (e->place == kUnderBar || e->place == kLoopTop || e->place == kHiddenMin) continue;
      if (std::abs(X(e) - middle) >= nearest || !extrs_open(low_, e, MIN, 1)) continue;
      nearest = std::abs(X(e) - middle);
      stem = e;
    }
    // Without a stem the stroke is no dot by this rule, and no place is changed.
    if (stem) stem->place = kUnderDot;
    return stem;
  }

  void End(SPEC_TYPE* e) {
    const Stroke s = StrokeOf(low_, e);
    e->place = 0;
    // Cleared at every END, so a bar affects only the tops of the stroke right after it.
    after_bar_ = false;
    if (IsLate(e, s)) SetStroke(e, kLateStroke);
    if (hor_stroke(e, x_, y_, result_.strokes)) {
      SetStroke(e, kLevelStroke);
      after_bar_ = true;
      // Stems near the bar are accepted only if it truly crosses none.
      if (bars_ && !CrossStems(e, s, false)) CrossStems(e, s, true);
    }
    const bool empty = e->prev->mark == BEG;
    if (is_i_point(e, s.box)) {
      SetStroke(e, kDotStroke);
    } else if (empty && s.box.right - s.box.left < step_) {
      // A stroke without turning points that is narrower than a step is a dot even when no stem
      // was found.
      e->place = kDotStroke;
    }
    before_ = s;
  }

  bool CrossStems(SPEC_TYPE* end, const Stroke& bar, bool near) {
    SPEC_TYPE* e = end;
    while (e->mark != BEG) e = e->prev;
    bool found = false;
    // Runs back to the head without stopping at the first hit, so one bar may mark several stems.
    for (; e; e = e->prev) {
      if (e->mark == MIN && UnderBar(e, bar, near)) found = true;
    }
    return found;
  }

  // --- Punctuation, 0 to 2 strokes

  SPEC_TYPE* EndBefore(SPEC_TYPE* end) const {
    do end = end->prev;
    while (end && end->mark != END);
    return end;
  }

  // The second stroke is looked at only if the first is a comma high in the word, so the result
  // counts strokes from the front.
  int lead_punct(const SPEC_TYPE* first, const SPEC_TYPE* second) const {
    const int middle = low_->box.top / 2 + low_->box.bottom / 2;
    const auto comma = [&](const SPEC_TYPE* e) { return com(low_, e, 5) && StrokeOf(low_, e).box.bottom < middle; };
    return comma(first) ? comma(second) ? 2 : 1 : 0;
  }

  // Returns how many of the last strokes are punctuation, 0 to 2. A last stroke of dot size gives
  // at least 1.
  int end_punct(const SPEC_TYPE* last, const SPEC_TYPE* before) const {
    const Stroke st = StrokeOf(low_, last), sp = StrokeOf(low_, before);
    const _RECT &t = st.box, &p = sp.box, &word = low_->box;
    const bool dot_before = pnt(p, amplitude_);
    const int middle = word.top / 2 + word.bottom / 2;
    if (!pnt(t, amplitude_)) {
      if (!com(low_, last, 5)) return 0;
      const bool apart = t.top > p.bottom || p.top > t.bottom;
      // A comma with a dot above or below it: the dot's right edge must lie within a step of the
      // comma's left edge.
      if (dot_before && apart && p.right > t.left - step_ && p.right < t.right + step_) return 2;
      if (t.bottom < middle) return com(low_, before, 5) && p.bottom < middle ? 2 : 1;
      // A low comma must begin below the word's upper third: under 200 if the word reaches from
      // 100 to 400.
      return t.top > (word.bottom + 1) / 3 + (2 * word.top + 1) / 3 ? 1 : 0;
    }
    // Two dots, one above the other, belong together.
    if (dot_before && std::abs(t.left - p.left) < step_ && (t.top > p.bottom || t.bottom < p.top)) return 2;
    if (str_com(sp.begin, sp.end, x_, y_, 5)) {
      // The last stroke is a dot. It joins the straight stroke before it only if it lies wholly
      // below that stroke and close to it sideways.
      if (t.top <= p.bottom) return 1;
      if (std::abs(t.right - p.left) < step_ || std::abs(t.left - p.right) < step_) return 2;
    }
    // Under a stroke of another shape the dot must lie strictly inside that stroke's width for
    // both to count.
    return t.top <= p.bottom || t.right >= p.right || t.left <= p.left ? 1 : 2;
  }

  void Punctuation() {
    // Strokes not yet taken as punctuation. The limits below keep at least one: of three strokes
    // with two taken at the end, one is left and the front isn't examined.
    int left = result_.strokes;
    if (left < 2) return;
    SPEC_TYPE* last = last_end_;
    SPEC_TYPE* before = EndBefore(last);
    const int at_end = end_punct(last, before);
    if (at_end > 0) {
      SetStroke(last, kPunctuationStroke);
      --left;
      if (at_end == 2 && result_.strokes >= 3) {
        SetStroke(before, kPunctuationStroke);
        --left;
      }
    }
    if (left < 2) return;
    SPEC_TYPE* first = low_->specl->next;
    while (first->mark != END) first = first->next;
    SPEC_TYPE* second = first->next;
    while (second->mark != END) second = second->next;
    const int ahead = lead_punct(first, second);
    if (ahead > 0) SetStroke(first, kPunctuationStroke);
    if (ahead == 2 && left >= 3) SetStroke(second, kPunctuationStroke);
  }

  low_type* low_;
  const int16_t* x_;
  const int16_t* y_;
  int amplitude_;
  int most_;
  int amplitudes_;
  int step_;
  bool german_;
  bool bars_;
  StrokeClasses result_;
  int stroke_ = 0;  // number of the current one, from 1
  SPEC_TYPE* last_end_ = nullptr;
  // Holds a bar only while `after_bar_` is set.
  Stroke before_;
  bool after_bar_ = false;
};

}  // namespace

// Cross is distance times length and the chord is squared, so the test asks for a deviation of at
// most 1/k of the length: 20 for a length of 100 and k = 5. A stroke that ends where it began
// isn't straight.
bool straight_stroke(int begin, int end, const int16_t* x, const int16_t* y, int k) {
  const int64_t chord = DistanceSquare(begin, end, x, y);
  return chord && std::abs(Cross(x, y, begin, end, iMostFarFromChord(x, y, begin, end))) * k <= chord;
}

// 1 or -1 for a curve like a comma or a bracket by the side to which it bends, 10 or -10 with a hook, else 0.
int curve_com_or_brkt(const low_type* low, const SPEC_TYPE* end_element, int begin, int end, int k, int mode) {
  // Examines the turning points from the end backward, then the bend of the whole stroke. At least
  // two turning points are needed and at most three are allowed.
  const int16_t *x = FilteredX(low), *y = FilteredY(low);
  const int step = low->rc->filter_step, dx = x[end] - x[begin], dy = std::abs(y[end] - y[begin]);
  const bool numbers = mode == kNumberMode;
  // Widths are doubled in number mode before they are compared, so its limit of 8 steps means 4
  // real ones, against 2 in text.
  const int ratio = numbers ? 2 : 1, wide = (numbers ? 8 : 2) * step;
  const SPEC_TYPE* e1 = end_element->prev;
  if (!IsSteep(dx, dy) || e1->mark == BEG || std::abs(x[e1->last] - x[e1->first]) > (2 * dy + 1) / 3) return 0;
  int l1 = e1->last, value = 1;
  if (e1->mark == MIN) {
    // In number mode a final top is tolerated only if it follows the point before it without a
    // gap; its run is then measured from there. In text it counts as a hook.
    if (numbers) {
      if (e1->first - e1->prev->last > 1) return 0;
      l1 = e1->prev->last;
    } else {
      value = 10;
    }
  }
  const bool hook = std::abs(x[e1->first] - x[l1]) * ratio > wide;
  if (hook) value = 10;
  const SPEC_TYPE* e2 = e1->prev;
  if (e2->mark == BEG) return 0;
  const int back = (x[e2->first] - x[e2->last]) * ratio;
  if (back > wide || -back > (numbers ? 3 : 2) * step) return 0;
  const SPEC_TYPE* e3 = e2->prev;
  // A third turning point must be the stroke's first, with a short run, and must lie within a step
  // of the next one.
  if (e3->mark != BEG) {
    if (!numbers || hook) value = 10;
    const int last = e3->last, next = e2->first;
    if (e3->prev->mark != BEG || 2 * std::abs(x[last] - x[e3->first]) > 3 * step ||
        std::abs(x[next] - x[last]) > step || std::abs(y[next] - y[last]) > step || (numbers && next - last > 1)) {
      return 0;
    }
  }
  const int64_t bend = Cross(x, y, begin, end, iMostFarFromChord(x, y, begin, end));
  // With the same k this leaves out just what straight_stroke would accept.
  if (DistanceSquare(begin, end, x, y) >= std::abs(bend) * k) return 0;
  // Thirds, quarters and fifths are examined in turn. If any part bends clearly to the other side,
  // by a fifth of its chord or more, the stroke is wavy and no bracket.
  for (int parts = 3; parts <= 5; ++parts) {
    for (int i = 0; i < parts; ++i) {
      const int a = begin + i * (end - begin) / parts, b = begin + (i + 1) * (end - begin) / parts;
      const int64_t part = Cross(x, y, a, b, iMostFarFromChord(x, y, a, b));
      if (DistanceSquare(a, b, x, y) <= 5 * std::abs(part) && ((part > 0 && bend < 0) || (part < 0 && bend >= 0))) {
        return 0;
      }
    }
  }
  return bend < 0 ? -value : value;
}

StrokeClasses classify_strokes(low_type* low, int amplitude, int max_amplitude, int amplitude_count) {
  return Classifier(low, amplitude, max_amplitude, amplitude_count).Run();
}

// Sets the class of each stroke in the place of its END and returns the number of strokes.
// `height` may be null and stays unchanged if there are no strokes.
int classify_num_strokes(low_type* low, int* height) {
  const int16_t *x = FilteredX(low), *y = FilteredY(low);
  const int step = low->rc->filter_step;
  int strokes = 0, sum = 0, digits = 0, digit_sum = 0;
  SPEC_TYPE* before = nullptr;  // the END of the stroke before
  Stroke old;
  for (SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if (e->mark != END) continue;
    const Stroke s = StrokeOf(low, e);
    // The class given in the previous round, already with its corrections; 0 for the first stroke.
    const int class_before = before ? before->place : 0;
    int type = kPlain;
    ++strokes;
    sum += s.box.bottom - s.box.top;
    const int b = s.begin, end = s.end;
    if (e->prev->mark == BEG && s.box.right - s.box.left < step) {
      type = kDotStroke;
    } else if (straight_stroke(b, end, x, y, 7) || hor_stroke(e, x, y, 1)) {
      type = std::abs(y[end] - y[b]) <= std::abs(x[end] - x[b]) ? kLevel : kUpright;
      const auto [high, low_end] = std::minmax(y[b], y[end]);
      // Leaves out a quarter at each end: for an upright from 100 to 200 the middle reaches from
      // 125 to 175.
      const int margin = Quarter(low_end) - Quarter(high);
      const auto in_middle = [top = high + margin, bottom = low_end - margin](int v) {
        return v >= top && v <= bottom;
      };
      if ((class_before == kUpright || class_before == kLevel) &&
          is_cross(x[old.begin], y[old.begin], x[old.end], y[old.end], x[b], y[b], x[end], y[end])) {
        type = kCrossed;
      } else if (type == kUpright && (class_before == kRightBracket || class_before == kPlain)) {
        // The part of the earlier stroke from its leftmost point to its end is taken as one line
        // that may cross the upright.
        const int left = std::max(ixMin(old.begin, old.end, x, y), 0);
        int px, py;
        // If the lines don't meet, it is enough that the earlier stroke ends close to the
        // upright's middle. Squares are compared, so 3 * step * step allows about 1.7 steps.
        if (FindCrossPoint(x[left], y[left], x[old.end], y[old.end], x[b], y[b], x[end], y[end], &px, &py)) {
          if (in_middle(py)) type = kJoined;
        } else if (QDistFromChord(x[b], y[b], x[end], y[end], x[old.end], y[old.end]) <= 3 * step * step &&
                   in_middle(y[old.end])) {
          int turns = 0;
          const SPEC_TYPE* first = before;
          // Afterwards `first` is the earlier stroke's first turning point. It must be a top that
          // runs steeply, with fewer than three turning points in all.
          for (const SPEC_TYPE* k = before->prev; k->mark != BEG; k = k->prev, ++turns) first = k;
          if (turns < 3 && first->mark == MIN &&
              std::abs(y[first->last] - y[first->first]) >= std::abs(x[first->last] - x[first->first])) {
            type = kJoined;
          }
        }
      }
    } else {
      const int curve = curve_com_or_brkt(low, e, b, end, 7, kNumberMode);
      // Only curves without a hook become brackets. The next but one test also accepts hooked ones
      // and replaces a left bracket.
      if (curve == 1) type = kRightBracket;
      if (curve == -1) type = kLeftBracket;
      // The curve must start below the upper third of the stroke before: under 200 if that one
      // reaches from 100 to 400.
      if (curve < 0 && class_before && y[b] > (2 * old.box.top + 1) / 3 + (old.box.bottom + 1) / 3) type = kLowCurve;
    }
    // Only the earlier stroke keeps the mark kJoined and this one is plain, so the pair counts as
    // one digit below. Crossed strokes are both marked and count as none.
    if (type == kJoined) {
      before->place = kJoined;
      type = kPlain;
    } else if (type == kCrossed) {
      before->place = kCrossed;
    }
    e->place = static_cast<uint8_t>(type);
    before = e;
    old = s;
  }
  // A second pass, because a stroke's class may still change when the next one is examined.
  for (const SPEC_TYPE* e = low->specl->next; e; e = e->next) {
    if (e->mark != END || (e->place != kUpright && e->place != kPlain)) continue;
    const Stroke s = StrokeOf(low, e);
    ++digits;
    digit_sum += s.box.bottom - s.box.top;
  }
  // The mean height of upright and plain strokes, or of all strokes if there are none of these:
  // heights 40 and 60 give 50.
  if (height && strokes) *height = digits ? digit_sum / digits : sum / strokes;
  return strokes;
}

}  // namespace lowlevel
