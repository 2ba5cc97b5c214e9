#pragma once

#include "hwr/context/context.h"
#include "hwr/recognizer/recognizer.h"
#include "line_engine/character.h"
#include "line_engine/ink.h"
#include "line_engine/limits.h"

namespace kavrin::hwr {

// What the adapters of the line engine share.

// The ink of a character as the engine takes it.
struct EngineInk {
  // Strokes are cut at every mark. Ink outside of the engine's coordinates is moved to start at 0, and scaled down when
  // it is too large even so; a character with too many points keeps every so many of them.
  void Set(const Trace& trace);
  // The same of a character written in a box, which the engine's rules for dots, commas and small letters take for 100
  // units high. Answers where the box is.
  line_engine::WritingBox Set(const Trace& trace, const Rect& area);

  line_engine::InkPoint points[line_engine::kMaxCharacterPoints];

 private:
  class Fit;
  void Set(const Trace& trace, const Fit& fit);
};

// Signs are wanted only when the setting names them, in whichever width: the answer is the named one, or 0. Letters,
// digits and ideographs always are.
char16_t WantedForm(const Context& context, char16_t code);

}  // namespace kavrin::hwr
