#include "hwr/apexor/shape_net.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "hwr/apexor/context.h"
#include "hwr/apexor/ink_text.h"
#include "hwr/apexor/preprocessor.h"

namespace SCRB {
namespace {

// Ink as it comes out of matching, with a candidate for each letter of `text`, all at one distance.
Ink Match(const char* strokes, std::u16string_view text, uint32_t distance) {
  Context context(2, 1);
  EXPECT_TRUE(ChoosePreprocessors(1, 0, &context.m_preprocessors));
  Ink ink = ReadInk(strokes);
  (void)PreprocessorManager(&context).Run(&ink);
  for (const char16_t& c : text) {
    ink.m_candidates.push_back(string(std::u16string_view(&c, 1)));
    ink.m_scores.push_back(distance);
  }
  return ink;
}

TEST(ShapeNetTest, PutsLikelierCharactersFirst) {
  constexpr char kLoop[] = "200,0 100,0 0,100 0,200 100,300 200,300 300,200 300,100 200,0 |";
  // More strokes than the net looks at.
  constexpr char kRain[] =
      "0,0 0,90 | 9,0 9,90 | 20,0 20,90 | 30,0 30,90 | 40,0 40,90 | 50,0 50,90 | 60,0 60,90 | 70,0 70,90 | 80,0 80,90 "
      "| "
      "0,100 0,190 | 9,100 9,190 | 20,100 20,190 | 30,100 30,190 | 40,100 40,190 | 50,100 50,190 | 60,100 60,190 | "
      "70,100 70,190 | 80,100 80,190 |";
  const struct {
    const char* ink;
    std::u16string_view candidates;
    std::u16string_view first;
    std::u16string_view allowed = {};
    uint32_t distance = 500;
    ShapeNet::Letters letters = ShapeNet::kAscii;
  } cases[] = {
      {kLoop, u"xkO", u"O"},
      {kLoop, u"xoO0", u"o"},  // of one shape: the first stays so
      {"0,0 300,300 | 300,0 0,300 |", u"TX", u"X"},
      {kLoop, u"xéo", u"é"},                                      // not known to the net, so it stays as near as it was
      {"0,0 300,300 | 300,0 0,300 |", u"T", u"X", u"TXQ", 2000},  // though no template was near
      {"0,0 300,0 | 150,0 150,300 |", u"T", u"T", u"TQ"},
      {"65000,0 0,65000 | 0,0 0,65000 | 0,65535 1,0 |", u"é", u"é"},
      {"5,5 |", u".,", u"."},
      {kRain, u"é", u"é"},
      // The same strokes but for the corner, and but for the width.
      {"0,0 200,0 230,10 255,40 260,90 260,300 |", u"דר", u"ר", {}, 500, ShapeNet::kHebrew},
      {"0,0 200,0 260,0 200,0 200,300 |", u"רד", u"ד", {}, 500, ShapeNet::kHebrew},
      {"0,0 40,0 50,10 50,300 |", u"רו", u"ו", {}, 500, ShapeNet::kHebrew},
      {"0,0 40,0 50,10 50,300 |", u"7ו", u"7", {}, 500, ShapeNet::kHebrew},  // not known to this net
  };
  for (const auto& c : cases) {
    Ink ink = Match(c.ink, c.candidates, 500);
    MatchTable::Characters allowed;
    for (const char16_t letter : c.allowed) allowed.set(letter);
    ShapeNet::Rank(c.letters, 100, allowed, &ink);
    EXPECT_EQ(ink.m_candidates[0], string(c.first)) << c.ink;
    EXPECT_TRUE(std::is_sorted(ink.m_scores.begin(), ink.m_scores.end())) << c.ink;
    EXPECT_EQ(ink.m_scores[0], c.distance) << c.ink;
  }
}

}  // namespace
}  // namespace SCRB
