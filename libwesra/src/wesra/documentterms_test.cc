/*
 * Checks sentence splitting and term extraction on short Korean texts. The expected strings are
 * compared through Describe, so terms, frequencies and first positions are tested together and in
 * the order asked for. One extractor and one result list serve the whole second test, so every
 * call has to replace what the call before it left.
 */
#include "wesra/documentterms.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <memory>

#include "wesra/testtext.h"

namespace kavrin::wesra {
namespace {

// The text goes through Johab before Readable. Each term leaves a space behind it, which the
// expected strings must have too.
std::string Describe(const DocumentTerms& terms) {
  std::string result;
  for (const DocumentTerm& term : terms) {
    std::string text(term.text.view());
    KscToJohab(text.data(), text.size());
    result += Readable(text) + ":" + std::to_string(term.frequency) + "@" + std::to_string(term.positions[0]) + " ";
  }
  return result;
}

// The dot in 3.5 ends nothing, while an empty line does. Text without any end is cut at 2038
// bytes.
TEST(DocumentTerms, TakesSentences) {
  const std::string text = Ksc(u" 갔다.왔다! 3.5는 \n\n둘째") + "\xA3\xBF" + Ksc(u"셋째");
  std::string_view rest = text;
  for (const std::string& sentence :
       {Ksc(u"갔다."), Ksc(u"왔다!"), Ksc(u"3.5는 \n"), Ksc(u"둘째") + "\xA3\xBF", Ksc(u"셋째"), std::string()}) {
    EXPECT_EQ(TakeSentence(&rest), sentence);
  }
  const std::string endless(5000, 'a');
  rest = endless;
  EXPECT_EQ(TakeSentence(&rest).size(), 2038);
}

TEST(DocumentTerms, MergesAndSelectsTerms) {
  const auto work = std::make_unique<Work>();
  TermExtractor extractor(work.get());
  DocumentTerms terms;
  const std::string text = Ksc(u"사과는 과일이다. 학교에서 사과를 먹었다. 사과가 좋다.");
  // With -2 only terms found at least twice stay. 사과 opens the first sentence, so its position is
  // 1 * 100 + 0.
  EXPECT_TRUE(extractor.Extract(text, -2, TermExtractor::kByPosition, true, &terms));
  EXPECT_EQ(Describe(terms), "사과:3@100 ");
  EXPECT_EQ(terms[0].position_count, 3);
  EXPECT_EQ(terms[0].weight, 1000);
  EXPECT_TRUE(extractor.Extract(text, 2, TermExtractor::kByWeight, false, &terms));
  EXPECT_EQ(terms.size(), 2);
  const std::string path = testing::TempDir() + "terms" + std::to_string(getpid());
  std::ofstream(path, std::ios::binary) << text;
  EXPECT_TRUE(extractor.ExtractFile(path.c_str(), -2, TermExtractor::kByPosition, true, &terms));
  EXPECT_EQ(Describe(terms), "사과:3@100 ");
  std::filesystem::remove(path);
  // The parts of a compound are terms, too.
  EXPECT_TRUE(extractor.Extract(Ksc(u"정보통신이 좋다. 통신을 한다."), -2, TermExtractor::kByPosition, true, &terms));
  EXPECT_EQ(Describe(terms), "통신:2@100 ");
  EXPECT_FALSE(extractor.ExtractFile(path.c_str(), 0, TermExtractor::kByPosition, true, &terms));
  EXPECT_TRUE(extractor.Extract("", 0, TermExtractor::kByWeight, false, &terms));
  EXPECT_TRUE(terms.empty());
  EXPECT_TRUE(extractor.Extract(" . ! ", -50, TermExtractor::kByWeight, false, &terms));

  EXPECT_TRUE(extractor.ExtractQuery(Ksc(u"사과와 학교에 대한 문서를 찾아라"), &terms));
  int sum = 0;
  for (const DocumentTerm& term : terms) sum += term.weight;
  // The weights are shares in percent, so together they can't pass 100.
  EXPECT_GT(sum, 0);
  EXPECT_LE(sum, 100);

  MutableArray<KeySentence> sentences;
  EXPECT_TRUE(extractor.ScoreSentences(text, &sentences));
  ASSERT_EQ(sentences.size(), 3);
  EXPECT_GT(sentences[0].score, sentences[2].score);
}

}  // namespace
}  // namespace kavrin::wesra
