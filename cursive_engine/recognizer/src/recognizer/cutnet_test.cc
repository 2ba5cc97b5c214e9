/*
 * Tests the net with weights set by hand, so that each rating can be worked out on paper, and then
 * its effect on a whole search. The tests address single weights by the layout that Rate walks
 * through: rows of inputs, 64 rows for each element, then the outputs of each cell.
 */
#include "recognizer/cutnet.h"

#include <gtest/gtest.h>

#include <cmath>

#include "recognizer/search.h"
#include "recognizer/word.h"

namespace recognizer {
namespace {

using Weights = std::vector<int8_t>;

// A span of fixed size doesn't check the vector's length, so weights must hold exactly kWeights
// numbers. The net scales its own copy, and the vector may go afterwards.
CutNet MakeNet(const Weights& weights) { return CutNet(std::span<const int8_t, CutNet::kWeights>(weights)); }

// An arc like a "c" that is open below.
void Write(WordInk* ink) {
  ink->points = {{0, lowlevel::kPenLift}};
  for (int i = 0; i < 70; ++i) {
    ink->points.push_back({static_cast<int16_t>(500 + std::lround(90 * std::cos(i / 10.0 + 5))),
                           static_cast<int16_t>(500 - std::lround(90 * std::sin(i / 10.0 + 5)))});
  }
  ink->points.push_back({0, lowlevel::kPenLift});
  // A failed ASSERT leaves just this function, not the test that called it, and it compiles here
  // because Write returns void.
  ASSERT_TRUE(ink->Analyse(lowlevel::kEnglish));
}

TEST(CutNetTest, RatesByInputsAndElements) {
  WordInk ink;
  Write(&ink);
  const LetterView view(ink.string(), ink.rc(), 1, ink.string().count - 1);
  // A cell reads an input that is always on and the first element, and "b" reads the cell.
  constexpr int kAlwaysOn = LetterView::kWay + LetterView::kPlace - 1, kCell = 3;
  // The first element's 64 rows lie behind those of the inputs and of the kBefore elements that
  // precede it; its type picks the row.
  const int element = LetterView::kInputs + 64 * LetterView::kBefore + ink.string().elements[1].type;
  // The rating is (input + element) * output / 6400: (50 + 25) * 64 gives 0.75, and (50 - 25) *
  // -32 gives -0.125. In the last case the cell is at -25, and cells that aren't positive add
  // nothing.
  const struct {
    int8_t input, element, output;
    float rating;
  } kCases[] = {{0, 0, 64, 0}, {50, 0, 64, 0.5F}, {50, 25, 64, 0.75F}, {50, -25, -32, -0.125F}, {50, -75, 64, 0}};
  for (const auto& [input, own, output, rating] : kCases) {
    Weights weights(CutNet::kWeights);
    weights[kAlwaysOn * CutNet::kCells + kCell] = input;
    weights[element * CutNet::kCells + kCell] = own;
    weights[CutNet::kRows * CutNet::kCells + kCell * CutNet::kOutputs + CutNet::OutputOf('b')] = output;
    float ratings[CutNet::kOutputs];
    MakeNet(weights).Rate(view, ratings);
    EXPECT_NEAR(ratings[CutNet::OutputOf('b')], CutNet::kRare + rating, 1e-5) << int{input} << " " << int{own};
    EXPECT_EQ(ratings[CutNet::OutputOf('a')], CutNet::kRare);
  }
}

TEST(CutNetTest, KnowsLettersWithoutTheirAccents) {
  // 0xA3 is neither ASCII nor in the range of accented letters, so like the space it has no output
  // and gives -1.
  const struct { char character, same; } kCases[] = {{'\xE9', 'e'}, {'\xC4', 'A'}, {'\xC6', '\xE6'}, {'\xA3', ' '}};
  for (const auto& [character, same] : kCases) {
    EXPECT_EQ(CutNet::OutputOf(static_cast<uint8_t>(character)), CutNet::OutputOf(static_cast<uint8_t>(same)));
  }
  EXPECT_EQ(CutNet::OutputOf(' '), -1);
  EXPECT_NE(CutNet::OutputOf(0xDF), CutNet::OutputOf('s'));
}

TEST(CutNetTest, MovesTheScoresOfASearch) {
  WordInk ink;
  Write(&ink);
  SearchSettings settings = SearchSettings::ForLanguage(lowlevel::kEnglish);
  settings.one_letter = true;
  for (const char letter : {'n', 'a', 'O'}) {
    Weights weights(CutNet::kWeights);
    for (int cell = 0; cell < CutNet::kCells; ++cell) {
      weights[(LetterView::kWay + LetterView::kPlace - 1) * CutNet::kCells + cell] = 50;
      weights[CutNet::kRows * CutNet::kCells + cell * CutNet::kOutputs + CutNet::OutputOf(letter)] = 10;
    }
    const CutNet net = MakeNet(weights);
    // The settings hold a pointer to a net that lives for one round, so it has to be set anew each
    // time.
    settings.cut_net = &net;
    const std::vector<Answer> answers = Search(ink.string(), ink.rc(), settings);
    ASSERT_FALSE(answers.empty());
    EXPECT_EQ(answers[0].text, std::string(1, letter));
  }
}

}  // namespace
}  // namespace recognizer
