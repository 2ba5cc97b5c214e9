/*
 * Sets up the state that the stages share, with the matching context made only when it is first
 * asked for.
 */
#include "hwr/apexor/context.h"

#include "hwr/apexor/template_matching_context.h"

namespace SCRB {

Context::Context(uint16_t classifier, uint16_t postClassifier) {
  KAVRIN_LOG(kInfo, "Create: 0x%08X\n", static_cast<uint32_t>(reinterpret_cast<uintptr_t>(this)));
  m_value.classifier = classifier;
  m_value.post_classifier = postClassifier;
}

Context::~Context() { KAVRIN_LOG(kInfo, "Delete: 0x%08X\n", static_cast<uint32_t>(reinterpret_cast<uintptr_t>(this))); }

void Context::SetBound(uint16_t left, uint16_t top, uint16_t right, uint16_t bottom) {
  m_bound = {left, top, right, bottom};
  m_bBound = true;
}

// After a failed allocation the pointer is still null, so the next call tries again. Once created,
// the same object is returned each time.
TemplateMatchingContext* Context::GetClassifierContext() {
  constexpr int32_t kDynamicTimeWarping = 2;
  if (m_pClassifier == nullptr && m_value.classifier == kDynamicTimeWarping) {
    m_pClassifier.reset(new TemplateMatchingContext(this));
  }
  return m_pClassifier.get();
}

}  // namespace SCRB
