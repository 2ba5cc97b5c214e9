#include "hwr/enginehandler/wiring.h"

#include <algorithm>
#include <iterator>

#include "hwr/recognizer/apexor/chains.h"
#include "hwr/recognizer/umber/chains.h"

namespace kavrin::hwr {

namespace {

using Language = lm::LanguageRange;

// Chooses among the chains of a language by what else the request says.
using Choice = Chain (*)(const Language& range, bool single_character);

template <Chain chain>
Chain Always(const Language&, bool) {
  return chain;
}

// Joined writing belongs to the cursive engine.
template <Chain chain>
Chain Printed(const Language& range, bool) {
  return (range.options & Language::kCursive) != 0 ? nullptr : chain;
}

Chain Vietnamese(const Language& range, bool single_character) {
  return single_character ? UmberChains::Character : Printed<ApexorChains::Latin>(range, single_character);
}

// Serbian and Tatar are written in two scripts.
Chain LatinOrCyrillic(const Language& range, bool single_character) {
  constexpr uint32_t kCyrillicScript = 0x8;
  if ((range.variant & kCyrillicScript) != 0) return ApexorChains::CyrillicCharacter;
  return Printed<ApexorChains::Latin>(range, single_character);
}

enum LineOrder { kLeftToRight, kAsWritten };

struct Row {
  Language::Language language;
  Choice choose;
  LineOrder order = kLeftToRight;
};

constexpr Row kRows[] = {
    {Language::kBelarusian, Always<ApexorChains::Cyrillic>},
    {Language::kBulgarian, Always<ApexorChains::Cyrillic>},
    {Language::kKazakh, Always<ApexorChains::Cyrillic>},
    {Language::kMacedonian, Always<ApexorChains::Cyrillic>},
    {Language::kMongolian, Always<ApexorChains::Cyrillic>},
    {Language::kRussian, Always<ApexorChains::Cyrillic>},
    {Language::kUkrainian, Always<ApexorChains::Cyrillic>},
    {Language::kHebrew, Always<ApexorChains::Hebrew>, kAsWritten},
    {Language::kArabic, Always<UmberChains::Character>, kAsWritten},
    {Language::kPersian, Always<UmberChains::Character>, kAsWritten},
    {Language::kUrdu, Always<UmberChains::Character>, kAsWritten},
    {Language::kBopomofo, Always<UmberChains::Character>},
    {Language::kJapanese, Always<UmberChains::Character>},
    {Language::kKorean, Always<UmberChains::Character>},
    {Language::kGestureExtension, Always<ApexorChains::GestureExtension>},
    {Language::kBengali, Always<ApexorChains::Character>},
    {Language::kHindi, Always<ApexorChains::Character>},
    {Language::kGaelic, Always<ApexorChains::LatinCharacter>},
    {Language::kSouthernSotho, Always<ApexorChains::LatinCharacter>},
    {Language::kGreek, Printed<ApexorChains::Greek>},
    {Language::kSerbian, LatinOrCyrillic},
    {Language::kTatar, LatinOrCyrillic},
    {Language::kNumeric, Printed<ApexorChains::Signs>},
    {Language::kSymbol, Printed<ApexorChains::Signs>},
    {Language::kAlbanian, Printed<ApexorChains::Latin>},
    {Language::kBasque, Printed<ApexorChains::Latin>},
    {Language::kCatalan, Printed<ApexorChains::Latin>},
    {Language::kCroatian, Printed<ApexorChains::Latin>},
    {Language::kCzech, Printed<ApexorChains::Latin>},
    {Language::kDanish, Printed<ApexorChains::Latin>},
    {Language::kDutch, Printed<ApexorChains::Latin>},
    {Language::kEnglish, Printed<ApexorChains::Latin>},
    {Language::kEstonian, Printed<ApexorChains::Latin>},
    {Language::kFijian, Printed<ApexorChains::Latin>},
    {Language::kFinnish, Printed<ApexorChains::Latin>},
    {Language::kFrench, Printed<ApexorChains::Latin>},
    {Language::kGalician, Printed<ApexorChains::Latin>},
    {Language::kGerman, Printed<ApexorChains::Latin>},
    {Language::kHungarian, Printed<ApexorChains::Latin>},
    {Language::kIcelandic, Printed<ApexorChains::Latin>},
    {Language::kIndonesian, Printed<ApexorChains::Latin>},
    {Language::kIrish, Printed<ApexorChains::Latin>},
    {Language::kItalian, Printed<ApexorChains::Latin>},
    {Language::kLatvian, Printed<ApexorChains::Latin>},
    {Language::kLithuanian, Printed<ApexorChains::Latin>},
    {Language::kMalay, Printed<ApexorChains::Latin>},
    {Language::kMaori, Printed<ApexorChains::Latin>},
    {Language::kNorwegian, Printed<ApexorChains::Latin>},
    {Language::kOromo, Printed<ApexorChains::Latin>},
    {Language::kPolish, Printed<ApexorChains::Latin>},
    {Language::kPortuguese, Printed<ApexorChains::Latin>},
    {Language::kRomanian, Printed<ApexorChains::Latin>},
    {Language::kSamoan, Printed<ApexorChains::Latin>},
    {Language::kSlovak, Printed<ApexorChains::Latin>},
    {Language::kSlovenian, Printed<ApexorChains::Latin>},
    {Language::kSpanish, Printed<ApexorChains::Latin>},
    {Language::kSwahili, Printed<ApexorChains::Latin>},
    {Language::kSwati, Printed<ApexorChains::Latin>},
    {Language::kSwedish, Printed<ApexorChains::Latin>},
    {Language::kTahitian, Printed<ApexorChains::Latin>},
    {Language::kTonga, Printed<ApexorChains::Latin>},
    {Language::kTurkish, Printed<ApexorChains::Latin>},
    {Language::kVietnamese, Vietnamese},
    {Language::kXhosa, Printed<ApexorChains::Latin>},
    {Language::kZulu, Printed<ApexorChains::Latin>},
};

const Row* FindRow(Language::Language language) {
  const Row* row =
      std::find_if(std::begin(kRows), std::end(kRows), [&](const Row& r) { return r.language == language; });
  return row == std::end(kRows) ? nullptr : row;
}

}  // namespace

Chain ChooseChain(const lm::LanguageRange& range, bool single_character) {
  const Row* row = FindRow(range.language);
  return row == nullptr ? nullptr : row->choose(range, single_character);
}

bool IsArranged(lm::LanguageRange::Language language) {
  const Row* row = FindRow(language);
  return row == nullptr || row->order == kLeftToRight;
}

}  // namespace kavrin::hwr
