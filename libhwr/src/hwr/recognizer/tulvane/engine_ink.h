#pragma once

#include "hwr/context/context.h"
#include "hwr/recognizer/recognizer.h"
#include "line_engine/ink.h"
#include "line_engine/limits.h"

namespace kavrin::hwr {

// What the adapters of the line engine share.

// The ink of a character as the engine takes it.
struct EngineInk {
  // Strokes are cut at every mark. Ink outside of the engine's coordinates is moved to start at 0, and scaled down when
  // it is too large even so; a character with too many points keeps every so many of them.
  void Set(const Trace& trace);

  line_engine::InkPoint points[line_engine::kMaxCharacterPoints];
};

// Signs are wanted only when the setting names them, in whichever width: the answer is the named one, or 0. Letters,
// digits and ideographs always are.
char16_t WantedForm(const Context& context, char16_t code);

}  // namespace kavrin::hwr
