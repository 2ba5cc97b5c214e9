#pragma once

#include "hwr/context/vocabulary.h"
#include "hwr/recognizer/latin_words.h"
#include "umber/umber.h"

namespace kavrin::hwr {

// The character engine for requests of Korean. Words that seem to be of Latin letters, where these are asked for, are
// read by their own engine, which knows more hands.
class KoreanRecognizer : public Umber {
 public:
  explicit KoreanRecognizer(Context* context) : Umber(context), context_(context) {}

  KoreanRecognizer* Clone() const override { return new KoreanRecognizer(context_); }
  Result Initialize() override;
  using Umber::Initialize;
  Result Run(const Ink& ink, Reading& reading) override;

 private:
  // Adds the words of this ink, which has so many strokes; none if it has no Latin word.
  Result AddLatinWords(const lm::LanguageRangeMap& languages, const ConstRange& ink, uint32_t strokes, int32_t score,
                       MutableArray<BlockMatrix>* words);

  bool IsWord(std::u16string_view text) const;

  Context* context_;
  SecondVocabulary vocabulary_;
  LatinWords latin_words_;
};

}  // namespace kavrin::hwr
