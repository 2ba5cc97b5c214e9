#pragma once

#include <cstdint>
#include <vector>

#include "porting/array.h"

namespace models {

// Two characters that only dots tell apart. Matching compares strokes and forgets dots; a group makes the engine count
// them when either character wins.
struct DotPair {
  char16_t plain;
  char16_t dotted;
  int plain_dots;  // fewer than the other's
  int dots;
};

// Appends a region group for each pair to a template-set image, in this order. The templates name them by their index.
void AppendDotGroups(const std::vector<DotPair>& pairs, uint32_t language_bits, kavrin::MutableArray<std::byte>* image);

}  // namespace models
