/*
 * Runs the numeral functions over tables of texts, which Ksc turns from UTF-16 into KS C 5601
 * before each call.
 */
#include "wesra/numerals.h"

#include <gtest/gtest.h>

#include "wesra/testtext.h"

namespace kavrin::wesra {
namespace {

TEST(Numerals, AreFoundAndWrittenInDigits) {
  const struct {
    std::u16string_view text;
    Numeral kind;
    // What ConvertNumeral leaves in out, whatever the kind: 사원 is kNone and still becomes 4원,
    // while 십백 is refused and comes back unchanged.
    std::u16string_view digits;
  } cases[] = {
      {u"삼만오천", Numeral::kWhole, u"35000"},
      {u"3만5천", Numeral::kWhole, u"35000"},
      {u"십", Numeral::kWhole, u"10"},
      {u"만", Numeral::kWhole, u"10000"},
      {u"이억", Numeral::kWhole, u"200000000"},
      {u"3억5", Numeral::kWhole, u"300000005"},
      {u"3조5", Numeral::kWhole, u"3000000000005"},
      {u"12345만", Numeral::kWhole, u"123450000"},
      {u"007", Numeral::kWhole, u"007"},
      {u"99999999999999999999만", Numeral::kWhole, u"99999999999999999999만"},  // too much for 64 bits
      {u"1,000원", Numeral::kCounted, u"1000원"},
      {u"오원", Numeral::kCounted, u"5원"},
      {u"사원", Numeral::kNone, u"4원"},
      {u"구조", Numeral::kNone, u"9000000000000"},
      {u"3만명", Numeral::kFollowed, u"30000명"},
      {u"십백", Numeral::kNone, u"십백"},
      {u"이만삼억", Numeral::kNone, u"이만삼억"},
      {u"사람", Numeral::kNone, u"4람"},
      {u"나라", Numeral::kNone, u"나라"},
      {u"", Numeral::kNone, u""},
  };
  for (const auto& c : cases) {
    const std::string text = Ksc(c.text);
    EXPECT_EQ(FindNumeral(text), c.kind) << testing::PrintToString(c.text);
    FixedString<kMaxSentence> out;
    ConvertNumeral(text, &out);
    EXPECT_EQ(out.view(), Ksc(c.digits)) << testing::PrintToString(c.text);
  }
}

// The cases cover both sides of the rule for units: 3천 5만 closes up because 만 is a large unit and
// takes 3천5 as its group, but 3천 5천 stays apart because the second 천 is not below the first. The
// blank at the end of the last text must survive.
TEST(Numerals, AreJoined) {
  const struct {
    std::u16string_view text;
    std::u16string_view joined;
  } cases[] = {
      {u"값은 3만 5천원 이다", u"값은 3만5천원 이다"},
      {u"3억 2만 1천", u"3억2만1천"},
      {u"3천 5만", u"3천5만"},
      {u"3천 5천", u"3천 5천"},
      {u"조 3개", u"조 3개"},
      {u"이만 가자 ", u"이만 가자 "},
  };
  for (const auto& c : cases) {
    FixedString<kMaxSentence> out;
    JoinNumerals(Ksc(c.text), &out);
    EXPECT_EQ(out.view(), Ksc(c.joined)) << testing::PrintToString(c.text);
  }
}

}  // namespace
}  // namespace kavrin::wesra
