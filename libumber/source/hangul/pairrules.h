#pragma once

#include <span>

#include "hangul/state.h"

// Letters that the matcher confuses, told apart by details of their strokes.
namespace umber {

// A list of at most 4 candidates of an initial consonant, or of the final one that begins with segment `segment` of
// data. It's put into another order or given other distances.
void PAIR_ConsonantRules(const tagKAVINKC& ink, const tagPREP_CDATA& data, const tagPREPJASO& jaso,
                         std::array<tagJASOCAND, 4>& cands, int segment);

// The same for a letter that stands alone; box is where its strokes were written. Change the engine's samples and ink.
void PAIR_JasoConsonantRules(const tagKAVRC& rc, tagKAVRESULT& result, const tagKAVRECT& box);
void PAIR_JasoVowelRules(const tagKAVRC& rc, tagKAVRESULT& result, tagKAVINKC& ink, const tagKAVRECT& box);
// After both: the best consonant and its distance, the best vowel.
void PAIR_JasoConsonantVowelRules(const tagKAVRC& rc, tagKAVRESULT& result, uint16_t consonant, uint16_t vowel,
                                  int32_t distance, tagKAVINKC& ink, const tagKAVRECT& box);

// The candidates of a consonant while rules look at them one by one.
class ConsonantList {
 public:
  explicit ConsonantList(std::array<tagJASOCAND, 4>& cands);  // those that are near enough to matter

  int count() const { return count_; }
  bool IsPenalised(int i) const { return penalised_[i]; }
  // PAIR_ExistInCand: whether the code stands behind candidate i and isn't much farther.
  bool HasRival(int i, uint16_t code) const;
  // PAIR_MakeGoodCand: puts the winner at place i, with the distance that was there. Losers behind it get a penalty,
  // but each candidate only one.
  void Place(int i, uint16_t winner, std::span<const uint16_t> losers);

 private:
  std::array<tagJASOCAND, 4>& cands_;
  std::array<bool, 4> penalised_{};
  int count_ = 0;
};

}  // namespace umber
