// Learns templates of the template matcher from many people's letters:
//
//   learn_templates SCRIPT OUTPUT [--apart FOLD] [--shapes SHAPE_NET] {--characters | --words | --drawings} INK_FILE...
//
// SCRIPT is one of those in learning_plan.cc. --characters, --words and --drawings tell what the files behind them
// have: characters that were written on their own, words whose fourth column names the strokes of each letter, or the
// project's drawings. With --apart, those writers of single characters whose number leaves FOLD when it's divided by 5
// stay out, and the program prints what share of their characters is nearest to a template of its own letter.
// --shapes names a file for the net that knows characters by their looks: there is one for ASCII and one for Hebrew.

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <iterator>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "apexor/learn/shape_learning.h"
#include "apexor/learn/template_learning.h"
#include "apexor/model_plan.h"

namespace {

using namespace models;

struct Source {
  const char* option;
  int first_writer;  // numbers hold within one source
  float share;       // what each sample counts for the net, which is asked about characters on their own
  bool (*read)(const std::string& path, std::vector<InkSample>* samples);
};

bool ReadCharacters(const std::string& path, std::vector<InkSample>* samples) {
  if (!ReadInk(path, samples)) return false;
  for (InkSample& sample : *samples) ScaleCharacter(&sample.strokes);
  return true;
}

constexpr Source kSources[] = {
    {"--characters", 0, 1, ReadCharacters},
    {"--words", 100000, 0.5F, ReadLettersOfWords},
    {"--drawings", 200000, 1, ReadInk},
};
constexpr const Source& kDrawings = kSources[2];

// Appends what the engine can match.
void Load(std::vector<InkSample> inks, const Source& source, const LearningPlan& plan, std::vector<Sample>* samples) {
  InkPreparer preparer(plan.bits);
  for (InkSample& ink : inks) {
    if (ink.text.size() != 1) continue;
    Sample sample;
    sample.letter = ink.text[0];
    sample.type = TypeOf(sample.letter);
    sample.writer = source.first_writer + std::atoi(ink.writer.c_str());
    sample.share = source.share;
    if (&source == &kDrawings) sample.times = plan.drawn;
    sample.strokes = std::move(ink.strokes);
    if (Prepare(sample.strokes, &preparer, &sample.ink)) samples->push_back(std::move(sample));
  }
}

void PrintRates(const std::vector<Sample>& samples, const Competition& competition, const TemplatePool& pool) {
  std::map<uint32_t, std::vector<Sample>> types;
  for (const Sample& sample : samples) types[sample.type].push_back(sample);
  std::printf("%6s %8s %10s %12s   %zu templates\n", "type", "samples", "of type %", "of all %",
              pool.templates().size());
  for (const auto& [type, list] : types) {
    std::printf("%6x %8zu %10.1f %12.1f\n", type, list.size(), 100 * competition.Rate(list, pool, false),
                100 * competition.Rate(list, pool, true));
  }
}

std::vector<InkSample> ToInk(const TemplatePool& pool) {
  std::vector<InkSample> inks;
  for (const LearntTemplate& learnt : pool.templates()) {
    InkSample& ink = inks.emplace_back();
    ink.text = learnt.letter;
    ink.writer = "=";
    uint32_t at = 0;
    for (uint32_t k = 0; k < learnt.strokes; ++k) {
      InkStroke& stroke = ink.strokes.emplace_back();
      for (uint32_t p = 0; p < learnt.sizes[k]; ++p, ++at) {
        stroke.push_back({static_cast<int>(std::lround(learnt.places[at])),
                          static_cast<int>(std::lround(learnt.places[kMostPoints + at]))});
      }
    }
    for (const SCRB::tagPoint& dot : learnt.dots) ink.strokes.push_back({{dot.x, dot.y}});
  }
  return inks;
}

}  // namespace

int main(int argc, char** argv) {
  const LearningPlan* plan = argc > 4 ? FindLearningPlan(argv[1]) : nullptr;
  int apart = -1;
  const char* shapes = nullptr;
  const Source* source = nullptr;
  std::vector<Sample> samples;
  for (int i = 3; i < argc && plan != nullptr; ++i) {
    const std::string_view argument = argv[i];
    if (argument == "--apart" && i + 1 < argc) {
      apart = std::atoi(argv[++i]);
    } else if (argument == "--shapes" && i + 1 < argc) {
      shapes = argv[++i];
    } else if (argument.starts_with("--")) {
      source =
          std::find_if(std::begin(kSources), std::end(kSources), [&](const Source& s) { return s.option == argument; });
      if (source == std::end(kSources)) source = nullptr;
    } else if (source != nullptr) {
      std::vector<InkSample> inks;
      if (!source->read(argv[i], &inks)) return 1;
      Load(std::move(inks), *source, *plan, &samples);
    }
  }
  if (samples.empty()) {
    std::fprintf(stderr,
                 "usage: learn_templates SCRIPT OUTPUT [--apart FOLD] [--shapes SHAPE_NET] "
                 "{--characters | --words | --drawings} INK_FILE...\n");
    return 2;
  }
  const auto others = std::stable_partition(samples.begin(), samples.end(), [&](const Sample& sample) {
    return sample.writer >= kSources[1].first_writer || sample.writer % 5 != apart;
  });
  const std::vector<Sample> tests(others, samples.end());
  samples.erase(others, samples.end());

  if (shapes != nullptr) {
    const auto net = LearnShapes(samples, plan->bits);
    if (apart >= 0) PrintShapeRates(*net, tests, plan->bits);
    if (!WriteShapes(*net, plan->bits, shapes)) return 1;
  }
  const Competition competition(samples, *plan);
  TemplatePool pool = ChooseTemplates(samples, *plan);
  if (apart >= 0) PrintRates(tests, competition, pool);
  LearnTemplates(samples, *plan, competition, &pool);
  if (apart >= 0) PrintRates(tests, competition, pool);
  return WriteInk(argv[2], ToInk(pool)) ? 0 : 1;
}
