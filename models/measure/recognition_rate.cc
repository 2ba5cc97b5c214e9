// Recognises the characters of ink files through the C interface and prints a line per file:
//
//   recognition_rate [--wrong] MODEL_FOLDER INK_FILE...
//
// With --wrong, each sample whose first answer is wrong gets a line of its own.

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <string>

#include "common/ink_file.h"
#include "common/reader.h"

namespace {

using models::InkSample;

void Print(const char* model_folder, const std::string& name, const std::vector<InkSample>& samples, bool show_wrong) {
  const int language = samples.empty() ? -1 : models::LanguageOf(samples[0].text[0]);
  if (language < 0) {
    std::printf("%-24s %8zu   no recogniser for this script\n", name.c_str(), samples.size());
    return;
  }
  models::Reader reader(model_folder, language, 0, SCRB_SINGLE_CHARACTER);
  reader.Read(samples[0].strokes);  // loads the models
  size_t first = 0;
  size_t top5 = 0;
  for (const InkSample& sample : samples) {
    const models::Lines lines = reader.Read(sample.strokes);
    const models::Word readings = lines.empty() || lines[0].empty() ? models::Word() : lines[0][0];
    const auto place = std::find(readings.begin(), readings.end(), sample.text) - readings.begin();
    const bool found = place < std::ssize(readings);
    first += found && place == 0 ? 1 : 0;
    top5 += found && place < 5 ? 1 : 0;
    if (!show_wrong || (found && place == 0)) continue;
    std::printf("  %s writer %s, %zu strokes: %s, place %d\n", models::ToUtf8(sample.text).c_str(),
                sample.writer.c_str(), sample.strokes.size(),
                readings.empty() ? "-" : models::ToUtf8(readings[0]).c_str(), found ? static_cast<int>(place) : -1);
  }
  const double count = static_cast<double>(samples.size());
  std::printf("%-24s %8zu %8.1f %8.1f %12.1f\n", name.c_str(), samples.size(), 100.0 * first / count,
              100.0 * top5 / count, reader.time().count() / count);
}

}  // namespace

int main(int argc, char** argv) {
  const bool show_wrong = models::TakeWrongFlag(&argc, &argv);
  if (argc < 3) {
    std::fprintf(stderr, "usage: recognition_rate [--wrong] MODEL_FOLDER INK_FILE...\n");
    return 2;
  }
  std::printf("%-24s %8s %8s %8s %12s\n", "file", "samples", "first %", "top 5 %", "us/character");
  for (int i = 2; i < argc; ++i) {
    std::vector<InkSample> samples;
    if (!models::ReadInk(argv[i], &samples)) return 1;
    Print(argv[1], std::filesystem::path(argv[i]).filename().string(), samples, show_wrong);
  }
  return 0;
}
