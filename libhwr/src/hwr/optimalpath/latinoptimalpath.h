#pragma once

#include <array>

#include "hwr/optimalpath/basicoptimalpath.h"
#include "hwr/optimalpath/beamsearch.h"
#include "hwr/optimalpath/latinsigns.h"
#include "hwr/optimalpath/linecase.h"
#include "lm/vocabmph.h"

namespace kavrin::hwr {

// Latin letters are printed in so many ways, apart or over each other and of many strokes, that words are looked for in
// a way of their own: part by part, with the spaces between them, and in small letters first. Words of all languages of
// the request count.
class LatinOptimalPath : public BasicOptimalPath, private BeamSearch::Language {
 public:
  using BasicOptimalPath::BasicOptimalPath;
  LatinOptimalPath* Clone() const override { return new LatinOptimalPath(context_); }

  // Many languages have no vocabulary. 5 without memory.
  Result Initialize() override;
  Result ReadWords(const Recognizer::BlockMatrix& matrix, MutableArray<Recognizer::Candidates>& words) override;
  void FinishLine(MutableArray<Recognizer::Candidates>& words) override {
    SettleCase(*this, {words.begin(), words.end()});
  }

 private:
  static constexpr size_t kLongestPiece = 5;

  // What a piece of a word costs, in the place that its letters choose.
  struct Spelling {
    std::array<WideChar, kLongestPiece> piece = {};
    int32_t cost = 0;
  };

  int32_t LetterCost(std::u16string_view word) override;
  int32_t WordCost(std::u16string_view word, bool is_alone) override;
  int32_t SpaceCost(WideChar before, WideChar next) const override;
  bool IsName(std::u16string_view word) const override;
  int32_t CapitalOddity(std::u16string_view word) const override;
  WideChar ToSmall(WideChar c) const override;
  WideChar ToCapital(WideChar c) const override;

  // Whether a language of the request has a word of this letter alone.
  bool IsShortWord(WideChar letter) const;
  // What a word of letters costs beyond these.
  int32_t CostOfLetters(std::u16string_view word) const;
  int32_t CostOfUnlisted(std::u16string_view word) const;
  // Of the last letter behind those before it.
  int32_t CostOfSpelling(std::u16string_view word) const;
  int32_t SpellingCost(std::u16string_view piece) const;
  int32_t FindSpellingCost(std::u16string_view piece) const;
  // The least rarity of a word in the vocabularies; -1 when none has it.
  int32_t FindRarity(std::u16string_view word) const;

  lm::LanguageRange::Language language_ = lm::LanguageRange::kNone;
  MutableArray<lm::BasicVocabMph> vocabularies_;
  // The vocabularies are large and slow to reach, and the same pieces come up again and again.
  mutable MutableArray<Spelling> spellings_;
  bool has_unlisted_ = false;  // a language whose words nobody has listed
  LatinSigns::Apostrophes apostrophes_;
  bool has_usual_signs_ = false;
};

}  // namespace kavrin::hwr
