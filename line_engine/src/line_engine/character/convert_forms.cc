/*
 * Replaces candidates by their other forms where the model asks for it, in the order of the list
 * and with the distance of the original. The new list may be longer or shorter than the old one,
 * so `list` needs room for kMaxExpandedCandidates, and `classes` no longer matches it afterwards.
 */
#include <algorithm>

#include "line_engine/character/candidate_steps.h"

namespace line_engine {

int ConvertForms(const CharacterModel& model, Candidate* list, const uint32_t* classes, int count) {
  Candidate converted[kMaxExpandedCandidates];
  int size = 0;
  const auto append = [&](uint32_t code, uint32_t distance) {
    // Keeps the first of equal codes, which comes from the earlier candidate.
    const bool present = std::any_of(converted, converted + size, [&](const Candidate& c) { return c.code == code; });
    if (!present && size < kMaxExpandedCandidates) converted[size++] = {code, distance};
  };
  const auto &keys = model.conversion_keys, &values = model.conversion_values;
  for (int i = 0; i < count; i++) {
    const auto [code, distance] = list[i];
    const uint32_t conversion = model.ConversionOf(classes[i]);
    if (conversion == CharacterModel::kTraditional) {
      // Equal keys stand side by side, so the run from the first one has all forms. Without a key
      // the candidate is dropped.
      const int first = keys.Find(code);
      for (int k = first; k >= 0 && k < keys.size && keys[k] == code; k++) append(values[k], distance);
    } else if (conversion == CharacterModel::kSimplified) {
      // Values are searched from end to end, as one may occur at several places.
      for (int k = 0; k < values.size; k++) {
        if (values[k] == code) append(keys[k], distance);
      }
    } else if (size < kMaxExpandedCandidates) {
      converted[size++] = list[i];
    }
  }
  std::copy_n(converted, size, list);
  return size;
}

}  // namespace line_engine
