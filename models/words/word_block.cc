// Makes the vocabulary block of a language's model file: word_block LANGUAGE WORD_LIST OUTPUT
//
// LANGUAGE is the code that names the model file, such as "en"; WORD_LIST has a word a line. Korean ("ko") has five
// blocks: OUTPUT and OUTPUT.1 to OUTPUT.4.

#include <cstdio>
#include <string>

#include "common/block_program.h"
#include "words/korean_sets.h"
#include "words/vocabulary.h"

int main(int argc, char** argv) {
  using kavrin::lm::LanguageRange;
  using kavrin::lm::Resource;
  if (argc != 4) {
    std::fprintf(stderr, "usage: word_block LANGUAGE WORD_LIST OUTPUT\n");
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
  std::vector<models::KoreanSet> sets;
  if (language == LanguageRange::kKorean) {
    sets = models::MakeKoreanSets(argv[2]);
  } else {
    const bool tree = language == LanguageRange::kThai;
    std::vector<std::byte> data = tree ? models::MakeDictionary(argv[2]) : models::MakeVocabulary(argv[2], language);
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
    const std::string path = argv[3] + (i == 0 ? "" : "." + std::to_string(i));
    if (!models::WriteBlock(path, block, std::move(sets[i].data))) return 1;
  }
  return sets.empty() ? 1 : 0;
}
