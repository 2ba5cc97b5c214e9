/*
 * Reads Thai cell by cell: Run joins the strokes of a cell, Recognize turns the engine's distances
 * into scored candidates, and PostProcess lowers those that don't suit the strokes above and
 * below. In single character mode CheckDot takes the place of that last step. Initialize has to
 * succeed first, for it opens the model and fills param_, which all engine calls share. They also
 * share ink_ and results_, so Recognize copies its candidates out before CheckTwoStrokes has parts
 * of the character read.
 */
#include "hwr/recognizer/tulvane/thai_wrapper.h"

#include <algorithm>

#include "hwr/common/analyzer.h"
#include "hwr/feature/baseline.h"
#include "hwr/feature/overlapvalue.h"
#include "hwr/feature/segmentbound.h"
#include "lm/resource.h"

namespace kavrin::hwr {

namespace {

using lm::LanguageRange;

constexpr char16_t kDotBelow = u'\x0E3A';
constexpr std::u16string_view kDigits = u"๐๑๒๓๔๕๖๗๘๙0123456789";
// The vowels ุ and ู and the dot below.
constexpr std::u16string_view kLowerMarks = u"\x0E38\x0E39\x0E3A";
// Without ำ, which stands beside the letter; its ring needn't be above it.
constexpr std::u16string_view kUpperMarks =
    u"\x0E31\x0E34\x0E35\x0E36\x0E37\x0E47\x0E4C\x0E4D\x0E4E\x0E48\x0E49\x0E4A\x0E4B";

// Looks at the first character only, which is all that Recognize puts into a candidate.
bool IsIn(const Recognizer::Candidate& candidate, std::u16string_view codes) {
  return !candidate.text.empty() && codes.find(candidate.text[0]) != codes.npos;
}

int64_t CountPoints(const Trace& trace) {
  return std::count_if(trace.begin(), trace.end(), [](const Point& p) { return !Trace::IsMark(p); });
}

// The strokes before a cell's that lie over or under them.
struct Neighbours {
  Rect box = {0, 0, 0, 0};
  int32_t overlap = 0;

  // A box of zeros means that nothing was added yet. A union with it would stretch the box to the
  // origin.
  void Add(const Rect& r) { box = box == Rect{0, 0, 0, 0} ? r : box.Union(r); }
  int64_t Area() const { return (box.Height()) * box.Width(); }
  int32_t Center() const { return box.GetCenter().y; }
};

// Digits look like many letters.
void AlphabetPriorityUp(Recognizer::Candidates& candidates) {
  // With a best score of 95 each digit loses 18, for 9.5 is cut to 9 before it is doubled. The
  // list must not be empty.
  const auto loss = static_cast<int32_t>(candidates[0].score * 0.1) * 2;
  for (auto& candidate : candidates) {
    if (IsIn(candidate, kDigits)) candidate.score -= loss;
  }
}

}  // namespace

ThaiWrapper::ThaiWrapper(Context* context)
    : CellRecognizer(context), normalizer_(-381, 65535, 0, 0, kNoScore, 5000, false) {}

Result ThaiWrapper::Initialize() {
  using lm::Resource;
  // The workspace is counted in candidates, while kThaiWorkSpace is in bytes.
  constexpr uint32_t kEntries = line_engine::kThaiWorkSpace / sizeof(line_engine::Candidate);
  if (!workspace_.Resize(kEntries)) return KAVRIN_FAIL(kOutOfMemory);
  Resource::DataType block;
  if (context_->resource->Get(LanguageRange::kThai, LanguageRange::kThai, Resource::kTulvane,
                              Resource::kRecognitionModel, Resource::kAnyDB, block) != kSuccess ||
      !line_engine::CharacterModel::Open(line_engine::kThai, block.data, block.size, line_engine::kThaiWorkSpace,
                                         &model_)) {
    return KAVRIN_FAIL(kFailed);
  }
  // param_ keeps the addresses of workspace_ and model_, so both have to stay where they are. The
  // range is taken from the languages here and not again in Run.
  param_ = {.command = line_engine::TVThaiParam::kRecognize,
            .sub_mode = 1,
            .candidate_count = line_engine::kMaxThaiResults,
            .range_mask = ConvertMode(),
            .writing_box = nullptr,
            .workspace = {workspace_.begin(), kEntries},
            .model = &model_};
  return kSuccess;
}

uint32_t ThaiWrapper::ConvertMode() const {
  static constexpr struct {
    LanguageRange::Language language;
    uint32_t option;
    uint32_t bit;
  } kBits[] = {{LanguageRange::kThai, LanguageRange::kConsonant, 0x1},
               {LanguageRange::kThai, LanguageRange::kVowel, 0x2},
               {LanguageRange::kThai, LanguageRange::kCurrency, 0x4},
               {LanguageRange::kThai, LanguageRange::kTone, 0x8},
               {LanguageRange::kThai, LanguageRange::kSign, 0x10},
               {LanguageRange::kThai, LanguageRange::kNumericOption, 0x20},
               {LanguageRange::kEnglish, LanguageRange::kUpperCase, 0x200},
               {LanguageRange::kEnglish, LanguageRange::kLowerCase, 0x400},
               {LanguageRange::kNumeric, 0, 0x100},
               {LanguageRange::kSymbol, 0, 0x800}};
  uint32_t range = 0;
  for (const auto& [language, wanted] : context_->languages) {
    uint32_t all = 0, asked = 0;
    for (const auto& row : kBits) {
      if (row.language != language) continue;
      // Thai with consonants and tones gives 0x9, and without any kind 0x3F. The rows of numbers
      // and symbols have no option, so they are never asked for by kind and count through `all`.
      all |= row.bit;
      if ((wanted.options & row.option) != 0) asked |= row.bit;
    }
    // A language named without kinds of characters means them all.
    range |= asked != 0 ? asked : all;
  }
  return range;
}

// Overwrites the results of the call before. A negative count means failure.
int32_t ThaiWrapper::RunEngine(const Trace& trace) {
  ink_.Set(trace);
  return TVRecognizeThai(ink_.points, &param_, results_);
}

Result ThaiWrapper::Recognize(const Trace& trace, Candidates& out) {
  int32_t count = RunEngine(trace);
  if (count < 0) return KAVRIN_FAIL(kFailed);
  // One to three points that the engine has no answer for are taken as the dot below, at distance
  // 0.
  if (count == 0 && CountPoints(trace) >= 1 && CountPoints(trace) <= 3) {
    results_[0] = {kDotBelow, 0};
    count = 1;
  }
  // One more than the engine found, since CheckDot may add the dot.
  if (!out.Reserve(static_cast<uint32_t>(count) + 1)) return KAVRIN_FAIL(kOutOfMemory);
  for (int32_t i = 0; i < count; ++i) {
    const auto [code, distance] = results_[i];
    const char16_t wanted = distance == 0xFFFF ? 0 : WantedForm(*context_, static_cast<char16_t>(code));
    if (wanted == 0) continue;
    Candidate candidate;
    candidate.text += wanted;
    // The bonus of 10 belongs to the engine's first answer. When that one isn't wanted, no other
    // gets it.
    candidate.score = normalizer_.Convert(distance) + (i == 0 ? 10 : 0);
    if (!out.PushBack(std::move(candidate))) return KAVRIN_FAIL(kOutOfMemory);
  }
  if (out.empty() || out[0].text.empty()) return kSuccess;
  if (context_->languages.single_character) {
    CheckDot(trace, out);
  } else {
    out[0].score *= CheckTwoStrokes(trace, out[0].text[0]);
  }
  return kSuccess;
}

// Whether one of the first `count` answers for the stroke is among the codes. A failed call gives
// a negative number, which is raised to 0 and matches nothing.
bool ThaiWrapper::ReadsAs(const Trace& stroke, int32_t count, std::u16string_view codes) {
  const int32_t found = std::min(RunEngine(stroke), count);
  return std::any_of(results_, results_ + std::max(found, 0),
                     [&](const auto& result) { return codes.find(result.code) != codes.npos; });
}

// Returns the factor for the best score: 2 or 3 when the two strokes, read one by one, are the
// parts that the character is made of, and 1 when they aren't or can't be checked.
int32_t ThaiWrapper::CheckTwoStrokes(const Trace& trace, char16_t code) {
  constexpr std::u16string_view kChecked = u"แะสษ";
  if (kChecked.find(code) == kChecked.npos || trace.CountStrokes() != 2) {
    return 1;
  }
  const ConstSegment strokes(trace, Trace::kAnyMark);
  if (strokes.size() < 2) return 1;
  Trace parts[2];
  Rect boxes[2];
  for (int i = 0; i < 2; ++i) {
    // Each part gets a stroke end of its own, so that the engine can read it as a trace.
    if (!parts[i].Append(strokes[i].begin(), strokes[i].end()) || !parts[i].PushBack(Trace::Mark(Trace::kEndStroke))) {
      return 1;
    }
    boxes[i] = Trace::GetPointBound(parts[i].All());
  }
  switch (code) {
    case u'แ':
      return ReadsAs(parts[0], 1, u"เ") && ReadsAs(parts[1], 1, u"เ") ? 2 : 1;
    case u'ะ': {
      // One half above the other.
      const int32_t upper = boxes[0].GetCenter().y, lower = boxes[1].GetCenter().y;
      // y grows downwards. The first stroke has to be the upper one, and its centre must not lie
      // below the middle of the whole character.
      if (lower < upper || upper > Trace::GetPointBound(trace.All()).GetCenter().y) return 1;
      constexpr std::u16string_view kHalves = u"\x0E31\x0E1A\x0E1B";
      return ReadsAs(parts[0], 5, kHalves) && ReadsAs(parts[1], 5, kHalves) ? 3 : 1;
    }
    default: {
      // A letter with a tail through it.
      constexpr int32_t kApart = 4;
      const bool is_so_sua = code == u'ส';
      if (Analyzer::IsOverLap(boxes[1], boxes[0]) == kApart) return 1;
      if (is_so_sua && !Analyzer::IsStraightLine(parts[1])) return 1;
      // Without its tail ส has to read as ล, and ษ as one of ข, บ and ป.
      return ReadsAs(parts[0], 1, is_so_sua ? u"ล" : u"ขบป") ? 2 : 1;
    }
  }
}

void ThaiWrapper::CheckDot(const Trace& trace, Candidates& out) const {
  if (out[0].text[0] != u'1') return;
  const Rect box = Trace::GetPointBound(trace.All());
  const Rect& area = context_->writing_area;
  // In an area 300 high, ink less than 20 high is small. Larger ink passes for a dot only with
  // three points or fewer.
  const bool is_small = 15 * box.Height() < area.Height();
  if (!is_small && CountPoints(trace) > 3) return;
  const auto dot = std::find_if(out.begin(), out.end(), [](const Candidate& c) { return c.text[0] == kDotBelow; });
  if (dot != out.end()) {
    // Only the texts change places. The scores stay, so the dot takes the best one and the list
    // remains in order.
    std::swap(out[0].text, dot->text);
    return;
  }
  Candidate candidate;
  candidate.text += static_cast<WideChar>(kDotBelow);
  candidate.score = out[0].score + 100;
  // Moves the new candidate from the end to the front and keeps the order of the others. Without
  // memory the list stays as it was.
  if (out.PushBack(std::move(candidate))) std::rotate(out.begin(), out.end() - 1, out.end());
}

Result ThaiWrapper::Run(const Trace& trace, FeatureMap& features, const Segmentation::CellMatrix& cells,
                        BlockMatrix& blocks) {
  if (!model_) return KAVRIN_FAIL(kFailed);
  if (!blocks.Resize(cells.dimension())) return KAVRIN_FAIL(kOutOfMemory);
  // Single characters and traces of one stroke have nothing above or below to compare with.
  const bool has_neighbours = !context_->languages.single_character && trace.CountStrokes() >= 2;
  Trace character;
  for (uint32_t k = 0; k < cells.size(); ++k) {
    const Segmentation::Cell& cell = cells.data()[k];
    Block& block = blocks.data()[k];
    if (cell.ranges.empty()) continue;
    character.Clear();
    // With the mark that closes each stroke.
    for (const auto& range : cell.ranges) {
      // The range ends before its closing mark, so one more entry is taken. Each range needs a
      // mark behind it.
      if (!character.Append(range.begin(), range.end() + 1)) return KAVRIN_FAIL(kOutOfMemory);
    }
    if (const Result result = Recognize(character, block.candidates); result != kSuccess) return result;
    // The result is dropped on purpose, so a cell without usable features doesn't end the reading
    // of the others.
    if (has_neighbours) (void)PostProcess(features, cell, block.candidates);
    // The last cell isn't marked as empty even when it has no candidates.
    block.empty = block.candidates.empty() && k + 1 != cells.size();
    block.bound = cell.bound;
    if (!block.indexes.Assign(cell.orders)) return KAVRIN_FAIL(kOutOfMemory);
  }
  return kSuccess;
}

Result ThaiWrapper::PostProcess(FeatureMap& features, const Segmentation::Cell& cell, Candidates& candidates) {
  if (candidates.empty()) return kSuccess;
  AlphabetPriorityUp(candidates);
  const auto* line = features.Find<BaseLine>();
  const auto* bounds = features.Find<SegmentBound>();
  const auto* overlaps = features.Find<OverLapValue>();
  if (line == nullptr || bounds == nullptr || overlaps == nullptr) return kInvalidArgument;

  Neighbours own, below, above;
  for (const uint32_t stroke : cell.strokes) {
    if (stroke >= bounds->size() || stroke >= overlaps->size()) return kInvalidArgument;
    own.Add((*bounds)[stroke]);
    const int32_t center = (*bounds)[stroke].GetCenter().y;
    for (const auto& [index, value] : (*overlaps)[stroke]) {
      const auto other = static_cast<uint32_t>(index);
      // Only strokes written earlier and outside the cell count as neighbours.
      if (other > stroke || std::find(cell.strokes.begin(), cell.strokes.end(), other) != cell.strokes.end()) continue;
      const Rect& box = (*bounds)[other];
      const int32_t other_center = box.GetCenter().y;
      if (center == other_center) continue;
      // A stroke whose centre is higher than the other's has that neighbour below it. Strokes at
      // the same height were passed over, as they are on neither side.
      Neighbours& side = center < other_center ? below : above;
      side.Add(box);
      side.overlap += value;
    }
  }

  // Marks stand over or under a letter, which comes first.
  const int32_t over_letter = below.overlap, under_letter = above.overlap;
  // To fit as a mark the cell may be no larger than its neighbours on that side, and its centre
  // has to lie beyond the line's edge.
  const bool fits_above = own.Area() <= below.Area() && own.Center() <= line->top;
  const bool fits_below = own.Area() <= above.Area() && own.Center() >= line->bottom;
  // No letter has strokes both over and under another.
  const bool is_around = over_letter > 30 && under_letter > 30 && above.box.bottom > below.box.top;
  for (auto& candidate : candidates) {
    const bool is_upper = IsIn(candidate, kUpperMarks), is_lower = IsIn(candidate, kLowerMarks);
    // Say a cell lies over a letter with an overlap of 45 and has nothing above it. A tone mark
    // has no fault here, but ุ has two, for it is over a letter and under none, and its score
    // falls from 90 to 30 and then to 10.
    int faults = (is_lower && over_letter > 30) + (is_upper && over_letter == 0) + (is_upper && under_letter > 30) +
                 (is_lower && under_letter == 0) + (!is_upper && !is_lower && is_around);
    if (faults == 0) {
      // These weaker signs are asked only of candidates without a fault so far: no mark where one
      // would fit, or a mark made of three strokes or more.
      faults = (!is_upper && fits_above && over_letter > 10) + (!is_lower && fits_below && under_letter > 10) +
               ((is_upper || is_lower) && cell.strokes.size() >= 3);
    }
    for (; faults > 0; --faults) candidate.score /= 3;
  }
  // Lost points may have changed the order, and the best has to come first again.
  SortByScore(candidates);
  return kSuccess;
}

}  // namespace kavrin::hwr
