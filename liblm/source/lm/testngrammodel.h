#pragma once

#include <string>
#include <vector>

#include "common/ngram_model.h"
#include "common/word_sets.h"
#include "lm/resource.h"

namespace kavrin::lm {

// The two blocks of a trigram model, for tests. The words have the numbers 1, 2, 3 and so on; 0.5 is taken off every
// count.
class TestNgramModel {
 public:
  TestNgramModel(const std::vector<std::u16string>& words, std::vector<support::Ngram> ngrams) {
    std::vector<support::Word> values;
    for (const auto& word : words) values.push_back({word, static_cast<int32_t>(values.size())});
    vocabulary_ = support::MakeWordHash(values);
    tables_ = support::MakeNgramModel({.ngrams = std::move(ngrams), .discounts = {{0.5}, {0.5}}});
  }

  Resource::DataType vocabulary() const { return Descriptor(Resource::kLanguageModelVocab, vocabulary_); }
  Resource::DataType tables() const { return Descriptor(Resource::kLanguageModel, tables_); }

 private:
  static Resource::DataType Descriptor(Resource::ModelType type, const std::vector<std::byte>& block) {
    Resource::DataType descriptor;
    descriptor.model = type;
    descriptor.size = static_cast<uint32_t>(block.size());
    descriptor.data = reinterpret_cast<const unsigned char*>(block.data());
    return descriptor;
  }

  std::vector<std::byte> vocabulary_;
  std::vector<std::byte> tables_;
};

}  // namespace kavrin::lm
