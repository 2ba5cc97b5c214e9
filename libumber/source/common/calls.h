#pragma once

#include "common/records.h"
#include "common/segments.h"

// The parts of the engine that its core calls and that stand on the core themselves: pair rules, Hangul, kana and
// Bopomofo, words of several characters. Each function is defined once, by its part; pending.cc answers "nothing found,
// nothing changed" for those that don't exist yet.
namespace umber {

struct tagHANSEGRES;

// --- Pair rules: look-alikes told apart -------------------------------------------------------------------------
// They read the best-model list and the features of the engine state and leave the winner in the list's entry 0.

void AlnumPairWiseRecognition(const tagKAVRC& rc, const tagKAVINKC& ink, tagENGFEATURE* fet);
void Eng_Latin1_EX_PairWiseRecognition(const tagKAVINKC& ink, tagENGFEATURE* fet, const tagKAVRC& rc);
// The winning code, 0 when no rule decides.
char16_t ArabicPairWiseRecognition(const tagKAVRC& rc, const tagKAVINKC& ink, engData& data, tagENGFEATURE* fet,
                                   char16_t top, uint16_t info);
char16_t ArabicSymbolPairWiseRecognition(const tagKAVRC& rc, const tagKAVINKC& ink, engData& data, tagENGFEATURE* fet,
                                         char16_t top, uint16_t info);
char16_t PairRec4GeneralSpec(const tagKAVRC& rc, const tagKAVINKC& ink, tagENGFEATURE* fet, int strokes, uint16_t info);
void MIXPAIR_AddShapePenalty(const tagKAVRC& rc, const tagKAVINKC& ink, engData& data, tagENGFEATURE* fet,
                             tagKAVRESULT& result);
void SimiarMixPairwise(const tagKAVRC& rc, const tagKAVINKC& ink, tagKAVRESULT& result);

// --- Accents ----------------------------------------------------------------------------------------------------

bool IsGraveChar(char16_t code);
bool IsAcuteChar(char16_t code);
bool IsCircumflexChar(char16_t code);
bool IsTildeChar(char16_t code);
bool IsRingChar(char16_t code);
int GetAccentType(char16_t code);  // 10 for none
int GetBaseCode(char16_t code);    // row of the composition table, 29 for none
bool GetCompositeAccentChar(int base, int accent, char16_t* code);
// An accent that looks like the given one and that the languages allow; -1 for none.
int GetPossibleSimilarAccent(const tagKAVRC& rc, int base, int accent, int32_t* penalty);
bool kavIsValidEuroAlpha(const tagKAVRC& rc, char16_t code, bool run_on);
bool IsVietCompCode(char16_t code);
// A Vietnamese letter whose tone mark has strokes of its own: candidates of the body, and the tones found, else 0.
bool RecoIncludingToneMark(const tagKAVRC& rc, const tagKAVINKC& ink, engData& data, tagENGFEATURE* fet,
                           tagKAVRESULT& result, char16_t* tone1, char16_t* tone2);
void PairVietComp_Latin(const tagKAVRC& rc, tagENGFEATURE* fet, engData& data, tagKAVRESULT& result, char16_t tone1,
                        char16_t tone2);

// --- Kana and Bopomofo ------------------------------------------------------------------------------------------

bool kavRecognizeKana(const tagKAVRC& rc, const tagKAVINKC& ink, tagKAVRESULT& result, engData& data);
// Lines: the number of characters written to results.
int kavRecognizeSentenceKana(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max);
int kavRecognizeSentenceBPMF(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max);
void BPMFPairWiseRecognition(tagKAVRESULT& result, engData& data, tagENGFEATURE* fet, const tagKAVRC& rc);
bool IsHiraganaCode(char16_t code);
bool IsKatakanaCode(char16_t code);
bool ConvertableKana(char16_t code);
struct SmallKanaInfo {
  char16_t basic, small;
  int size, position;  // percent
};
bool GetSmallKanaInfo(SmallKanaInfo* info);
void KANA_ConvBasic2Small(tagPATHCANDIDATE* paths, int count, const tagCFORM& form);
void kavInsertSmallKanaBySize(tagKAVRESULT& result, const tagKAVRECT& box, const tagKAVRECT& area, int size_rate);
void kavPostKanaByLocation(const tagKAVRC& rc, tagKAVRESULT& result, const tagKAVRECT& box, const tagKAVRECT& area);

// --- Hangul -----------------------------------------------------------------------------------------------------

bool MODEL_LoadModel(const uint8_t* image, uint32_t size);
void MODEL_FreeModel();
// One syllable. Changes the points of ink.
bool kavRecognizeHangul(tagKAVRC& rc, tagKAVINKC& ink, tagKAVRESULT& result, tagHANSEGRES* segments);
// The strokes first to end - 1 as one letter; work is overwritten.
bool kavRecognizeHangulJasoIn(const tagKAVRC& rc, const tagKAVINK& ink, int first, int end, tagKAVINKC& work,
                              tagKAVRESULT& result);
int kavRecognizeSentenceIn(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max);
bool IsGoodOneHangul(const tagKAVRC& rc, const tagKAVINK& ink);
void WORD_Preprocessing(const tagKAVINK& in, tagKAVINK& out);
void WORD_ChangeHangulCode(const tagKAVRC& rc, tagKAVRESULT* results, int count);
void MIXPAIR_PairwiseRecognize(const tagKAVRC& rc, const tagKAVINKC& ink, engData& data, tagKAVRESULT& result,
                               tagHANSEGRES* segments);

// --- Words ------------------------------------------------------------------------------------------------------

// Latin letters, digits and signs written without a pause: the number of characters written to results.
int RUNON_WordRecognition(tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max);
int ARUNON_WordRecognition(tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max);

// Lines that mix scripts. False when nothing could be read.
void SetOrgMode(tagKAVRC& rc);
bool MIXRUNON_BlockSegment(const tagKAVRC& rc, const tagKAVINK& ink, int gap, int size, BlockList& blocks);
int MIXRUNON_AverageHorizontalGap(const tagKAVRC& rc, const tagKAVINK& ink, const BlockList& blocks, int size);
bool MIXRUNON_CharacterSegmentation(const tagKAVRC& rc, const tagKAVINK& ink, int size, tagMATRIXLST& segment);
int MIXPATH_Matrix2Res(const tagKAVRC& rc, tagMATRIXLST* segments, int count, tagKAVRESULT* results, int max);

// Rewrites the paths of a segment by the dictionaries; true when the first one changed.
bool WORD_CheckWordRevision(const tagKAVRC& rc, tagPATHCANDIDATE* paths, int count);
void kavCloseAllDict();

}  // namespace umber
