#pragma once

#include "hwr/segmentation/makepart.h"

namespace kavrin::hwr {

// The second step: fixes the order of the parts in their groups. It is the order of writing; a chain that wants accents
// and dots beside their letters applies SortPartArray. Reads MakePart.
class SortPart : public Segmentation {
 public:
  static constexpr int kId = 4002;
  using DataType = FeatureArray<kId, MutableArray<Part>>;

  SortPart* Clone() const override { return new SortPart(*this); }
  // Leaves `matrices` alone. A failure stores nothing.
  Result Run(Context* context, Trace& trace, FeatureMap& map, MutableArray<CellMatrix>& matrices) override;

  // For each main stroke brings the first later part that begins left of it to its front, or the first one that ends
  // within it behind it. Plain main strokes stay. Reads MainSub; without it nothing changes.
  static void SortPartArray(DataType& record, const FeatureMap& map);
  // Moves the part at `from` to the earlier place `to`; other places change nothing.
  static void InsertPart(MutableArray<Part>& group, uint32_t to, uint32_t from);
};

}  // namespace kavrin::hwr
