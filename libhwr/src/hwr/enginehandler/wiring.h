#pragma once

#include "hwr/enginehandler/stages.h"

namespace kavrin::hwr {

// Registers the chain of processors for a language into empty registries. False for a language that no chain covers.
// Whoever adds a recognizer adds its languages to the table in wiring.cc.
bool WireChain(const lm::LanguageRange& range, Stages& stages);

}  // namespace kavrin::hwr
