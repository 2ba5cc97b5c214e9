#include "lines/hangulwords.h"

#include <gtest/gtest.h>

#include <string>

namespace umber {
namespace {

// Blocks 100 high, which is the size of a syllable, by their widths and the gaps in front of them.
struct Box {
  int gap, width;
};

// How many blocks each word has.
std::string Cut(std::initializer_list<Box> line) {
  BlockList blocks;
  int left = 0;
  for (const Box& box : line) {
    const auto i = static_cast<int32_t>(blocks.size());
    left += box.gap;
    blocks.PushBack({i, i + 1, {0, static_cast<int16_t>(left), static_cast<int16_t>(left + box.width), 100}, 0});
    left += box.width;
  }
  const HangulWords words(blocks, 100, 66);
  std::string text;
  for (int first = 0; first < static_cast<int>(blocks.size());) {
    const int count = words.GetNext({}, first).nBlock;
    text += std::to_string(count) + " ";
    first += count;
  }
  return text;
}

TEST(HangulWords, EndWhereTheLinesGapsAreClearlyWider) {
  EXPECT_EQ(Cut({{0, 90}, {12, 90}, {55, 90}, {15, 90}, {58, 90}}), "2 2 1 ");
  EXPECT_EQ(Cut({{0, 90}, {12, 90}, {40, 90}, {15, 90}, {42, 90}}), "5 ");  // less than half a syllable
  EXPECT_EQ(Cut({{0, 90}, {52, 90}, {56, 90}, {60, 90}, {64, 90}}), "5 ");  // of one kind
  EXPECT_EQ(Cut({{0, 90}, {12, 90}, {70, 90}}), "2 1 ");
  // A vowel apart from its consonant, and a word that begins with one stroke.
  EXPECT_EQ(Cut({{0, 90}, {12, 50}, {57, 5}, {15, 90}, {56, 90}}), "4 1 ");
  EXPECT_EQ(Cut({{0, 90}, {12, 90}, {80, 5}, {12, 90}}), "2 2 ");
}

}  // namespace
}  // namespace umber
