/*
 * Runs the path search on hand-made lattices, without any character recognition. Bars makes ink
 * whose strokes become blocks, Set fills the cells with candidates, and Find opens the pack, runs
 * the search and joins the texts into one string. One test compares the costs with a full
 * enumeration of all texts. The others check single rules: repetition marks, brackets, habits,
 * spaces, the room in a text and large weights.
 */
#include "line_engine/line/path_search.h"

#include <gmock/gmock.h>

#include <memory>
#include <random>

#include "line_engine/line/geometry.h"
#include "support/line_pack.h"

namespace line_engine {
namespace {

// Upright strokes at these places, each a block of its own.
Blocks Bars(const std::vector<int>& places) {
  // Five points for each stroke, from y 100 to 300. Only the x places differ, so the gaps between
  // blocks are all that a test controls.
  std::vector<InkPoint> ink;
  for (const int x : places) {
    for (int y = 0; y <= 200; y += 50) ink.push_back({static_cast<uint16_t>(x), static_cast<uint16_t>(100 + y)});
    ink.push_back(kStrokeEnd);
  }
  ink.push_back(kInkEnd);
  Blocks blocks;
  blocks.Clear();
  (void)blocks.Segment(ink.data(), static_cast<int>(places.size()));
  return blocks;
}

std::vector<int> Evenly(int count) {
  std::vector<int> places;
  for (int i = 0; i < count; i++) places.push_back(300 * i);
  return places;
}

class PathSearchTest : public testing::Test {
 protected:
  PathSearchTest() {
    pack_.singles = {{u'一', 10}, {u'二', 20}, {u'三', 30}};
    pack_.pairs = {{{u'一', u'二'}, 5}, {{u'二', u'一'}, 90}, {{u'三', u'三'}, 30}};
  }

  // Replaces what the cell had; an empty `codes` makes the run unreadable. Cells that a test
  // doesn't set stay as they are.
  void Set(int first, int last, std::u16string_view codes, uint16_t distance = 1000) {
    Cell& cell = lattice_->At(first, last);
    cell.count = 0;
    for (const char16_t code : codes) cell.candidates[cell.count++] = {code, distance};
  }

  // The texts with "|" between them.
  std::u16string Find(const Blocks& blocks, bool finished = true, int characters = 0) {
    const std::vector<uint8_t> image = pack_.Image();
    LineModel model;
    EXPECT_TRUE(LineModel::Open(image.data(), image.size(), &model));
    std::u16string all;
    // "-" stands for a search without any text, in which case `texts_` still holds the result of
    // an earlier run.
    if (!search_->Run(model, blocks, *lattice_, blocks.size(), finished, characters, &texts_)) return u"-";
    for (int i = 0; i < texts_.count; i++) {
      const LineText& text = texts_.texts[i];
      all += (i ? u"|" : u"") + std::u16string(text.codes, text.codes + text.length);
    }
    return all;
  }

  support::LinePack pack_;
  std::unique_ptr<Lattice> lattice_ = std::make_unique<Lattice>();
  std::unique_ptr<PathSearch> search_ = std::make_unique<PathSearch>();
  LineTexts texts_;
};

// Against all texts that there are.
TEST_F(PathSearchTest, FindsTheBestTexts) {
  const std::vector<uint8_t> image = pack_.Image();
  LineModel model;
  ASSERT_TRUE(LineModel::Open(image.data(), image.size(), &model));
  const Blocks blocks = Bars(Evenly(4));
  ASSERT_EQ(blocks.size(), 4);
  const GeometryScores scores(model.geometry, blocks);
  // A fixed seed, so that each run of the test sees the same lattices.
  std::mt19937 random(3);
  for (int round = 0; round < 50; round++) {
    for (int last = 0; last < 4; last++) {
      for (int first = 0; first <= last; first++) {
        // Between none and two candidates, so some runs can't be read and some rounds have no text
        // at all.
        Set(first, last, std::u16string_view(u"一二三").substr(random() % 3, random() % 3));
        for (CellCandidate& c : lattice_->At(first, last).candidates) c.distance = random() % 9000;
      }
    }
    std::map<std::u16string, int> totals;
    // Goes through each way to split the four blocks and each candidate. `start` is the next free
    // block and `before` the first block of the last character, which the pair geometry needs.
    const auto extend = [&](auto&& self, std::u16string text, int start, int before, int recognition, int language,
                            int segmentation, int geometry) -> void {
      if (start == 4) {
        const int count = static_cast<int>(text.size());
        // The search's own formula with the pack's weights written out: 32 for language, 2 for
        // recognition, 1 for the other two. The divisions have to round the same way, or the
        // totals wouldn't match exactly.
        const int total = (language * 32 + recognition * count * 2 + segmentation + geometry) / (32 * count);
        const auto [found, is_new] = totals.insert({text, total});
        // A text that can be split in several ways counts once, with its lowest total, as in the
        // lists of the search.
        if (!is_new) found->second = std::min(found->second, total);
      }
      for (int last = start; last < 4; last++) {
        const Cell& cell = lattice_->At(start, last);
        for (int i = 0; i < cell.count; i++) {
          const auto& [code, distance] = cell.candidates[i];
          const int count = static_cast<int>(text.size());
          const int cost = count ? model.pairs.CostOf(text.back(), code) : model.pairs.CostOf(code);
          const int pair =
              count ? GeometryScores::Pair(scores, before, start, last).CostOf(text.back(), code, 0).geometry : 128;
          self(self, text + static_cast<char16_t>(code), last + 1, start,
               (recognition * count + distance) / (count + 1), language + cost,
               segmentation + scores.ScoreRun(start, last).Of(code), geometry + pair);
        }
      }
    };
    extend(extend, u"", 0, 0, 0, 0, 0, 0);
    std::vector<int> expected, found;
    for (const auto& [text, total] : totals) expected.push_back(total);
    std::sort(expected.begin(), expected.end());
    expected.resize(std::min<size_t>(expected.size(), 10));
    // The search finds nothing then and leaves `texts_` from the round before, which must not be
    // compared.
    if (expected.empty()) continue;
    (void)Find(blocks);
    for (int i = 0; i < texts_.count; i++) found.push_back(static_cast<int>(texts_.texts[i].cost));
    // Only totals are compared, since texts that cost the same may come in another order.
    ASSERT_EQ(found, expected) << round;
  }
}

TEST_F(PathSearchTest, KeepsItsRules) {
  const Blocks three = Bars(Evenly(3));
  EXPECT_EQ(Find(three), u"-");
  Set(0, 0, u"三");
  Set(1, 1, u"々");
  Set(2, 2, u"二々");
  EXPECT_EQ(Find(three), u"三々々|三々二");  // marks cost what the repeated character does
  // Only single blocks can be read here, so three blocks never make a text of two characters.
  EXPECT_EQ(Find(three, true, 2), u"-");
  // Brackets that close are worth something; what can't be read at the end is left out.
  Set(0, 0, u"《");
  Set(1, 1, u"》）");
  // Block 2 has no candidates now, so its list stays empty and the result comes from block 1.
  Set(2, 2, u"");
  EXPECT_EQ(Find(three), u"《》|《）");
}

TEST_F(PathSearchTest, FollowsTheUser) {
  Set(0, 0, u"一");
  Set(1, 1, u"二三");
  const Blocks two = Bars(Evenly(2));
  EXPECT_EQ(Find(two), u"一二|一三");
  std::vector<uint8_t> table(UserPairs::kSize);
  UserPairs habits(table.data());
  habits.Clear();
  // The pack has 一二 at 5 and no entry for 一三. The habit has to turn that order around.
  habits.Update(u'一', u'三', 100);
  const std::vector<uint8_t> image = pack_.Image();
  LineModel model;
  ASSERT_TRUE(LineModel::Open(image.data(), image.size(), &model));
  ASSERT_TRUE(search_->Run(model, two, *lattice_, 2, true, 0, &texts_, habits));
  EXPECT_EQ(texts_.texts[0].codes[1], u'三');
}

TEST_F(PathSearchTest, SpacesHaveToBeSeen) {
  for (int i = 0; i < 20; i++) Set(i, i, u"ａ");
  EXPECT_EQ(Find(Bars({0, 300, 600})), u"ａａａ");
  EXPECT_EQ(Find(Bars({0, 900, 1000})), u"ａ ａａ");
  // While the ink goes on, both variants are offered, and the one without a space comes first
  // because they cost the same.
  EXPECT_EQ(Find(Bars({0, 900, 1000}), false), u"ａａａ|ａ ａａ");
  EXPECT_EQ(Find(Bars({0, 100, 900, 1000, 1800})), u"ａａ ａａ ａ");
  // They take no room from letters.
  std::vector<int> places;
  std::u16string words;
  for (int i = 0; i < 15; i++) {
    // Groups of three letters that stand 100 apart, with 800 between groups: the third is at 200,
    // the fourth at 300 + 700 = 1000. The 15 letters make five words, and with four spaces 19
    // codes.
    places.push_back(i * 100 + i / 3 * 700);
    words += i && i % 3 == 0 ? u" ａ" : u"ａ";
  }
  EXPECT_EQ(Find(Bars(places)), words);
}

// The variant with a space is full a letter earlier. That must not end the search.
TEST_F(PathSearchTest, ReadsFifteenCharacters) {
  // Two blocks more than a text has room for. The search has to stop by itself and still return
  // the full fifteen characters.
  const Blocks blocks = Bars(Evenly(17));
  for (int i = 0; i < 17; i++) Set(i, i, u"ａ");
  EXPECT_EQ(Find(blocks), std::u16string(15, u'ａ'));
  EXPECT_TRUE(search_->stopped());
}

TEST(PathWeights, LargeTotalsCompare) {
  support::LinePack pack;
  // The distances decide the order here. 9000 * 1000000 doesn't fit in 32 bits; cut to them, it
  // would come out below 5000 * 1000000, and 一 would no longer be last.
  pack.weights[1] = 1000000;
  const std::vector<uint8_t> image = pack.Image();
  LineModel model;
  ASSERT_TRUE(LineModel::Open(image.data(), image.size(), &model));
  const Blocks blocks = Bars({0});
  auto lattice = std::make_unique<Lattice>();
  Cell& cell = lattice->At(0, 0);
  cell.count = 3;
  cell.candidates[0] = {u'一', 9000};
  cell.candidates[1] = {u'二', 3};
  cell.candidates[2] = {u'三', 5000};
  LineTexts texts;
  auto search = std::make_unique<PathSearch>();
  ASSERT_TRUE(search->Run(model, blocks, *lattice, 1, true, 0, &texts));
  EXPECT_EQ(texts.texts[0].codes[0], u'二');
  EXPECT_EQ(texts.texts[2].codes[0], u'一');
}

}  // namespace
}  // namespace line_engine
