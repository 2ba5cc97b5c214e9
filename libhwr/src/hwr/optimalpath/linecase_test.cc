/*
 * Puts lines of ranked readings through SettleCase and compares the line made of the first reading
 * of each word with the expected one. The stub language has no costs and knows no names, so
 * CapitalOddity is its one judgement that tells words apart. Some lines must change a word's case,
 * others must stay as they were.
 */
#include "hwr/optimalpath/linecase.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace kavrin::hwr {
namespace {

struct English : BeamSearch::Language {
  int32_t LetterCost(std::u16string_view) override { return 0; }
  int32_t WordCost(std::u16string_view, bool) override { return 0; }
  int32_t SpaceCost(WideChar, WideChar) const override { return 0; }
  bool IsName(std::u16string_view) const override { return false; }
  // Matches the bare small letters alone: "Tom" or "(tom)" would get 100 here, like other words.
  int32_t CapitalOddity(std::u16string_view word) const override { return word == u"tom" ? 0 : 100; }
  WideChar ToSmall(WideChar c) const override { return c >= u'A' && c <= u'Z' ? c + 32 : c; }
  WideChar ToCapital(WideChar c) const override { return c >= u'a' && c <= u'z' ? c - 32 : c; }
};

TEST(LineCaseTest, WordsAgree) {
  const struct {
    // Of each word, the best reading first.
    std::vector<std::vector<std::u16string_view>> words;
    std::u16string_view line;
  } cases[] = {
      {{{u"The"}, {u"Sun", u"sun", u"son"}, {u"is"}, {u"up"}}, u"The sun is up"},
      {{{u"call"}, {u"(Tom)", u"(tom)"}, {u"at"}, {u"Home", u"home"}}, u"call (Tom) at home"},
      {{{u"QUICK"}, {u"Fox", u"FOX", u"fox"}, {u"JUMPS"}}, u"QUICK FOX JUMPS"},
      {{{u"North"}, {u"Carolina"}, {u"west", u"West"}, {u"Virginia"}, {u"Iowa"}}, u"North Carolina West Virginia Iowa"},
      {{{u"yes."}, {u"We", u"we"}, {u"can"}}, u"yes. We can"},
      {{{u"Sun", u"sun"}}, u"Sun"},
      {{{u"a"}, {}, {u"Sun", u"sun"}}, u"a  Sun"},  // nobody can read one
  };
  for (const auto& c : cases) {
    MutableArray<Recognizer::Candidates> words;
    ASSERT_TRUE(words.Resize(static_cast<uint32_t>(c.words.size())));
    for (size_t i = 0; i < c.words.size(); ++i) {
      int32_t score = 4000;
      // Readings score 3980, 3960 and so on, so each list is ranked from the start. A word without
      // readings keeps the empty list that Resize gave it.
      for (const std::u16string_view text : c.words[i]) words[i].PushBack({WideString(text), score -= 20, 1, 0});
    }
    SettleCase(English(), {words.begin(), words.end()});
    std::u16string line;
    for (const auto& word : words) {
      // The blank also goes before an empty word, which is why the unread word leaves two blanks
      // in a row.
      if (&word != words.begin()) line += u' ';
      if (!word.empty()) line += word[0].text.view();
    }
    EXPECT_EQ(line, c.line);
  }
}

}  // namespace
}  // namespace kavrin::hwr
