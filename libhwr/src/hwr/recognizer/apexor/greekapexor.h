#pragma once

#include "hwr/recognizer/apexor/apexor.h"

namespace kavrin::hwr {

// Greek. Accents and punctuation gain or lose a share of the best score, which may leave a score below 0; letters of
// the wrong case lose a little. The engine's order stays.
class GreekApexor : public Apexor {
 public:
  using Apexor::Apexor;
  GreekApexor* Clone() const override { return new GreekApexor(context_); }

  Result PostProcess(FeatureMap& features, const Segmentation::Cell& cell, Candidates& candidates) override;

 protected:
  Language GetLanguage(const lm::LanguageRange& range) const override;
  bool has_accents() const override { return true; }
  std::u16string_view usual_signs() const override { return u"?.,!@-:;"; }
  bool MayBeDot(const FeatureMap& features, const Segmentation::Cell& cell) const override;
};

}  // namespace kavrin::hwr
