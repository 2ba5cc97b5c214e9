#pragma once

#include "hwr/enginehandler/stages.h"

namespace kavrin::hwr {

// The chains that end at the line engine, as in recognizer/apexor/chains.h.
struct TulvaneChains {
  // The engine prepares the ink itself.
  static void Chinese(Stages& stages);
  // Words and single characters, cut into cells as those of other letters are.
  static void Thai(Stages& stages);
};

}  // namespace kavrin::hwr
