#pragma once

#include <array>
#include <cstdint>

// Requests for character features, as the template images store them.
namespace SCRB {

// Which points of a stroke a feature measures. Unused items (kind 0) come last.
struct SearchPoint {
  struct Item {
    uint16_t kind = 0;   // of feature point
    uint16_t index = 0;  // the hit to take, for the modes that need it
    uint16_t mode = 0;   // how to choose among the hits
    int16_t offset = 0;  // added to the chosen point's index
    uint32_t param = 0;  // for the kind
    friend bool operator==(const Item&, const Item&) = default;
  };
  std::array<Item, 4> items;
};

struct FeatureParam {
  SearchPoint search;
  std::array<uint16_t, 4> words{};  // each feature gives them its own meaning
};

struct FeatureSet {
  uint32_t id = 0;
  FeatureParam param;
};

}  // namespace SCRB
