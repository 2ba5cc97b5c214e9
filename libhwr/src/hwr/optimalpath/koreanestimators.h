#pragma once

#include <string_view>

#include "hwr/optimalpath/koreandictmanager.h"
#include "lm/syntax/koreansyntaxparser.h"

namespace kavrin::hwr {

// Says how doubtful a Korean word is. Each kind of word has an estimator of its own; a word that may still grow also
// passes when known words begin so.
class EstimatorManager {
 public:
  // A word and what lm::KoreanSyntaxParser says of it.
  struct Word {
    int32_t type;
    bool complete;
    std::u16string_view text;
    std::u16string_view pattern;
    std::u16string_view key;
  };

  // Both must outlive the estimators. Without an analyser, words such as 3개 have no noun.
  EstimatorManager(const KoreanDictManager* sets, ma::MorphologyAnalyzer* analyzer)
      : sets_(*sets), analyzer_(analyzer) {}

  // 0.0 for a good word, up to 0.5.
  double ComputeEstimatedScore(const Word& word) const;

 private:
  bool IsNumber(const Word& word) const;
  bool IsProperNoun(const Word& word) const;
  bool IsMeasure(const Word& word) const;
  bool IsNumberKorean(const Word& word) const;

  // Whether the end of a pattern is known.
  bool KnowsEnding(std::u16string_view pattern) const;
  // Whether three characters in a row are known wherever they stand in the text.
  bool IsSupportMixPattern(std::u16string_view text) const;

  const KoreanDictManager& sets_;
  ma::MorphologyAnalyzer* analyzer_;
};

}  // namespace kavrin::hwr
