#pragma once

#include "hangul/state.h"

// Compares a letter with the models of its class, point by point along the strokes, and keeps the nearest model for
// each code. docs/formats/hangul-letters.md describes the block that the models come from.
//
//   MATCH_ModelMatching(class, jaso, vowel);
//   while (count < 4 && MATCH_GetBestMatch(&found[count])) ++count;
namespace umber {

// Attributes of a model.
inline constexpr uint16_t kTwoParts = 0x4000;  // a composite vowel or tense consonant whose halves are known
inline constexpr uint16_t kLookAlike1 = 1;  // drawn so that pair rules may doubt it; which rules depends on the letter
inline constexpr uint16_t kLookAlike2 = 2;
constexpr int FirstPartStrokes(uint16_t attr) { return (attr >> 12 & 3) + 1; }

// MODEL_LoadModel and MODEL_FreeModel are declared in common/calls.h. A refused block leaves nothing loaded.

// The code restricts the models. For a vowel it's the vowel; for an initial consonant the vowel that follows, whose
// kSplitVowel matters.
void MATCH_ModelMatching(int jaso_class, const tagPREPJASO& jaso, uint16_t code);
// Takes the nearest letter off the list. Without one it answers false and a distance of kNoJaso.
bool MATCH_GetBestMatch(tagJASOCAND* out);
int MATCH_GetBestMatchScore();

// With fast recognition, neither letters nor vowels are looked for across strokes. Nothing sets it yet.
void HMAIN_SetFastRecognition(bool fast);
bool HMAIN_GetFastRecognition();

// --- The steps, for the plain matcher of the tests too ----------------------------------------------------------

// Whether a model isn't compared.
bool MATCH_SkipModel(int kind, uint16_t code, uint16_t model_code);
// An angle from 0 to range - 1; down is a quarter of the range.
int HMATCH_FowlerAngle(int x0, int y0, int x1, int y1, int range);
// Appends the points first to end - 1 as one path.
void MakePath(const tagKAVPOINTB* points, int first, int end, PathPoint* path);
// How different the pen moved between two strokes.
int MATCH_LigarturePenalty(const tagKAVPOINTB* model_gap, const tagKAVPOINTB* ink_gap);
// From the sum of the strokes' distances to the distance of the letter.
int GetJasoScore(int distance, JasoKind kind, int points);
// The classes for the comparison across strokes; their number.
int MATCH_GetSearchClassRange(int jaso_class, std::array<int, 3>& classes);
void AddMatch(int score, const tagJASOMODEL& model, int strokes);

}  // namespace umber
