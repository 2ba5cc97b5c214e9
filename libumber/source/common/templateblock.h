#pragma once

#include <compare>
#include <cstddef>
#include <span>

#include "common/records.h"
#include "porting/array.h"
#include "umber/templates.h"

// The templates of the model files, checked and put in the order that matching wants when they are first needed.
namespace umber {

// Strokes of templates that are compared at once: coordinate k of all of them stands in row k, x and y of the first
// point first.
struct ModelGroup {
  static constexpr int kModels = 32;
  uint8_t rows[2 * kFeaturePoints][kModels];
};

// The templates of all characters with the same number of strokes.
struct ModelSet {
  // Templates with the same code and info are of one kind. What a request makes of one it makes of all.
  struct Kind {
    char16_t code;
    uint16_t info;
    friend auto operator<=>(const Kind&, const Kind&) = default;
  };
  kavrin::MutableArray<Kind> kinds;
  kavrin::MutableArray<uint16_t> models;    // the kind of each
  kavrin::MutableArray<ModelGroup> groups;  // for each kModels models, a group for each stroke
  uint8_t largest = 0;                      // of all coordinates
};

// Where blocks come from: the bytes of one, none when it doesn't exist. They are read during the call that asks for
// them and not kept. Forgets what was read before: call it when the engine starts and, with null, when it closes.
using TemplateSource = std::span<const std::byte> (*)(tagTemplate id);
void SetTemplateSource(TemplateSource source);
// How often that happened. What was found out about templates doesn't outlast it.
uint32_t CountTemplateSources();

// Null when there is no such block, or memory is short. A damaged block has no models for the numbers of strokes that
// don't hold together.
const ModelSet* GetCurModelInfo(tagTemplate id, int strokes);
// A line asks for a block at every character, so one that is missing isn't looked for again until this is called.
void ForgetMissingBlocks();

}  // namespace umber
