#include "lm/morphemetagger.h"

#include <gtest/gtest.h>

#include "lm/preprocess.h"
#include "lm/testlattice.h"

namespace kavrin::lm {
namespace {

// Takes placeholders apart and makes a noun of everything else; "?" fails.
class Nouns : public ma::MorphologyAnalyzer {
 public:
  Nouns* Clone() const override { return new Nouns; }
  Result Analysis(const WideString& text, WideString* result) override {
    // Fails before anything is written to result, so the tagger has to fall back on the word
    // itself.
    if (text == u"?") return kOutOfRange;
    *result = text == u"<num>" ? u"</q\tnum/N\t>/q" : text == u"<jaso>" ? u"</q\tjaso/N\t>/q" : (text + u"/N").CStr();
    return kSuccess;
  }
  Result AdjustAutoSpacing(const WideString&, WideString*) override { return kNotSupported; }
};

TEST(MorphemeTagger, AnalysesTheWordsOfTheLattice) {
  ma::MorphologyAnalyzerManager nouns;
  EXPECT_EQ(nouns.Register(Nouns()), kSuccess);
  const ma::MorphologyAnalyzerManager nobody;
  const struct {
    const ma::MorphologyAnalyzerManager* manager;
    std::u16string_view text;
    std::string_view lattice;
    std::string_view morphemes;  // behind what was there
    // Failure shows only when the last word fails: "? a" succeeds, "a ?" doesn't.
    Result result;
  } cases[] = {
      {&nouns, u"a <num> <jaso>", "a/N,<num>,<jaso>", "old,a/N,<num>,<jaso>", kSuccess},
      {&nouns, u"? a", "?,a/N", "old,?,a/N", kSuccess},
      {&nouns, u"a ?", "a/N,?", "old,a/N,?", kOutOfRange},
      {&nouns, u"", "", "old", kSuccess},
      {&nobody, u"a <num>", "a,<num>", "a,<num>", kSuccess},
      {nullptr, u"a <num>", "a,<num>", "a,<num>", kSuccess},
  };
  for (const auto& c : cases) {
    Context context;
    FillLattice(&context, {{{u"b", 0}}, {{c.text, 0}}}, kRecognitionScore);
    Node& node = context.GetNodeData()[1].front();
    // The tagger reads the words of a node, not its text, so they have to be cut first.
    PreProcess::Separate(node);
    const MorphemeTagger tagger(c.manager);
    Node morphemes;
    // With an analyser, results are appended behind this word; without one, the copy replaces it.
    morphemes.task.words.PushBack(u"old");
    // This has to come before Run, which overwrites the words of the same node.
    EXPECT_EQ(tagger.GetMorpheme(node.task.words, morphemes.task.words), c.result);
    EXPECT_EQ(WordsOf(morphemes), c.morphemes);

    CorrectorManager correctors;
    EXPECT_EQ(correctors.Register(tagger), kSuccess);
    EXPECT_EQ(correctors.Find(MorphemeTagger::kId)->Run(context), c.result);
    EXPECT_EQ(WordsOf(node), c.lattice);
  }
}

TEST(MorphemeTagger, PutsPlaceholdersTogether) {
  constexpr std::u16string_view kWithTab = u"</q\tnum/N\t>/q\t";
  constexpr std::u16string_view kAtEnd = u"</q\tnum/N\t>/q";
  // In the third row the first match is at 4: "a/N" and "<num>" go out, and the search continues
  // at "b/N". The tabs on both sides of a placeholder disappear. The fourth row has no tab at its
  // end, so the longer pattern doesn't occur.
  const struct {
    std::u16string_view pattern;
    std::u16string_view source;
    std::string_view result;
    bool replaced;
  } cases[] = {
      {kAtEnd, kAtEnd, "<num>", true},
      {kAtEnd, u"x/N\t</q\tnum/N\t>/q", "x/N<num>", true},
      {kWithTab, u"a/N\t</q\tnum/N\t>/q\tb/N\t</q\tnum/N\t>/q\tc/N", "a/N<num>b/N<num>c/N", true},
      {kWithTab, kAtEnd, "</q\tnum/N\t>/q", false},
      {kAtEnd, u"", "", false},
      {u"", u"a/N", "a/N", false},
  };
  for (const auto& c : cases) {
    // The old content must not survive, even when nothing is replaced.
    WideString result = u"old";
    EXPECT_EQ(MorphemeTagger::ReverseTag(c.pattern, u"<num>", c.source, result), c.replaced) << c.result;
    EXPECT_EQ(Narrow(result), c.result);
  }
}

}  // namespace
}  // namespace kavrin::lm
