#pragma once

#include <memory>
#include <vector>

#include "hwr/context/context.h"
#include "hwr/recognizer/apexor/apexor.h"
#include "lm/syntax/latinsyntaxparser.h"
#include "lm/vocabmph.h"

namespace kavrin::hwr {

// Puts the readings of a joined word right by what its engine doesn't know: the vocabulary, the user's symbols, the
// writing area and, for single letters, the template recognizer's opinion.
class CorvistaPostProcess {
 public:
  // Words of any of the languages count; the first one's options decide on capitals.
  CorvistaPostProcess(const std::vector<lm::LanguageRange::Language>& languages, Context* context);

  // The candidates come back sorted, each score below the one before; none may remain. 5 without memory.
  Result Run(const Trace& word, Recognizer::Candidates& candidates);

 private:
  using Candidate = Recognizer::Candidate;
  using List = std::vector<Candidate>;

  void CheckUserSymbols(List& list) const;
  void AskTemplates(const Trace& word, List& list);
  void CheckHeight(const Trace& word, List& list) const;
  void CorrectWords(List& list);
  void KeepCase(List& list) const;

  bool CheckWords(Candidate& candidate);
  bool IsWord(const WideString& text);

  lm::LanguageRange::Language language_;
  Context* context_;
  struct Words {
    lm::LatinSyntaxParser parser;
    lm::BasicVocabMph vocabulary;
  };
  std::vector<Words> words_;  // of each language
  // Made for the first single letter.
  std::unique_ptr<Apexor> templates_;
  bool has_templates_ = true;
};

}  // namespace kavrin::hwr
