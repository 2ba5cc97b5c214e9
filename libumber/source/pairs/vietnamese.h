#pragma once

#include "common/calls.h"
#include "pairs/character.h"

// Vietnamese letters have up to two marks: a vowel's own, and one for the tone. Templates know the vowels with their
// own marks; each stroke that may be a tone mark is taken off, both parts are recognised on their own and put together.
namespace umber {

// The letter of a vowel with a tone, given as a combining character; 0 if there is none. An i with a tone above has no
// dot: its vowel is l.
char16_t GetVietCompCode(char16_t vowel, char16_t tone);
char16_t GetVietBaseCode(char16_t letter);  // 0 for other letters
char16_t GetVietToneCode(char16_t letter);

// A stroke without its hooks: the direction from its start to its end, how far it bulges from that line, whether it
// bends clockwise, and how sharply it turns where it is farthest.
struct AccentShape {
  int angle;
  bool clockwise;
  int32_t bulge;
  int turn;
};
AccentShape GetAccentShapeInfo(const Stroke& mark);

}  // namespace umber
