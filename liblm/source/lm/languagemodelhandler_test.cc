/*
 * Drives the handler as a caller would: set the languages, insert positions and candidates, look
 * up, fetch the paths. The tests check what is kept between lines and languages, what happens when
 * calls come in the wrong order or a processor fails, and that model data and memory failures
 * leave nothing stale behind. Expected paths are written as text with their scores.
 */
#include "lm/languagemodelhandler.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "common/model_file.h"
#include "lm/spaceconcat.h"
#include "lm/testlattice.h"
#include "support/failing_allocator.h"
#include "support/log_recorder.h"

namespace kavrin::lm {
namespace {

LanguageRangeMap Languages(std::initializer_list<LanguageRange::Language> languages) {
  LanguageRangeMap map;
  for (const auto language : languages) map.Insert({language, {language}});
  return map;
}

// Neither the first nor the last language inserted wins as such: French comes before German,
// Korean before Chinese and English, and Thai before Korean.
TEST(LanguageModelHandler, PrimaryLanguage) {
  const struct {
    LanguageRangeMap languages;
    LanguageRange::Language primary;
  } cases[] = {
      {Languages({}), LanguageRange::kNone},
      {Languages({LanguageRange::kGerman, LanguageRange::kFrench}), LanguageRange::kFrench},
      {Languages({LanguageRange::kKorean, LanguageRange::kEnglish, LanguageRange::kGerman}), LanguageRange::kKorean},
      {Languages({LanguageRange::kChinese, LanguageRange::kKorean}), LanguageRange::kKorean},
      {Languages({LanguageRange::kThai, LanguageRange::kKorean}), LanguageRange::kThai},
  };
  for (const auto& c : cases) EXPECT_EQ(PrimaryLanguage(c.languages), c.primary);
}

TEST(LanguageModelHandler, RanksCandidatesOfALine) {
  LanguageModelHandler handler;
  // Only the addresses matter, to tell which candidate a node came from.
  const int data[3] = {};
  // Twice: nothing of the first line or language stays.
  for (const auto& [language, words] :
       {std::pair(LanguageRange::kEnglish, "U,S"), std::pair(LanguageRange::kGerman, "U.S.")}) {
    // English splits "U.S." into two words and German keeps it as one, so the second round fails
    // if the English rules stay registered.
    EXPECT_EQ(handler.SetLanguageMap(Languages({language})), kSuccess);
    EXPECT_EQ(handler.Clear(), kSuccess);
    EXPECT_EQ(handler.InsertWord(), kSuccess);
    EXPECT_EQ(handler.InsertCand(u"a ", 4, &data[0]), kSuccess);
    EXPECT_EQ(handler.InsertWord(), kSuccess);
    EXPECT_EQ(handler.InsertCand(u"b", 4, &data[1]), kSuccess);
    EXPECT_EQ(handler.InsertCand(u"U.S.", 5, &data[2]), kSuccess);
    EXPECT_EQ(handler.Lookup(), kSuccess);
    List<Path> paths;
    EXPECT_EQ(handler.GetPath(paths), kSuccess);
    // The first path takes the first candidates, the second is what the search found. The
    // recognition scores 4 and 5 do not enter the path scores.
    EXPECT_EQ(PathsOf(paths), "a b:0 a U.S.:0");
    Node& last = paths.back().back();
    EXPECT_EQ(last.data, &data[2]);
    EXPECT_EQ(last.score[kRecognitionScore], 5);
    EXPECT_EQ(WordsOf(last), words);

    // Handing in the context's own list must leave both paths in it.
    EXPECT_EQ(handler.GetPath(handler.context().GetPathList()), kSuccess);
    EXPECT_EQ(handler.context().GetPathList().size(), 2u);
    EXPECT_EQ(handler.Clear(), kSuccess);
    EXPECT_EQ(handler.Lookup(), kSuccess);
    // The list still holds the old paths here, so GetPath has to overwrite them with the empty
    // result.
    EXPECT_EQ(handler.GetPath(paths), kSuccess);
    EXPECT_TRUE(paths.empty());
  }
}

struct Failing : Corrector {
  static constexpr int32_t kId = 99;
  Failing* Clone() const override { return new Failing(*this); }
  // Differs from kFailed on purpose: Lookup reports a failed corrector as kFailed, whatever its
  // own result was.
  Result Run(Context&) override { return kOutOfRange; }
};

TEST(LanguageModelHandler, RunsWhatIsRegistered) {
  LanguageModelHandler handler;
  EXPECT_EQ(handler.SetLanguageMap(Languages({LanguageRange::kEnglish})), kSuccess);
  // Must follow SetLanguageMap, which empties the postprocesses.
  ASSERT_EQ(handler.postprocesses().Register(SpaceConcat()), kSuccess);
  for (const char16_t* text : {u"so", u"it 's"}) {
    EXPECT_EQ(handler.InsertWord(), kSuccess);
    EXPECT_EQ(handler.InsertCand(text, 4, nullptr), kSuccess);
  }
  EXPECT_EQ(handler.Lookup(), kSuccess);
  // The spaces are gone both between the words and inside "it 's". With one candidate each, both
  // paths are the same.
  EXPECT_EQ(PathsOf(handler.context().GetPathList()), "soit's:0 soit's:0");

  ASSERT_EQ(handler.correctors().Register(Failing()), kSuccess);
  EXPECT_EQ(handler.Lookup(), kFailed);
}

TEST(LanguageModelHandler, CallsOutOfOrder) {
  support::LogRecorder log;
  LanguageModelHandler handler;
  EXPECT_EQ(handler.InsertCand(u"a", 1, nullptr), kFailed);
  // The whole text is compared, so a message in the handler cannot change without this test.
  EXPECT_TRUE(log.Has("Node table is empty.\n"));
  EXPECT_EQ(handler.InsertWord(), kSuccess);
  // The first position is still empty, so this call succeeds without adding another, and the size
  // below stays 1.
  EXPECT_EQ(handler.InsertWord(), kSuccess);
  EXPECT_TRUE(log.Has("Last andidate list is empty.\n"));
  EXPECT_EQ(handler.context().GetNodeData().size(), 1u);
  // No languages yet, so no search.
  EXPECT_EQ(handler.Lookup(), kFailed);
}

TEST(LanguageModelHandler, KeepsNoModelDataOfReleasedFiles) {
  std::string directory = testing::TempDir() + "handlerXXXXXX";
  ASSERT_NE(mkdtemp(directory.data()), nullptr);
  // Added only now because mkdtemp needs the six X at the very end of its template.
  directory += '/';
  const support::ModelFile file{
      LanguageRange::kEnglish,
      1,
      {{LanguageRange::kEnglish, Resource::kKavrin, Resource::kLanguageModel, Resource::kNgramModel, {std::byte{7}}}}};
  ASSERT_TRUE(support::WriteFile(directory + "en.hdb", support::ModelFileImage(file)));

  LanguageModelHandler handler;
  handler.resource().set_static_path(directory.c_str());
  const auto& blocks = handler.context().GetDBMap();
  // English twice checks that a block of the released image is replaced; German then checks that
  // none is left.
  for (const auto language : {LanguageRange::kEnglish, LanguageRange::kEnglish, LanguageRange::kGerman}) {
    handler.resource().Release();
    EXPECT_EQ(handler.SetLanguageMap(Languages({language})), kSuccess);
    ASSERT_EQ(blocks.size(), language == LanguageRange::kEnglish ? 1u : 0u);
    if (!blocks.empty()) {
      // Reads the byte through the block, which must point into the image loaded last.
      EXPECT_EQ(*blocks.Nth(0).second.data, 7);
    }
  }
  std::filesystem::remove_all(directory);
}

TEST(LanguageModelHandler, SurvivesAnExhaustedHeap) {
  // Built outside the callback, so that its own allocations are not among those that fail.
  const auto languages = Languages({LanguageRange::kEnglish});
  const int failures = support::ForEachFailedAllocation([&languages](int n) {
    LanguageModelHandler handler;
    if (handler.SetLanguageMap(languages) != kSuccess) return;
    for (int word = 0; word < 2; ++word) {
      // A step that reports the failure ends the round; one that claims success must allow the
      // rest to run.
      if (handler.InsertWord() != kSuccess || handler.InsertCand(u"a b", 1, nullptr) != kSuccess) return;
    }
    const Result result = handler.Lookup();
    List<Path> paths;
    EXPECT_EQ(handler.GetPath(paths), kSuccess);
    // A failed lookup may not leave half a result behind.
    EXPECT_TRUE(result == kSuccess || paths.empty()) << "allocation " << n;
  });
  // Guards against a loop that ends early and so tests next to nothing.
  EXPECT_GT(failures, 10);
}

}  // namespace
}  // namespace kavrin::lm
