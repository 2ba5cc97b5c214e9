/*
 * Feeds hand-made cells to a LatinOptimalPath and compares the text it reads with the expected
 * one. Each test sets up models and a context, calls Initialize and hands cells to Read, which
 * fills a block matrix, runs ReadWords and joins the first reading of each word with blanks. A
 * blank in an expected text thus means that two words were parted. FinishLine isn't called, so the
 * case comes from ReadWords alone.
 */
#include "hwr/optimalpath/latinoptimalpath.h"

#include <gtest/gtest.h>

#include "common/word_sets.h"
#include "hwr/context/settingobject.h"
#include "hwr/context/testmodels.h"

namespace kavrin::hwr {
namespace {

using lm::LanguageRange;

// A character's cell: its parts, and candidates of falling score. Small letters are 40 high.
struct Cell {
  // Both ends belong to the cell: 0 and 1 make one sign of two parts, which competes with the
  // cells of either part.
  uint32_t first;
  uint32_t last;
  std::u16string_view candidates;
  int32_t left;
  int32_t top = 20;
  int32_t width = 30;
  int32_t score = 4500;
};

std::u16string Read(LatinOptimalPath* path, const std::vector<Cell>& cells) {
  Recognizer::BlockMatrix matrix;
  const auto last =
      std::max_element(cells.begin(), cells.end(), [](const auto& a, const auto& b) { return a.last < b.last; });
  EXPECT_TRUE(matrix.Resize(1 + last->last));
  for (const Cell& cell : cells) {
    // Cells of the same parts share a block: a later one adds its candidates and replaces the
    // bound. They must therefore have the same place and come by falling score.
    auto& block = matrix.At(cell.first, cell.last);
    block.bound = {cell.left, cell.top, cell.left + cell.width, 60};
    int32_t score = cell.score;
    for (const char16_t letter : cell.candidates) {
      block.candidates.PushBack({WideString(std::u16string_view(&letter, 1)), score, 0, 0});
      score -= 100;
    }
  }
  MutableArray<Recognizer::Candidates> out;
  EXPECT_EQ(path->ReadWords(matrix, out), kSuccess);
  std::u16string text;
  int32_t strokes = 0;
  for (const auto& word : out) {
    if (word.empty()) return u"a word without readings";
    text += (text.empty() ? u"" : u" ") + std::u16string(word[0].text.view());
    strokes += word[0].stroke_count;
  }
  // The parts of all words must add up to the matrix, even when a dot was passed over as a slip.
  EXPECT_EQ(strokes, matrix.dimension());
  return text;
}

TEST(LatinOptimalPathTest, ReadsWords) {
  constexpr int32_t kName = 64;
  // The blank's 0 is too low for a whole language, so an unlisted word costs just 50 and an
  // unknown letter at most 150. "car" costs 138 for its rarity of 0, "cav" 50 + 46 + 150 = 246:
  // these 108 outweigh the 100 by which the r scores less than the v.
  const support::Word words[] = {{u" ", 0},   {u"car", 4},  {u"ca", -6},       {u"cow", 4},
                                 {u"co", -6}, {u"dan", 20}, {u"da", 4 + kName}};
  TestModels models;
  models.Add(LanguageRange::kEnglish, lm::Resource::kRecognitionVocab, lm::Resource::kMinimumPerfectHash,
             support::MakeWordHash(words));
  Context context = models.Request({{LanguageRange::kEnglish}, {LanguageRange::kPolish}});
  // A gap of 60 parts "ca co", and one of 20 leaves "cow" whole. At 32 the words decide: "cab"
  // stays together, as a lone b costs 850, but "ca w" is parted, as w is a Polish word and costs
  // 50.
  context.space_width = 30;
  LatinOptimalPath path(&context);
  ASSERT_EQ(path.Initialize(), kSuccess);

  const struct {
    const char* what;
    std::vector<Cell> cells;
    std::u16string_view text;
  } cases[] = {
      {"a word wins over a slightly better letter", {{0, 0, u"c", 0}, {1, 1, u"a", 35}, {2, 2, u"vr", 70}}, u"car"},
      {"but not over any", {{0, 0, u"c", 0}, {1, 1, u"a", 35}, {2, 2, u"v", 70}}, u"cav"},
      {"two good letters win over a wide one",
       {{0, 0, u"c", 0}, {1, 1, u"o", 35}, {0, 1, u"w", 0, 20, 65, 4100}},
       u"co"},
      {"a wide gap parts words", {{0, 0, u"c", 0}, {1, 1, u"a", 35}, {2, 2, u"c", 125}, {3, 3, u"o", 160}}, u"ca co"},
      {"a narrow one doesn't", {{0, 0, u"c", 0}, {1, 1, u"o", 35}, {2, 2, u"w", 85}}, u"cow"},
      {"numbers stand in groups", {{0, 0, u"1", 0}, {1, 1, u"2", 63}, {2, 2, u"3", 98}}, u"1 23"},
      {"few letters are words", {{0, 0, u"c", 0}, {1, 1, u"a", 35}, {2, 2, u"b", 97}}, u"cab"},
      {"but one may stand alone", {{0, 0, u"c", 0}, {1, 1, u"a", 35}, {2, 2, u"b", 165}}, u"ca b"},
      {"a letter and a number", {{0, 0, u"c", 0}, {1, 1, u"4", 35}, {1, 1, u"h", 35, 20, 30, 1800}}, u"c4"},
      {"units follow numbers", {{0, 0, u"1l", 0}, {1, 1, u"s", 35}, {2, 2, u"t", 70}}, u"1st"},
      {"or stand behind a space", {{0, 0, u"8", 0}, {1, 1, u"h", 70}}, u"8 h"},
      {"a w is one in Polish", {{0, 0, u"c", 0}, {1, 1, u"a", 35}, {2, 2, u"w", 97}}, u"ca w"},
      {"the height tells capitals", {{0, 0, u"cC", 0, -15}, {1, 1, u"a", 35}, {2, 2, u"r", 70}}, u"Car"},
      {"what is as high as an r is small", {{0, 0, u"Cc", 0}, {1, 1, u"a", 35}, {2, 2, u"r", 70}}, u"car"},
      {"and capitals with an accent", {{0, 0, u"óÓ", 0, -30}, {1, 1, u"a", 35}, {2, 2, u"r", 70}}, u"Óar"},
      {"names have a capital", {{0, 0, u"dD", 0, 0}, {1, 1, u"a", 35}}, u"Da"},
      {"brackets stand around several words",
       {{0, 0, u"(l", 0, -15},
        {1, 1, u"c", 35},
        {2, 2, u"a", 70},
        {3, 3, u"r", 105},
        {4, 4, u"c", 195},
        {5, 5, u"o", 230},
        {6, 6, u"w", 265},
        {7, 7, u")l", 300, -15}},
       u"(car cow)"},
      {"a dot that nothing matches is a slip", {{0, 0, u"c", 0}, {1, 1, u"o", 35}, {2, 2, u"", 70, 58, 2}}, u"co"},
  };
  for (const auto& c : cases) EXPECT_EQ(Read(&path, c.cells), c.text) << c.what;
}

TEST(LatinOptimalPathTest, SignsThatLeadNowhereGiveWay) {
  TestModels models;
  Context context = models.Request({{LanguageRange::kEnglish}});
  SettingObject setting;
  setting.CopyRecognizeSetting();
  context.setting = &setting;
  LatinOptimalPath path(&context);
  ASSERT_EQ(path.Initialize(), kSuccess);
  // With the usual signs alone, a plus may open a word only before a digit. It scores 1700 more
  // than the t, yet has to yield when a hyphen follows.
  const Cell plus = {0, 0, u"+", 0, 20, 45, 5000}, t = {0, 0, u"t", 0, 20, 45, 3300};  // too large for slips
  EXPECT_EQ(Read(&path, {plus, t, {1, 1, u"4", 50}}), u"+4");
  EXPECT_EQ(Read(&path, {plus, t, {1, 1, u"-", 50, 20, 45}}), u"t-");
  // However many readings the word before has.
  context.space_width = 30;
  const Cell next_plus = {2, 2, u"+", 130, 20, 45, 5000}, next_t = {2, 2, u"t", 130, 20, 45, 3300};
  // Eight candidates for each of two letters make 64 readings, and behind each the plus outscores
  // the t. The t must still be there when the o rules the plus out.
  EXPECT_EQ(Read(&path, {{0, 0, u"nmhkrcoa", 0}, {1, 1, u"aoceusxz", 35}, next_plus, next_t, {3, 3, u"o", 180}}),
            u"na to");
}

TEST(LatinOptimalPathTest, KnowsTheTurkishI) {
  TestModels models;
  Context context = models.Request({{LanguageRange::kTurkish}});
  LatinOptimalPath path(&context);
  ASSERT_EQ(path.Initialize(), kSuccess);
  EXPECT_EQ(Read(&path, {{0, 0, u"s", 0}, {1, 1, u"I", 35, 20, 5}, {2, 2, u"r", 45}}), u"sır");
  EXPECT_EQ(Read(&path, {{0, 0, u"I", 0, -10, 5}, {1, 1, u"z", 15}, {2, 2, u"n", 50}}), u"Izn");
}

}  // namespace
}  // namespace kavrin::hwr
