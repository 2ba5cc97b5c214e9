#include "lowlevel/extrema.h"

#include <algorithm>
#include <cstdlib>

#include "lowlevel/elements.h"

namespace lowlevel {
namespace {

// The stroke's outermost extrema reach its ends.
void Complete(low_type* low, int first, int last, int min_mark, int max_mark) {
  SPEC_TYPE* end = low->specl + low->specl_last;
  SPEC_TYPE* min = LastElemAnyKindFor(end, min_mark);
  SPEC_TYPE* max = LastElemAnyKindFor(end, max_mark);
  if (min && max && min->last < last && max->last < last) {
    (max->last > min->last ? max : min)->last = static_cast<int16_t>(last);
  }
  min = FirstElemAnyKindFor(end, min_mark);
  max = FirstElemAnyKindFor(end, max_mark);
  if (min && max && min->first > first && max->first > first) {
    (max->first < min->first ? max : min)->first = static_cast<int16_t>(first);
  }
}

int ExtractStroke(low_type* low, const POINTS_GROUP& group, int eps_y, int eps_x, int eps_d1, int eps_d2, int retries,
                  int families) {
  const int first = group.first, last = group.last;
  if (Mark(low, BEG, 0, 0, 0, first, first, first, first)) return 1;
  if (families & kFamilyY) {
    const int before = low->specl_len;
    for (int k = 1; k <= retries + 1 && low->specl_len == before; ++k) {
      const int eps = std::max(eps_y / k, 2);
      if (BigExtr(low, first, last, kFamilyY, eps)) return 1;
      if (eps_y / k < 2) break;
    }
  }
  if (families & kFamilyX && BigExtr(low, first, last, kFamilyX, eps_x)) return 1;
  if (families & kFamilySum && BigExtr(low, first, last, kFamilySum, eps_d1)) return 1;
  if (families & (kFamilySum | kFamilyDifference) && BigExtr(low, first, last, kFamilyDifference, eps_d2)) return 1;
  return Mark(low, END, 0, 0, 0, last, last, last, last);
}

}  // namespace

void DirectExtr(const low_type* low, const _ENVIRONS* env, SPEC_TYPE* e, int i, bool goes_on) {
  InitSpeclElement(e);
  const int first = env->first, last = env->last, eps = env->eps;
  const auto value = [&](int j) { return (env->cx * low->x[j] + env->cy * low->y[j]) / env->norm; };
  const int v = value(i);
  // On a level stretch the answer stays that of the point before.
  if (goes_on && value(i - 1) == v) return;
  if (i > first && i < last) {
    const int before = value(i - 1), after = value(i + 1);
    if ((before < v && v < after) || (before > v && v > after)) return;
  }
  int left = i, right = i;
  while (left > first && std::abs(value(left - 1) - v) < eps) --left;
  while (right < last && std::abs(value(right + 1) - v) < eps) ++right;
  if (left == first && right == last) return;
  // 1 for a maximum, -1 for a minimum: both ends that don't touch the stroke's have to agree.
  const int before = left == first ? 0 : v > value(left - 1) ? 1 : -1;
  const int after = right == last ? 0 : v > value(right + 1) ? 1 : -1;
  if (before * after < 0) return;
  const int sign = before ? before : after;
  const int mark = sign > 0 ? env->max_mark : env->min_mark;
  if (low->specl[low->specl_last].mark == mark) return;  // they alternate

  int top = i;
  for (int j = left; j <= right; ++j) {
    if (sign * (value(j) - value(top)) > 0) top = j;
  }
  int end = top + 1;
  while (end <= last && value(end) == value(top)) ++end;
  const int centre = (top + end - 1) / 2;
  if (centre != i) {
    const int extreme = value(centre);
    left = right = centre;
    while (left > first && sign * (extreme - value(left - 1)) < eps) --left;
    while (right < last && sign * (extreme - value(right + 1)) < eps) ++right;
  }
  e->mark = static_cast<uint8_t>(mark);
  e->first = static_cast<int16_t>(left);
  e->last = static_cast<int16_t>(right);
  e->point1 = static_cast<int16_t>(centre);
}

int BigExtr(low_type* low, int first, int last, int kind, int eps) {
  _ENVIRONS env = {static_cast<int16_t>(first), static_cast<int16_t>(last), static_cast<int16_t>(eps), 0, 0, 1, 0, 0};
  _ENVIRONS second = {};
  switch (kind) {
    case kFamilyY:
      env.cy = 1;
      env.max_mark = MAX, env.min_mark = MIN;
      break;
    case kFamilyX:
      env.cx = 1;
      env.max_mark = MAXX, env.min_mark = MINX;
      break;
    case kFamilySum:
      env.cx = env.cy = 1;
      env.norm = 2;
      env.max_mark = MAXD1, env.min_mark = MIND1;
      break;
    case kFamilyDifference:
      env.cx = 1, env.cy = -1;
      env.norm = 2;
      env.max_mark = MAXD2, env.min_mark = MIND2;
      second = env;
      second.cx = 2;
      second.norm = 3;
      break;
    default:
      return 1;
  }
  bool goes_on = false;
  for (int i = first; i <= last; ++i) {
    SPEC_TYPE e;
    DirectExtr(low, &env, &e, i, goes_on);
    if (!e.mark && second.norm) DirectExtr(low, &second, &e, i, goes_on);
    goes_on = !e.mark;
    if (!e.mark || (second.norm && e.last < i)) continue;
    if (MarkSpecl(low, &e)) return 1;
    i = std::max<int>(i, e.last);
  }
  Complete(low, first, last, env.min_mark, env.max_mark);
  return 0;
}

int Extr(low_type* low, int eps_y, int eps_x, int eps_d1, int eps_d2, int retries, int families) {
  if (low->group_count < 1) {
    low->bad_group = 0;
    return 1;
  }
  const int16_t len = low->specl_len, list_end = low->specl_last;
  int known = 0;  // strokes and marked elements have the same order
  for (int g = 0; g < low->group_count; ++g) {
    const POINTS_GROUP& group = low->groups[g];
    int k = known;
    for (; k < low->marked_count; ++k) {
      const SPEC_TYPE& e = low->specl[low->marked_idx[k]];
      if (e.first == group.first && e.last == group.last) break;
    }
    if (k < low->marked_count) {
      known = k;
      continue;
    }
    if (ExtractStroke(low, group, eps_y, eps_x, eps_d1, eps_d2, retries, families)) {
      low->bad_group = static_cast<int16_t>(g);
      low->specl_len = len;
      low->specl_last = list_end;
      low->specl[list_end].next = nullptr;
      return 1;
    }
  }
  return 0;
}

int OperateSpeclArray(low_type* low) {
  if (low->specl_len < 2) return 0;
  int kept = 1;
  for (int i = 1; i < low->specl_len; ++i) {
    // What stays behind a removed pair may close the next empty stroke.
    if (kept > 1 && low->specl[kept - 1].mark == BEG && low->specl[i].mark == END) {
      --kept;
    } else {
      low->specl[kept++] = low->specl[i];
    }
  }
  if (kept == low->specl_len) return 0;
  for (int i = 1; i < kept; ++i) {
    low->specl[i].prev = low->specl + i - 1;
    low->specl[i - 1].next = low->specl + i;
  }
  low->specl[kept - 1].next = nullptr;
  low->specl_len = static_cast<int16_t>(kept);
  low->specl_last = static_cast<int16_t>(kept - 1);
  return 0;
}

}  // namespace lowlevel
