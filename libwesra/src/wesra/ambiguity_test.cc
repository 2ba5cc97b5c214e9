/*
 * Checks how ambiguous words are resolved, through whole runs of AnalyseSentence with
 * resolve_ambiguity switched on. One test compares the chosen analyses with a table of short
 * phrases, the other feeds in random rows of words and asks only that each word still has an
 * analysis.
 */
#include "wesra/ambiguity.h"

#include <gtest/gtest.h>

#include <memory>
#include <random>

#include "wesra/sentence.h"
#include "wesra/testtext.h"

namespace kavrin::wesra {
namespace {

// The best analysis of each word: stem, tag, ending or particle, and a ? where several are left.
std::string Resolve(std::u16string_view text, Work* work) {
  AnalyseSentence(Ksc(text), work);
  std::string result;
  for (int i = 0; i < work->out.count; ++i) {
    const ZelmWord& word = work->out.words[i];
    const KWord& a = *word.best();
    result += Readable(a.stem) + "/" + a.tag;
    if (!a.eomi.empty()) result += "+" + Readable(a.eomi);
    if (!a.josa.empty()) result += "+" + Readable(a.josa);
    // The question mark shows whether the ranking was cut to one: in the first case 수 comes out
    // settled, while 있다 keeps more than one analysis.
    result += word.rankcount == 1 ? " " : "? ";
  }
  return result;
}

TEST(Ambiguity, IsResolvedByTheWordsAround) {
  const struct {
    std::u16string_view text;
    const char* words;
  } cases[] = {
      {u"먹을 수 있다", "먹/V+을 수/U 있/V+다? "},
      {u"먹고 싶다", "먹/V+고 싶/W+다 "},
      {u"먹어 보았다", "먹/V+어 보/W+다 "},
      {u"닭 세 마리", "닭/N 세/D 마리/U "},
      {u"책을 사러 간다", "책/N+을 사/V+으러 가/V+는다 "},
  };
  const auto work = std::make_unique<Work>();
  work->options.output_code = kJohabCode;
  work->options.resolve_ambiguity = 1;
  for (const auto& c : cases) EXPECT_EQ(Resolve(c.text, work.get()), c.words);
}

TEST(Ambiguity, KeepsEveryWord) {
  constexpr std::u16string_view kWords[] = {u"먹을", u"수",   u"있다", u"고",     u"싶은", u"대한", u"데",   u"따라",
                                            u"요",   u"게",   u"누가", u"이어",   u"한",   u"세",   u"마리", u"\"",
                                            u",",    u"가진", u"사람", u"지도",   u"않는", u"보다", u"하고", u"아",
                                            u"빨리", u"갔지", u"말고", u"때문에", u"."};
  const auto work = std::make_unique<Work>();
  work->options.resolve_ambiguity = 1;
  // The fixed seed gives the same 3000 texts on each run, so a failure can be repeated.
  std::mt19937 random(3);
  for (int i = 0; i < 3000; ++i) {
    std::u16string text;
    for (size_t count = 1 + random() % 6; count > 0; --count) {
      text += kWords[random() % std::size(kWords)];
      text += u' ';
    }
    AnalyseSentence(Ksc(text), work.get());
    // Rules may shorten a ranking with Drop and Keep, but a word that had an analysis must not
    // lose its last one.
    for (int k = 0; k < work->out.count; ++k) EXPECT_NE(work->out.words[k].best(), nullptr);
  }
}

}  // namespace
}  // namespace kavrin::wesra
