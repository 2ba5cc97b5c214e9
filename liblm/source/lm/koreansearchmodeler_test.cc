/*
 * Runs the modeler on small lattices and compares the ranked paths as text, such as "ac:-0.8
 * bc:-2.3". Search builds a context from blocks, weights and candidates, and the cases vary one of
 * these at a time. Since a first-candidate path is added besides the best one found, most results
 * hold two paths, which may be the same.
 */
#include "lm/koreansearchmodeler.h"

#include <gtest/gtest.h>

#include <cmath>

#include "lm/preprocess.h"
#include "lm/testlattice.h"
#include "lm/testngrammodel.h"

namespace kavrin::lm {
namespace {

using Lattice = std::vector<std::vector<TestCandidate>>;

// "c" often follows "a", but not "b".
const TestNgramModel& Blocks() {
  // Words are numbered from 1 in the order of the list, so {1, 3} is "a" followed by "c".
  static const TestNgramModel blocks({u"a", u"b", u"c"},
                                     {{{0}, 1, 0.1}, {{1}, 5, 0.1}, {{2}, 5, 0.1}, {{3}, 5, 0.1}, {{1, 3}, 4, 0.1}});
  return blocks;
}

// Scores are rounded to tenths.
std::string Search(const std::vector<Resource::DataType>& blocks, const std::vector<double>& weights,
                   const Lattice& positions) {
  Context context;
  // The blocks must be in the context before the modeler is registered, since Initialize reads
  // them and Run does not.
  for (const auto& block : blocks) context.GetDBMap().Insert({block.model, block});
  for (const double weight : weights) context.GetAlpha().PushBack(weight);
  FillLattice(&context, positions, kLanguageScore);
  for (List<Node>& position : context.GetNodeData()) {
    // The model is asked about a node's words, not its text.
    for (Node& node : position) PreProcess::Separate(node);
  }
  SearchModelerManager manager;
  EXPECT_EQ(manager.Register(KoreanSearchModeler(&context)), kSuccess);
  EXPECT_EQ(manager.get()->Run(context), kSuccess);
  for (Path& path : context.GetPathList()) path.score = std::round(path.score * 10) / 10;
  return PathsOf(context.GetPathList());
}

TEST(KoreanSearchModeler, WithoutAModelOnlyTheCandidatesCount) {
  Lattice eleven = {{}};
  constexpr std::u16string_view kLetters = u"abcdefghijk";
  // Each letter scores its index. The eleventh, k, has the highest score, but j is expected, which
  // pins how many candidates of a position the search looks at.
  for (size_t i = 0; i < kLetters.size(); ++i) eleven[0].push_back({kLetters.substr(i, 1), static_cast<double>(i)});
  const struct {
    Lattice positions;
    std::string_view paths;
  } cases[] = {
      {{}, ""},
      {{{{u"a", 0}}, {}}, ""},
      {{{{u"a", -3}, {u"b", -1}}, {{u"x", -1}, {u"c", -5}}}, "bx:-1 ax:-2"},
      {{{{u"a", -1}, {u"b", -1}}}, "a:-1 b:-1"},
      {eleven, "j:9 a:0"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Search({}, {1, 1, 1}, c.positions), c.paths);
    // The tables alone are no model.
    EXPECT_EQ(Search({Blocks().tables()}, {1, 1, 1}, c.positions), c.paths);
  }
}

// Weight 1 shows only in which path is found, as the printed score is the mean plus the part of
// weight 2. For "ac:-1.3" the mean of 0 and -1 is -0.5 and the model adds -0.8.
TEST(KoreanSearchModeler, PrefersWordsThatFollowEachOther) {
  const Lattice pairs = {{{u"b", 0}, {u"a", 0}}, {{u"c", 0}}};
  const struct {
    std::vector<double> weights;
    Lattice positions;
    std::string_view paths;
  } cases[] = {
      {{0, 1, 1}, pairs, "ac:-0.8 bc:-2.3"},
      {{0, 1}, pairs, "ac:0 bc:0"},
      {{0, 1}, {{{u"b", 0}, {u"a", -1}}, {{u"c", 0}}}, "bc:0 ac:-0.5"},
      {{0, 0, 1}, pairs, "bc:-2.3 bc:-2.3"},
      {{}, pairs, "bc:0 bc:0"},
      // The search leaves out candidates with unknown words, but not all of a position.
      {{0, 1, 1}, {{{u"a", 0}}, {{u"x", 0}, {u"c", -1}}}, "ac:-1.3 ax:-8.9"},
      {{0, 1}, {{{u"x", -2}, {u"a x", 0}}}, "x:-2 x:-2"},
      // Neighbours without words are worse than a known word.
      {{0, 1}, {{{u"", 0}, {u"a", -2}}, {{u"", 0}}}, ":0 a:-1"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Search({Blocks().vocabulary(), Blocks().tables()}, c.weights, c.positions), c.paths);
  }
}

TEST(KoreanSearchModeler, RefusesADamagedModel) {
  Resource::DataType tables = Blocks().tables();
  // Cuts the local copy only, so the shared blocks stay whole. A damaged model is a failure, while
  // a missing one is a success.
  tables.size = 20;
  Context context;
  context.GetDBMap().Insert({tables.model, tables});
  context.GetDBMap().Insert({Resource::kLanguageModelVocab, Blocks().vocabulary()});
  EXPECT_EQ(KoreanSearchModeler(&context).Initialize(), kFailed);
}

}  // namespace
}  // namespace kavrin::lm
