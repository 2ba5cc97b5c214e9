// The order of the steps. A word is filtered twice: coarsely, to find its writing line from its turning points, and
// then in line units, in which everything after it works.
#include <algorithm>
#include <cassert>
#include <cstdlib>

#include "lowlevel/angles.h"
#include "lowlevel/base.h"
#include "lowlevel/elements.h"
#include "lowlevel/extrema.h"
#include "lowlevel/filter.h"
#include "lowlevel/geometry.h"
#include "lowlevel/line.h"
#include "lowlevel/lowlevel.h"
#include "lowlevel/prepare.h"
#include "lowlevel/segments.h"
#include "lowlevel/steps.h"
#include "lowlevel/xr.h"

namespace lowlevel {
namespace {

constexpr int kFilterDistance = 10;   // squared, of the filters
constexpr int kTolerance = 8;         // of turning points
constexpr int kCoarseTolerance = 10;  // of the other projections

bool PrepareLowData(low_type* low, rc_type* rc, int16_t** block) {
  low->rc = rc;
  if (rc->point_count > kMaxPoints || !AllocSpecl(&low->specl, kMaxElements)) return false;
  low->specl_max = kMaxElements;
  low->max_points = static_cast<int16_t>(MaxPointsGrown(rc->point_count));
  low->marked_max = kMaxMarked;
  low->group_max = kMaxStrokes;
  low->bad_group = INT16_MAX;
  return LowAlloc(block, 4, kBufferSize, low) == 0;
}

void FillLowDataTrace(low_type* low, const PS_point_type* trace) {
  low->n_points = low->rc->point_count;
  trace_to_xy(low->x, low->y, low->n_points, trace);
  low->y[low->n_points - 1] = kPenLift;
  low->trace = trace;
}

int BaselineAndScale(low_type* low) {
  rc_type* rc = low->rc;
  rc->line_mode = 0;
  const int scale = std::max((low->box.bottom - low->box.top) / 16, 2);
  Errorprov(low);
  Filt(low, kFilterDistance * scale / 10, 0);
  rc->filter_step = static_cast<int16_t>(kTolerance);
  if (rc->rec_flags & kFixedScale) {
    rc->exp_upper_conf = rc->exp_base_conf = 100;
  } else {
    int eps = kTolerance * scale / 10;
    if (rc->language != kGerman) eps += eps / 2;
    eps = std::max(eps, 2);
    if (eps == kTolerance) --eps;
    if (InitGroupsBorder(low, 0)) return 1;
    InitSpecl(low, kMaxElements);
    if (Extr(low, eps, kNone, kNone, kNone, 0, kFamilyY)) return 1;
    rc->filter_step = static_cast<int16_t>(eps);
  }
  // Without doubled pen lifts the copies no longer have the caller's indices, which the line step goes by.
  SetXYToInitial(low);
  FillLowDataTrace(low, low->trace);
  return transfrmN(low);
}

// The slant of the word's downstrokes. Steep ones count, unless most of the writing is flatter.
int measure_slope(const low_type* low) {
  for (int steep = 2;; --steep) {
    int64_t sum_dx = 0, sum_dy = 0, rest = 0;
    for (const SPEC_TYPE* a = low->specl->next; a && a->next; a = a->next) {
      const SPEC_TYPE* b = a->next;
      if (a->mark != MIN || b->mark != MAX) continue;
      const int dy = low->y[b->first] - low->y[a->last], dx = low->x[a->last] - low->x[b->first];
      if (dy > 0 && steep * std::abs(dx) < dy) {
        sum_dy += dy;
        sum_dx += dx;
      } else {
        rest += dy;
      }
    }
    if (steep > 0 && 4 * rest > 3 * sum_dy) continue;
    if (sum_dy == 0) return 0;
    return static_cast<int>(std::clamp<int64_t>(sum_dx * 100 / sum_dy, INT16_MIN, INT16_MAX));
  }
}

// A step that changed the list; debug builds look whether it still holds together. Nobody waits for the next one who
// wants to stop.
bool Failed(const low_type* low, int result) {
  assert(result || IsListSound(low));
  return result != 0 || low->rc->Stopped();
}

int Analyze(low_type* low, _UM_MARKS_CONTROL* marks) {
  const rc_type* rc = low->rc;
  const bool has_marks = rc->language != kEnglish && rc->language != kGerman;
  GetLowDataRect(low);
  Errorprov(low);
  PreFilt(kFilterDistance, low);
  if (InitGroupsBorder(low, 1)) return 1;
  DefLineThresholds(low);
  InitSpecl(low, kMaxElements);
  // Without turning points, when there are too many, strokes are still judged as a whole.
  (void)Extr(low, kTolerance, kCoarseTolerance, kCoarseTolerance, kTolerance >> 1, 0, kFamilyY | kFamilyX | kFamilySum);
  if (has_marks) {
    CreateUmlData(marks, 50);
    Sketch(low);
  }
  OperateSpeclArray(low);
  if (Failed(low, Sort_specl(low->specl, low->specl_len)) || InitGroupsBorder(low, 1) || Pict(low)) return 1;
  Surgeon(low);
  Filt(low, kFilterDistance, 1);
  if (InitGroupsBorder(low, 1)) return 1;
  trace_to_xy(low->x_init, low->y_init, rc->point_count, low->trace);
  if (Failed(low, Extr(low, kTolerance, kNone, kNone, kNone, 5, kFamilyY))) return 1;
  const bool slanted = !(rc->rec_flags & kFixedScale) && rc->rec_mode != kDigitsOnly;
  low->slope = static_cast<int16_t>(slanted ? measure_slope(low) : 0);
  marks->angle_start = low->specl_len;
  if (Failed(low, angl(low)) || !FindSideExtr(low)) return 1;
  marks->cross_start = low->specl_len;
  if (Failed(low, Cross(low))) return 1;
  if (has_marks) {
    UmPostcrossModify(low);
    if (IsCedillaSupport(rc->language)) UmResultMark(low);
    DestroyUmlData(marks);
    DotPostcrossModify(low);
  }
  if (Failed(low, Clear_specl(low->specl, low->specl_len)) || Failed(low, lk_begin(low))) return 1;
  (void)Failed(low, lk_cross(low));
  (void)Failed(low, lk_duga(low));
  Adjust_I_U(low);
  if (Failed(low, xt_st_zz(low)) || Failed(low, RestoreColons(low))) return 1;
  return Failed(low, PostFindSideExtr(low) ? 0 : 1);
}

int AnalyzeLowData(low_type* low) {
  _UM_MARKS_CONTROL marks = {};
  low->uml_data = &marks;
  const int result = Analyze(low, &marks);
  DestroyUmlData(&marks);
  low->uml_data = nullptr;
  return result;
}

int Run(low_type* low, xrdata_type* xrdata) {
  if (BaselineAndScale(low)) return 1;
  if (low->rc->rec_flags & kLineOnly) return 0;
  if (!CreateSDS(low, kMaxSegments) || AnalyzeLowData(low)) return 1;
  return exchange(low, xrdata);
}

}  // namespace

int low_level(const PS_point_type* trace, xrdata_type* xrdata, rc_type* rc) {
  // Whoever fails leaves no string of the word before.
  xrdata->count = 0;
  if (xrdata->capacity > 0) xrdata->elements[0] = {};
  if (rc->point_count < 3) return 1;
  low_type low = {};
  _SDS_CONTROL_TYPE segments = {};
  low.sds = &segments;
  int16_t* block = nullptr;
  int result = 1;
  if (PrepareLowData(&low, rc, &block)) {
    low.slope = rc->slope;
    SetXYToInitial(&low);
    FillLowDataTrace(&low, trace);
    GetLowDataRect(&low);
    result = Run(&low, xrdata);
  }
  DestroySDS(&low);
  low_dealloc(&block);
  DeallocSpecl(&low.specl);
  return result;
}

}  // namespace lowlevel
