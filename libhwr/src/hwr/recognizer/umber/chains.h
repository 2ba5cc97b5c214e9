#pragma once

#include "hwr/enginehandler/stages.h"

namespace kavrin::hwr {

// The chains that end at the character engine, which prepares the ink itself.
struct UmberChains {
  // Single characters, and lines in which the engine finds the characters on its own.
  static void Character(Stages& stages);
  // The same, with lines of Latin words alone read by their own chain.
  static void Japanese(Stages& stages);
  // The engine tells what each run of strokes may be; the path search makes words of it. Latin words come ready.
  static void Korean(Stages& stages);
};

}  // namespace kavrin::hwr
