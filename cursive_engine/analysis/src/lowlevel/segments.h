// A stroke as a chain of nearly straight segments, cut at its sharp angles, and how high it stands on the line. The
// tests for bars, dots and slashes work on these records.
//
// The word's table holds for each stroke a begin record (mark 16), its segments (0x80: the chord crosses the curve;
// 0x81: it doesn't) and an end record (mark 32). In a segment, `neg` and `pos` are the sides of the chord: cross < 0
// and >= 0, with cross = dx (y - y0) - dy (x - x0). A begin record uses some fields otherwise: slope its own index,
// far_ratio the number of its longest segment from 1, len_ratio and share the height codes of the stroke's top and
// bottom.
#pragma once

#include "lowlevel/types.h"

namespace lowlevel {

enum SegmentMark : int16_t { kStrokeBegin = 16, kStrokeEnd = 32, kCrossedChord = 0x80, kPlainChord = 0x81 };

bool CreateSDS(low_type* low, int n);
void DestroySDS(low_type* low);
bool NoteSDS(_SDS_CONTROL_TYPE* ctl, const _SDS_TYPE* rec);  // false when full
int InitElementSDS(_SDS_TYPE* rec);
bool Init_SDS_Element(_SDS_TYPE* rec);
int InitSDS(_SDS_TYPE* records, int16_t* count, int n);

// Describes a stroke. `stroke` has its points, the height codes of its top and bottom in shape and place, and gets the
// index of its begin record in point2.
int StrElements(low_type* low, SPEC_TYPE* stroke);
// Notes the stroke's sharp angles in a local list.
int RareAngle(low_type* low, const SPEC_TYPE* stroke, SPEC_TYPE* list, int16_t* count);
// Fills a segment from its first and last point. The foot is that of the perpendicular from its farthest point.
int iMostFarDoubleSide(const int16_t* x, const int16_t* y, _SDS_TYPE* rec, int* foot_x, int* foot_y, bool with_length);
bool HordIntersectDetect(const _SDS_TYPE* rec, const int16_t* x, const int16_t* y);

// Eleven y bounds of the height codes, 9 (top) to 0.
void BildHigh(int top, int bottom, int32_t* bounds);
bool RelHigh(const int16_t* y, int a, int b, const int32_t* bounds, uint8_t* bottom_code, uint8_t* top_code);

// Turns the table's points into those of the caller's trace.
int Recount(low_type* low);
int RecountBegEndInSDS(low_type* low);
int RecountSlantInSDS(int slope, int slant);

}  // namespace lowlevel
