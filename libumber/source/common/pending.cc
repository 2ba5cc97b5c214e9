/*
 * Gives the rest of the engine fixed, neutral answers to its calls: recognisers report failure or
 * no results, pair rules leave features and candidates alone, and questions about a code are
 * mostly answered with no. Only the kana range checks and the copying of ink do real work. No
 * state is kept, so the calls may come in any order.
 */
#include "common/calls.h"

// Parts of the engine that aren't there yet: they find nothing and change nothing.
namespace umber {

void AlnumPairWiseRecognition(const tagKAVRC&, const tagKAVINKC&, tagENGFEATURE*) {}
void Eng_Latin1_EX_PairWiseRecognition(const tagKAVINKC&, tagENGFEATURE*, const tagKAVRC&) {}
// The answer is 0 and not kNoCode, which as a rule's answer would reject the candidate.
char16_t ArabicPairWiseRecognition(const tagKAVRC&, const tagKAVINKC&, engData&, tagENGFEATURE*, char16_t, uint16_t) {
  return 0;
}
char16_t ArabicSymbolPairWiseRecognition(const tagKAVRC&, const tagKAVINKC&, engData&, tagENGFEATURE*, char16_t,
                                         uint16_t) {
  return 0;
}
char16_t PairRec4GeneralSpec(const tagKAVRC&, const tagKAVINKC&, tagENGFEATURE*, int, uint16_t) { return 0; }
void MIXPAIR_AddShapePenalty(const tagKAVRC&, const tagKAVINKC&, engData&, tagENGFEATURE*, tagKAVRESULT&) {}
void SimiarMixPairwise(const tagKAVRC&, const tagKAVINKC&, tagKAVRESULT&) {}

bool IsGraveChar(char16_t) { return false; }
bool IsAcuteChar(char16_t) { return false; }
bool IsCircumflexChar(char16_t) { return false; }
bool IsTildeChar(char16_t) { return false; }
bool IsRingChar(char16_t) { return false; }
// The same number for every code, so neither this nor GetBaseCode tells two characters apart.
int GetAccentType(char16_t) { return 10; }
int GetBaseCode(char16_t) { return 29; }
// The output isn't written, so a caller may read it only after true.
bool GetCompositeAccentChar(int, int, char16_t*) { return false; }
int GetPossibleSimilarAccent(const tagKAVRC&, int, int, int32_t*) { return -1; }
bool kavIsValidEuroAlpha(const tagKAVRC&, char16_t, bool) { return false; }
bool IsVietCompCode(char16_t) { return false; }
bool RecoIncludingToneMark(const tagKAVRC&, const tagKAVINKC&, engData&, tagENGFEATURE*, tagKAVRESULT&, char16_t*,
                           char16_t*) {
  return false;
}
void PairVietComp_Latin(const tagKAVRC&, tagENGFEATURE*, engData&, tagKAVRESULT&, char16_t, char16_t) {}

bool kavRecognizeKana(const tagKAVRC&, const tagKAVINKC&, tagKAVRESULT&, engData&) { return false; }
// A count of 0 means that the results array was left as it was, not cleared.
int kavRecognizeSentenceKana(const tagKAVRC&, const tagKAVINK&, tagKAVRESULT*, int) { return 0; }
int kavRecognizeSentenceBPMF(const tagKAVRC&, const tagKAVINK&, tagKAVRESULT*, int) { return 0; }
void BPMFPairWiseRecognition(tagKAVRESULT&, engData&, tagENGFEATURE*, const tagKAVRC&) {}
// Both ends belong to the range. The sound marks 0x309b and 0x309c lie inside it and are also
// named in IsKatakanaCode, so for these two both functions return true; a caller that tests one
// first decides by that order.
bool IsHiraganaCode(char16_t code) { return code >= 0x3041 && code <= 0x309e; }
bool IsKatakanaCode(char16_t code) { return (code >= 0x30a1 && code <= 0x30fe) || code == 0x309b || code == 0x309c; }
bool ConvertableKana(char16_t) { return false; }
bool GetSmallKanaInfo(SmallKanaInfo*) { return false; }
void KANA_ConvBasic2Small(tagPATHCANDIDATE*, int, const tagCFORM&) {}
void kavInsertSmallKanaBySize(tagKAVRESULT&, const tagKAVRECT&, const tagKAVRECT&, int) {}
void kavPostKanaByLocation(const tagKAVRC&, tagKAVRESULT&, const tagKAVRECT&, const tagKAVRECT&) {}

// Fails whatever the bytes are and keeps no pointer to them, so MODEL_FreeModel has nothing to
// release and may be called without a load.
bool MODEL_LoadModel(const uint8_t*, uint32_t) { return false; }
void MODEL_FreeModel() {}
bool kavRecognizeHangul(tagKAVRC&, tagKAVINKC&, tagKAVRESULT&, tagHANSEGRES*) { return false; }
bool kavRecognizeHangulJasoIn(const tagKAVRC&, const tagKAVINK&, int, int, tagKAVINKC&, tagKAVRESULT&) { return false; }
int kavRecognizeSentenceIn(const tagKAVRC&, const tagKAVINK&, tagKAVRESULT*, int) { return 0; }
bool IsGoodOneHangul(const tagKAVRC&, const tagKAVINK&) { return false; }
// The output must be filled even though nothing is prepared: a caller that goes on with it would
// otherwise lose the ink. The assignment copies the whole record, all kMaxPoints places, however
// few are in use.
void WORD_Preprocessing(const tagKAVINK& in, tagKAVINK& out) { out = in; }
void WORD_ChangeHangulCode(const tagKAVRC&, tagKAVRESULT*, int) {}
void MIXPAIR_PairwiseRecognize(const tagKAVRC&, const tagKAVINKC&, engData&, tagKAVRESULT&, tagHANSEGRES*) {}

int RUNON_WordRecognition(tagKAVRC&, const tagKAVINK&, tagKAVRESULT*, int) { return 0; }
int ARUNON_WordRecognition(tagKAVRC&, const tagKAVINK&, tagKAVRESULT*, int) { return 0; }
void SetOrgMode(tagKAVRC&) {}
bool MIXRUNON_BlockSegment(const tagKAVRC&, const tagKAVINK&, int, int, BlockList&) { return false; }
// kNoGap says that the line has no gap between words; 0 would look like a measured gap of no
// width.
int MIXRUNON_AverageHorizontalGap(const tagKAVRC&, const tagKAVINK&, const BlockList&, int) { return kNoGap; }
// The matrix stays unfilled, so it mustn't be read after this answer.
bool MIXRUNON_CharacterSegmentation(const tagKAVRC&, const tagKAVINK&, int, tagMATRIXLST&) { return false; }
int MIXPATH_Matrix2Res(const tagKAVRC&, tagMATRIXLST*, int, tagKAVRESULT*, int) { return 0; }
bool WORD_CheckWordRevision(const tagKAVRC&, tagPATHCANDIDATE*, int) { return false; }
void kavCloseAllDict() {}

}  // namespace umber
