#pragma once

#include "hwr/recognizer/apexor/apexor.h"

namespace kavrin::hwr {

// Cyrillic-script languages. Scores are put right by the number and kind of strokes that punctuation needs, and by the
// height of letters that look the same in both cases.
class CyrillicApexor : public Apexor {
 public:
  using Apexor::Apexor;
  CyrillicApexor* Clone() const override { return new CyrillicApexor(context_); }

  // Changes scores and order.
  Result PostProcess(FeatureMap& features, const Segmentation::Cell& cell, Candidates& candidates) override;

 protected:
  Language GetLanguage(const lm::LanguageRange& range) const override;
  bool has_accents() const override { return true; }
  bool MayBeDot(const FeatureMap& features, const Segmentation::Cell& cell) const override;
};

}  // namespace kavrin::hwr
