/*
 * Checks the English word rules twice: first Parse on single words, with a table of normal forms
 * and refusals, then Run on a lattice with one node, where words are replaced, split or kept. Both
 * tests also use a rule for another language, which must refuse or leave alone the same words.
 */
#include "lm/syntaxrule.h"

#include <gtest/gtest.h>

#include "lm/testlattice.h"

namespace kavrin::lm {
namespace {

using namespace std::literals;

TEST(SyntaxRule, NormalFormsOfEnglishWords) {
  const struct {
    std::u16string_view word;
    std::string_view form;  // empty: not accepted
  } cases[] = {
      {u"Hello,", "Hello"},
      {u"don't", "don t"},
      {u"U.S.A.", "U S A"},
      {u"e-mail", "e mail"},
      {u"abc! def", "abc def"},
      {u"abc!def", ""},
      {u"abc$def", ""},
      {u"ABCs", "ABCs"},
      {u"ABCs.", "ABCs"},
      {u"ABCss", ""},
      {u"ABc", ""},
      {u"aB", ""},
      {u"(abc", "abc"},
      {u"((a", ""},
      {u" a", "a"},
      {u"  a", ""},
      {u" ", ""},
      {u"", ""},
      {u"!!", "<sym>"},
      {u"~", "<sym>"},
      {u"-?", "<sym>"},
      {u"12.5", "<num>"},
      {u"1,000", "<num>"},
      {u"$5", "<num>"},
      {u"10%", "<num>"},
      {u"-5", "<num>"},
      {u"1+2", "<num>"},
      {u"1.?%.", "<num>"},
      {u"1+", ""},
      {u"(5", ""},
      {u"3rd", "<num>rd"},
      {u"5$a", "<num>a"},
      {u"abc123", "abc<num>"},
      {u"a-1", "a<num>"},
      {u"a#1,5%", "a<num>"},
      {u"a1+", ""},
      {u"1a2", "<num>a<num>"},
      {u"ab12cd", ""},
      {u"abc 123", ""},
      {u"a|b", ""},
      {u"a\\", ""},
      {u"é", ""},
      {u"\x7f", ""},
      {u"a\0"sv, ""},
  };
  const SyntaxRule english(LanguageRange::kEnglish);
  const SyntaxRule german(LanguageRange::kGerman);
  for (const auto& c : cases) {
    WideString form;
    const WideString word(c.word);
    // A refusal is turned into an empty text before the comparison, since the form is undefined
    // then. No accepted word has an empty form, so the two can't be confused.
    EXPECT_EQ(english.Parse(word, form) ? Narrow(form) : "", c.form) << Narrow(c.word);
    EXPECT_FALSE(german.Parse(word, form)) << Narrow(c.word);
  }
}

TEST(SyntaxRule, RewritesTheWordsOfCandidates) {
  Context context;
  // The text and score of the candidate play no part; it is there to give the node whose words are
  // filled in below.
  FillLattice(&context, {{{u"", 0}}}, kRecognitionScore);
  Node& node = context.GetNodeData()[0].front();
  for (const WideChar* word : {u"U.S.A.", u"ab12cd", u"!!", u"7", u"abcd ef"}) node.task.words.PushBack(word);
  (void)SyntaxRule(LanguageRange::kEnglishUnistroke).Run(context);
  // The language must be kEnglish itself; its unistroke variant changes nothing, so the second run
  // starts from the same five words.
  EXPECT_EQ(WordsOf(node), "U.S.A.,ab12cd,!!,7,abcd ef");
  (void)SyntaxRule(LanguageRange::kEnglish).Run(context);
  // Five words become eight: three from "U.S.A." and two from "abcd ef", while "ab12cd" is refused
  // and stays whole.
  EXPECT_EQ(WordsOf(node), "U,S,A,ab12cd,<sym>,<num>,abcd,ef");
}

}  // namespace
}  // namespace kavrin::lm
