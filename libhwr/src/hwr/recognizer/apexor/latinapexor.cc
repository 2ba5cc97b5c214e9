#include "hwr/recognizer/apexor/latinapexor.h"

#include <algorithm>
#include <string_view>

#include "hwr/feature/baseline.h"
#include "hwr/feature/corpusline.h"
#include "hwr/feature/mainsub.h"
#include "hwr/feature/normalizevalue.h"
#include "hwr/feature/segmentbound.h"
#include "hwr/feature/tracelength.h"
#include "hwr/recognizer/apexor/cellrules.h"
#include "lm/locale.h"

namespace kavrin::hwr {

namespace {

using lm::LanguageRange;

// A letter with a mark keeps its score only when some stroke of the cell looks like that mark.
struct AccentRule {
  uint32_t classes;  // any of these
  std::u16string_view letters;
};

constexpr uint32_t kGrave = MainSub::kFalling;
constexpr uint32_t kAcute = MainSub::kRising;
constexpr uint32_t kCircumflex = MainSub::kOneTop;
constexpr uint32_t kTilde = MainSub::kTopAndBottom;
constexpr uint32_t kBreve = 0x40000;  // both are set by a bowl
constexpr uint32_t kCaron = 0x100000;

constexpr AccentRule kAccentRules[] = {
    {kGrave, u"ÀÈÌÒÙàèìòùỜờỪừ"},
    {kAcute, u"ÁÉÍÓÚÝáéíóúýĆćŃńŚśŹźỚớỨứ"},
    {kCircumflex, u"ÂÊÎÔÛâêîôûẨẩẬậẶặỂểỆệỔổỘộ"},
    {kTilde, u"ÃÑÕãñõẼẽỠỡỮữỸỹ"},
    {kCircumflex | kGrave, u"ẦầỀềỒồ"},
    {kCircumflex | kAcute, u"ẤấẾếỐố"},
    {kCircumflex | kTilde, u"ẪẫỄễỖỗ"},
    {MainSub::kHorizontal, u"ĀāĒēĪīŪū"},
    {kBreve, u"ĞğẲẳ"},
    {kBreve | kGrave, u"Ằằ"},
    {kBreve | kAcute, u"Ắắ"},
    {kBreve | kTilde, u"Ẵẵ"},
    {kCaron, u"ČčĚěŇňŘřŠšŤťŽž"},
};

bool IsIn(std::u16string_view letters, WideChar c) { return letters.find(c) != letters.npos; }

uint32_t AccentOf(WideChar letter) {
  if (letter < 0x80) return 0;
  for (const AccentRule& rule : kAccentRules) {
    if (IsIn(rule.letters, letter)) return rule.classes;
  }
  return 0;
}

// What a comma looks like. They never begin as low.
constexpr std::u16string_view kShortStrokes = u"17Iijlrstyı/";

// Neither a letter nor a digit.
bool IsSign(WideChar c) { return c < 0xC0 && !(c >= u'0' && c <= u'9') && !((c | 0x20) >= u'a' && (c | 0x20) <= u'z'); }

// 1 for a small cell that ends above the middle of the core zone, as an apostrophe, -1 for one that begins below the
// zone, as the mark under a letter; 0 for all that may be a letter.
int GetSide(const FeatureMap& features, const Segmentation::Cell& cell) {
  // Not for a character on its own.
  const auto* bounds = features.Find<SegmentBound>();
  if (bounds == nullptr || bounds->size() <= cell.strokes.size()) return 0;
  const auto* zone = features.Find<BaseLine>();
  const auto* corpus = features.Find<CorpusLine>();
  // Where the line rises or falls, letters lie there too.
  if (zone == nullptr || corpus == nullptr || 2 * Height(cell) >= corpus->char_size) return 0;
  if (cell.bound.top >= zone->bottom) return -1;
  return 2 * int64_t{cell.bound.bottom} < int64_t{zone->top} + zone->bottom ? 1 : 0;
}

// A dash and an underscore differ only in their height beside other characters, or in the writing area. Without
// either, a dash is meant.
void CheckDash(const FeatureMap& features, const Segmentation::Cell& cell, const Rect& area,
               Recognizer::Candidates& candidates) {
  if (!HasAnyOf(u"_", candidates)) return;
  const auto* bounds = features.Find<SegmentBound>();
  if (bounds == nullptr) return;
  const bool is_alone = bounds->size() <= cell.strokes.size();
  int64_t top = is_alone ? area.top : cell.bound.top;
  int64_t bottom = is_alone ? area.bottom : cell.bound.bottom;
  for (const Rect& stroke : *bounds) {
    top = std::min<int64_t>(top, stroke.top);
    bottom = std::max<int64_t>(bottom, stroke.bottom);
  }
  const bool has_place = !is_alone || area.top != area.bottom;
  const bool is_low = has_place && 3 * (bottom - cell.bound.bottom) < bottom - top;
  for (auto& candidate : candidates) {
    if (candidate.text[0] == (is_low ? u'-' : u'_')) CutScore(&candidate.score);
  }
}

// Whether a dot stands free above the letter, as that of an i does.
bool HasDotAbove(const FeatureMap& features, const Segmentation::Cell& cell) {
  if (cell.strokes.size() < 2) return false;
  const auto* bounds = features.Find<SegmentBound>();
  const auto* size = features.Find<NormalizeValue>();
  if (bounds == nullptr || size == nullptr) return false;
  return std::any_of(cell.strokes.begin(), cell.strokes.end(), [&](uint32_t stroke) {
    const Rect& dot = (*bounds)[stroke];
    if (4 * std::max(dot.Width(), dot.Height()) >= size->rate) return false;
    if (2 * int64_t{dot.bottom} >= int64_t{cell.bound.top} + cell.bound.bottom) return false;
    return std::all_of(cell.strokes.begin(), cell.strokes.end(), [&](uint32_t other) {
      const Rect& r = (*bounds)[other];
      const int64_t near = size->rate / 20;
      return other == stroke || r.top > dot.bottom + near || r.right + near < dot.left || r.left > dot.right + near;
    });
  });
}

// An L has a longer foot than an l, which would often win. Within a word, the l may still do so.
void CheckFoot(const Segmentation::Cell& cell, Recognizer::Candidates& candidates) {
  if (100 * Width(cell) < 43 * Height(cell)) return;
  const auto find = [&](WideChar c) {
    return std::find_if(candidates.begin(), candidates.end(), [=](const auto& other) { return other.text[0] == c; });
  };
  const auto small = find(u'l');
  const auto capital = find(u'L');
  if (small == candidates.end() || capital == candidates.end()) return;
  // Other letters are as wide and look a little like both.
  if (capital->score < small->score && 10 * int64_t{capital->score} > 9 * int64_t{small->score}) {
    capital->score = small->score + 1;
  }
}

// Their caron is a tick beside them.
constexpr std::u16string_view kWithTick = u"ďľĽť";

// How many strokes a letter has above it.
struct OwnMarks {
  uint32_t least;
  uint32_t most;
};
OwnMarks MarksOf(WideChar c) {
  constexpr std::u16string_view kPlain = u"ÆÇÐØÞßæçðøþĄąĐđĘęĢĶķĻļŁłŅņŒœŞşŢţŲųẞı";
  constexpr std::u16string_view kTwo = u"ÄËÏÖÜŸäëïöüÿŐőŰű";
  if (c < 0xC0) return c == u'i' || c == u'j' ? OwnMarks{1, 1} : OwnMarks{0, 0};
  if (IsIn(kPlain, c)) return {0, 0};
  if (IsIn(kWithTick, c)) return {0, 1};
  return IsIn(kTwo, c) ? OwnMarks{2, 2} : OwnMarks{1, c >= 0x1A0 ? 2U : 1U};
}

// Whether a tick stands at the upper right of the rest, as the caron of "ť".
bool HasTick(const FeatureMap& features, const Segmentation::Cell& cell) {
  const auto* bounds = features.Find<SegmentBound>();
  if (bounds == nullptr) return false;
  return std::any_of(cell.strokes.begin(), cell.strokes.end(), [&](uint32_t stroke) {
    if (stroke >= bounds->size()) return false;
    const Rect& r = (*bounds)[stroke];
    const int64_t height = r.Height();
    return height > r.Width() && 4 * height < Height(cell) && 10 * height > Height(cell) &&
           2 * int64_t{r.bottom} < int64_t{cell.bound.top} + cell.bound.bottom &&
           2 * int64_t{r.left} > int64_t{cell.bound.left} + cell.bound.right;
  });
}

// The template matcher takes no notice of dots, and little of what else is small. Where letters have accents, those
// lose that don't fit what stands above.
void CheckMarks(const FeatureMap& features, const Segmentation::Cell& cell, Recognizer::Candidates& candidates) {
  const bool has_accents = std::any_of(candidates.begin(), candidates.end(), [](const auto& candidate) {
    return candidate.text[0] >= 0xC0 && MarksOf(candidate.text[0]).most > 0;
  });
  if (cell.strokes.size() < 2 || !has_accents) return;
  const Marks marks = GetMarks(features, cell);
  const bool has_tick = marks.count == 0 && HasAnyOf(kWithTick, candidates) && HasTick(features, cell);
  if (marks.count == 0 && !has_tick) return;
  CellClasses classes;
  const bool has_classes = GetCellClasses(features, cell, &classes);
  for (auto& candidate : candidates) {
    const WideChar c = candidate.text[0];
    if (IsSign(c)) continue;
    const OwnMarks own = MarksOf(c);
    const bool is_dotted = c == u'i' || c == u'j' || c == u'İ';
    if (has_tick ? !IsIn(kWithTick, c) : own.most == 0) {
      Lower(0.2, &candidate.score);
    } else if (is_dotted && own.most < marks.count) {
      Lower(0.2, &candidate.score);
    } else if (is_dotted && marks.is_long) {
      Lower(0.05, &candidate.score);  // many a dot is a stroke
    } else if (own.most < marks.count) {
      Lower(0.1, &candidate.score);
    } else if (own.least > marks.count) {
      Lower(0.05, &candidate.score);  // hurried writers make a bar of two dots
    }
    // A bar isn't a ring.
    if (IsIn(u"ÅåŮů", c) && (classes.sub & MainSub::kHorizontal) != 0) Lower(0.1, &candidate.score);
    // Nor are the sides of an A accents.
    const uint32_t accent = AccentOf(c);
    if (has_classes && (accent & classes.all()) != 0 && (accent & classes.sub) == 0) Lower(0.05, &candidate.score);
  }
}

// Whether a stroke that begins in the lowest third lies below another one. A full stop stands beside the letter.
bool HasDotBelow(const FeatureMap& features, const Segmentation::Cell& cell) {
  const auto* bounds = features.Find<SegmentBound>();
  return bounds == nullptr || std::any_of(cell.strokes.begin(), cell.strokes.end(), [&](uint32_t stroke) {
           if (stroke >= bounds->size()) return true;
           const Rect& r = (*bounds)[stroke];
           const int64_t middle = (int64_t{r.left} + r.right) / 2;
           return 3 * (int64_t{r.top} - cell.bound.top) > 2 * int64_t{Height(cell)} &&
                  std::any_of(cell.strokes.begin(), cell.strokes.end(), [&](uint32_t other) {
                    return other != stroke && other < bounds->size() && (*bounds)[other].left <= middle &&
                           middle <= (*bounds)[other].right;
                  });
         });
}

// To the template matcher an "ị" is an "i", whose dot is a mark too.
void CheckDotBelow(const FeatureMap& features, const Segmentation::Cell& cell, Recognizer::Candidates& candidates) {
  constexpr std::u16string_view kDottedBelow = u"ẠạẬậẶặẸẹỆệỊịỌọỘộỢợỤụỰựỴỵ";
  if (!HasAnyOf(kDottedBelow, candidates) || HasDotBelow(features, cell)) return;
  for (auto& candidate : candidates) {
    if (IsIn(kDottedBelow, candidate.text[0])) Lower(0.1, &candidate.score);
  }
}

// The bar of an "ł" rises, that of a "t" lies.
void CheckBar(const FeatureMap& features, const Segmentation::Cell& cell, Recognizer::Candidates& candidates) {
  CellClasses classes;
  if (cell.strokes.size() < 2 || !HasAnyOf(u"łŁ", candidates) || !GetCellClasses(features, cell, &classes)) return;
  if ((classes.all() & (MainSub::kRising | MainSub::kHorizontal)) != MainSub::kRising) return;
  for (auto& candidate : candidates) {
    if (IsIn(u"ft", candidate.text[0])) Lower(0.1, &candidate.score);
  }
}

// Whether a cell is two dots above each other.
bool IsColon(const FeatureMap& features, const Segmentation::Cell& cell) {
  const auto* bounds = features.Find<SegmentBound>();
  return bounds != nullptr && cell.strokes.size() == 2 && Width(cell) < Height(cell) &&
         std::all_of(cell.strokes.begin(), cell.strokes.end(), [&](uint32_t stroke) {
           const Rect& dot = (*bounds)[stroke];
           return 5 * std::max(dot.Width(), dot.Height()) < Height(cell);
         });
}

}  // namespace

Apexor::Language LatinApexor::GetLanguage(const lm::LanguageRange& range) const {
  switch (range.language) {
    case LanguageRange::kVietnamese:
      return {.bits = SCRB::kVietnameseBit, .templates = {LanguageRange::kVietnamese}};
    case LanguageRange::kNumeric:
    case LanguageRange::kSymbol:
      return Apexor::GetLanguage(range);
    case LanguageRange::kGestureExtension:
      // In a line they are ordinary digits.
      return Apexor::GetLanguage({LanguageRange::kNumeric});
    default:
      break;
  }
  const bool unistroke = range.language == LanguageRange::kEnglish && (range.options & LanguageRange::kUnistroke) != 0;
  Language language = {.bits = SCRB::kLatinBit,
                       .templates = {unistroke ? LanguageRange::kEnglishUnistroke : LanguageRange::kLatin}};
  const WideChar* letters = lm::Locale::GetCodeSet(range.language);
  if (letters == nullptr) return language;
  // Its letters say which templates it needs.
  language.use_letters = true;
  bool latin1 = false, extended = false;
  for (; *letters != 0; ++letters) {
    const bool in_latin1 = *letters < 0x100 || IsIn(u"Œœ", *letters);
    latin1 = latin1 || (in_latin1 && *letters >= 0x80);
    extended = extended || !in_latin1;
  }
  auto* next = language.templates + 1;
  if (latin1) {
    language.bits |= SCRB::kLatin1Bit;
    *next++ = LanguageRange::kLatin1;
  }
  if (extended) {
    language.bits |= SCRB::kLatinExBit;
    *next = LanguageRange::kLatinEx;
  }
  return language;
}

bool LatinApexor::MayBeDot(const FeatureMap& features, const Segmentation::Cell& cell) const {
  // Many a full stop is as large as a quarter of a small letter: higher ones tell it, even if they stand farther away.
  return IsLowDot(features, cell, 5);
}

Result LatinApexor::PostProcess(FeatureMap& features, const Segmentation::Cell& cell, Candidates& candidates) {
  if (candidates.empty()) return kSuccess;
  ApplyPenalty(cell, candidates);
  CheckStops(features, cell, candidates);
  CheckMarks(features, cell, candidates);
  CheckDotBelow(features, cell, candidates);
  CheckBar(features, cell, candidates);
  const auto* bounds = features.Find<SegmentBound>();
  const bool is_alone = bounds != nullptr && bounds->size() <= cell.strokes.size();  // and has no place on a line
  const bool is_low = !is_alone && HasAnyOf(kShortStrokes, candidates) && GetPlace(features, cell.bound) < 0;
  const int side = GetSide(features, cell);
  const bool has_dot = HasDotAbove(features, cell);

  for (Candidate& candidate : candidates) {
    // Plain letters don't need the features, which saves measuring them for most single characters.
    const WideChar c = candidate.text[0];
    const bool is_plain = (c < 0x80 || c == u'ı') && !IsSign(c) && c != u'i' && c != u'j';
    if ((is_low && IsIn(kShortStrokes, c)) || (side != 0 && !IsSign(c))) {
      Halve(&candidate.score);
    }
    if (has_dot && is_plain) Lower(0.3, &candidate.score);
    const uint32_t accent = AccentOf(c);
    // On its own, a short stroke may lie anywhere.
    const bool is_tick = cell.strokes.size() == 1 && (is_alone ? IsIn(u"',.", c) : c == u'\'' && side > 0);
    CellClasses classes;
    if ((accent != 0 || (IsIn(u"!:;\"',.-", c) && !is_tick)) && GetCellClasses(features, cell, &classes)) {
      if (accent != 0 && (accent & classes.all()) == 0) CutScore(&candidate.score);
      if (c == u'!' && cell.strokes.size() != 2) Halve(&candidate.score);
      if (c == u'-' && (classes.all() & MainSub::kHorizontal) == 0) CutScore(&candidate.score);
      CheckPunctuation(c, cell.strokes.size(), classes.all(), &candidate.score);
    }
    if (c == u'.') {
      // A dot has few points.
      const auto* lengths = features.Find<TraceLength>();
      if (lengths != nullptr && lengths->size() > 10) CutScore(&candidate.score);
    }
  }
  const bool is_stop = !is_alone && MayBeDot(features, cell) && !IsUnderStem(features, cell.bound);
  const bool is_colon = !is_alone && IsColon(features, cell);
  if (is_stop || is_colon) {
    constexpr int32_t kSurely = 4700;
    for (Candidate& candidate : candidates) {
      if (candidate.text[0] == (is_stop ? u'.' : u':')) candidate.score = std::max(candidate.score, kSurely);
    }
  }
  CheckFoot(cell, candidates);
  CheckDash(features, cell, context_ == nullptr ? Rect{0, 0, 0, 0} : context_->writing_area, candidates);
  if (is_alone && context_ != nullptr) {
    TellCaseByArea(cell.bound, context_->writing_area, {candidates.begin(), candidates.size()});
    if (cell.strokes.size() == 1) {
      TellSignsByArea(cell.bound, context_->writing_area, {candidates.begin(), candidates.size()});
    }
  }
  SortByScore(candidates);
  return kSuccess;
}

}  // namespace kavrin::hwr
