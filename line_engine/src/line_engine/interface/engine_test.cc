/*
 * Takes a context through its calls, from workspace and dictionary to recognition and results, and
 * checks the error codes of steps that are missing or wrong. The dictionaries are built in memory.
 */
#include "line_engine/engine.h"

#include <gtest/gtest.h>

#include "support/line_model.h"

namespace line_engine {
namespace {

// A dictionary with the characters' section alone.
std::vector<std::byte> Dictionary(const std::vector<std::byte>& characters) {
  // The table has 7 entries of 12 bytes. Those after the first stay zero, and their empty name
  // ends the table.
  std::vector<std::byte> image(84);
  std::memcpy(image.data(), "CHS", 3);
  // The offset is little-endian, so its low byte is enough for 84.
  image[8] = std::byte(84);
  image.insert(image.end(), characters.begin(), characters.end());
  return image;
}

constexpr std::string_view kCross = "10,250 500,250 | 250,10 250,500 |";

TEST(Engine, RecognisesAfterItsSetUp) {
  const support::LineModel model{.characters = {{u'十', kCross}, {u'口', "10,10 500,10 500,500 |"}}};
  const std::vector<std::byte> image = Dictionary(model.Image());
  const std::vector<InkPoint> ink = support::EngineInk(kCross);
  std::vector<unsigned char> work(kLineWorkSpace + 8);
  uint16_t out[41];
  TVRecogContext context{};
  EXPECT_EQ(TVRC_SetWorkSpace(nullptr, work.data(), 1), kNoContext);
  EXPECT_EQ(TVRC_SetWorkSpace(&context, work.data(), 100), kWorkSpaceTooSmall);
  // The odd start makes the call skip to an aligned address, which the three spare bytes pay for.
  EXPECT_EQ(TVRC_SetWorkSpace(&context, work.data() + 1, kLineWorkSpace + 3), kSuccess);
  // No mode has been set yet, so the magic is missing.
  EXPECT_EQ(TVRC_Recognize(&context, ink.data()), kNothing);
  // A failed load does not store the address, so the next call with the same image still reads it.
  EXPECT_EQ(TVRC_SetRecogDic(&context, image.data(), image.size() / 2), kNoModel);
  EXPECT_EQ(TVRC_SetRecogDic(&context, image.data(), image.size()), kSuccess);
  EXPECT_EQ(TVRC_GetResult(&context, 10, out), kNoResult);

  ASSERT_EQ(TVRC_Recognize(&context, ink.data()), kSuccess);
  // 25 is cut to 10 results: 10 * 4 + 2 bytes.
  EXPECT_EQ(TVRC_GetResult(&context, 25, nullptr), 42);
  ASSERT_EQ(TVRC_GetResult(&context, 10, out), 2);
  EXPECT_EQ(std::u16string(out, out + 5), std::u16string(u"十\0口\0\0", 5));
  EXPECT_EQ(TVRC_GetResult(&context, 1, out), 1);

  EXPECT_EQ(TVRC_SetRecogRange(&context, 2), kSuccess);
  EXPECT_EQ(TVRC_Recognize(&context, ink.data()), kNothing);
  EXPECT_EQ(TVRC_SetRecogRange(&context, 0), kSuccess);
  EXPECT_EQ(TVRC_Recognize(&context, ink.data()), kSuccess);
  EXPECT_EQ(TVRC_SetRecogMode(&context, 4), kWrongMode);
  EXPECT_EQ(TVRC_SetRecogMode(&context, kLineMode), kSuccess);
  // The dictionary has no line models, yet the context is valid; the error comes from the line
  // recogniser.
  EXPECT_EQ(TVRC_Recognize(&context, ink.data()), kNoResult);
  EXPECT_EQ(TVRC_SetRecogMode(&context, kReservedMode), kSuccess);
  EXPECT_EQ(TVRC_SetRecogRange(&context, 16), kWrongRange);
  // Writing past the setters leaves the checksum stale, and Validate refuses the context.
  context.settings.range = 7;
  EXPECT_EQ(TVRC_Recognize(&context, ink.data()), kNothing);
}

TEST(Engine, HasNoCharactersWithoutTheirSection) {
  // An empty table loads without error, and only recognition reports the missing model.
  const std::vector<std::byte> image(84);
  std::vector<unsigned char> work(kLineWorkSpace);
  TVRecogContext context{};
  ASSERT_EQ(TVRC_SetWorkSpace(&context, work.data(), kLineWorkSpace), kSuccess);
  ASSERT_EQ(TVRC_SetRecogDic(&context, image.data(), image.size()), kSuccess);
  EXPECT_EQ(context.settings.range, 0);
  EXPECT_EQ(TVRC_Recognize(&context, support::EngineInk(kCross).data()), kNoModel);
}

}  // namespace
}  // namespace line_engine
