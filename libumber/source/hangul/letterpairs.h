#pragma once

#include "hangul/codes.h"
#include "hangul/state.h"
#include "pairs/character.h"

// Which of two letters it is that stands alone, told by its samples in the proportions that it was written in. A rule
// gets the code that leads and answers another one, or the same when it can't see enough. Some only say yes or no.
namespace umber {

class Letter : public Path<tagKAVPOINTB> {
 public:
  explicit Letter(const tagPREP_CDATA& data) : Path(data.udPoints.data(), data.ucPointCount), data_(data) {}

  // A stroke's first and last point. Strokes have at least one.
  int strokes() const { return data_.cSegCount; }
  int first(int stroke) const { return data_.cSegStart[stroke]; }
  int last(int stroke) const { return data_.cSegStart[stroke + 1] - 1; }
  using Path::last;
  tagKAVRECT Box() const { return Box(0, last()); }
  tagKAVRECT Box(int from, int to) const;
  SegType type(int i) const { return static_cast<SegType>(data_.ucSegType[i]); }

 private:
  const tagPREP_CDATA& data_;
};

// --- Consonants ---------------------------------------------------------------------------------------------------

uint16_t PAIR_DistinctDigut_Riul2(const Letter& p, uint16_t code);
uint16_t PAIR_DistinctRiul_Tiut(const Letter& p, uint16_t code);
// Makes the distances of a doubtful ㅅ larger.
void Confirm_2stk_SIOT(const Letter& p, tagKAVRESULT& result);

// --- Vowels -------------------------------------------------------------------------------------------------------

uint16_t PAIR_DistinctAA_OO(const Letter& p, uint16_t code);
uint16_t PAIR_DistinctEO_UU(const Letter& p, uint16_t code);
uint16_t PAIR_DistinctEO_II(const Letter& p);
uint16_t PAIR_DistinctEU_II(const tagKAVINKC& ink, int stroke);
uint16_t PAIR_DistinctEO_EUI(const Letter& p);
uint16_t PAIR_DistinctAI_OI(const Letter& p, uint16_t code);
uint16_t PAIR_DistinctUI_EOI(const Letter& p);
uint16_t PAIR_DistinctUI_YEO(const Letter& p);
uint16_t PAIR_DistinctUI_YU(const Letter& p);

// --- A consonant or a vowel -----------------------------------------------------------------------------------------
// `size` is that of the letter.

bool PAIR_DistinctSIOT_AA(const Letter& p);  // true: the first letter
bool PAIR_DistinctJIUT_AA(const Letter& p);
bool PAIR_DistinctKIUK_AA(const Letter& p);
bool PAIR_DistinctTIUT_AA(const Letter& p);
bool PAIR_DistinctTIUT_YEO(const Letter& p);
bool PAIR_DistinctMIUM_AI(const Letter& p);
bool PAIR_DistinctDigut_Riul2_II(const Letter& p);
bool PAIR_DistinctEU_DIGUT_RIUL(const Letter& p);
uint16_t PAIR_DistinctCHIUT_UI(const Letter& p, uint16_t code);
uint16_t PAIR_DistinctJIUT_YU(const Letter& p, uint16_t code);
uint16_t PAIR_DistinctPIUP_YU(const Letter& p, uint16_t code);
uint16_t PAIR_DistinctAA_OO_NIUN(const Letter& p, uint16_t code);
uint16_t PAIR_DistinctEO_UU_GIYUK(const Letter& p, uint16_t code, int size);
uint16_t PAIR_DistinctSIOT_OO_1Stk(const Letter& p, uint16_t code, int size);
uint16_t PAIR_DistinctSIOT_OO_2Stk(const Letter& p, uint16_t code);
uint16_t PAIR_DistinctGiyuk_EU(const Letter& dominant, uint16_t code);  // the dominant points, not the samples
uint16_t PAIR_DistinctNiun_EU(const Letter& p, uint16_t code, int size);

}  // namespace umber
