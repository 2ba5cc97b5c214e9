// A stretch of a word's string as the cut net sees it.
//
//   const LetterView view(ink.string(), ink.rc(), first, count);       // elements first to first + count - 1
#pragma once

#include <cstdint>

#include "lowlevel/types.h"

namespace recognizer {

struct LetterView {
  LetterView(const lowlevel::xrdata_type& xrdata, const lowlevel::rc_type& rc, int first, int count);

  static constexpr int kWay = 32, kPlace = 16;                       // inputs
  static constexpr int kDirections = 8, kSide = 8, kAroundSide = 8;  // of the two pictures
  static constexpr int kInputs = kWay + kPlace + kDirections * kSide * kSide + kAroundSide * kAroundSide;
  // The pen's way, size and place in the word, the letter's ink by its direction, and the ink around it. 64 counts
  // as 1.
  int8_t inputs[kInputs];

  // Places whose elements it sees: before the stretch, from its first one on, from its last one back, and behind it.
  static constexpr int kBefore = 3, kFirst = 6, kLast = 5, kBehind = 3;
  static constexpr int kElements = kBefore + kFirst + kLast + kBehind;
  uint8_t elements[kElements];  // lowlevel::XrCode; 0 for none
};

}  // namespace recognizer
