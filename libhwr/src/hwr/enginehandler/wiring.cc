/*
 * Maps a request's language to the chain that registers its processors, and a language to the form
 * of its lines. Both public functions go through FindRow, so the two answers come from the same
 * row. The row's chooser then weighs the options, the variant and the single-character flag. A
 * language without a row gets the Latin row if the locale counts it as Latin, otherwise no chain
 * and kAlone.
 */
#include "hwr/enginehandler/wiring.h"

#include <algorithm>
#include <iterator>

#include "hwr/recognizer/apexor/chains.h"
#include "hwr/recognizer/corvista/corvista_wrapper.h"
#include "hwr/recognizer/tulvane/chains.h"
#include "hwr/recognizer/umber/chains.h"
#include "lm/locale.h"

namespace kavrin::hwr {

namespace {

using lm::LanguageRange;

// Chooses among the chains of a language by what else the request says.
using Choice = Chain (*)(const LanguageRange& range, bool single_character);

// The chain is a template argument, so each instance is a plain function that fits Choice and the
// table can stay constexpr.
template <Chain chain>
Chain Always(const LanguageRange&, bool) {
  return chain;
}

// Joined writing belongs to the cursive engine, which doesn't have these languages.
template <Chain chain>
Chain Printed(const LanguageRange& range, bool) {
  return (range.options & LanguageRange::kCursive) != 0 ? nullptr : chain;
}

// A character on its own is joined to nothing.
Chain Latin(const LanguageRange& range, bool single_character) {
  // The single character overrides the cursive option: English with kCursive gets
  // ApexorChains::Latin for one character and the joined chain otherwise.
  if ((range.options & LanguageRange::kCursive) == 0 || single_character) return ApexorChains::Latin;
  return CorvistaChains::Reads(range.language) ? CorvistaChains::Joined : nullptr;
}

Chain Vietnamese(const LanguageRange& range, bool single_character) {
  // Tested before Printed, so the cursive option doesn't matter for a single character; longer
  // cursive Vietnamese gets null.
  return single_character ? UmberChains::Character : Printed<ApexorChains::Latin>(range, single_character);
}

// Serbian and Tatar are written in two scripts.
Chain LatinOrCyrillic(const LanguageRange& range, bool single_character) {
  constexpr uint32_t kCyrillicScript = 0x8;
  // The script is decided before the cursive option is looked at: Serbian with kCursive gets the
  // Cyrillic chain for variant 0x8, but null for 0x1.
  if ((range.variant & kCyrillicScript) != 0) return ApexorChains::Cyrillic;
  return Printed<ApexorChains::Latin>(range, single_character);
}

// `choose` is called without a null check, so each row must have one.
struct Row {
  LanguageRange::Language language;
  Choice choose;
  LineForm line = kLeftToRight;
};

// Languages with Latin letters need no row.
constexpr Row kRows[] = {
    {LanguageRange::kBelarusian, Always<ApexorChains::Cyrillic>},
    {LanguageRange::kBulgarian, Always<ApexorChains::Cyrillic>},
    {LanguageRange::kKazakh, Always<ApexorChains::Cyrillic>},
    {LanguageRange::kMacedonian, Always<ApexorChains::Cyrillic>},
    {LanguageRange::kMongolian, Always<ApexorChains::Cyrillic>},
    {LanguageRange::kRussian, Always<ApexorChains::Cyrillic>},
    {LanguageRange::kUkrainian, Always<ApexorChains::Cyrillic>},
    {LanguageRange::kChinese, Always<TulvaneChains::Chinese>, kStacked},
    {LanguageRange::kThai, Always<TulvaneChains::Thai>, kStacked},
    {LanguageRange::kHebrew, Always<ApexorChains::Hebrew>, kRightToLeft},
    {LanguageRange::kArabic, Always<UmberChains::Character>, kAlone},
    {LanguageRange::kPersian, Always<UmberChains::Character>, kAlone},
    {LanguageRange::kUrdu, Always<UmberChains::Character>, kAlone},
    {LanguageRange::kBopomofo, Always<UmberChains::Character>},
    {LanguageRange::kJapanese, Always<UmberChains::Japanese>, kStacked},
    {LanguageRange::kKorean, Always<UmberChains::Korean>, kStacked},
    {LanguageRange::kGestureExtension, Always<ApexorChains::GestureExtension>},
    {LanguageRange::kBengali, Always<ApexorChains::Character>, kAlone},
    {LanguageRange::kHindi, Always<ApexorChains::Character>, kAlone},
    {LanguageRange::kGreek, Printed<ApexorChains::Greek>},
    {LanguageRange::kSerbian, LatinOrCyrillic},
    {LanguageRange::kTatar, LatinOrCyrillic},
    {LanguageRange::kNumeric, Printed<ApexorChains::Signs>},
    {LanguageRange::kSymbol, Printed<ApexorChains::Signs>},
    {LanguageRange::kVietnamese, Vietnamese},
};

const Row* FindRow(LanguageRange::Language language) {
  // Static because its address is returned. Its language only fills the field: choosers get the
  // request's own range, so Latin still asks Corvista about the real language.
  static constexpr Row kLatin = {LanguageRange::kLatin, Latin};
  // The first match wins, and a language with a row never reaches the locale test below.
  const Row* row = std::ranges::find(kRows, language, &Row::language);
  if (row != std::end(kRows)) return row;
  return lm::Locale::IsLatin(language) ? &kLatin : nullptr;
}

}  // namespace

Chain ChooseChain(const lm::LanguageRange& range, bool single_character) {
  const Row* row = FindRow(range.language);
  return row == nullptr ? nullptr : row->choose(range, single_character);
}

LineForm GetLineForm(lm::LanguageRange::Language language) {
  const Row* row = FindRow(language);
  // Options play no part here: Greek is kLeftToRight even where ChooseChain refuses it as cursive.
  return row == nullptr ? kAlone : row->line;
}

}  // namespace kavrin::hwr
