#pragma once

#include <cstddef>
#include <vector>

#include "common/ink_file.h"
#include "common/records.h"
#include "umber/templates.h"

// Template blocks of the character engine; docs/formats/character-templates.md describes them.
namespace models {

// Whether a character belongs into a block.
bool IsInBlock(umber::tagTemplate id, char16_t character);

// A request's ink as the engine takes it before it matches these templates. False for ink that no character has.
bool ToCharacter(umber::tagTemplate id, const std::vector<InkStroke>& strokes, umber::tagKAVINKC& character);

// What the engine compares with these templates. Empty for ink that no character has.
std::vector<umber::tagENGFEATURE> FeaturesOf(umber::tagTemplate id, const std::vector<InkStroke>& strokes);

// Samples with too many strokes are left out. With `variants`, other orders, directions and joins of the strokes are
// added. Learnt templates, whose strokes are features already, replace all others of their character.
std::vector<std::byte> WriteTemplates(umber::tagTemplate id, const std::vector<InkSample>& samples, bool variants);

}  // namespace models
