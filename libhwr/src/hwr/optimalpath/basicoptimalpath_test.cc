/*
 * Checks the path search on small matrices whose readings can be worked out by hand and on random
 * ones against two simpler searches: Enumerate tries each way through, SearchPlainly keeps its
 * paths in one list. Matrix builds the input from cells, Show writes a result as
 * text:score/strokes, and Splitting and Readings override hooks to offer word breaks and to see
 * the paths before they are sorted by text. The generators have a fixed seed, so a failing round
 * comes back the same. The last two tests go through OptimalPathManager.
 */
#include "hwr/optimalpath/basicoptimalpath.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <random>
#include <string>

#include "hwr/optimalpath/optimalpathmanager.h"

namespace kavrin::hwr {
namespace {

using Candidate = Recognizer::Candidate;

constexpr int32_t kInfinite = BasicOptimalPath::kInfinite;

// Cells as "first-last:text score,text score".
struct CellText {
  uint32_t first, last;
  std::vector<std::pair<const char16_t*, int32_t>> candidates;
};

Recognizer::BlockMatrix Matrix(uint32_t parts, const std::vector<CellText>& cells) {
  Recognizer::BlockMatrix matrix;
  EXPECT_TRUE(matrix.Resize(parts));
  for (const CellText& cell : cells) {
    auto& block = matrix.At(cell.first, cell.last);
    for (const auto& [text, score] : cell.candidates) block.candidates.PushBack({WideString(text), score, 0, 0});
    // A text's stroke count is the last index of its path's last cell, so "/2" in an expected
    // result means that the path ends with the second part.
    block.indexes.PushBack(cell.last + 1);
  }
  return matrix;
}

std::string Show(const Recognizer::Candidates& candidates) {
  std::string text;
  for (const Candidate& candidate : candidates) {
    text += text.empty() ? "" : " | ";
    for (const char16_t c : candidate.text.view()) text += static_cast<char>(c);
    text += ":" + std::to_string(candidate.score) + "/" + std::to_string(candidate.stroke_count);
  }
  return text;
}

// Offers a word break before every block that begins with "+", and counts a closed word as it stands.
class Splitting : public BasicOptimalPath {
 public:
  Splitting() : BasicOptimalPath(nullptr) {}
  Splitting* Clone() const override { return new Splitting; }

 protected:
  SpaceType SpaceSplit(const Recognizer::Block&, const Recognizer::Block& next) override {
    // Looks at the first candidate alone, so a block that follows another needs one with a text.
    return next.candidates[0].text[0] == u'+' ? 1 : 0;
  }
};

// In the first case a and d make 7000 / 2 = 3500, b and d 6000 / 2 = 3000, and c keeps the 2500 of
// its single cell. Where nothing covers the first part the run answers 2; a gap further on gives
// success and an empty list.
TEST(BasicOptimalPath, RanksTheTextsOfALine) {
  const struct {
    const char* name;
    uint32_t parts;
    std::vector<CellText> cells;
    uint32_t result;
    const char* texts;
  } kCases[] = {
      {"joined",
       2,
       {{0, 0, {{u"a", 3000}, {u"b", 2000}}}, {0, 1, {{u"c", 2500}}}, {1, 1, {{u"d", 4000}}}},
       0,
       "ad:3500/2 | bd:3000/2 | c:2500/2"},
      {"one text once, with its best score",
       2,
       {{0, 0, {{u"a", 700}}}, {1, 1, {{u"b", 700}}}, {0, 1, {{u"ab", 900}}}},
       0,
       "ab:900/2"},
      {"nothing covers the first part", 2, {{1, 1, {{u"d", 4000}}}}, 2, ""},
      {"nothing covers the second part", 2, {{0, 0, {{u"a", 4000}}}}, 0, ""},
      {"no part", 0, {}, 2, ""},
      {"an infinite part spoils its path",
       2,
       {{0, 0, {{u"a", kInfinite}, {u"b", 10}}}, {1, 1, {{u"c", 20}, {u"d", kInfinite}}}},
       0,
       "bc:15/2"},
  };
  for (const auto& c : kCases) {
    Recognizer::Candidates out;
    EXPECT_EQ(BasicOptimalPath(nullptr).Run(Matrix(c.parts, c.cells), &out), c.result) << c.name;
    EXPECT_EQ(Show(out), c.texts) << c.name;
  }
}

TEST(BasicOptimalPath, SplitsWordsWhereTheScriptOffersIt) {
  Recognizer::Candidates out;
  const auto matrix = Matrix(2, {{0, 0, {{u"a", 1000}}}, {1, 1, {{u"+", 3000}}}});
  ASSERT_EQ(Splitting().Run(matrix, &out), kSuccess);
  // Joined: 4000 / 2. Split: the closed word is 1000, the new one 3000, their mean 2000.
  EXPECT_EQ(Show(out), "a+:2000/2 | a +:2000/2");

  // No average hides an infinite word.
  out.Clear();
  // Both readings contain the infinite cell, the joined word as well as the split one, so none is
  // left. Run adds to what the list holds, which is why it was cleared.
  ASSERT_EQ(Splitting().Run(Matrix(2, {{0, 0, {{u"a", 1000}}}, {1, 1, {{u"+", kInfinite}}}}), &out), kSuccess);
  EXPECT_EQ(Show(out), "");
}

// Every way through a matrix, by trying them all.
void Enumerate(const Recognizer::BlockMatrix& matrix, uint32_t from, const std::u16string& text, int64_t sum, int count,
               std::map<std::u16string, int32_t>* best) {
  if (from == matrix.dimension()) {
    // The same whole-number mean that ComputeScore gives for a line of one word.
    const auto score = static_cast<int32_t>(sum / count);
    auto [at, inserted] = best->emplace(text, score);
    // Different cells can give the same text; the map keeps its best score, as the search does.
    if (!inserted) at->second = std::max(at->second, score);
    return;
  }
  for (uint32_t last = from; last < matrix.dimension(); ++last) {
    for (const Candidate& candidate : matrix.At(from, last).candidates) {
      Enumerate(matrix, last + 1, text + std::u16string(candidate.text.view()), sum + candidate.score, count + 1, best);
    }
  }
}

TEST(BasicOptimalPath, FindsEveryReadingOfASmallLine) {
  std::mt19937 random(1);
  for (int round = 0; round < 300; ++round) {
    // With three parts and three candidates in each cell there are 27 + 9 + 9 + 3 = 48 ways, fewer
    // than the 100 complete paths that end the search. Four parts could have 192, and the
    // comparison would no longer hold.
    const uint32_t parts = 1 + random() % 3;
    Recognizer::BlockMatrix matrix;
    ASSERT_TRUE(matrix.Resize(parts));
    for (auto& block : matrix) {
      for (uint32_t k = random() % 4; k > 0; --k) {
        const char16_t text[] = {static_cast<char16_t>(u'a' + random() % 5), 0};
        block.candidates.PushBack({WideString(text), static_cast<int32_t>(random() % 5001), 0, 0});
      }
    }
    std::map<std::u16string, int32_t> expected;
    Enumerate(matrix, 0, u"", 0, 0, &expected);
    // Run fails when the first part has no candidate. The list is then as empty as the expected
    // one, so the result code isn't needed.
    Recognizer::Candidates out;
    (void)BasicOptimalPath(nullptr).Run(matrix, &out);
    ASSERT_EQ(out.size(), expected.size()) << round;
    for (uint32_t i = 0; i < out.size(); ++i) {
      EXPECT_EQ(out[i].score, expected[std::u16string(out[i].text.view())]) << round;
      if (i > 0) {
        EXPECT_GE(out[i - 1].score, out[i].score) << round;
      }
    }
  }
}

// Later parts read better, but the last one badly or not at all: the search would try all readings of the others first.
TEST(BasicOptimalPath, GivesUpOnTheBestReadingOfAHardLine) {
  // The thirteen parts before the last have 4^13 = 67108864 readings, while the bound on followed
  // paths is 1000 + 25 * 14 = 1350. Without a cell for the last part none of the readings gets to
  // the end, and the run has to answer success with an empty list.
  for (const bool last_is_read : {true, false}) {
    constexpr uint32_t kParts = 14;
    std::vector<CellText> cells;
    for (uint32_t part = 0; part < kParts; ++part) {
      const auto score = static_cast<int32_t>(1000 + 200 * part);
      cells.push_back({part, part, {{u"a", score}, {u"b", score - 1}, {u"c", score - 2}, {u"d", score - 3}}});
    }
    cells.back().candidates = {{u"e", 0}};
    if (!last_is_read) cells.pop_back();
    Recognizer::Candidates out;
    ASSERT_EQ(BasicOptimalPath(nullptr).Run(Matrix(kParts, cells), &out), kSuccess);
    ASSERT_EQ(out.empty(), !last_is_read);
    if (last_is_read) {
      EXPECT_EQ(out[0].text.size(), kParts);
    }
  }
}

// Many good readings of the first parts end before a part that is only read together with the one before it.
TEST(BasicOptimalPath, DeadEndsDoNotCrowdOutTheWayToTheEnd) {
  // The one way to the end takes parts 0 to 6 alone and then 7 and 8 together: (7 * 4900 + 1000) /
  // 8 = 4412. Paths that take part 7 alone keep a mean of at least 4891 but can't go on, as part 8
  // has no cell of its own. There are 10^8 of them, far more than the list of open paths holds.
  std::vector<CellText> cells = {{7, 8, {{u"e", 1000}}}};
  for (uint32_t part = 0; part < 8; ++part) {
    cells.push_back({part, part, {}});
    for (int32_t k = 0; k < 10; ++k) cells.back().candidates.push_back({u"a", 4900 - k});
  }
  Recognizer::Candidates out;
  ASSERT_EQ(BasicOptimalPath(nullptr).Run(Matrix(9, cells), &out), kSuccess);
  EXPECT_EQ(Show(out), "aaaaaaae:4412/9");
}

// The readings in the order in which the search finishes with them.
struct Readings : BasicOptimalPath {
  Readings() : BasicOptimalPath(nullptr) {}
  Result CheckDictionary(const Recognizer::BlockMatrix&, MutableArray<Path>& paths) override {
    // Runs after the search but before the texts are sorted and freed of repeats, so the order is
    // the search's own. No word breaks are offered here, so a path's first word is its whole text.
    for (const Path& path : paths) found.emplace_back(path.words[0].view(), path.score);
    return kSuccess;
  }
  std::vector<std::pair<std::u16string, int32_t>> found;
};

// The same search with one plain list of paths.
std::vector<std::pair<std::u16string, int32_t>> SearchPlainly(const Recognizer::BlockMatrix& matrix) {
  struct Path {
    std::u16string text;
    int64_t sum;
    int count;
    uint32_t next;
    int64_t score;  // infinite ones are the lowest
  };
  const auto is_worse = [](const Path& a, const Path& b) { return a.score < b.score; };
  const auto sort = [&](std::vector<Path>* paths) {
    // Turned round before a stable sort, so that among equal scores the path added last comes
    // first.
    std::reverse(paths->begin(), paths->end());
    std::stable_sort(paths->begin(), paths->end(), [&](const Path& a, const Path& b) { return is_worse(b, a); });
  };
  std::vector<Path> open;
  std::vector<Path> finished;
  for (Path path{u"", 0, 0, 0, 0};;) {
    for (uint32_t last = path.next; last < matrix.dimension(); ++last) {
      for (const Candidate& candidate : matrix.At(path.next, last).candidates) {
        const int64_t sum = path.sum + candidate.score;
        // An infinite path still counts towards the size that sets off pruning, but it is never
        // followed.
        open.push_back({path.text + std::u16string(candidate.text.view()), sum, path.count + 1, last + 1,
                        candidate.score == kInfinite ? INT64_MIN : sum / (path.count + 1)});
      }
    }
    if (open.size() > BasicOptimalPath::kMaxSearchPathSize) {
      // Infinite paths go first; where equal scores meet the limit, the newest stay.
      std::erase_if(open, [](const Path& p) { return p.score == INT64_MIN; });
      sort(&open);
      open.resize(std::min<size_t>(open.size(), BasicOptimalPath::kSearchPathSize));
    }
    // Takes the first of equal paths: the oldest while nothing has been pruned, then the newest of
    // those that pruning kept.
    const auto best = std::max_element(open.begin(), open.end(), is_worse);
    if (best == open.end() || best->score == INT64_MIN) break;
    path = *best;
    open.erase(best);
    // Nothing can be added to a complete path, so the next turn just picks the next best one.
    if (path.next == matrix.dimension()) finished.push_back(path);
    if (finished.size() == BasicOptimalPath::kMaxResultPathSize) break;
  }
  sort(&finished);
  std::vector<std::pair<std::u16string, int32_t>> found;
  for (const Path& path : finished) found.emplace_back(path.text, static_cast<int32_t>(path.score));
  return found;
}

TEST(BasicOptimalPath, KeepsTheOrderOfEqualScoresOnALongLine) {
  std::mt19937 random(1);
  for (int round = 0; round < 40; ++round) {
    const uint32_t parts = 4 + random() % 12;
    Recognizer::BlockMatrix matrix;
    ASSERT_TRUE(matrix.Resize(parts));
    // The cells are 0-0, 0-1, 1-1, 1-2 and so on: each part alone and each pair of neighbours.
    for (uint32_t i = 0; i < 2 * parts - 1; ++i) {
      for (uint32_t k = 1 + random() % 8; k > 0; --k) {
        const char16_t text[] = {static_cast<char16_t>(u'a' + random() % 5), 0};
        // Only four finite scores, so that ties are common and their order is put to the test.
        const int32_t score = random() % 20 == 0 ? kInfinite : static_cast<int32_t>(3000 + random() % 4);
        matrix.At(i / 2, (i + 1) / 2).candidates.PushBack({WideString(text), score, 0, 0});
      }
    }
    Readings readings;
    Recognizer::Candidates out;
    ASSERT_EQ(readings.Run(matrix, &out), kSuccess);
    ASSERT_EQ(readings.found, SearchPlainly(matrix)) << round;
  }
}

TEST(BasicOptimalPath, KeepsItsBoundsOnALongLine) {
  Recognizer::BlockMatrix matrix;
  ASSERT_TRUE(matrix.Resize(60));
  for (uint32_t i = 0; i < 60; ++i) {
    for (char16_t c = u'a'; c < u'k'; ++c) {
      const char16_t text[] = {c, 0};
      // The reading of 60 times a keeps a mean of 5000 at each step, which no other does: a single
      // b brings it down to 4999. So it stays in front although there are 10^60 readings.
      matrix.At(i, i).candidates.PushBack({WideString(text), 5000 - (c - u'a'), 0, 0});
    }
  }
  Recognizer::Candidates out;
  ASSERT_EQ(BasicOptimalPath(nullptr).Run(matrix, &out), kSuccess);
  ASSERT_FALSE(out.empty());
  EXPECT_LE(out.size(), BasicOptimalPath::kMaxResultPathSize);
  EXPECT_EQ(out[0].text, WideString(std::u16string(60, u'a')));
}

TEST(OptimalPathManager, OneUnreadableLineDoesNotCostTheOthers) {
  OptimalPathManager manager;
  ASSERT_EQ(manager.Register(BasicOptimalPath(nullptr)), kSuccess);
  MutableArray<Recognizer::BlockMatrix> matrices;
  matrices.PushBack(Matrix(1, {{0, 0, {{u"a", 1}}}}));
  // A part without a candidate, for which Run alone answers 2. The manager answers success and
  // leaves an empty list in its place, so the lines still match the matrices by index.
  matrices.PushBack(Matrix(1, {}));
  matrices.PushBack(Matrix(1, {{0, 0, {{u"b", 2}}}}));
  MutableArray<Recognizer::Candidates> lines;
  ASSERT_EQ(manager.Run(matrices, lines), kSuccess);
  ASSERT_EQ(lines.size(), 3u);
  EXPECT_EQ(Show(lines[0]) + "," + Show(lines[1]) + "," + Show(lines[2]), "a:1/1,,b:2/1");
}

TEST(OptimalPathManager, JoinsTheTextsOfALongWordsParts) {
  OptimalPathManager manager;
  ASSERT_EQ(manager.Register(BasicOptimalPath(nullptr)), kSuccess);
  MutableArray<Recognizer::BlockMatrix> matrices;
  matrices.PushBack(Matrix(1, {{0, 0, {{u"x", 5}}}}));
  matrices.PushBack(Matrix(1, {{0, 0, {{u"a", 90}, {u"b", 70}}}}));
  matrices.PushBack(Matrix(1, {{0, 0, {{u"c", 80}, {u"d", 70}, {u"e", 20}}}}));
  // Makes one line of this matrix and the one before it, hence two lines for three matrices.
  matrices.back().continues_word = true;
  MutableArray<Recognizer::Candidates> lines;
  ASSERT_EQ(manager.Run(matrices, lines), kSuccess);
  ASSERT_EQ(lines.size(), 2u);
  // The scores are means: (90 + 80) / 2 = 85. A text differs from the best one in one part at
  // most, so "bd" with a mean of 70 is not in the list, though "ae" with 55 is.
  EXPECT_EQ(Show(lines[1]), "ac:85/2 | ad:80/2 | bc:75/2 | ae:55/2");
}

}  // namespace
}  // namespace kavrin::hwr
