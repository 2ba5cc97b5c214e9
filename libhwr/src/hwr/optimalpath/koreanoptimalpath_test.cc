/*
 * Feeds small matrices of candidates to the path and compares the texts and scores that come out.
 * Read puts one block per cell on the matrix's diagonal, and the cells' left edges decide how wide
 * the gaps are. A fake analyser with a simple rule makes the division into words predictable; the
 * last test goes through the engine with a real one. Expected scores are means over the
 * candidates, less penalties and halved for refused words.
 */
#include "hwr/optimalpath/koreanoptimalpath.h"

#include <gtest/gtest.h>

#include <map>
#include <random>

#include "hwr/enginehandler/umberenginehandler.h"
#include "hwr/optimalpath/testkorean.h"
#include "support/failing_allocator.h"
#include "wesra/koreanmorphologyanalyzer.h"

namespace kavrin::hwr {
namespace {

using lm::Resource;
using Readings = std::map<std::u16string, int32_t>;

// Sets a blank behind every 는.
class FakeAnalyzer : public ma::MorphologyAnalyzer {
 public:
  FakeAnalyzer* Clone() const override { return new FakeAnalyzer(*this); }
  Result Analysis(const WideString&, WideString*) override { return kFailed; }
  // The blank is set even at the end of the text, so the path has to cope with one that no word
  // follows. A text with X makes the analysis fail, which must rule that text out.
  Result AdjustAutoSpacing(const WideString& text, WideString* result) override {
    if (text.view().find(u'X') != std::u16string_view::npos) return kFailed;
    result->Clear();
    for (const WideChar unit : text) {
      result->PushBack(unit);
      if (unit == u'는') result->PushBack(u' ');
    }
    return kSuccess;
  }
};

struct Cell {
  int32_t left;
  std::vector<std::pair<const char16_t*, int32_t>> candidates;
};

// The readings of a line of characters 100 units wide and high.
Readings Read(BasicOptimalPath& path, const std::vector<Cell>& cells) {
  Recognizer::BlockMatrix matrix;
  EXPECT_TRUE(matrix.Resize(static_cast<uint32_t>(cells.size())));
  for (uint32_t i = 0; i < cells.size(); ++i) {
    auto& block = matrix.At(i, i);
    block.bound = {cells[i].left, 0, cells[i].left + 100, 100};
    for (const auto& [text, score] : cells[i].candidates) block.candidates.PushBack({WideString(text), score, 0, 0});
  }
  Recognizer::Candidates out;
  EXPECT_EQ(path.Run(matrix, &out), kSuccess);
  Readings readings;
  for (const auto& candidate : out) readings[std::u16string(candidate.text.view())] = candidate.score;
  return readings;
}

TEST(KoreanOptimalPath, PrefersKnownWordsAndSetsSpacesInWideGaps) {
  const std::vector<Cell> school = {{0, {{u"학", 4000}}}, {100, {{u"교", 4000}, {u"고", 4100}}}};
  KoreanModels none;
  Context without = none.Request({});
  KoreanOptimalPath unaided(&without, nullptr);
  EXPECT_EQ(unaided.Initialize(), kSuccess);
  // Without word sets both texts are in doubt: (4000 + 0.6 * 4100) / 2 = 3230 and (4000 + 0.6 *
  // 4000) / 2 = 3200.
  EXPECT_EQ(Read(unaided, school), (Readings{{u"학고", 3230}, {u"학교", 3200}}));

  KoreanModels models;
  Context context = models.AddHash(Resource::kRecognitionVocab, {u"학교"}).Request({});
  KoreanOptimalPath path(&context, nullptr);
  EXPECT_EQ(path.Initialize(), kSuccess);
  EXPECT_EQ(Read(path, school), (Readings{{u"학교", 4000}, {u"학고", 3230}}));
  // Blocks are 100 wide and high, so a gap has to exceed 70 to count as wide.
  for (const int32_t gap : {70, 71}) {
    std::vector<Cell> cells = school;
    cells.push_back({200 + gap, {{u"집", 4000}}});
    // 학교 costs nothing, but 학교집 is unknown: (4000 + 4000 + 2400) / 3 = 3466. With the blank, 학교 is
    // a word of its own and the single 집 isn't doubted, which leaves 4000.
    Readings expected{{u"학교집", 3466}, {u"학고집", 2953}};
    if (gap == 71) expected.insert({{u"학교 집", 4000}, {u"학고 집", 3615}});
    EXPECT_EQ(Read(path, cells), expected);
  }
}

TEST(KoreanOptimalPath, FailsOrKnowsWordsWithoutMemory) {
  for (int n = 1, result = kOutOfMemory; result != kSuccess; ++n) {
    KoreanModels models;
    Context context = models.AddHash(Resource::kRecognitionVocab, {u"학교"}).Request({});
    KoreanOptimalPath path(&context, nullptr);
    {
      // Lives for this block alone, so that Read has memory again.
      const support::FailingAllocator allocator(n, true);
      result = path.Initialize();
    }
    const std::vector<Cell> school = {{0, {{u"학", 4000}}}, {100, {{u"교", 4000}}}};
    if (result == kSuccess) {
      // Success must mean that the vocabulary is loaded; without it the reading would come out at
      // 3200.
      EXPECT_EQ(Read(path, school), (Readings{{u"학교", 4000}})) << n;
    }
  }
}

TEST(KoreanOptimalPath, JudgesTheWordsThatTheAnalyzerSees) {
  KoreanModels models;
  Context context = models.AddHash(Resource::kRecognitionVocab, {u"나는", u"가"}).Request({});
  ma::MorphologyAnalyzerManager analyzers;
  EXPECT_EQ(analyzers.Register(FakeAnalyzer()), kSuccess);
  KoreanOptimalPath path(&context, &analyzers);
  EXPECT_EQ(path.Initialize(), kSuccess);
  // The whole text is one candidate of 1000, so penalties add up on it: 너는가가 holds two unknown
  // words and loses 0.8, while aB는aB는 holds two refused ones and is halved twice. hell0 loses 0.05
  // more than hello for its last digit.
  const struct {
    const char16_t* text;
    int32_t score;  // of 1000
  } cases[] = {
      {u"나는", 1000},    {u"나는나는", 1000}, {u"나는가", 1000},  {u"나는가가", 600},
      {u"너는가가", 200}, {u"나는aB", 500},    {u"aB는aB는", 250}, {u"X", BasicOptimalPath::kInfinite},
      {u"hello", 600},    {u"hell0", 550},
  };
  for (const auto& c : cases) {
    const Readings expected = c.score == BasicOptimalPath::kInfinite ? Readings{} : Readings{{c.text, c.score}};
    EXPECT_EQ(Read(path, {{0, {{c.text, 1000}}}}), expected) << testing::PrintToString(c.text);
  }
}

// Asked for each text anew, and for those of all paths, the path says the same.
TEST(KoreanOptimalPath, RemembersVerdictsAsTheyWere) {
  struct Forgetting : KoreanOptimalPath {
    using KoreanOptimalPath::KoreanOptimalPath;
    int32_t ComputeScore(bool complete, Segment* segment, int32_t score) override {
      // Empties the tables before each score, so that no verdict from an earlier text can be used.
      BeginLine();
      return KoreanOptimalPath::ComputeScore(complete, segment, score);
    }
    std::optional<int32_t> BoundScore(const Segment&, int32_t) const override { return std::nullopt; }
  };
  KoreanModels models;
  Context context = models.AddHash(Resource::kRecognitionVocab, {u"나는", u"가나", u"A가"}).Request({});
  ma::MorphologyAnalyzerManager analyzers;
  EXPECT_EQ(analyzers.Register(FakeAnalyzer()), kSuccess);
  KoreanOptimalPath remembering(&context, &analyzers);
  Forgetting forgetting(&context, &analyzers);
  EXPECT_EQ(remembering.Initialize(), kSuccess);
  (void)forgetting.Initialize();
  // The fixed seed gives the same lines in each run, as the standard lays down the output of
  // mt19937.
  std::mt19937 random(1);
  for (int line = 0; line < 30; ++line) {
    std::vector<Cell> cells(1 + random() % 9);
    int32_t left = 0;
    for (Cell& cell : cells) {
      // Neighbours are 0 or 80 units apart; 80 is above the limit of 70, so both narrow and wide
      // gaps can occur.
      cell.left = left += 100 + static_cast<int32_t>(random() % 2) * 80;
      for (const char16_t* text : {u"가", u"나", u"는", u"1", u"는a"}) {
        if (random() % 2 == 0) cell.candidates.push_back({text, static_cast<int32_t>(random() % 5001)});
      }
      // X fails in the fake analyser, so such a cell brings failed verdicts into the comparison.
      if (cell.candidates.empty()) cell.candidates.push_back({u"X", 5000});
    }
    EXPECT_EQ(Read(remembering, cells), Read(forgetting, cells));
  }
}

// Through the engine, while languages change and somebody else has an analyser too.
TEST(KoreanOptimalPath, WorksAfterAChangeOfLanguage) {
  struct Engine : UmberEngineHandler {
    BasicOptimalPath* path() { return stages_->optimal_path.get(); }
  };
  KoreanModels models;
  models.AddHash(Resource::kRecognitionVocab, {u"버지가", u"가신다"});  // 방에 is in doubt
  ma::KoreanMorphologyAnalyzer other;
  ASSERT_EQ(other.Initialize(), kSuccess);
  Engine engine;
  ASSERT_EQ(engine.Initialize(), kSuccess);
  engine.set_resource_path(models.directory().c_str());
  for (const auto language : {lm::LanguageRange::kKorean, lm::LanguageRange::kEnglish, lm::LanguageRange::kKorean}) {
    lm::LanguageRangeMap languages;
    languages.Insert({language, {language}});
    ASSERT_EQ(engine.set_range(languages), kSuccess);
    (void)engine.Update();  // the models have no letters
    if (language != lm::LanguageRange::kKorean) continue;
    ASSERT_NE(engine.path(), nullptr);
    // Taken as one word, the run ends in the known 가신다 and would keep 1000. The 600 shows that the
    // analyser has set 방에 apart, whose unknown ending costs 0.4.
    EXPECT_EQ(Read(*engine.path(), {{0, {{u"아버지가방에들어가신다", 1000}}}}),
              (Readings{{u"아버지가방에들어가신다", 600}}));
  }
  // The analyser outside the engine must still work after the engine has changed its languages.
  WideString spaced;
  EXPECT_EQ(other.AdjustAutoSpacing(u"아버지가방에들어가신다", &spaced), kSuccess);
  EXPECT_EQ(spaced.view(), u"아버지가 방에 들어가신다");
}

}  // namespace
}  // namespace kavrin::hwr
