// Reads Hangul syllables, composed of one writer's letters, through the C interface.
//
//   syllable_rate --order DRAWN_INK INK_FILE OUTPUT
//       writes the letters of a file anew, in the stroke order of the drawings and without loose dots
//   syllable_rate [--wrong] [--join initial|final] MODEL_FOLDER INK_FILE
//       prints, for each vowel, how many syllables were read and how many were right. With --join the pen stays down
//       between the initial consonant and the vowel, or between the vowel and the final consonant.

#include <cstdio>
#include <cstring>
#include <map>
#include <random>

#include "common/reader.h"
#include "common/syllables.h"
#include "hangul/codes.h"

namespace {

using models::InkSample;

constexpr int kSyllables = 300;
constexpr int kKorean = 101;
constexpr int kCommonSyllables = 0x100;

int Order(const char* drawn, const char* path, const char* output) {
  std::vector<InkSample> school;
  std::vector<InkSample> samples;
  if (!models::ReadInk(drawn, &school) || !models::ReadInk(path, &samples)) return 1;
  for (InkSample& sample : samples) {
    sample.strokes =
        models::InSchoolOrder(models::WithoutDots(sample.strokes, school, sample.text), school, sample.text);
  }
  return models::WriteInk(output, samples) ? 0 : 1;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc == 5 && std::strcmp(argv[1], "--order") == 0) return Order(argv[2], argv[3], argv[4]);
  const bool show_wrong = models::TakeWrongFlag(&argc, &argv);
  const char* join = "";
  if (argc > 2 && std::strcmp(argv[1], "--join") == 0) {
    join = argv[2];
    argc -= 2;
    argv += 2;
  }
  std::vector<InkSample> letters;
  if (argc != 3) {
    std::fprintf(stderr, "usage: syllable_rate [--wrong] [--join initial|final] MODEL_FOLDER INK_FILE\n");
    return 2;
  }
  if (!models::ReadInk(argv[2], &letters)) return 1;
  const models::SyllableComposer composer(letters);
  models::Reader reader(argv[1], kKorean, kCommonSyllables, SCRB_SINGLE_CHARACTER);
  struct Count {
    int all, right;
  };
  std::map<std::u16string, Count> vowels;
  std::minstd_rand random(1);
  for (unsigned number = 0; number < kSyllables;) {
    const char16_t syllable = static_cast<char16_t>(0xAC00 + (random() >> 8) % 11172);
    const uint16_t code = umber::CODE_Unicode2Ksa(syllable);
    if (umber::CODE_Ksa2Ksc(code, 0) == umber::kNoKsc || !composer.CanWrite(syllable)) continue;
    models::Syllable written = composer.Write(syllable, number);
    if (std::strcmp(join, "initial") == 0) {
      models::JoinBefore(written.vowel, &written);
    } else if (std::strcmp(join, "final") == 0) {
      if (written.final == written.strokes.size()) continue;
      models::JoinBefore(written.final, &written);
    }
    ++number;
    const std::u16string text(1, syllable);
    const std::u16string answer = models::TextOf(reader.Read(written.strokes));
    const std::u16string vowel(1, umber::CODE_Ksa2Unicode(static_cast<uint16_t>(0x8000 | umber::VowelOf(code) << 5)));
    ++vowels[vowel].all;
    vowels[vowel].right += answer == text ? 1 : 0;
    if (show_wrong && answer != text) {
      std::fprintf(stderr, "%s: %s\n", models::ToUtf8(text).c_str(), models::ToUtf8(answer).c_str());
    }
  }
  for (const auto& [vowel, count] : vowels) {
    std::printf("%s %d %d\n", models::ToUtf8(vowel).c_str(), count.all, count.right);
  }
  return 0;
}
