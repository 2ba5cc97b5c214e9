// Whether the line that was found suits the word.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/border.h"
#include "lowlevel/geometry.h"

namespace lowlevel {
namespace {

// The nearest earlier element of e's kind that was judged, or the stroke's BEG.
SPEC_TYPE* JudgedBefore(SPEC_TYPE* e) {
  // The walk has no test for null, so e must have a BEG before it. An element counts as judged
  // when its shape is not 0.
  SPEC_TYPE* k = e->prev;
  while (k->mark != BEG && !(k->mark == e->mark && k->shape)) k = k->prev;
  return k;
}

// The nearest element of e's kind on the line, before or behind it; null for none.
const SPEC_TYPE* OnLine(const SPEC_TYPE* e, bool ahead) {
  const SPEC_TYPE* k = e;
  // Steps before it tests, so e itself is not returned. BEG and END do not stop it: the neighbour
  // may belong to another stroke.
  do k = ahead ? k->next : k->prev;
  while (k && !(k->mark == e->mark && k->shape == kOnLine));
  return k;
}

// What is known of the stroke on which the walk is.
struct Stroke {
  // Reset at each BEG. top and bottom start at the far ends of the range, so that the first
  // turning point replaces them.
  int first = 0;
  int top = INT16_MAX;  // highest upper and lowest lower turning point
  int bottom = 0;
  int inner_tops = 0;  // turning points within the line since the last one on it; -1 once there was one
  int inner_bottoms = 0;
  // Like the inner counts, but for turning points short of the opposite border too, and set back
  // to 0, not -1, by a point on the line.
  int loose_tops = 0;
  int loose_bottoms = 0;
};

// One walk over the turning points that counts those beyond and within the borders, corrects their
// shapes and adds up mistakes. The shapes it writes stay in the list, so a later check of the same
// word starts from them. upper and lower hold one height per point of the caller's trace.
class PositionCheck {
 public:
  PositionCheck(low_type* low, int upper_line, int base_line, int height, const int32_t* upper, const int32_t* lower,
                bool second)
      : low_(low),
        upper_(upper),
        lower_(lower),
        upper_line_(upper_line),
        base_line_(base_line),
        height_(height),
        second_(second),
        german_(low->rc->language == kGerman),
        narrow_(german_ ? 3 : 2),
        tiny_(german_ ? 10 : 8),
        step_(low->rc->filter_step) {
    for (int i = 0; i < low->n_points; ++i) {
      // y grows downward, so the distance is taken from the opposite border. With borders at 200
      // and 260 and ink up to 120, lower - y gives a reach of 140, not 80.
      if (low->y[i] != kPenLift) reach = std::max({reach, low->y[i] - upper[i], lower[i] - low->y[i]});
    }
    // A line far too low for its ink starts with 5 mistakes: at a height of 20 a reach of 160 is
    // enough, or 200 for German.
    mistakes = tiny_ * height <= reach ? 5 : 0;
  }

  void Walk() {
    for (SPEC_TYPE* e = low_->specl->next; e; e = e->next) {
      if (e->mark == BEG) {
        stroke_ = Stroke{};
        stroke_.first = e->first;
        ++strokes;
      } else if (e->mark == MIN) {
        ++tops;
        Top(e);
      } else if (e->mark == MAX) {
        ++bottoms;
        Bottom(e);
      } else if (e->mark == END && e->prev->mark != BEG) {
        End(e);
      }
    }
  }

  int reach = 0;  // how far ink goes beyond a border
  int mistakes = 0;
  int strokes = 0, tops = 0, bottoms = 0;
  int above_upper = 0, inside_upper = 0, below_lower = 0, inside_lower = 0;
  bool tall_narrow = false;

 private:
  // point1 counts points of the filtered trajectory, the borders those of the caller's trace,
  // hence the translation.
  int Upper(const SPEC_TYPE* e) const { return upper_[Original(low_, e->point1)]; }
  int Lower(const SPEC_TYPE* e) const { return lower_[Original(low_, e->point1)]; }
  _RECT Box(const SPEC_TYPE* last) const {
    _RECT box;
    GetTraceBox(FilteredX(low_), FilteredY(low_), stroke_.first, last->last, &box);
    return box;
  }
  const SPEC_TYPE* StrokeEnd(const SPEC_TYPE* e) const {
    while (e->mark != END) e = e->next;
    return e;
  }
  // Whether a point of the line is much higher or lower than its neighbours on it.
  bool IsUneven(const SPEC_TYPE* e, int sign) const {
    for (const SPEC_TYPE* k : {OnLine(e, false), OnLine(e, true)}) {
      if (k && sign * (YOf(low_, e) - YOf(low_, k)) * 100 >= 10 * height_) return true;
    }
    return false;
  }

  void Top(SPEC_TYPE* e) {
    const int y = YOf(low_, e), upper = Upper(e), lower = Lower(e);
    if (e->place == kPlain || e->place == kUnderDot) stroke_.top = std::min(stroke_.top, y);
    // Results of an earlier check are taken up first: what it added now counts as on the line, and
    // what it rejected is sorted again by its side of the border. The counts below depend on these
    // shapes.
    if (e->shape == kAddedToLine) e->shape = kOnLine;
    if (e->shape == kRejected && upper != y) e->shape = upper < y ? kInsideLine : kAboveLine;
    if (e->shape == kAboveLine || e->shape == kInsideLine || e->place == kUnderBar) {
      above_upper += y < upper;
      inside_upper += upper < y;
    }
    if (e->shape == kInsideLine) {
      if (y < lower) {
        // A second open top within the line makes both it and the one before it points of the
        // line. loose_tops stays as it is on this way out, so of three open tops the second and
        // the third each cost one mistake. A count above 0 also ensures that JudgedBefore finds a
        // top and not BEG.
        if (stroke_.loose_tops > 0 && extrs_open(low_, e, MIN, 2)) {
          e->shape = JudgedBefore(e)->shape = kAddedToLine;
          ++mistakes;
          return;
        }
        ++stroke_.loose_tops;
      }
      if (stroke_.inner_tops != -1) ++stroke_.inner_tops;
    }
    // A top on the line or above it ends the series. From -1 inner_tops does not rise again within
    // the stroke, so End adds no tops to it. Tops not yet judged are measured against the level
    // upper_line_.
    if (e->shape == kAboveLine || e->shape == kOnLine || (e->shape == 0 && y <= upper_line_)) {
      stroke_.inner_tops = -1;
      stroke_.loose_tops = 0;
    }
    // From the third stroke on, a tall top is taken into the line, unless its stroke reaches to
    // within a filter step of the word's right edge.
    if (low_->rc->rec_flags & kDigitsInText && e->shape == kAboveLine && strokes >= 3 &&
        Box(StrokeEnd(e)).right < low_->box.right - step_) {
      e->shape = kAddedToLine;
      ++mistakes;
    }
    if (e->shape != kOnLine && e->shape != kAddedToLine) return;
    // A top under the lower border is plainly wrong and costs 4. One merely close to it is
    // rejected if it is also uneven: at a height of 60, and not German, a distance of 25 is
    // suspicious because 2 * 25 < 60, while 30 passes if the reach is at most 240.
    const int d = lower - y;
    if (d < 0) {
      e->shape = kRejected;
      mistakes += 4;
    } else if (!(reach <= tiny_ * d && (height_ <= narrow_ * d || e->place == kUnderDot)) && IsUneven(e, 1)) {
      e->shape = kRejected;
      ++mistakes;
    }
  }

  void Bottom(SPEC_TYPE* e) {
    const int y = YOf(low_, e), upper = Upper(e), lower = Lower(e);
    if (e->place == kPlain) stroke_.bottom = std::max(stroke_.bottom, y);
    if (e->shape == kAddedToLine) e->shape = kOnLine;
    if (e->shape == kRejected && lower != y) e->shape = y < lower ? kInsideLine : kBelowLine;
    if (e->shape == kInsideLine || e->shape == kBelowLine) {
      below_lower += lower < y;
      inside_lower += y < lower;
    }
    if (e->shape == kInsideLine) {
      if (upper < y) {
        // Bottoms need two loose ones before them where tops need one. With exactly two the
        // addition costs 2, with more it costs 1.
        if (stroke_.loose_bottoms > 1 && extrs_open(low_, e, MAX, 2)) {
          e->shape = JudgedBefore(e)->shape = kAddedToLine;
          mistakes += stroke_.loose_bottoms == 2 ? 2 : 1;
          return;
        }
        ++stroke_.loose_bottoms;
      }
      if (stroke_.inner_bottoms != -1) ++stroke_.inner_bottoms;
    }
    if (e->shape == kOnLine || e->shape == kBelowLine || (e->shape == 0 && y >= base_line_)) {
      stroke_.inner_bottoms = -1;
      stroke_.loose_bottoms = 0;
    }
    if (e->shape != kOnLine) return;
    // The mirror of the test in Top, measured from the upper border and without its exception for
    // kUnderDot.
    const int d = y - upper;
    if (d < 0) {
      e->shape = kRejected;
      mistakes += 4;
    } else if (!(reach <= tiny_ * d && height_ <= narrow_ * d) && IsUneven(e, -1)) {
      e->shape = kRejected;
      ++mistakes;
    }
  }

  // A stroke whose turning points all lie within the line should perhaps carry it.
  void End(SPEC_TYPE* end) {
    // Both counts are 0 or -1 when the stroke has no point within the line or already has one on
    // it or beyond; then there is nothing to add.
    if (stroke_.inner_bottoms <= 0 && stroke_.inner_tops <= 0) return;
    const _RECT box = Box(end);
    const int width = box.right - box.left, height = box.bottom - box.top;
    // A low stroke at the word's right end is left out unless it is wide. At a line height of 60
    // one of 20 by 25 is skipped, since 20 < 30 and 20 + 10 > 25.
    if (box.right > low_->box.right - step_ && height < height_ / 2 && height + height / 2 > width) return;
    const int16_t *x = FilteredX(low_), *y = FilteredY(low_);
    // Straight strokes and brackets do not carry the line. One that ends in a bottom well above
    // the lower border is remembered, as line_pos_mist may charge 100 for it.
    if (straight_stroke(stroke_.first, end->last, x, y, 5) ||
        curve_com_or_brkt(low_, end, stroke_.first, end->last, 5, kTextMode)) {
      const SPEC_TYPE* last = end->prev;
      if (stroke_.inner_bottoms > 0 && width <= height && last->mark == MAX &&
          Lower(last) - YOf(low_, last) > Quarter(height_)) {
        tall_narrow = true;
      }
      return;
    }
    const int k = german_ ? 1 : 0;
    const bool high = second_ && Quarter(base_line_ - upper_line_) < stroke_.bottom - stroke_.top;
    // With one or two inner tops the stroke must reach above the lowest fifth of the line: for
    // borders at 200 and 260 the limit is 40 + 208 = 248.
    const bool top = stroke_.inner_tops > 0 &&
                     (stroke_.inner_tops > 2 || high || stroke_.top < upper_line_ / 5 + 4 * base_line_ / 5);
    // The bottom must lie under the highest quarter of the line, for German the highest fifth:
    // with 200 and 260 under 215 or 212. The stroke's top must lie under the upper border as well.
    const bool bottom =
        stroke_.inner_bottoms > 0 &&
        (stroke_.inner_bottoms > 2 || high ||
         (upper_line_ < stroke_.top && base_line_ / (k + 4) + (k + 3) * upper_line_ / (k + 4) < stroke_.bottom));
    // Compares heights exactly, so turning points that share the extreme height are all added, at
    // one mistake each.
    for (SPEC_TYPE* e = end->prev; e->mark != BEG; e = e->prev) {
      const bool added = e->mark == MIN   ? top && YOf(low_, e) == stroke_.top
                         : e->mark == MAX ? bottom && YOf(low_, e) == stroke_.bottom
                                          : false;
      if (!added) continue;
      e->shape = kAddedToLine;
      ++mistakes;
    }
  }

  low_type* low_;
  const int32_t* upper_;
  const int32_t* lower_;
  int upper_line_;
  int base_line_;
  int height_;
  bool second_;
  bool german_;
  int narrow_;  // ratios of the line's height beyond which a distance is suspicious
  int tiny_;
  int step_;
  Stroke stroke_;
};

}  // namespace

// Whether the turn e can be seen from above, for MIN, or from below, for MAX. A point of the
// trajectory hides it when it lies further out and less than half a filter step to the side. With
// depth 2 the judged turn of that kind before it in the stroke must be open too.
bool extrs_open(const low_type* low, const SPEC_TYPE* e, int kind, int depth) {
  const int16_t *x = FilteredX(low), *y = FilteredY(low);
  const SPEC_TYPE* next = e->next;
  while (next && next->mark != END && next->mark != kind) next = next->next;
  // The stretch examined goes one element beyond the neighbouring turns on both sides, so that the
  // lines leading to them are included.
  if (next && next->mark == kind && next->next) next = next->next;
  const SPEC_TYPE* second = e;
  if (depth > 1) {
    const SPEC_TYPE* k = e->prev;
    while (k->mark != BEG && !(k->mark == kind && k->shape)) k = k->prev;
    if (k->mark != BEG) second = k;
  }
  const SPEC_TYPE* before = second->prev;
  while (before->mark != BEG && before->mark != kind) before = before->prev;
  if (before->mark == kind) before = before->prev;
  const int end = next ? next->last : e->last;
  const auto hides = [&](const SPEC_TYPE* turn, int k) {
    // The turn's own points do not hide it, even where they lie further out than point1.
    if (k >= turn->first && k <= turn->last) return false;
    const int i = turn->point1;
    return (kind == MIN ? y[k] < y[i] : y[k] > y[i]) && std::abs(x[i] - x[k]) < low->rc->filter_step / 2;
  };
  for (int k = before->first; k < end; ++k) {
    if (y[k] != kPenLift && (hides(e, k) || hides(second, k))) return false;
  }
  return true;
}

// Returns the number of mistakes, 0 for a line that suits. A direction of -1 means that the border
// lies too far in, 1 too far out, and a later finding replaces an earlier one. Directions are
// written only on a finding, and *lower_direction is read below, so the caller must set them
// beforehand.
int line_pos_mist(low_type* low, int upper_line, int base_line, int height, int upper_count, const Border& lower_points,
                  int* upper_direction, int* lower_direction, const int32_t* upper, const int32_t* lower, bool second) {
  PositionCheck check(low, upper_line, base_line, height, upper, lower, second);
  check.Walk();
  const rc_type* rc = low->rc;
  const int lower_count = lower_points.count;
  int m = check.mistakes;
  const auto blame = [&](int* direction, int value, int cost) {
    *direction = value;
    m += cost;
  };

  // With 3 points on the upper border and 8 above it the cost is 8 - 3 - 1 = 4. Both ways into
  // this branch make the cost at least 1.
  if (check.above_upper > 5 && ((upper_count < 5 && rc->language == kGerman) || upper_count + 1 < check.above_upper)) {
    blame(upper_direction, -1, check.above_upper - upper_count - 1);
  }
  const int width = low->box.right - low->box.left;
  // For a single stroke that is not wider than high these counts say little. The two findings on
  // the lower border exclude each other: one needs at most lower_count + 1 points below it, the
  // other more.
  if (check.strokes > 1 || width > low->box.bottom - low->box.top) {
    if (lower_count < check.inside_lower && check.below_lower <= lower_count + 1) {
      blame(lower_direction, 1, check.inside_lower - lower_count);
    }
    if (upper_count < check.inside_upper && check.above_upper <= upper_count + 1) {
      blame(upper_direction, 1, check.inside_upper - upper_count);
    }
    if (lower_count + 1 < check.below_lower && check.inside_lower <= lower_count) {
      blame(lower_direction, -1, check.below_lower - lower_count - 1);
    }
    if (check.tops > 4 && check.bottoms > 4 && check.inside_lower > 1 &&
        (!lower_count || low->box.right - lower_points.last().x > width / 2)) {
      m += 2;
    }
  }

  // Against the expected line, unless more points speak for this one than its confidence is worth.
  const int high = rc->exp_upper_conf, base = rc->exp_base_conf;
  // Both expectations must be strong. At a confidence of 80 each, two points are too few to
  // contradict them and three are enough.
  const auto doubtful = [&](int n) {
    return (high >= 90 && base >= 90 && n <= 3) || (high > 74 && base > 74 && n < 3) ||
           (high > 54 && base > 54 && n < 2);
  };
  const int expected = rc->exp_line_height, expected_base = rc->exp_baseline;
  // For an expected height of 60 the base may be off by 60, and the height may be from 24 to 150.
  // A lower border already found too far in makes the line low too, so the upper one is not blamed
  // for that again.
  if (base_line < expected_base - expected && doubtful(lower_count)) blame(lower_direction, -1, 3);
  if (height < (2 * expected + 2) / 5 && *lower_direction != -1 && doubtful(upper_count)) blame(upper_direction, -1, 3);
  if (base_line > expected_base + expected && doubtful(lower_count)) blame(lower_direction, 1, 3);
  if (height > 2 * expected + expected / 2 && doubtful(lower_count)) blame(upper_direction, 1, 3);
  if (upper_line > expected_base && base >= 55) {
    const int needed = base < 75 ? 1 : base < 90 ? 2 : 3;
    if (lower_count <= needed || upper_count <= needed) blame(upper_direction, -1, 5);
  }
  // Far more than the other charges here, so it outweighs them.
  if (check.tall_narrow && lower_count < 6 && upper_count < 6 && !check.below_lower && !check.above_upper) m += 100;
  const int32_t language = rc->language;
  if ((language == kFinnish || language == kSwedish || language == kDanish || language == kNorwegian) &&
      lower_count == 1 && upper_count == 1 && !check.above_upper && check.below_lower &&
      3 * check.reach >= 8 * height) {
    m += 100;
  }
  return m;
}

namespace {

// What a stroke of digits looks like from outside.
struct Digit {
  _RECT box;
  int class_;
  bool below;  // it reaches below the line
  bool above;
  int leftmost;
  int rightmost;
};

Digit Describe(const low_type* low, const SPEC_TYPE* end, const int32_t* upper) {
  Digit digit = {};
  digit.class_ = end->place;
  const SPEC_TYPE* e = end->prev;
  for (; e->mark != BEG; e = e->prev) {
    if (e->mark == MAX && e->shape == kBelowLine) digit.below = true;
    if (e->mark != MIN) continue;
    // Tops that carry one of these marks count as above only if their last point really lies over
    // the upper border there.
    const bool added = e->place == kUnderBar || e->shape == kTailMinimum || e->shape == kAddedToLine;
    if (e->shape == kAboveLine || (added && FilteredY(low)[e->last] < upper[Original(low, e->last)]))
      digit.above = true;
  }
  const int16_t *x = FilteredX(low), *y = FilteredY(low);
  GetTraceBox(x, y, e->first, end->last, &digit.box);
  // A negative result becomes index 0, so that both can be used as indices.
  digit.leftmost = std::max(ixMin(e->first, end->last, x, y), 0);
  digit.rightmost = std::max(ixMax(e->first, end->last, x, y), 0);
  return digit;
}

const SPEC_TYPE* NextEnd(const SPEC_TYPE* e) {
  do e = e->next;
  while (e && e->mark != END);
  return e;
}

// Of a single digit: the bottoms on the line have one below it under or over them.
bool HasLoopsBelow(const low_type* low) {
  // Expects the class of each stroke in place. Goes back from the end of the list to the last
  // plain element, giving up at an upright one, then requires of each bottom on the line in that
  // stroke an earlier one below the line whose width overlaps its own.
  const int16_t* x = FilteredX(low);
  const SPEC_TYPE* e = low->specl;
  while (e->next) e = e->next;
  while (e->prev && e->place != kPlain) {
    if (e->place == kUpright) return false;
    e = e->prev;
  }
  for (; e->prev && e->mark != BEG; e = e->prev) {
    if (e->mark != MAX || e->shape != kOnLine) continue;
    const auto [left, right] = std::minmax(x[e->first], x[e->last]);
    const SPEC_TYPE* k = e->prev;
    for (; k; k = k->prev) {
      if (k->mark != MAX || k->shape != kBelowLine) continue;
      if (std::max(x[k->first], x[k->last]) >= left && std::min(x[k->first], x[k->last]) <= right) break;
    }
    if (!k) return false;
  }
  return true;
}

}  // namespace

// Whether the strokes look like digits that stand in text: all of similar height, taller than the
// line, and together reaching either below or above it. Reads the shapes that the turning points
// have by now.
bool numbers_in_text(low_type* low, const int32_t* upper, const int32_t* lower) {
  const int strokes = classify_num_strokes(low, nullptr);
  const _RECT& word = low->box;
  int digits = 0, dots = 0, highest = 0, lowest = INT16_MAX;
  bool all_below = true, all_above = true;
  for (const SPEC_TYPE* end = NextEnd(low->specl); end; end = NextEnd(end)) {
    const Digit d = Describe(low, end, upper);
    if (d.class_ == kDotStroke) ++dots;
    if (d.class_ == kCrossed && d.box.top == word.top) return false;
    const bool curve = d.class_ == kRightBracket || d.class_ == kLeftBracket;
    // In a word from 100 to 200 a bracket must reach down to 180.
    if (curve && 5 * d.box.bottom < word.top + 4 * word.bottom) return false;
    if (d.class_ != kUpright && d.class_ != kPlain && d.class_ != kRightBracket) continue;
    ++digits;
    int height = d.box.bottom - d.box.top;
    // A digit 70 wide must be at least 50 high, and where the line is 60 high it needs 66, tested
    // at both its left and its right end.
    if (14 * height < 10 * (d.box.right - d.box.left)) return false;
    for (int side : {d.leftmost, d.rightmost}) {
      const int i = Original(low, side);
      if (10 * height < 11 * (lower[i] - upper[i])) return false;
    }
    bool below = d.below, above = d.above;
    const SPEC_TYPE* next_end = NextEnd(end);
    // The next stroke matters only if this one would spoil all_below or all_above. The two must be
    // apart both sideways and in height; then the height is that of both together.
    if (next_end && ((all_below && !below) || (all_above && !above))) {
      // Two strokes one above the other may be one digit.
      const _RECT next = Describe(low, next_end, upper).box;
      if (d.box.right < next.left && d.box.bottom < next.top) {
        below = true;
        height = next.bottom - d.box.top;
      } else if (next.right < d.box.left && next.bottom < d.box.top) {
        above = true;
        height = d.box.bottom - next.top;
      }
    }
    all_below = all_below && below;
    all_above = all_above && above;
    highest = std::max(highest, height);
    lowest = std::min(lowest, height);
  }
  // Heights may differ by half: 60 and 90 pass, 60 and 91 do not. The test for no digits comes
  // first, as lowest has no real value then.
  if (digits == 0 || (digits > 1 && !all_below && !all_above) || highest * 10 > lowest * 15) return false;
  if ((strokes >= 4 && digits == 1) || (strokes == 2 && dots == 1)) return false;
  return digits > 1 || (all_below && HasLoopsBelow(low));
}

}  // namespace lowlevel
