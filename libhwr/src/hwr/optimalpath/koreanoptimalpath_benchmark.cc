/*
 * Measures how long the path search takes for one Korean line, once with KoreanOptimalPath as it
 * is and once with a variant that forgets its verdicts and gives no bound. The difference shows
 * what remembering and bounds save together. Both read the line that Line builds, and their
 * counters should agree.
 */
#include <benchmark/benchmark.h>

#include <numeric>
#include <string_view>

#include "hwr/optimalpath/koreanoptimalpath.h"
#include "wesra/koreanmorphologyanalyzer.h"

namespace kavrin::hwr {
namespace {

// Twenty syllables without a gap, each with ten candidates.
Recognizer::BlockMatrix Line() {
  constexpr std::u16string_view kText = u"아버지가방에들어가신다고하셔서집으로갔다";
  constexpr std::u16string_view kOthers = u"이그저는을고다서에가";
  Recognizer::BlockMatrix matrix;
  (void)matrix.Resize(kText.size());
  for (uint32_t i = 0; i < kText.size(); ++i) {
    auto& candidates = matrix.At(i, i).candidates;
    candidates.PushBack({WideString(kText.substr(i, 1)), 4000, 0, 0});
    for (uint32_t k = 1; k < 10; ++k) {
      // The second term varies the distances from place to place: for i = 1 and k = 2 the score is
      // 3900 - 274 = 3626. The highest is 3800, so the right syllable stays ahead with 4000.
      const int32_t score = 3900 - static_cast<int32_t>(100 * k + 37 * (i * k % 7));
      candidates.PushBack({WideString(kOthers.substr((i + k) % 10, 1)), score, 0, 0});
    }
  }
  return matrix;
}

// Nothing is remembered by an analyser that is made for each text, which takes 4 µs.
struct ForgettingAnalyzer : ma::KoreanMorphologyAnalyzer {
  // Without this override a clone would be a plain KoreanMorphologyAnalyzer and lose the behaviour
  // below.
  ForgettingAnalyzer* Clone() const override { return new ForgettingAnalyzer; }
  Result AdjustAutoSpacing(const WideString& text, WideString* result) override {
    ma::KoreanMorphologyAnalyzer analyzer;
    (void)analyzer.Initialize();
    return analyzer.AdjustAutoSpacing(text, result);
  }
};
struct ForgettingPath : KoreanOptimalPath {
  using KoreanOptimalPath::KoreanOptimalPath;
  int32_t ComputeScore(bool complete, Segment* segment, int32_t score) override {
    BeginLine();
    return KoreanOptimalPath::ComputeScore(complete, segment, score);
  }
  std::optional<int32_t> BoundScore(const Segment&, int32_t) const override { return std::nullopt; }
};

// The counter tells whether both give the same texts and scores.
template <typename Path, typename Analyzer>
void BM_KoreanLine(benchmark::State& state) {
  lm::Resource resource("", "");
  Context context;
  context.resource = &resource;
  ma::MorphologyAnalyzerManager analyzers;
  (void)analyzers.Register(Analyzer());
  // Made after the context and the analysers, so it is destroyed before them.
  Path path(&context, &analyzers);
  (void)path.Initialize();
  const Recognizer::BlockMatrix line = Line();
  Recognizer::Candidates out;
  for (auto _ : state) {
    out.Clear();
    benchmark::DoNotOptimize(path.Run(line, &out));
  }
  // Reads the last run, as out is emptied at the start of each. Code units and scores go into one
  // number, so a mere change in order doesn't show.
  state.counters["sum"] = std::accumulate(out.begin(), out.end(), 0.0, [](double sum, const auto& candidate) {
    for (const WideChar unit : candidate.text) sum += unit;
    return sum + candidate.score;
  });
}
BENCHMARK(BM_KoreanLine<KoreanOptimalPath, ma::KoreanMorphologyAnalyzer>)->Unit(benchmark::kMillisecond);
BENCHMARK(BM_KoreanLine<ForgettingPath, ForgettingAnalyzer>)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kavrin::hwr
