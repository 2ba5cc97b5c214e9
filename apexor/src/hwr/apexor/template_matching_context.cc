#include "hwr/apexor/template_matching_context.h"

#include <algorithm>

#include "hwr/apexor/match_table.h"

namespace SCRB {
namespace {

// Null when the image is refused, holds no templates, or there's no memory; the code tells which.
std::unique_ptr<InkSetRO> OpenImage(const uint8_t* image, uint32_t size, ResultCode* result) {
  std::unique_ptr<InkSetRO> set(new InkSetRO);
  *result = set == nullptr ? kObjectMissing : StaticStorage::Load(set.get(), image, size);
  if (!Failed(*result) && set->m_templates.empty()) *result = kNoTemplateSet;
  if (!Failed(*result)) return set;
  KAVRIN_LOG(kError, "Restore error");
  return nullptr;
}

}  // namespace

// Without a branch: which ones stay can't be foreseen.
void DropFar(uint32_t limit, vector<TemplateDistance>* templates) {
  TemplateDistance* kept = templates->begin();
  for (const TemplateDistance& entry : *templates) {
    *kept = entry;
    kept += entry.distance <= limit ? 1 : 0;
  }
  templates->Erase(kept, templates->end());
}

TemplateMatchingContext::TemplateMatchingContext(Context* context)
    : m_pContext(context), m_matchTable(new MatchTable) {}

TemplateMatchingContext::~TemplateMatchingContext() = default;

ResultCode TemplateMatchingContext::SetTemplate(const vector<TemplateData>& blocks) {
  ResultCode failure = kSuccess;
  for (const TemplateData& block : blocks) {
    ResultCode result = kSuccess;
    std::unique_ptr<InkSetRO> set = OpenImage(block.m_data, block.m_size, &result);
    if (set != nullptr && !m_modelSets.push_back(std::move(set))) result = kObjectMissing;
    if (result == kObjectMissing) return result;
    if (Failed(result)) failure = result;
  }
  const ResultCode result = UpdateTemplateSet();
  if (Failed(result)) return result;
  return m_activeSets.empty() ? failure : kSuccess;
}

ResultCode TemplateMatchingContext::SetTemplate(const uint8_t* image, uint32_t size) {
  ResultCode result = kSuccess;
  std::unique_ptr<InkSetRO> set = OpenImage(image, size, &result);
  if (set == nullptr) return result;
  // The old set lives until the active sets no longer name it.
  m_imageSet.swap(set);
  return SetTemplate(m_imageSet.get());
}

ResultCode TemplateMatchingContext::SetTemplate(const InkSetRO* set) {
  if (set == nullptr) return kInvalidArgument;
  if (set->m_templates.empty()) return kNoTemplateSet;
  m_externalSet = set;
  return UpdateTemplateSet();
}

ResultCode TemplateMatchingContext::ClearTemplate() {
  m_modelSets.Clear();
  m_externalSet = nullptr;
  return UpdateTemplateSet();
}

ResultCode TemplateMatchingContext::UpdateTemplateSet() {
  m_results.Clear();
  m_activeSets.Clear();
  if (m_matchTable != nullptr) m_matchTable->Invalidate();
  bool ok = m_matchTable != nullptr;
  for (const std::unique_ptr<InkSetRO>& set : m_modelSets) ok = m_activeSets.push_back(set.get()) && ok;
  if (m_externalSet != nullptr) ok = m_activeSets.push_back(m_externalSet) && ok;
  if (m_userTemplates.GetSet() != nullptr) ok = m_activeSets.push_back(m_userTemplates.GetSet()) && ok;
  return ok ? kSuccess : kObjectMissing;
}

const MatchTable* TemplateMatchingContext::GetMatchTable() {
  if (m_matchTable == nullptr) return nullptr;
  if (m_matchTable->IsCurrent(m_pContext->m_charSet)) return m_matchTable.get();
  m_results.Clear();
  return m_matchTable->Update(m_activeSets, m_pContext->m_charSet) ? m_matchTable.get() : nullptr;
}

void TemplateMatchingContext::SortResults(uint32_t cutoff) {
  DropFar(cutoff, &m_results);
  std::stable_sort(m_results.begin(), m_results.end(),
                   [](const TemplateDistance& a, const TemplateDistance& b) { return a.distance < b.distance; });
}

// The active sets refer to the manager's set, so they're rebuilt whatever the answer.

ResultCode TemplateMatchingContext::RegisterUserTemplate(Ink* ink, const CharType& type) {
  const ResultCode result = m_userTemplates.Register(ink, type);
  const ResultCode update = UpdateTemplateSet();
  return result != kSuccess ? result : update;
}

ResultCode TemplateMatchingContext::UnregisterUserTemplate(int32_t index) {
  const ResultCode result = m_userTemplates.Unregister(index);
  const ResultCode update = UpdateTemplateSet();
  return result != kSuccess ? result : update;
}

ResultCode TemplateMatchingContext::ClearUserTemplate() {
  m_userTemplates.Clear();
  return UpdateTemplateSet();
}

ResultCode TemplateMatchingContext::StoreUserTemplate(const uint8_t** image, uint32_t* size) const {
  return m_userTemplates.Store(image, size);
}

ResultCode TemplateMatchingContext::LoadUserTemplate(const uint8_t* image, uint32_t size) {
  const ResultCode result = m_userTemplates.Load(image, size);
  const ResultCode update = UpdateTemplateSet();
  return result != kSuccess ? result : update;
}

}  // namespace SCRB
