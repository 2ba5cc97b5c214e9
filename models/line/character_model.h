#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

#include "common/ink_file.h"
#include "line/discriminant.h"
#include "line_engine/script.h"

namespace models {

// Makes the character models of the line engine: what it measures of a character, projected onto few dimensions, and
// for each character the mean of these figures.

// From measured features to the bytes that the engine compares.
struct Projection {
  int dimensions = 0;
  int multiplier = 1;
  int shift = 0;
  std::vector<int8_t> weights;  // `dimensions` for each feature

  std::vector<uint8_t> Apply(const uint8_t* features, size_t count) const;
};

// What a request can ask for: characters of one kind stand together.
struct CharacterKind {
  uint32_t range_bits = 0;
  std::u16string characters;  // one with several templates stands here as often
  int shapes = 1;             // templates of a character at most: people write some in several ways
};

struct CharacterModel {
  const line_engine::Script* script = nullptr;
  Projection projection;
  // Range bits with which mere dots are full stops; 0 where they aren't.
  uint32_t full_stop_bits = 0;
  std::vector<CharacterKind> kinds;
  std::vector<uint8_t> templates;  // `dimensions` bytes for each character, in the order of the kinds
  // Distances of a good match and of a bad one. Scripts whose scores are levelled need them.
  int good = 0;
  int bad = 1;

  // Of all kinds.
  std::u16string Characters() const;
};

constexpr int kFeatureType = 5;

// Measures each of the characters some `copies` times, each time bent anew. The classes number the characters; samples
// of other texts are left out.
FeatureTable MeasureBent(const line_engine::Script& script, const std::vector<InkSample>& samples,
                         const std::u16string& characters, int copies, uint32_t seed);

Projection MakeProjection(const FeatureTable& features, int class_count, int dimensions);

// Sets templates and distances. Characters with several shapes are repeated among those of their kind.
void MakeTemplates(const FeatureTable& features, CharacterModel* model);

std::vector<std::byte> ModelImage(const CharacterModel& model);

}  // namespace models
