#include "hwr/enginehandler/wiring.h"

#include "hwr/context/settingobject.h"
#include "hwr/feature/baseapartlength.h"
#include "hwr/feature/baseline.h"
#include "hwr/feature/closedshape.h"
#include "hwr/feature/corpusline.h"
#include "hwr/feature/localminmaxima.h"
#include "hwr/feature/mainsub.h"
#include "hwr/feature/normalizevalue.h"
#include "hwr/feature/overlap.h"
#include "hwr/feature/overlapvalue.h"
#include "hwr/feature/segmentbound.h"
#include "hwr/feature/slope.h"
#include "hwr/feature/slopestroke.h"
#include "hwr/feature/spacewidththreadhold.h"
#include "hwr/feature/tracelength.h"
#include "hwr/optimalpath/hebrewoptimalpath.h"
#include "hwr/optimalpath/scriptoptimalpath.h"
#include "hwr/preprocessor/cleanup.h"
#include "hwr/preprocessor/normalizetimespace.h"
#include "hwr/preprocessor/standardink.h"
#include "hwr/recognizer/apexor/apexor.h"
#include "hwr/recognizer/apexor/cyrillicapexor.h"
#include "hwr/recognizer/apexor/greekapexor.h"
#include "hwr/recognizer/apexor/latinapexor.h"
#include "hwr/segmentation/makematrix.h"
#include "hwr/segmentation/makepart.h"
#include "hwr/segmentation/sortpart.h"

namespace kavrin::hwr {

namespace {

using Language = lm::LanguageRange;

// Registers default-constructed processors in the order in which they run. A step that can't be registered was logged
// and stays out of the chain.
template <typename... Processors, typename Registry>
void Register(Registry& registry) {
  ((void)registry.Register(Processors()), ...);
}

// The template matcher's stages count in units.
void RegisterStandardInk(Stages& stages, StandardInk::Kind kind) {
  if (stages.context.languages.single_character) kind = StandardInk::kCharacter;
  (void)stages.preprocessors.Register(StandardInk(&stages.context, kind));
}

template <typename RecognizerType, typename OptimalPath>
void RegisterReader(Stages& stages) {
  (void)stages.recognizer.Register(RecognizerType(&stages.context));
  (void)stages.optimal_path.Register(OptimalPath(&stages.context));
}

template <typename SpaceWidth = SpaceWidthThreadhold>
void RegisterStrokeStages(Stages& stages) {
  Register<SegmentBound, BaseLine, BaseApartLength, Slope, LocalMinMaxima, NormalizeValue, OverLap, TraceLength,
           ClosedShape, OverLapValue, MainSub, CorpusLine, SlopeStroke, SpaceWidth>(stages.features);
  Register<MakePart, SortPart, MakeMatrix>(stages.segmentation);
}

template <typename RecognizerType, typename OptimalPath, typename SpaceWidth = SpaceWidthThreadhold>
void RegisterWords(Stages& stages) {
  RegisterStandardInk(stages, StandardInk::kLine);
  Register<NormalizeTimeSpace, CleanUp>(stages.preprocessors);
  RegisterStrokeStages<SpaceWidth>(stages);
  RegisterReader<RecognizerType, OptimalPath>(stages);
}

// A chain registers its processors for a request; false when the library lacks the recognizer that the request needs.
using Chain = bool (*)(const Language& range, Stages& stages);

bool Cyrillic(const Language&, Stages& stages) {
  RegisterWords<CyrillicApexor, CyrillicOptimalPath>(stages);
  return true;
}

// Joined writing belongs to the cursive engine.
template <typename RecognizerType, typename OptimalPath, typename SpaceWidth = SpaceWidthThreadhold>
bool PrintedWords(const Language& range, Stages& stages) {
  if ((range.options & Language::kCursive) != 0) return false;
  RegisterWords<RecognizerType, OptimalPath, SpaceWidth>(stages);
  return true;
}

bool Greek(const Language& range, Stages& stages) { return PrintedWords<GreekApexor, GreekOptimalPath>(range, stages); }

bool Latin(const Language& range, Stages& stages) { return PrintedWords<LatinApexor, LatinOptimalPath>(range, stages); }

// Numbers and symbols stand closer than letters.
bool Signs(const Language& range, Stages& stages) {
  return PrintedWords<LatinApexor, LatinOptimalPath, DigitSpaceWidthThreadhold>(range, stages);
}

// Without stroke stages the whole ink is one character.
bool LatinPair(const Language&, Stages& stages) {
  RegisterStandardInk(stages, StandardInk::kCharacter);
  RegisterReader<LatinApexor, LatinOptimalPath>(stages);
  return true;
}

// Single characters belong to the character engine.
bool Vietnamese(const Language& range, Stages& stages) {
  return !stages.context.languages.single_character && Latin(range, stages);
}

// Serbian and Tatar are written in two scripts.
bool LatinOrCyrillic(const Language& range, Stages& stages) {
  constexpr uint32_t kCyrillicScript = 0x8;
  if ((range.variant & kCyrillicScript) == 0) return Latin(range, stages);
  RegisterStandardInk(stages, StandardInk::kCharacter);
  RegisterReader<CyrillicApexor, CyrillicOptimalPath>(stages);
  return true;
}

bool Hebrew(const Language&, Stages& stages) {
  RegisterStandardInk(stages, StandardInk::kLine);
  RegisterStrokeStages(stages);
  RegisterReader<Apexor, HebrewOptimalPath>(stages);
  return true;
}

bool GestureExtension(const Language&, Stages& stages) {
  RegisterStandardInk(stages, StandardInk::kLine);
  Register<SegmentBound, BaseLine, BaseApartLength, LocalMinMaxima, NormalizeValue, OverLap, TraceLength, ClosedShape,
           OverLapValue, MainSub, CorpusLine, DigitSpaceWidthThreadhold>(stages.features);
  Register<MakePart, SortPart, MakeMatrix>(stages.segmentation);
  RegisterReader<Apexor, LatinOptimalPath>(stages);
  return true;
}

// Scripts whose characters are recognised one at a time.
bool Characters(const Language&, Stages& stages) {
  RegisterStandardInk(stages, StandardInk::kCharacter);
  (void)stages.recognizer.Register(Apexor(&stages.context));
  return true;
}

struct Row {
  Language::Language language;
  Chain chain;
};

constexpr Row kRows[] = {
    {Language::kBelarusian, Cyrillic},
    {Language::kBulgarian, Cyrillic},
    {Language::kKazakh, Cyrillic},
    {Language::kMacedonian, Cyrillic},
    {Language::kMongolian, Cyrillic},
    {Language::kRussian, Cyrillic},
    {Language::kUkrainian, Cyrillic},
    {Language::kHebrew, Hebrew},
    {Language::kGestureExtension, GestureExtension},
    {Language::kBengali, Characters},
    {Language::kHindi, Characters},
    {Language::kGaelic, LatinPair},
    {Language::kSouthernSotho, LatinPair},
    {Language::kGreek, Greek},
    {Language::kSerbian, LatinOrCyrillic},
    {Language::kTatar, LatinOrCyrillic},
    {Language::kNumeric, Signs},
    {Language::kSymbol, Signs},
    {Language::kAlbanian, Latin},
    {Language::kBasque, Latin},
    {Language::kCatalan, Latin},
    {Language::kCroatian, Latin},
    {Language::kCzech, Latin},
    {Language::kDanish, Latin},
    {Language::kDutch, Latin},
    {Language::kEnglish, Latin},
    {Language::kEstonian, Latin},
    {Language::kFijian, Latin},
    {Language::kFinnish, Latin},
    {Language::kFrench, Latin},
    {Language::kGalician, Latin},
    {Language::kGerman, Latin},
    {Language::kHungarian, Latin},
    {Language::kIcelandic, Latin},
    {Language::kIndonesian, Latin},
    {Language::kIrish, Latin},
    {Language::kItalian, Latin},
    {Language::kLatvian, Latin},
    {Language::kLithuanian, Latin},
    {Language::kMalay, Latin},
    {Language::kMaori, Latin},
    {Language::kNorwegian, Latin},
    {Language::kOromo, Latin},
    {Language::kPolish, Latin},
    {Language::kPortuguese, Latin},
    {Language::kRomanian, Latin},
    {Language::kSamoan, Latin},
    {Language::kSlovak, Latin},
    {Language::kSlovenian, Latin},
    {Language::kSpanish, Latin},
    {Language::kSwahili, Latin},
    {Language::kSwati, Latin},
    {Language::kSwedish, Latin},
    {Language::kTahitian, Latin},
    {Language::kTonga, Latin},
    {Language::kTurkish, Latin},
    {Language::kVietnamese, Vietnamese},
    {Language::kXhosa, Latin},
    {Language::kZulu, Latin},
};

}  // namespace

bool WireChain(const lm::LanguageRange& range, Stages& stages) {
  for (const Row& row : kRows) {
    if (row.language == range.language) return row.chain(range, stages);
  }
  return false;
}

}  // namespace kavrin::hwr
