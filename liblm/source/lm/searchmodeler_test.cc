#include "lm/searchmodeler.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "lm/testlattice.h"

namespace kavrin::lm {
namespace {

std::string Search(SearchModeler&& modeler, const std::vector<std::vector<TestCandidate>>& positions) {
  Context context;
  FillLattice(&context, positions, kLanguageScore);
  EXPECT_EQ(modeler.Run(context), kSuccess);
  return PathsOf(context.GetPathList());
}

TEST(SearchModeler, RanksTheReadings) {
  std::vector<TestCandidate> twelve;
  for (const auto* text : {u"a", u"b", u"c", u"d", u"e", u"f", u"g", u"h", u"i", u"j", u"k", u"l"}) {
    twelve.push_back({text, -1});
  }
  const struct {
    std::vector<std::vector<TestCandidate>> positions;
    std::string_view paths;
  } cases[] = {
      {{}, ""},
      {{{{u"a", -1}, {u"b", -0.5}}, {{u"c", -2}, {u"d", -0.125}}}, "bd:-0.625 bc:-2.5"},
      // Equal scores: the earlier candidate in front, and taken as the predecessor.
      {{{{u"a", -1}, {u"b", -1}}, {{u"c", 0}, {u"d", 0}, {u"e", 1}}}, "ae:0 ac:-1 ad:-1"},
      {{twelve}, "a:-1 b:-1 c:-1 d:-1 e:-1 f:-1 g:-1 h:-1 i:-1 j:-1"},
      {{{{u"a", Path::kNoScore}, {u"b", -9}}}, "b:-9 a:2147483647"},
      // A position without candidates.
      {{{{u"a", 0}}, {}}, ""},
      {{{}, {{u"a", 0}}}, ""},
      {{{{u"a", 0}}, {}, {{u"b", 0}}}, ""},
  };
  for (const auto& c : cases) EXPECT_EQ(Search(SearchModeler(nullptr), c.positions), c.paths);
}

TEST(SearchModeler, RanksPathsThatWereThereToo) {
  Context context;
  FillLattice(&context, {{{u"a", 3}, {u"b", 1}}}, kLanguageScore);
  EXPECT_EQ(SearchModeler(nullptr).Run(context), kSuccess);
  context.GetNodeData()[0].front().score[kLanguageScore] = 2;
  EXPECT_EQ(SearchModeler(nullptr).Run(context), kSuccess);
  EXPECT_EQ(PathsOf(context.GetPathList()), "a:3 a:2 b:1 b:1");
}

TEST(SearchModeler, MissingScoreCountsAsZero) {
  Context context;
  FillLattice(&context, {{{u"a", 7}}}, kRecognitionScore);
  EXPECT_EQ(SearchModeler(nullptr).Run(context), kSuccess);
  EXPECT_EQ(PathsOf(context.GetPathList()), "a:0");
}

// Scores pairs of neighbours.
class PairModeler : public SearchModeler {
 public:
  PairModeler() : SearchModeler(nullptr) {}
  using SearchModeler::ComputeScore;
  double ComputeScore(MatrixNode* previous, Position candidate, Context& context) override {
    return SearchModeler::ComputeScore(previous, candidate, context) +
           PairScore(previous->candidate->text, candidate->text);
  }
  static double PairScore(std::u16string_view a, std::u16string_view b) { return a[0] * b[0] % 31; }
};

TEST(SearchModeler, FindsWhatTryingAllReadingsFinds) {
  std::mt19937 random(1);
  for (int round = 0; round < 200; ++round) {
    std::u16string letters = u"abcdefghijklmnopqrstuvwxyz";
    std::vector<std::vector<TestCandidate>> positions(1 + random() % 4);
    for (auto& position : positions) {
      std::shuffle(letters.begin(), letters.end(), random);
      position.resize(1 + random() % 4);
      for (size_t i = 0; i < position.size(); ++i) {
        // Thousandths of different sizes keep the sums apart.
        position[i] = {std::u16string_view(u"abcdefghijklmnopqrstuvwxyz").substr(letters[i] - u'a', 1),
                       random() % 1000000 / 1024.0};
      }
    }

    struct Reading {
      std::u16string text;
      double score;
    };
    std::vector<Reading> readings = {{u"", 0}};
    for (const auto& position : positions) {
      std::vector<Reading> longer;
      for (const Reading& reading : readings) {
        for (const TestCandidate& next : position) {
          const double pair = reading.text.empty()
                                  ? 0
                                  : PairModeler::PairScore(reading.text.substr(reading.text.size() - 1), next.text);
          longer.push_back({reading.text + std::u16string(next.text), reading.score + next.score + pair});
        }
      }
      readings = longer;
    }
    std::sort(readings.begin(), readings.end(), [](const auto& a, const auto& b) { return a.score > b.score; });
    // The best one for each last candidate.
    List<Path> best;
    std::u16string seen;
    for (const Reading& reading : readings) {
      if (seen.find(reading.text.back()) != seen.npos) continue;
      seen += reading.text.back();
      Path path;
      path.score = reading.score;
      Node node;
      node.text = WideString(reading.text);
      path.PushBack(node);
      best.PushBack(path);
    }
    ASSERT_EQ(Search(PairModeler(), positions), PathsOf(best)) << "round " << round;
  }
}

}  // namespace
}  // namespace kavrin::lm
