// Lower turning points give the lower border, upper ones the upper. Points that stand out are left out, and a line that
// doesn't suit the word is sought once more with what was learnt. Where nothing serves, the borders are level: at the
// expected line, or at a guess from the word's box.
#include "lowlevel/line.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "lowlevel/base.h"
#include "lowlevel/border.h"
#include "lowlevel/geometry.h"

namespace lowlevel {
namespace {

constexpr int kLevelPenalty = 100;  // a line that was guessed is worth nothing
constexpr int kSides[] = {16, 32};  // a border's start and end

int16_t Clamp16(int v) { return static_cast<int16_t>(std::clamp(v, INT16_MIN, INT16_MAX)); }

// Run sets the order of the steps. The borders hold one y for each point of the trace, in the
// trace's own coordinates, and each step reads or corrects them in place. Transform has to come
// last, since it overwrites the coordinates that the others compare with the borders and the box.
// What goes wrong on the way adds to penalty_, from which Report derives the confidence.
class LineFinder {
 public:
  // The caller's array holds 2 * n_ values, the lower border first and the upper one behind it.
  // Neither it nor the list is owned here.
  LineFinder(low_type* low, int32_t* borders)
      : low_(low),
        rc_(low->rc),
        box_(low->box),
        n_(low->n_points),
        lower_(borders),
        upper_(borders + low->n_points),
        list_(low->buffers[3].ptr) {
    std::fill_n(borders, 2 * n_, 0);
  }

  int Run() {
    // Text needs the flag and a mode other than digits only; everything else is treated as a line
    // of numbers.
    rc_->line_mode = rc_->rec_flags & kTextLine && rc_->rec_mode != kDigitsOnly ? kTextMode : kNumberMode;
    list_count_ = fill_i_point(list_, low_);
    if (list_count_ == 0) return 1;
    if (IsGiven()) {
      // Both lines are known for sure, so nothing is sought and pass_ stays null, which Report has
      // to allow for.
      SpecBord(false, nullptr);
    } else {
      if (IsText() && Classify()) return 1;
      if (Find()) return 1;
    }
    Adjust();
    Report();
    // Must run before Transform, as it compares the old x and borders with the box.
    FillRCNB();
    Transform();
    return 0;
  }

 private:
  // A pass over the word's turning points.
  struct Pass {
    Border lower;
    Border upper;
    int mistakes = 0;
  };

  // Only a full 100 for both values counts as given; less is a hint that the search may weigh.
  bool IsGiven() const { return rc_->exp_upper_conf == 100 && rc_->exp_base_conf == 100; }
  bool IsText() const { return rc_->line_mode == kTextMode; }
  int BoxHeight() const { return box_.bottom - box_.top; }
  int BoxWidth() const { return box_.right - box_.left; }

  // Amplitudes: their median, mean and maximum. 1 for too many.
  int Measure(int* maximum, int* count) {
    int16_t values[200];
    if (extract_ampl(low_, values, count)) return 1;
    // Without any amplitude the height of the box stands in for all three values.
    median_ = *count ? calc_mediana(values, *count) : BoxHeight();
    mean_ = *count ? calc_average(values, *count) : BoxHeight();
    *maximum = *count ? *std::max_element(values, values + *count) : BoxHeight();
    return 0;
  }

  int Classify() {
    // Clears what an earlier classification may have left on the turning points, since place and
    // shape steer the steps that follow.
    for (SPEC_TYPE* e = low_->specl->next; e; e = e->next) {
      if (!IsTurn(e)) continue;
      e->place = kPlain;
      e->shape = 0;
    }
    int count;
    if (Measure(&maximum_, &count)) return 1;
    classes_ = classify_strokes(low_, median_, maximum_, count);
    int later;
    // The median and mean are taken anew after the strokes are classified. The new maximum is
    // dropped, so maximum_ keeps its value from before.
    return Measure(&later, &count);
  }

  // Turns what a pass leaves as the line: level borders end the search.
  int Level(bool dash, const Border* points) {
    // Returns 0, as a level line is a result and not a failure; the penalty of 100 brings its
    // confidence down to 0.
    SpecBord(dash, points);
    penalty_ += kLevelPenalty;
    return 0;
  }

  int Find() {
    if (IsText()) {
      const int result = FindText();
      if (result >= 0) return result;
      // The word turned out to be a number.
      rc_->line_mode = kNumberMode;
      // With 10 or more of penalty the confidence can be no higher than 50.
      penalty_ += 10;
    }
    return FindNumbers();
  }

  // 0 when the line is found, 1 for failure, -1 when it is to be sought again as that of a number.
  int FindText() {
    Pass &first = passes_[0], &second = passes_[1];
    pass_ = &first;
    bool level = false;
    if (TextPass(false, &level)) return 1;
    if (level) return 0;
    if (first.mistakes > 0) {
      for (SPEC_TYPE* e = low_->specl->next; e; e = e->next) {
        // The shapes of the first pass are put aside, because they are needed again if the second
        // is no better.
        if (IsTurn(e)) e->extra = e->shape;
      }
      pass_ = &second;
      if (TextPass(true, &level)) return 1;
      if (level) return 0;
      const auto poor = [](const Pass& p) { return p.lower.count < 2 || p.upper.count < 2; };
      // Both passes did badly and each has a border with fewer than two points, so neither is
      // worth keeping.
      if (first.mistakes > 2 && second.mistakes > 2 && poor(first) && poor(second)) return Level(false, &second.lower);
      // A tie goes to the first pass but costs 10, as the two attempts didn't settle the matter.
      if (second.mistakes >= first.mistakes) {
        if (second.mistakes == first.mistakes) penalty_ += 10;
        for (SPEC_TYPE* e = low_->specl->next; e; e = e->next) {
          if (IsTurn(e)) e->shape = e->extra;
        }
        pass_ = &first;
        // The border arrays are shared by the passes and still hold the second one's result, so
        // they are computed again from the first one's points.
        SmoothBoth();
      }
    }
    if ((classes_.short_strokes || rc_->rec_flags & kDigitsInText) && numbers_in_text(low_, upper_, lower_)) {
      // If both expectations are at 90 or more, the level borders at the expected line are
      // preferred to a new search.
      if (rc_->exp_upper_conf < 90 || rc_->exp_base_conf < 90) return -1;
      return Level(false, nullptr);
    }
    CheckWidth();
    return 0;
  }

  // y grows downwards, so MAX stands for the lower border and MIN for the upper. The border must
  // have points and be sorted, because its first and last x are read here.
  LineChecks Checks(int kind) const {
    LineChecks checks = {};
    const Border& points = kind == MAX ? pass_->lower : pass_->upper;
    checks.kind = kind;
    checks.all = kind == MAX ? all_lower_ : all_upper_;
    checks.amplitude = median_;
    checks.mean_amplitude = mean_;
    checks.max_amplitude = maximum_;
    checks.first_x = points[0].x;
    checks.last_x = points.last().x;
    checks.lower = lower_;
    return checks;
  }

  void SmoothLower() { smooth_d_bord(pass_->lower, low_, smoothing_, lower_); }
  // Takes the lower border as input, so SmoothLower must have run since the last change to the
  // lower points.
  void SmoothUpper() { smooth_u_bord(pass_->upper, low_, smoothing_, upper_, lower_); }
  void MeasureLine() {
    calc_med_heights(low_, pass_->upper, pass_->lower, upper_, lower_, list_, list_count_, &height_, &upper_line_,
                     &base_line_);
  }
  void SmoothBoth() {
    SmoothLower();
    SmoothUpper();
    MeasureLine();
  }

  // The greatest distance of a point marked as below the line from the current lower border: y 300
  // over a border at 260 gives 40. It is 0 when there is no such point.
  int DeepestBelow() const {
    int deepest = 0;
    for (const SPEC_TYPE* e = low_->specl->next; e; e = e->next) {
      if (e->mark != MAX || e->shape != kBelowLine) continue;
      deepest = std::max(deepest, YOf(low_, e) - lower_[Original(low_, e->point1)]);
    }
    return deepest;
  }

  // The distance to expect between neighbouring points. A trusted line height is used as it is;
  // otherwise it is 1.4 times the mean spacing, so 6 points over 600 give 140. A narrow word shows
  // less of its spacing, and a confidence of 50 is enough there instead of 90.
  int StepOfPoints() const {
    const Border& points = pass_->lower;
    const int k = std::max(points.count, 1);
    const int span = points.count < 2 ? BoxWidth() : points.last().x - points[0].x;
    if (span >= BoxHeight()) return rc_->exp_upper_conf > 89 ? rc_->exp_line_height : span * 14 / (10 * k);
    return rc_->exp_upper_conf > 49 ? rc_->exp_line_height : BoxWidth() * 14 / (10 * k);
  }

  // Half the mean distance between turning points: 10 points in a box 600 wide give 30.
  void SetSmoothing() {
    const int points = std::max(all_lower_, all_upper_);
    smoothing_ = points ? BoxWidth() / (2 * points) : BoxWidth() / 2;
  }

  // Returns 1 for failure. When it sets *level, the borders are already written and the search is
  // over.
  int TextPass(bool second, bool* level) {
    Border &lower = pass_->lower, &upper = pass_->upper;
    if (extract_all_extr(low_, MAX, &lower, &all_lower_) || extract_all_extr(low_, MIN, &upper, &all_upper_)) return 1;
    if (!lower.count || !upper.count) {
      *level = true;
      return Level(is_defis(), nullptr);
    }
    sort_extr(&lower);
    sort_extr(&upper);
    StrokeClasses bars = classes_;
    // Changes only the copy, so that the second pass starts from the same classes_.
    if (classes_.strokes >= 4 && classes_.short_strokes) bars.bar_height = bars.safe_bar_height = 0;
    LineChecks checks = Checks(MAX);
    checks.step = StepOfPoints();
    // Directions and glitch flags count only in the second pass; in the first nothing has been
    // learnt yet.
    checks.direction = second ? lower_direction_ : 0;
    checks.second = second;
    checks.bar_height = bars.bar_height;
    checks.upper_flag = second && upper_glitch_;
    checks.lower_flag = second && lower_glitch_;
    LineChecks upper_checks = Checks(MIN);
    upper_checks.step = checks.step;
    upper_checks.direction = second ? upper_direction_ : 0;
    upper_checks.second = second;
    upper_checks.bar_height = bars.safe_bar_height;
    upper_checks.upper_flag = checks.upper_flag;
    upper_checks.lower_flag = checks.lower_flag;

    const bool changed = bord_correction(low_, &lower, checks);
    SetSmoothing();
    SmoothLower();
    // A correction may have put points out of the border, so some are sought again below the line.
    // DeepestBelow measures from lower_, which is why the border is smoothed before each call.
    if (changed) {
      const bool added = sub_max_to_line(low_, &lower, lower_, DeepestBelow());
      if (bord_correction(low_, &lower, checks)) {
        SmoothLower();
        if (sub_max_to_line(low_, &lower, lower_, DeepestBelow())) SmoothLower();
      } else if (added) {
        SmoothLower();
      }
    }
    // The height of the tallest upper point above the line. It needs the finished lower border, so
    // the upper one is corrected after it.
    for (int i = 0; i < upper.count; ++i) {
      upper_checks.upper_height = std::max(upper_checks.upper_height, lower_[upper[i].orig] - upper[i].y);
    }
    del_tail_min(low_, &upper, lower_, second);
    // One correction can expose another point that stands out, so a change calls for a second
    // round.
    if (bord_correction(low_, &upper, upper_checks)) bord_correction(low_, &upper, upper_checks);
    SmoothUpper();
    MeasureLine();

    // Also leaves the two directions that a second pass will start from.
    int mistakes = line_pos_mist(low_, upper_line_, base_line_, height_, upper.count, lower, &upper_direction_,
                                 &lower_direction_, upper_, lower_, second);
    if (mistakes > 99) {
      *level = true;
      return Level(false, &lower);
    }
    const auto glitches = [&](Border* border, const LineChecks& c) {
      border->Clear();
      find_gaps_in_line(low_, border, c, false, true);
      find_glitches_in_line(low_, border, c, 2, false, true, true);
    };
    glitches(&lower, checks);
    glitches(&upper, upper_checks);
    upper_glitch_ = upper.Has(kBump) || upper.Has(kBumpPair) || upper.Has(kBumpRun);
    lower_glitch_ = lower.Has(kDip) || lower.Has(kDipPair);
    // Glitches of both borders together count as one mistake, which is enough to make FindText try
    // a second pass.
    if (upper_glitch_ || lower_glitch_) ++mistakes;
    pass_->mistakes = mistakes;
    return 0;
  }

  // Numbers get a single pass. The lower border is corrected both before and after the upper one,
  // then both are smoothed from the final points.
  int FindNumbers() {
    pass_ = &passes_[0];
    Border &lower = pass_->lower, &upper = pass_->upper;
    classify_num_strokes(low_, &median_);
    if (extract_num_extr(low_, MAX, &lower) || extract_num_extr(low_, MIN, &upper)) return 1;
    all_lower_ = lower.count;
    all_upper_ = upper.count;
    if (!lower.count || !upper.count) return Level(is_defis(), nullptr);
    sort_extr(&lower);
    sort_extr(&upper);
    const LineChecks checks = Checks(MAX), upper_checks = Checks(MIN);
    SetSmoothing();
    num_bord_correction(low_, &lower, checks);
    SmoothLower();
    num_bord_correction(low_, &upper, upper_checks);
    num_bord_correction(low_, &lower, checks);
    SmoothBoth();
    return 0;
  }

  // Extends a border that ends too early, and looks whether the line can be one at all.
  void CheckWidth() {
    Border &lower = pass_->lower, &upper = pass_->upper;
    const int factor = rc_->language == kGerman ? 3 : 2;
    bool extended = false;
    for (int side : kSides) {
      const int i = list_[side == kSides[0] ? 0 : list_count_ - 1];
      // An end is too narrow if its width is at most half the line height, or a third for German:
      // with a height of 60, at most 30 or 20.
      if ((lower_[i] - upper_[i]) * factor > height_) continue;
      penalty_ += 5;
      if (!lower.count || !upper.count) return;
      // The border that stops short is the one to extend: at the start the one whose first point
      // lies further right, at the end the one whose last point lies further left.
      const bool lower_ends = side == kSides[0] ? lower[0].x > upper[0].x : lower.last().x < upper.last().x;
      Border& border = lower_ends ? lower : upper;
      const Border& other = lower_ends ? upper : lower;
      const EXTR& end = side == kSides[0] ? border[0] : border.last();
      correct_narrow_ends(&border, other, end.y - (lower_ends ? upper_ : lower_)[end.orig], side);
      if (lower_ends) {
        SmoothLower();
      } else {
        SmoothUpper();
      }
      extended = true;
    }
    // The heights are measured again only after both ends are done, as the next test of an end
    // still needs the old height_.
    if (extended) MeasureLine();
    for (int i = 0; i < n_; ++i) {
      // Borders that touch or cross anywhere can't be a line, and one such point is enough to give
      // it up.
      if (low_->y[i] == kPenLift || lower_[i] > upper_[i]) continue;
      Level(false, &lower);
      return;
    }
    if (!IsPlausible()) Level(false, &lower);
  }

  // Expectations weigh only as much as their confidence. With 60 expected at a confidence of 80, a
  // height of 19 is below a third and needs 3 points to be believed; at 90 it needs 4.
  bool IsPlausible() const {
    const int expected = rc_->exp_line_height, confidence = rc_->exp_upper_conf;
    const int points = std::min(pass_->lower.count, pass_->upper.count);
    if (height_ <= 11 || (height_ > 3 * expected && confidence >= 75)) return false;
    if (height_ < (expected + 1) / 3 && confidence >= 75 && points < (confidence >= 90 ? 4 : 3)) return false;
    return height_ >= expected / 2 || confidence < 55 || points >= 2;
  }

  // One or two level strokes.
  bool is_defis() const {
    int strokes = 0;
    for (const SPEC_TYPE* e = low_->specl->next; e; e = e->next) {
      // Strokes are counted at their END elements. A third stroke, or one that isn't level,
      // settles that this is no dash.
      if (e->mark == END && (++strokes > 2 || (e->place != kLevelStroke && e->place != kLevel))) return false;
    }
    return strokes > 0;
  }

  // Sets both borders level. The expected height serves if its confidence is above 49, then the
  // shape of a dash, then a guess from the box and the given points.
  void SpecBord(bool dash, const Border* points) {
    const int expected = rc_->exp_line_height;
    const auto median = [&] {
      // One point has no median worth using, so the bottom of the box is the base line.
      if (!points || points->count < 2) return int{box_.bottom};
      std::array<int16_t, 100> values;
      for (int i = 0; i < points->count; ++i) values[i] = (*points)[i].y;
      return calc_mediana(values.data(), points->count);
    };
    if (rc_->exp_upper_conf > 49) {
      if (rc_->exp_base_conf > 49) {
        base_line_ = rc_->exp_baseline;
      } else if (BoxHeight() < expected) {
        // A word lower than the expected line is put in its middle: a box of 100..140 with 60
        // expected gives 90..150.
        base_line_ = box_.bottom / 2 + box_.top / 2 + expected / 2;
      } else {
        base_line_ = median();
      }
      upper_line_ = base_line_ - expected;
      if (rc_->exp_base_conf <= 49 && BoxHeight() < expected) {
        upper_line_ = box_.bottom / 2 + box_.top / 2 - expected / 2;
      }
    } else if (dash) {
      // A dash gets at least 12 of room above and below: a box of 200..204 gives 188..216.
      const int height = std::max(BoxHeight(), 12);
      base_line_ = box_.bottom + height;
      upper_line_ = box_.top - height;
    } else {
      base_line_ = median();
      // Two thirds of the box, but no higher than its top: a box of 100..190 with the base line at
      // 190 gives 130.
      upper_line_ = std::max(base_line_ - (2 * BoxHeight() + 1) / 3, int{box_.top});
    }
    height_ = base_line_ - upper_line_;
    for (int i = 0; i < n_; ++i) {
      const bool lift = low_->y[i] == kPenLift;
      // Pen lifts hold 0, which FillRCNB takes as having no border.
      lower_[i] = lift ? 0 : base_line_;
      upper_[i] = lift ? 0 : upper_line_;
    }
  }

  template <typename Change>
  void Widen(Change change) {
    // Moves both borders outwards by what change returns for the local width; a negative value
    // draws them together.
    for (int i = 0; i < n_; ++i) {
      if (low_->y[i] == kPenLift) continue;
      const int d = change(lower_[i] - upper_[i]);
      lower_[i] += d;
      upper_[i] -= d;
    }
  }

  void Adjust() {
    const int box = BoxHeight();
    if (all_lower_ + all_upper_ < 7 && box > 0 && height_ > box - Quarter(box)) {
      // A word as tall as its line has neither ascenders nor descenders to show where the line is.
      const int d = (height_ + 3) / 6;
      Widen([&](int width) { return -std::min<int>(d, (box / 2 + int64_t{width} * d) / box); });
      upper_line_ += d;
      base_line_ -= d;
      height_ -= 2 * d;
    }
    // Keeps a thin line from being blown up by the division by its height in Transform: 8 becomes
    // 20.
    if (height_ < 12) {
      Widen([](int) { return 6; });
      upper_line_ -= 6;
      base_line_ += 6;
      height_ += 12;
      penalty_ += 20;
    }
  }

  int Confidence(int points) const {
    // A line that was guessed or given was not measured from points, so it earns no confidence.
    if (penalty_ >= kLevelPenalty || points < 1 || IsGiven()) return 0;
    if (penalty_ == 0 && points >= 5) return 90;
    // One narrow end costs 5 and still lands here or in the next step; two cost 10 and leave 50 at
    // most.
    if (penalty_ < 10 && points >= 4) return 75;
    if (penalty_ < 10 && points >= 3) return 55;
    return points >= 2 ? 50 : 45;
  }

  void Report() {
    rc_->line_height = Clamp16(height_);
    rc_->baseline = Clamp16(base_line_);
    const int lower = pass_ ? pass_->lower.count : 0, upper = pass_ ? pass_->upper.count : 0;
    // The upper border rests on the lower one, so the smaller of the two counts decides.
    rc_->upper_conf = static_cast<int16_t>(Confidence(std::min(lower, upper)));
    rc_->base_conf = static_cast<int16_t>(Confidence(lower));
    int64_t sum = 0;
    int points = 0;
    for (int i = 0; i < n_; ++i) {
      if (low_->y[i] == kPenLift) continue;
      sum += std::abs(lower_[i] - base_line_);
      ++points;
    }
    // A lower border that strays far from the straight base line is less certain: for a height of
    // 60, a mean distance of 24 or more caps the confidence at 50.
    if (sum / points >= (2 * height_ + 2) / 5) rc_->base_conf = std::min<int16_t>(rc_->base_conf, 50);
  }

  // The borders at ten places across the word. Behind its last point they go on as they were.
  void FillRCNB() {
    const int height = std::max(BoxHeight(), 1), width = std::max(BoxWidth(), 1);
    const auto sample = [&](int v) {
      // Scales the height within the box to a byte: 40 below the top of a box 80 high gives 127.
      // Values outside the box are pulled to its edges.
      return static_cast<uint8_t>(std::min(std::max(v - box_.top, 1), height) * 255 / height);
    };
    int found = list_[0];
    // The list is ordered by x and the places move to the right, so k never has to go back.
    for (int pair = 0, k = 0; pair < 10; ++pair) {
      const int x = box_.left + pair * width / 9;
      while (pair && k < list_count_ && (low_->x[list_[k]] < x || !upper_[list_[k]])) ++k;
      if (k < list_count_) found = list_[k];
      rc_->border_samples[2 * pair] = sample(upper_[found]);
      rc_->border_samples[2 * pair + 1] = sample(lower_[found]);
    }
  }

  void Transform() {
    // Far strays stop where the units end: 0 and 32767 mark an empty box, and -1 a pen lift.
    const auto unit = [](int64_t v) { return static_cast<int16_t>(std::clamp<int64_t>(v, 1, 32000)); };
    const int64_t height = std::max(height_, 1);
    for (int i = 0; i < n_; ++i) {
      int64_t y = low_->y[i];
      if (y == kPenLift) continue;
      const int lower = lower_[i], upper = upper_[i], width = std::max(lower - upper, 1);
      // Outside the borders of a text line the common height is the scale, so that ascenders and
      // descenders don't swell where the borders happen to lie close together.
      if (IsText() && y > lower) {
        y = (y - lower) * kLineUnits / height + kBaseLine;
      } else if (IsText() && y < upper) {
        y = (y - upper) * kLineUnits / height + kUpperLine;
      } else {
        // Between the borders the local width is the scale, which straightens a slanting line: the
        // upper border lands on kUpperLine and the lower one kLineUnits below it.
        y = (y - upper) * kLineUnits / width + kUpperLine;
      }
      low_->y[i] = unit(y);
      // x uses the common height throughout, so letters keep their proportions; the left edge of
      // the box lands on kLineUnits.
      low_->x[i] = unit((int64_t{low_->x[i]} - box_.left) * kLineUnits / height + kLineUnits);
    }
  }

  low_type* low_;
  rc_type* rc_;
  const _RECT box_;
  int n_;
  int32_t* lower_;
  int32_t* upper_;
  // Lives in buffers[3] of low, which must not be used for anything else until FillRCNB is done.
  int16_t* list_;  // the points by x
  int list_count_ = 0;
  StrokeClasses classes_;
  Pass passes_[2];
  Pass* pass_ = nullptr;  // the one that gave the borders
  int all_lower_ = 0, all_upper_ = 0;
  int median_ = 0, mean_ = 0, maximum_ = 0;  // amplitudes
  int smoothing_ = 0;
  // Written by one text pass and read by the next, like the glitch flags below.
  int lower_direction_ = 0, upper_direction_ = 0;
  bool lower_glitch_ = false, upper_glitch_ = false;
  int height_ = 0, upper_line_ = 0, base_line_ = 0;
  // Only ever grows; its steps of 5, 10, 20 and 100 are matched to the limits in Confidence.
  int penalty_ = 0;
};

}  // namespace

// Returns 1 if memory runs out or no line can be sought. Scaling is the last step of Run, so after
// a 1 the coordinates have not been scaled.
int transfrmN(low_type* low) {
  const uint32_t size = 2 * static_cast<uint32_t>(low->n_points) * sizeof(int32_t);
  auto* borders = static_cast<int32_t*>(HWRMemoryAlloc(size));
  if (!borders) return 1;
  const int result = LineFinder(low, borders).Run();
  HWRMemoryFree(borders);
  return result;
}

}  // namespace lowlevel
