#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace models {

// Feature vectors of characters, each with the number of its class.
struct FeatureTable {
  size_t width = 0;            // bytes of a vector
  std::vector<uint8_t> cells;  // one vector after the other
  std::vector<int> classes;

  size_t size() const { return classes.size(); }
  const uint8_t* operator[](size_t i) const { return &cells[i * width]; }
};

// The linear discriminant: the directions in which classes differ most, measured by how much one class varies there.
// Returns `dimensions` rows of table.width weights. Along each of them a class has about the standard deviation 1, and
// the mean of everything lies near 0.
std::vector<float> LinearDiscriminant(const FeatureTable& table, int class_count, int dimensions);

}  // namespace models
