#include "apexor/learn/learning_plan.h"

#include <algorithm>
#include <iterator>

#include "apexor/char_type.h"

namespace models {

const LearningPlan* FindLearningPlan(std::string_view script) {
  // A script with few writers needs more of what others might do. Greek and Devanagari gain nothing for sure from those
  // that there are.
  static constexpr LearningPlan kPlans[] = {
      {"latin", SCRB::kLatinBit, 30, 6, 1, 12, 4, true, u"cC( oO0 sS5 zZ2 lI1|i/! gq9 bB6 -_ '`,"},
      {"cyrillic", SCRB::kCyrillicBit, 60, 60, 12, 12, 4, false, u"оО0 зЗ3 бБ6 сС("},
      {"hebrew", SCRB::kHebrewBit, 60, 20, 12, 12, 25, false, u"וןl1|"},
      {"bengali", SCRB::kBengaliBit, 60, 60, 12, 12, 4, false, u""},
  };
  const auto* const found = std::find_if(std::begin(kPlans), std::end(kPlans),
                                         [&](const LearningPlan& plan) { return plan.script == script; });
  return found == std::end(kPlans) ? nullptr : found;
}

}  // namespace models
