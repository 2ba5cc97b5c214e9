/*
 * Checks which templates of a set take part for a character set, when a character set's revision
 * moves, and which characters a language range accepts. The match test builds an image in memory,
 * loads a set from it and runs a table of character sets through both list functions, naming each
 * template by its label. The image buffer stays in scope while the set is used. The other two
 * tests need no image.
 */
#include "hwr/apexor/template_set.h"

#include <gtest/gtest.h>

#include "hwr/apexor/ink_text.h"
#include "hwr/apexor/recognition_range.h"
#include "hwr/apexor/test_image.h"

namespace SCRB {
namespace {

// The labels of the templates that take part, in order.
std::string Matches(const InkSetRO& set, const CharSet& charSet, bool byRange) {
  vector<int32_t> list;
  const uint32_t count = byRange ? set.GetMatchListByRange(charSet, &list) : set.GetMatchList(charSet, &list);
  EXPECT_EQ(count, list.size());
  std::string text;
  for (int32_t i : list) text += static_cast<char>(set.m_templates[i].code().first());
  return text;
}

TEST(InkSetRO, MatchList) {
  vector<Ink> inks;
  // Template i gets the i-th letter as its label, so the run below that starts at 4 with a count
  // of 2 holds 1 and 2.
  for (char16_t c : std::u16string_view(u"abAB12cd")) {
    inks.push_back(MakeInk({{{0, 0}}}, std::u16string_view(&c, 1)));
  }
  vector<InkIndex> index;
  index.push_back({{0x1, 0, 0x2}, 0, 2});   // a b
  index.push_back({{0x1, 0, 0x1}, 2, 2});   // A B
  index.push_back({{0x3, 0, 0}, 4, 2});     // 1 2, of any type
  index.push_back({{0x2000, 0, 0}, 6, 2});  // c d, letters shared by many languages
  const std::vector<uint8_t> image = MakeTemplateImage(inks, index);
  InkSetRO set;
  ASSERT_EQ(StaticStorage::Load(&set, image.data(), static_cast<uint32_t>(image.size())), kSuccess);

  // The two lists may differ: in the sixth case the code set xdd cuts c d down to d in the plain
  // list, while the list by range still has both.
  const struct {
    CharType type;
    const WideChar* codes;
    const WideChar* user;
    const char* matches;
    const char* byRange;
  } cases[] = {
      {{0x1, 0, 0x2}, u"", u"", "ab12", "abcd"},        {{0x1, 0, 0x3}, u"", u"", "abAB12", "abABcd"},
      {{0x2, 0, 0x22}, u"", u"", "12", "12"},           {{0x4, 0, 0x3}, u"", u"", "", ""},
      {{0x2001, 0, 0x2}, u"", u"", "ab12cd", "abcd"},   {{0x2001, 0, 0x2}, u"xdd", u"", "ab12d", "abcd"},
      {{0x2001, 0, 0x3}, u"", u"ac", "aAB12c", "aABc"}, {{0x1, 0, 0x3}, u"", u"1", "abAB12", "abABcd"},
  };
  for (const auto& c : cases) {
    CharSet charSet;
    charSet.SetType(c.type);
    charSet.SetCodeSet(c.codes);
    charSet.SetUserCodes(c.user);
    const std::string name = std::to_string(c.type.m_language) + "/" + std::to_string(c.type.m_type);
    EXPECT_EQ(Matches(set, charSet, false), c.matches) << name;
    EXPECT_EQ(Matches(set, charSet, true), c.byRange) << name;
  }
  // With no index there are no types to compare, so even a default CharSet gets every template.
  set.m_index.Clear();
  EXPECT_EQ(Matches(set, CharSet(), false), "abAB12cd");
}

TEST(CharSet, RevisionFollowsTheContents) {
  CharSet set;
  const auto changes = [&set](auto change) {
    const uint32_t before = set.revision();
    change();
    return set.revision() != before;
  };
  EXPECT_TRUE(changes([&] { set.SetCodeSet(u"cabb"); }));
  // The codes are abc after cabb, sorted and without the second b, so bc brings nothing new.
  EXPECT_FALSE(changes([&] { set.SetCodeSet(u"bc"); }));
  EXPECT_EQ(std::u16string(set.codes().begin(), set.codes().end()), u"abc");
  EXPECT_TRUE(changes([&] { set.SetUserCodes(u"xy"); }));
  EXPECT_FALSE(changes([&] { set.SetUserCodes(u"xy"); }));
  // User codes are replaced rather than added to, so x after xy counts as a change.
  EXPECT_TRUE(changes([&] { set.SetUserCodes(u"x"); }));
  EXPECT_TRUE(changes([&] { set.SetType({1, 0, 0}); }));
  EXPECT_FALSE(changes([&] { set.SetType({1, 0, 0}); }));
}

TEST(LanguageRange, AcceptsItsOwnCodes) {
  // Some rows test both ends of a block and the codes next to them: with language 33 and 0x10000,
  // U+0391 and U+03AB pass, U+0390 and U+03AC fail.
  const struct {
    LanguageRange range;
    const WideChar* accepted;
    const WideChar* refused;
  } cases[] = {
      {{1, 0x10000}, u"AZ", u"az5!\u0391"},
      {{1, 0x20001}, u"az5", u"AZ!"},
      {{0, 0x2}, u"!/:@[`{~\u00A1\u00BF\u00F7", u" 0A\u007F\u00C0"},
      {{33, 0x10000}, u"\u0386\u0391\u03AB", u"\u0390\u03AC"},
      {{33, 0x20000}, u"\u0390\u03AC\u03CE", u"\u0391a"},
      {{101, 0x40}, u"\uAC00\uD7A3", u"\u3131\u314F"},
      {{101, 0x30}, u"\u3131\u314E\u314F\u3163", u"\uAC00\u3164"},
      {{104, 0}, u"\u3041", u"\u30A1"},
      {{107, 0}, u"\u3105\u3129", u"\u3104"},
      {{113, 0}, u"\u05D0\u05EA", u"\u05EB"},
      {{2, 0x30001}, u"7", u"aA"},
  };
  for (const auto& c : cases) {
    for (const WideChar* p = c.accepted; *p != 0; ++p)
      EXPECT_TRUE(c.range.is_valid(*p)) << c.range.m_language << " " << int{*p};
    for (const WideChar* p = c.refused; *p != 0; ++p)
      EXPECT_FALSE(c.range.is_valid(*p)) << c.range.m_language << " " << int{*p};
  }
  EXPECT_EQ(LanguageRange::GetRange(u'7'), LanguageRange());
  EXPECT_EQ(LanguageRange::GetRange(u'q'), (LanguageRange{1, 0x20000}));
  // 0x201 has two bits set and gives two ranges, that of language 101 first.
  EXPECT_EQ(RecoRange(CharType{0x201, 0, 0x10D}).ranges().size(), 2);
  EXPECT_EQ(RecoRange(CharType{0x201, 0, 0x10D}).ranges()[0], (LanguageRange{101, 0xB0}));
}

}  // namespace
}  // namespace SCRB
