#pragma once

#include "porting/string.h"
#include "porting/utility/processormanager.h"

namespace kavrin::ma {

// Cuts text into morphemes and puts its spaces right.
class MorphologyAnalyzer : public ProcessorPrototype {
 public:
  // One line of morphemes: each is its text, "/" and a letter for its kind. A blank stands between the morphemes of a
  // word, a tab between words.
  virtual Result Analysis(const WideString& text, WideString* result) = 0;
  virtual Result AdjustAutoSpacing(const WideString& text, WideString* result) = 0;
};
using MorphologyAnalyzerManager = ProcessorManager<MorphologyAnalyzer>;

// The text of the first morpheme of an Analysis.
inline std::u16string_view FirstMorpheme(std::u16string_view analysis) {
  const std::u16string_view first = analysis.substr(0, analysis.find_first_of(u" \t"));
  return first.size() < 2 ? first : first.substr(0, first.size() - 2);
}

}  // namespace kavrin::ma
