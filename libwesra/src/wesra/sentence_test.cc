/*
 * Checks the path from words to analyses at two depths. AnalyseJohabWord is called alone to see
 * which analyses are found and confirmed, without scoring; AnalyseSentence is called to see the
 * best one after ranking, rewriting and conversion. Analyses are turned into short texts, so that
 * a table of words and expected strings can cover the many ways in which stems change. The cases
 * of a test share one Work, so options set for one case hold for the next until they are set
 * again.
 */
#include "wesra/sentence.h"

#include <gtest/gtest.h>

#include <memory>

#include "wesra/lexicon.h"
#include "wesra/testtext.h"

namespace kavrin::wesra {
namespace {

// An analysis as its morphemes: stem, suffix, auxiliary verb, bits of the pre-final endings, ending, particle.
std::string MorphemesOf(const KWord& a) {
  std::string text = Readable(a.stem);
  // Noun suffixes appear by number: 사람들이 gives "-1" for 들, and 사람들뿐이 gives "-31" for 들 and 뿐
  // together.
  if (a.nsfx != 0) text += "-" + std::to_string(a.nsfx);
  if (a.vsfx != 0) text += "-" + Readable(Text(VerbSuffix(a.vsfx)));
  if (!a.xverb.empty()) text += "+" + Readable(a.xverb);
  // The bits add up: 8 for 시, 4 for 었, 2 for a second 었 and 1 for 겠. So 먹었었다 shows 6, and 가셨겠다
  // shows 8 + 4 + 1 = 13.
  if (a.pomi != 0) text += "+" + std::to_string(a.pomi);
  if (!a.eomi.empty()) text += "+" + Readable(a.eomi);
  if (!a.josa.empty()) text += "+" + Readable(a.josa);
  return text;
}

// The analyses that the lexicon confirms.
std::string AnalysesOf(std::u16string_view text, Work* work) {
  ZelmWord word;
  AnalyseJohabWord(Text(text), &word, work);
  std::string all = "|";
  for (int i = 0; i < word.count; ++i) {
    // Analyses with dicinfo 0 are guesses that the lexicon did not confirm. They are left out, so
    // a word without any confirmed one gives just the opening bar.
    if (word.analyses[i].dicinfo != 0) all += MorphemesOf(word.analyses[i]) + "|";
  }
  return all;
}

// Among them every way in which a stem and an ending melt together.
TEST(Sentence, FindsStemsAndEndings) {
  // The expected stem is the dictionary's, not the written one: 도와서 must lead back to 돕, and 몰라요
  // to 모르. Contracted endings are given in full, as in 가서, which is 가 and 어서.
  const struct {
    std::u16string_view word;
    const char* analysis;
  } cases[] = {
      {u"먹는다", "먹+는다"},
      {u"먹었습니다", "먹+4+습니다"},
      {u"먹었겠다", "먹+5+다"},
      {u"먹었었다", "먹+6+다"},
      {u"먹으시면", "먹+8+면"},
      {u"간다", "가+ㄴ다"},
      {u"갑니다", "가+ㅂ니다"},
      {u"갔다", "가+4+다"},
      {u"가서", "가+어서"},
      {u"가거라", "가+어라"},
      {u"갈까", "가+ㄹ까"},
      {u"가십니다", "가+8+ㅂ니다"},
      {u"가셨겠다", "가+13+다"},
      {u"하셔서", "하+8+어서"},
      {u"와서", "오+어서"},
      {u"왔다", "오+4+다"},
      {u"오너라", "오+어라"},
      {u"하여", "하+어"},
      {u"하였다", "하+4+다"},
      {u"했다", "하+4+다"},
      {u"해요", "하+어요"},
      {u"됐다", "되+4+다"},
      {u"돼서", "되+어서"},
      {u"마셔요", "마시+어요"},
      {u"마셨다", "마시+4+다"},
      {u"배워서", "배우+어서"},
      {u"배웠다", "배우+4+다"},
      {u"봤다", "보+4+다"},
      {u"켜요", "켜+어요"},
      {u"보내서", "보내+어서"},
      {u"커서", "크+어서"},
      {u"컸다", "크+4+다"},
      {u"바빠요", "바쁘+어요"},
      {u"바빴다", "바쁘+4+다"},
      {u"모아서", "모으+어서"},
      {u"퍼서", "푸+어서"},
      {u"펐다", "푸+4+다"},
      {u"걸어요", "걷+어요"},
      {u"걸었다", "걷+4+다"},
      {u"들으면", "듣+으면"},
      {u"도와서", "돕+어서"},
      {u"도왔다", "돕+4+다"},
      {u"추워요", "춥+어요"},
      {u"추웠다", "춥+4+다"},
      {u"추우면", "춥+면"},
      {u"추운", "춥+ㄴ"},
      {u"춥네", "춥+네"},
      {u"자랑스런", "자랑스럽+ㄴ"},
      {u"흘러서", "흐르+어서"},
      {u"불렀다", "부르+4+다"},
      {u"몰라요", "모르+어요"},
      {u"몰랐다", "모르+4+다"},
      {u"이르러", "이르+어"},
      {u"푸르렀다", "푸르+4+다"},
      {u"들렀다", "들르+4+다"},
      {u"지어서", "짓+어서"},
      {u"지었다", "짓+4+다"},
      {u"나아서", "낫+아서"},
      {u"나았다", "낫+4+다"},
      {u"파란", "파랗+ㄴ"},
      {u"파래요", "파랗+어요"},
      {u"그래서", "그렇+어서"},
      {u"하얘요", "하얗+어요"},
      {u"사는", "살+는"},
      {u"삽니다", "살+ㅂ니다"},
      {u"아십니까", "알+8+ㅂ니까"},
      {u"만듦을", "만들+ㅁ+을"},
      {u"먹기를", "먹+기+를"},
      {u"싫어", "싫+어"},
      {u"없이", "없+이"},
      {u"예쁜데", "예쁘+ㄴ데"},
      {u"못먹는다", "못먹+는다"},
      // with suffixes and auxiliary verbs
      {u"공부한다", "공부-하+ㄴ다"},
      {u"공부했다", "공부-하+4+다"},
      {u"사용됩니다", "사용-되+ㅂ니다"},
      {u"학생이다", "학생-이+다"},
      {u"학생입니다", "학생-이+ㅂ니다"},
      {u"친구였다", "친구-이+4+다"},
      {u"의사지만", "의사-이+지만"},
      {u"학교에서이다", "학교-이+다+에서"},
      {u"먹어보았다", "먹+보+4+다"},
      {u"먹어본다", "먹+보+ㄴ다"},
      {u"먹고있다", "먹+있+다"},
      {u"도와주세요", "돕+주+세요"},
      {u"가까워졌다", "가깝+지+4+다"},
      {u"먹지않는다", "먹+않+는다"},
      // nouns with particles
      {u"책이", "책+이"},
      {u"집으로", "집+으로"},
      {u"내가", "나+가"},
      {u"제게", "저+게"},
      {u"친구한테", "친구+한테"},
      {u"학교서는", "학교+서는"},
      {u"학교에서요", "학교+에서요"},
      {u"이게", "이것+이"},
      {u"사람들이", "사람-1+이"},
      {u"사람들뿐이", "사람-31+이"},
      {u"매우", "매우"},
      // behind Latin letters and digits
      {u"PC", "PC"},
      {u"PC들", "PC-1"},
      {u"PC를", "PC+를"},
      {u"PC이다", "PC-이+다"},
      {u"PC하다", "PC-하+다"},
      {u"PC도", "PC+도"},
      {u"3개를", "3개+를"},
  };
  const auto work = std::make_unique<Work>();
  for (const auto& c : cases) {
    // The bars on both sides make the match exact, so "가+4+다" is not found inside an analysis with
    // a longer stem. Other confirmed analyses may stand beside the expected one, as nothing is
    // ranked here.
    EXPECT_NE(AnalysesOf(c.word, work.get()).find("|" + std::string(c.analysis) + "|"), std::string::npos)
        << Readable(Text(c.word)) << " " << c.analysis << " " << AnalysesOf(c.word, work.get());
  }
  // 책 ends in a consonant and takes 이, not 가, so no analysis may be confirmed.
  EXPECT_EQ(AnalysesOf(u"책가", work.get()), "|");
}

// The last word's best analysis, with its pre-final ending in full.
TEST(Sentence, WritesFormsAsAsked) {
  // In the expected texts a blank sets off the pre-final ending, and a plus the ending or
  // particle. The same word may differ by form: 가서 is 가 and 어서 to the analysis, but 가 and 서 with
  // written endings.
  const struct {
    VariantForm form;
    std::u16string_view text;
    const char* analysis;
  } cases[] = {
      {kNormalForms, u"집으로", "집+으로"},        {kNormalForms, u"학교로", "학교+으로"},
      {kNormalForms, u"할머니께서", "할머니+이"},  {kNormalForms, u"할머니께서는", "할머니+은"},
      {kNormalForms, u"내게", "나+에게"},          {kNormalForms, u"간", "가+은"},
      {kNormalForms, u"갈까", "가+을까"},          {kNormalForms, u"먹음", "먹+음"},
      {kNormalForms, u"그랬구요", "그렇 었+고요"}, {kNormalForms, u"'집'에", "에"},
      {kWrittenParticles, u"학교서", "학교+에서"}, {kWrittenParticles, u"학교를", "학교+를"},
      {kWrittenEndings, u"갔다", "가 ㅆ+다"},      {kWrittenEndings, u"잡았다", "잡 았+다"},
      {kWrittenEndings, u"했겠다", "하 0앴겠+다"}, {kWrittenEndings, u"먹으셨다", "먹 으셨+다"},
      {kWrittenEndings, u"하셨다", "하 셨+다"},    {kWrittenEndings, u"가서", "가+서"},
  };
  const auto work = std::make_unique<Work>();
  // Readable takes Johab, so the conversion at the end of AnalyseSentence has to be switched off.
  work->options.output_code = kJohabCode;
  for (const auto& c : cases) {
    work->options.variant_form = c.form;
    AnalyseSentence(Ksc(c.text), work.get());
    // Taking the last word matters for '집'에, which is cut at its quotes. Behind the closing one, 에
    // must be ranked as a particle.
    const KWord& best = *work->out.words[work->out.count - 1].best();
    std::string text = Readable(best.stem);
    if (best.pomi != 0) text += " " + Readable(Text(PrefinalEnding(best.pomi)));
    if (!best.eomi.empty()) text += "+" + Readable(best.eomi);
    if (!best.josa.empty()) text += "+" + Readable(best.josa);
    EXPECT_EQ(text, c.analysis) << Readable(Text(c.text));
  }
}

TEST(Sentence, HasRoomForUtf8) {
  const auto work = std::make_unique<Work>();
  work->options.output_code = kUtf8Code;
  // ConvertOutput writes UTF-8 only when the output code and this variant are both set.
  work->options.code_variant = 1;
  std::string word;
  // The stem of 22 syllables grows from 44 bytes to 66, and all of them must come back uncut.
  for (int i = 0; i < 22; ++i) word += "쁌";
  AnalyseSentence(Ksc(u"쁌쁌쁌쁌쁌쁌쁌쁌쁌쁌쁌쁌쁌쁌쁌쁌쁌쁌쁌쁌쁌쁌에서"), work.get());
  EXPECT_EQ(work->out.words[0].best()->stem.view(), word);
  EXPECT_EQ(work->out.words[0].best()->josa.view(), "에서");
}

TEST(Sentence, KnowsWhatNeedsNoAnalysis) {
  const auto work = std::make_unique<Work>();
  // 大學 ★ あ a. ?
  AnalyseSentence("\xD3\xDE\xF9\xCA \xA1\xDA \xAA\xA2 ab ?", work.get());
  // One tag a word: Hanja and Latin words are nouns, the star is a plain symbol, kana have a tag
  // of their own, and the question mark is a sentence mark that also sets the type.
  std::string tags;
  for (int i = 0; i < work->out.count; ++i) tags += work->out.words[i].best()->tag;
  EXPECT_EQ(tags, "NQuNq");
  EXPECT_EQ(work->out.type, 'Q');
  // Hanja and kana have gone to Johab and back by now, while the star was never converted; each
  // must equal its input.
  for (int i = 0; i < 4; ++i) EXPECT_EQ(work->out.words[i].best()->stem.view(), work->out.words[i].text.view());

  std::string words;
  // With 99 words the last record is still free. The hundredth takes it, which CutIntoWords
  // already counts as too many.
  for (int i = 0; i < 99; ++i) words += "a ";
  AnalyseSentence(words, work.get());
  EXPECT_EQ(work->options.error, kNoError);
  AnalyseSentence(words + "a", work.get());
  EXPECT_EQ(work->options.error, kTooManyWords);
}

}  // namespace
}  // namespace kavrin::wesra
