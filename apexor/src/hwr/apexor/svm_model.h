#pragma once

#include "apexor/base.h"

// A support-vector machine in fixed point, 8192 = 1.0. The template-set reader checks it: whatever a loaded model
// refers to is there, and every support vector has its end node.
namespace SCRB {

struct SVMNode {
  int32_t index = -1;  // ascending within a vector; -1 ends it
  int32_t value = 0;
};

struct SVMParam {
  enum Type : uint16_t { kCSvc = 0, kNuSvc = 1, kOneClass = 2, kEpsilonSvr = 3, kNuSvr = 4 };
  enum Kernel : uint16_t { kLinear = 0, kCubic = 1 };
  uint16_t type = kCSvc;
  uint16_t kernel = kLinear;
  int32_t gamma = 0;
  int32_t coef0 = 0;
};

struct SVMModel : public Object {
  // Support vector i, up to its end node.
  const SVMNode* SupportVector(uint32_t i) const { return m_nodes.data() + size_t{i} * m_slot; }
  // The m_vectorCount coefficients of a row; there are m_classCount - 1 rows.
  const int32_t* Coefficients(uint32_t row) const { return m_coefficients.data() + size_t{row} * m_vectorCount; }

  SVMParam m_param;
  uint32_t m_classCount = 0;
  uint32_t m_vectorCount = 0;  // support vectors; those of class 0 come first, then those of class 1 ...
  uint32_t m_slot = 0;         // nodes that each support vector takes in m_nodes
  vector<SVMNode> m_nodes;
  vector<int32_t> m_coefficients;
  vector<int32_t> m_rho;     // per pair of classes: (0,1), (0,2) ... (1,2) ...
  vector<int32_t> m_labels;  // per class
  vector<int32_t> m_counts;  // support vectors per class
};

}  // namespace SCRB
