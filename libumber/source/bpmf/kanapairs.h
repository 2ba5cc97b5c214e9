#pragma once

#include "common/candidates.h"
#include "pairs/character.h"

// What is asked of a kana once templates have ranked its candidates.
namespace umber {

// Codes that are never answered: they look like others and are hardly written.
bool IsRareKana(char16_t code);

// Chooses between look-alikes among the basic kana, and adds penalties for strokes that lack what the first one of a
// script needs. Drops what isn't kana.
void BasicKanaPairwise(const Character& c, tagKAVRESULT& result);

// How much worse a kana is for its shape, by its code; 0 when it is as it should be.
class Kana;
int GetKanaShapePenalty(const Kana& k, char16_t code);

// The readings of a sound mark, which is the whole character: ゛ in one stroke goes to and fro, ゜ is round.
void KanaDakutenPairwise(const Character& mark, tagKAVRESULT& result);

// The strokes of a sound mark within a character, and the box of the others.
struct MarkStrokes {
  int strokes[2];
  int count = 0;  // 0: there is no mark
  tagKAVRECT body;

  bool Has(int stroke) const { return count > 0 && (strokes[0] == stroke || (count == 2 && strokes[1] == stroke)); }
};
// Puts the plain kana before those with a mark when what was taken for one belongs to the body.
void KanaPair_Divided_from_Whole(const Character& c, const MarkStrokes& mark, tagKAVRESULT& result);

}  // namespace umber
