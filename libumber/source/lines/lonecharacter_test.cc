/*
 * Checks ReadLoneCharacter with a table of characters and the words on both sides of them, an
 * empty string standing for no word.
 */
#include "umber/lonecharacter.h"

#include <gtest/gtest.h>

namespace umber {
namespace {

TEST(LoneCharacterTest, FollowsTheWordsBesideIt) {
  constexpr struct {
    std::u16string_view before;
    char16_t code;
    std::u16string_view after;
    char16_t expected;
  } kCases[] = {
      {u"", u'l', u"am", u'I'},      {u"", u'I', u"apple", u'1'},  {u"and", u'1', u"will", u'I'},
      {u"am", u'l', u"well", u'I'},  {u"room", u'l', u"", u'1'},   {u"5", u'1', u"am", u'I'},
      {u"100", u'I', u"", u'1'},     {u"see", u'I', u"car", u'1'}, {u"", u'l', u"", u'l'},
      {u"Monday", u'S', u"", u'5'},  {u"", u'z', u"apples", u'2'}, {u"at", u'q', u"", u'9'},
      {u"like", u'a', u"car", u'a'}, {u"", u'q', u"", u'q'},       {u"b", u's', u"", u's'},
      {u"", u'S', u"M", u'S'},       {u"I", u'S', u"", u'5'},
  };
  for (const auto& c : kCases) {
    EXPECT_EQ(ReadLoneCharacter(c.before, c.code, c.after), c.expected)
        << testing::PrintToString(c.before) << ' ' << testing::PrintToString(c.after);
  }
}

}  // namespace
}  // namespace umber
