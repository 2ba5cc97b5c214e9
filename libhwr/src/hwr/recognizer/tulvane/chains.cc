/*
 * Fills the stages of a chain for two scripts by registering processors with the managers in
 * Stages. Chinese gets a recognizer and nothing before or after it. Thai fills every stage, from
 * preparing the ink over features and cells to the path search that picks the text. The processors
 * made with the address of stages.context need it to stay where it is.
 */
#include "hwr/recognizer/tulvane/chains.h"

#include "hwr/feature/baseapartlength.h"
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
#include "hwr/feature/thaibaseline.h"
#include "hwr/feature/tracelength.h"
#include "hwr/optimalpath/thaioptimalpath.h"
#include "hwr/preprocessor/cleanup.h"
#include "hwr/preprocessor/latestrokes.h"
#include "hwr/preprocessor/normalizetimespace.h"
#include "hwr/preprocessor/standardink.h"
#include "hwr/recognizer/tulvane/skimwrite_wrapper.h"
#include "hwr/recognizer/tulvane/thai_wrapper.h"
#include "hwr/segmentation/sortpart.h"
#include "hwr/segmentation/thaimakematrix.h"
#include "hwr/segmentation/thaimakepart.h"

namespace kavrin::hwr {

void TulvaneChains::Chinese(Stages& stages) { (void)stages.recognizer.Register(SkimwriteWrapper(&stages.context)); }

void TulvaneChains::Thai(Stages& stages) {
  // A single character skips LateStrokes and is brought to the standard of a character instead of
  // a line; the stages after that are the same for both.
  const bool is_line = !stages.context.languages.single_character;
  if (is_line) (void)stages.preprocessors.Register(LateStrokes());
  const auto kind = is_line ? StandardInk::kLine : StandardInk::kCharacter;
  (void)stages.preprocessors.Register(StandardInk(&stages.context, kind));
  Register<NormalizeTimeSpace, CleanUp>(stages.preprocessors);
  // The features are worked out on the prepared ink, and the segmentation below follows them, so a
  // processor moved between these groups would meet other input.
  Register<SegmentBound, ThaiBaseLine, BaseApartLength, Slope, LocalMinMaxima, NormalizeValue, OverLap, TraceLength,
           ClosedShape, OverLapValue, MainSub, CorpusLine, SlopeStroke, SpaceWidthThreadhold>(stages.features);
  Register<ThaiMakePart, SortPart, ThaiMakeMatrix>(stages.segmentation);
  (void)stages.recognizer.Register(ThaiWrapper(&stages.context));
  (void)stages.optimal_path.Register(ThaiOptimalPath(&stages.context));
}

}  // namespace kavrin::hwr
