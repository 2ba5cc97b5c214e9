// Short questions about one element, and the tests that sticks and loops share.
#pragma once

#include "lowlevel/elements.h"
#include "lowlevel/geometry.h"
#include "lowlevel/types.h"

namespace lowlevel {

inline int Middle(const SPEC_TYPE* e) { return (e->first + e->last) / 2; }
inline int Zone(const SPEC_TYPE* e) { return e->place & kZoneBits; }
inline int Turn(const SPEC_TYPE* e) { return e->place & kTurnBits; }
inline int OppositeTurn(const SPEC_TYPE* e) { return Turn(e) == kTurnClockwise ? kTurnCounter : kTurnClockwise; }
inline void SetZone(SPEC_TYPE* e, int zone) { e->place = static_cast<uint8_t>((e->place & ~kZoneBits) | zone); }
inline void SetTurn(SPEC_TYPE* e, int turn) { e->place = static_cast<uint8_t>((e->place & ~kTurnBits) | turn); }
inline bool HasPoint(const SPEC_TYPE* e) { return e->point1 > 0; }

// False for null.
template <class... Shapes>
bool Is(const SPEC_TYPE* e, Shapes... shapes) {
  return e && ((e->shape == shapes) || ...);
}
template <class... Shapes>
bool IsTurning(const SPEC_TYPE* e, int turn, Shapes... shapes) {
  return Is(e, shapes...) && Turn(e) == turn;
}
inline bool IsMark(const SPEC_TYPE* e, int mark) { return e && e->mark == mark; }
inline bool IsBegTip(const SPEC_TYPE* e) { return Is(e, IU, ID) && e->mark == BEG; }
inline bool IsEndTip(const SPEC_TYPE* e) { return Is(e, IU, ID) && e->mark == END; }

// Points outside the trajectory count as pen lifts.
inline bool IsLift(const low_type* low, int i) { return i < 0 || i >= low->n_points || low->y[i] == kPenLift; }
int TopOf(const low_type* low, int first, int last);     // least y; 32767 without a point
int BottomOf(const low_type* low, int first, int last);  // greatest y; 0 without a point

// Whether a pair of passes is an arc open to the right between two upper turns, or one hanging from a lower turn. They
// give the pair its shape and height and take the turns out that it stands for. Elements may be null.
bool IsDUR(SPEC_TYPE* pair, SPEC_TYPE* upper, SPEC_TYPE* lower, low_type* low);
bool is_DDL(SPEC_TYPE* pair, SPEC_TYPE* upper, low_type* low);
// Last word on a pointed turn made from a pair: the end of its stroke, or its direction.
void check_IU_ID_in_crossing(low_type* low, SPEC_TYPE* e);
// Puts back an angle that a loop had swallowed: the first one with these bits that overlaps `at`. With mode 2 it goes
// behind at's successor.
void Restore_AN(low_type* low, SPEC_TYPE* at, int mask, int mode);

int analize_sticks(low_type* low);
// Gives level sticks beside pointed ends of strokes their shape.
void CheckHorizSticks(low_type* low);
int analize_circles(low_type* low);
int del_inside_circles(low_type* low);

// Around loops, once those have their shapes.
void del_before_after_circles(low_type* low);
void delete_CROSS_elements(low_type* low);
int check_IUb_IDf_small(low_type* low);
void delete_UD_before_DDL(low_type* low);

}  // namespace lowlevel
