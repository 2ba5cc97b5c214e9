#pragma once

#include <memory>

#include "hwr/apexor/match_table.h"
#include "hwr/apexor/template_matching_context.h"

namespace SCRB {

// Finds the templates nearest to an ink. Run leaves them in the result list of the context's TemplateMatchingContext.
class Classifier : public Object {
 public:
  explicit Classifier(Context* context) : m_pContext(context) {}

  virtual ResultCode Run(Ink* ink) = 0;

  // Distance of two strokes or inks; the first is the template's. kNotOffered where the classifier has none.
  virtual ResultCode ComputeDistance(const StrokeRO& stroke, const QSlopeRO& slopes, const Ink::Stroke& ink,
                                     uint32_t* distance);
  virtual ResultCode ComputeDistance(const Ink::Stroke& a, const Ink::Stroke& b, uint32_t* distance);
  virtual ResultCode ComputeDistance(const Ink& a, const Ink& b, uint32_t* distance);

  // The ink stroke that's nearest to a template stroke, written forwards or backwards; 0xFFFFFFFF when there's none.
  ResultCode FindMatchStroke(const StrokeRO& stroke, const QSlopeRO& slopes, const Ink& ink, uint32_t* index);

  // A distance within the limit that at least `wanted` of the templates keep to, and not a lot more. The limit itself
  // when there are fewer. None is beyond it.
  static uint32_t FindLikely(const vector<TemplateDistance>& templates, uint32_t limit, uint64_t wanted);

 protected:
  // What a run needs.
  struct Templates {
    TemplateMatchingContext* matching = nullptr;
    const MatchTable* table = nullptr;
  };
  ResultCode GetTemplates(Templates* templates);

  // Makes a result of every template within the cut-off that has as many strokes as the ink, in the match table's
  // order. To the distance of the dots comes that of the table's entry in the list, if there is one.
  ResultCode BuildInitTable(const Ink& ink, const Templates& templates, uint32_t cutoff, const uint32_t* distances);

  Context* m_pContext;

 private:
  vector<TemplateDistance> m_found;  // room for BuildInitTable
};

// Runs the first, cheap pass, which thins out the templates. There is none for ink whose strokes may come in any order.
class PreClassifierManager : public ModuleManager {
 public:
  using ModuleManager::ModuleManager;
  ResultCode Run(Ink* ink);

 private:
  std::unique_ptr<Classifier> m_classifier;
};

// Runs the classifier proper.
class ClassifierManager : public ModuleManager {
 public:
  using ModuleManager::ModuleManager;
  // Ends without results when a reject template is the best match.
  ResultCode Run(Ink* ink);
  ResultCode FindMatchStroke(const StrokeRO& stroke, const QSlopeRO& slopes, const Ink& ink, uint32_t* index);

 private:
  ResultCode Create();
  std::unique_ptr<Classifier> m_classifier;
  std::unique_ptr<Classifier> m_anyOrder;  // for the ink that it takes
};

}  // namespace SCRB
