/*
 * Joins the words cut from a text with bars and compares the result, first for KS C 5601, then for
 * Johab. The checks share one Options, so an error set by one is still there for the next and
 * their order matters.
 */
#include "wesra/tokenizer.h"

#include <gtest/gtest.h>

#include "wesra/testtext.h"

namespace kavrin::wesra {
namespace {

std::string WordsOf(const std::string& text, Options* options) {
  Tokenizer tokenizer(text, options);
  std::string words;
  for (auto word = tokenizer.Next(); !word.empty(); word = tokenizer.Next()) {
    if (!words.empty()) words += "|";
    words += word;
  }
  return words;
}

TEST(Tokenizer, CutsWords) {
  const struct {
    std::u16string_view text;
    std::u16string_view words;
  } cases[] = {
      {u" \t\r\n", u""},
      {u" 나는\t학교에  간다.", u"나는|학교에|간다|."},
      {u"사과,배", u"사과|,|배"},
      {u"3.14 1,234원 1, 2", u"3.14|1,234원|1|,|2"},
      {u"e-mail a@b.c", u"e-mail|a@b.c"},
      {u"\"집\"에 (물)", u"\"|집|\"|에|(|물|)"},
      {u"3개! -5도 +a", u"3개|!|-5도|+|a"},
      {u"$MY_NAME$ 5$", u"$MY_NAME$|5$"},
  };
  Options options;
  for (const auto& c : cases) EXPECT_EQ(WordsOf(Ksc(c.text), &options), Ksc(c.words)) << Readable(Text(c.text));
  // The literal is divided because the a would otherwise be read as another hex digit of the
  // escape.
  EXPECT_EQ(WordsOf("\xB0\xA1\xA1\xDA\xA1\xDB\xB0\xA1\xA1\xA1"
                    "a",
                    &options),
            "\xB0\xA1|\xA1\xDA\xA1\xDB|\xB0\xA1|a");
  EXPECT_EQ(options.error, kNoError);

  // C8 and a blank form no character. The lead byte is dropped, and the blank still separates the
  // words.
  EXPECT_EQ(WordsOf("a\xC8 \xB0\xA1", &options), "a|\xB0\xA1");
  EXPECT_EQ(options.error, kInvalidCode);
  EXPECT_EQ(WordsOf(std::string(60, 'a'), &options), std::string(49, 'a') + "|" + std::string(11, 'a'));
  EXPECT_EQ(options.error, kWordCut);

  options.input_code = kJohabCode;
  EXPECT_EQ(WordsOf(Text(u"간다. 사과,배"), &options), Text(u"간다|사과,배"));
}

}  // namespace
}  // namespace kavrin::wesra
