#pragma once

#include "common/bounds.h"
#include "hangul/state.h"

// From the ink of a Hangul character to few points, and from those to one letter in the frame of its kind. False and -1
// mean that a limit was passed; the character or letter is then given up.
namespace umber {

// Stretches the ink to the frame, in place, and fills hangul._udPrepData.
[[nodiscard]] bool PREP_Preprocessing(const tagKAVRC& rc, tagKAVINKC& ink);

// Points at nearly equal distances: of all segments, or of first to end - 1.
[[nodiscard]] bool PREP_SameIntervalSampling(const tagKAVINKC& ink, const tagPREP_CDATA& from, tagPREP_CDATA& to);
[[nodiscard]] bool PREP_SameIntervalJasoSampling(const tagKAVINKC& ink, const tagPREP_CDATA& from, int first, int end,
                                                 tagPREPJASO& to);
void PREP_SetSegmentType(tagPREP_CDATA& data);
// The first count points as an initial consonant.
[[nodiscard]] bool PREP_CopyChosungSameInterval(const tagPREP_CDATA& from, int count, tagPREPJASO& to);

// Cuts a letter out of the segments first to end - 1, brings it to the frame of its kind and answers its class, one of
// kJasoClasses. The vowel's code matters for kAnyVowel alone.
inline constexpr int kJasoClasses = 399;
int CLAS_PreClassification(const tagPREP_CDATA& from, int first, int end, JasoKind kind, uint16_t vowel,
                           tagPREPJASO& jaso);
// The class of a consonant whose path turns back so often in x and y, and that of a vowel by its type.
constexpr int ConsonantClass(int strokes, int turns_x, int turns_y) {
  return 48 * (strokes - 1) + 6 * std::min(turns_x, 7) + std::min(turns_y, 5);
}
constexpr int VowelClass(int strokes, int type) { return 381 + 3 * strokes + type; }
constexpr int MATCH_GetStrokeNumber(int jaso_class) {
  return jaso_class < 384 ? jaso_class / 48 + 1 : (jaso_class - 384) / 3 + 1;
}
struct TurnCounts {
  int x, y;
};
TurnCounts CLAS_GetTurnCount(const tagPREPJASO& jaso);

// The box of the points from to to - 1, as PREP_GetBoundingRectangle.
tagKAVRECT PREP_GetBoundingRectangleB(const tagKAVPOINTB* points, int from, int to);

// The point between a and b farthest from the line through them, 0 when all are near it. For raw ink too.
int PREP_GetMiddlePoint(const tagKAVPOINT* points, int a, int b);

}  // namespace umber
