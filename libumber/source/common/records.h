#pragma once

#include <algorithm>
#include <cstdint>

#include "common/modes.h"

// The plain records that all parts of the character engine exchange. Coordinates are those of the request's ink after
// it was moved to 0 and, when too large, halved; y grows downward. Codes are UTF-16 units. Distances run from 0 (the
// best) to kNoMatch.
namespace umber {

// What a character's templates and features allow.
inline constexpr int kMaxCandidates = 20;
inline constexpr int kMaxCharacterStrokes = 6;
inline constexpr int kMaxCharacterPoints = 498;
inline constexpr int kFeaturePoints = 12;

// One request's ink, a whole line at most.
inline constexpr int kMaxStrokes = 400;
inline constexpr int kMaxPoints = 10000;

// The ink of one character before it is prepared.
inline constexpr int kMaxCompactStrokes = 21;
inline constexpr int kMaxCompactPoints = 500;

inline constexpr int kMaxResults = kMaxStrokes;  // characters of a line, and blanks between its words
inline constexpr int32_t kNoMatch = 5000;
inline constexpr int32_t kUnread = 30000;  // distance of a span of blocks that wasn't recognised
inline constexpr int32_t kNoGap = 32767;   // a line without a gap between words
inline constexpr char16_t kNoCode = 5;     // an empty candidate; as a rule's answer: reject

struct tagKAVPOINT {
  int16_t x, y;
  friend bool operator==(const tagKAVPOINT&, const tagKAVPOINT&) = default;
};

// A point of a feature or a template: 0 to 100 in the character's square.
struct tagKAVPOINTB {
  uint8_t x, y;
  friend bool operator==(const tagKAVPOINTB&, const tagKAVPOINTB&) = default;
};

struct tagKAVRECT {
  int16_t nTop, nLeft, nRight, nBottom;
  int Width() const { return nRight - nLeft; }
  int Height() const { return nBottom - nTop; }
  // The smallest rectangle around both.
  tagKAVRECT Union(const tagKAVRECT& other) const {
    return {std::min(nTop, other.nTop), std::min(nLeft, other.nLeft), std::max(nRight, other.nRight),
            std::max(nBottom, other.nBottom)};
  }
  friend bool operator==(const tagKAVRECT&, const tagKAVRECT&) = default;
};

// What a request asks for. Entry points work on copies of their own and write back nCandidate alone.
struct tagKAVRC {
  int32_t nCandidate;     // wanted for each character
  uint32_t nRecogMode;    // ModeBit
  uint32_t nRecogOption;  // OptionBit
  uint32_t nReserved1;
  uint32_t nReserved2;
  uint32_t nEuroLang1;  // the European languages, a bit each; both 0: none
  uint32_t nEuroLang2;
};

// Ink as strokes in one array of points: stroke k has the points unStrokeEnd[k] to unStrokeEnd[k + 1] - 1.
template <int kStrokes, int kPoints>
struct InkRecord {
  int32_t nStrokes;
  int32_t nPoints;
  uint16_t unStrokeEnd[kStrokes + 1];
  tagKAVPOINT udPoints[kPoints];
};
using tagKAVINK = InkRecord<kMaxStrokes, kMaxPoints>;
using tagKAVINKC = InkRecord<kMaxCompactStrokes, kMaxCompactPoints>;

struct tagCANDINFO {
  char16_t unCode;
  uint16_t unModelInfo;  // from the template; its low 7 bits say which pair rules may look at it
  int32_t nDist;
  tagKAVRECT udRect;
};

// The candidates of one character, nearest first. Those from nCand on are empty: kNoCode, kNoMatch.
struct tagKAVRESULT {
  int32_t nInkStrokes;
  int32_t nCand;
  tagCANDINFO udCandList[kMaxCandidates];

  void Clear() {
    nInkStrokes = nCand = 0;
    std::fill_n(udCandList, kMaxCandidates, tagCANDINFO{kNoCode, 0, kNoMatch, {}});
  }
};

// A box with what the engine asks of it most. Width and height are at least 1.
struct StrokeBox {
  int16_t nMinX, nMinY, nMaxX, nMaxY;
  int16_t nCenterX, nCenterY;
  int16_t nSize;  // the larger of width and height
  int16_t nWidth, nHeight;
};

// The current character: strokes with points relative to its smallest x and y. After GetFeature each stroke has
// kFeaturePoints, in the character's square of 0 to 100 and a little beyond.
struct engStroke : StrokeBox {
  uint16_t unPoints;
  tagKAVPOINT udPoints[506];
};
struct engData : StrokeBox {
  uint8_t ucStrokes;
  engStroke udStroke[kMaxCharacterStrokes];
};

// What templates are compared with, one for each stroke.
struct tagENGFEATURE {
  uint16_t unShape;
  uint16_t unCoordBytes;
  tagKAVPOINTB ucPoints[kFeaturePoints];
  uint8_t ucMinX, ucMinY, ucMaxX, ucMaxY;  // filled by GetMinMaxValue
  uint8_t ucTopIdx, ucBottomIdx;
};

}  // namespace umber
