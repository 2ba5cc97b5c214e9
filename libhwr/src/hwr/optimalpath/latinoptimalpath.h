#pragma once

#include "hwr/optimalpath/beamsearch.h"
#include "hwr/optimalpath/scriptoptimalpath.h"

namespace kavrin::hwr {

// Latin letters are printed in so many ways, apart or over each other and of many strokes, that words are looked for in
// a way of their own: part by part, with the spaces between them, and in small letters first.
class LatinOptimalPath : public ScriptOptimalPath, private BeamSearch::Language {
 public:
  using ScriptOptimalPath::ScriptOptimalPath;
  LatinOptimalPath* Clone() const override { return new LatinOptimalPath(context_); }

  Result ReadWords(const Recognizer::BlockMatrix& matrix, MutableArray<Recognizer::Candidates>& words) override;

 protected:
  std::unique_ptr<lm::SyntaxParser> MakeParser(lm::LanguageRange::Language language) const override;
  bool expects_vocabulary() const override { return false; }  // many Latin-script languages have none

 private:
  Cost Judge(std::u16string_view word) override;
  bool IsName(std::u16string_view word) const override;
  WideChar ToSmall(WideChar c) const override;
  WideChar ToCapital(WideChar c) const override;

  // Whether a language of the request has a word of this letter alone.
  bool IsShortWord(WideChar letter) const;
  // What the last letter costs after those before it.
  int32_t LetterCost(std::u16string_view word) const;
};

}  // namespace kavrin::hwr
