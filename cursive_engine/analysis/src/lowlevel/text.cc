// Questions about elements of the string, its storage, and its text.
#include <algorithm>

#include "lowlevel/base.h"
#include "lowlevel/lowlevel.h"

namespace lowlevel {
namespace {

// Manages the storage of the element string, answers questions about single elements and prints
// the string for tests. Most answers come from the bits that xr_type_merits has for an element's
// type, the others from the type itself. The names here are indexed by type, so their order must
// follow the type values.
constexpr const char* kNames[64] = {
    "NONE",   "BR",     "BR2",    "BR3",    "BR4",    "BR5",    "IU",     "UU_1",   "UU2_1",  "UUT1_1", "UUT2_1",
    "IU_BEG", "IU_STK", "IU_2",   "UU_2",   "UU2_2",  "UUT1_2", "UUT2_2", "IU_END", "ID_2",   "UD_2",   "UD2_2",
    "UDT1_2", "UDT2_2", "ID_END", "ID_STK", "ID",     "UD_1",   "UD2_1",  "UDT1_1", "UDT2_1", "ID_BEG", "DUR",
    "UR2",    "UL1",    "UL2",    "DR1",    "DR2",    "CDL",    "DDL",    "GU",     "GS1",    "GS2",    "GD",
    "GS3",    "AN1",    "C_ARC",  "D_ARC",  "AN2",    "GS4",    "S_ARC",  "Z_ARC",  "ST",     "STR",    "XT_NEAR",
    "55",     "56",     "HM",     "XT",     "ST_UML", "AN3",    "AN4",    "ST_CED", "63"};

}  // namespace

// Clears the struct first, so after a failure FreeXrdata finds a null pointer and does nothing.
// Storage that it held before is not released here; free it first.
int AllocXrdata(xrdata_type* xrdata, int capacity) {
  *xrdata = {};
  if (capacity < 1 || capacity > kMaxXr) return 1;
  xrdata->elements = static_cast<xrd_el_type*>(HWRMemoryAlloc(static_cast<uint32_t>(capacity) * sizeof(xrd_el_type)));
  if (!xrdata->elements) return 1;
  std::fill_n(xrdata->elements, capacity, xrd_el_type{});
  xrdata->capacity = capacity;
  return 0;
}

void FreeXrdata(xrdata_type* xrdata) {
  if (xrdata->elements) HWRMemoryFree(xrdata->elements);
  *xrdata = {};
}

// Types beyond the table have no bits, so the questions below answer 0 or false for them.
int GetXrMetrics(const xrd_el_type* xr) { return xr->type < 64 ? xr_type_merits[xr->type] : 0; }

// The order of the tests matters: kXrNeither wins over the other two bits, and kXrUpper over
// kXrLower.
int GetXrHT(const xrd_el_type* xr) {
  const int bits = GetXrMetrics(xr);
  if (bits & kXrNeither) return 4;
  return bits & kXrUpper ? 1 : bits & kXrLower ? 2 : 0;
}

bool GetXrMovable(const xrd_el_type* xr) { return GetXrMetrics(xr) & kXrMovable; }
bool IsXrLink(const xrd_el_type* xr) { return GetXrMetrics(xr) & kXrBreak; }
bool IsEndedArc(const xrd_el_type* xr) { return GetXrMetrics(xr) & kXrEndedArc; }
// Needs the values from X_BR to X_BR4 to be consecutive; unlike IsXrLink it doesn't ask the table.
bool X_IsBreak(const xrd_el_type* xr) { return xr->type >= X_BR && xr->type <= X_BR4; }

// Types that aren't listed count as strong, so a new weak one must be added here.
bool X_IsStrongElem(const xrd_el_type* xr) {
  switch (xr->type) {
    case X_AN1:
    case X_C_ARC:
    case X_D_ARC:
    case X_AN2:
    case X_S_ARC:
    case X_Z_ARC:
    case X_ST:
    case X_XT_NEAR:
    case X_HM:
    case X_AN3:
    case X_AN4:
      return false;
    default:
      return true;
  }
}

std::string XrText(const xrdata_type& xrdata, bool ends) {
  std::string text;
  for (int i = 0; i < xrdata.count; ++i) {
    if (i) text += ' ';
    // The mask keeps the index inside the table: a type of 70 would print as "IU", the name at 6.
    text += kNames[xrdata.elements[i].type & 63];
    if (ends && xrdata.elements[i].flags & kLetterEnd) text += '|';
  }
  return text;
}

}  // namespace lowlevel
