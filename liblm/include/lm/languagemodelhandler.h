#pragma once

#include "lm/processors.h"
#include "lm/searchmodeler.h"

namespace kavrin::lm {

// The language-model stage: candidates of each word position go in, ranked readings of the whole line come out. It owns
// the model-file loader and the morphology analyser that other stages use too.
//
// For each line: Clear; InsertWord and its InsertCands for each position; Lookup; GetPath.
class LanguageModelHandler : public BuiltinBase {
 public:
  LanguageModelHandler() = default;
  LanguageModelHandler(const LanguageModelHandler&) = delete;
  LanguageModelHandler& operator=(const LanguageModelHandler&) = delete;

  // Takes the languages of the next recognitions and registers the processors for them. 5 when one is missing for want
  // of memory.
  Result SetLanguageMap(const LanguageRangeMap& map);
  Result Update();

  Result Clear();
  // Opens the next word position. While the last one is still empty it stays the last one.
  Result InsertWord();
  // Adds a candidate to the last position; data comes back with the paths. 1 without a position or without memory.
  Result InsertCand(WideString text, double score, const void* data);
  Result Lookup();
  // Replaces the content of paths by the readings, best first.
  Result GetPath(List<Path>& paths);

  void SetAlpha(const MutableArray<double>& alpha);

  Context& context() { return context_; }
  Resource& resource() { return resource_; }
  // For processors beyond those of Update, which takes them out again.
  ma::MorphologyAnalyzerManager& analyzers() { return analyzers_; }
  CorrectorManager& correctors() { return correctors_; }
  SearchModelerManager& search_modeler() { return search_modeler_; }
  PostprocessManager& postprocesses() { return postprocesses_; }

 private:
  // Registries stand behind what their processors point to.
  Context context_;
  Resource resource_;
  ma::MorphologyAnalyzerManager analyzers_;
  CorrectorManager correctors_;
  SearchModelerManager search_modeler_;
  PostprocessManager postprocesses_;
};

}  // namespace kavrin::lm
