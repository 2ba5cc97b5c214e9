// Strokes as a whole: is one a dot, a bar, or part of a letter? All of it works on the stroke's segments (segments.h)
// and on the word's vertical sticks: straight steep pieces between turning points, in the low_type's cross_buf.
//
// A stroke is described by an element with its points, the height codes of its top and bottom in shape and place, the
// stroke before it in point1 and its begin record in point2.
#pragma once

#include "lowlevel/types.h"

namespace lowlevel {

// `extra` of a stroke that was cut behind its bar.
inline constexpr uint8_t kCutStroke = 2;

// Which limits a bar is held against: a piece with a tail, one without, a whole stroke.
enum BarKind { kBarWithTail = 0, kBarPiece = 1, kWholeStroke = 2 };

// DOT or 0; HATCH or 0. Both set the stroke's mark.
int Dot(const low_type* low, SPEC_TYPE* stroke, const _SDS_TYPE* begin);
int SPDClass(const low_type* low, BarKind kind, SPEC_TYPE* stroke, const _SDS_TYPE* begin);
// Notes bars within a stroke that cross its own stem, as in a t drawn without lifting the pen. 1 when the list is full.
int InStr(low_type* low, const _SDS_TYPE* begin, SPEC_TYPE* stroke, const int32_t* bounds);

// Notes rising pieces between an upper and a lower turn. 1 when the list is full.
int SlashArcs(low_type* low, int first, int last);
// Whether a lies above b, or reaches farther to the left.
bool MeadUpperThen(const low_type* low, const SPEC_TYPE* a, const SPEC_TYPE* b);
bool MinLeftThen(const low_type* low, const SPEC_TYPE* a, const SPEC_TYPE* b);

// Looks for a bar at the beginning of a stroke that crosses a stem written before it and goes on into the next letter,
// and cuts the stroke behind it. 0: nothing found, or what was cut off isn't a bar; 1: failure; HATCH: it is one.
int HatchureS(low_type* low, SPEC_TYPE* stroke, const int32_t* bounds);

// Where two runs of points cross first. Both are narrowed to the crossing steps.
bool Find_Cross(const low_type* low, PS_point_type* at, POINTS_GROUP* a, POINTS_GROUP* b);
// Whether a piece is straight and steep enough for a stick.
bool IsVerticalStick(const low_type* low, int first, int last, int max_bulge);

}  // namespace lowlevel
