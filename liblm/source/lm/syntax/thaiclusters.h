#pragma once

#include <cstdint>

#include "porting/types.h"

// The inventory of Thai writing clusters: a consonant and, around it, the vowel signs, the tone mark and the final
// consonant that belong to it. What stands around a consonant is its frame. A tree of the frames, unit by unit after
// the consonant, notes with each frame the consonants that take it.
namespace kavrin::lm {

// A set of consonants, U+0E01 (ko kai) as the lowest bit.
using ThaiConsonants = uint64_t;

struct ThaiFrame {
  WideChar unit;  // the last of the frame
  uint8_t longer;
  uint16_t first_longer;     // the frames with one unit more lie together
  ThaiConsonants any;        // every beginning of a cluster is one, though it may only end a text
  ThaiConsonants whole;      // more text may follow
  ThaiConsonants with_stop;  // commonly written with a full stop
};

// The frames of no unit after the consonant: first without a leading vowel, then with each of U+0E40 to U+0E44.
inline constexpr int kThaiLeadingVowels = 5;
extern const ThaiFrame kThaiFrames[];

}  // namespace kavrin::lm
