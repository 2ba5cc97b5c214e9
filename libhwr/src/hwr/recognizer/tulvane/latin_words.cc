/*
 * Reads strokes as English words with an umber engine of its own and appends a list of texts for
 * each word, with a single space between two. Read has Update prepare the engine, lends it the
 * setting and a result for one run, and copies the words out. The engine is kept between calls.
 * Once has_models_ is false, further calls return without words.
 */
#include "hwr/recognizer/tulvane/latin_words.h"

#include <utility>

#include "hwr/enginehandler/umberenginehandler.h"
#include "lm/resource.h"

namespace kavrin::hwr {

using lm::LanguageRange;

LatinWords::LatinWords() = default;
LatinWords::~LatinWords() = default;

Result LatinWords::Update(const Context& context) {
  if (engine_ == nullptr) {
    std::unique_ptr<UmberEngineHandler> engine(new UmberEngineHandler);
    if (engine == nullptr || engine->Initialize() != kSuccess) return KAVRIN_FAIL(kOutOfMemory);
    engine->set_resource_path(context.resource->static_path().CStr());
    engine_ = std::move(engine);
  }
  // The request must contain English, since the entry is used without a test.
  const auto* const english = context.languages.Find(LanguageRange::kEnglish);
  LanguageRange range = english->second;
  range.options &= ~(LanguageRange::kCursive | LanguageRange::kUnistroke);
  lm::LanguageRangeMap languages;
  languages.Insert({LanguageRange::kEnglish, range});
  // An empty map here means that Insert found no memory.
  if (languages.empty() || engine_->set_range(languages) != kSuccess) return KAVRIN_FAIL(kOutOfMemory);
  if (engine_->Update() == kSuccess) return kSuccess;

  // For want of memory or of a usable file.
  lm::Resource::DataType block;
  const Result result = engine_->context().resource->Get(LanguageRange::kLatin, lm::Resource::kRecognitionModel, block);
  // Only an answer other than success or want of memory turns reading off for good; then kSuccess
  // lets the caller go on without words.
  has_models_ = result == kSuccess || result == kOutOfMemory;
  return has_models_ ? KAVRIN_FAIL(kOutOfMemory) : kSuccess;
}

Result LatinWords::Read(const Context& context, const Trace& strokes, MutableArray<Texts>* words) {
  if (!has_models_) return kSuccess;
  if (const Result result = Update(context); result != kSuccess || !has_models_) return result;

  constexpr uint32_t kTexts = 5;
  ResultObject lines;
  lines.max_candidates = kTexts;
  Context& own = engine_->context();
  own.setting = context.setting;
  own.result = &lines;
  const Result result = engine_->Run(strokes);
  // Taken back before any return, as `lines` ends with this call and the engine doesn't.
  own.setting = nullptr;
  own.result = nullptr;
  if (result == kOutOfMemory) return result;
  const uint32_t first = words->size();
  for (const ResultObject::Line& line : lines.lines()) {
    for (const ResultObject::Block& word : line) {
      // `words` may hold earlier entries, so the first word of this call gets no space before it.
      if (words->size() != first) {
        Texts space;
        if (!space.Resize(1) || !space[0].PushBack(u' ') || !words->PushBack(std::move(space))) {
          return KAVRIN_FAIL(kOutOfMemory);
        }
      }
      // Copied one by one, which tells when memory runs out.
      Texts texts;
      if (!texts.Resize(word.candidates.size())) return KAVRIN_FAIL(kOutOfMemory);
      for (uint32_t i = 0; i < texts.size(); ++i) {
        if (!texts[i].Append(word.candidates[i])) return KAVRIN_FAIL(kOutOfMemory);
      }
      if (!words->PushBack(std::move(texts))) return KAVRIN_FAIL(kOutOfMemory);
    }
  }
  return kSuccess;
}

}  // namespace kavrin::hwr
