// Makes the vocabulary block of a language's model file: word_block LANGUAGE WORD_LIST OUTPUT
//
// LANGUAGE is the code that names the model file, such as "en"; WORD_LIST has a word a line.

#include <cstdio>
#include <string>

#include "common/block_program.h"
#include "vocabulary.h"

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
  const bool parts_words = language != LanguageRange::kThai;
  std::vector<std::byte> data =
      parts_words ? models::MakeVocabulary(argv[2], language) : models::MakeDictionary(argv[2]);
  if (data.empty()) return 1;
  const models::Block block{.name = code,
                            .file = language,
                            .language = language,
                            .model = Resource::kRecognitionVocab,
                            .db = parts_words ? Resource::kMinimumPerfectHash : Resource::kTernarySearchTree,
                            .takes = {},
                            .make = {}};
  return models::WriteBlock(argv[3], block, std::move(data)) ? 0 : 1;
}
