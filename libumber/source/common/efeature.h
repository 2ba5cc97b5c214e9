#pragma once

#include "common/records.h"
#include "umber/templates.h"

// From ink to what templates are compared with.
namespace umber {

// The character's strokes and boxes, with the ink's points. False when there are more than 6 strokes or 498 points,
// when there is nothing, or, where Latin letters but no signs are wanted, nothing but dots.
bool Ink2engData(const tagKAVRC& rc, const tagKAVINKC& ink, engData& out);
// The same with n points a stroke (3 to 24), in the character's square.
bool ResampleInk(const tagKAVRC& rc, const tagKAVINKC& ink, engData& out, int n);

// Reduces the strokes to kFeaturePoints in the character's square and fills a feature for each.
void GetFeature(engData& data, tagENGFEATURE* fet);
// The same for strokes that newSimplyLine has reduced already.
void GetFeatureOfSimpleLine(engData& data, tagENGFEATURE* fet);

// People write the strokes of kana and of Arabic letters in many orders and directions. Templates of these have them in
// one order, from the top of a character to its bottom and from where its script begins to write, and so must what is
// compared with them. Leaves the strokes of other templates alone.
void SettleOrder(tagTemplate id, tagENGFEATURE* fet, int strokes);

void SetBox(StrokeBox& out, const tagKAVRECT& box);
// Whether a stroke is too small to tell anything. For strokes as they were written.
bool IsDotStroke(const engStroke& stroke);

// A point of the character, or of a feature in a box, in the square of 0 to 100.
void SizeNormalize(const engData& data, tagKAVPOINT& p);
void FetSizeNormalize(const tagKAVRECT& box, tagKAVPOINTB& p);

// The features of n strokes without the marks first to last, in a square of their own. False when nothing is left.
bool ExtractBodyFet(const tagENGFEATURE* in, int n, tagENGFEATURE* out, int first, int last);

// Bits of tagENGFEATURE::unShape, one of each group: direction from the first to the last point (four quadrants from
// rightward), the quarter of the square where the stroke starts (upper left, lower left, upper right, lower right),
// where it ends, and how often it goes down (once at most, 2, 3, 4 or more times).
inline constexpr uint16_t kDirectionBits[] = {0x8000, 0x4000, 0x2000, 0x1000};
inline constexpr uint16_t kStartBits[] = {0x800, 0x400, 0x200, 0x100};
inline constexpr uint16_t kEndBits[] = {0x80, 0x40, 0x20, 0x10};
inline constexpr uint16_t kDownBits[] = {0x8, 0x4, 0x2, 0x1};

// Sets the start and end bits anew, by the points.
void CalcPositionPreclass(tagENGFEATURE& fet);

// Whether the stroke moves both down and up, by more than 20 units each: 1 or 0.
int GetYTurnCount(const tagENGFEATURE& fet);
// Whether y (or x) never goes back by more than the tolerance.
bool IsStraightLineX(const tagENGFEATURE& fet, int tolerance);
bool IsStraightLineY(const tagENGFEATURE& fet, int tolerance);

}  // namespace umber
