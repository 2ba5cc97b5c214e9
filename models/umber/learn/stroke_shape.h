#pragma once

#include <array>
#include <vector>

#include "common/ink_file.h"
#include "common/records.h"
#include "umber/templates.h"

namespace models {

// A character as the character engine compares it with templates: strokes of a few points, in settled order. Numbers
// with fractions, since learning moves templates by less than a unit.
struct StrokeShape {
  static constexpr int kStroke = 2 * umber::kFeaturePoints;  // x and y by turns

  int strokes = 0;
  std::array<float, umber::kMaxCharacterStrokes * kStroke> points{};

  int size() const { return strokes * kStroke; }
};

// False for ink that the engine doesn't compare with a template of this block.
bool ShapeOf(umber::tagTemplate id, const std::vector<InkStroke>& strokes, StrokeShape* shape);

// As the engine measures it. Both have as many strokes.
float Distance(const StrokeShape& a, const StrokeShape& b);

// Rounds the points and puts the strokes in settled order again, which learning may have left.
void Settle(umber::tagTemplate id, StrokeShape* shape);

std::vector<InkStroke> ToStrokes(const StrokeShape& shape);

}  // namespace models
