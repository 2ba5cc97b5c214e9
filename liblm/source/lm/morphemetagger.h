#pragma once

#include "lm/processors.h"

namespace kavrin::lm {

// A corrector for languages with a morphology analyser, to run after PreProcess: it replaces every word of the lattice
// by its analysis. The analyser takes the placeholders "<num>" and "<jaso>" apart like other text; they are put
// together again. Without an analyser the words stay as they are.
//
// An analysis has words separated by tabs, and in them "morpheme/tag" pieces separated by spaces.
class MorphemeTagger : public Corrector {
 public:
  static constexpr int32_t kId = 3;

  // The registry may be null; otherwise it must outlive the tagger and its clones.
  explicit MorphemeTagger(const ma::MorphologyAnalyzerManager* manager) : manager_(manager) {}
  MorphemeTagger* Clone() const override { return new MorphemeTagger(*this); }

  // A word that can't be analysed stays. The result is that of the last analysis.
  Result Run(Context& context) override;

  // Appends the analysis of each word, or the word itself when there is none. Placeholders aren't analysed. Without an
  // analyser out becomes a copy of words.
  Result GetMorpheme(const MutableArray<WideString>& words, MutableArray<WideString>& out) const;

  // Sets out to source with every occurrence of pattern replaced, each together with the separator in front of it.
  // Tells whether there was any; an empty pattern never occurs.
  static bool ReverseTag(std::u16string_view pattern, std::u16string_view replacement, std::u16string_view source,
                         WideString& out);

 private:
  ma::MorphologyAnalyzer* analyzer() const { return manager_ == nullptr ? nullptr : manager_->get(); }

  const ma::MorphologyAnalyzerManager* manager_;
};

}  // namespace kavrin::lm
