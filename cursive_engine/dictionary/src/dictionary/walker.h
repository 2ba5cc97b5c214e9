// A word list without a side index, for benchmarks: it finds children by walking through the image's levels.
#pragma once

#include <vector>

#include "dictionary/pzdict.h"

namespace dictionary {

// Reads images that aren't compact.
class Walker : public PzDict {
 public:
  // Keeps a pointer behind the 16 bytes of the header, so the image must outlive the walker.
  explicit Walker(const std::vector<std::byte>& image) : image_(reinterpret_cast<const uint8_t*>(image.data()) + 16) {}

  int GetNextSyms(const fw_buf_type* position, fw_buf_type* out) const override {
    // A position has the level in its top byte and the index within that level in the 16 bits from
    // bit 8: index 3 on level 2 is 0x02000300.
    const int level = position ? static_cast<int>(position->position >> 24) : 0;
    const uint8_t* at = LevelOf(level);
    uint32_t child = 0;
    // Children stand in the order of their parents, so the counts of all earlier vertices add up
    // to the index of the first child.
    for (uint32_t i = position ? position->position >> 8 & 0xFFFF : 0; i > 0; --i) child += Read(&at).count;
    const Vertex parent = Read(&at);
    if (parent.count == 0) return 0;
    at = LevelOf(level + 1);
    // Vertices differ in size, so they can only be passed by reading them.
    for (uint32_t i = 0; i < child; ++i) Read(&at);
    for (int i = 0; i < parent.count; ++i, ++child) {
      const Vertex v = Read(&at);
      const auto letter = static_cast<uint8_t>(parent.single ? parent.single : parent.letters[i]);
      out[i] = {letter, v.status, v.attribute, 0, static_cast<uint32_t>(level + 1) << 24 | child << 8};
    }
    return parent.count;
  }

 private:
  struct Vertex {
    int count;
    uint8_t status;
    uint8_t attribute;
    uint8_t single;
    const uint8_t* letters;
  };

  const uint8_t* LevelOf(int level) const {
    const uint8_t* entry = image_ + level * 8;
    return image_ + (entry[0] | entry[1] << 8 | entry[2] << 16 | entry[3] << 24);
  }
  // Above 0x84 the byte is a vertex with one letter; 0x81 to 0x84 are last words with attributes 0
  // to 3. Others carry a list of letters: 0x5A is a word with attribute 1 and two letters.
  static Vertex Read(const uint8_t** at) {
    const uint8_t head = *(*at)++;
    if (head > 0x84) return {1, kInner, 0, static_cast<uint8_t>(head & 0x7F), nullptr};
    if (head > 0x80) return {0, kLastWord, static_cast<uint8_t>(head - 0x81), 0, nullptr};
    const int count = head & 8 ? head & 7 : (head & 7) << 8 | *(*at)++;
    const uint8_t* letters = *at;
    *at += count;
    if (head & 0x40) return {count, kWord, static_cast<uint8_t>(head >> 4 & 3), 0, letters};
    return {count, kInner, 0, 0, letters};
  }

  const uint8_t* image_;
};

}  // namespace dictionary
