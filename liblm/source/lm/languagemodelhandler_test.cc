#include "lm/languagemodelhandler.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "spaceconcat.h"
#include "support/failing_allocator.h"
#include "support/log_recorder.h"
#include "support/model_file.h"
#include "testlattice.h"

namespace kavrin::lm {
namespace {

using L = LanguageRange;

LanguageRangeMap Languages(std::initializer_list<L::Language> languages) {
  LanguageRangeMap map;
  for (const auto language : languages) map.Insert({language, {language}});
  return map;
}

TEST(LanguageModelHandler, PrimaryLanguage) {
  const struct {
    LanguageRangeMap languages;
    L::Language primary;
  } cases[] = {
      {Languages({}), L::kNone},
      {Languages({L::kGerman, L::kFrench}), L::kFrench},
      {Languages({L::kKorean, L::kEnglish, L::kGerman}), L::kKorean},
      {Languages({L::kChinese, L::kKorean}), L::kKorean},
      {Languages({L::kThai, L::kKorean}), L::kThai},
  };
  for (const auto& c : cases) EXPECT_EQ(PrimaryLanguage(c.languages), c.primary);
}

TEST(LanguageModelHandler, RanksCandidatesOfALine) {
  LanguageModelHandler handler;
  const int data[3] = {};
  // Twice: nothing of the first line or language stays.
  for (const auto& [language, words] : {std::pair(L::kEnglish, "U,S"), std::pair(L::kGerman, "U.S.")}) {
    EXPECT_EQ(handler.SetLanguageMap(Languages({language})), kSuccess);
    handler.Clear();
    EXPECT_EQ(handler.InsertWord(), kSuccess);
    EXPECT_EQ(handler.InsertCand(u"a ", 4, &data[0]), kSuccess);
    EXPECT_EQ(handler.InsertWord(), kSuccess);
    EXPECT_EQ(handler.InsertCand(u"b", 4, &data[1]), kSuccess);
    EXPECT_EQ(handler.InsertCand(u"U.S.", 5, &data[2]), kSuccess);
    EXPECT_EQ(handler.Lookup(), kSuccess);
    List<Path> paths;
    EXPECT_EQ(handler.GetPath(paths), kSuccess);
    EXPECT_EQ(PathsOf(paths), "a b:0 a U.S.:0");
    Node& last = paths.back().back();
    EXPECT_EQ(last.data, &data[2]);
    EXPECT_EQ(last.score[kRecognitionScore], 5);
    EXPECT_EQ(WordsOf(last), words);

    EXPECT_EQ(handler.GetPath(handler.context().GetPathList()), kSuccess);
    EXPECT_EQ(handler.context().GetPathList().size(), 2u);
    handler.Clear();
    EXPECT_EQ(handler.Lookup(), kSuccess);
    handler.GetPath(paths);
    EXPECT_TRUE(paths.empty());
  }
}

struct Failing : Corrector {
  static constexpr int32_t kId = 99;
  Failing* Clone() const override { return new Failing(*this); }
  Result Run(Context&) override { return kOutOfRange; }
};

TEST(LanguageModelHandler, RunsWhatIsRegistered) {
  LanguageModelHandler handler;
  EXPECT_EQ(handler.SetLanguageMap(Languages({L::kEnglish})), kSuccess);
  ASSERT_EQ(handler.postprocesses().Register(SpaceConcat()), kSuccess);
  for (const char16_t* text : {u"so", u"it 's"}) {
    handler.InsertWord();
    EXPECT_EQ(handler.InsertCand(text, 4, nullptr), kSuccess);
  }
  EXPECT_EQ(handler.Lookup(), kSuccess);
  EXPECT_EQ(PathsOf(handler.context().GetPathList()), "soit's:0 soit's:0");

  ASSERT_EQ(handler.correctors().Register(Failing()), kSuccess);
  EXPECT_EQ(handler.Lookup(), kFailed);
}

TEST(LanguageModelHandler, CallsOutOfOrder) {
  support::LogRecorder log;
  LanguageModelHandler handler;
  EXPECT_EQ(handler.InsertCand(u"a", 1, nullptr), kFailed);
  EXPECT_TRUE(log.Has("Node table is empty.\n"));
  EXPECT_EQ(handler.InsertWord(), kSuccess);
  EXPECT_EQ(handler.InsertWord(), kSuccess);
  EXPECT_TRUE(log.Has("Last andidate list is empty.\n"));
  EXPECT_EQ(handler.context().GetNodeData().size(), 1u);
  // No languages yet, so no search.
  EXPECT_EQ(handler.Lookup(), kFailed);
}

TEST(LanguageModelHandler, KeepsNoModelDataOfReleasedFiles) {
  std::string directory = testing::TempDir() + "handlerXXXXXX";
  ASSERT_NE(mkdtemp(directory.data()), nullptr);
  directory += '/';
  const support::ModelFile file{
      L::kEnglish,
      1,
      {{L::kEnglish, Resource::kKavrin, Resource::kLanguageModel, Resource::kNgramModel, {std::byte{7}}}}};
  ASSERT_TRUE(support::WriteFile(directory + "en.hdb", support::ModelFileImage(file)));

  LanguageModelHandler handler;
  handler.resource().set_static_path(directory.c_str());
  const auto& blocks = handler.context().GetDBMap();
  for (const auto language : {L::kEnglish, L::kEnglish, L::kGerman}) {
    handler.resource().Release();
    handler.SetLanguageMap(Languages({language}));
    ASSERT_EQ(blocks.size(), language == L::kEnglish ? 1u : 0u);
    if (!blocks.empty()) {
      EXPECT_EQ(*blocks.Nth(0).second.data, 7);
    }
  }
  std::filesystem::remove_all(directory);
}

TEST(LanguageModelHandler, SurvivesAnExhaustedHeap) {
  const auto languages = Languages({L::kEnglish});
  const int failures = support::ForEachFailedAllocation([&languages](int n) {
    LanguageModelHandler handler;
    handler.SetLanguageMap(languages);
    for (int word = 0; word < 2; ++word) {
      if (handler.InsertWord() != kSuccess || handler.InsertCand(u"a b", 1, nullptr) != kSuccess) return;
    }
    const Result result = handler.Lookup();
    List<Path> paths;
    handler.GetPath(paths);
    EXPECT_TRUE(result == kSuccess || paths.empty()) << "allocation " << n;
  });
  EXPECT_GT(failures, 10);
}

}  // namespace
}  // namespace kavrin::lm
