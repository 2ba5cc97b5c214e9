#pragma once

#include "common/calls.h"
#include "pairs/character.h"

// Letters with accents: which accent a letter has, which letter it stands on, and what marks look like. A letter is a
// base and an accent; calls.h has the questions that the engine's core asks, too.
namespace umber {

enum Accent : int {
  kGrave,
  kAcute,
  kCircumflex,
  kTilde,
  kDieresis,  // also the double acute
  kRing,
  kMacron,
  kCaron,  // also the breve
  kDotAbove,
  kNoAccent = 10,
};

// The letters that carry accents, capital and small in turn.
enum Base : int {
  kBaseA,
  kBase_a,
  kBaseC,
  kBase_c,
  kBaseE,
  kBase_e,
  kBaseG,
  kBase_g,
  kBaseI,
  kBase_i,  //
  kBaseL,
  kBase_l,
  kBaseN,
  kBase_n,
  kBaseO,
  kBase_o,
  kBaseR,
  kBase_r,
  kBaseS,
  kBase_s,  //
  kBaseT,
  kBase_t,
  kBaseU,
  kBase_u,
  kBaseY,
  kBase_y,
  kBaseZ,
  kBase_z,  //
  kBases,
  kNoBase = 29,
};

// The accent on the base of another accented letter; 0 if there is no such letter.
char16_t GetCorrespondCode(int accent, char16_t code);

// --- What a mark looks like -------------------------------------------------------------------------------------

bool IsGraveShape(const Stroke& mark);
bool IsAcuteShape(const Stroke& mark);
bool IsCircumflexShape(const Stroke& mark);
bool IsTildeShape(const Stroke& mark);
bool IsRingShape(const Stroke& mark);

// --- Changes to the best-model list: codes only -----------------------------------------------------------------

// The best letter with another accent comes first if it is a candidate.
void SwapResult(int accent);
// The code comes first, in the place of the best one if it wasn't a candidate.
void SwapResultByValue(char16_t code);
// The letter replaces the best one if there is such a letter and the languages have it.
bool SwapResultByBase(const tagKAVRC& rc, int base, int accent);

// Whether the best letter is a plain i: its mark is a dot. The first form moves the i to the front.
bool ConfirmLower_i(const Character& c);
bool ConfirmEuropeanLower_i(const Character& c);

// Gives the best letter the accent that the mark looks like, if that letter is a candidate.
void CheckAccentShape(const Character& c, int mark);

}  // namespace umber
