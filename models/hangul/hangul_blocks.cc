// Makes the block of Hangul letters; common/block_program.h tells how it is used.

#include "common/block_program.h"
#include "hangul/letter_writer.h"

int main(int argc, char** argv) {
  using kavrin::lm::LanguageRange;
  using kavrin::lm::Resource;
  // The range holds single compatibility letters, consonants from ㄱ and vowels up to ㅣ. A whole
  // syllable such as 가, 0xAC00, lies outside it, and a text of two letters fails the test of its
  // size.
  const auto is_letter = [](const models::InkSample& sample) {
    return sample.text.size() == 1 && sample.text[0] >= 0x3131 && sample.text[0] <= 0x3163;
  };
  // The maker ignores its flag, and its block is empty when no letter gave a model.
  return models::RunBlockProgram(argc, argv,
                                 {{
                                     .name = "ko",
                                     .file = LanguageRange::kKorean,
                                     .language = LanguageRange::kKorean,
                                     .model = Resource::kRecognitionModel,
                                     .db = Resource::kUmberTemplate,
                                     .takes = is_letter,
                                     .make = [](const auto& samples, bool) { return models::WriteLetters(samples); },
                                 }});
}
