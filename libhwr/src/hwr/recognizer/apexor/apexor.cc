/*
 * Gives ink to a template engine and turns its codes and distances into scored candidates.
 * Initialize gathers the type bits and template files of the context's languages and must come
 * first, as both forms of Run fail without an engine. The one for cells puts each cell's strokes
 * into character_, has them recognized, then tries other readings, whose candidates join the
 * first. These tries share and change character_, so each depends on what the step before left
 * there or fills it anew.
 */
#include "hwr/recognizer/apexor/apexor.h"

#include <algorithm>

#include "hwr/context/settingobject.h"
#include "hwr/feature/normalizevalue.h"
#include "hwr/preprocessor/standardink.h"
#include "hwr/preprocessor/strayink.h"
#include "hwr/recognizer/apexor/cellrules.h"
#include "hwr/recognizer/apexor/markedletters.h"
#include "lm/locale.h"

namespace kavrin::hwr {

namespace {

using lm::LanguageRange;

constexpr uint32_t kUnistrokeType = 0x80;

// The engine knows characters by the type bits of its templates.
uint32_t TypeOfOptions(uint32_t options) {
  constexpr struct {
    uint32_t option;
    uint32_t type;
  } kTypes[] = {{LanguageRange::kUpperCase, 0x1},       {LanguageRange::kLowerCase, 0x2},
                {LanguageRange::kConsonant, 0x4},       {LanguageRange::kVowel, 0x8},
                {LanguageRange::kDependentVowel, 0x10}, {LanguageRange::kNumericOption, 0x20},
                {LanguageRange::kSign, 0x40},           {LanguageRange::kUnistroke, kUnistrokeType}};
  uint32_t type = 0;
  for (const auto& row : kTypes) {
    if ((options & row.option) != 0) type |= row.type;
  }
  // A language named without kinds of characters means them all.
  constexpr uint32_t kAllKinds = kUnistrokeType - 1;
  // Upper case alone stays 0x1, but kUnistroke alone, 0x80, becomes 0xFF.
  return (type & kAllKinds) == 0 ? type | kAllKinds : type;
}

// The engine's coordinates; its largest value means "unset".
constexpr double kLargest = 65534;

// Rounds to the nearest unit. The largest result is 65534, so a real coordinate never turns into
// the engine's "unset".
uint16_t Cut(double value) { return static_cast<uint16_t>(std::clamp(value, 0.0, kLargest) + 0.5); }

// What all cells of a line are scaled by, since some letters differ only in size. The engine compares thin characters
// in the units that they come in, so their widths must be near those of the templates.
double GetLineScale(const FeatureMap& features, int32_t core_height) {
  // With a core of 60 and a core_height of 300 cells grow 5 times. A dash whose core is 1 counts
  // as 30 and grows 10 times, not 300.
  const auto* core = features.Find<NormalizeValue>();
  // The core of a dash is no more than its stroke.
  return core == nullptr ? 1 : static_cast<double>(core_height) / std::max(core->rate, StandardInk::kCharSize / 2);
}

// Whether the cell is one stroke so small beside letters that its shape says nothing.
bool IsDot(const FeatureMap& features, const Segmentation::Cell& cell) {
  const auto* core = features.Find<NormalizeValue>();
  const int64_t side = std::max(cell.bound.Width(), cell.bound.Height());
  return core != nullptr && cell.ranges.size() == 1 && side > 0 && 10 * side < core->rate;
}

// A stroke of the cell that only mends another one: small, and nowhere far from it. -1 without one.
int FindPatch(const Segmentation::Cell& cell) {
  const auto get_side = [](const Rect& r) { return std::max(double(r.right) - r.left, double(r.bottom) - r.top); };
  constexpr double kNear = 0.14;  // of the cell's larger side
  const double side = get_side(cell.bound);
  for (uint32_t i = 0; i < cell.ranges.size(); ++i) {
    const Range& patch = cell.ranges[i];
    // In a cell of side 300 a patch is at most 100, its neighbour more than 150, and the patch
    // stays within 42 of it. A stroke without points is passed over, as LiesAlong would hold for
    // it.
    if (patch.empty() || get_side(Trace::GetPointBound(patch)) > side / 3) continue;
    // Tries the strokes just before and just after, i - 1 and i + 1; the first stroke has only the
    // one after.
    for (uint32_t k = i == 0 ? 1 : i - 1; k < cell.ranges.size() && k <= i + 1; k += 2) {
      if (get_side(Trace::GetPointBound(cell.ranges[k])) > side / 2 && LiesAlong(patch, cell.ranges[k], kNear * side)) {
        return static_cast<int>(i);
      }
    }
  }
  return -1;
}

}  // namespace

Apexor::Apexor(Context* context) : CellRecognizer(context), normalizer_(-5000, 5000, 0, 0, kNoScore, 5000, false) {}

Apexor::~Apexor() = default;

// Languages with a case here read one template file, named by their own number; the others keep
// what Language starts with. Where use_options is false, Initialize takes the type from here
// alone.
Apexor::Language Apexor::GetLanguage(const lm::LanguageRange& range) const {
  Language language;
  switch (range.language) {
    case LanguageRange::kBengali:
      language.bits = SCRB::kBengaliBit;
      break;
    case LanguageRange::kHebrew:
      language.bits = SCRB::kHebrewBit;
      break;
    case LanguageRange::kHindi:
      language.bits = SCRB::kHindiBit;
      break;
    case LanguageRange::kGestureExtension:
      language.bits = SCRB::kGestureBit;
      language.type = 0x20020;
      language.use_options = false;
      language.core_height = 400;  // all as high as capitals
      break;
    case LanguageRange::kNumeric:
      language.bits = SCRB::kNumericBit;
      language.use_options = false;
      break;
    case LanguageRange::kSymbol:
      language.bits = SCRB::kSymbolBit;
      language.use_options = false;
      break;
    default:
      return language;
  }
  language.templates[0] = range.language;
  return language;
}

// Joins the bits and types of the languages, since one engine serves them all. Fails with
// kOutOfMemory if storage runs out, and with kFailed if no template was loaded or the engine
// refuses them.
Result Apexor::Initialize() {
  engine_.reset(new SCRB::EngineHandler);
  if (engine_ == nullptr) {
    KAVRIN_LOG(kError, "Create session Error...\n");
    return kOutOfMemory;
  }
  SCRB::vector<SCRB::TemplateData> blocks;
  MutableArray<LanguageRange::Language> loaded;
  MutableArray<LanguageRange::Language> letters;
  uint32_t bits = 0;
  uint32_t type = 0;
  bool any_letters = false;
  for (const auto& [key, range] : context_->languages) {
    const Language language = GetLanguage(range);
    bits |= language.bits;
    core_height_ = std::max(core_height_, language.core_height);
    type |= language.type | (language.use_options ? TypeOfOptions(range.options) : 0);
    any_letters = any_letters || language.any_letters;
    if (language.use_letters && !letters.PushBack(key)) return KAVRIN_FAIL(kOutOfMemory);
    for (const auto file : language.templates) {
      // Languages share files. Templates that stood there twice would take two of the few places of a result.
      if (file == LanguageRange::kNone || std::find(loaded.begin(), loaded.end(), file) != loaded.end()) continue;
      if (!loaded.PushBack(file) || !LoadTemplateData(file, blocks)) return KAVRIN_FAIL(kOutOfMemory);
    }
  }
  // One language that takes any letters is enough to leave out the code sets of all.
  if (!any_letters) {
    for (const auto language : letters) {
      if (SCRB::Failed(engine_->SetCodeSet(lm::Locale::GetCodeSet(language)))) return KAVRIN_FAIL(kOutOfMemory);
    }
  }
  if (blocks.empty()) return kFailed;
  if (!context_->languages.single_character) (void)engine_->SetNearest(nearest());
  // There are nets for Latin and for Hebrew. Other scripts have letters that look like theirs.
  constexpr uint32_t kLatin = SCRB::kLatinBit | SCRB::kLatin1Bit | SCRB::kLatinExBit;
  constexpr uint32_t kTrustAlone = 70;
  constexpr uint32_t kTrustInLine = 30;        // words tell the rest
  constexpr uint32_t kTrustInHebrewLine = 12;  // more costs words that are written small
  // Digits and signs don't count as a script: Hebrew with kNumeric is still Hebrew, and kNumeric
  // alone leaves 0, which passes as Latin. Hebrew with Hindi gets no nets.
  const uint32_t scripts = bits & ~(SCRB::kNumericBit | SCRB::kSymbolBit);
  const bool is_hebrew = scripts == SCRB::kHebrewBit;
  if (is_hebrew || (scripts & ~kLatin) == 0) {
    const uint32_t in_line = is_hebrew ? kTrustInHebrewLine : kTrustInLine;
    engine_->LookAtShapes(context_->languages.single_character ? kTrustAlone : in_line);
  }
  has_marked_letters_ = (bits & (SCRB::kLatin1Bit | SCRB::kLatinExBit | SCRB::kVietnameseBit)) != 0;
  (void)engine_->ClearTemplate();
  const SCRB::ResultCode installed = engine_->SetTemplate(blocks);
  (void)engine_->SetLang(bits, type, 0);
  return SCRB::Failed(installed) || SCRB::Failed(engine_->SetType(type)) ? kFailed : kSuccess;
}

// False only when memory runs out, which ends Initialize. A file that can't be had for another
// reason is logged and passed over, so the other languages still work.
bool Apexor::LoadTemplateData(LanguageRange::Language language, SCRB::vector<SCRB::TemplateData>& blocks) const {
  lm::Resource::DataType block;
  const Result result = context_->resource->Get(language, language, lm::Resource::kKavrin,
                                                lm::Resource::kRecognitionModel, lm::Resource::kApexorTemplate, block);
  if (result == kSuccess) return blocks.push_back({block.data, block.size});
  KAVRIN_LOG(kError, "Load Template Data load error...\n");
  return result != kOutOfMemory;
}

// Both forms of Run call this first, so that the engine follows the present setting. In a line the
// usual signs, where the setting has them, replace the user's own set. Without a setting the
// engine is left as it is.
SCRB::ResultCode Apexor::SetUserData() {
  const SettingObject* setting = context_->setting;
  if (setting == nullptr) return SCRB::kSuccess;
  std::u16string_view characters = setting->recognition.character_set.view();
  characters = characters.substr(0, characters.find(u'\0'));
  if (!context_->languages.single_character && setting->has_usual_signs()) characters = usual_signs();
  return engine_->SetUserCodes(characters);
}

// The engine's coordinates are unsigned and 16 bits wide: the area that the character was written in begins at (0, 0),
// or the character itself, without an area or too far from it.
SCRB::ResultCode Apexor::SetInk(const Trace& trace, double scale) {
  const Rect box = Trace::GetPointBound(trace.All());
  Point origin = {box.left, box.top, 0};
  const Rect& area = context_->writing_area;
  const bool has_area = area != Rect{0, 0, 0, 0};
  if (has_area) {
    // Ink may reach out of its area to the left or above, which would give negative coordinates.
    // With an area from 0 and ink from -20 the origin is -20, and at scale 1 the area begins at
    // 20.
    const Point corner = {std::min(box.left, area.left), std::min(box.top, area.top), 0};
    const int64_t reach = std::max(int64_t{box.right} - corner.x, int64_t{box.bottom} - corner.y);
    // At scale 1, ink from 69000 to 70000 in an area from 0 would all be cut to 65534. Counted
    // from its own corner it runs from 0 to 1000, and the area's edge is cut instead.
    if (static_cast<double>(reach) * scale <= kLargest) origin = corner;
  }
  const auto x = [&](int32_t value) { return Cut((static_cast<double>(value) - origin.x) * scale); };
  const auto y = [&](int32_t value) { return Cut((static_cast<double>(value) - origin.y) * scale); };
  if (has_area) {
    (void)engine_->SetArea(x(area.left), y(area.top), x(area.right), y(area.bottom));
  } else {
    (void)engine_->SetArea(0, 0, 0, 0);
  }
  (void)engine_->Clear();
  for (const Point& point : trace) {
    const SCRB::ResultCode result = Trace::IsMark(point) ? engine_->EndStroke() : engine_->Add(x(point.x), y(point.y));
    if (SCRB::Failed(result)) return result;
  }
  return SCRB::kSuccess;
}

// Adds at most ten candidates to what out holds, without looking for texts that are there already
// and without sorting. RecognizeAgain does both.
SCRB::ResultCode Apexor::Recognize(const Trace& trace, double scale, Candidates& out) {
  if (const SCRB::ResultCode result = SetInk(trace, scale); SCRB::Failed(result)) return result;
  constexpr uint32_t kMaxCandidates = 10;
  constexpr uint32_t kMaxDistance = 5000;
  uint16_t codes[kMaxCandidates];
  uint32_t distances[kMaxCandidates];
  uint32_t count = 0;
  const SCRB::ResultCode result = engine_->Run(codes, distances, kMaxCandidates, &count);
  if (SCRB::Failed(result)) return result;
  // Room for the whole count is made here, so the PushBack below goes unchecked. kObjectMissing
  // reports a lack of memory, on which Run gives up the line.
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

// Needs the whole cell in character_, with at least as many strokes as marks. Each turn of the
// loop steps past the closing mark of one more stroke. With one mark, the strokes dot, stem become
// stem, dot.
SCRB::ResultCode Apexor::RecognizeWithMarksLast(uint32_t marks, double scale, Candidates& candidates) {
  auto* rest = character_.begin();
  for (; marks > 0; --marks) rest = std::find_if(rest, character_.end(), Trace::IsMark) + 1;
  std::rotate(character_.begin(), rest, character_.end());
  return RecognizeAgain(scale, 0, candidates);
}

// Gathers the new candidates apart, so that a text found by both tries stays one candidate with
// its better score. The cost is put on the new ones before that. If recognition fails, out is left
// as it was.
SCRB::ResultCode Apexor::RecognizeAgain(double scale, double cost, Candidates& out) {
  Candidates others;
  const SCRB::ResultCode result = Recognize(character_, scale, others);
  if (SCRB::Failed(result)) return result;
  for (Candidate& other : others) {
    Lower(cost, &other.score);
    Candidate* const same =
        std::find_if(out.begin(), out.end(), [&](const Candidate& c) { return c.text == other.text; });
    if (same != out.end()) {
      same->score = std::max(same->score, other.score);
    } else if (!out.PushBack(std::move(other))) {
      return SCRB::kObjectMissing;
    }
  }
  SortByScore(out);
  return result;
}

// Takes the whole trace as one character, at scale 1 and in a single try.
Result Apexor::Run(const Trace& trace, Candidates& out) {
  if (engine_ == nullptr) return KAVRIN_FAIL(kFailed);
  return SCRB::Failed(SetUserData()) || SCRB::Failed(Recognize(trace, 1, out)) ? kFailed : kSuccess;
}

// Puts the marks above and the tail into taken and fills character_ anew with the rest. The bare
// letter is recognized, and AddMarkedLetters joins its candidates with the marks. With more marks
// above than kMost the candidates stay as they are, which counts as success.
SCRB::ResultCode Apexor::RecognizeWithoutMarks(const Segmentation::Cell& cell, const Marks& marks, double scale,
                                               Candidates& candidates) {
  LetterMarks taken;
  taken.height = Height(cell);
  character_.Clear();
  for (uint32_t i = 0; i < cell.ranges.size(); ++i) {
    const Range& stroke = cell.ranges[i];
    if (stroke.empty()) continue;
    if (marks.IsAbove(i)) {
      if (taken.count == LetterMarks::kMost) return SCRB::kSuccess;
      taken.above[taken.count++] = stroke;
    } else if (static_cast<int32_t>(i) == marks.tail) {
      taken.tail = &stroke;
    } else if (!character_.Append(stroke.begin(), stroke.end() + 1)) {
      return SCRB::kObjectMissing;
    }
  }
  // Those of a scribble may all lie beyond the strokes that `marks` has bits for.
  if (taken.count == 0 && taken.tail == nullptr) return SCRB::kSuccess;
  Candidates letters;
  const SCRB::ResultCode result = Recognize(character_, scale, letters);
  if (SCRB::Failed(result)) return result;
  if (!AddMarkedLetters(taken, std::move(letters), engine_.get(), &candidates)) return SCRB::kObjectMissing;
  SortByScore(candidates);
  return SCRB::kSuccess;
}

// A mended letter has one stroke more than its template, which only the ink without the patch can
// match. The cost of 0.05 favours the reading of the whole ink. Cells of fewer than three strokes
// aren't tried.
SCRB::ResultCode Apexor::RecognizeUnpatched(const Segmentation::Cell& cell, double scale, Candidates& out) {
  const int patch = cell.ranges.size() < 3 ? -1 : FindPatch(cell);
  if (patch < 0) return SCRB::kSuccess;
  character_.Clear();
  for (uint32_t i = 0; i < cell.ranges.size(); ++i) {
    if (static_cast<int>(i) == patch) continue;
    if (!character_.Append(cell.ranges[i].begin(), cell.ranges[i].end() + 1)) return SCRB::kObjectMissing;
  }
  return RecognizeAgain(scale, 0.05, out);
}

Result Apexor::Run(const Trace&, FeatureMap& features, const Segmentation::CellMatrix& cells, BlockMatrix& blocks) {
  if (engine_ == nullptr) return KAVRIN_FAIL(kFailed);
  if (!blocks.Resize(cells.dimension()) || SCRB::Failed(SetUserData())) return KAVRIN_FAIL(kOutOfMemory);
  const double scale = context_->languages.single_character ? 1 : GetLineScale(features, core_height_);
  const bool unistroke = (engine_->GetCharType().m_type & kUnistrokeType) != 0;
  for (uint32_t k = 0; k < cells.size(); ++k) {
    const Segmentation::Cell& cell = cells.data()[k];
    Block& block = blocks.data()[k];
    if (cell.ranges.empty()) continue;
    character_.Clear();
    // With the mark that closes each stroke.
    for (const auto& range : cell.ranges) {
      if (!character_.Append(range.begin(), range.end() + 1)) return KAVRIN_FAIL(kOutOfMemory);
    }
    if (!context_->languages.single_character && IsDot(features, cell)) {
      // Leaves the first point and the last mark, so that a dot's small movements aren't matched
      // as a shape.
      character_.Erase(character_.begin() + 1, character_.end() - 1);
    }
    SCRB::ResultCode result = Recognize(character_, scale, block.candidates);
    // What may be a dot is read both as written and as one point. A size of 2 is a point with its
    // mark, which has been read already.
    if (!SCRB::Failed(result) && !context_->languages.single_character && character_.size() > 2 &&
        MayBeDot(features, cell)) {
      character_.Erase(character_.begin() + 1, character_.end() - 1);
      result = RecognizeAgain(scale, 0, block.candidates);
    }
    // After any failure but kObjectMissing, a cell that begins with its marks is still read again
    // with them last, and that result replaces the first. RecognizeWithoutMarks fills character_
    // from the cell, so the moved order doesn't reach it.
    if (result != SCRB::kObjectMissing && has_accents()) {
      const Marks marks = GetMarks(features, cell);
      if (marks.first) result = RecognizeWithMarksLast(marks.count, scale, block.candidates);
      if (!SCRB::Failed(result) && has_marked_letters_ && (marks.count > 0 || marks.tail >= 0)) {
        result = RecognizeWithoutMarks(cell, marks, scale, block.candidates);
      }
    }
    if (!SCRB::Failed(result)) result = RecognizeUnpatched(cell, scale, block.candidates);
    // Out of memory or without templates no other cell could fare better, so the whole line fails.
    if (result == SCRB::kObjectMissing || result == SCRB::kNoTemplateSet) return kFailed;
    // Ink that can't be matched, such as a stroke without points, costs the line nothing but this cell.
    if (!unistroke) (void)PostProcess(features, cell, block.candidates);
    block.empty = block.candidates.empty() && k + 1 != cells.size();
    block.bound = cell.bound;
    if (!block.indexes.Assign(cell.orders)) return KAVRIN_FAIL(kOutOfMemory);
  }
  return kSuccess;
}

}  // namespace kavrin::hwr
