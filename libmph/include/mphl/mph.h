#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

#include "mphl/hash.h"

namespace kavrin::mphl {

// A read-only set of words with a 32-bit value each, answered in place from a model file's block. A minimal perfect
// hash gives every word a place of its own, so a look-up reads three small values and one entry, whatever the set's
// size. docs/formats/word-sets.md describes the block.
//
// Nothing is copied or owned: the block must live as long as the set. Look-ups allocate nothing and may come from any
// number of threads.
class Mphl {
 public:
  static constexpr uint32_t kAbsent = 0xffffffff;

  // False for a damaged block; the set is then without one.
  bool Attach(const void* data, size_t size);
  bool attached() const { return ranks_ != nullptr; }
  uint32_t size() const { return words_; }

  // The word's value, or kAbsent. A stranger passes as a word of the set once in 2^32 times.
  uint32_t Find(std::u16string_view word) const;

 private:
  // 0 to 2 for a vertex that a word stands on, 3 for a free one.
  uint32_t VertexValue(uint32_t vertex) const { return vertices_[vertex / 4] >> (vertex % 4 * 2) & 3; }
  // How many words stand on the vertices before this one.
  uint32_t Rank(uint32_t vertex) const;
  // The free ones among the `count` vertices before this one, for up to kCountAtOnce.
  uint32_t CountFree(uint32_t vertex, uint32_t count) const;
  static constexpr uint32_t kCountAtOnce = 28;

  uint32_t words_ = 0;
  uint32_t range_ = 0;  // vertices in each of the three ranges
  uint32_t seed_ = 0;
  uint32_t rank_shift_ = 0;            // a rank is stored for every 2^shift vertices
  const uint8_t* ranks_ = nullptr;     // 32 bits each
  const uint8_t* vertices_ = nullptr;  // 2 bits each
  const uint8_t* entries_ = nullptr;   // value and check, 32 bits each, by rank
};

}  // namespace kavrin::mphl
