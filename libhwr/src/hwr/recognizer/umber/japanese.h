#pragma once

#include "hwr/recognizer/latin_words.h"
#include "umber/umber.h"

namespace kavrin::hwr {

// The character engine for requests of Japanese. Where these ask for no kana, but for words of a language with Latin
// letters, lines are read as those of that language are.
class JapaneseRecognizer : public Umber {
 public:
  explicit JapaneseRecognizer(Context* context) : Umber(context), context_(context) {}

  JapaneseRecognizer* Clone() const override { return new JapaneseRecognizer(context_); }
  Result Run(const Ink& ink, Reading& reading) override;

 private:
  // Reads the line with late strokes, such as sound marks, at their place.
  Result RunInOrder(const Ink& ink, Reading& reading);

  Context* context_;
  LatinWords latin_words_;
};

}  // namespace kavrin::hwr
