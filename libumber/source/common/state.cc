#include "common/state.h"

namespace umber {

EngineState engine;

}  // namespace umber
