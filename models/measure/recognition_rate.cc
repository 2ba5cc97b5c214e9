// Recognises the characters of ink files through the C interface and prints a line per file:
//
//   recognition_rate [--wrong] [--language ID OPTIONS] MODEL_FOLDER INK_FILE...
//
// With --wrong, each sample whose first answer is wrong gets a line of its own. ID is a language id of the C interface,
// OPTIONS are its options in hexadecimal; else the characters tell the language.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <string>

#include "common/ink_file.h"
#include "common/reader.h"

namespace {

using models::InkSample;

struct Request {
  const char* model_folder;
  int language = -1;  // that of the characters
  int options = 0;
};

void Print(const Request& request, const std::string& name, const std::vector<InkSample>& samples, bool show_wrong) {
  if (samples.empty()) {
    std::printf("%-24s %8d\n", name.c_str(), 0);
    return;
  }
  int language = request.language;
  if (language < 0) language = models::LanguageOf(samples[0].text[0]);
  if (language < 0) {
    std::printf("%-24s %8zu   no recogniser for this script\n", name.c_str(), samples.size());
    return;
  }
  models::Reader reader(request.model_folder, language, request.options, SCRB_SINGLE_CHARACTER);
  reader.Read(samples[0].strokes);  // loads the models
  size_t first = 0;
  size_t any_case = 0;
  size_t top5 = 0;
  for (const InkSample& sample : samples) {
    const models::Lines lines = reader.Read(sample.strokes);
    const models::Word readings = lines.empty() || lines[0].empty() ? models::Word() : lines[0][0];
    const auto place = std::find(readings.begin(), readings.end(), sample.text) - readings.begin();
    const bool found = place < std::ssize(readings);
    first += found && place == 0 ? 1 : 0;
    any_case += models::IsAmongFirst(1, models::IgnoreCase(sample.text), models::IgnoreCase(lines)) ? 1 : 0;
    top5 += found && place < 5 ? 1 : 0;
    if (!show_wrong || (found && place == 0)) continue;
    std::printf("  %s writer %s, %zu strokes: %s, place %d\n", models::ToUtf8(sample.text).c_str(),
                sample.writer.c_str(), sample.strokes.size(),
                readings.empty() ? "-" : models::ToUtf8(readings[0]).c_str(), found ? static_cast<int>(place) : -1);
  }
  const double count = static_cast<double>(samples.size());
  std::printf("%-24s %8zu %8.1f %10.1f %8.1f %12.1f\n", name.c_str(), samples.size(), 100.0 * first / count,
              100.0 * any_case / count, 100.0 * top5 / count, reader.time().count() / count);
}

}  // namespace

int main(int argc, char** argv) {
  const bool show_wrong = models::TakeWrongFlag(&argc, &argv);
  Request request{nullptr};
  if (argc > 3 && std::strcmp(argv[1], "--language") == 0) {
    request.language = std::atoi(argv[2]);
    request.options = static_cast<int>(std::strtol(argv[3], nullptr, 16));
    argc -= 3;
    argv += 3;
  }
  if (argc < 3) {
    std::fprintf(stderr, "usage: recognition_rate [--wrong] [--language ID OPTIONS] MODEL_FOLDER INK_FILE...\n");
    return 2;
  }
  request.model_folder = argv[1];
  std::printf("%-24s %8s %8s %10s %8s %12s\n", "file", "samples", "first %", "any case %", "top 5 %", "us/character");
  for (int i = 2; i < argc; ++i) {
    std::vector<InkSample> samples;
    if (!models::ReadInk(argv[i], &samples)) return 1;
    Print(request, std::filesystem::path(argv[i]).filename().string(), samples, show_wrong);
  }
  return 0;
}
