// The best template may stand for one of several characters that differ in a detail only. Its regions then name groups
// of such look-alikes, each with a model that decides from the detail's features. Either the decided character moves to
// the front of the result list, or the best one is ruled out and the next best is looked at.

#include "hwr/apexor/postprocessor.h"

#include <algorithm>

namespace SCRB {
namespace {

// How much nearer than the former best a decided candidate is placed.
constexpr uint32_t kLead = 5;

bool HasAllBits(const CharType& type, const CharType& wanted) {
  return (wanted.m_language & ~type.m_language) == 0 && (wanted.m_type & ~type.m_type) == 0;
}

bool Contains(const CRegionGroupRO& group, const CodeRO& code) {
  return std::any_of(group.m_codeLists.begin(), group.m_codeLists.end(), [&code](const vector<CodeRO>& list) {
    return std::find(list.begin(), list.end(), code) != list.end();
  });
}

// The result list during one look at its best template.
class Adjuster {
 public:
  Adjuster(const Context& context, TemplateMatchingContext* matching)
      : m_context(context), m_matching(*matching), m_results(matching->m_results) {}

  bool IsNeedProcessing() const {
    if (m_results.empty()) return false;
    const InkRO& best = m_matching.GetTemplate(m_results.front());
    for (uint32_t i = 0; i < best.region_count(); ++i) {
      const CRegionGroupRO& group = GroupOf(best.region(i));
      if (group.m_model != nullptr && !group.m_types.empty() &&
          HasAllBits(m_context.m_charSet.type(), group.m_types.front())) {
        return true;
      }
    }
    return false;
  }

  // True when the result stands; false when another template became the best and wants a look.
  bool ComputePostClassification(const Ink& ink, ClassifierManager* classifier, PostClassifierManager* postClassifier) {
    const TemplateDistance before = m_results.front();
    const InkRO& best = m_matching.GetTemplate(before);
    CodeRO chosen;
    bool rejected = false;
    for (uint32_t i = 0; i < best.region_count(); ++i) {
      const CRegion region = best.region(i);
      const CRegionGroupRO& group = GroupOf(region);
      if (!chosen.empty() && !Contains(group, chosen)) continue;

      uint32_t stroke = kUnset;
      if (region.m_kind == CRegion::kStroke) {
        stroke = FindStroke(best, region, ink, classifier);
        if (stroke == TemplateDistance::kNoMatch) {
          KAVRIN_LOG(kDebug, "indexStroke == UNIT_MAX id:%d\n", static_cast<int>(ink.m_id));
          continue;
        }
      }
      int16_t label = -1;
      const ResultCode result = postClassifier->Run(group, ink, static_cast<uint16_t>(stroke), &label);
      if (result == kObjectMissing) {
        m_isExhausted = true;
        return true;
      }
      if (Failed(result)) {
        KAVRIN_LOG(kDebug, "PostClassifier is failed id:%d\n", static_cast<int>(ink.m_id));
        continue;
      }
      uint32_t index = 0;
      if (Failed(FindTargetCodeIndex(best.code(), group, &index))) {
        KAVRIN_LOG(kDebug, "FindTargetCodeIndex is failed id:%d\n", static_cast<int>(ink.m_id));
        continue;
      }
      const vector<vector<CodeRO>>& lists = group.m_codeLists;
      if (lists.size() == 1 && label == 1) {
        if (lists[0].empty()) continue;
        RejectCandidate(lists[0][0]);
        rejected = true;
      } else if (label >= 0 && static_cast<uint32_t>(label) < lists.size() && index < lists[label].size()) {
        chosen = lists[label][index];
      }
    }

    if (rejected) m_matching.SortResults(static_cast<uint32_t>(m_context.m_value.cutoff));
    if (!chosen.empty()) {
      // The classifier didn't see the decided character at all: its own list is the better answer.
      if (Failed(AdjustCandidate(chosen))) {
        KAVRIN_LOG(kDebug, "AdjustCandidate is failed id:%d\n", static_cast<int>(ink.m_id));
      }
      return true;
    }
    return m_results.empty() || (m_results.front().set == before.set && m_results.front().index == before.index);
  }

  // Whether a decision failed for want of memory. The best template may then be any of its look-alikes.
  bool IsExhausted() const { return m_isExhausted; }

 private:
  const CRegionGroupRO& GroupOf(const CRegion& region) const {
    return m_matching.GetTemplateSets()[m_results.front().set]->m_regionGroups[region.m_group];
  }

  // The ink's stroke that the region is about.
  static uint32_t FindStroke(const InkRO& best, const CRegion& region, const Ink& ink, ClassifierManager* classifier) {
    uint32_t stroke = TemplateDistance::kNoMatch;
    const ResultCode result =
        classifier->FindMatchStroke(best.strokes()[region.m_stroke], best.slope(region.m_stroke), ink, &stroke);
    return Failed(result) ? TemplateDistance::kNoMatch : stroke;
  }

  // The position of the template's code among the variants of its class.
  static ResultCode FindTargetCodeIndex(const CodeRO& code, const CRegionGroupRO& group, uint32_t* index) {
    *index = 0;
    if (group.m_codeLists.empty() || group.m_codeLists.front().size() <= 1) return kSuccess;
    for (const vector<CodeRO>& list : group.m_codeLists) {
      const CodeRO* found = std::find(list.begin(), list.end(), code);
      if (found == list.end()) continue;
      *index = static_cast<uint32_t>(found - list.begin());
      return kSuccess;
    }
    return kNoTargetCode;
  }

  void RejectCandidate(const CodeRO& code) {
    for (TemplateDistance& entry : m_results) {
      if (m_matching.GetTemplate(entry).code() == code) entry.distance = TemplateDistance::kNoMatch;
    }
    const WideChar first = code.first();
    const char narrow[] = {first < 0x80 ? static_cast<char>(first) : '?', '\0'};
    KAVRIN_LOG(kDebug, "Reject Candidate %s(0x%04x)\n", narrow, static_cast<unsigned>(first));
  }

  // Moves the nearest candidate with the code to the front.
  ResultCode AdjustCandidate(const CodeRO& code) {
    if (m_results.size() < 2) return kSuccess;
    TemplateDistance* found = std::find_if(m_results.begin(), m_results.end(), [&](const TemplateDistance& entry) {
      return m_matching.GetTemplate(entry).code() == code;
    });
    if (found == m_results.end()) return kNotFound;
    const uint32_t best = m_results.front().distance;
    found->distance = best - std::min(best, kLead);
    std::rotate(m_results.begin(), found, found + 1);
    return kSuccess;
  }

  const Context& m_context;
  TemplateMatchingContext& m_matching;
  vector<TemplateDistance>& m_results;
  bool m_isExhausted = false;
};

}  // namespace

ResultCode PostprocessorManager::Run(Ink* ink) {
  TemplateMatchingContext* matching = m_pContext->GetClassifierContext();
  if (matching == nullptr) return kObjectMissing;
  Adjuster adjuster(*m_pContext, matching);
  while (adjuster.IsNeedProcessing()) {
    if (adjuster.ComputePostClassification(*ink, m_classifier, m_postClassifier)) break;
  }
  return adjuster.IsExhausted() ? kObjectMissing : kSuccess;
}

}  // namespace SCRB
