#include "hangul/state.h"

namespace umber {

HangulState hangul;

}  // namespace umber
