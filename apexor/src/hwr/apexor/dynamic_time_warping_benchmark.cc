// One character against 2,500 templates: the plain matching and the shipped one on the same inks.
//
//   apexor_benchmark --benchmark_filter=Matching
//
// The column `ratio` tells how many times as fast the shipped one is. With SCRB_INK set to an .ink file, its letters
// are matched as well.

#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdlib>

#include "common/ink_file.h"
#include "hwr/apexor/classifier.h"
#include "hwr/apexor/plain_matching.h"
#include "hwr/apexor/test_image.h"
#include "hwr/apexor/test_letters.h"

namespace SCRB {
namespace {

constexpr uint32_t kTemplates = 2500;
constexpr size_t kInks = 200;

// Gives an empty list when the file can't be read, which MatchingFile takes as a reason to skip.
// Coordinates below zero are raised to 0 first, since the cast to 16 bits would turn -1 into
// 65535.
std::vector<Ink> ReadInks(const char* path) {
  std::vector<models::InkSample> samples;
  std::vector<Ink> inks;
  if (!models::ReadInk(path, &samples)) return inks;
  for (const models::InkSample& sample : samples) {
    Ink ink;
    for (const models::InkStroke& points : sample.strokes) {
      Ink::Stroke stroke;
      for (const auto& [x, y] : points) {
        stroke.m_points.push_back({static_cast<uint16_t>(std::max(x, 0)), static_cast<uint16_t>(std::max(y, 0))});
      }
      ink.m_strokes.push_back(std::move(stroke));
    }
    inks.push_back(std::move(ink));
  }
  return inks;
}

// The same ink with every point moved a little.
Ink Shake(const Ink& ink, TestLetters* random) {
  Ink shaken = ink;
  for (Ink::Stroke& stroke : shaken.m_strokes) {
    for (tagPoint& point : stroke.m_points) {
      // The sum is an int, so it can go below zero before the cast: an x of 5 moved by -12 gives
      // -7 and becomes 0.
      point.x = static_cast<uint16_t>(std::max(point.x + random->Number(-12, 12), 0));
      point.y = static_cast<uint16_t>(std::max(point.y + random->Number(-12, 12), 0));
    }
  }
  return shaken;
}

// Runs both ways on the same ink in every round and stops at the first difference, so a ratio is
// only shown for equal results.
void Match(benchmark::State& state, Context* context, const vector<Ink>& templates, std::vector<Ink>& inks) {
  const std::vector<uint8_t> image = MakeTemplateImage(templates, {});
  TemplateMatchingContext* matching = context->GetClassifierContext();
  if (matching->SetTemplate(image.data(), static_cast<uint32_t>(image.size())) != kSuccess) {
    return state.SkipWithError("the templates were refused");
  }
  PlainMatching plain(context);
  PreClassifierManager first(context);
  ClassifierManager second(context);
  using Clock = std::chrono::steady_clock;
  Clock::duration plainTime{}, time{};
  size_t runs = 0;
  for (auto _ : state) {
    // The inks are taken in turn and start over after the last one, however many rounds the
    // library asks for.
    Ink& ink = inks[runs++ % inks.size()];
    const auto start = Clock::now();
    std::vector<TemplateDistance> expected = plain.Run(ink);
    const auto middle = Clock::now();
    (void)first.Run(&ink);
    (void)second.Run(&ink);
    const auto end = Clock::now();
    plainTime += middle - start;
    time += end - middle;
    // Only the shipped way's time is reported, which is why the benchmarks are registered with
    // manual time. The plain way's time goes into the counters alone.
    state.SetIterationTime(std::chrono::duration<double>(end - middle).count());
    // The plain list is cut to the number of candidates before it is compared with the shipped
    // one.
    expected.resize(std::min<size_t>(expected.size(), context->m_value.max_candidates));
    if (!std::equal(expected.begin(), expected.end(), matching->m_results.begin(), matching->m_results.end())) {
      return state.SkipWithError("the results differ");
    }
  }
  state.counters["plain_us"] = std::chrono::duration<double, std::micro>(plainTime).count() / runs;
  // A ratio of 2 means that the plain way took twice as long.
  state.counters["ratio"] = std::chrono::duration<double>(plainTime) / std::chrono::duration<double>(time);
}

void MatchingLetters(benchmark::State& state) {
  Context context(2, 1);
  TestLetters letters(&context, 60, static_cast<int>(state.range(0)), 1);
  vector<Ink> templates;
  std::vector<Ink> inks;
  for (uint32_t i = 0; i < kTemplates; ++i) templates.push_back(letters.Write(i));
  for (uint32_t i = 0; i < kInks; ++i) inks.push_back(letters.Write(i));
  Match(state, &context, templates, inks);
}
BENCHMARK(MatchingLetters)->ArgName("max_strokes")->Arg(1)->Arg(3)->UseManualTime()->Unit(benchmark::kMicrosecond);

void MatchingFile(benchmark::State& state) {
  const std::vector<Ink> raw = ReadInks(std::getenv("SCRB_INK"));
  if (raw.empty()) return state.SkipWithError("SCRB_INK names no file with ink");
  Context context(2, 1);
  TestLetters random(&context, 0, 1, 1);
  vector<Ink> templates;
  std::vector<Ink> inks;
  // Steps of 7 mix the file's order. With 10 letters the picks are 0, 7, 4, 1, 8, 5, 2, 9, 6, 3
  // and then 0 again, each shaken anew.
  for (uint32_t i = 0; i < kTemplates + kInks; ++i) {
    Ink ink = Shake(raw[i * 7 % raw.size()], &random);
    // Shaking comes before normalizing, so the templates and the inks to match differ as
    // separately written ones would.
    Normalize(&context, &ink);
    if (i < kTemplates) {
      templates.push_back(ink);
    } else {
      inks.push_back(std::move(ink));
    }
  }
  Match(state, &context, templates, inks);
}
// Registers while the program's static objects are set up. Without the variable the && stops early
// and the benchmark isn't in the list at all.
const bool kWithFile =
    std::getenv("SCRB_INK") != nullptr &&
    benchmark::RegisterBenchmark("MatchingFile", MatchingFile)->UseManualTime()->Unit(benchmark::kMicrosecond) !=
        nullptr;

}  // namespace
}  // namespace SCRB
