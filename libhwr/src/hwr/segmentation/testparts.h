#pragma once

#include <memory>
#include <string>

#include "hwr/segmentation/sortpart.h"

namespace kavrin::hwr {

// For tests: groups as the indices of their strokes, "0 1 | 2".
inline std::string Text(const MutableArray<MutableArray<Segmentation::Part>>& groups) {
  std::string text;
  for (const auto& group : groups) {
    if (&group != groups.begin()) text += "| ";
    for (const auto& part : group) text += std::to_string(part.index) + ' ';
  }
  if (!text.empty()) text.pop_back();
  return text;
}

// The cells that may be characters, "00 02 12".
inline std::string Text(const Segmentation::CellMatrix& matrix) {
  std::string text;
  for (uint32_t i = 0; i < matrix.dimension(); ++i) {
    for (uint32_t j = i; j < matrix.dimension(); ++j) {
      if (matrix.At(i, j).ranges.empty()) continue;
      if (!text.empty()) text += ' ';
      text += std::to_string(i) + std::to_string(j);
    }
  }
  return text;
}

// Stores a record as producer P would.
template <typename P, typename Values>
void Store(const Values& values, FeatureMap& map) {
  auto record = std::make_unique<typename P::DataType>();
  for (const auto& value : values) record->PushBack(value);
  (void)map.Store(record.release());
}

}  // namespace kavrin::hwr
