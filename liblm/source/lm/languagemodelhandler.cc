/*
 * Turns the candidate words of a line into ranked paths. SetLanguageMap picks the processors for
 * the language; InsertWord then opens a position, InsertCand fills the last one, and Lookup runs
 * correctors, search and postprocesses in that order. They all work on the one context, from which
 * GetPath copies the result. Clear readies it for the next line without touching languages or
 * processors.
 */
#include "lm/languagemodelhandler.h"

#include "lm/preprocess.h"
#include "lm/syntaxrule.h"
#include "wesra/koreanmorphologyanalyzer.h"

namespace kavrin::lm {

Result LanguageModelHandler::SetLanguageMap(const LanguageRangeMap& map) {
  (void)context_.SetLanguageMap(map);
  const Result result = Update();
  // A copy that ran out of memory has fewer entries than the map, even if the update itself went
  // well.
  return context_.GetLanguageMap().size() == map.size() ? result : kOutOfMemory;
}

// Also empties the postprocesses and registers none, so callers must add theirs after setting the
// languages.
Result LanguageModelHandler::Update() {
  correctors_.Clear();
  (void)search_modeler_.Unregister();
  postprocesses_.Clear();
  (void)analyzers_.Unregister();
  // The blocks may be gone with the images that they lay in.
  context_.GetDBMap().Clear();

  // A processor that finds no memory is logged and left out.
  const auto language = PrimaryLanguage(context_.GetLanguageMap());
  (void)correctors_.Register(PreProcess());
  (void)correctors_.Register(SyntaxRule(language));
  if (language == LanguageRange::kKorean) (void)analyzers_.Register(ma::KoreanMorphologyAnalyzer());
  if (language == LanguageRange::kEnglish) {
    Resource::DataType block;
    // The block goes in before the search modeler is registered with this context. Without a block
    // the search is registered all the same.
    if (resource_.Get(language, Resource::kLanguageModel, block) == kSuccess) {
      (void)context_.GetDBMap().Insert({block.model, block});
    }
  }
  (void)search_modeler_.Register(SearchModeler(&context_));
  return correctors_.complete() && search_modeler_.complete() && analyzers_.complete() ? kSuccess : kOutOfMemory;
}

Result LanguageModelHandler::Clear() {
  context_.Clear();
  return kSuccess;
}

Result LanguageModelHandler::InsertWord() {
  auto& positions = context_.GetNodeData();
  // An empty last position is used again, so two calls in a row leave one position.
  if (!positions.empty() && positions.back().empty()) {
    KAVRIN_LOG(kError, "Last andidate list is empty.\n");
    return kSuccess;
  }
  if (!positions.Resize(positions.size() + size_t{1})) {
    KAVRIN_LOG(kError, "Context node table error.\n");
    return kFailed;
  }
  return kSuccess;
}

Result LanguageModelHandler::InsertCand(WideString text, double score, const void* data) {
  auto& positions = context_.GetNodeData();
  if (positions.empty()) {
    KAVRIN_LOG(kError, "Node table is empty.\n");
    return kFailed;
  }
  Node node;
  node.text = std::move(text);
  // Only the pointer is kept; the caller gets it back in the nodes of the paths.
  node.data = data;
  node.score[kRecognitionScore] = score;
  return positions.back().PushBack(std::move(node)) ? kSuccess : kFailed;
}

Result LanguageModelHandler::Lookup() {
  if (context_.GetNodeData().empty()) return kSuccess;
  for (Corrector* corrector : correctors_.run_order()) {
    if (corrector->Run(context_) != kSuccess) return KAVRIN_FAIL(kFailed);
  }
  // There is no search modeler until the languages have been set.
  if (search_modeler_.get() == nullptr) return KAVRIN_FAIL(kFailed);
  if (const Result result = search_modeler_.get()->Run(context_); result != kSuccess) return result;
  for (Postprocess* postprocess : postprocesses_.run_order()) {
    if (postprocess->Run(context_) != kSuccess) return KAVRIN_FAIL(kFailed);
  }
  return kSuccess;
}

Result LanguageModelHandler::GetPath(List<Path>& paths) {
  // A caller may pass the context's own list, which needs no copy.
  if (&paths != &context_.GetPathList()) paths = context_.GetPathList();
  return kSuccess;
}

void LanguageModelHandler::SetAlpha(const MutableArray<double>& alpha) { context_.GetAlpha() = alpha; }

}  // namespace kavrin::lm
