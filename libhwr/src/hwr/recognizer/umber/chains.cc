#include "hwr/recognizer/umber/chains.h"

#include "hwr/optimalpath/koreanoptimalpath.h"
#include "umber/umber.h"

namespace kavrin::hwr {

void UmberChains::Character(Stages& stages) { (void)stages.recognizer.Register(Umber(&stages.context)); }
void UmberChains::Korean(Stages& stages) {
  Character(stages);
  (void)stages.optimal_path.Register(KoreanOptimalPath(&stages.context, &stages.language_model.analyzers()));
}

}  // namespace kavrin::hwr
