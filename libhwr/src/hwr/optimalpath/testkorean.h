/*
 * Lets a test build its Korean models from plain lists of texts, as perfect hashes or search
 * trees, in one chained expression.
 */
#pragma once

#include <string>
#include <vector>

#include "common/word_sets.h"
#include "hwr/context/testmodels.h"

namespace kavrin::hwr {

// For tests: a Korean model file with word sets.
class KoreanModels : public TestModels {
 public:
  using Words = std::vector<std::u16string>;

  // Sets only the text of each Word. Called on a temporary, the returned reference ends with the
  // full expression.
  KoreanModels& AddHash(lm::Resource::ModelType model, const Words& texts) {
    std::vector<support::Word> words;
    for (const auto& text : texts) words.push_back({text});
    Add(lm::LanguageRange::kKorean, model, lm::Resource::kMinimumPerfectHash, support::MakeWordHash(words));
    return *this;
  }
  KoreanModels& AddTree(lm::Resource::ModelType model, const Words& words) {
    Add(lm::LanguageRange::kKorean, model, lm::Resource::kTernarySearchTree, support::MakeWordTree(words));
    return *this;
  }
};

}  // namespace kavrin::hwr
