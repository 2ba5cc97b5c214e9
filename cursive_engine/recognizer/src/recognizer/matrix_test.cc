/*
 * Checks the banded comparison of Matrix against a plain recursive search on small random words.
 * Best follows the same rules without a table or a band, so the two must agree wherever the band
 * holds every useful path. The same loop also checks the cases in which CountSym has to refuse a
 * letter.
 */
#include "recognizer/matrix.h"

#include <gtest/gtest.h>

#include <map>
#include <random>

namespace recognizer {
namespace {

using lowlevel::xrd_el_type;

xrp_type Element(int type, int skip) {
  xrp_type e;
  e.skip = static_cast<uint8_t>(skip);
  e.types.Set(type, 15);
  for (int i = 0; i < 16; ++i) {
    e.heights.Set(i, 11);
    e.shifts.Set(i, 11);
    e.links.Set(i, 11);
  }
  for (int i = 0; i < 32; ++i) e.orients.Set(i, 11);
  return e;
}

// The best way to meet the first `rows` elements of a letter with those of the word up to a column, found by trying
// all.
int Best(const std::vector<xrp_type>& letter, const std::vector<xrd_el_type>& word, int start, int rows, int column) {
  if (rows == 0) {
    // A letter may start at three columns, each later one paying for the elements passed over;
    // everywhere else an empty beginning is worth nothing.
    int score = column < start || column >= start + 3 ? 0 : kStartWeight;
    for (int c = start + 1; score && c <= column; ++c) score -= word[c].penalty;
    return score;
  }
  if (column < std::max(start, 1) - 1) return 0;
  const int left = Best(letter, word, start, rows, column - 1) - word[column].penalty;
  const int up = Best(letter, word, start, rows - 1, column) - letter[rows - 1].skip;
  const int both = Best(letter, word, start, rows - 1, column - 1) + letter[rows - 1].Gain(word[column]);
  return std::max({left, up, both});
}

TEST(MatrixTest, FindsTheBestMatchOfSmallLetters) {
  // The fixed seed makes a failing round come back on the next run.
  std::minstd_rand random(1);
  const auto below = [&](int n) { return static_cast<int>((random() >> 8) % n); };
  for (int round = 0; round < 200; ++round) {
    std::vector<xrd_el_type> word(7);
    for (xrd_el_type& e : word) {
      e = {};
      e.type = static_cast<uint8_t>(6 + below(3));
      e.penalty = static_cast<uint8_t>(2 + below(10));
    }
    Prototypes prototypes;
    Variant& variant = prototypes.Add('a').variants[0];
    variant.flags = 0x80;
    for (int i = 1 + below(3); i > 0; --i) variant.elements.push_back(Element(6 + below(3), 2 + below(10)));
    const lowlevel::xrdata_type xrdata = {7, 7, word.data()};
    Matrix matrix(prototypes, xrdata);
    const int start = below(5);
    matrix.SetStart(start);
    ASSERT_TRUE(matrix.CountSym('a', 0x80));
    // Letters end within a band around the diagonal.
    const int length = static_cast<int>(variant.elements.size());
    // With start 2 and two elements, columns 2, 3 and 4 are compared. Matrix fills further
    // columns, but there the recursion may use paths that leave the band.
    for (int c = std::max(start, 1); c < std::min(start + length + 1, 7); ++c) {
      EXPECT_EQ(matrix.score(c), std::max(0, Best(variant.elements, word, start, length, c))) << round << " " << c;
    }
    EXPECT_FALSE(matrix.CountSym('a', 0x20));
    EXPECT_FALSE(matrix.CountSym('b', 0x80));
    // Takes effect on the same matrix because CountSym reads flags and penalties from the
    // prototypes at every call; just the gains of the elements are kept.
    variant.penalty = kSwitchedOff;
    EXPECT_FALSE(matrix.CountSym('a', 0x80));
  }
}

}  // namespace
}  // namespace recognizer
