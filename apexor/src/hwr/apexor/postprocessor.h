#pragma once

#include "hwr/apexor/post_classifier.h"

namespace SCRB {

// Looks at the best template: when it's one of a group of look-alikes, the post-classifier decides, and the result list
// is adjusted.
class PostprocessorManager : public ModuleManager {
 public:
  PostprocessorManager(Context* context, ClassifierManager* classifier, PostClassifierManager* postClassifier)
      : ModuleManager(context), m_classifier(classifier), m_postClassifier(postClassifier) {}

  ResultCode Run(Ink* ink);

 private:
  ClassifierManager* m_classifier;
  PostClassifierManager* m_postClassifier;
};

}  // namespace SCRB
