#include "hwr/apexor/svm_classifier.h"

#include <algorithm>

#include "hwr/apexor/feature_manager.h"
#include "hwr/apexor/feature_measures.h"

namespace SCRB {
namespace {

constexpr int64_t kOne = 8192;

// Truncates toward zero, as the models were made for. Features of unscaled ink can leave the 32-bit range; they stay at
// its end instead of changing their sign.
int32_t Multiply(int32_t a, int32_t b) { return ClampToInt32(int64_t{a} * b / kOne); }

int32_t Dot(const SVMNode* x, const SVMNode* y) {
  int64_t sum = 0;
  while (x->index != -1 && y->index != -1) {
    if (x->index == y->index) {
      sum += Multiply(x++->value, y++->value);
    } else if (x->index < y->index) {
      ++x;
    } else {
      ++y;
    }
  }
  return ClampToInt32(sum);
}

int32_t KernelFunction(const SVMNode* x, const SVMNode* y, const SVMParam& param) {
  if (param.kernel == SVMParam::kLinear) return Dot(x, y);
  if (param.kernel != SVMParam::kCubic) return 0;
  const int32_t v = ClampToInt32(int64_t{Multiply(param.gamma, Dot(x, y))} + param.coef0);
  return Multiply(Multiply(v, v), v);
}

// The share of `count` support vectors in a decision.
int64_t Weigh(const int32_t* coefficients, const int32_t* kernels, uint32_t first, uint32_t count) {
  int64_t sum = 0;
  for (uint32_t i = first; i < first + count; ++i) sum += Multiply(coefficients[i], kernels[i]);
  return sum;
}

// Every pair of classes decides for one of them; the class with the most votes wins, the lower number among equals.
ResultCode Vote(const SVMModel& model, const vector<int32_t>& kernels, int16_t* label) {
  vector<int32_t> votes;
  if (!votes.Resize(model.m_classCount)) return kObjectMissing;
  uint32_t pair = 0, first_i = 0;
  for (uint32_t i = 0; i < model.m_classCount; ++i) {
    const uint32_t count_i = model.m_counts[i];
    uint32_t first_j = first_i + count_i;
    for (uint32_t j = i + 1; j < model.m_classCount; ++j) {
      const uint32_t count_j = model.m_counts[j];
      const int64_t decision = Weigh(model.Coefficients(j - 1), kernels.data(), first_i, count_i) +
                               Weigh(model.Coefficients(i), kernels.data(), first_j, count_j) - model.m_rho[pair++];
      ++votes[decision > 0 ? i : j];
      first_j += count_j;
    }
    first_i += count_i;
  }
  const auto winner = std::max_element(votes.begin(), votes.end()) - votes.begin();
  *label = static_cast<int16_t>(model.m_labels[winner]);
  return kSuccess;
}

}  // namespace

ResultCode SVMClassifier::Run(const CRegionGroupRO& group, const Ink& ink, uint16_t stroke, int16_t* label) {
  if (group.m_model == nullptr) {
    KAVRIN_LOG(kWarning, "SVM Model is NULL\n");
    return kNoTemplateSet;
  }
  vector<int32_t> features;
  if (!features.Resize(group.m_featureSets.size())) return kObjectMissing;
  // One variable for all: a feature that succeeds without writing repeats the value before it.
  int32_t value = 0;
  for (uint32_t i = 0; i < features.size(); ++i) {
    const ResultCode result = FeatureManager::Run(group.m_featureSets[i], ink, stroke, &value);
    if (Failed(result)) return result;
    features[i] = value;
  }
  return Run(group, features, label);
}

ResultCode SVMClassifier::Run(const CRegionGroupRO& group, const vector<int32_t>& features, int16_t* label) {
  if (group.m_model == nullptr) {
    KAVRIN_LOG(kWarning, "SVM Model is NULL\n");
    return kNoTemplateSet;
  }
  vector<SVMNode> nodes;
  if (!nodes.Resize(features.size() + size_t{1})) return kObjectMissing;  // the last one is the end
  for (uint32_t i = 0; i < features.size(); ++i) nodes[i] = {static_cast<int32_t>(i) + 1, features[i]};
  return Predict(*group.m_model, nodes.data(), label);
}

ResultCode SVMClassifier::Predict(const SVMModel& model, const SVMNode* nodes, int16_t* label) {
  const uint16_t type = model.m_param.type;
  const bool single = type == SVMParam::kOneClass || type == SVMParam::kEpsilonSvr || type == SVMParam::kNuSvr;
  vector<int32_t> kernels;
  if (!kernels.Resize(model.m_vectorCount)) return kObjectMissing;
  for (uint32_t i = 0; i < model.m_vectorCount; ++i) {
    kernels[i] = KernelFunction(nodes, model.SupportVector(i), model.m_param);
  }
  if (!single) return Vote(model, kernels, label);

  const int64_t decision = Weigh(model.Coefficients(0), kernels.data(), 0, kernels.size()) - model.m_rho[0];
  *label = static_cast<int16_t>(type != SVMParam::kOneClass ? decision : decision > 0 ? 1 : -1);
  return kSuccess;
}

}  // namespace SCRB
