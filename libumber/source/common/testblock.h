/*
 * Lets tests supply templates without model files. MakeTestBlock writes models in the byte layout
 * that templateblock.cc reads, and TestBlocks keeps such blocks in static storage and registers
 * itself as the template source for as long as it lives.
 */
#pragma once

#include <string>
#include <vector>

#include "common/templateblock.h"

// Template blocks for tests:
//
//   TestBlocks blocks;
//   blocks.Set(kLatinTemplate, MakeTestBlock({{'a', 0, {fet[0]}}, ..}, IsNarrow(kLatinTemplate)));
namespace umber {

struct TestModel {
  char16_t code;
  uint16_t info;
  std::vector<tagENGFEATURE> strokes;
};

// The block's bytes. The models stand in the given order.
inline std::string MakeTestBlock(const std::vector<TestModel>& models, bool narrow) {
  const auto put = [](std::string* out, uint32_t value, int bytes) {
    // Lowest byte first: 0x1234 in 2 bytes becomes 34 12.
    for (; bytes > 0; --bytes, value >>= 8) out->push_back(static_cast<char>(value));
  };
  std::string offsets;
  std::string records;
  // Each number of strokes gets an offset and a count, even when no model has it; its count is
  // then 0.
  for (size_t strokes = 1; strokes <= kMaxCharacterStrokes; ++strokes) {
    std::string own;
    int count = 0;
    for (const TestModel& model : models) {
      if (model.strokes.size() != strokes) continue;
      put(&own, count++, 2);
      put(&own, model.code, narrow ? 1 : 2);
      put(&own, model.info, narrow ? 1 : 2);
      for (const tagENGFEATURE& fet : model.strokes) {
        put(&own, sizeof(fet.ucPoints), 2);
        put(&own, fet.unShape, 2);
        own.append(reinterpret_cast<const char*>(fet.ucPoints), sizeof(fet.ucPoints));
      }
    }
    // Must come before `records` grows: the offset is the size of the offset table plus what has
    // been written so far, which is where the count that follows will stand.
    put(&offsets, static_cast<uint32_t>(4 * kMaxCharacterStrokes + records.size()), 4);
    put(&records, count, 2);
    records += own;
  }
  return offsets + records;
}

// The engine's templates while it lives. One at a time.
class TestBlocks {
 public:
  TestBlocks() { SetTemplateSource(Get); }
  ~TestBlocks() {
    SetTemplateSource(nullptr);
    for (std::string& block : blocks()) block.clear();
  }

  void Set(tagTemplate id, std::string block) {
    blocks()[id] = std::move(block);
    SetTemplateSource(Get);  // forgets what was read
  }

 private:
  static std::string (&blocks())[kHebrewTemplate + 1] {
    // Static because a TemplateSource is a plain function pointer and can't carry an object. That
    // is also why the destructor has to clear the blocks.
    static std::string all[kHebrewTemplate + 1];
    return all;
  }
  static std::span<const std::byte> Get(tagTemplate id) { return std::as_bytes(std::span(blocks()[id])); }
};

}  // namespace umber
