#include "hwr/recognizer/apexor/apexor.h"

#include <algorithm>

#include "hwr/context/settingobject.h"
#include "lm/locale.h"

namespace kavrin::hwr {

namespace {

using Tongue = lm::LanguageRange;

// The engine knows characters by the type bits of its templates.
uint32_t TypeOfOptions(uint32_t options) {
  constexpr struct {
    uint32_t option;
    uint32_t type;
  } kTypes[] = {{Tongue::kUpperCase, 0x1}, {Tongue::kLowerCase, 0x2},       {Tongue::kConsonant, 0x4},
                {Tongue::kVowel, 0x8},     {Tongue::kDependentVowel, 0x10}, {Tongue::kNumericOption, 0x20},
                {Tongue::kSign, 0x40},     {Tongue::kUnistroke, 0x80}};
  uint32_t type = 0;
  for (const auto& row : kTypes) {
    if ((options & row.option) != 0) type |= row.type;
  }
  return type;
}

constexpr uint32_t kUnistrokeType = 0x80;

// The engine's coordinates; its largest value means "unset".
constexpr int32_t kLargest = 65534;

uint16_t Cut(int64_t value) { return static_cast<uint16_t>(std::clamp<int64_t>(value, 0, kLargest)); }

}  // namespace

Apexor::Apexor(Context* context) : context_(context), normalizer_(-5000, 5000, 0, 0, kNoScore, 5000, false) {}

Apexor::~Apexor() = default;

Apexor::Language Apexor::GetLanguage(const lm::LanguageRange& range) const {
  Language language;
  switch (range.language) {
    case Tongue::kBengali:
      language.bits = 0x40;
      break;
    case Tongue::kHebrew:
      language.bits = 0x8;
      break;
    case Tongue::kHindi:
      language.bits = 0x20;
      break;
    case Tongue::kGestureExtension:
      language.bits = 0x10000;
      language.type = 0x20020;
      language.use_options = false;
      break;
    default:
      return language;
  }
  language.templates[0] = range.language;
  return language;
}

Result Apexor::Initialize() {
  engine_.reset(new SCRB::EngineHandler);
  if (engine_ == nullptr) {
    KAVRIN_LOG(kError, "Create session Error...\n");
    return kOutOfMemory;
  }
  SCRB::vector<SCRB::TemplateData> blocks;
  MutableArray<Tongue::Language> loaded;
  MutableArray<Tongue::Language> letters;
  uint32_t bits = 0;
  uint32_t type = 0;
  bool any_letters = false;
  for (const auto& [key, range] : context_->languages) {
    const Language language = GetLanguage(range);
    bits |= language.bits;
    type |= language.type | (language.use_options ? TypeOfOptions(range.options) : 0);
    any_letters = any_letters || language.any_letters;
    if (language.use_letters) letters.PushBack(key);
    for (const auto file : language.templates) {
      // Languages share files. Templates that stood there twice would take two of the few places of a result.
      if (file == Tongue::kNone || std::find(loaded.begin(), loaded.end(), file) != loaded.end()) continue;
      loaded.PushBack(file);
      LoadTemplateData(file, blocks);
    }
  }
  if (!any_letters) {
    for (const auto language : letters) {
      if (const WideChar* set = lm::Locale::GetCodeSet(language)) (void)engine_->SetCodeSet(set);
    }
  }
  if (blocks.empty()) return kFailed;
  (void)engine_->ClearTemplate();
  const SCRB::ResultCode installed = engine_->SetTemplate(blocks);
  (void)engine_->SetLang(bits, type, 0);
  (void)engine_->SetType(type);
  return SCRB::Failed(installed) ? kFailed : kSuccess;
}

void Apexor::LoadTemplateData(Tongue::Language language, SCRB::vector<SCRB::TemplateData>& blocks) const {
  lm::Resource::DataType block;
  if (context_->resource->Get(language, language, lm::Resource::kKavrin, lm::Resource::kRecognitionModel,
                              lm::Resource::kApexorTemplate, block) != kSuccess) {
    KAVRIN_LOG(kError, "Load Template Data load error...\n");
    return;
  }
  blocks.push_back({block.data, block.size});
}

void Apexor::SetUserData() {
  const SettingObject* setting = context_->setting;
  if (setting == nullptr) return;
  std::u16string_view characters = setting->recognition.character_set.view();
  characters = characters.substr(0, characters.find(u'\0'));
  (void)engine_->SetUserCodes(characters);
}

// The engine's coordinates are unsigned and 16 bits wide. A character outside moves there, and the writing area with
// it.
void Apexor::SetInk(const Trace& trace) {
  int64_t dx = 0;
  int64_t dy = 0;
  if (std::any_of(trace.begin(), trace.end(), [](const Point& p) {
        return !Trace::IsMark(p) && (p.x < 0 || p.x > kLargest || p.y < 0 || p.y > kLargest);
      })) {
    Rect box;
    Trace::GetBound(trace.All(), box);
    dx = box.left;
    dy = box.top;
  }
  const Rect area = context_->setting == nullptr ? Rect{0, 0, 0, 0} : context_->setting->recognition.writing_area;
  (void)engine_->SetArea(Cut(area.left - dx), Cut(area.top - dy), Cut(area.right - dx), Cut(area.bottom - dy));
  (void)engine_->Clear();
  for (const Point& point : trace) {
    if (Trace::IsMark(point)) {
      (void)engine_->EndStroke();
    } else {
      (void)engine_->Add(Cut(point.x - dx), Cut(point.y - dy));
    }
  }
}

SCRB::ResultCode Apexor::Recognize(const Trace& trace, Candidates& out) {
  SetInk(trace);
  constexpr uint32_t kMaxCandidates = 10;
  constexpr uint32_t kMaxDistance = 5000;
  uint16_t codes[kMaxCandidates];
  uint32_t distances[kMaxCandidates];
  uint32_t count = 0;
  const SCRB::ResultCode result = engine_->Run(codes, distances, kMaxCandidates, &count);
  if (SCRB::Failed(result)) return result;
  if (!out.Reserve(out.size() + size_t{count})) return SCRB::kObjectMissing;
  for (uint32_t i = 0; i < count; ++i) {
    if (distances[i] > kMaxDistance) continue;
    Candidate candidate;
    candidate.text += static_cast<WideChar>(codes[i]);
    candidate.score = normalizer_.Convert(static_cast<int>(distances[i]));
    out.PushBack(std::move(candidate));
  }
  return SCRB::kSuccess;
}

Result Apexor::Run(const Trace& trace, Candidates& out) {
  if (engine_ == nullptr) return KAVRIN_FAIL(kFailed);
  SetUserData();
  return SCRB::Failed(Recognize(trace, out)) ? kFailed : kSuccess;
}

Result Apexor::Run(const Trace&, FeatureMap& features, const Segmentation::CellMatrix& cells, BlockMatrix& blocks) {
  if (engine_ == nullptr) return KAVRIN_FAIL(kFailed);
  if (!blocks.Resize(cells.dimension())) return KAVRIN_FAIL(kOutOfMemory);
  SetUserData();
  const bool unistroke = (engine_->GetCharType().m_type & kUnistrokeType) != 0;
  for (uint32_t k = 0; k < cells.size(); ++k) {
    const Segmentation::Cell& cell = cells.data()[k];
    Block& block = blocks.data()[k];
    if (cell.ranges.empty()) continue;
    character_.Clear();
    // With the mark that closes each stroke.
    for (const auto& range : cell.ranges) character_.Append(range.begin(), range.end() + 1);
    const SCRB::ResultCode result = Recognize(character_, block.candidates);
    if (result == SCRB::kObjectMissing || result == SCRB::kNoTemplateSet) return kFailed;
    // Ink that can't be matched, such as a stroke without points, costs the line nothing but this cell.
    if (!unistroke) (void)PostProcess(features, cell, block.candidates);
    block.empty = block.candidates.empty() && k + 1 != cells.size();
    block.bound = cell.bound;
    block.indexes = cell.orders;
  }
  return kSuccess;
}

}  // namespace kavrin::hwr
