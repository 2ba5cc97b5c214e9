/*
 * Compares what LatinSigns charges for signs in usual places and in odd ones. Only the order of
 * two costs is tested, not their size, so the constants can be tuned as long as the better word
 * stays cheaper.
 */
#include "hwr/optimalpath/latinsigns.h"

#include <gtest/gtest.h>

namespace kavrin::hwr {
namespace {

// Lets the word grow by one character at a time, since CostOfLast prices a sign before its right
// neighbour is known and corrects that at the next character. "50%" comes to 600, "a%" to 2440.
int32_t CostOf(std::u16string_view word, LatinSigns::Apostrophes use = {}) {
  int32_t cost = LatinSigns::CostOfEnd(word);
  for (size_t size = 1; size <= word.size(); ++size) cost += LatinSigns::CostOfLast(word.substr(0, size), use);
  return cost;
}

TEST(LatinSignsTest, PrefersUsualPlaces) {
  const struct {
    std::u16string_view usual, odd;
  } cases[] = {
      {u"cat.", u"ca.t"},
      {u"e.g.", u"en.gine"},
      {u"u.s.a.", u"u-s-a-"},
      {u"j.r", u"j.ra"},
      {u"www.home.org", u"wow.home.org"},
      {u"me@home.org", u"me@home-org"},
      {u"3.14", u"3.a"},
      {u"12/25", u"to/do"},
      {u"r&b", u"r/b"},
      {u"+44", u"-44"},
      {u"50%", u"a%"},
      {u"$5", u"5$"},
      {u"max's", u"ma'xs"},
      {u"o'brien", u"ob'rien"},
      {u"90's", u"90/s"},
      {u"(home)", u"(home"},
      {u"a)", u"a("},
      {u"(a)", u"{a)"},
      {u"me@home.org", u"5@home."},
      {u"2+2=4", u"two+two=4b"},
      {u"home", u"ho|me"},
  };
  for (const auto& c : cases) EXPECT_LT(CostOf(c.usual), CostOf(c.odd)) << testing::PrintToString(c.usual);
  // Before a letter behind it rules the slash out, it mustn't crowd out all else.
  EXPECT_GE(LatinSigns::CostOfLast(u"1/", {}), LatinSigns::CostOfLast(u"1,", {}));
  // Without the flag, the e behind "l'" costs 1090 more.
  EXPECT_LT(CostOf(u"l'eau", {.elides = true}), CostOf(u"l'eau"));
  EXPECT_LT(CostOf(u"ankara'da", {.before_endings = true}), CostOf(u"ankara'da"));
}

}  // namespace
}  // namespace kavrin::hwr
