// A stretch of the string as the letter net's input: its runs of points become one curve, in which a third coordinate
// tells where the pen was up.
#include <algorithm>

#include "lowlevel/base.h"
#include "lowlevel/dct.h"
#include "lowlevel/geometry.h"
#include "lowlevel/lowlevel.h"

namespace lowlevel {
namespace {

// The part array in GetPolyCo has one more slot than this, left zero, so that a part whose last is
// 0 ends the list.
constexpr int kMaxParts = 8;
constexpr int kSmallLetter = 400;  // points for which the stack serves
constexpr int kCoefficients = 10;
constexpr int kHeader = 32;  // bytes before the bitmap

// Where the pen is.
constexpr int16_t kDown = 100, kBesideUp = 120, kUp = 200;
// Its y has to equal kPenLift, because FillCurve recognises a separator by that value.
constexpr _3DPOINT kSeparator = {0, -1, 0};

// The umlaut and cedilla types count as marks only in languages that have them; elsewhere they are
// ordinary letter elements.
bool IsMark(const xrd_el_type& xr, int32_t language) {
  switch (xr.type) {
    case X_XT_NEAR:
    case X_ST:
    case X_XT:
      return true;
    case X_ST_UML:
      return IsUmlautSupport(language);
    case X_ST_CED:
      return IsCedillaSupport(language);
    default:
      return false;
  }
}

// The runs of points of elements from..to. A mark has a run of its own and doesn't split the letter that it stands in.
int connect_trajectory_and_letter(const xrd_el_type* xr, int from, int to, int* count, Part_of_letter* parts,
                                  int32_t language) {
  *count = 0;
  // While begin is false, parts[*count - 1] is the open run of the letter, and further elements
  // stretch it.
  bool begin = true;
  for (int i = from; i <= to; ++i) {
    const xrd_el_type& e = xr[i];
    if (X_IsBreak(&e) || e.type == X_BR5) {
      begin = true;
      continue;
    }
    const bool mark = IsMark(e, language);
    if (!mark && !begin) {
      Part_of_letter& part = parts[*count - 1];
      part.first = std::min(part.first, e.first);
      part.last = std::max(part.last, e.last);
      continue;
    }
    // The same mark can stand at several places among the elements; its points must enter the
    // curve once only.
    if (mark && std::any_of(xr + from, xr + i, [&](const xrd_el_type& k) {
          return k.type == e.type && k.first == e.first && k.last == e.last;
        })) {
      continue;
    }
    if (*count == kMaxParts) return 1;
    Part_of_letter& part = parts[(*count)++];
    part = {e.first, e.last};
    if (!mark) {
      // A mark after a break or after another mark leaves begin set, so the next letter element
      // opens a new run.
      begin = false;
    } else if (begin || (i > from && IsMark(xr[i - 1], language))) {
      begin = true;
    } else {
      // The open run goes back to the end of the list so that it can still grow: 10..20, a mark
      // 60..70 and 20..30 give 60..70 and 10..30.
      std::swap(part, parts[*count - 2]);
    }
  }
  return 0;
}

void SortParts(int n, Part_of_letter* parts) {
  for (bool swapped = true; swapped;) {
    swapped = false;
    for (int i = 0; i + 1 < n; ++i) {
      // Equal starts must count as sorted, or two such parts would be swapped for ever.
      if (parts[i].first <= parts[i + 1].first) continue;
      std::swap(parts[i], parts[i + 1]);
      swapped = true;
    }
  }
}

int FillCurve(const PS_point_type* trace, const Part_of_letter* parts, int count, _3DPOINT* curve, _RECT* box) {
  *box = kEmptyRect;
  int n = 0;
  for (int k = 0; k < count; ++k) {
    if (k) curve[n++] = kSeparator;
    for (int i = parts[k].first; i <= parts[k].last; ++i) {
      if (trace[i].y == kPenLift) {
        // Several lifts in a row give one separator, and lifts before the first point give none.
        if (n && curve[n - 1].y != kPenLift) curve[n++] = kSeparator;
        continue;
      }
      curve[n++] = {trace[i].x, trace[i].y, kDown};
      box->left = std::min(box->left, trace[i].x);
      box->right = std::max(box->right, trace[i].x);
      box->top = std::min(box->top, trace[i].y);
      box->bottom = std::max(box->bottom, trace[i].y);
    }
  }
  if (n && curve[n - 1].y != kPenLift) curve[n++] = kSeparator;
  for (int i = 1; i + 1 < n; ++i) {
    _3DPOINT &before = curve[i - 1], &next = curve[i + 1];
    // Only a lone separator between two real points is bridged: (100, 180) and (150, 260) get
    // (125, 220) with kUp between them. The last separator always stays as it is.
    if (curve[i].y != kPenLift || before.y == kPenLift || next.y == kPenLift) continue;
    curve[i] = {static_cast<int16_t>((before.x + next.x) / 2), static_cast<int16_t>((before.y + next.y) / 2), kUp};
    before.z = next.z = kBesideUp;
  }
  return n;
}

uint8_t Byte(int coefficient) { return static_cast<uint8_t>(std::clamp(coefficient + 128, 0, 255)); }

// Relies on the break types being numbered without others between X_BR and X_BR5.
bool IsAnyXrBreak(const xrd_el_type& xr) { return xr.type >= X_BR && xr.type <= X_BR5; }

}  // namespace

int GetPolyCo(int start, int count, const xrdata_type* xrdata, const PS_point_type* trace, uint8_t* out,
              int32_t language, SnnBitMap bitmap) {
  // Element start - 1 is read below, so the first element can't begin a letter. The subtraction
  // keeps a huge count from overflowing.
  if (start < 1 || count < 1 || count > xrdata->count - start) return 1;
  const xrd_el_type* xr = xrdata->elements;
  const int last = start + count - 1;
  const auto joins = [&](int i) { return !IsXrLink(&xr[i]) && !GetXrMovable(&xr[i]); };
  // The end of the letter before shows how the pen came.
  const bool borrows = start > 2 && joins(start) && joins(start - 1);
  Part_of_letter parts[kMaxParts + 1] = {};
  int runs;
  if (connect_trajectory_and_letter(xr, borrows ? start - 1 : start, last, &runs, parts, language) || !runs) return 1;
  if (borrows) {
    // Only the nearer half of the gap is borrowed: if the element before ends at 40 and this one
    // begins at 50, the part begins at 45. Raising last as well keeps it from falling before
    // first.
    const auto middle = static_cast<int16_t>((xr[start - 1].last + xr[start].first) / 2);
    parts[0].first = std::max(parts[0].first, middle);
    parts[0].last = std::max(parts[0].last, middle);
  }
  SortParts(runs, parts);

  int points = 1;
  // Each part needs its points and one separator, so 1..60 reserves 62 places, of which FillCurve
  // fills at most 61.
  for (int k = 0; k < runs; ++k) points += parts[k].last - parts[k].first + 2;
  _3DPOINT small[kSmallLetter];
  _3DPOINT* curve = small;
  if (points > kSmallLetter) {
    curve = static_cast<_3DPOINT*>(HWRMemoryAlloc(static_cast<uint32_t>(points) * sizeof(_3DPOINT)));
    if (!curve) return 1;
  }
  _RECT box;
  const int n = FillCurve(trace, parts, runs, curve, &box);
  _3DPOINT c[kCoefficients];
  const bool encoded = n >= 3 && Trace3DToDct(n, curve, kCoefficients, c);
  // Freed before the result is looked at, so that a failed transform leaks nothing.
  if (curve != small) HWRMemoryFree(curve);
  if (!encoded) return 1;

  // One run gives 0, two 64, four 192; five or more stay at 255.
  out[0] = static_cast<uint8_t>(std::min((runs - 1) * 64, 255));
  out[1] = static_cast<uint8_t>((IsAnyXrBreak(xr[start - 1]) ? 64 : 0) + (IsAnyXrBreak(xr[last]) ? 128 : 0));
  out[2] = Byte(c[0].y);
  out[3] = Byte(c[0].x);
  // The first coefficient has no z stored, so the nine others fill bytes 4 to 30.
  for (int k = 1; k < kCoefficients; ++k) {
    out[3 * k + 1] = Byte(c[k].z);
    out[3 * k + 2] = Byte(c[k].y);
    out[3 * k + 3] = Byte(c[k].x);
  }
  out[kHeader - 1] = 0;
  return bitmap(start, count, xrdata, trace, out + kHeader, &box, parts) ? 1 : 0;
}

}  // namespace lowlevel
