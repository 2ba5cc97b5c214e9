// Makes the vocabulary block of a language's model file: word_block LANGUAGE OUTPUT [COMMON_WORDS] WORD_LIST
//
// LANGUAGE is the code that names the model file, such as "en"; the lists have a word a line, and COMMON_WORDS the most
// common ones first. Korean ("ko") has five blocks: OUTPUT and OUTPUT.1 to OUTPUT.4.

#include <cstdio>
#include <string>

#include "common/block_program.h"
#include "words/korean_sets.h"
#include "words/vocabulary.h"

int main(int argc, char** argv) {
  using kavrin::lm::LanguageRange;
  using kavrin::lm::Resource;
  if (argc != 4 && argc != 5) {
    std::fprintf(stderr, "usage: word_block LANGUAGE OUTPUT [COMMON_WORDS] WORD_LIST\n");
    return 2;
  }
  const std::string code = argv[1];
  int number = LanguageRange::kLanguageCount - 1;
  while (number > LanguageRange::kNone && code != LanguageRange::kLanguageCode[number]) --number;
  if (number == LanguageRange::kNone) {
    std::fprintf(stderr, "%s: not a language code\n", argv[1]);
    return 1;
  }
  const auto language = static_cast<LanguageRange::Language>(number);
  const char* const words = argv[argc - 1];
  std::vector<models::KoreanSet> sets;
  if (language == LanguageRange::kKorean) {
    sets = models::MakeKoreanSets(words);
  } else {
    const bool tree = language == LanguageRange::kThai;
    std::vector<std::byte> data =
        tree ? models::MakeDictionary(words) : models::MakeVocabulary(words, argc == 5 ? argv[3] : "", language);
    const auto db = tree ? Resource::kTernarySearchTree : Resource::kMinimumPerfectHash;
    if (!data.empty()) sets.push_back({Resource::kRecognitionVocab, db, std::move(data)});
  }
  for (size_t i = 0; i < sets.size(); ++i) {
    const models::Block block{.name = code,
                              .file = language,
                              .language = language,
                              .model = sets[i].model,
                              .db = sets[i].db,
                              .takes = {},
                              .make = {}};
    const std::string path = argv[2] + (i == 0 ? "" : "." + std::to_string(i));
    if (!models::WriteBlock(path, block, std::move(sets[i].data))) return 1;
  }
  return sets.empty() ? 1 : 0;
}
