/*
 * Checks how gaps, sizes and letters move the distances of a word's spans. Score fills a matrix
 * with boxes and readings, runs WORD_MixJasoEmoProcess over it and prints the distances that
 * result. Each case compares that text, so its numbers stand in the order of its readings, not of
 * the blocks.
 */
#include "hangul/blockscore.h"

#include <gtest/gtest.h>

#include "common/segmentation.h"
#include "common/testsegment.h"

namespace umber {
namespace {

using Readings = std::vector<TestSegment::Reading>;

// Distances of all spans that were read, in the order of the readings.
std::string Score(const std::vector<tagKAVRECT>& boxes, const Readings& readings, uint32_t options) {
  TestSegment segment(static_cast<int>(boxes.size()), {});
  for (size_t i = 0; i < boxes.size(); ++i) segment.blocks[i].udRect = boxes[i];
  for (const auto& [first, last, code, distance] : readings) {
    segment.Read(first, last, code, distance);
    // The scorer takes gaps and sizes from the boxes of candidates, so each reading gets the
    // bounds of the blocks that it spans.
    segment.matrix.Result(first, last)->udCandList[0].udRect = GetBoundRect(segment.matrix.udForm, first, last);
  }
  tagKAVRC rc{};
  rc.nRecogOption = options;
  WORD_MixJasoEmoProcess(rc, segment.matrix);
  std::string text;
  for (const auto& reading : readings) {
    text += (text.empty() ? "" : " ") + std::to_string(segment.matrix.Distance(reading.first, reading.last));
  }
  return text;
}

// In the side by side case the parts sum to 90, so 가 drops from 45 to 2 * 90 / 5 = 36, and ㄱ
// doubles to 80 because 가 was good.
TEST(HangulBlocks, OneCharacterOrTwo) {
  // The fields are top, left, right and bottom: this box ends at 50 and `aa` starts at 55, a gap
  // of 5.
  const tagKAVRECT giyuk = {20, 0, 50, 80};
  const tagKAVRECT aa = {0, 55, 90, 100};
  const tagKAVRECT far_aa = {0, 155, 190, 100};
  // 15 high, less than a third of the 100 of the whole, and 10 to the right of a syllable that
  // ends at 90.
  const tagKAVRECT comma = {85, 100, 110, 100};
  const struct {
    const char* what;
    std::vector<tagKAVRECT> boxes;
    Readings readings;
    const char* distances;
    // Zero leaves the emoticon paths off. With 2, four blocks are split by the least sum, and the
    // last ㄱ is tested for being a comma.
    uint32_t options = 0;
  } cases[] = {
      {"one block", {giyuk}, {{0, 0, u'ㄱ', 40}}, "40"},
      {"ㄱ and ㅏ side by side", {giyuk, aa}, {{0, 1, u'가', 45}, {0, 0, u'ㄱ', 40}, {1, 1, u'ㅏ', 50}}, "36 80 50"},
      {"far apart", {giyuk, far_aa}, {{0, 1, u'가', 45}, {0, 0, u'ㄱ', 40}, {1, 1, u'ㅏ', 50}}, "90 40 50"},
      {"far apart, and bad as one",
       {giyuk, far_aa},
       {{0, 1, u'가', 95}, {0, 0, u'ㄱ', 40}, {1, 1, u'ㅏ', 50}},
       "95 40 50"},
      {"a much better one", {giyuk, aa}, {{0, 1, u'가', 45}, {0, 0, u'ㄱ', 140}, {1, 1, u'ㅏ', 150}}, "45 140 150"},
      {"laughter", {giyuk, aa}, {{0, 1, u'카', 45}, {0, 0, u'ㅋ', 40}, {1, 1, u'ㅋ', 40}}, "80 40 40"},
      {"ㄲ", {giyuk, {20, 55, 100, 80}}, {{0, 1, u'ㄲ', 45}, {0, 0, u'ㄱ', 40}, {1, 1, u'ㄱ', 40}}, "32 40 40"},
      {"a comma, not a final ㄱ",
       {{0, 0, 90, 100}, comma},
       {{0, 1, u'각', 45}, {0, 0, u'가', 40}, {1, 1, u',', 40}},
       "90 40 40"},
      {"가 and a comma in three blocks",
       {giyuk, aa, comma},
       {{0, 2, u'각', 50}, {0, 1, u'가', 45}, {2, 2, u',', 40}},
       "100 45 40"},
      {"wide gaps",
       {giyuk, {0, 300, 340, 100}, {0, 345, 380, 100}},
       {{0, 2, u'개', 45}, {0, 0, u'ㄱ', 40}, {1, 1, u'ㅏ', 40}, {2, 2, u'ㅣ', 40}, {0, 1, u'가', 60}},
       "120 40 40 40 80"},
      {"a comma at the end",
       {giyuk, aa, {0, 100, 130, 100}, {85, 135, 140, 100}},
       {{0, 3, u'뷁', 60}, {0, 1, u'가', 40}, {2, 3, u'ㅣ', 40}, {3, 3, u'ㄱ', 50}},
       "60 40 40 50",
       2},
  };
  for (const auto& c : cases) EXPECT_EQ(Score(c.boxes, c.readings, c.options), c.distances) << c.what;
}

}  // namespace
}  // namespace umber
