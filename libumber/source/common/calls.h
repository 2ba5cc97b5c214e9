#pragma once

#include "common/records.h"
#include "common/segments.h"

// The parts of the engine that its core calls and that stand on the core themselves: pair rules, Hangul, kana and
// Bopomofo, words of several characters. Each function is defined once, by its part.
namespace umber {

struct tagHANSEGRES;

// --- Pair rules: look-alikes told apart -------------------------------------------------------------------------
// They leave the winner in the first place of the best-model list. pairs/character.h has what they see.

class Character;
void AlnumPairWiseRecognition(const Character& c);
void Eng_Latin1_EX_PairWiseRecognition(const Character& c);
// The winning code, 0 when no rule decides.
char16_t ArabicPairWiseRecognition(const Character& c);
char16_t ArabicSymbolPairWiseRecognition(const Character& c);
void PairRec4GeneralSpec(const Character& c);  // signs alone
void MIXPAIR_AddShapePenalty(const Character& c, tagKAVRESULT& result);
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
// Vietnamese letters put together from a vowel and a tone mark. True when there are candidates; then also the vowel and
// the tone, a combining character, of the best one.
bool RecoIncludingToneMark(const Character& c, tagKAVRESULT& result, char16_t* vowel, char16_t* tone);
// Checks the marks of the best candidate, however it was found, against the strokes.
void PairVietComp_Latin(const Character& c, tagKAVRESULT& result, char16_t vowel, char16_t tone);

// --- Kana and Bopomofo ------------------------------------------------------------------------------------------

bool kavRecognizeKana(const tagKAVRC& rc, const tagKAVINKC& ink, tagKAVRESULT& result, engData& data);
// Lines: the number of characters written to results.
int kavRecognizeSentenceKana(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max);
// Full stops, commas and brackets beside kana, in a line that was read without knowing them.
void KANA_ReadSigns(const tagKAVINK& ink, tagKAVRESULT* results, int count);
int kavRecognizeSentenceBPMF(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max);
void BPMFPairWiseRecognition(tagKAVRESULT& result, engData& data, tagENGFEATURE* fet, const tagKAVRC& rc);
bool IsHiraganaCode(char16_t code);
bool IsKatakanaCode(char16_t code);
bool ConvertableKana(char16_t code);
// Whether kana writing allows a code behind another one; before is 0 for the first of a text.
enum KANACTX_MODE { kAllKanaRules, kIterationMarkRules };
bool KANACTX_MayFollow(char16_t before, char16_t code, KANACTX_MODE mode);
struct SmallKanaInfo {
  char16_t basic, small;
  int size, position;  // percent
};
bool GetSmallKanaInfo(SmallKanaInfo* info);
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

// Whether the candidates leave open if a character is Hangul or a Latin letter.
bool FindSimialMixed(const tagKAVRC& rc, const tagKAVRESULT& result);

// Rewrites the paths of a segment by the dictionaries; true when the first one changed.
bool WORD_CheckWordRevision(const tagKAVRC& rc, tagPATHCANDIDATE* paths, int count);
// A word's first letter that was read as an l becomes an I where it stands alone or makes no word otherwise.
void RestoreCapitalI(const tagKAVRC& rc, const tagPATHCANDIDATE& path);
void kavCloseAllDict();

}  // namespace umber
