// Makes a dictionary of joined writing: joined_words LANGUAGE OUTPUT WORD_LIST...
//
// LANGUAGE is the code that names the model file for which this is a block, such as "en", or "-" for a file that
// programs load by themselves with scrb/hwr.h. The lists have a word a line. The first of several only tells which
// words of the others are common, with a capital or without.
#include <algorithm>
#include <cstdio>
#include <fstream>
#include <string>
#include <unordered_set>

#include "common/block_program.h"
#include "dictionary/pzdict.h"
#include "lm/locale.h"

namespace {

// Empty for words with letters that the engine's character set lacks.
std::string ToEngine(const std::u16string& word) {
  std::string text;
  for (const char16_t c : word) {
    if (c > 0xFF) return {};
    text += static_cast<char>(c);
  }
  return text;
}

std::u16string Small(const std::u16string& word) {
  using kavrin::lm::Locale;
  return std::u16string(Locale::StrLwr(kavrin::WideString(word), Locale::Language::kEnglish).view());
}

}  // namespace

int main(int argc, char** argv) {
  using kavrin::lm::LanguageRange;
  using kavrin::lm::Resource;
  if (argc < 4) {
    std::fprintf(stderr, "usage: joined_words LANGUAGE OUTPUT WORD_LIST...\n");
    return 2;
  }
  const bool alone = std::string_view(argv[1]) == "-";
  const auto* code = std::find(std::begin(LanguageRange::kLanguageCode), std::end(LanguageRange::kLanguageCode),
                               std::string_view(argv[1]));
  if (!alone && code == std::end(LanguageRange::kLanguageCode)) {
    std::fprintf(stderr, "%s: not a language code\n", argv[1]);
    return 1;
  }
  const auto language = static_cast<LanguageRange::Language>(code - std::begin(LanguageRange::kLanguageCode));
  std::unordered_set<std::u16string> common;
  std::vector<dictionary::DictWord> words;
  for (int i = 3; i < argc; ++i) {
    std::ifstream file(argv[i]);
    for (std::string line; std::getline(file, line);) {
      const std::u16string word = models::ToUtf16(line);
      if (i == 3 && argc > 4) {
        common.insert(Small(word));
      } else {
        words.push_back({ToEngine(word), common.contains(Small(word)) ? 3 : 2});
      }
    }
  }
  std::vector<std::byte> image = dictionary::MakeDictImage(std::move(words));
  if (alone) {
    std::ofstream file(argv[2], std::ios::binary);
    file.write(reinterpret_cast<const char*>(image.data()), static_cast<std::streamsize>(image.size()));
    return file.flush() ? 0 : 1;
  }
  const models::Block block{.name = argv[1],
                            .file = language,
                            .language = language,
                            .model = Resource::kRecognitionVocab,
                            .db = Resource::kEtcModel,
                            .vendor = Resource::kCorvista,
                            .takes = {},
                            .make = {}};
  return models::WriteBlock(argv[2], block, std::move(image)) ? 0 : 1;
}
