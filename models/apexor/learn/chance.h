#pragma once

#include <random>

namespace models {

// Chance that comes out the same everywhere.
class Chance {
 public:
  explicit Chance(uint32_t number) : random_(number * 7919 + 1) { random_.discard(3); }

  uint32_t Number() { return static_cast<uint32_t>(random_()); }
  double Share() { return static_cast<double>(random_()) / std::minstd_rand::max(); }  // from 0 to 1

 private:
  std::minstd_rand random_;
};

}  // namespace models
