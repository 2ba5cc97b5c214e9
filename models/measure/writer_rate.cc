// Tells what the line engine reads of writers that its model hasn't seen. In five turns, a fifth of the writers of an
// ink file reads with the letters of the others, through the C interface:
//
//   writer_rate [--wrong] INK_FILE CHARACTER_INK
//
// Thai letters get a Thai model. Others take the place of the Chinese characters in the Chinese model, which learns
// from CHARACTER_INK how to tell characters apart. With --wrong, each sample whose first answer is wrong gets a line.

#include <stdlib.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <string>

#include "common/ink_file.h"
#include "common/reader.h"
#include "line/scripts.h"

namespace {

using kavrin::lm::LanguageRange;
using models::InkSample;
using models::ScriptPlan;

constexpr int kTurns = 5;
constexpr uint32_t kAllChinese = 0x900043;
constexpr int kChineseId = 103;
constexpr int kThaiId = 124;

struct Count {
  size_t samples = 0;
  size_t first = 0;
  size_t top5 = 0;
};

// Signs that only their size tells apart count as one.
std::u16string Shape(const std::u16string& text) { return text == u"ํ" ? u"๐" : text; }

void Read(const std::string& folder, int language, const std::vector<InkSample>& tests, bool show_wrong, Count* count) {
  models::Reader reader(folder, language, 0, SCRB_SINGLE_CHARACTER);
  for (const InkSample& sample : tests) {
    const models::Lines lines = reader.Read(sample.strokes);
    const models::Word readings = lines.empty() || lines[0].empty() ? models::Word() : lines[0][0];
    const auto place = std::find_if(readings.begin(), readings.end(),
                                    [&](const auto& reading) { return Shape(reading) == Shape(sample.text); }) -
                       readings.begin();
    const bool found = place < std::ssize(readings);
    ++count->samples;
    count->first += found && place == 0 ? 1 : 0;
    count->top5 += found && place < 5 ? 1 : 0;
    if (!show_wrong || (found && place == 0)) continue;
    std::printf("  %s writer %s: %s, place %d\n", models::ToUtf8(sample.text).c_str(), sample.writer.c_str(),
                readings.empty() ? "-" : models::ToUtf8(readings[0]).c_str(), found ? static_cast<int>(place) : -1);
  }
}

models::Projection Train(const ScriptPlan& plan, const std::vector<InkSample>& samples) {
  const std::u16string characters = models::PlannedModel(plan, samples).Characters();
  return models::MakeProjection(models::MeasureBent(*plan.script, samples, characters, plan.copies, 1),
                                static_cast<int>(characters.size()), plan.dimensions);
}

// A model with the letters of the samples, whatever their script.
std::vector<std::byte> LettersAsChinese(const models::Projection& projection, const std::vector<InkSample>& samples) {
  const ScriptPlan& plan = models::kChinesePlan;
  std::u16string letters;
  for (const InkSample& sample : samples) letters += sample.text;
  std::sort(letters.begin(), letters.end());
  letters.erase(std::unique(letters.begin(), letters.end()), letters.end());
  models::CharacterModel model;
  model.script = plan.script;
  model.projection = projection;
  model.kinds = {{.range_bits = kAllChinese, .characters = letters}};
  models::MakeTemplates(models::MeasureBent(*plan.script, samples, letters, plan.copies, 1), &model);
  return models::ScriptBlock(plan, model);
}

}  // namespace

int main(int argc, char** argv) {
  const bool show_wrong = models::TakeWrongFlag(&argc, &argv);
  if (argc != 3) {
    std::fprintf(stderr, "usage: writer_rate [--wrong] INK_FILE CHARACTER_INK\n");
    return 2;
  }
  std::vector<InkSample> samples;
  if (!models::ReadInk(argv[1], &samples) || samples.empty()) return 1;
  const bool is_thai = models::kThaiPlan.is_own(samples[0].text[0]);
  const ScriptPlan& plan = is_thai ? models::kThaiPlan : models::kChinesePlan;
  models::Projection projection;
  if (!is_thai) {
    std::vector<InkSample> characters;
    if (!models::ReadInk(argv[2], &characters)) return 1;
    projection = Train(plan, characters);
  }
  std::string folder = std::filesystem::temp_directory_path() / "writer_rate.XXXXXX";
  if (mkdtemp(folder.data()) == nullptr) return 1;
  const std::string file =
      folder + "/" + LanguageRange::kLanguageCode[plan.language] + kavrin::lm::Resource::kLangModelExtension;
  const models::Block block = models::BlockOf(plan);
  Count count;
  for (int turn = 0; turn < kTurns; ++turn) {
    const auto is_tested = [&](const InkSample& sample) { return std::atoi(sample.writer.c_str()) % kTurns == turn; };
    std::vector<InkSample> tests;
    std::vector<InkSample> others;
    std::partition_copy(samples.begin(), samples.end(), std::back_inserter(tests), std::back_inserter(others),
                        is_tested);
    if (!models::WriteBlock(file, block,
                            is_thai ? models::MakeScriptBlock(plan, others) : LettersAsChinese(projection, others))) {
      return 1;
    }
    Read(folder, is_thai ? kThaiId : kChineseId, tests, show_wrong, &count);
  }
  std::filesystem::remove_all(folder);
  const double all = static_cast<double>(std::max<size_t>(1, count.samples));
  std::printf("%zu samples, %.1f %% first, %.1f %% among five\n", count.samples, 100.0 * count.first / all,
              100.0 * count.top5 / all);
  return 0;
}
