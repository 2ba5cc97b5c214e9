#pragma once

#include "hangul/codes.h"
#include "hangul/state.h"
#include "pairs/character.h"

// Which of two consonants of a syllable it is, told by the samples of the letter. `code` is what the matcher says; a
// rule that can't see enough leaves it at that.
namespace umber {

using Samples = Path<tagKAVPOINTB>;
using InkPath = Path<tagKAVPOINT>;

struct Verdict {
  uint16_t code;
  bool firm = false;  // the other consonant is out of question
  friend bool operator==(const Verdict&, const Verdict&) = default;
};

Verdict PAIR_DistinctGiyuk_Niun(const tagPREPJASO& jaso, uint16_t code);
Verdict PAIR_PairRIUL_GIYUK(const tagPREPJASO& jaso, uint16_t code);
Verdict PAIR_DistinctSiot_Jiut(const tagPREPJASO& jaso, uint16_t code);
Verdict PAIR_DistinctGG1Jiut2(const tagPREPJASO& jaso, uint16_t code);
// These look at the ink, too, which the samples were taken from.
Verdict PAIR_PairRIUL_TIUT(const tagKAVINKC& ink, const tagPREPJASO& jaso, uint16_t code);
Verdict PAIR_PairMIUM_BIUP_1(const tagKAVINKC& ink, const tagPREPJASO& jaso, uint16_t code);
Verdict PAIR_PairMIUM_BIUP_2(const tagKAVINKC& ink, const tagPREPJASO& jaso, uint16_t code);
// And these at the dominant points of the syllable, where the letter begins with a segment of hangul._pudPdata.
Verdict PAIR_newDistinctDigut_Riul(int segment, uint16_t code);
Verdict PAIR_DistinctJiut1GG2(int segment, uint16_t code);

// Whether a segment is a ㄷ or a ㄹ; 0 when that can't be seen.
uint16_t PAIR_DistinctDigut_Riul(int segment);
// The angle at a point of a stroke of the prepared ink where it turns from rightward to leftward. 151 when it's too
// blunt to measure, 0 when there is no such corner.
int PAIR_BetweenAngle(int stroke, int corner);

inline Samples SamplesOf(const tagPREPJASO& jaso) { return {jaso.udPoints.data(), jaso.cPointCount}; }
inline Samples SamplesOf(const tagPREP_CDATA& data) { return {data.udPoints.data(), data.ucPointCount}; }

}  // namespace umber
