/*
 * Checks how ReadTokens breaks an analysis into tagged morphemes. Each case fills in one analysis
 * by hand, puts it in as the only word of a sentence and compares the token lists, written out as
 * text, with a string. The cases share one Work, so options set for one also hold for those after
 * it.
 */
#include "wesra/tokens.h"

#include <gtest/gtest.h>

#include <memory>

#include "wesra/lexicon.h"
#include "wesra/testtext.h"

namespace kavrin::wesra {
namespace {

std::string TokensOf(const KWord& analysis, Work* work) {
  work->options.output_code = kJohabCode;
  work->out.count = 1;
  ZelmWord& word = work->out.words[0];
  word.Clear();
  *word.Add() = analysis;
  word.Rank(0);
  // On the heap: the texts alone take 32 KB, and each word has room for 7 * 15 = 105 tokens.
  const auto tokens = std::make_unique<SentenceTokens>();
  ReadTokens(*work, tokens.get());
  std::string text;
  for (int i = 0; i < tokens->words[0].count; ++i) {
    const TokenList& list = tokens->words[0].lists[i];
    if (i > 0) text += "| ";
    for (int k = 0; k < list.count; ++k) text += Readable(list.tokens[k].text) + "/" + list.tokens[k].tag + " ";
    if (list.score != 0) text += std::to_string(static_cast<int>(list.score)) + " ";
  }
  return text;
}

KWord Analysis(uint8_t pattern, std::u16string_view stem, char subtag, std::string_view letters) {
  KWord a;
  a.pattern = pattern;
  a.stem.Assign(Text(stem));
  a.subtag = subtag;
  a.dicinfo = CodeOfLetters(letters);
  return a;
}

TEST(Tokens, FollowThePattern) {
  const auto work = std::make_unique<Work>();
  KWord a = Analysis(kNounParticleCopula, u"학교", 'N', "N");
  a.nsfx = 1;
  a.vsfx = 1;
  a.pomi = kPast;
  a.josa.Assign(Text(u"에서"));
  a.eomi.Assign(Text(u"다"));
  EXPECT_EQ(TokensOf(a, work.get()), "학교/N 들/s 에서/j 이/c 었/f 다/e ");
  // The stem and the ending stay from the case before. No field holds the 어 that is expected
  // between stem and auxiliary.
  a.pattern = kVerbAuxiliary;
  a.vsfx = a.nsfx = a.pomi = 0;
  a.josa.Clear();
  a.xverb.Assign(Text(u"보"));
  EXPECT_EQ(TokensOf(a, work.get()), "학교/V 어/e 보/W 다/e ");
  EXPECT_EQ(TokensOf(Analysis(kModifier, u"참", '?', "BL"), work.get()), "참/B | 참/L 20 ");

  // Division yields more tokens in one list, expansion more lists.
  work->options.divide_mixed = work->options.expand_parts = 1;
  EXPECT_EQ(TokensOf(Analysis(kNoun, u"3D프린터A", '*', ""), work.get()), "3D/A 프린터/N A/A ");
  EXPECT_EQ(TokensOf(Analysis(kNoun, u"만", 'N', "NUM"), work.get()), "만/N | 만/U | 만/M ");
  EXPECT_EQ(TokensOf(Analysis(kVerb, u"있", '?', "IJ"), work.get()), "있/V | 있/J ");
}

}  // namespace
}  // namespace kavrin::wesra
