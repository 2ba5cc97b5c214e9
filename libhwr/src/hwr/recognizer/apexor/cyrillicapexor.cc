/*
 * Fits the template matcher to Cyrillic: chooses letter sets and templates for a language, then
 * corrects the scores by the strokes of the cell. PostProcess applies the rules shared between
 * scripts first and the stroke rules for signs after them, and sorts at the end because either may
 * change who leads. Deductions are shares of what is left of a score, so several of them multiply.
 */
#include "hwr/recognizer/apexor/cyrillicapexor.h"

#include <string_view>

#include "hwr/feature/mainsub.h"
#include "hwr/feature/normalizevalue.h"
#include "hwr/recognizer/apexor/cellrules.h"

namespace kavrin::hwr {

using lm::LanguageRange;

namespace {

// Letters that look the same in both cases.
constexpr std::u16string_view kCapitals = u"ВГИЙКНПТЧЮҒЄЖҖЗМШЩЯЭЛОСХЦЬЪӨЫРУҚҢҮҰӘЃЌЅ";
// In the same order as the capitals, one for one. Letters such as А, Б and Е are in neither list,
// since their small forms have another shape.
constexpr std::u16string_view kSmallLetters = u"вгийкнптчюғєжҗзмшщяэлосхцьъөыруқңүұәѓќѕ";

}  // namespace

Apexor::Language CyrillicApexor::GetLanguage(const lm::LanguageRange& range) const {
  switch (range.language) {
    case LanguageRange::kRussian:
      return {.bits = SCRB::kRussianBit, .use_letters = true, .templates = {LanguageRange::kRussian}};
    case LanguageRange::kBulgarian:
      return {.bits = SCRB::kBulgarianBit, .use_letters = true, .templates = {LanguageRange::kBulgarian}};
    case LanguageRange::kKazakh:
      return {.bits = SCRB::kKazakhBit, .use_letters = true, .templates = {LanguageRange::kKazakh}};
    case LanguageRange::kUkrainian:
      return {.bits = SCRB::kUkrainianBit, .use_letters = true, .templates = {LanguageRange::kUkrainian}};
    // Belarusian and Mongolian have a bit for their letters but share the general Cyrillic
    // templates.
    case LanguageRange::kBelarusian:
      return {.bits = SCRB::kBelarusianBit, .use_letters = true, .templates = {LanguageRange::kCyrillic}};
    case LanguageRange::kMongolian:
      return {.bits = SCRB::kMongolianBit, .use_letters = true, .templates = {LanguageRange::kCyrillic}};
    case LanguageRange::kNumeric:
    case LanguageRange::kSymbol:
      return Apexor::GetLanguage(range);
    default:
      // Macedonian, Serbian, Tatar: a neighbour's letter set would shut out the letters that only they have.
      return {.bits = SCRB::kCyrillicBit, .any_letters = true, .templates = {LanguageRange::kCyrillic}};
  }
}

bool CyrillicApexor::MayBeDot(const FeatureMap& features, const Segmentation::Cell& cell) const {
  return IsLowDot(features, cell);
}

Result CyrillicApexor::PostProcess(FeatureMap& features, const Segmentation::Cell& cell, Candidates& candidates) {
  if (candidates.empty()) return kSuccess;
  ApplyPenalty(cell, candidates);
  CheckStops(features, cell, candidates);
  CheckLowMark(features, cell, candidates);
  CheckCase(features, cell, kCapitals, kSmallLetters, candidates);
  CellClasses classes;
  // The classes are fetched only if a sign is among the candidates. Without them the list must
  // still be sorted, as the rules above may have changed scores.
  if (!HasAnyOf(u"!\"',.-:;/1|", candidates) || !GetCellClasses(features, cell, &classes)) {
    SortByScore(candidates);
    return kSuccess;
  }
  const auto* size = features.Find<NormalizeValue>();
  // Less than half the normal size: with a rate of 100 a cell 49 high is flat and one of 50 isn't.
  // Without the feature nothing counts as flat.
  const bool flat = size != nullptr && size->rate / 2 > Height(cell);
  const size_t strokes = cell.strokes.size();
  for (Candidate& candidate : candidates) {
    int32_t* score = &candidate.score;
    switch (candidate.text[0]) {
      case u'!':
        // The three checks add up. A single main stroke passes the first, is halved by the second
        // and loses a tenth to the third: 1000, 500, 450.
        if (classes.main == 0) Halve(score);
        if (strokes != 2) Halve(score);
        if (classes.sub_count == 0 || (classes.sub & MainSub::kAbove) == 0) CutScore(score);
        break;
      case u'-':
        if ((classes.all() & MainSub::kHorizontal) == 0) Lower(0.05, score);
        break;
      case u'/':
      case u'1':
      case u'|':
        // A sub stroke above that is also flat fails all three: 1000 becomes 500, then 450, then
        // 225.
        if (classes.main == 0) Halve(score);
        if ((classes.sub & MainSub::kAbove) != 0) CutScore(score);
        if (flat) Halve(score);
        break;
      default:
        // Letters come through here as well and keep their score.
        CheckPunctuation(candidate.text[0], strokes, classes.all(), score);
        break;
    }
  }
  SortByScore(candidates);
  return kSuccess;
}

}  // namespace kavrin::hwr
