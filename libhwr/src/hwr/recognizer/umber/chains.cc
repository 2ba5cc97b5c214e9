#include "hwr/recognizer/umber/chains.h"

#include "umber/umber.h"

namespace kavrin::hwr {

void UmberChains::Character(Stages& stages) { (void)stages.recognizer.Register(Umber(&stages.context)); }

}  // namespace kavrin::hwr
