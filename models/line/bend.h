#pragma once

#include <cstdint>
#include <random>
#include <vector>

#include "common/ink_file.h"

namespace models {

// How carelessly a character is written.
struct Haste {
  double joined = 0;    // share of the gaps between strokes where the pen stays down; corners get round then
  double swapped = 0;   // share of the strokes that change places with the next one
  double reversed = 0;  // share of the strokes that are drawn backwards
  double bent = 1;      // how far strokes and character leave their shape
};

// Writes drawn characters anew, each time a little differently, as people do who learnt the same character.
//
//   Bender hand(7);                                            // the same number, the same ink
//   strokes = hand.Write(sample.strokes, {.joined = 0.5});     // a square of 510 units
class Bender {
 public:
  explicit Bender(uint32_t seed) : random_(seed) {}

  std::vector<InkStroke> Write(const std::vector<InkStroke>& strokes, const Haste& haste);

 private:
  // -1 to 1, mostly near 0.
  double Little();
  bool Happens(double share);

  std::mt19937 random_;
};

}  // namespace models
