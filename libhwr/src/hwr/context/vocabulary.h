#pragma once

#include <string_view>

#include "hwr/context/context.h"
#include "lm/vocabmph.h"

namespace kavrin::hwr {

// The vocabulary of a language that is named beside the primary one: of English beside Korean or Japanese.
class SecondVocabulary {
 public:
  // Takes the first one that there is.
  void Attach(const Context& context);
  // Also a word at the beginning of a sentence, and one all in capitals.
  bool Has(std::u16string_view word) const;
  bool attached() const { return words_.attached(); }

 private:
  lm::BasicVocabMph words_;
};

}  // namespace kavrin::hwr
