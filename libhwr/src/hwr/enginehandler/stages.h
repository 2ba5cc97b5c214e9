#pragma once

#include "hwr/context/context.h"
#include "hwr/feature/feature.h"
#include "hwr/optimalpath/optimalpathmanager.h"
#include "hwr/preprocessor/preprocessor.h"
#include "hwr/recognizer/recognizer.h"
#include "hwr/segmentation/segmentation.h"
#include "lm/languagemodelhandler.h"

namespace kavrin::hwr {

// The registries that a chain is wired into, in the order in which an ink passes them, and what the stages share.
// Processors point to the context and the language model, so those stand first and go last.
struct Stages : BuiltinBase {
  Stages() { context.resource = &language_model.resource(); }

  // False when a part of the chain couldn't be registered.
  bool complete() const {
    return preprocessors.complete() && features.complete() && segmentation.complete() && recognizer.complete() &&
           optimal_path.complete();
  }

  Context context;
  lm::LanguageModelHandler language_model;
  PreprocessorManager preprocessors;
  FeatureExtractor features;
  SegmentationManager segmentation;
  RecognizerManager recognizer;
  OptimalPathManager optimal_path;
};

// Adds processors to one of the registries, in this order. Stages::complete() tells later whether all went in.
template <typename... Processors, typename Registry>
void Register(Registry& registry) {
  ((void)registry.Register(Processors()), ...);
}

}  // namespace kavrin::hwr
