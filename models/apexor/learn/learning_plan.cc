#include "apexor/learn/learning_plan.h"

#include <algorithm>
#include <iterator>

#include "apexor/char_type.h"

namespace models {

const LearningPlan* FindLearningPlan(std::string_view script) {
  // A script with few writers needs more of what others might do.
  static constexpr LearningPlan kPlans[] = {
      {"latin", SCRB::kLatinBit, 30, 20, 1, 12, u"cC( oO0 sS5 zZ2 lI1|i/! gq9 bB6 -_ '`,"},
      {"greek", SCRB::kGreekBit, 60, 60, 12, 12, u"οΟ0 σ6 ιΙ1|/!"},
      {"cyrillic", SCRB::kCyrillicBit, 60, 60, 12, 12, u"оО0 зЗ3 бБ6 сС("},
      {"hebrew", SCRB::kHebrewBit, 60, 60, 12, 12, u"וןl1|"},
      {"devanagari", SCRB::kHindiBit, 60, 60, 12, 12, u""},
      {"bengali", SCRB::kBengaliBit, 60, 60, 12, 12, u""},
  };
  const auto* const found = std::find_if(std::begin(kPlans), std::end(kPlans),
                                         [&](const LearningPlan& plan) { return plan.script == script; });
  return found == std::end(kPlans) ? nullptr : found;
}

}  // namespace models
