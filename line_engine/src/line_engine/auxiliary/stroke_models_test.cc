/*
 * Runs the matchers on a little dictionary built in memory, whose radicals are so simple that the
 * winners follow from the ink. MakeDictionary writes the image field by field and section by
 * section, the fixture opens it once with links and once without, and most cases match a corner
 * drawn to the right and then down. The models point into the image, so the fixture holds both.
 * The last case feeds Match a chain made by hand.
 */
#include "line_engine/stroke_models.h"

#include <gtest/gtest.h>

#include <initializer_list>

#include "line_engine/auxiliary/chain.h"
#include "line_engine/auxiliary/test_dictionary.h"
#include "support/line_model.h"

namespace line_engine {
namespace {

constexpr int kSymbols = 36;

// Radicals are straight lines: 0 to the right, 1 down. Characters: L goes down and right, ㄱ right and down, 一 is a
// line.
TestDictionary MakeDictionary(bool links) {
  TestDictionary image;
  // Putting the last byte first grows the image to the whole header of 1936 bytes, with zeros
  // wherever nothing is written below.
  image.Put(1935, uint8_t{0});
  // The image gives out its bytes as const only. The six bytes must exist by now, as this copy
  // doesn't grow it.
  std::memcpy(const_cast<unsigned char*>(image.bytes().data()) + 4, "TVDHMM", 6);
  image.Put(36, 2);
  image.Put(40, 3);
  for (const int field : {44, 48}) image.Put(field, uint32_t{StrokeModels::kDirection});
  image.Put(528, uint32_t{links});
  image.Put(532, 3);
  // All rows get the same two values, so it makes no difference which one a character uses.
  for (int complexity = 0; complexity < 76; complexity++) {
    const int row = 68 + 6 * complexity;
    image.Put(row + 2, uint16_t{1000});
    image.Put(row + 4, uint16_t{3000});
  }
  // 28 directions to a turn: 90 degrees become 90 * 28 / 360 = 7, the direction of the radical
  // that goes down.
  for (int degrees = 0; degrees < 360; degrees++) image.Put(1316 + degrees, static_cast<uint8_t>(degrees * 28 / 360));
  image.PutScale(1676);
  image.Put(1932, uint8_t{1});
  image.Put(1933, uint8_t{1});

  // A section starts where the image ends at the moment, so each must be complete before the next
  // begins.
  const auto begin = [&](int section) { image.Put(1872 + 4 * section, static_cast<uint32_t>(image.size())); };
  // Ten for each step away from the direction, the shorter way round: with 28 directions, symbol
  // 27 costs 10 against direction 0 and symbol 14 costs 140. Symbols past the turn cost 100.
  const auto add_costs = [&](int count, int turn, int direction) {
    for (int i = 0; i < count; i++) {
      const int way = std::abs(i - direction);
      image.Add(static_cast<uint8_t>(i >= turn ? 100 : 10 * std::min(way, turn - way)));
    }
  };
  begin(1);
  for (const int direction : {0, 7}) {
    const size_t start = image.size();
    // Writing byte 43 makes room for the whole record header. Its zeros also choose transition
    // pair 0.
    image.Put(start + 43, uint8_t{0});
    image.Put(start + 4, uint8_t{1});  // states
    add_costs(kSymbols, 28, direction);
  }
  begin(2);
  // Offsets from the start of section 1: a record with one state takes 44 + 36 = 80 bytes.
  for (const int radical : {0, 1}) image.Add(radical * (44 + kSymbols));
  begin(3);
  for (int i = 0; i < 16; i++) add_costs(kSymbols, 28, 3);
  begin(4);
  // 256 pairs, so that any transition number a byte can hold finds one.
  for (int i = 0; i < 512; i++) image.Add(uint8_t{0});
  begin(8);
  for (int i = 0; i < 256; i++) image.Add(static_cast<uint8_t>(i / 16));
  begin(9);
  for (const int direction : {0, 8}) {
    // One type with one state, then six unused counts. With the 40 costs this makes the 48 bytes
    // by which the offsets in section 10 go.
    for (const uint8_t byte : {1, 1, 0, 0, 0, 0, 0, 0}) image.Add(byte);
    add_costs(40, 32, direction);
  }
  begin(10);
  for (const int radical : {0, 1}) image.Add(radical * 48);
  begin(12);
  for (int i = 0; i < 16; i++) add_costs(40, 32, 4);

  const std::vector<uint16_t> radicals[] = {{1, 0}, {0, 1}, {0}};
  begin(6);
  for (const char16_t code : {u'L', u'ㄱ', u'一'}) image.Add(code);
  // Gathered apart, since the offsets of section 5 have to be written before section 7 can begin.
  std::vector<uint8_t> records;
  begin(5);
  for (const auto& ids : radicals) {
    image.Add(static_cast<uint32_t>(records.size()));
    records.insert(records.end(), {0, 1, 0, static_cast<uint8_t>(ids.size())});
    for (const uint16_t id : ids) records.insert(records.end(), {static_cast<uint8_t>(id), 0});
    // Two columns of two links for a pair of radicals, nothing for a single one, just as
    // FindVariants steps over them.
    records.insert(records.end(), ids.size() / 2 * 4, 0);  // links
  }
  begin(7);
  for (const uint8_t byte : records) image.Add(byte);
  return image;
}

// 40 steps to the right, 40 down, in one stroke or in two.
std::vector<InkPoint> Corner(bool lift) {
  std::vector<InkPoint> ink;
  // Points 0 to 39 go to the right and 40 to 79 down. With a lift the mark takes index 40, and the
  // second stroke starts at 41.
  for (uint16_t x = 0; x < 40; x++) ink.push_back({static_cast<uint16_t>(5 * x), 0});
  if (lift) ink.push_back(kStrokeEnd);
  for (uint16_t y = 0; y < 40; y++) ink.push_back({200, static_cast<uint16_t>(5 * y)});
  ink.push_back(kStrokeEnd);
  ink.push_back(kInkEnd);
  return ink;
}

class StrokeModelsTest : public testing::TestWithParam<bool> {
 protected:
  StrokeModelsTest() : m_image(MakeDictionary(GetParam())) {
    EXPECT_TRUE(StrokeModels::Open(m_image.bytes().data(), m_image.size(), &m_models));
  }

  TestDictionary m_image;
  StrokeModels m_models;
  const std::vector<InkPoint> m_corner = Corner(false);
};

INSTANTIATE_TEST_SUITE_P(Links, StrokeModelsTest, testing::Bool());

TEST_P(StrokeModelsTest, ScoreCandidates) {
  Candidate candidates[] = {{u'L', 1}, {kNoCode, 1}, {u'ㄱ', 1}, {u'x', 1}};
  ASSERT_TRUE(Apl_RecognizeChar(m_models, m_corner.data(), candidates));
  // The corner goes right and then down, which is the order of radicals in ㄱ; L has them the other
  // way round. An entry without a code gets the mean of the two scored ones, and x, which the
  // dictionary lacks, stays unscored.
  EXPECT_LT(candidates[2].distance, candidates[0].distance);
  EXPECT_EQ(candidates[1].distance, (candidates[0].distance + candidates[2].distance) / 2);
  EXPECT_EQ(candidates[3].distance, kUnscored);
  EXPECT_FALSE(Apl_RecognizeChar(m_models, support::EngineInk("5,5 |").data(), candidates));

  Candidate sections[] = {{u'L', 1}, {u'ㄱ', 1}, {u'x', 1}};
  ASSERT_TRUE(HMMS_SectRecognize(m_models, m_corner.data(), sections));
  EXPECT_LT(sections[1].distance, sections[0].distance);
  // Here an unknown character gets the worst score and a 64th more, so it comes last but stays
  // comparable.
  EXPECT_EQ(sections[2].distance, sections[0].distance + sections[0].distance / 64);

  Candidate radicals[2];
  // Ids up to 9 are asked for, but only two exist. The line goes down, so radical 1 must come
  // first.
  ASSERT_EQ(Apl_RecogRadical(m_models, support::EngineInk("10,10 10,100 10,200 |").data(), 0, 9, radicals), 2);
  EXPECT_EQ(radicals[0].code, 1);
}

TEST_P(StrokeModelsTest, CutACharacterIntoRadicals) {
  const CharacterSegments segments = Seg_SegmentAChar(m_models, m_corner.data(), u'ㄱ');
  ASSERT_EQ(segments.count, 2);
  // Within a stroke half of the last state before the corner stays out, and half of the first behind it.
  EXPECT_EQ(segments.ranges[0].first, 0);
  EXPECT_NEAR(segments.ranges[0].last, 20, 5);
  EXPECT_NEAR(segments.ranges[1].first, 60, 5);
  // Index 80 is the stroke's end mark, behind its 80 points.
  EXPECT_EQ(segments.ranges[1].last, 80);
  EXPECT_LT(segments.place_score, kUnscored);

  // Two strokes are parted between them.
  const CharacterSegments parted = Seg_SegmentAChar(m_models, Corner(true).data(), u'ㄱ');
  ASSERT_EQ(parted.count, 2);
  EXPECT_EQ(parted.ranges[0].last, 40);
  EXPECT_EQ(parted.ranges[1].first, 41);
  EXPECT_EQ(Seg_SegmentAChar(m_models, m_corner.data(), u'x').count, 0);
}

// Nothing is compared: the case passes when no call crashes on a damaged image.
TEST_P(StrokeModelsTest, SurviveDamage) {
  const auto use = [&](const std::vector<unsigned char>& image) {
    StrokeModels models;
    if (!StrokeModels::Open(image.data(), image.size(), &models)) return;
    Candidate candidates[] = {{u'L', 1}, {u'ㄱ', 1}};
    (void)Apl_RecognizeChar(models, m_corner.data(), candidates);
    (void)HMMS_SectRecognize(models, m_corner.data(), candidates);
    (void)Seg_SegmentAChar(models, m_corner.data(), u'ㄱ');
    (void)Apl_RecogRadical(models, m_corner.data(), 0, 9, candidates);
    Apl_NormalizeScoreByComplexity(models, candidates);
    Apl_NormalizeScoreByComplexity_1(models, candidates);
  };
  const std::vector<unsigned char>& image = m_image.bytes();
  // Cuts below 1936 bytes are refused by Open; longer ones open, but their sections run past the
  // end.
  for (size_t size = 0; size < image.size(); size += 61) use({image.begin(), image.begin() + size});
  // The rows from byte 68 on are alike, so a sample every 60 bytes does there; elsewhere the
  // damage moves on by four.
  for (size_t at = 0; at + 4 <= 1936; at += at < 68 || at > 520 ? 4 : 60) {
    for (const int value : {0, 0xFF}) {
      std::vector<unsigned char> damaged = image;
      std::fill_n(damaged.begin() + at, 4, static_cast<unsigned char>(value));
      use(damaged);
    }
  }
  // All six features make 248 symbols a state where the records hold 36, so costs reach into
  // whatever follows. Bit 11 in the second value is one Open doesn't look at.
  for (const uint32_t features : {0x3Fu, 0x83Fu}) {
    std::vector<unsigned char> all = image;
    std::memcpy(&all[44], &features, 4);
    std::memcpy(&all[48], &features, 4);
    use(all);
  }
}

TEST_P(StrokeModelsTest, MakeScoresComparable) {
  Candidate candidates[] = {{u'l', 2000}, {u'L', 3000}, {u'1', 9000}};
  Apl_NormalizeScoreByComplexity(m_models, candidates);
  EXPECT_EQ(candidates[0].distance, 3000);
  EXPECT_EQ(candidates[1].distance, 4000);
  EXPECT_EQ(candidates[2].distance, 3000);  // looks like the first
  AdjustScore(candidates, 2);
  // The quotient is cut toward zero to -8411, which leaves 21589.
  EXPECT_EQ(candidates[0].distance, (3000 - 10999) * 3000 / 2853 + 30000);
}

TEST(Chain, CostsTheCheapestWayThrough) {
  // Two states that know two observations; leaving the first costs 3.
  constexpr uint8_t kFirst[] = {0, 9}, kSecond[] = {9, 0};
  Chain chain;
  chain.size = 2;
  chain.states[0] = {kFirst, 2, 1, 3};
  chain.states[1] = {kSecond, 2, 1, 0};
  Frames frames;
  frames.size = 1;
  frames.bytes = {0, 0, 0, 1, 1};
  frames.count = 5;
  uint8_t path[5];
  // Three frames in the first state are two stays at 1 each, leaving costs 3, and the second state
  // stays once for 1. Each observation is met by the state that knows it at cost 0.
  EXPECT_EQ(Match(frames, chain, path), 2 + 3 + 1);
  EXPECT_EQ(std::vector<int>(path, path + 5), (std::vector<int>{0, 0, 0, 1, 1}));
  frames.count = 3;
  // Three frames are too few to get through both states.
  EXPECT_EQ(Match(frames, chain), kUnscored);
}

}  // namespace
}  // namespace line_engine
