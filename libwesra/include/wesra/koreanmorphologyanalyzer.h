#pragma once

#include "wesra/morphologyanalyzer.h"

namespace kavrin::wesra {
struct Work;
}

namespace kavrin::ma {

// The analyser of Korean. 사과를 먹었다 becomes 사과/N 을/j⇥먹/V 었/f 다/e.
//
// Needs Initialize. Clones share options and working memory, so one of them may run at a time; analysers that don't
// come from each other are independent.
class KoreanMorphologyAnalyzer : public MorphologyAnalyzer {
 public:
  KoreanMorphologyAnalyzer() = default;
  KoreanMorphologyAnalyzer& operator=(const KoreanMorphologyAnalyzer&) = delete;
  ~KoreanMorphologyAnalyzer() override;

  Result Initialize() override;
  KoreanMorphologyAnalyzer* Clone() const override;

  // 2 for an empty text, 4 for one of 100 words or more; *result then stays as it was.
  Result Analysis(const WideString& text, WideString* result) override;
  // Runs of eight syllables or more get their blanks; shorter ones stay as they are.
  Result AdjustAutoSpacing(const WideString& text, WideString* result) override;

 private:
  KoreanMorphologyAnalyzer(const KoreanMorphologyAnalyzer& other);

  wesra::Work* work_ = nullptr;  // counts its owners
};

}  // namespace kavrin::ma
