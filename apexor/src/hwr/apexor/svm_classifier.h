// Decides between look-alikes with a support-vector machine: the group's features are measured on the ink and given to
// the group's model. Fixed point throughout, 8192 = 1.0, so that every machine decides alike.
#pragma once

#include "hwr/apexor/post_classifier.h"

namespace SCRB {

class SVMClassifier : public PostClassifier {
 public:
  static constexpr uint32_t kId = 1;

  using PostClassifier::PostClassifier;

  // kNoTemplateSet for a group without a model; a feature's failure is passed on.
  ResultCode Run(const CRegionGroupRO& group, const Ink& ink, uint16_t stroke, int16_t* label) override;
  ResultCode Run(const CRegionGroupRO& group, const vector<int32_t>& features, int16_t* label) override;

  // The nodes end with one of index -1. The answer is a class's label; 1 or -1 for a one-class model; the value itself
  // for a regression.
  static ResultCode Predict(const SVMModel& model, const SVMNode* nodes, int16_t* label);
};

}  // namespace SCRB
