#pragma once

#include <array>
#include <memory>

#include "hwr/apexor/classifier.h"

namespace SCRB {

// Decides which class of a region group an ink belongs to.
class PostClassifier : public Object {
 public:
  explicit PostClassifier(Context* context) : m_pContext(context) {}

  // Measures the group's features on the ink. The stroke is 0xFFFF when the region isn't tied to one.
  virtual ResultCode Run(const CRegionGroupRO& group, const Ink& ink, uint16_t stroke, int16_t* label) = 0;
  // Decides on given feature values.
  virtual ResultCode Run(const CRegionGroupRO& group, const vector<int32_t>& features, int16_t* label) = 0;

 protected:
  Context* m_pContext;
};

// Creates the post-classifier that the settings name, on first use, and runs it.
class PostClassifierManager : public ModuleManager {
 public:
  using ModuleManager::ModuleManager;
  ResultCode GetObject(uint32_t id, PostClassifier** out);
  ResultCode Run(const CRegionGroupRO& group, const Ink& ink, uint16_t stroke, int16_t* label);
  ResultCode Run(const CRegionGroupRO& group, const vector<int32_t>& features, int16_t* label);

 private:
  std::array<std::unique_ptr<PostClassifier>, 3> m_objects;
};

}  // namespace SCRB
