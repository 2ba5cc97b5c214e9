#pragma once

#include <array>

#include "line_engine/character_model.h"
#include "line_engine/limits.h"

namespace line_engine {

// A character as templates are stored: its features brought to fewer dimensions.
struct Query {
  std::array<uint8_t, kMaxDimensions> values;
  // For templates of nibbles: two dimensions a byte, the even one in the high half.
  std::array<uint8_t, kMaxDimensions / 2> nibbles;
};

// `features` are of the model's type; the projection uses the array up.
void Project(const CharacterModel& model, uint8_t* features, Query* query);

}  // namespace line_engine
