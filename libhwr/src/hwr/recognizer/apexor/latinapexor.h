#pragma once

#include "hwr/recognizer/apexor/apexor.h"

namespace kavrin::hwr {

// Latin-script languages, numbers and symbols. Scores are put right by accents and by the number and kind of strokes
// that punctuation needs. The path search tells the case.
class LatinApexor : public Apexor {
 public:
  using Apexor::Apexor;
  LatinApexor* Clone() const override { return new LatinApexor(context_); }

  // Changes scores and order.
  Result PostProcess(FeatureMap& features, const Segmentation::Cell& cell, Candidates& candidates) override;

 protected:
  Language GetLanguage(const lm::LanguageRange& range) const override;
  bool has_accents() const override { return true; }
  uint32_t nearest() const override { return 60; }
  bool MayBeDot(const FeatureMap& features, const Segmentation::Cell& cell) const override;
  std::u16string_view usual_signs() const override { return u"?.,!@-:'/%$+="; }
};

}  // namespace kavrin::hwr
