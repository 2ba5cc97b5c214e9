/*
 * Collects ink point by point and recognizes it with stages that share one context. A run prepares
 * the ink in place, narrows the templates down if a first pass is set, measures them,
 * postprocesses the matches and turns them into texts with scores in the ink. The matches
 * themselves stay in the context, where the similarity check for new user templates reads them.
 * The language has to be set before the type, because setting the type chooses the preprocessors
 * and the cut-off from it. Template calls go on to the context and answer kObjectMissing without
 * one.
 */
#include "apexor/engine_handler.h"

#include "hwr/apexor/match_table.h"
#include "hwr/apexor/postprocessor.h"
#include "hwr/apexor/preprocessor.h"
#include "hwr/apexor/shape_net.h"

namespace SCRB {
namespace {

// Marks a language or a cut-off that hasn't been set, so SetCutoff refuses it as a value.
constexpr uint32_t kUnsetWord = 0xFFFFFFFF;

// A gesture is easily mistaken for a letter, so it has to match well.
constexpr int32_t kGestureCutoff = 1200;

}  // namespace

// The context comes first, since each stage is given a pointer to it, and the postprocessor last,
// since it also takes two of the other stages. A constructor can't return a failure, so whatever
// couldn't be made stays null until HasStages is asked.
EngineHandler::EngineHandler() {
  KAVRIN_LOG(kInfo, "Create EngineHandler: 0x%08X\n", static_cast<uint32_t>(reinterpret_cast<uintptr_t>(this)));
  m_pContext.reset(new Context(2, 1));
  Context* context = m_pContext.get();
  if (context == nullptr) return;
  m_preprocessors.reset(new PreprocessorManager(context));
  m_preClassifier.reset(new PreClassifierManager(context));
  m_classifier.reset(new ClassifierManager(context));
  m_postClassifier.reset(new PostClassifierManager(context));
  m_postprocessor.reset(new PostprocessorManager(context, m_classifier.get(), m_postClassifier.get()));
}

EngineHandler::~EngineHandler() {
  KAVRIN_LOG(kInfo, "Delete EngineHandler: 0x%08X\n", static_cast<uint32_t>(reinterpret_cast<uintptr_t>(this)));
}

bool EngineHandler::HasStages() const {
  return m_pContext != nullptr && m_preprocessors != nullptr && m_preClassifier != nullptr && m_classifier != nullptr &&
         m_postClassifier != nullptr && m_postprocessor != nullptr;
}

// Settings

ResultCode EngineHandler::SetLang(uint32_t language, uint32_t, uint32_t language2) {
  // Only remembered here. Preprocessors, cut-off and character set follow with the next SetType.
  m_lang = language;
  m_lang2 = language2;
  return kSuccess;
}

ResultCode EngineHandler::SetType(uint32_t type) {
  if (!HasStages()) return kObjectMissing;
  if (m_lang == kUnsetWord || m_lang2 == kUnsetWord) return kStateMissing;

  if (!ChoosePreprocessors(m_lang, type, &m_pContext->m_preprocessors)) return kObjectMissing;
  m_pContext->m_anyOrder = (m_lang & kAnyOrderBits) != 0;

  // A cut-off from SetCutoff wins over the usual one. Without it, gestures alone get 1200, while
  // gestures together with another language keep the general setting, because the comparison is
  // with the whole word and not with the bit.
  const int32_t usual = m_lang == kGestureBit ? kGestureCutoff : Settings().cutoff;
  m_pContext->m_value.cutoff = m_cutoff == kUnsetWord ? usual : static_cast<int32_t>(m_cutoff);

  // Changes a copy of the present type, so that its other fields keep their values.
  CharType charType = m_pContext->m_charSet.type();
  charType.m_language = m_lang;
  charType.m_type = type;
  m_pContext->m_charSet.SetType(charType);
  return kSuccess;
}

CharType EngineHandler::GetCharType() const {
  return m_pContext == nullptr ? CharType() : m_pContext->m_charSet.type();
}

ResultCode EngineHandler::SetCutoff(uint32_t cutoff) {
  if (cutoff == 0 || cutoff == kUnsetWord) return kInvalidArgument;
  if (m_pContext == nullptr) return kObjectMissing;
  // Kept beside the context's value, so that a later SetType doesn't put the usual cut-off back.
  m_cutoff = cutoff;
  m_pContext->m_value.cutoff = static_cast<int32_t>(cutoff);
  return kSuccess;
}

ResultCode EngineHandler::SetNearest(uint32_t count) {
  // The setting is a signed number, so larger counts would turn negative.
  if (count == 0 || count > INT32_MAX) return kInvalidArgument;
  if (m_pContext == nullptr) return kObjectMissing;
  m_pContext->m_value.max_candidates = static_cast<int32_t>(count);
  return kSuccess;
}

// With 0, Run leaves the ranking by shape out.
void EngineHandler::LookAtShapes(uint32_t trust) { m_shapeTrust = trust; }

ResultCode EngineHandler::SetArea(uint16_t left, uint16_t top, uint16_t right, uint16_t bottom) {
  if (m_pContext == nullptr) return kObjectMissing;
  m_pContext->SetBound(left, top, right, bottom);
  return kSuccess;
}

ResultCode EngineHandler::SetCodeSet(const WideChar* codes) {
  if (m_pContext == nullptr) return kObjectMissing;
  return m_pContext->m_charSet.SetCodeSet(codes) ? kSuccess : kObjectMissing;
}

ResultCode EngineHandler::SetUserCodes(std::u16string_view codes) {
  if (m_pContext == nullptr) return kObjectMissing;
  return m_pContext->m_charSet.SetUserCodes(codes) ? kSuccess : kObjectMissing;
}

// False as well when there is no match table, or when the character lies beyond the table's end.
bool EngineHandler::CanAnswer(WideChar character) {
  const MatchTable* table = Templates() == nullptr ? nullptr : Templates()->GetMatchTable();
  return table != nullptr && character < table->characters().size() && table->characters()[character];
}

// Ink. The open stroke is the last one; a finished ink ends with an empty stroke, which the clean-up removes.

ResultCode EngineHandler::Clear() {
  m_ink.Clear();
  return kSuccess;
}

ResultCode EngineHandler::Add(uint16_t x, uint16_t y) {
  // The first point after Clear opens a stroke. Later ones go to the last stroke, which EndStroke
  // has left empty if a new one is due.
  if (m_ink.m_strokes.empty() && !m_ink.m_strokes.push_back({})) return kObjectMissing;
  vector<tagPoint>& points = m_ink.m_strokes.back().m_points;
  // Room for a usual stroke, to allocate it once.
  if (points.empty()) points.reserve(64);
  return points.push_back({x, y}) ? kSuccess : kObjectMissing;
}

ResultCode EngineHandler::EndStroke() {
  // Ending twice adds nothing, so there is never more than one empty stroke at the end. One point
  // and two calls leave two strokes: the one with the point and an empty one.
  if (m_ink.m_strokes.empty() || m_ink.m_strokes.back().m_points.empty()) return kSuccess;
  return m_ink.m_strokes.push_back({}) ? kSuccess : kObjectMissing;
}

// Recognition

ResultCode EngineHandler::Run(Ink* ink) {
  if (!HasStages()) return kObjectMissing;
  // Old texts must go before the stages run. Whoever needs the ink's label afterwards has to copy
  // it first, as ComputeSimilarity does.
  ink->m_candidates.Clear();
  ink->m_scores.Clear();

  ResultCode result = m_preprocessors->Run(ink);
  if (Failed(result)) {
    KAVRIN_LOG(kWarning, "Preprocessor failed");
    return result;
  }
  // When this is skipped, the classifier measures all matching templates instead of a selection.
  if (m_pContext->m_value.pre_classifier != 0) {
    result = m_preClassifier->Run(ink);
    if (Failed(result)) {
      KAVRIN_LOG(kWarning, "PreClassifier failed");
      return result;
    }
  }
  result = m_classifier->Run(ink);
  if (Failed(result)) {
    KAVRIN_LOG(kWarning, "Classifier failed");
    return result;
  }
  result = m_postprocessor->Run(ink);
  if (Failed(result)) {
    KAVRIN_LOG(kWarning, "Postprocessor failed");
    return result;
  }
  // Texts are made only after postprocessing, from the matches as it leaves them. The ranking by
  // shape works on these texts and so has to come last.
  result = SetCandidate(ink);
  if (Failed(result) || m_shapeTrust == 0) return result;
  const MatchTable* table = m_pContext->GetClassifierContext()->GetMatchTable();
  if (table == nullptr) return kObjectMissing;
  // The Hebrew bit decides even when other languages are set along with it.
  const ShapeNet::Letters& letters = (m_lang & kHebrewBit) != 0 ? ShapeNet::kHebrew : ShapeNet::kAscii;
  ShapeNet::Rank(letters, m_shapeTrust, table->characters(), ink);
  return result;
}

ResultCode EngineHandler::Run() { return Run(&m_ink); }

ResultCode EngineHandler::Run(uint16_t* codes, uint32_t* distances, uint32_t max, uint32_t* count) {
  if (max == 0 || codes == nullptr || distances == nullptr) return kInvalidArgument;
  const ResultCode result = Run();
  if (Failed(result)) return result;
  // Never more than the caller has room for, nor more than the shorter of the two lists. Of each
  // text only the first 16-bit unit is handed out. After a failed run neither the arrays nor the
  // count are written.
  const uint32_t n = std::min({max, m_ink.m_candidates.size(), m_ink.m_scores.size()});
  for (uint32_t i = 0; i < n; ++i) {
    codes[i] = m_ink.m_candidates[i].c_str()[0];
    distances[i] = m_ink.m_scores[i];
  }
  if (count != nullptr) *count = n;
  return result;
}

// A text counts once, with its nearest template. A template without a label has nothing to say.
ResultCode EngineHandler::SetCandidate(Ink* ink) {
  const TemplateMatchingContext* matching = m_pContext->GetClassifierContext();
  if (matching == nullptr) return kObjectMissing;
  // The matches may be more than the wanted candidates, since the classifier can keep its whole
  // list for post-classification. Texts that repeat are skipped but still use up a place: the
  // matches a, a, b with a limit of 2 give only a.
  const uint32_t n = std::min(matching->m_results.size(), static_cast<uint32_t>(m_pContext->m_value.max_candidates));
  const auto room = static_cast<int32_t>(n);
  // Reserved up front, so that the additions below, whose answers aren't looked at, need no
  // memory. Both lists grow together, and a score has the index of its text.
  if (!ink->m_candidates.reserve(room) || !ink->m_scores.reserve(room)) return kObjectMissing;
  for (uint32_t i = 0; i < n; ++i) {
    const TemplateDistance& entry = matching->m_results[i];
    const CodeRO code = matching->GetTemplate(entry).code();
    // Most are of a letter that is there already, and need no text of their own.
    if (code.first() == 0 || std::any_of(ink->m_candidates.begin(), ink->m_candidates.end(),
                                         [&](const string& text) { return code.Is(text); })) {
      continue;
    }
    string text = code.ToString();
    if (text.empty()) return kObjectMissing;
    ink->m_scores.push_back(entry.distance);
    ink->m_candidates.push_back(std::move(text));
  }
  return kSuccess;
}

// Tells how near the closest template is to the ink, whatever languages and types are set at
// present. The ink has to carry its label as first candidate. INT32_MAX means that no template was
// within the cut-off.
ResultCode EngineHandler::ComputeSimilarity(int32_t* best) {
  constexpr uint32_t kMainLanguages = 0xFFF;
  constexpr uint32_t kAllTypes = 0xF7F;
  *best = INT32_MAX;
  if (m_ink.m_candidates.empty()) return kStateMissing;
  if (m_pContext == nullptr) return kObjectMissing;
  // A copy, since Run clears the candidates.
  const string label = m_ink.m_candidates[0];

  CharSet& charSet = m_pContext->m_charSet;
  const CharType current = charSet.type();
  charSet.SetType({kMainLanguages, current.m_reserved, kAllTypes});
  const ResultCode result = Run();
  // Put back before the result is looked at, so that a failed run doesn't leave the wider
  // character set behind.
  charSet.SetType(current);
  if (Failed(result)) return result;

  m_ink.m_candidates.Clear();
  // The run's own texts give way to the label. This isn't reached after a failure, so the caller
  // has to set the label again then.
  m_ink.m_candidates.push_back(label);
  const TemplateMatchingContext* matching = m_pContext->GetClassifierContext();
  // Read from the matches rather than from the ink's scores, so that a template without a label
  // counts too.
  if (!matching->m_results.empty()) *best = static_cast<int32_t>(matching->m_results[0].distance);
  return kSuccess;
}

// Templates

TemplateMatchingContext* EngineHandler::Templates() {
  return m_pContext == nullptr ? nullptr : m_pContext->GetClassifierContext();
}

ResultCode EngineHandler::ClearTemplate() {
  return Templates() == nullptr ? kObjectMissing : Templates()->ClearTemplate();
}

ResultCode EngineHandler::SetTemplate(const InkSetRO* set) {
  return Templates() == nullptr ? kObjectMissing : Templates()->SetTemplate(set);
}

ResultCode EngineHandler::SetTemplate(const uint8_t* image, uint32_t size) {
  return Templates() == nullptr ? kObjectMissing : Templates()->SetTemplate(image, size);
}

ResultCode EngineHandler::SetTemplate(const vector<TemplateData>& blocks) {
  return Templates() == nullptr ? kObjectMissing : Templates()->SetTemplate(blocks);
}

ResultCode EngineHandler::RegisterUserTemplate(const WideChar* label, const CharType* type) {
  if (label == nullptr || type == nullptr) return kInvalidArgument;
  if (Templates() == nullptr) return kObjectMissing;
  // Copied before anything else, because the label may point into the very candidates that are
  // cleared below.
  const string text{std::u16string_view(label)};
  const auto setLabel = [&] {
    m_ink.m_candidates.Clear();
    m_ink.m_candidates.push_back(text);
  };
  setLabel();
  int32_t best = 0;
  const ResultCode result = ComputeSimilarity(&best);
  // Having no templates is no obstacle: nothing can be too close then, and the first user template
  // goes in.
  if (result != kNoTemplateSet) {
    if (Failed(result)) return result;
    // A distance equal to the minimum is still accepted, and so is the INT32_MAX of an ink without
    // any match.
    if (best < m_pContext->m_value.min_user_distance) return kTooCloseToTemplate;
  }
  // Needed after kNoTemplateSet, where ComputeSimilarity returns before it restores the label.
  setLabel();
  return Templates()->RegisterUserTemplate(&m_ink, *type);
}

ResultCode EngineHandler::RegisterUserTemplate(const WideChar* label) {
  // Uses the type that SetType has left in the character set.
  const CharType type = GetCharType();
  return RegisterUserTemplate(label, &type);
}

ResultCode EngineHandler::UnregisterUserTemplate(uint16_t index) {
  return Templates() == nullptr ? kObjectMissing : Templates()->UnregisterUserTemplate(index);
}

ResultCode EngineHandler::ClearUserTemplate() {
  return Templates() == nullptr ? kObjectMissing : Templates()->ClearUserTemplate();
}

ResultCode EngineHandler::StoreUserTemplate(const uint8_t** image, uint32_t* size) {
  if (image == nullptr || size == nullptr) return kInvalidArgument;
  return Templates() == nullptr ? kObjectMissing : Templates()->StoreUserTemplate(image, size);
}

ResultCode EngineHandler::LoadUserTemplate(const uint8_t* image, uint32_t size) {
  if (image == nullptr) return kInvalidArgument;
  return Templates() == nullptr ? kObjectMissing : Templates()->LoadUserTemplate(image, size);
}

// Counts the user templates, not their bytes or points. With none it answers kNoTemplateSet and
// leaves the count as it was.
ResultCode EngineHandler::GetUserTemplateSize(uint16_t* count) {
  if (Templates() == nullptr) return kObjectMissing;
  const uint32_t size = Templates()->GetUserTemplateInk().size();
  if (size == 0) return kNoTemplateSet;
  *count = static_cast<uint16_t>(size);
  return kSuccess;
}

// Null without a context or beyond the last template. The pointer leads into the stored list, so
// don't hold it across calls that change the user templates.
const Ink* EngineHandler::UserTemplate(uint16_t index) {
  if (Templates() == nullptr) return nullptr;
  const vector<Ink>& inks = Templates()->GetUserTemplateInk();
  return index < inks.size() ? &inks[index] : nullptr;
}

// Counts one entry more for each stroke, for the end mark that GetUserTemplateInkPoint writes.
// Strokes of 10 and 5 points need 17 entries.
ResultCode EngineHandler::GetUserTemplateInkPointSize(uint16_t index, uint32_t* size) {
  const Ink* ink = UserTemplate(index);
  if (ink == nullptr) return kOutOfRange;
  *size = ink->m_strokes.size();
  for (const Ink::Stroke& stroke : ink->m_strokes) *size += stroke.m_points.size();
  return kSuccess;
}

// The array must have the room that GetUserTemplateInkPointSize tells, as nothing is checked here.
// Each stroke is followed by a mark with kUnset as x and the stroke's number, from 0, as y. Either
// output may be null if it isn't wanted. The label isn't copied and belongs to the stored
// template.
ResultCode EngineHandler::GetUserTemplateInkPoint(uint16_t index, const WideChar** label, tagPoint* points) {
  const Ink* ink = UserTemplate(index);
  if (ink == nullptr) return kOutOfRange;
  if (points != nullptr) {
    uint16_t number = 0;
    for (const Ink::Stroke& stroke : ink->m_strokes) {
      points = std::copy(stroke.m_points.begin(), stroke.m_points.end(), points);
      *points++ = {kUnset, number++};
    }
  }
  if (label != nullptr) *label = ink->m_candidates.empty() ? u"" : ink->m_candidates[0].c_str();
  return kSuccess;
}

}  // namespace SCRB
