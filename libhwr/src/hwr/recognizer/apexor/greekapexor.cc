/*
 * Fits the template matcher to Greek, where accents and signs are judged by the strokes they need.
 * PostProcess first applies the rules shared between scripts, then adds a fixed step to each score
 * as often as Steps says, or takes it off. The step is the same for all candidates of a cell, so a
 * weak one loses as many points as the best. Nothing is sorted, and the first candidate may end up
 * behind others.
 */
#include "hwr/recognizer/apexor/greekapexor.h"

#include <string_view>

#include "hwr/feature/mainsub.h"
#include "hwr/feature/normalizevalue.h"
#include "hwr/feature/segmentbound.h"
#include "hwr/recognizer/apexor/cellrules.h"

namespace kavrin::hwr {

namespace {

using lm::LanguageRange;

// Includes the letters with both accent and diaeresis. Steps looks here first, so for them one sub
// stroke is enough.
constexpr std::u16string_view kWithAccent = u"ΆΈΉΊΌΎΏΐάέήίΰόύώ";
constexpr std::u16string_view kWithDiaeresis = u"ΪΫϊϋ";
// The colon and the semicolon are left out: on a single stroke they need only a main stroke, as
// letters do.
constexpr std::u16string_view kSigns = u"!\"'`,.";

bool IsOneOf(std::u16string_view letters, WideChar c) { return letters.find(c) != std::u16string_view::npos; }

// Other letters only need a main stroke, and a stroke on its own is one.
bool IsPlain(const FeatureMap& features, const Recognizer::Candidates& candidates) {
  // Counts the strokes of the whole ink, not those of the cell.
  const auto* bounds = features.Find<SegmentBound>();
  return bounds != nullptr && bounds->size() == 1 && !HasAnyOf(kWithAccent, candidates) &&
         !HasAnyOf(kWithDiaeresis, candidates) && !HasAnyOf(kSigns, candidates);
}

// How often a candidate gains (above 0) or loses the fixed step.
int Steps(WideChar c, const CellClasses& classes, size_t strokes, const int32_t* size, int64_t height) {
  const int main = classes.main == 0 ? -1 : 0;
  // More than half the normal size: with 100, a height of 51 is high and 50 isn't. Without a size
  // nothing is high.
  const bool high = size != nullptr && *size / 2 < height;
  if (IsOneOf(kWithAccent, c)) return main - (classes.sub == 0 ? 1 : 0);
  if (IsOneOf(kWithDiaeresis, c)) {
    if (classes.sub == 0) return main - 1;
    // Two marks earn a step if one of them is below; a single mark earns and costs nothing.
    return main + (classes.sub_count == 2 && (classes.sub & MainSub::kBelow) != 0 ? 1 : 0);
  }
  switch (c) {
    case u'!':
      // A dot above makes up for a missing main stroke, which leaves 0.
      return main + ((classes.sub & MainSub::kAbove) != 0 ? 1 : 0);
    case u'"':
      return strokes == 2 && (classes.all() & MainSub::kBelow) != 0 ? 1 : 0;
    case u'\'':
    case u'`':
      if (strokes != 1) return 0;
      return -((classes.all() & MainSub::kAbove) != 0 ? 1 : 0) - (high ? 1 : 0);
    case u',':
    case u'.':
      if (strokes > 1) return -1;
      return -((classes.all() & MainSub::kBelow) != 0 ? 1 : 0) - (high ? 1 : 0);
    case u':':
    case u';':  // the question mark
      // With two strokes the main stroke no longer matters, and the question mark gains a step on
      // the colon.
      return strokes != 2 ? main : c == u';' ? 1 : 0;
    default:
      return main;
  }
}

}  // namespace

Apexor::Language GreekApexor::GetLanguage(const lm::LanguageRange& range) const {
  switch (range.language) {
    case LanguageRange::kGreek:
      return {.bits = SCRB::kGreekBit, .templates = {LanguageRange::kGreek}};
    case LanguageRange::kNumeric:
    case LanguageRange::kSymbol:
      return Apexor::GetLanguage(range);
    default:
      return {.use_options = false, .templates = {range.language}};
  }
}

bool GreekApexor::MayBeDot(const FeatureMap& features, const Segmentation::Cell& cell) const {
  return IsLowDot(features, cell);
}

Result GreekApexor::PostProcess(FeatureMap& features, const Segmentation::Cell& cell, Candidates& candidates) {
  if (candidates.empty()) return kSuccess;
  // Taken before the penalty, so a poorly merged cell doesn't get smaller steps. The tenth is cut
  // to a whole number before doubling: 4019 gives 401 and a step of 802.
  const int32_t step = 2 * static_cast<int32_t>(0.1 * candidates[0].score);
  ApplyPenalty(cell, candidates);
  CheckStops(features, cell, candidates);
  CheckLowMark(features, cell, candidates);
  CheckCase(features, cell, u"ΕΙΚΟΠΤΥΧ", u"εικοπτυχ", candidates);
  CellClasses classes;
  // The shared rules have already done their work, so leaving here drops only the steps.
  if (IsPlain(features, candidates) || !GetCellClasses(features, cell, &classes)) return kSuccess;
  const auto* size = features.Find<NormalizeValue>();
  for (Candidate& candidate : candidates) {
    // May go below 0: 500 less a step of 800 is -300.
    candidate.score += step * Steps(candidate.text[0], classes, cell.strokes.size(),
                                    size == nullptr ? nullptr : &size->rate, Height(cell));
  }
  return kSuccess;
}

}  // namespace kavrin::hwr
