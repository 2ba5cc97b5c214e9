/*
 * Tests the conversion between KS C 5601 and Johab, the reading of hanja, the numbering of
 * syllables and the cutting of fixed strings. The conversions and ReadHanja overwrite the caller's
 * bytes, so the tests compare the whole buffer afterwards.
 */
#include "wesra/syllable.h"

#include <gtest/gtest.h>

#include "wesra/testtext.h"

namespace kavrin::wesra {
namespace {

TEST(Syllable, ConvertsBothWays) {
  const struct {
    std::string ksc;
    std::string back;
  } cases[] = {
      {"\xB0\xA1 a1", "\xB0\xA1 a1"},            // 가
      {"\xC6\x52", "\xC6\x52"},                  // 힣, which only the extension has
      {"\xA4\xA1\xA4\xBF", "\xA4\xA1\xA4\xBF"},  // ㄱㅏ
      {"\xA1\xDA\xAA\xA2", "\xA1\xDA\xAA\xA2"},  // ★あ
      {"\xD2\xB3\xED\xAD", "\xBF\xA9\xC0\xDA"},  // 女子 is read 여자
      {"\xD2\xB3", "\xB3\xE0"},                  // alone 녀
      {"\xC9\xA1.", "??."},                      // no character
      {"a\xB0", "a?"},                           // half a character
  };
  for (const auto& c : cases) {
    std::string text = c.ksc;
    KscToJohab(text.data(), text.size());
    JohabToKsc(text.data(), text.size());
    EXPECT_EQ(text, c.back) << c.ksc;
  }
}

TEST(Syllable, ReadsHanja) {
  // Here 女 becomes 녀 even in front of 子, while KscToJohab above gives 여자. The symbol and the lone
  // lead byte must stay.
  std::string text = "\xD2\xB3\xED\xAD\xB0\xA1 \xA1\xDA\xD2";  // 女子가 ★ and half a character
  ReadHanja(text.data(), text.size());
  EXPECT_EQ(text, Ksc(u"녀자가 ") + "\xA1\xDA\xD2");
}

TEST(Syllable, HasAPlaceInKsc) {
  EXPECT_EQ(SyllableIndex(Johab(u'가')), 0);
  // KS C 5601 has 2350 syllables, so the places run from 0 to 2349.
  EXPECT_EQ(SyllableIndex(Johab(u'힝')), 2349);
  for (const Syllable s : {Johab(u'힣'), Johab(u'ㄱ'), Johab(u'ㅏ'), Syllable{'P'}, Syllable{0}, Syllable{0xFFFF}}) {
    EXPECT_EQ(SyllableIndex(s), -1) << s;
  }
}

TEST(FixedString, CutsBetweenCharacters) {
  // Five bytes hold two syllables; the third would need a sixth byte.
  FixedString<5> text(Text(u"가나다"));
  EXPECT_EQ(text.view(), Text(u"가나"));
  EXPECT_FALSE(text.Append(Text(u"다")));
  EXPECT_TRUE(text.Append("a"));
  EXPECT_EQ(text.view(), Text(u"가나a"));
  // The source lies inside the string itself, so Assign has to cope with the overlap.
  EXPECT_TRUE(text.Assign(text.view().substr(2)));
  EXPECT_EQ(text.view(), Text(u"나a"));
  text.Assign("ab\xB0");
  EXPECT_EQ(text.view(), "ab");
}

}  // namespace
}  // namespace kavrin::wesra
