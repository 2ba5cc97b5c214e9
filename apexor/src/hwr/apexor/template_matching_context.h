#pragma once

#include <memory>

#include "hwr/apexor/context.h"
#include "hwr/apexor/template_set.h"
#include "hwr/apexor/user_template_manager.h"

namespace SCRB {

class MatchTable;

// A template in the race and how far it is from the ink.
struct TemplateDistance {
  static constexpr uint32_t kNoMatch = 0xFFFFFFFF;
  uint16_t set = 0;       // in the active sets
  uint16_t index = 0;     // in that set's templates
  uint32_t distance = 0;  // lower is better
  uint32_t strokes = 0;   // see MatchTable::Entry::strokes
  uint32_t before = 0;    // the distance that the stage before gave it, which decides between equal ones
  friend bool operator==(const TemplateDistance& a, const TemplateDistance& b) {
    return a.set == b.set && a.index == b.index && a.distance == b.distance;
  }
};

// Leaves those within the limit, in their order.
void DropFar(uint32_t limit, vector<TemplateDistance>* templates);

// The template sets that take part, and the one result list that the stages hand on: static matching fills it, dynamic
// time warping scores it, post-classification adjusts it, the engine handler makes candidates of it.
class TemplateMatchingContext : public Object {
 public:
  explicit TemplateMatchingContext(Context* context);
  ~TemplateMatchingContext() override;

  // Model templates. Images and sets given here stay the caller's and must outlive their use. A bad image among several
  // is logged and skipped.
  ResultCode SetTemplate(const vector<TemplateData>& blocks);
  ResultCode SetTemplate(const uint8_t* image, uint32_t size);
  ResultCode SetTemplate(const InkSetRO* set);
  ResultCode ClearTemplate();

  // Rebuilds the active sets: the model sets, then the external set, then the user's. Empties the results.
  ResultCode UpdateTemplateSet();
  const vector<const InkSetRO*>& GetTemplateSets() const { return m_activeSets; }

  // Of a result or of an entry of the match table.
  template <typename Entry>
  const InkRO& GetTemplate(const Entry& entry) const {
    return m_activeSets[entry.set]->m_templates[entry.index];
  }

  // The templates that take part now, laid out for the classifiers. Results that refer to an older table go. Null
  // without memory.
  const MatchTable* GetMatchTable();

  // Sorts the results by ascending distance and drops those beyond the cut-off. Equal distances keep their order.
  void SortResults(uint32_t cutoff);

  // User templates; see UserTemplateManager.
  ResultCode RegisterUserTemplate(Ink* ink, const CharType& type);
  ResultCode UnregisterUserTemplate(int32_t index);
  ResultCode ClearUserTemplate();
  ResultCode StoreUserTemplate(const uint8_t** image, uint32_t* size) const;
  ResultCode LoadUserTemplate(const uint8_t* image, uint32_t size);
  // Empty without user templates.
  const vector<Ink>& GetUserTemplateInk() const { return m_userTemplates.GetInk(); }

  vector<TemplateDistance> m_results;  // the templates still in the race, nearest first

 private:
  Context* m_pContext;
  vector<std::unique_ptr<InkSetRO>> m_modelSets;
  std::unique_ptr<InkSetRO> m_imageSet;     // from the one-image form of SetTemplate
  const InkSetRO* m_externalSet = nullptr;  // given from outside, or m_imageSet
  vector<const InkSetRO*> m_activeSets;
  UserTemplateManager m_userTemplates;
  std::unique_ptr<MatchTable> m_matchTable;
};

}  // namespace SCRB
