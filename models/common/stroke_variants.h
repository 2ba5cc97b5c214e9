#pragma once

#include <vector>

#include "common/ink_file.h"

namespace models {

// A way in which somebody else might write the same character.
struct StrokeVariant {
  std::vector<InkStroke> strokes;
  // How far it is from the sample: exchanged strokes, strokes drawn backwards, pen lifts more or fewer.
  int oddity;
};

// The sample itself and its variants. Templates match only ink with as many strokes, in the same order and direction,
// and a few writers don't show all that occur.
std::vector<StrokeVariant> MakeVariants(const std::vector<InkStroke>& strokes);

// Only those that lift the pen elsewhere, for engines that try orders and directions by themselves.
std::vector<StrokeVariant> MakeLifts(const std::vector<InkStroke>& strokes);

}  // namespace models
