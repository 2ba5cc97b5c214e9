#pragma once

#include <memory>

#include "hwr/apexor/ink_analyzer.h"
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

 protected:
  // What a run needs.
  struct Templates {
    TemplateMatchingContext* matching = nullptr;
    const MatchTable* table = nullptr;
  };
  ResultCode GetTemplates(Templates* templates);

  // Makes a result of every template within the cut-off that has as many strokes as the ink, in the match table's
  // order. The distance is that of the dots and what `measure` says of the table's entry.
  template <typename Measure>
  ResultCode BuildInitTable(const Ink& ink, const Templates& templates, uint32_t cutoff, Measure measure);

  // Both have dots.
  uint32_t MeasureDots(const Ink& ink, uint32_t inkDots, const InkRO& model, uint32_t modelDots) const;

  Context* m_pContext;
};

template <typename Measure>
ResultCode Classifier::BuildInitTable(const Ink& ink, const Templates& templates, uint32_t cutoff, Measure measure) {
  const auto entries = templates.table->GetEntries(ink.m_strokes.size());
  vector<TemplateDistance>& results = templates.matching->m_results;
  results.Clear();
  if (!results.Resize(entries.size())) return kObjectMissing;
  const uint32_t penalty = static_cast<uint32_t>(m_pContext->m_value.dot_penalty);
  uint32_t dots = 0;
  InkAnalyzer::GetDotSize(&ink, &dots);
  // Without a branch: which ones stay can't be foreseen.
  TemplateDistance* kept = results.begin();
  for (const MatchTable::Entry& entry : entries) {
    uint64_t distance = measure(entry);
    // With dots on one side only each of them lacks its partner.
    distance += dots == 0 || entry.dots == 0
                    ? uint64_t{dots + entry.dots} * penalty
                    : MeasureDots(ink, dots, templates.matching->GetTemplate(entry), entry.dots);
    kept->set = entry.set;
    kept->index = entry.index;
    kept->distance = static_cast<uint32_t>(distance);
    kept->strokes = entry.strokes;
    kept += distance <= cutoff ? 1 : 0;
  }
  results.Resize(kept - results.begin());
  return kSuccess;
}

// Runs the first, cheap pass, which thins out the templates.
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
};

}  // namespace SCRB
