// Places where the trajectory comes back onto itself. Every point is compared with those before it. A pair that lies
// far apart tells how many points can't come close either, so most are jumped over. A close pair is widened to the
// whole stretch that stays close, and recorded as two elements: the later pass, then the earlier one.
#include <algorithm>
#include <cstdlib>

#include "lowlevel/base.h"
#include "lowlevel/elements.h"
#include "lowlevel/geometry.h"
#include "lowlevel/steps.h"

namespace lowlevel {
namespace {

constexpr int kGaps = 64;

// Squared distances by how many points apart two points are, and their rounded roots. The last value serves for all
// gaps beyond.
struct Limits {
  int16_t at[kGaps];
  int16_t root[kGaps];
  constexpr Limits(int leading_zeros, std::initializer_list<int16_t> values) : at(), root() {
    int i = leading_zeros;
    for (int16_t v : values) at[i++] = v;
    for (; i < kGaps; ++i) at[i] = *(values.end() - 1);
    for (i = 0; i < kGaps; ++i) {
      while (at[i] > root[i] * (root[i] + 1)) ++root[i];
    }
  }
  int operator[](int gap) const { return at[std::clamp(gap, 0, kGaps - 1)]; }
};

constexpr Limits kSameStroke(9, {1,  3,  5,  8,  11, 15, 20,  25,  30,  36,  42, 48,
                                 55, 62, 69, 77, 85, 92, 101, 109, 117, 126, 135});
constexpr Limits kSameStrokeWide(6, {9,   30,  54,  78,  100, 118, 134, 146, 157, 165, 172, 177,
                                     181, 184, 187, 189, 190, 192, 193, 193, 194, 194, 195});
constexpr Limits kOtherStroke(0, {0, 1, 9, 26, 44, 59, 71, 80, 87, 92, 95, 98});
constexpr Limits kRetrace(0, {9, 27, 46, 61, 74, 84, 91, 96});
constexpr int kNearStrokes = 10;  // boxes farther apart aren't compared
constexpr int kHatchDistance = 144;

constexpr int kOvershoot = 4;
constexpr int kLeastGap = 9;
constexpr int kIgnoredGap = 6;

// Fifty times as many as a line of joined words takes. A pen that goes to and fro on its own line takes any number.
constexpr int kMaxComparisons = 2'000'000;

// What is compared: a stroke with itself, with an earlier one, or with a bar among the two.
enum Case { kItself, kEarlier, kWithBar };

struct Search {
  const Limits* table;
  int gap;  // beyond it, the fixed limit holds
  int limit;
  int skip_offset;
};
constexpr Search kSearch[] = {{&kSameStroke, 30, 135, 12}, {&kOtherStroke, 10, 98, 10}, {nullptr, -1, 135, 12}};

bool Overlap(const SPEC_TYPE& a, const SPEC_TYPE& b) { return CrossInTime(&a, &b); }
bool Contains(const SPEC_TYPE& e, int i) { return e.first <= i && i <= e.last; }

struct Crossings {
  low_type* low;
  const int16_t* x;
  const int16_t* y;
  mutable int comparisons = 0;

  int64_t Distance2(int i, int j) const {
    ++comparisons;
    return DistanceSquare(i, j, x, y);
  }

  // The first point of the earlier pass that already has i and j, or kNone.
  int Recorded(int i, int j) const {
    int found = kNone;
    for (int k = low->specl_len - 1; k >= 2 && IsAnyCrossing(low->specl + k); k -= 2) {
      if (Contains(low->specl[k - 1], i) && Contains(low->specl[k], j)) found = low->specl[k].first;
    }
    return found;
  }

  bool IsClose(Case what, int k, int m, int64_t* distance) const {
    *distance = Distance2(k, m);
    if (what == kWithBar) return *distance <= kHatchDistance;
    const int t = kOtherStroke[k - m];
    return *distance <= (what == kItself ? kSameStrokeWide[k - m] : t + (t + 2) / 4);
  }

  // Widens `later` and `earlier` from the close pair that they hold.
  void Widen(Case what, const POINTS_GROUP& g, const POINTS_GROUP& h, SPEC_TYPE* later, SPEC_TYPE* earlier) const {
    const int i = later->first, j = earlier->first;
    int64_t best = INT16_MAX, distance;
    int above = j, below = j;
    for (int k = i; k <= g.last; ++k) {
      bool any = false;
      const auto test = [&](int m) {
        if (!IsClose(what, k, m, &distance)) return false;
        any = true;
        earlier->first = std::min<int16_t>(earlier->first, m);
        earlier->last = std::max<int16_t>(earlier->last, m);
        if (k == i && distance <= best) {
          best = distance;
          earlier->point1 = static_cast<int16_t>(m);
        }
        return true;
      };
      // Within the stretch it only counts whether any point is close: most often a neighbour of the last one found.
      const auto still = [&](int first, int last, int* hint) {
        for (int m = std::max(first, *hint - 2); k > i && m <= std::min(last, *hint + 2); ++m) {
          if (!IsClose(what, k, m, &distance)) continue;
          *hint = m;
          return any = true;
        }
        return false;
      };
      const int up_to = what == kItself ? std::min<int>(h.last, k - kIgnoredGap - 1) : h.last;
      for (int m = still(j, std::min<int>(earlier->last, up_to), &above) ? earlier->last + 1 : j; m <= up_to;) {
        const bool close = test(m);
        if (close) above = m;
        if (!close && m > earlier->last + kOvershoot) break;
        m = close ? earlier->last + 1 : m + 1;
      }
      for (int m = still(earlier->first, std::min(j, up_to), &below) ? earlier->first - 1 : std::min(j, up_to);
           m >= h.first;) {
        const bool close = test(m);
        if (close) below = m;
        if (!close && m < earlier->first - kOvershoot) break;
        m = close ? earlier->first - 1 : m - 1;
      }
      if (!any) break;
      later->last = static_cast<int16_t>(k);
    }
  }

  // Whether the pen went from b to its turn and back to a on the same line. Then a and b become the turn.
  bool IsRetrace(int16_t* a, int16_t* b) const {
    int64_t before = Distance2(*a, *b);
    if (before > kRetrace[*a - *b]) return false;
    int k = *a - 1;
    for (; k > *b; --k) {
      const int64_t d = Distance2(k, *b);
      if (d > before) break;
      before = d;
    }
    int tip = *b;
    if (k > *b) {
      int m = *b + 1;
      for (; m < k; --k, ++m) {
        const int64_t d = Distance2(k, m);
        if (d > kRetrace[k - m] && d > before) return false;
        before = d;
      }
      tip = m <= k ? k : (k + m) / 2;
    }
    *a = static_cast<int16_t>(tip);
    *b = static_cast<int16_t>(tip - 1);
    return true;
  }

  // Joins the new pair with the last one when both passes overlap.
  bool Merged(SPEC_TYPE* later, const SPEC_TYPE& earlier) const {
    if (low->specl_len < 3) return false;
    SPEC_TYPE& l1 = low->specl[low->specl_len - 2];
    SPEC_TYPE& l2 = low->specl[low->specl_len - 1];
    if (!IsAnyCrossing(&l2) || (l2.mark == HATCH_CROSS) != (later->mark == HATCH_CROSS)) return false;
    if (!Overlap(*later, l1) || !Overlap(earlier, l2)) return false;
    const bool stick = later->mark == STICK, was_stick = l2.mark == STICK;
    if (stick && was_stick && (l1.first != later->first || l2.last != earlier.last)) {
      later->last = std::max(later->last, l1.last);
      return false;
    }
    if (stick && !was_stick) {
      l1.mark = l2.mark = STICK;
      l1.first = later->first;
      l2.last = earlier.last;
    } else if (!stick && !was_stick) {
      l1.first = std::min(l1.first, later->first);
      l2.last = std::max(l2.last, earlier.last);
    }
    l1.last = std::max(l1.last, later->last);
    l2.first = std::min(l2.first, earlier.first);
    return true;
  }

  int Compare(Case what, const POINTS_GROUP& g, const POINTS_GROUP& h) const {
    const Search& search = kSearch[what];
    const bool itself = &g == &h;
    int64_t step;
    for (int64_t i64 = g.first + (itself ? kLeastGap : 0); i64 <= g.last; i64 += step) {
      if (comparisons > kMaxComparisons) return 1;
      const int i = static_cast<int>(i64);
      step = INT16_MAX;
      for (int j = itself ? i - kLeastGap : h.last; j >= h.first;) {
        const int64_t d2 = Distance2(i, j);
        const bool fixed = i - j > search.gap;
        const int limit = fixed ? search.limit : (*search.table)[i - j];
        if (d2 > limit) {
          const int d = HWRMathILSqrt(d2);
          const int skip = fixed ? ((d - search.skip_offset) * 10) >> 5 : (d - search.table->root[i - j]) >> 2;
          step = std::max<int64_t>(std::min<int64_t>(step, skip - 1), 1);
          if (j == h.first) break;
          j = std::max<int>(j - std::max(skip, 1), h.first);
          continue;
        }
        const int recorded = Recorded(i, j);
        if (recorded != kNone) {
          step = 1;
          j = recorded - 1;
          continue;
        }
        SPEC_TYPE later = {}, earlier = {};
        later.first = later.last = static_cast<int16_t>(i);
        earlier.first = earlier.last = earlier.point1 = static_cast<int16_t>(j);
        Widen(what, g, h, &later, &earlier);
        uint8_t mark = what == kWithBar ? HATCH_CROSS : CROSS;
        if (what == kItself && IsRetrace(&later.first, &earlier.point1)) {
          mark = STICK;
          earlier.last = earlier.point1;
          later.last = std::max(later.last, later.first);
          earlier.first = std::min(earlier.first, earlier.last);
        }
        later.mark = earlier.mark = mark;
        const bool at_end = later.last >= g.last;
        const int below = earlier.first - 1;
        if (!Merged(&later, earlier)) {
          later.point1 = later.point2 = earlier.point1 = earlier.point2 = kNone;
          if (MarkSpecl(low, &later) || MarkSpecl(low, &earlier)) return 1;
        }
        if (below < h.first) {
          if (at_end) return 0;
          step = 1;
          break;
        }
        step = INT16_MAX;
        j = std::min(below, j - 1);
      }
    }
    return 0;
  }
};

}  // namespace

int Cross(low_type* low) {
  const Crossings crossings = {low, low->x, low->y};
  const auto near = [](const _RECT& a, const _RECT& b) {
    return a.left - kNearStrokes <= b.right + kNearStrokes && b.left - kNearStrokes <= a.right + kNearStrokes &&
           a.top - kNearStrokes <= b.bottom + kNearStrokes && b.top - kNearStrokes <= a.bottom + kNearStrokes;
  };
  bool is_dot[kMaxStrokes], is_bar[kMaxStrokes];
  for (int g = 0; g < low->group_count; ++g) {
    const POINTS_GROUP& group = low->groups[g];
    is_dot[g] = IsPointCont(low, group.first, DOT) != kNone;
    is_bar[g] = IsPointCont(low, group.first, HATCH) != kNone;
    if (is_dot[g]) continue;
    for (int h = g; h >= 0; --h) {
      if (is_dot[h] || (is_bar[g] && is_bar[h]) || (h != g && !near(group.box, low->groups[h].box))) continue;
      const Case what = is_bar[g] || is_bar[h] ? kWithBar : h == g ? kItself : kEarlier;
      if (crossings.Compare(what, group, low->groups[h])) return 1;
    }
  }
  return 0;
}

}  // namespace lowlevel
