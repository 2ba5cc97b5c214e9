/*
 * Looks up the post-classifier that the context's settings name and passes the group on to it,
 * either with an ink to measure or with finished feature values.
 */
#include "hwr/apexor/post_classifier.h"

#include "hwr/apexor/svm_classifier.h"

namespace SCRB {

ResultCode PostClassifierManager::GetObject(uint32_t id, PostClassifier** out) {
  if (id != SVMClassifier::kId) return kOutOfRange;
  // The object is created on the first request and kept; the manager owns it, so the caller must
  // not delete what it gets.
  std::unique_ptr<PostClassifier>& object = m_objects[id];
  if (object == nullptr) object.reset(new SVMClassifier(m_pContext));
  if (object == nullptr) return kObjectMissing;
  *out = object.get();
  return kSuccess;
}

ResultCode PostClassifierManager::Run(const CRegionGroupRO& group, const Ink& ink, uint16_t stroke, int16_t* label) {
  PostClassifier* object = nullptr;
  // The setting is read on every call, and a failed lookup returns with the label untouched.
  const ResultCode result = GetObject(m_pContext->m_value.post_classifier, &object);
  return result == kSuccess ? object->Run(group, ink, stroke, label) : result;
}

ResultCode PostClassifierManager::Run(const CRegionGroupRO& group, const vector<int32_t>& features, int16_t* label) {
  PostClassifier* object = nullptr;
  const ResultCode result = GetObject(m_pContext->m_value.post_classifier, &object);
  return result == kSuccess ? object->Run(group, features, label) : result;
}

}  // namespace SCRB
