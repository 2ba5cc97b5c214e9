#pragma once

#include "hwr/context/vocabulary.h"
#include "lm/processors.h"
#include "lm/resource.h"
#include "lm/vocabmph.h"
#include "lm/vocabtst.h"

namespace kavrin::hwr {

// The Korean word sets, used in place on the blocks of the Korean model file. They don't hold words but what
// EstimatorManager asks for. A set that the file lacks is logged and stays empty.
struct KoreanDictManager {
  // False without memory for the file.
  [[nodiscard]] bool Load(const Context& context);

  lm::BasicVocabMph vocabulary;     // the ends of words, at most three characters
  lm::BasicVocabMph number_korean;  // what stands in words with numbers: three characters in a row, or fewer
  lm::BasicVocabTst proper_nouns;
  lm::BasicVocabTst measures;         // 2cm: a "2" stands for every number
  lm::BasicVocabTst korean_measures;  // measures with what follows them
  SecondVocabulary latin;             // words of the language beside Korean
};

}  // namespace kavrin::hwr
