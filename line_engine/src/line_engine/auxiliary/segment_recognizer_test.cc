/*
 * Checks how ink becomes a string of segments, and how such strings are ranked against a small
 * dictionary built in memory. The cost tables of that dictionary are simple enough that the
 * expected scores can be worked out by hand.
 */
#include "line_engine/segment_recognizer.h"

#include <gtest/gtest.h>

#include "line_engine/auxiliary/segment_string.h"
#include "line_engine/auxiliary/test_dictionary.h"
#include "support/line_model.h"

namespace line_engine {
namespace {

TEST(SegmentString, HasASegmentBetweenCorners) {
  TestDictionary parameters;
  parameters.PutScale(0);
  const SegmentScale scale(parameters.bytes().data());
  // Smoothing shortens strokes of few points.
  const auto text = [&](std::string_view ink, SegmentCoding coding) {
    const SegmentString string = MakeSegmentString(support::EngineInk(ink).data(), scale, coding);
    std::string text;
    for (int i = 0; i < string.count; i++) {
      text += (i ? " " : "") + std::to_string(string.directions[i]) + ':' + std::to_string(string.lengths[i]);
    }
    return text;
  };
  EXPECT_EQ(text("0,0 100,0 |", SegmentCoding::kBins), "0:3");
  // The way from the end of one stroke to the start of the next is a segment too, here the one
  // straight down.
  EXPECT_EQ(text("0,0 100,0 | 100,100 0,100 |", SegmentCoding::kBins), "0:3 4:15 8:3");
  // In the fine coding that way between strokes is 32 plus one of 8 directions, so down is 34,
  // while left within a stroke is 16 of 32.
  EXPECT_EQ(text("0,0 100,0 | 100,100 0,100 |", SegmentCoding::kFine), "0:3 34:15 16:3");
  EXPECT_EQ(text("5,5 5,5 | 7,7 |", SegmentCoding::kBins), "");
}

// Two classes: an L, and a line to the right. Directions cost as many steps as they are apart.
TestDictionary MakeDictionary() {
  TestDictionary image;
  constexpr size_t kParameters = 44, kTable = 880;
  // Two offsets and two codes take 12 bytes, so this is the last byte of the tables and the
  // templates follow it.
  image.Put(kTable + 11, uint8_t{0});
  std::memcpy(const_cast<unsigned char*>(image.bytes().data()) + 4, "TVZSeg", 6);
  image.Put(36, 2);
  image.PutScale(kParameters);
  for (int a = 0; a < 16; a++) {
    for (int b = 0; b < 16; b++) {
      // Directions lie on a circle: 0 and 15 are one step apart and cost 10, 0 and 12 are four
      // apart and cost 40. Lengths use the plain difference.
      const int way = std::abs(a - b);
      image.Put(kParameters + 196 + 16 * a + b, static_cast<uint8_t>(10 * std::min(way, 16 - way)));
      image.Put(kParameters + 452 + 16 * a + b, static_cast<uint8_t>(way));
    }
  }
  const char16_t codes[] = {u'L', u'一'};
  // The first byte counts the variants. The second class starts with an empty variant, which must
  // be passed over to reach 0xF0, length 15 to the right.
  const std::vector<uint8_t> templates[] = {{1, 2, 0xF4, 0xF0}, {2, 0, 1, 0xF0}};
  for (int i = 0; i < 2; i++) {
    image.Put(kTable + 4 * i, static_cast<uint32_t>(image.size()));
    image.Put(kTable + 8 + 2 * i, codes[i]);
    for (const uint8_t byte : templates[i]) image.Add(byte);
  }
  // Written last, when the size is final, because Open compares it with the size it is given.
  image.Put(0, static_cast<uint32_t>(image.size()));
  return image;
}

TEST(SegmentRecognizer, FindsTheNearestStrings) {
  const TestDictionary image = MakeDictionary();
  SegmentDictionary dictionary{};
  ASSERT_TRUE(SegmentDictionary::Open(image.bytes().data(), image.size(), &dictionary));
  const auto line = support::EngineInk("0,0 50,0 100,0 |");
  Candidate found[4];
  ASSERT_EQ(TVZ_RecognizeSeg(dictionary, line.data(), found), 2);
  // The directions agree and there is one step, so the score is the difference of the length bins.
  EXPECT_EQ(found[0], (Candidate{u'一', 9}));  // for the length
  EXPECT_EQ(found[1].code, u'L');
  EXPECT_EQ(TVZ_RecognizeSeg(dictionary, line.data(), std::span(found).first(1)), 1);
  EXPECT_EQ(found[0].code, u'一');
  constexpr uint16_t kCodes[] = {u'x', u'L'};
  EXPECT_EQ(TVZ_RecognizeSeg(dictionary, line.data(), found, kCodes), 1);
  EXPECT_EQ(TVZ_RecognizeSeg(dictionary, support::EngineInk("5,5 |").data(), found), 0);

  constexpr uint8_t kDownRight[] = {0xF4, 0xF0}, kRight[] = {0xF0}, kShort[] = {0x00};
  EXPECT_EQ(SegRec_ComputeLenWeightedErrorByDP(dictionary, kDownRight, kDownRight), 0);
  // The equal segments match at no cost with weight 15 + 15; the other counts 240 with weight 15 +
  // 1. That is 3840 / 46 = 83.
  EXPECT_EQ(SegRec_ComputeLenWeightedErrorByDP(dictionary, kDownRight, kRight), 240 * 16 / (16 + 30));
  EXPECT_EQ(SegRec_ComputeLenWeightedErrorByDP(dictionary, kShort, kShort), 0);

  // Any size below the declared one must be refused, including those that cut off only template
  // bytes.
  for (size_t size = 0; size < image.size(); size += 7) {
    EXPECT_FALSE(SegmentDictionary::Open(image.bytes().data(), size, &dictionary)) << size;
  }
}

}  // namespace
}  // namespace line_engine
