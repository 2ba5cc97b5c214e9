#pragma once

#include "hwr/enginehandler/stages.h"

namespace kavrin::hwr {

// The chains that end at the template-matching engine. Each registers its processors, in the order in which they run,
// into empty registries; a step that can't be registered was logged and stays out.
struct ApexorChains {
  // Lines of words: the ink is cleaned, measured and cut into characters.
  static void Cyrillic(Stages& stages);
  static void Greek(Stages& stages);
  static void Latin(Stages& stages);
  // Numbers and symbols stand closer than letters.
  static void Signs(Stages& stages);
  // From right to left.
  static void Hebrew(Stages& stages);
  static void GestureExtension(Stages& stages);

  // The whole ink is one character.
  static void Character(Stages& stages);
};

}  // namespace kavrin::hwr
