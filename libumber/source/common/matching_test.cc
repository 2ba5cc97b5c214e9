/*
 * Checks newTestLetter on templates whose distances can be worked out by hand, and against the
 * plain loop on random ones. MakeTestBlock packs models into a block, TestBlocks puts it in place
 * under a template id, Want builds the request, and Show turns the answer into text. The last two
 * tests ask GetCurModelInfo directly: what remains of a damaged block, and when a missing one is
 * looked for again. The tests work on shared state: the installed blocks, the template source, and
 * `engine`, where the plain loop leaves its answers.
 */
#include "common/matching.h"

#include <gmock/gmock.h>

#include <random>

#include "common/plain_matching.h"
#include "common/state.h"

namespace umber {
namespace {

// A level stroke at a height, so that distances are the squares of differences in height.
tagENGFEATURE MakeLevel(int height) {
  tagENGFEATURE fet{};
  fet.unCoordBytes = sizeof(fet.ucPoints);
  for (int i = 0; i < kFeaturePoints; ++i) {
    // The x values 0, 9, 18 and so on don't depend on the height, so they add nothing to a
    // distance: 10 against 12 gives 2 * 2 = 4.
    fet.ucPoints[i] = {static_cast<uint8_t>(9 * i), static_cast<uint8_t>(height)};
  }
  return fet;
}

tagKAVRC Want(uint32_t mode) {
  tagKAVRC rc{};
  rc.nRecogMode = mode;
  // The full list, so that a short answer comes from the templates and not from the request.
  rc.nCandidate = kMaxCandidates;
  return rc;
}

// "a:12 o:40"; codes beyond ASCII in hexadecimal.
std::string Show(const tagKAVRESULT& result) {
  std::string text;
  for (int i = 0; i < result.nCand; ++i) {
    const tagCANDINFO& c = result.udCandList[i];
    char item[32];
    // Both formats take the same three arguments, so only the form of the code changes. A space
    // would be lost between the items and is therefore shown as 20.
    snprintf(item, sizeof(item), c.unCode > 32 && c.unCode < 127 ? "%s%c:%d" : "%s%x:%d", i == 0 ? "" : " ", c.unCode,
             static_cast<int>(c.nDist));
    text += item;
  }
  return text;
}

TEST(Matching, WhatTheRequestAdmits) {
  constexpr uint16_t kShared = kSharedModel;
  TestBlocks blocks;
  // The shared o at 10 comes out as O for capitals alone and as 0 for digits alone. x has two
  // strokes and so stays out of the cases below, which write one.
  blocks.Set(kLatinTemplate, MakeTestBlock({{'o', kShared, {MakeLevel(10)}},
                                            {'o', 0, {MakeLevel(11)}},
                                            {'c', 0, {MakeLevel(12)}},
                                            {'n', 0, {MakeLevel(10)}},
                                            {'0', kShared, {MakeLevel(13)}},
                                            {26, 0, {MakeLevel(14)}},
                                            {10, 0, {MakeLevel(15)}},
                                            {128, 0, {MakeLevel(16)}},
                                            {'E', 0, {MakeLevel(99)}},
                                            {'x', 0, {MakeLevel(10), MakeLevel(20)}}},
                                           true));
  // Only the nearest template of a code counts. At height 11, o gets 0 from its own template, c
  // gets 1, and n gets 1 + 200. The digit 0 gets (13 - 11)² = 4 and not 1 from the shared o, which
  // is taken for a small letter while those are admitted.
  const struct {
    uint32_t mode;
    int height;
    const char* result;
  } kCases[] = {
      {kLowerMode, 10, "o:0 c:4 n:200"},  // n ought to turn
      {kLowerMode | kDigitMode, 11, "o:0 c:1 0:4 n:201"},
      {kUpperMode, 10, "O:0"},
      {kDigitMode, 10, "0:0"},
      {kUnicodeOutput | kSymbolMode, 14, "221a:0 20a9:1 20ac:4"},
  };
  for (const auto& c : kCases) {
    const tagENGFEATURE fet = MakeLevel(c.height);
    tagKAVRESULT result;
    ASSERT_TRUE(newTestLetter(Want(c.mode), kLatinTemplate, &fet, 1, result));
    EXPECT_EQ(Show(result), c.result) << std::hex << c.mode;
  }

  // No templates of this kind, no such block.
  const tagENGFEATURE three[3] = {MakeLevel(10), MakeLevel(10), MakeLevel(10)};
  tagKAVRESULT result;
  EXPECT_TRUE(newTestLetter(Want(kLowerMode), kLatinTemplate, three, 3, result));
  EXPECT_EQ(Show(result), "");
  EXPECT_FALSE(newTestLetter(Want(kLowerMode), kArabicTemplate, three, 1, result));
}

TEST(Matching, AgreesWithThePlainLoop) {
  // A fixed seed, so that a failure comes again with the same templates.
  std::mt19937 random(1);
  const auto make = [&random](int strokes, int largest) {
    std::vector<tagENGFEATURE> fet(strokes, MakeLevel(0));
    for (tagENGFEATURE& f : fet) {
      // The points of a stroke lie within 60 of a common start and wrap around: with largest =
      // 100, 90 + 20 becomes 110 % 101 = 9.
      const auto start = random();
      for (tagKAVPOINTB& p : f.ucPoints) {
        p.x = static_cast<uint8_t>((start + random() % 60) % (largest + 1));
        p.y = static_cast<uint8_t>((start + random() % 60) % (largest + 1));
      }
    }
    return fet;
  };
  std::vector<TestModel> models;
  for (int i = 0; i < 3000; ++i) {
    models.push_back({static_cast<char16_t>("aA0"[i % 3] + random() % (i % 3 == 2 ? 10 : 26)), 0,
                      make(1 + static_cast<int>(random() % 3), i % 50 == 0 ? 255 : 100)});
  }
  TestBlocks blocks;
  blocks.Set(kLatinTemplate, MakeTestBlock(models, true));
  const PlainMatching plain(models);
  // Six turns go through both requests with one, two and three strokes. Coordinates up to 255,
  // here and in one of 50 templates, bring in large squares: 255² = 65025 for a single one.
  for (int i = 0; i < 200; ++i) {
    const tagKAVRC rc = Want(i % 2 == 0 ? kLetterDigitModes : kLowerMode);
    const int strokes = 1 + i % 3;
    const std::vector<tagENGFEATURE> fet = make(strokes, i % 20 == 0 ? 255 : 100);
    tagKAVRESULT result;
    ASSERT_TRUE(newTestLetter(rc, kLatinTemplate, fet.data(), strokes, result));
    plain.Run(rc, fet.data(), strokes);
    for (int k = 0; k < result.nCand; ++k) {
      ASSERT_EQ(result.udCandList[k].unCode, engine._ucMinModels[k]) << i << " " << k;
      ASSERT_EQ(result.udCandList[k].nDist, engine._unMinDist[k]) << i << " " << k;
    }
    // A shorter list is right only if the plain loop found nothing more either. The test for a
    // full list comes first and keeps the index in range.
    ASSERT_TRUE(result.nCand == kMaxCandidates || engine._unMinDist[result.nCand] == kNoMatch);
  }
}

// Kana and Arabic letters are read whatever the order and direction of their strokes, others aren't.
TEST(Matching, OrderOfStrokes) {
  const auto backwards = [](tagENGFEATURE fet) {
    std::reverse(fet.ucPoints, fet.ucPoints + kFeaturePoints);
    return fet;
  };
  const tagENGFEATURE upper = MakeLevel(10);
  const tagENGFEATURE lower = MakeLevel(60);
  const tagENGFEATURE written[] = {lower, backwards(upper)};
  TestBlocks blocks;
  for (const auto& [id, code, mode] : {std::tuple{kLatinTemplate, u'x', kLowerMode},
                                       {kKanaTemplate, u'ニ', kKatakanaMode},
                                       {kArabicTemplate, u'ب', kArabicMode}}) {
    // The first model has the other order and one stroke in the other direction, the second has
    // the same order and both strokes in the other direction.
    for (const auto& model : {std::vector{upper, lower}, {backwards(lower), upper}}) {
      blocks.Set(id, MakeTestBlock({{code, 0, model}}, IsNarrow(id)));
      tagKAVRESULT result;
      ASSERT_TRUE(newTestLetter(Want(mode), id, written, 2, result));
      EXPECT_EQ(result.nCand == 1 && result.udCandList[0].nDist == 0, id != kLatinTemplate) << id;
    }
  }
}

// A cut block or one with a false number gives fewer models, and never those of a number of strokes that is damaged.
TEST(Matching, DamagedBlocks) {
  const std::string good = MakeTestBlock(
      {{0x627, 0, {MakeLevel(10)}}, {0x628, 0, {MakeLevel(20)}}, {0x629, 0, {MakeLevel(10), MakeLevel(20)}}}, false);
  TestBlocks blocks;
  const auto count = [&blocks](const std::string& block, int strokes) {
    blocks.Set(kArabicTemplate, block);
    const ModelSet* set = GetCurModelInfo(kArabicTemplate, strokes);
    return set == nullptr ? 0 : static_cast<int>(set->models.size());
  };
  ASSERT_EQ(count(good, 1), 2);
  ASSERT_EQ(count(good, 2), 1);
  // This is 94: a block cut to 93 bytes gives no model of one stroke, one cut to 94 gives both.
  const size_t end_of_first = 24 + 2 + 2 * (6 + 28);
  for (size_t size = 0; size < good.size(); ++size) {
    // On the heap, so that a read outside shows.
    EXPECT_EQ(count(std::string(good.data(), size), 1), size < end_of_first ? 0 : 2) << size;
  }
  for (size_t i = 0; i + 1 < good.size(); ++i) {
    std::string bad = good;
    bad[i] = bad[i + 1] = '\xff';
    // Only an upper bound, as the damage may hit a number that decides how many models are read,
    // or merely a point.
    EXPECT_LE(count(bad, 1), 2) << i;
    EXPECT_LE(count(bad, 2), 1) << i;
  }
}

TEST(Matching, LooksForMissingBlocksAgain) {
  // Static, because the lambda below captures nothing and still has to reach it.
  static std::string block;
  SetTemplateSource([](tagTemplate) { return std::as_bytes(std::span(block)); });
  EXPECT_EQ(GetCurModelInfo(kLatinTemplate, 1), nullptr);
  block = MakeTestBlock({{'o', 0, {MakeLevel(10)}}}, true);
  // The first miss is remembered, so the block isn't seen yet although the source has it now.
  EXPECT_EQ(GetCurModelInfo(kLatinTemplate, 1), nullptr);
  ForgetMissingBlocks();
  EXPECT_NE(GetCurModelInfo(kLatinTemplate, 1), nullptr);
  SetTemplateSource(nullptr);
}

}  // namespace
}  // namespace umber
