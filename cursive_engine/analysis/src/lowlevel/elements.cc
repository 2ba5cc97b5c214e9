#include "lowlevel/elements.h"

#include <algorithm>

namespace lowlevel {
namespace {

constexpr uint64_t Bits(std::initializer_list<int> shapes) {
  uint64_t bits = 0;
  for (int shape : shapes) bits |= uint64_t{1} << shape;
  return bits;
}

constexpr uint64_t kBreaks = Bits({ZZ, ZZ2, ZZ3, ZZ4});
constexpr uint64_t kTails = Bits({UUT1, UUT2, UDT1, UDT2});
constexpr uint64_t kSmallLoops = Bits({GS1, GS2, GS3, GS4});
constexpr uint64_t kAngles = Bits({AN1, AN2, AN3, AN4});
constexpr uint64_t kMarks = Bits({XT, ST});
constexpr uint64_t kMovements = Bits({S_ARC, Z_ARC, D_ARC, C_ARC});
constexpr uint64_t kUppers = Bits({UU, IU, GU, UUT1, UUT2, DUR, UR2, UL1, UL2, GS1, UU2});
constexpr uint64_t kLowers = Bits({GD, ID, UD, UDT1, UDT2, DR1, DR2, CDL, DDL, GS2, UD2});
constexpr uint64_t kWeak = kMarks | kAngles | kMovements | Bits({HM});

bool Has(const SPEC_TYPE* e, uint64_t shapes) { return e->shape < 64 && shapes >> e->shape & 1; }

bool IsWholeMark(int mark) { return mark == STROKE || mark == HATCH || mark == DOT; }

}  // namespace

int InitSpeclElement(SPEC_TYPE* e) {
  if (!e) return 1;
  *e = SPEC_TYPE{};
  e->point1 = e->point2 = kNone;
  return 0;
}

int InitSpecl(low_type* low, int n) {
  std::fill_n(low->specl, n, SPEC_TYPE{});
  std::fill_n(low->marked_idx, low->marked_max, int16_t{0});
  low->specl_len = 1;
  low->marked_count = 0;
  low->specl_last = 0;
  InitSpeclElement(low->specl);
  low->specl->next = low->specl + 1;
  return 0;
}

bool NoteSpecl(low_type* low, const SPEC_TYPE* e, SPEC_TYPE* array, int16_t* count, int capacity) {
  if (*count >= capacity - 1) return false;
  SPEC_TYPE& to = array[(*count)++];
  SPEC_TYPE copy = *e;
  if (IsWholeMark(e->mark)) {
    const int16_t* map = low->buffers[2].ptr;
    copy.first = map[e->first];
    copy.last = map[e->last];
    if (e->point1 != kNone) copy.point1 = map[e->point1];
    if (e->point2 != kNone) copy.point2 = map[e->point2];
  }
  copy.next = to.next;
  copy.prev = to.prev;
  to = copy;
  return true;
}

int MarkSpecl(low_type* low, const SPEC_TYPE* e) {
  if (!NoteSpecl(low, e, low->specl, &low->specl_len, kMaxElements)) return 1;
  const int16_t index = static_cast<int16_t>(low->specl_len - 1);
  SPEC_TYPE* added = low->specl + index;
  SPEC_TYPE* last = low->specl + low->specl_last;
  added->next = nullptr;
  added->prev = last;
  last->next = added;
  low->specl_last = index;
  if (!IsWholeMark(e->mark)) return 0;
  if (low->marked_count >= low->marked_max - 1) return 1;
  low->marked_idx[low->marked_count++] = index;
  return 0;
}

int Mark(low_type* low, int mark, int shape, int place, int extra, int first, int last, int point1, int point2) {
  SPEC_TYPE e = {};
  e.mark = static_cast<uint8_t>(mark);
  e.shape = static_cast<uint8_t>(shape);
  e.place = static_cast<uint8_t>(place);
  e.extra = static_cast<uint8_t>(extra);
  e.first = static_cast<int16_t>(first);
  e.last = static_cast<int16_t>(last);
  e.point1 = static_cast<int16_t>(point1);
  e.point2 = static_cast<int16_t>(point2);
  return MarkSpecl(low, &e);
}

SPEC_TYPE* NewSPECLElem(low_type* low) {
  if (low->specl_len >= low->specl_max) return nullptr;
  SPEC_TYPE* e = low->specl + low->specl_len++;
  *e = SPEC_TYPE{};
  return e;
}

void Attach2ndTo1st(SPEC_TYPE* a, SPEC_TYPE* b) {
  if (!a || a == b) return;
  a->next = b;
  if (b) b->prev = a;
}

void DelFromSPECLList(SPEC_TYPE* e) {
  if (e && e->prev) Attach2ndTo1st(e->prev, e->next);
}

void DelThisAndNextFromSPECLList(SPEC_TYPE* e) {
  SPEC_TYPE* next = e->next;
  DelFromSPECLList(next);
  DelFromSPECLList(e);
  Attach2ndTo1st(e, next);
}

void DelCrossingFromSPECLList(SPEC_TYPE* e) { DelThisAndNextFromSPECLList(e); }

void Insert2ndAfter1st(SPEC_TYPE* a, SPEC_TYPE* b) {
  Attach2ndTo1st(b, a->next);
  Attach2ndTo1st(a, b);
}

void SwapThisAndNext(SPEC_TYPE* e) {
  if (e->next) Move2ndAfter1st(e->next, e);
}

void Move2ndAfter1st(SPEC_TYPE* a, SPEC_TYPE* b) {
  DelFromSPECLList(b);
  Insert2ndAfter1st(a, b);
}

void InsertCrossing2ndAfter1st(SPEC_TYPE* a, SPEC_TYPE* pair) {
  SPEC_TYPE* partner = pair->next;
  Insert2ndAfter1st(a, pair);
  Insert2ndAfter1st(pair, partner);
}

void MoveCrossing2ndAfter1st(SPEC_TYPE* a, SPEC_TYPE* pair) {
  DelCrossingFromSPECLList(pair);
  InsertCrossing2ndAfter1st(a, pair);
}

void CheckInsertCrossing2ndAfter1st(low_type* low, SPEC_TYPE* a, SPEC_TYPE* pair) {
  SPEC_TYPE* e = low->specl;
  for (int i = 0; e && i < low->specl_max; ++i, e = e->next) {
    if (e == pair->next) {
      if (e->prev) Insert2ndAfter1st(e->prev, pair);
      return;
    }
  }
  InsertCrossing2ndAfter1st(a, pair);
}

void RefreshElem(SPEC_TYPE* e, uint8_t mark, uint8_t shape, uint8_t place) {
  e->mark = mark;
  e->shape = shape;
  e->place = place;
}

SPEC_TYPE* FindMarkRight(SPEC_TYPE* e, int mark) {
  while (e && e->mark != mark) e = e->next;
  return e;
}

SPEC_TYPE* FindMarkLeft(SPEC_TYPE* e, int mark) {
  while (e && e->mark != mark) e = e->prev;
  return e;
}

SPEC_TYPE* LastElemAnyKindFor(SPEC_TYPE* e, int mark) {
  for (; e && e->mark != BEG; e = e->prev) {
    if (e->mark == mark) return e;
  }
  return nullptr;
}

SPEC_TYPE* FirstElemAnyKindFor(SPEC_TYPE* e, int mark) {
  SPEC_TYPE* found = nullptr;
  for (; e && e->mark != BEG; e = e->prev) {
    if (e->mark == mark) found = e;
  }
  return found;
}

bool CrossInTime(const SPEC_TYPE* a, const SPEC_TYPE* b) { return a->last >= b->first && b->last >= a->first; }
bool FirstBelongsTo2nd(const SPEC_TYPE* a, const SPEC_TYPE* b) { return a->first >= b->first && a->last <= b->last; }

bool IsAnyBreak(const SPEC_TYPE* e) { return Has(e, kBreaks); }
bool NULL_or_ZZ_this(const SPEC_TYPE* e) { return !e || IsAnyBreak(e); }
bool NULL_or_ZZ_after(const SPEC_TYPE* e) { return NULL_or_ZZ_this(e->next); }
bool NULL_or_ZZ_before(const SPEC_TYPE* e) { return NULL_or_ZZ_this(e->prev); }
bool Is_IU_or_ID(const SPEC_TYPE* e) { return e->shape == IU || e->shape == ID; }
bool IsAnyArcWithTail(const SPEC_TYPE* e) { return Has(e, kTails); }
bool IsAnyGsmall(const SPEC_TYPE* e) { return Has(e, kSmallLoops); }
bool IsAnyAngle(const SPEC_TYPE* e) { return Has(e, kAngles); }
bool IsXTorST(const SPEC_TYPE* e) { return Has(e, kMarks); }
bool IsAnyMovement(const SPEC_TYPE* e) { return Has(e, kMovements); }
bool IsUpperElem(const SPEC_TYPE* e) { return Has(e, kUppers); }
bool IsLowerElem(const SPEC_TYPE* e) { return Has(e, kLowers); }
bool IsStrongElem(const SPEC_TYPE* e) { return !Has(e, kWeak); }
bool IsAnyCrossing(const SPEC_TYPE* e) { return e->mark == CROSS || e->mark == STICK || e->mark == HATCH_CROSS; }

SPEC_TYPE* SkipAnglesAfter(SPEC_TYPE* e) {
  if (!e) return e;
  do e = e->next;
  while (e && IsAnyAngle(e));
  return e;
}

SPEC_TYPE* SkipAnglesBefore(SPEC_TYPE* e) {
  if (!e) return e;
  do e = e->prev;
  while (e && IsAnyAngle(e));
  return e;
}

SPEC_TYPE* FindStrongElemAfter(SPEC_TYPE* e) {
  if (!e) return e;
  do e = e->next;
  while (e && !IsStrongElem(e));
  return e;
}

SPEC_TYPE* FindStrongElemBefore(SPEC_TYPE* e) {
  if (!e) return e;
  do e = e->prev;
  while (e && !IsStrongElem(e));
  return e;
}

bool IsListSound(const low_type* low) {
  const SPEC_TYPE* e = low->specl;
  if (low->specl_len < 2) return !e->prev;
  for (int i = 0; i < low->specl_max; ++i, e = e->next) {
    if (!e->next) return true;
    if (e->next <= low->specl || e->next >= low->specl + low->specl_len || e->next->prev != e) return false;
  }
  return false;
}

}  // namespace lowlevel
