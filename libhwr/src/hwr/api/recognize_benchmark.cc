// How long SCRBRecognize takes for a character, a word and a line of writing, with a model folder of your own:
//
//   build_models /tmp/models ink
//   SCRB_MODELS=/tmp/models SCRB_INK=ink/latin.ink hwr_benchmark --benchmark_filter=Recognize

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <sstream>
#include <string>
#include <vector>

#include "scrb/scrb.h"

namespace {

struct Point {
  int x, y;
};
using Strokes = std::vector<std::vector<Point>>;

// The small letters of an ink file. A line is: text, TAB, writer, TAB, strokes; " | " separates strokes, a point is
// x,y.
std::vector<Strokes> ReadLetters(const char* path) {
  std::vector<Strokes> letters;
  std::ifstream file(path == nullptr ? "" : path);
  for (std::string line; std::getline(file, line);) {
    if (line.size() < 2 || line[0] < 'a' || line[0] > 'z' || line[1] != '\t') continue;
    std::istringstream words(line.substr(line.rfind('\t') + 1));
    Strokes strokes(1);
    for (std::string word; words >> word;) {
      Point point;
      if (word == "|") strokes.emplace_back();
      if (std::sscanf(word.c_str(), "%d,%d", &point.x, &point.y) == 2) strokes.back().push_back(point);
    }
    letters.push_back(strokes);
  }
  return letters;
}

// Letters side by side at a fifth of their size: `words` of them with `strokes` strokes each.
Strokes WriteWords(const std::vector<Strokes>& letters, size_t words, size_t strokes) {
  constexpr int kScale = 5;
  Strokes line;
  size_t next = 0;
  int left = 10;
  for (size_t word = 1; word <= words; ++word, left += 40) {
    while (line.size() < word * strokes) {
      const Strokes& letter = letters[next++ * 7 % letters.size()];
      int first = INT32_MAX, last = INT32_MIN;
      for (const auto& stroke : letter) {
        for (const Point& p : stroke) {
          first = std::min(first, p.x);
          last = std::max(last, p.x);
        }
      }
      for (const auto& stroke : letter) {
        line.emplace_back();
        for (const Point& p : stroke) line.back().push_back({left + (p.x - first) / kScale, p.y / kScale});
      }
      left += (last - first) / kScale + 12;
    }
  }
  return line;
}

// Recognises the inks in turn. Only the call itself counts.
void Recognize(benchmark::State& state, int mode, const std::vector<Strokes>& inks) {
  const char* models = std::getenv("SCRB_MODELS");
  if (models == nullptr || inks.empty()) return state.SkipWithError("SCRB_MODELS and SCRB_INK name no models and ink");
  SCRBCreate();
  SCRBSetExternalResourcePath(models);
  SCRBSetting setting = SCRBCreateSettingObject();
  SCRBAddLanguage(setting, 0, 0);
  SCRBSetRecognitionMode(setting, mode);
  SCRBSetAttribute(setting);
  SCRBInk ink = SCRBCreateInkObject();
  SCRBResult result = SCRBCreateResultObject();
  const auto write = [&](const Strokes& strokes) {
    SCRBInkClear(ink);
    for (const auto& stroke : strokes) {
      for (const Point& p : stroke) SCRBAddPoint(ink, p.x, p.y);
      SCRBEndStroke(ink);
    }
  };
  write(inks[0]);
  if (SCRBRecognize(ink, result) != SCRB_OK) state.SkipWithError("nothing was recognised");  // loads the models
  size_t next = 0;
  for (auto _ : state) {
    write(inks[next++ % inks.size()]);
    const auto start = std::chrono::steady_clock::now();
    benchmark::DoNotOptimize(SCRBRecognize(ink, result));
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  }
  SCRBDestroyResultObject(result);
  SCRBDestroyInkObject(ink);
  SCRBDestroySettingObject(setting);
  SCRBClose();
}

void RecognizeCharacter(benchmark::State& state) {
  Recognize(state, SCRB_SINGLE_CHARACTER, ReadLetters(std::getenv("SCRB_INK")));
}
BENCHMARK(RecognizeCharacter)->UseManualTime()->Unit(benchmark::kMicrosecond);

// Words of ten strokes.
void RecognizeWords(benchmark::State& state) {
  const std::vector<Strokes> letters = ReadLetters(std::getenv("SCRB_INK"));
  std::vector<Strokes> inks;
  if (!letters.empty()) inks.push_back(WriteWords(letters, static_cast<size_t>(state.range(0)), 10));
  Recognize(state, SCRB_MULTI_CHARACTER, inks);
}
BENCHMARK(RecognizeWords)->ArgName("words")->Arg(1)->Arg(5)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace
