#pragma once

#include "hwr/recognizer/apexor/apexor.h"

namespace kavrin::hwr {

// Latin-script languages, numbers and symbols. Scores are put right by accents, by the number and kind of strokes that
// punctuation needs, and by the height of letters that look the same in both cases.
class LatinApexor : public Apexor {
 public:
  using Apexor::Apexor;
  LatinApexor* Clone() const override { return new LatinApexor(context_); }

  // Changes scores and order.
  Result PostProcess(FeatureMap& features, const Segmentation::Cell& cell, Candidates& candidates) override;

 protected:
  Language GetLanguage(const lm::LanguageRange& range) const override;
  bool has_accents() const override { return true; }

 private:
  // Only callers who name them get any.
  bool reads_apostrophes() const;
  static void CheckHeight(const FeatureMap& features, const Segmentation::Cell& cell, Candidates& candidates);
};

}  // namespace kavrin::hwr
