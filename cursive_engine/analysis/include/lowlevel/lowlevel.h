// Joined writing: from a word's points to its string, a short sequence of coded elements (turns, loops, bars, dots,
// breaks) that a search compares with those of letters.
//
//   PreprocessTrajectory(&rc);                    // sets the word upright, in place
//   if (low_level(rc.trace, &string, &rc)) ...    // 1: the word can't be analysed
//   XrText(string)                                // "BR IU_BEG ID_END BR"
//   GetPolyCo(start, count, &string, rc.trace, out, rc.language, bitmap);  // a stretch of it as the letter net's input
//
// The same ink gives the same string: nothing depends on the word before or on its place on the page.
#pragma once

#include <string>

#include "lowlevel/types.h"

namespace lowlevel {

// Estimates the slant, shears the points of rc.trace and notes the word's box.
int PreprocessTrajectory(rc_type* rc);

// Writes the string and the line found. The trace has to begin with a pen lift: whatever its first point is, it is
// taken for one. A string that would be too long, or a trajectory, is cut off. Answers 1, and an empty string, for
// words that can't be analysed: fewer than 3 points or too many, more than 50 strokes, no memory.
int low_level(const PS_point_type* trace, xrdata_type* xrdata, rc_type* rc);

// The string's storage; 1 for a capacity outside 1 to kMaxXr or without memory.
int AllocXrdata(xrdata_type* xrdata, int capacity);
void FreeXrdata(xrdata_type* xrdata);

// Draws the letter of `count` elements from `start` on: `box` is that of its points, `parts` are its runs of points,
// ended by one whose last is 0. Answers 0 when it is drawn.
using SnnBitMap = int (*)(int start, int count, const xrdata_type* xrdata, const PS_point_type* trace, uint8_t* out,
                          const _RECT* box, const Part_of_letter* parts);

// Encodes a letter for the letter net: 32 bytes of coefficients in `out`, behind them the bitmap.
int GetPolyCo(int start, int count, const xrdata_type* xrdata, const PS_point_type* trace, uint8_t* out,
              int32_t language, SnnBitMap bitmap);

// Properties of an element's code.
int GetXrHT(const xrd_el_type* xr);  // 4 neither zone, 1 upper, 2 lower, 0 none
bool GetXrMovable(const xrd_el_type* xr);
bool IsXrLink(const xrd_el_type* xr);
bool IsEndedArc(const xrd_el_type* xr);
int GetXrMetrics(const xrd_el_type* xr);
bool X_IsBreak(const xrd_el_type* xr);
bool X_IsStrongElem(const xrd_el_type* xr);

// The codes' names, separated by blanks. With `ends` a "|" stands behind each element that a letter may end with.
std::string XrText(const xrdata_type& xrdata, bool ends = false);

}  // namespace lowlevel
