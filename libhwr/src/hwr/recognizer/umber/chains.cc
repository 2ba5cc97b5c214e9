/*
 * Registers the recogniser that each kind of request needs. Korean adds a path search, which works
 * with the analyzers of the language model in the same stages, so both must belong to one Stages
 * object.
 */
#include "hwr/recognizer/umber/chains.h"

#include "hwr/optimalpath/koreanoptimalpath.h"
#include "hwr/recognizer/umber/japanese.h"
#include "hwr/recognizer/umber/korean.h"

namespace kavrin::hwr {

void UmberChains::Character(Stages& stages) { (void)stages.recognizer.Register(Umber(&stages.context)); }
void UmberChains::Japanese(Stages& stages) { (void)stages.recognizer.Register(JapaneseRecognizer(&stages.context)); }
void UmberChains::Korean(Stages& stages) {
  (void)stages.recognizer.Register(KoreanRecognizer(&stages.context));
  (void)stages.optimal_path.Register(KoreanOptimalPath(&stages.context, &stages.language_model.analyzers()));
}

}  // namespace kavrin::hwr
