#pragma once

#include "common/records.h"

// Lists of candidates: those of a result, and the engine's best-model list on which rules work.
namespace umber {

// Bit of a template's info: it stands for both cases of a letter, or for letters and digits of one shape.
inline constexpr uint16_t kSharedModel = 0x80;
// The same for letters of the Arabic script: templates tell them apart better than pair rules do.
inline constexpr uint16_t kWithoutRules = 0x8;

// Whether a list holds the code, and where first.
bool InCands(char16_t code, int* index = nullptr);  // the best-model list
bool InCandsResult(const tagKAVRESULT& result, char16_t code, int* index = nullptr);

// Empty lists.
void ClearBuffer();
void ClearCandidates(tagKAVRESULT& result);

// Puts a template into the best-model list. A code stands in it once, with its least distance.
void InsertCandidateToBuffer(int32_t distance, char16_t code, uint16_t info);
// The best-model list becomes that of the result.
void RecoverInternalBuffer(const tagKAVRESULT& result);
// Takes letters from the best-model list that none of the request's European languages has.
void EuroCharFilteringByLang(const tagKAVRC& rc);
// Inserts the letter that the languages have instead of the candidate's: the same one with a similar accent.
void InsertSimilarBaseCode(const tagKAVRC& rc, const tagCANDINFO& candidate);

void kavSortCandidate(tagCANDINFO* candidates, int n);  // equal distances keep their order
// a receives the nearest of both lists, as does the best-model list.
void mergeKavResult(tagKAVRESULT& a, const tagKAVRESULT& b);
// Adds to every distance. Candidates beyond kNoMatch become empty and no longer count.
void kavAddResScore(tagKAVRESULT& result, int32_t delta);
void SetBoundRect(tagKAVRESULT& result, const engData& data);
// The code comes first; distances stay where they are. A code that wasn't there makes the list longer, up to max.
void MakeFirstCand(tagKAVRESULT& result, char16_t code, int max);
void RemoveOneCand(tagKAVRESULT& result, int index);
void RemoveDupCands(tagKAVRESULT& result);

// Makes texts of the candidates of a line's characters: candidate k of all of them is text k. The first has the best of
// each; every further one has another candidate for one character, where that loses least.
void MakeTexts(tagKAVRESULT* results, int count, int texts);

// Lets the pair rules choose between look-alikes; what they decide comes first. False when there is no candidate.
class Character;
bool PairWiseRecognizer(const Character& c, tagKAVRESULT& result);

}  // namespace umber
