/*
 * Fills the registries of a chain: preprocessors, features, segmentation, recognizer and optimal
 * path. The public functions pick the types for a script and pass them as template arguments to
 * the helpers, which register what several scripts share. Each chain begins with the standard ink.
 * Stages of a registry run in the order of registration, so moving a call or a type in a list
 * changes what a later stage gets to see.
 */
#include "hwr/recognizer/apexor/chains.h"

#include "hwr/feature/baseapartlength.h"
#include "hwr/feature/baseline.h"
#include "hwr/feature/closedshape.h"
#include "hwr/feature/corpusline.h"
#include "hwr/feature/hebrewbaseline.h"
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
#include "hwr/optimalpath/latinoptimalpath.h"
#include "hwr/optimalpath/scriptoptimalpath.h"
#include "hwr/preprocessor/cleanup.h"
#include "hwr/preprocessor/latemarks.h"
#include "hwr/preprocessor/normalizetimespace.h"
#include "hwr/preprocessor/standardink.h"
#include "hwr/preprocessor/strayink.h"
#include "hwr/recognizer/apexor/apexor.h"
#include "hwr/recognizer/apexor/cyrillicapexor.h"
#include "hwr/recognizer/apexor/greekapexor.h"
#include "hwr/recognizer/apexor/hebrewapexor.h"
#include "hwr/recognizer/apexor/latinapexor.h"
#include "hwr/segmentation/latinmakematrix.h"
#include "hwr/segmentation/makematrix.h"
#include "hwr/segmentation/makepart.h"
#include "hwr/segmentation/sortpart.h"

namespace kavrin::hwr {

namespace {

// The template matcher's stages count in units.
void RegisterStandardInk(Stages& stages, StandardInk::Kind kind) {
  // The context overrules the chain: when it asks for single characters, a chain for lines also
  // gets the kind for a character.
  if (stages.context.languages.single_character) kind = StandardInk::kCharacter;
  (void)stages.preprocessors.Register(StandardInk(&stages.context, kind));
}

// The two needn't belong to the same script: gestures join the plain Apexor with the Latin path.
// Both are built from a pointer to the context inside `stages`, not from a copy.
template <typename RecognizerType, typename OptimalPath>
void RegisterReader(Stages& stages) {
  (void)stages.recognizer.Register(RecognizerType(&stages.context));
  (void)stages.optimal_path.Register(OptimalPath(&stages.context));
}

// Types that a chain doesn't name fall back to the common ones. The arguments go by position, so a
// chain that changes only the matrix must still name the two before it.
template <typename SpaceWidth = SpaceWidthThreadhold, typename Zone = BaseLine, typename Matrix = MakeMatrix>
void RegisterStrokeStages(Stages& stages) {
  // A feature that reads another one has to stand behind it in this list.
  Register<SegmentBound, Zone, BaseApartLength, Slope, LocalMinMaxima, NormalizeValue, OverLap, TraceLength,
           ClosedShape, OverLapValue, MainSub, CorpusLine, SlopeStroke, SpaceWidth>(stages.features);
  Register<MakePart, SortPart, Matrix>(stages.segmentation);
}

template <typename RecognizerType, typename OptimalPath, typename SpaceWidth = SpaceWidthThreadhold,
          typename Matrix = MakeMatrix>
void RegisterWords(Stages& stages) {
  // Comes before StrayInk, NormalizeTimeSpace and CleanUp, which therefore work on standard ink.
  RegisterStandardInk(stages, StandardInk::kLine);
  (void)stages.preprocessors.Register(StrayInk(&stages.context));
  Register<NormalizeTimeSpace, CleanUp>(stages.preprocessors);
  // BaseLine is the default, named here only to reach the matrix behind it.
  RegisterStrokeStages<SpaceWidth, BaseLine, Matrix>(stages);
  RegisterReader<RecognizerType, OptimalPath>(stages);
}

template <typename SpaceWidth>
void RegisterLatinWords(Stages& stages) {
  RegisterWords<LatinApexor, LatinOptimalPath, SpaceWidth, LatinMakeMatrix>(stages);
  // Registered after RegisterWords has added its own, so it is the last preprocessor to run. Ink
  // that is a single character goes without it.
  if (!stages.context.languages.single_character) Register<LateMarks>(stages.preprocessors);
}

}  // namespace

void ApexorChains::Cyrillic(Stages& stages) { RegisterWords<CyrillicApexor, CyrillicOptimalPath>(stages); }
void ApexorChains::Greek(Stages& stages) { RegisterWords<GreekApexor, GreekOptimalPath>(stages); }
void ApexorChains::Latin(Stages& stages) { RegisterLatinWords<LatinSpaceWidthThreadhold>(stages); }
// Reader, path and matrix are the Latin ones; the space width is the sole difference from Latin().
void ApexorChains::Signs(Stages& stages) { RegisterLatinWords<DigitSpaceWidthThreadhold>(stages); }

// Doesn't go through RegisterWords, so the standard ink is the only preprocessor: stray ink and
// time spacing are left as they are.
void ApexorChains::Hebrew(Stages& stages) {
  RegisterStandardInk(stages, StandardInk::kLine);
  RegisterStrokeStages<SpaceWidthThreadhold, HebrewBaseLine>(stages);
  RegisterReader<HebrewApexor, HebrewOptimalPath>(stages);
}

void ApexorChains::GestureExtension(Stages& stages) {
  RegisterStandardInk(stages, StandardInk::kLine);
  // The list in RegisterStrokeStages without Slope and SlopeStroke. It is kept apart, so a feature
  // added there doesn't reach gestures.
  Register<SegmentBound, BaseLine, BaseApartLength, LocalMinMaxima, NormalizeValue, OverLap, TraceLength, ClosedShape,
           OverLapValue, MainSub, CorpusLine, DigitSpaceWidthThreadhold>(stages.features);
  Register<MakePart, SortPart, MakeMatrix>(stages.segmentation);
  RegisterReader<Apexor, LatinOptimalPath>(stages);
}

// Registers no features, segmentation or path, so a rule used with this chain can't count on
// finding a stroke feature.
void ApexorChains::Character(Stages& stages) {
  RegisterStandardInk(stages, StandardInk::kCharacter);
  (void)stages.recognizer.Register(Apexor(&stages.context));
}

}  // namespace kavrin::hwr
