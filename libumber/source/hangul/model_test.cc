/*
 * Loads small blocks of three letters and looks at the arrays that come out. One test checks
 * sorting, shared shapes and how loading and freeing follow each other; the other cuts the block
 * short or changes one byte and expects a refusal that leaves no models.
 */
#include <gtest/gtest.h>

#include "hangul/codes.h"
#include "hangul/testletters.h"

namespace umber {
namespace {

// The first and last have the same shape but different classes, with a vowel between them, so both
// sorting and sharing must work.
const std::vector<TestLetter> kLetters = {
    {ConsonantClass(2, 3, 1), kTiut, 0x4000, {0, 2, 5}, {{1, 2}, {3, 4}, {5, 6}, {7, 8}, {9, 10}}},
    {VowelClass(1, 0), kII, 0, {0, 2}, {{0, 0}, {0, 41}}},
    {ConsonantClass(2, 3, 2), kTiut, 0, {0, 2, 5}, {{1, 2}, {3, 4}, {5, 6}, {7, 8}, {9, 10}}},
};

TEST(LetterModels, StandByClassAndShareShapes) {
  ASSERT_TRUE(LoadLetters(MakeLetterBlock(kLetters)));
  const JasoModels& models = hangul._udModels;
  ASSERT_EQ(models.models.size(), 3u);
  EXPECT_EQ(ConsonantClass(2, 3, 1), 67);
  EXPECT_EQ(models.classes[67], 0u);
  EXPECT_EQ(models.classes[68], 1u);
  EXPECT_EQ(models.models[0].unAttr, 0x4000);
  EXPECT_EQ(models.models[0].udPoints, models.models[1].udPoints);
  EXPECT_EQ(models.models[2].unCode, kII);
  EXPECT_TRUE(MODEL_LoadModel(nullptr, 0));  // they stay until they are freed
  MODEL_FreeModel();
  EXPECT_FALSE(MODEL_LoadModel(nullptr, 0));
  EXPECT_TRUE(LoadLetters({0, 0, 0, 0}));
  EXPECT_TRUE(hangul._udModels.models.empty());
}

TEST(LetterModels, DamagedBlocksAreRefused) {
  const std::vector<uint8_t> block = MakeLetterBlock(kLetters);
  for (size_t size = 0; size < block.size(); ++size) {
    EXPECT_FALSE(LoadLetters({block.begin(), block.begin() + static_cast<std::ptrdiff_t>(size)})) << size;
  }
  // Offsets count from the block's start: the length takes 0 to 3, then the first record has its
  // class at 4, strokes at 6, points at 8, code at 14 and starts at 27 to 29. The records take 36,
  // 29 and 36 bytes. A length of 50 leaves 14 for the second, too few.
  const struct {
    const char* what;
    size_t at;
    uint8_t value;
  } cases[] = {{"length", 0, 50},
               {"length beyond the end", 1, 1},
               {"class without such strokes", 4, 10},
               {"class beyond the last", 5, 2},
               {"strokes", 6, 1},
               {"points", 8, 4},
               {"no code", 15, 0},
               {"a vowel's code", 14, 0x40},
               {"bit 15", 15, 0xf0},
               {"first start", 27, 1},
               {"start that doesn't rise", 28, 0},
               {"last start", 29, 6}};
  for (const auto& [what, at, value] : cases) {
    std::vector<uint8_t> damaged = block;
    damaged[at] = value;
    EXPECT_FALSE(LoadLetters(damaged)) << what;
    EXPECT_TRUE(hangul._udModels.models.empty()) << what;
  }
  EXPECT_TRUE(LoadLetters(block));
}

}  // namespace
}  // namespace umber
