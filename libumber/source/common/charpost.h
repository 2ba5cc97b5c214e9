#pragma once

#include "common/records.h"

// What templates can't know of a character: its size and place in the writing area tell capitals from small letters, a
// comma from an apostrophe, a minus from an underscore; what is tiny is a full stop.
namespace umber {

// --- Small ink --------------------------------------------------------------------------------------------------

bool IsDotSize(const tagKAVINKC& ink, int limit);  // one stroke, smaller than the limit both ways
inline bool IsTooShort(const tagKAVINKC& ink) { return IsDotSize(ink, 15); }  // for a gesture
// Whether the ink is a full stop, given the distance of the best candidate.
bool IsDotPostConfirm(const tagKAVINKC& ink, int32_t distance);
char16_t kavGetDotSizeCode(const tagKAVRC& rc);  // the full stop, or the zero of Arabic digits, which is a dot

// --- Size and place in the writing area -------------------------------------------------------------------------

// Whether the area is a page and not the character's box: then it tells nothing of a letter's size. Marks are lost in a
// box, too, and keep their place in it.
bool IsPage(const tagKAVRECT& area, const tagKAVRECT& box);
// Whether a letter in this box has the size of a capital. rate: percent of the area's height that small letters stay
// below.
bool kavIsUpperSize(char16_t code, const tagKAVRECT& area, const tagKAVRECT& box, int rate);
// What a sign is at its place; 0 when that doesn't change it, kNoCode when it can't be the sign.
char16_t kavSymbolOfLocation(const tagKAVRC& rc, char16_t code, const tagKAVRECT& box, const tagKAVRECT& area);
void ConfirmSymbolByLocation(const tagKAVRC& rc, tagKAVRESULT& result, const tagKAVINK& ink);
// Chooses capital or small letter by size and by the mode of the request.
void ConfirmUpperLowerCode(const tagKAVRC& rc, const tagKAVINKC& ink, tagKAVRESULT& result);

// --- After recognition, by kind of character --------------------------------------------------------------------

// True when the character turned out to be a full stop.
bool CHAR_EngPostProcessing(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT& result, const tagKAVINKC& compact);
void CHAR_NumPostProcessing(const tagKAVRC& rc, const tagKAVINKC& ink, tagKAVRESULT& result);
void CHAR_HanPostProcessing(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT& result);
// The result becomes the gesture. Without one the mode loses its gesture bits, and the answer is false.
bool CHAR_GesPostProcessing(tagKAVRC& rc, char16_t gesture, tagKAVRESULT& result);
// The likelier of two look-alikes comes first: s before 5, alef before 1.
void ChangeOrderDevPriority(const tagKAVRC& rc, tagKAVRESULT& result, int strokes);

// A mode with a single case of letters gets all candidates in that case.
void RUNON_ChangeCodeByRecMode(const tagKAVRC& rc, tagKAVRESULT* results, int count);
// Removes characters whose best candidate the user's set lacks. The number of those left.
int RemoveMismatchCandidateInUserSet(tagKAVRESULT* results, int count);

// --- Strokes of compact ink -------------------------------------------------------------------------------------

// Lists of strokes hold their numbers in ascending order.
bool GetNthInkData(const tagKAVINKC& ink, tagKAVINKC& stroke, int k);  // false when it has no points
int GetIndexOfDotStrokes(const tagKAVINKC& ink, uint8_t* strokes, int limit);
int GetIndexOfAdjStrokes(const tagKAVINKC& ink, uint8_t* strokes, int distance);  // those that begin where one ended
void ConnectNthStrokeToPreStroke(tagKAVINKC& ink, const uint8_t* strokes, int count);
void RemoveNthStrokeFromInk(tagKAVINKC& ink, const uint8_t* strokes, int count);

}  // namespace umber
