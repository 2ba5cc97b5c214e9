// Finds border points that aren't on the line: bottoms of descenders, tops of tall letters, hooks within the line. A
// point or a small group is compared with its neighbours along the border and with the heights of its own stroke; what
// is marked is judged once more by its shape and then removed or taken back.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/border.h"
#include "lowlevel/geometry.h"

namespace lowlevel {
namespace {

// Per cent of the distance (slope) and of the letters' height that a point has to differ by. Index: 1 when it lies
// below its neighbours, + 2 for the lower border, + 4 inside the border and 8 at its end.
struct Limits {
  // Rise or fall wanted per 100 units of width. Where the entry is 0 the test passes at any
  // distance and the height alone decides.
  int8_t slope[12];
  int8_t height[12];
};
// For single points. Example: index 5 is a point inside the upper border that lies below its
// neighbours; its 32 per cent of a reference height of 50 make 16 units.
constexpr Limits kGaps = {{35, 35, 35, 35, 0, 0, 0, 0, 35, 50, 50, 50},
                          {34, 48, 37, 48, 32, 32, 32, 32, 47, 50, 50, 50}};
constexpr Limits kGroups = {{35, 45, 35, 35, 45, 45, 45, 45, 35, 50, 50, 50},
                            {48, 48, 48, 48, 32, 32, 32, 32, 47, 50, 50, 50}};
constexpr Limits kGermanGaps = {{35, 35, 35, 35, 45, 55, 45, 45, 26, 50, 40, 50},
                                {31, 48, 37, 48, 32, 40, 30, 32, 40, 50, 50, 50}};
constexpr Limits kGermanGroups = {{35, 45, 35, 35, 36, 55, 45, 45, 26, 55, 50, 50},
                                  {48, 48, 48, 48, 32, 50, 30, 32, 40, 50, 50, 50}};

bool IsGerman(const low_type* low) { return low->rc->language == kGerman; }

// Horizontal distance without the blanks between strokes.
int Ahead(const EXTR& a, const EXTR& b) { return (b.x - a.x) - (b.x_shift - a.x_shift); }

// y grows downward, so the result is positive above the smoothed lower border. The array is
// indexed like the original trace, hence e.orig and not an index of the filtered one.
int AboveLower(const EXTR& e, const int32_t* lower) { return lower[e.orig] - e.y; }

int Opposite(int kind) { return kind == MIN ? MAX : MIN; }

bool IsPlainTop(const SPEC_TYPE* e) { return e->place == kPlain || e->place == kUnderDot; }

// prev is read unchecked, so the point needs a predecessor in the list; next may be null.
bool AtStrokeEnd(const SPEC_TYPE* e) { return e->prev->mark == BEG || (e->next && e->next->mark == END); }

// Whether a neighbour of the opposite kind lies less than `limit` away.
bool HasNear(const low_type* low, const SPEC_TYPE* e, int kind, int limit) {
  for (const SPEC_TYPE* k : {e->prev, e->next}) {
    if (k && k->mark == Opposite(kind) && std::abs(YOf(low, k) - YOf(low, e)) < limit) return true;
  }
  return false;
}

// Whether an upper neighbour lies more than `limit` above it.
bool HasFarTop(const low_type* low, const SPEC_TYPE* e, int limit) {
  for (const SPEC_TYPE* k : {e->prev, e->next}) {
    if (IsMin(k) && YOf(low, e) - YOf(low, k) > limit) return true;
  }
  return false;
}

// Judges the marks that point into the line: bumps of the lower border and dips of the upper one.
// The opposite marks belong to glitch_to_sub_max and glitch_to_super_min. A single mark that finds
// no support here keeps its code, which later steps treat as neither outside nor inside.
void glitch_to_inside(const low_type* low, Border* border, const LineChecks& c) {
  Border& e = *border;
  const int n = e.count, kind = c.kind, t = c.mean_amplitude;
  const int single = kind == MAX ? kBump : kDip, pair = kind == MAX ? kBumpPair : kDipPair;
  const auto step = [&](int i, int j) { return j >= 0 && j < n && std::abs(e[i].y - e[j].y) > t; };
  for (int i = 0; i < n; ++i) {
    const SPEC_TYPE* a = e[i].spec;
    if (e[i].susp == single) {
      if (a->shape == kAddedToLine) continue;
      if (a->place == kUnderDot) {
        e[i].susp = 0;
        continue;
      }
      // The last top between two bottoms may sit low without being a hook, provided its stroke
      // still rises by more than half the mean amplitude.
      if (kind == MIN && !IsGerman(low) && i == n - 1 && IsMax(a->next) && e[i].x >= c.last_x && IsMax(a->prev) &&
          YOf(low, a->prev) - YOf(low, a) > t / 2) {
        e[i].susp = 0;
        continue;
      }
      // One sign is enough: a short stroke to a neighbouring turn, a place at the stroke's end, or
      // a step of more than t to the next border point.
      if (HasNear(low, a, kind, t) || AtStrokeEnd(a) || step(i, i - 1) || step(i, i + 1)) e[i].susp = kInside;
    } else if (e[i].susp == pair && i < n - 1) {
      const SPEC_TYPE* b = e[i + 1].spec;
      const auto stays = [](const SPEC_TYPE* k) { return k->place == kUnderDot || k->shape == kAddedToLine; };
      // A low pair of tops at either outer end of the upper border is taken as ordinary and its
      // marks are cleared.
      const bool top_end =
          kind == MIN && ((i == n - 2 && IsMax(b->next) && e[i + 1].x >= c.last_x) || (i == 0 && e[0].x <= c.first_x));
      if (stays(a) || stays(b) || top_end) {
        e[i].susp = e[i + 1].susp = 0;
      } else if ((HasNear(low, a, kind, t) || AtStrokeEnd(a) || step(i, i - 1)) &&
                 (HasNear(low, b, kind, t) || AtStrokeEnd(b) || step(i + 1, i + 2))) {
        // Both points need a sign of their own, and the step between the two doesn't count as one,
        // so step looks only outward.
        e[i].susp = e[i + 1].susp = kInside;
      }
      // Skips the second point of the pair, which would otherwise be read as the start of another
      // pair.
      ++i;
    }
  }
}

// Whether a low point is an ordinary letter's bottom and no loop below the line: wide, and its stroke goes on
// rightward.
bool non_sub(const low_type* low, const SPEC_TYPE* e) {
  const int16_t *x = FilteredX(low), *y = FilteredY(low);
  const int tolerance = low->rc->filter_step;
  const int top = std::min(y[e->first], y[e->last]);
  // The turn has to be at least 2.5 times as wide as it is deep: a depth of 10 needs a width of
  // 25. Depth is measured from the higher of its two ends.
  if (2 * (x[e->last] - x[e->first]) < 5 * (YOf(low, e) - top)) return false;
  const SPEC_TYPE *before = e->prev, *next = e->next;
  if (!IsMin(before) || !IsMin(next)) return false;
  // A next top that turns back to the left of its own start and lies lower than the top before it
  // speaks for a loop.
  if (XOf(low, next) < x[next->first] && YOf(low, before) < YOf(low, next)) return false;
  // From here the path from the turn to the next top is checked. It may only leave the turn to the
  // right, with filter_step as the allowance in both directions.
  const int p = e->last, q = next->last, right = x[p] + tolerance, high = y[p] - tolerance;
  const int leftmost = ixMin(p, q, x, y);
  if (leftmost >= 0 && y[leftmost] < high) return x[leftmost] >= right;
  // Points no higher than the turn's end and not yet right of it decide nothing. From the first
  // one that leaves this zone, the leftmost point of the rest must lie to the right.
  for (int k = p + 1; k < q; ++k) {
    if (y[k] >= high && x[k] <= right) continue;
    const int m = ixMin(k, q, x, y);
    return m >= 0 && x[m] >= right;
  }
  return true;
}

// Turns the dips of the lower border into kUnder when they are deep and don't look like an
// ordinary bottom. With keep set, a dip that fails this test becomes kUnder too instead of being
// cleared.
void glitch_to_sub_max(const low_type* low, Border* border, int t, bool keep) {
  Border& e = *border;
  const int n = e.count;
  const int16_t otherwise = keep ? int{kUnder} : 0;
  const auto below = [&](int i, int j) { return j >= 0 && j < n && e[i].y - e[j].y > t; };
  const auto ordinary = [&](const SPEC_TYPE* k) { return non_sub(low, k) || k->shape == kAddedToLine; };
  for (int i = 0; i < n; ++i) {
    SPEC_TYPE* a = e[i].spec;
    if (e[i].susp == kDip) {
      // sub_max_to_line has put this point back on the line; skipping it keeps it from being
      // removed again as a single dip.
      if (a->shape == kAddedToLine) continue;
      const bool deep = !non_sub(low, a) && (HasFarTop(low, a, t) || below(i, i - 1) || below(i, i + 1));
      e[i].susp = deep ? int16_t{kUnder} : otherwise;
    } else if (e[i].susp == kDipPair && i < n - 1) {
      SPEC_TYPE* b = e[i + 1].spec;
      // Each point is compared only with the border point outside the pair, as its partner is
      // about as deep and would hide the step.
      const bool deep = !ordinary(a) && (HasFarTop(low, a, t) || below(i, i - 1)) && !ordinary(b) &&
                        (HasFarTop(low, b, t) || below(i + 1, i + 2));
      e[i].susp = e[i + 1].susp = deep ? int16_t{kUnder} : otherwise;
      ++i;
    }
  }
}

// Whether an upper point is the top of a wide arch.
bool is_arch_min(const low_type* low, const Border& e, int i, const int32_t* lower) {
  // The first four points of the border are never taken for arches, and neither is any point in
  // German text.
  if (IsGerman(low) || i < 4) return false;
  const SPEC_TYPE* a = e[i].spec;
  if (a->shape == kAddedToLine) return true;
  if (!IsMax(a->prev) || !IsMax(a->next)) return false;
  const int16_t *x = FilteredX(low), *y = FilteredY(low);
  // The arch must be more than three times as wide as it is high, measured from the lower of its
  // two ends.
  if (x[a->last] - x[a->first] <= 3 * (std::max(y[a->first], y[a->last]) - YOf(low, a))) return false;
  // Two thirds of the way down from the top to the lower border. With the top at 100 and the
  // border at 160 this gives 33 + 107 = 140, and both neighbouring bottoms have to lie below that.
  const int level = (e[i].y + 1) / 3 + (2 * lower[e[i].orig] + 1) / 3;
  return YOf(low, a->prev) > level && YOf(low, a->next) > level;
}

// Decides on a whole bump of one, two or three points at once: all become kOver or all are
// cleared. One point of an unsuitable place is enough to clear the group, even with upper_flag
// set.
void glitch_to_super_min(const low_type* low, Border* border, const LineChecks& c) {
  Border& e = *border;
  for (int i = 0; i < e.count; ++i) {
    const int size = e[i].susp == kBump ? 1 : e[i].susp == kBumpPair ? 2 : e[i].susp == kBumpRun ? 3 : 0;
    if (!size || i + size > e.count) continue;
    bool plain = true, tall = true, arch = false;
    for (int k = i; k < i + size; ++k) {
      plain = plain && IsPlainTop(e[k].spec);
      // With an upper_height of 40 each point has to stand at least 22 above the lower border.
      tall = tall && AboveLower(e[k], c.lower) * 100 >= 55 * c.upper_height;
      arch = arch || is_arch_min(low, e, k, c.lower);
    }
    const bool over = plain && (c.upper_flag || (!arch && tall));
    for (int k = i; k < i + size; ++k) e[k].susp = over ? int16_t{kOver} : int16_t{0};
    i += size - 1;
  }
}

// Takes points back that aren't much taller than the rest.
void super_min_to_line(Border* border, const int32_t* lower) {
  int highest = 0, sum = 0, count = 0;
  for (int i = 0; i < border->count; ++i) {
    const EXTR& e = (*border)[i];
    if (e.susp == kOver) continue;
    highest = std::max(highest, AboveLower(e, lower));
    sum += AboveLower(e, lower);
    ++count;
  }
  // Three quarters of the highest ordinary point plus a quarter of their mean: with 40 and 32 the
  // limit is 40 - 10 + 8 = 38. If every point is kOver the limit is 0, and points above the lower
  // border stay marked.
  const int limit = highest - Quarter(highest) + Quarter(count ? sum / count : 0);
  for (int i = 0; i < border->count; ++i) {
    EXTR& e = (*border)[i];
    if (e.susp == kOver && AboveLower(e, lower) <= limit) e.susp = kAdded;
  }
}

// --- Neighbours of which one lies outside and the other inside the line: one of them has to be on it.

int OutsideCode(int kind) { return kind == MAX ? kUnder : kOver; }

bool IsMixed(const EXTR& a, const EXTR& b, int outside) {
  return (a.susp == outside && b.susp == kInside) || (a.susp == kInside && b.susp == outside);
}

// Puts point k of the pair (j - 1, j) back on the line, with up to two like it on its side.
void ret_to_line(Border* border, int j, int k) {
  const int16_t code = (*border)[k].susp;
  const int step = k == j ? 1 : -1;
  for (int i = k, left = 3; left > 0 && i >= 0 && i < border->count && (*border)[i].susp == code; i += step, --left) {
    (*border)[i].susp = static_cast<int16_t>(-code);
  }
}

// An upper point as tall as a letter with a bar stays outside.
bool KeepByBar(Border* border, int j, const LineChecks& c, int threshold) {
  if (c.kind != MIN || threshold <= 0) return false;
  Border& e = *border;
  for (int tall : {j + 1, j}) {
    if (e[tall].susp == kOver && AboveLower(e[tall], c.lower) >= threshold) {
      ret_to_line(border, j + 1, tall == j ? j + 1 : j);
      return true;
    }
  }
  return false;
}

// By the points that nothing speaks against; false when there are fewer than 2.
bool neibour_susp_extr(Border* border, const LineChecks& c, int threshold) {
  Border& e = *border;
  const int outside = OutsideCode(c.kind);
  const auto value = [&](const EXTR& k) { return c.kind == MAX ? k.y : AboveLower(k, c.lower); };
  int sum = 0, count = 0;
  for (int i = 0; i < e.count; ++i) {
    if (e[i].susp == outside || e[i].susp == kInside) continue;
    sum += value(e[i]);
    ++count;
  }
  // Nothing has been changed yet, so the caller can fall back on neibour_susp_ampl.
  if (count < 2) return false;
  // Taken once before the loop; points returned on the way don't shift it.
  const int mean = sum / count;
  for (int j = 0; j + 1 < e.count; ++j) {
    if (!IsMixed(e[j], e[j + 1], outside) || KeepByBar(border, j, c, threshold)) continue;
    const bool second = std::abs(value(e[j + 1]) - mean) < std::abs(value(e[j]) - mean);
    ret_to_line(border, j + 1, second ? j + 1 : j);
  }
  return true;
}

// By the heights of the strokes.
void neibour_susp_ampl(const low_type* low, Border* border, const LineChecks& c, int threshold) {
  Border& e = *border;
  const int outside = OutsideCode(c.kind), factor = IsGerman(low) ? 10 : 8;
  const auto value = [&](const EXTR& k) { return c.kind == MAX ? calc_ampl(low, k, MAX) : AboveLower(k, c.lower); };
  for (int j = 0; j + 1 < e.count; ++j) {
    if (!IsMixed(e[j], e[j + 1], outside)) continue;
    const int a = value(e[j]), b = value(e[j + 1]);
    int kept;
    if (c.kind == MAX) {
      const int inner = e[j].susp == kInside ? j : j + 1, outer = inner == j ? j + 1 : j;
      // A lower point right at the stroke's start gives way to its outer partner, unless that one
      // is at least 1.5 steps high.
      if (e[inner].spec->prev->mark == BEG && 2 * (outer == j ? a : b) < 3 * c.step) {
        ret_to_line(border, j + 1, outer);
        continue;
      }
    } else if (KeepByBar(border, j, c, threshold)) {
      continue;
    }
    // A height of at most an eighth of the largest amplitude, or a tenth in German, can't be on
    // the line, so the other point is returned. This also covers a height of 0.
    if (a * factor <= c.max_amplitude) {
      kept = j + 1;
    } else if (b * factor <= c.max_amplitude) {
      kept = j;
    } else if (!IsGerman(low) && std::abs(b - c.step) < std::abs(a - c.step)) {
      kept = j + 1;
    } else if (int64_t{c.step} * c.step < int64_t{a} * b) {
      // When the product of the heights exceeds the square of the step, both are large on the
      // whole and the smaller fits better; otherwise the larger does. With a step of 30, heights
      // of 50 and 25 give 1250 > 900 and 25 is returned. The product is 64 bits wide against
      // overflow.
      kept = b < a ? j + 1 : j;
    } else {
      kept = a > b ? j : j + 1;
    }
    ret_to_line(border, j + 1, kept);
  }
}

// Direction 1 returns the inside point of each mixed pair to the line and -1 the outside one,
// without looking at heights.
void spec_neibour_extr(Border* border, int kind, int direction) {
  const int outside = OutsideCode(kind);
  for (int j = 0; j + 1 < border->count; ++j) {
    if (!IsMixed((*border)[j], (*border)[j + 1], outside)) continue;
    int kept = j;
    if (direction == 1 && (*border)[j].susp != kInside) kept = j + 1;
    if (direction == -1 && (*border)[j].susp != outside) kept = j + 1;
    ret_to_line(border, j + 1, kept);
  }
}

// One full round of marking. It expects cleared marks, since the searches only set them, and
// removes nothing itself.
void Judge(low_type* low, Border* border, const LineChecks& c) {
  const bool lower = c.kind == MAX;
  // Single points come first because the search for groups skips most points that are already
  // marked.
  find_gaps_in_line(low, border, c, false, false);
  find_glitches_in_line(low, border, c, lower ? 1 : 2, false, false, true);
  if (lower) {
    glitch_to_sub_max(low, border, c.mean_amplitude, c.lower_flag);
  } else {
    glitch_to_super_min(low, border, c);
    // Must come before the mixed pairs are settled, so that a top taken back here no longer
    // disputes its neighbour's place.
    if (border->Has(kOver)) super_min_to_line(border, c.lower);
  }
  glitch_to_inside(low, border, c);
  if (c.second && c.direction) {
    spec_neibour_extr(border, c.kind, c.direction);
    return;
  }
  // If bar_height doesn't exceed filter_step, the threshold isn't positive and KeepByBar has no
  // effect.
  const int threshold = c.bar_height - low->rc->filter_step;
  if (!neibour_susp_extr(border, c, threshold)) neibour_susp_ampl(low, border, c, threshold);
}

// Removes the points with a code from the line; false when there are none.
bool Remove(Border* border, int code, Role role) {
  if (!border->Has(code)) return false;
  for (int i = 0; i < border->count; ++i) {
    EXTR& e = (*border)[i];
    if (e.susp == code) {
      e.spec->shape = role;
    } else {
      e.susp = 0;
    }
  }
  border->Erase(code);
  return true;
}

}  // namespace

// Height of the stroke at a border point, from its neighbours of the opposite kind. Plain
// neighbours go first; if they give nothing, three quarters of the larger height to any such
// neighbour is used, and 0 if there is none.
int calc_ampl(const low_type* low, const EXTR& e, int kind) {
  const int opposite = Opposite(kind);
  const SPEC_TYPE *before = e.spec->prev, *next = e.spec->next;
  const auto height = [&](const SPEC_TYPE* k, bool plain) {
    if (!k || k->mark != opposite || (plain && !IsPlainTop(k))) return 0;
    return kind == MIN ? YOf(low, k) - e.y : e.y - YOf(low, k);
  };
  const int a = height(before, true), b = height(next, true);
  int result = a ? a : b;
  if (a && b) {
    // Near the start or end of a stroke one side is often cut short, so the larger height counts:
    // 40 and 10 give 40 there, but 25 in the middle of a stroke.
    const bool edge = (next->next && next->next->mark == END) || (before->prev && before->prev->mark == BEG);
    result = edge ? std::max(a, b) : (a + b) >> 1;
  }
  if (result) return result;
  const int most = std::max(height(before, false), height(next, false));
  return most - Quarter(most);
}

// Marks single points as kBump or kDip. An end is judged by slope and height against its one
// neighbour, an inner point by height against both. Marks already set aren't cleared.
void find_gaps_in_line(const low_type* low, Border* border, const LineChecks& c, bool relaxed, bool strict) {
  Border& e = *border;
  const int n = e.count;
  if (n < 2) return;
  const bool german = IsGerman(low), upper = c.kind == MIN;
  const Limits& limits = german ? kGermanGaps : kGaps;
  const auto reference = [&](const EXTR& k) { return upper ? AboveLower(k, c.lower) : calc_ampl(low, k, c.kind); };
  const auto reference2 = [&](const EXTR& a, const EXTR& b) {
    return std::min({c.amplitude, reference(a), reference(b)});
  };

  // An end against its only neighbour.
  const auto judge_end = [&](EXTR& end, const EXTR& next, int position, int distance, bool first) {
    const bool below = end.y >= next.y;
    const int index = below + (upper ? 0 : 2) + 4 * position;
    int slope = limits.slope[index], height = limits.height[index];
    // These settings override each other in this order: relaxed wins over both special cases, and
    // strict then raises whichever height was chosen by half.
    if (n == 2) slope = 35, height = 40;
    if (first && !upper && c.all == 2 && !below) slope = 30, height = 10;
    if (relaxed) slope = 30, height = 20;
    if (strict) height = height * 3 / 2;
    const int ref = reference2(end, next), d = (end.y - next.y) * 100, way = slope * distance;
    if (d >= way && d >= height * ref) {
      end.susp = kDip;
    } else if (d <= -way && d <= -height * ref) {
      end.susp = kBump;
    } else if (!german && d >= way >> 1 && d >= 2 * height * ref && (upper || !first)) {
      // Half the slope will do if the height is doubled. An upper first point at index 0, 100
      // units from its neighbour and 34 above it with a reference of 50, fails 3400 >= 3500 but
      // passes with 3400 >= 1750 and 3400 >= 2 * 34 * 50.
      end.susp = kDip;
    } else if (!german && d <= -(way >> 1) && d <= -2 * height * ref) {
      end.susp = kBump;
    }
  };
  // A border that starts right of first_x doesn't begin at the true edge, so its end gets the
  // limits for the inside.
  judge_end(e[0], e[1], e[0].x > c.first_x ? 1 : 0, Ahead(e[0], e[1]), true);
  for (int k = 1; k < n - 1; ++k) {
    const EXTR &p = e[k - 1], &next = e[k + 1];
    const int before = e[k].y - p.y, after = e[k].y - next.y;
    if (!((before > 0 && after > 0) || (before < 0 && after < 0))) continue;
    const int x = e[k].x - e[k].x_shift;
    // If the neighbours lie in nearly opposite directions, the border only bends slightly here and
    // the point is no gap.
    if (cos_pointvect(x, e[k].y, p.x - p.x_shift, p.y, x, e[k].y, next.x - next.x_shift, next.y) < -80) continue;
    int height = relaxed ? 20 : limits.height[(before >= 0) + (upper ? 0 : 2) + 4];
    if (strict) height = height * 3 / 2;
    // Each side has its own reference, so a small neighbour lowers the limit only on its side.
    const int limit_before = height * reference2(e[k], p), limit_after = height * reference2(e[k], next);
    if (before * 100 >= limit_before && after * 100 >= limit_after) {
      e[k].susp = kDip;
    } else if (before * 100 <= -limit_before && after * 100 <= -limit_after) {
      e[k].susp = kBump;
    }
  }
  judge_end(e[n - 1], e[n - 2], e[n - 1].x >= c.last_x ? 2 : 1, Ahead(e[n - 2], e[n - 1]), false);
}

// Marks groups of two up to largest + 1 neighbouring points that stand out together from the
// points on both sides. A group at an end of the border has only one such side.
void find_glitches_in_line(const low_type* low, Border* border, const LineChecks& c, int largest, bool relaxed,
                           bool strict, bool slant) {
  Border& e = *border;
  const int n = e.count;
  if (n < 3) return;
  const bool upper = c.kind == MIN;
  const Limits& limits = IsGerman(low) ? kGermanGroups : kGroups;
  // Small groups go first and r stays below n - 1, so at least one point is left to compare the
  // group with.
  for (int r = 1; r <= largest && r < n - 1; ++r) {
    for (int j = r; j < n; ++j) {
      EXTR &first = e[j - r], &last = e[j];
      const EXTR* p = j > r ? &e[j - r - 1] : nullptr;
      const EXTR* next = j < n - 1 ? &e[j + 1] : nullptr;
      bool marked = false;
      int top = INT16_MAX, bottom = 0;
      for (int k = j - r; k <= j; ++k) {
        // The range test relies on the enum keeping the codes for bumps and dips together.
        marked = marked || (e[k].susp >= kBump && e[k].susp <= kDipRun);
        top = std::min<int>(top, e[k].y);
        bottom = std::max<int>(bottom, e[k].y);
      }
      // Only a group at the start of the upper border may be marked anew; it then has to be
      // flatter, as flatness drops to 55.
      if (marked && !(upper && !p)) continue;
      const int before = p ? first.y - p->y : 0, after = next ? last.y - next->y : 0;
      if ((before < 0 && after > 0) || (before > 0 && after < 0)) continue;
      // A missing side gets twice the amplitude and a distance of 0, so it passes the tests and
      // the other side decides.
      const int h_before = p ? std::abs(before) : 2 * c.amplitude, h_after = next ? std::abs(after) : 2 * c.amplitude;
      int d_before = p ? Ahead(*p, first) : 0;
      const int d_after = next ? Ahead(last, *next) : 0;
      const bool below = before >= 0 && after >= 0;
      int left = c.amplitude, right = c.amplitude;
      if (upper) {
        left = std::min(left, AboveLower(first, c.lower));
        if (p) left = std::min(left, AboveLower(*p, c.lower));
        right = std::min(right, AboveLower(last, c.lower));
        if (next) right = std::min(right, AboveLower(*next, c.lower));
      }
      const int at = below + (upper ? 0 : 2);
      const int position = !p ? (e[0].x > c.first_x ? 1 : 0) : !next ? (last.x >= c.last_x ? 2 : 1) : 1;
      // The two limits take different positions: the slope asks whether the group reaches first_x
      // or last_x, the height only whether it ends the border.
      int slope = limits.slope[at + 4 * position], height = limits.height[at + 4 * (!p ? 0 : !next ? 2 : 1)];
      if (relaxed) slope = 40, height = 30;
      if (strict) height = height * 3 / 2;
      const int flatness = relaxed ? 57 : marked ? 55 : 100;
      // In slanted writing a higher top also lies further right. The part of the distance due to
      // that is taken off: a lean of 10 over a drop of 40 makes 5 for a step of 20, so 30 becomes
      // 25.
      if (upper && slant && r == 1 && !below && p) {
        const SPEC_TYPE* max = first.spec->next;
        if (IsMax(max) && (max->shape == kOnLine || max->shape == kBelowLine)) {
          const int lean = first.x - XOf(low, max), drop = YOf(low, max) - first.y;
          if (lean > 0 && drop != 0) d_before = std::abs(d_before - lean * h_before / drop);
        }
      }
      if (h_before * 100 < slope * d_before || h_before * 100 < height * left) continue;
      if (h_after * 100 < slope * d_after || h_after * 100 < height * right) continue;
      // The group must be level in itself. With steps of 20 and 30 its points may differ by less
      // than 20, or by at most 11 when relaxed.
      if ((bottom - top) * 100 >= std::min(h_before, h_after) * flatness) continue;
      const int code = below ? (r == 1 ? kDipPair : kDipRun) : (r == 1 ? kBumpPair : kBumpRun);
      for (int k = j - r; k <= j; ++k) e[k].susp = static_cast<int16_t>(code);
    }
  }
}

// Returns whether points were removed. Outside points go first, and the rest is judged afresh
// because they distorted the comparison with their neighbours; the second round then removes only
// inside points.
bool bord_correction(low_type* low, Border* border, const LineChecks& checks) {
  border->Clear();
  if (border->count < 2) return false;
  const Role role = checks.kind == MAX ? kBelowLine : kAboveLine;
  Judge(low, border, checks);
  bool changed = false;
  if (Remove(border, OutsideCode(checks.kind), role)) {
    changed = true;
    Judge(low, border, checks);
  }
  return Remove(border, kInside, kInsideLine) || changed;
}

// Variant for the points of extract_num_extr. Upright strokes are tested with relaxed limits and
// may be dropped, then the remaining points are searched with the normal ones.
void num_bord_correction(const low_type* low, Border* border, const LineChecks& checks) {
  const bool lower = checks.kind == MAX;
  const Role role = lower ? kBelowLine : kAboveLine;
  Border& e = *border;
  // The role serves as a temporary code here, so that Erase can drop the points beside an upright
  // stroke removed earlier.
  for (int i = 0; i < e.count; ++i) e[i].susp = e[i].spec->place == kBesideUpright ? int16_t{role} : int16_t{0};
  border->Erase(role);
  LineChecks c = checks;
  // With these bounds the ends of the border normally get the limits for its inside.
  c.first_x = 0;
  c.last_x = INT16_MAX;
  find_gaps_in_line(low, border, c, true, false);
  find_glitches_in_line(low, border, c, 1, true, false, false);
  const int single = lower ? kDip : kBump, pair = lower ? kDipPair : kBumpPair;
  const auto remove = [&](EXTR& k) {
    k.susp = role;
    // Marks the turns opposite as well, so a later call for the other border drops them. That
    // border has to be extracted before this, as extract_num_extr overwrites place.
    for (SPEC_TYPE* beside : {k.spec->prev, k.spec->next}) {
      if (beside && beside->mark == Opposite(checks.kind)) beside->place = kBesideUpright;
    }
  };
  for (int i = 0; i < e.count; ++i) {
    if (e[i].susp == single && e[i].spec->place == kUpright) {
      remove(e[i]);
    } else if (e[i].susp == pair && i + 1 < e.count) {
      // A pair goes only if both points are upright; a mixed pair stays whole.
      if (e[i].spec->place == kUpright && e[i + 1].spec->place == kUpright) {
        remove(e[i]);
        remove(e[i + 1]);
      }
      ++i;
    }
  }
  border->Erase(role);
  border->Clear();
  find_gaps_in_line(low, border, c, false, false);
  find_glitches_in_line(low, border, c, 1, false, false, false);
  // Only single points inside the line are dropped. Other marks stay on the points for the caller.
  border->Erase(lower ? kBump : kDip);
}

}  // namespace lowlevel
