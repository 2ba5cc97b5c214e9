#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "apexor/char_type.h"

namespace models {

// How the templates of a script are learnt.
struct LearningPlan {
  std::string_view script;
  uint32_t bits;      // SCRB::LanguageBit, which tells how ink is prepared
  uint32_t most;      // templates of a letter
  uint32_t most_odd;  // further ones for rare manners of writing it
  uint32_t variants;  // other manners that each sample is also written in, for the choice of the first templates
  uint32_t rounds;
  uint32_t drawn;   // how often a round shows each drawing: few of them stand for all neat print
  bool is_thinned;  // templates that save no sample go: of few writers' samples that tells too little
  // Characters that nobody can tell apart on their own, a group a word. Capitals and small letters of one shape are
  // such, too.
  std::u16string_view alike;

  // Whether the engine matches strokes in any order and direction.
  bool any_order() const { return (bits & SCRB::kAnyOrderBits) != 0; }
};

// Null for a script that isn't known.
const LearningPlan* FindLearningPlan(std::string_view script);

}  // namespace models
