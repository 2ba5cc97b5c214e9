#pragma once

#include <cstdint>
#include <vector>

#include "common/block_program.h"
#include "common/ink_file.h"
#include "line/character_model.h"
#include "lm/languagerange.h"

namespace models {

// A script that the line engine reads, and what goes into its model.
struct ScriptPlan {
  kavrin::lm::LanguageRange::Language language;
  const line_engine::Script* script;
  int dimensions;
  int copies;  // of each character, drawn anew to train on
  // The range bits of a character: a request that shares one gets it. 0 for those that the model leaves out.
  uint32_t (*range_bits)(char16_t character);
  // Whether the model is worth making when it has this character. Both have Latin letters too, but not alone.
  bool (*is_own)(char16_t character);
  // Only these teach how to tell characters apart. A small script is read worse when others do, too.
  bool learns_from_own;
  uint32_t full_stop_bits;
};

extern const ScriptPlan kChinesePlan;
extern const ScriptPlan kThaiPlan;

// All but projection, templates and distances: the characters of the samples, by kind.
CharacterModel PlannedModel(const ScriptPlan& plan, const std::vector<InkSample>& samples);

// The block of a model file: common/block_program.h.
Block BlockOf(const ScriptPlan& plan);

// What it holds: the image, after a table of contents where the engine looks for one. Empty when the samples
// have no character of the script's own.
std::vector<std::byte> MakeScriptBlock(const ScriptPlan& plan, const std::vector<InkSample>& samples);
// The same of a model that is ready.
std::vector<std::byte> ScriptBlock(const ScriptPlan& plan, const CharacterModel& model);

}  // namespace models
