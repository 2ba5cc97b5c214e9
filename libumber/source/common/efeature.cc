/*
 * Turns compact ink into the features that templates are compared with. Ink2engData splits the ink
 * into strokes with boxes, the strokes are reduced to a fixed number of points, and SizeNormalize
 * maps these into a square of 0 to 100, from which the shape bits are taken. The points in engData
 * are overwritten on the way, so new features need a fresh Ink2engData. SettleOrder and
 * ExtractBodyFet then work on finished features alone.
 */
#include "common/efeature.h"

#include "common/bounds.h"
#include "common/geometry.h"
#include "common/resample.h"

namespace umber {
namespace {

// An index into kStartBits and kEndBits: the point (60, 20) gives 2, upper right, as y grows
// downward.
int GetQuarter(const tagKAVPOINTB& p) { return (p.x >= 50 ? 2 : 0) + (p.y >= 50 ? 1 : 0); }

// Counts the points where a descent ends. The last point has no successor, so it is tested
// separately.
int CountDownRuns(const tagKAVPOINTB* p) {
  int runs = p[kFeaturePoints - 1].y > p[kFeaturePoints - 2].y ? 1 : 0;
  for (int i = 1; i < kFeaturePoints - 1; ++i) runs += p[i - 1].y < p[i].y && p[i + 1].y <= p[i].y;
  return runs;
}

// Whether a coordinate goes back by more than the tolerance. The strokes' ends may.
bool IsSteady(const tagENGFEATURE& fet, uint8_t tagKAVPOINTB::*coordinate, int tolerance) {
  const tagKAVPOINTB* p = fet.ucPoints;
  const int direction = p[kFeaturePoints - 1].*coordinate - p[0].*coordinate;
  // Covers the steps between points 1 and 10, which leaves out the first and last step. If the
  // stroke ends at the height or column where it began, neither direction may exceed the
  // tolerance.
  for (int k = 1; k <= 9; ++k) {
    const int step = p[k + 1].*coordinate - p[k].*coordinate;
    if ((direction <= 0 && step > tolerance) || (direction >= 0 && step < -tolerance)) return false;
  }
  return true;
}

}  // namespace

void SetBox(StrokeBox& out, const tagKAVRECT& box) {
  out.nMinX = box.nLeft;
  out.nMinY = box.nTop;
  out.nMaxX = box.nRight;
  out.nMaxY = box.nBottom;
  out.nCenterX = static_cast<int16_t>((box.nLeft + box.nRight) >> 1);
  out.nCenterY = static_cast<int16_t>((box.nTop + box.nBottom) >> 1);
  // At least 1, because SizeNormalize divides by the larger side, and a single point has no
  // extent.
  out.nWidth = static_cast<int16_t>(std::max(box.Width(), 1));
  out.nHeight = static_cast<int16_t>(std::max(box.Height(), 1));
  out.nSize = std::max(out.nWidth, out.nHeight);
}

bool IsDotStroke(const engStroke& stroke) { return stroke.unPoints < 4 && stroke.nHeight < 7 && stroke.nWidth < 7; }

bool Ink2engData(const tagKAVRC& rc, const tagKAVINKC& ink, engData& out) {
  // Ink refused for its size leaves no strokes behind; the limits are checked before anything is
  // copied into the fixed arrays.
  out.ucStrokes = 0;
  if (ink.nStrokes > kMaxCharacterStrokes || ink.nPoints > kMaxCharacterPoints) return false;
  tagKAVRECT all;
  PREP_GetBoundingRectangle(ink.udPoints, 0, ink.nPoints, all);
  int dots = 0;
  for (int i = 0; i < ink.nStrokes; ++i) {
    const int start = ink.unStrokeEnd[i];
    const int end = ink.unStrokeEnd[i + 1];
    engStroke& stroke = out.udStroke[i];
    stroke.unPoints = static_cast<uint16_t>(end - start);
    // Points become relative to the character's upper left corner, while the boxes keep the ink's
    // coordinates. SizeNormalize relies on this difference.
    std::transform(ink.udPoints + start, ink.udPoints + end, stroke.udPoints, [&all](const tagKAVPOINT& p) {
      return tagKAVPOINT{static_cast<int16_t>(p.x - all.nLeft), static_cast<int16_t>(p.y - all.nTop)};
    });
    tagKAVRECT box;
    PREP_GetBoundingRectangle(ink.udPoints, start, end, box);
    SetBox(stroke, box);
    dots += IsDotStroke(stroke);
  }
  out.ucStrokes = static_cast<uint8_t>(ink.nStrokes);
  SetBox(out, all);
  const bool letters_only = (rc.nRecogMode & kLetterModes) != 0 && (rc.nRecogMode & kSymbolModes) == 0;
  // With letters only, one stroke must be more than a dot: an i has 2 strokes and 1 dot and
  // passes.
  return ink.nStrokes > (letters_only ? dots : 0);
}

bool ResampleInk(const tagKAVRC& rc, const tagKAVINKC& ink, engData& out, int n) {
  if (n > kMaxSimplePoints || !Ink2engData(rc, ink, out)) return false;
  CustomSimplyLine(out, n);
  for (int i = 0; i < out.ucStrokes; ++i) {
    for (int k = 0; k < n; ++k) SizeNormalize(out, out.udStroke[i].udPoints[k]);
  }
  return true;
}

void GetFeature(engData& data, tagENGFEATURE* fet) {
  newSimplyLine(data);
  GetFeatureOfSimpleLine(data, fet);
}

void GetFeatureOfSimpleLine(engData& data, tagENGFEATURE* fet) {
  for (int i = 0; i < data.ucStrokes; ++i) {
    tagENGFEATURE& f = fet[i];
    for (int k = 0; k < kFeaturePoints; ++k) {
      tagKAVPOINT& p = data.udStroke[i].udPoints[k];
      // Changes the point in data itself, so a second call on the same data would scale it twice.
      SizeNormalize(data, p);
      f.ucPoints[k] = {static_cast<uint8_t>(p.x), static_cast<uint8_t>(p.y)};
    }
    f.unCoordBytes = sizeof(f.ucPoints);
    const int direction = newGetTwoPtAngleB(f.ucPoints[0], f.ucPoints[kFeaturePoints - 1]);
    // This assignment clears the start and end bits, so CalcPositionPreclass has to come after it.
    f.unShape =
        kDirectionBits[GetQuadrantInfo(direction) - 1] | kDownBits[std::clamp(CountDownRuns(f.ucPoints) - 1, 0, 3)];
    CalcPositionPreclass(f);
  }
}

void SettleOrder(tagTemplate id, tagENGFEATURE* fet, int strokes) {
  const bool from_left = id == kKanaTemplate;
  if (!from_left && id != kArabicTemplate && id != kPersianTemplate) return;
  const int right = from_left ? 1 : -1;
  int places[kMaxCharacterStrokes];
  for (int i = 0; i < strokes; ++i) {
    tagKAVPOINTB* points = fet[i].ucPoints;
    const int dx = points[kFeaturePoints - 1].x - points[0].x;
    const int dy = points[kFeaturePoints - 1].y - points[0].y;
    // Downward counts more than the script's direction. A stroke from (80, 20) to (20, 40) gives
    // 100 - 180 for kana and is turned round, but 100 + 180 for Arabic and stays.
    if (5 * dy + 3 * right * dx < 0) std::reverse(points, points + kFeaturePoints);
    int place = 0;
    for (int k = 0; k < kFeaturePoints; ++k) place += 2 * points[k].y + right * points[k].x;
    // An insertion sort by height and, with half the weight, by side. Strokes with equal places
    // keep their written order, and places and features must be shifted alike.
    const int at = static_cast<int>(std::upper_bound(places, places + i, place) - places);
    std::copy_backward(places + at, places + i, places + i + 1);
    places[at] = place;
    std::rotate(fet + at, fet + i, fet + i + 1);
  }
}

// The longer side becomes 100 and the middle 50. In a character 100 wide and 400 high, x = 0 gives
// (0 - 50) * 100 / 400 + 50 = 38.
void SizeNormalize(const engData& data, tagKAVPOINT& p) {
  p.x = static_cast<uint8_t>((p.x - (data.nCenterX - data.nMinX)) * 100 / data.nSize + 50);
  p.y = static_cast<uint8_t>((p.y - (data.nCenterY - data.nMinY)) * 100 / data.nSize + 50);
}

// The box includes its last point, hence the added 1, so the far edge stays just below 100. The
// shorter side is centred: in a box 51 wide and 100 high, x moves by (100 - 51) / 2 = 24.
void FetSizeNormalize(const tagKAVRECT& box, tagKAVPOINTB& p) {
  const int width = box.nRight + 1 - box.nLeft;
  const int height = box.nBottom + 1 - box.nTop;
  const int size = std::max(width, height);
  int x = (p.x - box.nLeft) * 100 / size;
  int y = (p.y - box.nTop) * 100 / size;
  if (width < height) x += (100 - 100 * width / height) / 2;
  if (height < width) y += (100 - 100 * height / width) / 2;
  p = {static_cast<uint8_t>(x), static_cast<uint8_t>(y)};
}

bool ExtractBodyFet(const tagENGFEATURE* in, int n, tagENGFEATURE* out, int first, int last) {
  if (n < 1 || n > kMaxCharacterStrokes || first > last || first >= n) return false;
  tagKAVRECT box;
  kavInitRect(box);
  int count = 0;
  for (int i = 0; i < n; ++i) {
    if (i >= first && i <= last) continue;
    out[count++] = in[i];
    for (const tagKAVPOINTB& p : in[i].ucPoints) {
      box.nTop = std::min<int16_t>(box.nTop, p.y);
      box.nLeft = std::min<int16_t>(box.nLeft, p.x);
      box.nRight = std::max<int16_t>(box.nRight, p.x);
      box.nBottom = std::max<int16_t>(box.nBottom, p.y);
    }
  }
  // Needs the box of all strokes that remain, so it can't be merged with the loop above. Direction
  // and down bits are kept from the copy.
  for (int i = 0; i < count; ++i) {
    for (tagKAVPOINTB& p : out[i].ucPoints) FetSizeNormalize(box, p);
    CalcPositionPreclass(out[i]);
  }
  return count > 0;
}

void CalcPositionPreclass(tagENGFEATURE& fet) {
  // The mask keeps the direction and down bits and clears the eight between them.
  fet.unShape = (fet.unShape & 0xf00f) | kStartBits[GetQuarter(fet.ucPoints[0])] |
                kEndBits[GetQuarter(fet.ucPoints[kFeaturePoints - 1])];
}

int GetYTurnCount(const tagENGFEATURE& fet) {
  const tagKAVPOINTB* p = fet.ucPoints;
  int run = 0;  // upward is positive
  int up = 0;
  int down = 0;
  for (int k = 1; k <= 9; ++k) {
    const int step = p[k].y - p[k + 1].y;
    // A level step keeps the run going, and only a step the other way starts a new one. Like
    // IsSteady, this leaves out the stroke's first and last step.
    run = run * step < 0 ? step : run + step;
    up = std::max(up, run);
    down = std::min(down, run);
  }
  return up > 20 && down < -20 ? 1 : 0;
}

// A line along x is judged by its y, and one along y by its x.
bool IsStraightLineX(const tagENGFEATURE& fet, int tolerance) { return IsSteady(fet, &tagKAVPOINTB::y, tolerance); }
bool IsStraightLineY(const tagENGFEATURE& fet, int tolerance) { return IsSteady(fet, &tagKAVPOINTB::x, tolerance); }

}  // namespace umber
