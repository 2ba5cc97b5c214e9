/*
 * Wires a chain of processors for the requested languages and takes inks through it. The setters
 * only record what changed and set needs_update; Run calls Update first, which then takes the old
 * chain apart, releases the models and wires a new one. An ink passes preprocessors, segmentation,
 * recognizer and path search. Ranked readings go straight into the result as blocks, others
 * through the language model first. Candidates stay in Run's reading until the end, because the
 * language model's nodes point to them.
 */
#include "hwr/enginehandler/umberenginehandler.h"

#include <algorithm>
#include <array>
#include <utility>

#include "cconv/korean.h"
#include "hwr/enginehandler/wiring.h"
#include "umber/umber.h"

namespace kavrin::hwr {

namespace {

// The flag counts as well, because ChooseChain depends on it: the same languages with another flag
// need another chain.
bool SameLanguages(const lm::LanguageRangeMap& a, const lm::LanguageRangeMap& b) {
  return a.single_character == b.single_character && a == b;
}

// As many texts as a block may get: the best reading's own, and the candidates that the search looked at.
constexpr uint32_t kMaxTexts = 1 + lm::SearchModeler::kCandidates;

// Moves a position's texts behind the first one, each once and in the order that they have as a word alone. There is
// room for kMaxTexts.
void AppendAlternatives(List<lm::Node>& position, MutableArray<WideString>& texts) {
  // Sorts pointers by insertion, so the nodes stay where they are in their list. Nodes beyond the
  // array's size are left out.
  std::array<lm::Node*, lm::SearchModeler::kCandidates> nodes;
  auto* end = nodes.begin();
  for (lm::Node& node : position) {
    if (end == nodes.end()) break;
    const auto ranks_before = [](lm::Node* a, lm::Node* b) {
      return lm::SearchModeler::RanksBefore(a->score[lm::kLanguageScore], b->score[lm::kLanguageScore]);
    };
    // upper_bound finds the place behind nodes of equal rank, so ties keep the order of the list.
    auto* const place = std::upper_bound(nodes.begin(), end, &node, ranks_before);
    // Opens a gap at the place: with A and C sorted and B to come, C moves up one. There is room
    // for it, since the loop stops once the array is full.
    std::copy_backward(place, end, end + 1);
    *place = &node;
    ++end;
  }
  for (auto* node = nodes.begin(); node != end; ++node) {
    // The best reading's text is already in front, so its own node drops out here as a repeat: "x"
    // followed by the nodes x, w and x ends as "x", "w".
    if (std::find(texts.begin(), texts.end(), (*node)->text) == texts.end()) texts.PushBack(std::move((*node)->text));
  }
}

}  // namespace

Result UmberEngineHandler::set_range(const lm::LanguageRangeMap& map) {
  if (map.empty()) return KAVRIN_FAIL(kInvalidArgument);
  const auto language = lm::PrimaryLanguage(map);
  // Neither runs a chain, so what the stored languages still need stays due.
  if (language == lm::LanguageRange::kGesture || language == lm::LanguageRange::kNone) return kSuccess;
  // A repeated request keeps the wired chain. If the last Update failed, needs_update is still set
  // and Run tries again.
  if (SameLanguages(map, context().languages)) return kSuccess;
  // Set before the map is touched, so the chain is due even if storing the languages fails.
  context().needs_update = true;
  auto& languages = context().languages;
  languages.single_character = map.single_character;
  if (languages.Assign(map)) return kSuccess;
  // Those of the last request must not stand in for them.
  languages.Clear();
  // With the map empty, Update fails until a later call stores languages again.
  return kOutOfMemory;
}

void UmberEngineHandler::set_library_path(const char* path) {
  library_path_ = path;
  context().needs_update = true;
}

void UmberEngineHandler::set_resource_path(const char* path) {
  String directory(path);
  // A null path is logged as an error and an empty one as a warning. Either way the old directory
  // stays in force and no update becomes due.
  if (directory.empty()) {
    const auto level = path == nullptr ? Debug::kError : Debug::kWarning;
    (void)Debug::LogCode(level, KAVRIN_WIDE(__FILE__), __LINE__, __func__, kInvalidArgument);
    return;
  }
  // Either separator counts as an ending: "models" becomes "models/", while "models/" stays as it
  // is.
  if (directory.back() != '/' && directory.back() != '\\') directory += '/';
  stages_->language_model.resource().set_static_path(directory.CStr());
  context().needs_update = true;
}

Result UmberEngineHandler::SetOutputInkPath(const String& path) {
  output_ink_path_ = path;
  if (path.empty()) {
    KAVRIN_LOG(kInfo, "Ink output MODE : OFF");
  } else {
    KAVRIN_LOG(kInfo, "Ink output MODE : ON -> path : %s", path.CStr());
  }
  return kSuccess;
}

// Leaves the argument untouched while writing is off.
Result UmberEngineHandler::GetOutputInkPath(String& path) const {
  constexpr Result kOff{7};
  if (output_ink_path_.empty()) return kOff;
  path = output_ink_path_;
  return kSuccess;
}

// Never returns null: the pointer leads to a member of the handler, which each call fills anew.
const WideString* UmberEngineHandler::available_language() {
  String list;
  (void)stages_->language_model.resource().GetAvailableLanguageList(&list);
  (void)utility::korean::ConvertKcs5601ToUnicode()(list, &available_language_);
  return &available_language_;
}

Result UmberEngineHandler::Update() {
  if (!context().needs_update) return kSuccess;
  const auto& languages = context().languages;
  if (languages.empty()) return KAVRIN_FAIL(kInvalidArgument);
  KAVRIN_LOG(kDebug, "Update Context.\n");
  // From here on the old chain is gone, whatever comes of the new one. needs_update stays set
  // until everything has succeeded, so after a failure the next Run starts over from this point.
  stages_->preprocessors.Clear();
  stages_->features.Clear();
  stages_->segmentation.Clear();
  (void)stages_->optimal_path.Unregister();
  (void)stages_->recognizer.Unregister();
  // Only now does nothing point into the model images any more.
  stages_->language_model.resource().Release();
  // Judged further down together with the chain, which is wired even if this failed.
  const Result model = stages_->language_model.SetLanguageMap(languages);

  const auto* range = languages.Find(lm::PrimaryLanguage(languages));
  if (const Chain chain = ChooseChain(range->second, languages.single_character)) {
    chain(*stages_);
  } else {
    // Without a chain no recognizer is registered, so Run returns kFailed, at the latest when it
    // looks for one.
    KAVRIN_LOG(kError, "Not supported Language (%d)\n", range->first);
  }
  // A part that found no memory or no model file may find it for the next request. Without it texts would be wrong.
  if (model != kSuccess || !stages_->complete()) return KAVRIN_FAIL(kFailed);
  context().needs_update = false;
  return kSuccess;
}

Result UmberEngineHandler::Run(const Trace& trace) {
  if (const Result result = Update(); result != kSuccess) return result;
  Recognizer* recognizer = stages_->recognizer.get();
  if (recognizer == nullptr) return kFailed;
  // They belong to one ink; those of the ink before would shift the stroke counts in
  // UpdateResultContext.
  context().stray_strokes.Clear();
  // The chains of engines that prepare the ink themselves have none of the stages before them.
  Trace copy;
  const auto& preprocessors = stages_->preprocessors.run_order();
  const bool has_stages = !preprocessors.empty() || !stages_->segmentation.run_order().empty();
  // The stages may change the copy, while the recognizer also gets the caller's trace as it was.
  // Without stages the copy is spared and the trace stands in for both.
  if (has_stages && !copy.Assign(trace)) return KAVRIN_FAIL(kOutOfMemory);
  for (Preprocessor* preprocessor : preprocessors) {
    const Result result = preprocessor->Run(copy);
    if (result != kSuccess) return KAVRIN_FAIL(result);
  }
  // Made after the preprocessors have run, because the segment and the feature map describe the
  // copy as they leave it.
  const Segment strokes(copy, Trace::kAnyMark);
  FeatureMap map(stages_->features, copy, strokes);
  MutableArray<Segmentation::CellMatrix> cells;
  for (Segmentation* step : stages_->segmentation.run_order()) {
    const Result result = step->Run(&context(), copy, map, cells);
    if (result != kSuccess) return result;
  }
  Recognizer::Reading reading;
  const Recognizer::Ink ink{trace, has_stages ? copy : trace, map, cells};
  if (const Result result = recognizer->Run(ink, reading); result != kSuccess) return result;
  // The search turns words into positions. A recognizer that fills the positions itself leaves the
  // words empty and skips it.
  if (!reading.words.empty() && stages_->optimal_path.get() != nullptr) {
    const Result result = stages_->optimal_path.Run(reading.words, reading.positions);
    if (result != kSuccess) return result;
  }
  // The map keeps a shortage of memory to itself until asked. The recognizer is the last step to
  // be handed the map, and nothing has reached the result yet.
  if (map.exhausted()) return KAVRIN_FAIL(kOutOfMemory);
  // Nothing can be added to a character.
  const SettingObject* setting = context().setting;
  const bool complete = setting == nullptr || setting->recognition.continuity ||
                        setting->recognition.mode == SettingObject::kSingleCharacter;
  // The flag matters only on this way; UpdateResultContext chooses the complete type itself.
  if (reading.is_ranked) return AppendBlocks(reading.positions, complete);
  if (const Result result = RunLanguageModel(reading.positions); result != kSuccess) return result;
  return UpdateResultContext();
}

// Needs no chain and so doesn't call Update, which fits set_range, where a gesture request leaves
// the stored languages alone.
Result UmberEngineHandler::Gesture(const Trace& trace) {
  MutableArray<Candidates> gesture;
  const Result result = Umber::GestureRecognize(trace, gesture);
  return result == kSuccess ? AppendBlocks(gesture, true) : result;
}

Result UmberEngineHandler::AppendBlocks(MutableArray<Candidates>& positions, bool complete) {
  // Without a result object the reading is dropped, and that still counts as success.
  if (context().result == nullptr) return kSuccess;
  int32_t strokes = 0;
  for (Candidates& position : positions) {
    if (position.empty()) continue;
    ResultObject::Block block;
    block.complete_type = complete ? ResultObject::kCompleteAll : ResultObject::kCompleteNone;
    // A running total, with the first candidate speaking for its position: two positions of 7
    // strokes end at 7 and 14.
    block.stroke_count = strokes += position[0].stroke_count;
    block.score = position[0].score;
    if (!block.candidates.Reserve(position.size())) return KAVRIN_FAIL(kOutOfMemory);
    for (Candidate& candidate : position) block.candidates.PushBack(std::move(candidate.text));
    // A block without text is refused and stays out of the result.
    if (context().result->PushBlock(std::move(block)) == kOutOfMemory) return kOutOfMemory;
  }
  return kSuccess;
}

Result UmberEngineHandler::RunLanguageModel(MutableArray<Candidates>& lines) {
  auto& model = stages_->language_model;
  (void)model.Clear();
  for (Candidates& line : lines) {
    // An empty list opens no word, so the model's positions count only lists that have candidates.
    if (line.empty()) continue;
    if (const Result result = model.InsertWord(); result != kSuccess) return result;
    for (auto& candidate : line) {
      // The candidate's address goes along as the node's data. UpdateResultContext casts it back
      // to read strokes and score, so the lists must neither move nor go away before that.
      const Result result = model.InsertCand(std::move(candidate.text), candidate.score, &candidate);
      if (result != kSuccess) return result;
    }
  }
  return model.Lookup();
}

Result UmberEngineHandler::UpdateResultContext() {
  List<lm::Path>& readings = stages_->language_model.context().GetPathList();
  if (readings.empty()) return kSuccess;
  if (context().result == nullptr) {
    KAVRIN_LOG(kError, "Result Context is NULL\n");
    return kSuccess;
  }
  const bool continuity = context().setting != nullptr && context().setting->recognition.continuity;
  // Collected first and pushed afterwards, so running out of memory while the blocks are built
  // leaves the result unchanged.
  MutableArray<ResultObject::Block> blocks;
  if (!blocks.Reserve(readings.front().size())) return KAVRIN_FAIL(kOutOfMemory);
  auto& positions = stages_->language_model.context().GetNodeData();
  uint32_t strokes = 0;
  // Moves on across the blocks, so the stray strokes have to be in ascending order. With strays 1
  // and 4 and two words of 2 strokes each, the first word ends at 3, which is 2 and stray 1, and
  // the second at 6, which is 5 and stray 4.
  const uint32_t* stray = context().stray_strokes.begin();
  for (lm::Node& best : readings.front()) {
    ResultObject::Block block;
    block.complete_type = continuity ? ResultObject::kCompleteAll : ResultObject::kCompletePart;
    strokes += static_cast<uint32_t>(static_cast<const Candidate*>(best.data)->stroke_count);
    // A word's dots of a bouncing pen count with it.
    for (; stray != context().stray_strokes.end() && *stray <= strokes; ++stray) ++strokes;
    block.stroke_count = static_cast<int32_t>(strokes);
    block.score = static_cast<const Candidate*>(best.data)->score;
    if (!block.candidates.Reserve(kMaxTexts)) return KAVRIN_FAIL(kOutOfMemory);
    block.candidates.PushBack(std::move(best.text));
    // The number of blocks so far is the index of this position, because each turn adds one block,
    // even if its text is empty.
    if (blocks.size() < positions.size()) AppendAlternatives(positions[blocks.size()], block.candidates);
    blocks.PushBack(std::move(block));
  }
  for (auto& block : blocks) {
    // A block without text is refused and stays out of the result.
    const Result result = context().result->PushBlock(std::move(block));
    if (result == kOutOfMemory) return result;
  }
  return kSuccess;
}

}  // namespace kavrin::hwr
