#pragma once

#include <cstdint>
#include <vector>

#include "apexor/ink.h"
#include "hwr/apexor/dynamic_time_warping.h"

namespace models {

// A template in the making.
struct Template {
  char16_t letter = 0;
  int oddity = 0;  // 0 for a sample as it was written
  SCRB::Ink ink;
  std::vector<SCRB::Ink> other_hands;  // the same, written by others
  bool is_learnt = false;              // from many people; it isn't ink as written
};

// The distance of two inks, or at least `limit` when it isn't below that.
uint32_t Distance(SCRB::DynamicTimeWarping* matcher, const SCRB::Ink& a, const SCRB::Ink& b, uint32_t limit);

// How rare a character is in ordinary text. Small letters and those of scripts without capitals are common.
enum Rarity { kCommon, kRareAccent, kRareCapital, kRareDigit, kRareSign };
Rarity RarityOf(char16_t character);

// Of the odd variants those stay that bring the writing of other hands much nearer. Templates cost time.
std::vector<Template> ChooseVariants(SCRB::DynamicTimeWarping* matcher, std::vector<Template> templates);

// Moves templates away from all ink, rarer characters and odder variants further: "s" and "5", or "c" and "C", may be
// written alike, and then the commoner one is meant. Where there are no letters, digits and signs aren't rare.
void PutRareBehind(std::vector<Template>* templates);

}  // namespace models
