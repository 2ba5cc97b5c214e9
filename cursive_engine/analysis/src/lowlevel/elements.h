// The element list: how steps make, link and ask elements. See SPEC_TYPE for the two orders it has.
#pragma once

#include "lowlevel/types.h"

namespace lowlevel {

// Empties the list down to its head; n is the number of elements to clear.
int InitSpecl(low_type* low, int n);
int InitSpeclElement(SPEC_TYPE* e);  // 1 for null

// Copies an element to the end of an array; false when it is full. Marks of whole strokes get their points in the
// caller's indices, for they outlive the filtered trajectory.
bool NoteSpecl(low_type* low, const SPEC_TYPE* e, SPEC_TYPE* array, int16_t* count, int capacity);
// Appends to the list: 1 when it is full, or when there are too many dots, bars and parts of strokes (the element
// stands in the list then, but the word has to be given up).
int MarkSpecl(low_type* low, const SPEC_TYPE* e);
int Mark(low_type* low, int mark, int shape, int place, int extra, int first, int last, int point1, int point2);

// An unlinked element; null when all are used.
SPEC_TYPE* NewSPECLElem(low_type* low);
void Attach2ndTo1st(SPEC_TYPE* a, SPEC_TYPE* b);
void DelFromSPECLList(SPEC_TYPE* e);
// Takes e and its successor out; the pair stays joined.
void DelThisAndNextFromSPECLList(SPEC_TYPE* e);
void DelCrossingFromSPECLList(SPEC_TYPE* e);
void Insert2ndAfter1st(SPEC_TYPE* a, SPEC_TYPE* b);
void SwapThisAndNext(SPEC_TYPE* e);
void Move2ndAfter1st(SPEC_TYPE* a, SPEC_TYPE* b);
void InsertCrossing2ndAfter1st(SPEC_TYPE* a, SPEC_TYPE* pair);
void MoveCrossing2ndAfter1st(SPEC_TYPE* a, SPEC_TYPE* pair);
// Links a pair again whose partner may never have left the list.
void CheckInsertCrossing2ndAfter1st(low_type* low, SPEC_TYPE* a, SPEC_TYPE* pair);
void RefreshElem(SPEC_TYPE* e, uint8_t mark, uint8_t shape, uint8_t place);

// From e itself on; null when there is none.
SPEC_TYPE* FindMarkRight(SPEC_TYPE* e, int mark);
SPEC_TYPE* FindMarkLeft(SPEC_TYPE* e, int mark);
// From e back through its stroke: the nearest element of a mark, and the one nearest to the stroke's beginning.
SPEC_TYPE* LastElemAnyKindFor(SPEC_TYPE* e, int mark);
SPEC_TYPE* FirstElemAnyKindFor(SPEC_TYPE* e, int mark);

bool CrossInTime(const SPEC_TYPE* a, const SPEC_TYPE* b);
bool FirstBelongsTo2nd(const SPEC_TYPE* a, const SPEC_TYPE* b);

bool IsAnyBreak(const SPEC_TYPE* e);
bool NULL_or_ZZ_this(const SPEC_TYPE* e);
bool NULL_or_ZZ_after(const SPEC_TYPE* e);
bool NULL_or_ZZ_before(const SPEC_TYPE* e);
bool Is_IU_or_ID(const SPEC_TYPE* e);
bool IsAnyArcWithTail(const SPEC_TYPE* e);
bool IsAnyGsmall(const SPEC_TYPE* e);
bool IsAnyAngle(const SPEC_TYPE* e);
bool IsXTorST(const SPEC_TYPE* e);
bool IsAnyMovement(const SPEC_TYPE* e);
bool IsUpperElem(const SPEC_TYPE* e);
bool IsLowerElem(const SPEC_TYPE* e);
bool IsStrongElem(const SPEC_TYPE* e);
bool IsAnyCrossing(const SPEC_TYPE* e);

// Null at the list's end; null for null in Find..., e itself in Skip....
SPEC_TYPE* SkipAnglesAfter(SPEC_TYPE* e);
SPEC_TYPE* SkipAnglesBefore(SPEC_TYPE* e);
SPEC_TYPE* FindStrongElemAfter(SPEC_TYPE* e);
SPEC_TYPE* FindStrongElemBefore(SPEC_TYPE* e);

// Whether next and prev agree from the head on and every link stays in the array; steps are checked with it in debug
// builds.
bool IsListSound(const low_type* low);

}  // namespace lowlevel
