#include "wesra/decomposition.h"

#include <gtest/gtest.h>

#include "wesra/testtext.h"

namespace kavrin::wesra {
namespace {

// Types and lengths in bytes.
std::string Pieces(const Decomposition& way) {
  std::string text;
  for (int i = 0; i < way.count; ++i) text += way.types[i] + std::to_string(way.lengths[i]) + " ";
  return text;
}

std::string Best(std::u16string_view word) {
  Decomposition best;
  DecomposeNoun(Ksc(word), {&best, 1});
  return Pieces(best);
}

TEST(Decomposition, CutsNounsIntoNouns) {
  const struct {
    std::u16string word;
    const char* pieces;
  } cases[] = {
      {u"학교", "P4 "},
      {u"뷁뷁", "K4 "},
      {u"정보통신", "P4 P4 "},
      {u"발전위원회", "P4 P6 "},
      {u"고속도로", "D4 D4 "},
      {u"블라정보통신", "K4 P4 P4 "},
      {u"", "K0 "},
      // Of mixed scripts. A counter belongs to its number.
      {u"PC방", "D2 D2 "},
      {u"2024년도", "K6 P2 "},
      {u"3학년", "K1 P4 "},
      {u"3D영화", "K2 P4 "},
      {u"1,234.5원", "K9 "},
      {u"MP3음악C++", "K3 P4 K1 K1 K1 "},
      // More pieces than there is room for: the last one takes the rest.
      {u"a,b,c,d,e,f,g,h,i", "K1 K1 K1 K1 K1 K1 K1 K1 K1 K1 K1 K1 K1 K1 K3 "},
  };
  for (const auto& c : cases) EXPECT_EQ(Best(c.word), c.pieces) << testing::PrintToString(c.word);
}

TEST(Decomposition, CutsTermsAsAnIndexWantsThem) {
  const struct {
    std::u16string word;
    const char* pieces;
  } cases[] = {{u"대한전선", "K4 P4 "}, {u"3쪽정보통신", "K3 P4 P4 "}, {u"PC's", "K2 "}, {u"정보통신", "P4 P4 "}};
  for (const auto& c : cases) {
    Decomposition term;
    DecomposeTerm(Ksc(c.word), nullptr, &term);
    EXPECT_EQ(Pieces(term), c.pieces) << testing::PrintToString(c.word);
  }
}

// Every way covers the word, however many nouns it is made of.
TEST(Decomposition, CoversTheWord) {
  for (const std::u16string_view part : {u"산", u"정보", u"위원회", u"산정보", u"뷁", u"정보산"}) {
    std::string word;
    for (const std::string piece = Ksc(part); word.size() <= 60; word += piece) {
      Decomposition ways[kMaxDecompositions];
      const size_t count = DecomposeNoun(word, ways);
      ASSERT_GT(count, 0);
      for (size_t i = 0; i < count; ++i) {
        size_t size = 0;
        for (int k = 0; k < ways[i].count; ++k) size += ways[i].lengths[k];
        EXPECT_EQ(size, word.size());
      }
    }
  }
}

}  // namespace
}  // namespace kavrin::wesra
