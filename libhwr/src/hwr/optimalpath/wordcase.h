#pragma once

#include <span>

#include "hwr/trace.h"
#include "porting/string.h"

namespace kavrin::hwr {

// Decides which letters of a word are capitals. Many have one shape in both cases, so that only the word as a whole
// tells: where its letters stand and how large they are beside each other, and that people write words in small
// letters, with a capital or in capitals throughout. The same places tell whether these can be the letters at all.
class WordCase {
 public:
  struct Letter {
    WideChar small;
    WideChar capital;  // the same as `small` for what has no case
    int32_t small_cost;
    int32_t capital_cost;
    Rect bound;
  };

  enum Form { kSmall, kCapitalised, kCapitals, kMixed, kForms };

  // What a form costs, beyond each letter's better case, and what the letters' places cost.
  static int32_t CostOf(Form form, std::span<const Letter> letters, bool is_name);
  // False without memory.
  static bool Write(Form form, std::span<const Letter> letters, WideString* word);
};

}  // namespace kavrin::hwr
