#pragma once

#include "hwr/enginehandler/stages.h"

namespace kavrin::hwr {

// Registers a request's processors into empty registries. Each engine has its chains in recognizer/<engine>/chains.h.
using Chain = void (*)(Stages& stages);

// The chain for a request; null when no engine reads it. Whoever adds a recognizer adds its languages to the table in
// wiring.cc.
Chain ChooseChain(const lm::LanguageRange& range, bool single_character);

// Whether the strokes of a line are put in order from left to right before the chain gets them. Other languages are
// read in the order of writing.
bool IsArranged(lm::LanguageRange::Language language);

}  // namespace kavrin::hwr
