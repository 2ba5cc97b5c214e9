// Recognises the characters of ink files through the C interface and prints a line per file:
//
//   recognition_rate [--wrong] MODEL_FOLDER INK_FILE...
//
// With --wrong, each sample whose first answer is wrong gets a line of its own.

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <string>

#include "ink_file.h"
#include "scrb/scrb.h"

namespace {

using models::InkSample;

// The language id of the C interface for the script of a character; -1 when the library has no recogniser for it.
int LanguageOf(char16_t c) {
  if (c < 0x370) return 0;                   // English
  if (c < 0x400) return 35;                  // Greek
  if (c < 0x530) return 39;                  // Russian
  if (c >= 0x5D0 && c <= 0x5EA) return 123;  // Hebrew
  if (c >= 0x900 && c < 0x980) return 121;   // Hindi
  if (c >= 0x980 && c < 0xA00) return 122;   // Bengali
  return -1;
}

// The place of the right answer among the candidates, from 0; -1 when it isn't there.
int Recognize(SCRBInk ink, SCRBResult result, const InkSample& sample,
              std::chrono::duration<double, std::micro>* time) {
  SCRBInkClear(ink);
  for (const auto& stroke : sample.strokes) {
    for (const auto& [x, y] : stroke) SCRBAddPoint(ink, x, y);
    SCRBEndStroke(ink);
  }
  const auto start = std::chrono::steady_clock::now();
  const uint32_t code = SCRBRecognize(ink, result);
  *time += std::chrono::steady_clock::now() - start;
  if (code != SCRB_OK) return -1;
  SCRBBlock block = SCRBGetBlock(SCRBGetLine(result, 0), 0);
  for (uint32_t i = 0; i < SCRBGetCandidateSize(block); ++i) {
    if (SCRBGetCandidate(block, i, nullptr) == sample.text) return static_cast<int>(i);
  }
  return -1;
}

}  // namespace

int main(int argc, char** argv) {
  const bool show_wrong = argc > 1 && std::strcmp(argv[1], "--wrong") == 0;
  if (show_wrong) {
    ++argv;
    --argc;
  }
  if (argc < 3) {
    std::fprintf(stderr, "usage: recognition_rate [--wrong] MODEL_FOLDER INK_FILE...\n");
    return 2;
  }
  SCRBCreate();
  SCRBSetExternalResourcePath(argv[1]);
  SCRBSetting setting = SCRBCreateSettingObject();
  SCRBSetRecognitionMode(setting, SCRB_SINGLE_CHARACTER);
  SCRBInk ink = SCRBCreateInkObject();
  SCRBResult result = SCRBCreateResultObject();

  std::printf("%-24s %8s %8s %8s %12s\n", "file", "samples", "first %", "top 5 %", "us/character");
  for (int i = 2; i < argc; ++i) {
    std::vector<InkSample> samples;
    if (!models::ReadInk(argv[i], &samples)) return 1;
    const std::string name = std::filesystem::path(argv[i]).filename().string();
    const int language = samples.empty() ? -1 : LanguageOf(samples[0].text[0]);
    if (language < 0) {
      std::printf("%-24s %8zu   no recogniser for this script\n", name.c_str(), samples.size());
      continue;
    }
    SCRBClearLanguage(setting);
    SCRBAddLanguage(setting, language, 0);
    SCRBSetAttribute(setting);
    std::chrono::duration<double, std::micro> time{};
    Recognize(ink, result, samples[0], &time);  // loads the models
    time = {};
    size_t first = 0;
    size_t top5 = 0;
    for (const InkSample& sample : samples) {
      const int place = Recognize(ink, result, sample, &time);
      first += place == 0 ? 1 : 0;
      top5 += place >= 0 && place < 5 ? 1 : 0;
      if (show_wrong && place != 0) {
        SCRBBlock block = SCRBGetBlock(SCRBGetLine(result, 0), 0);
        const char16_t* best = SCRBGetCandidate(block, 0, nullptr);
        std::printf("  %s writer %s, %zu strokes: %s, place %d\n", models::ToUtf8(sample.text).c_str(),
                    sample.writer.c_str(), sample.strokes.size(), best == nullptr ? "-" : models::ToUtf8(best).c_str(),
                    place);
      }
    }
    const double count = static_cast<double>(samples.size());
    std::printf("%-24s %8zu %8.1f %8.1f %12.1f\n", name.c_str(), samples.size(), 100.0 * first / count,
                100.0 * top5 / count, time.count() / count);
  }
  SCRBDestroyResultObject(result);
  SCRBDestroyInkObject(ink);
  SCRBDestroySettingObject(setting);
  SCRBClose();
  return 0;
}
