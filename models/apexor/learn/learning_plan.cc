/*
 * Finds the plan of a script by its exact name in a table that is fixed at compile time. The
 * pointer handed out leads into this static table, so it stays valid for the whole run and nobody
 * may free it.
 */
#include "apexor/learn/learning_plan.h"

#include <algorithm>
#include <iterator>

namespace models {

const LearningPlan* FindLearningPlan(std::string_view script) {
  // A script with few writers needs more of what others might do.
  static constexpr LearningPlan kPlans[] = {
      {"latin", SCRB::kLatinBit, 30, 6, 1, 12, 4, true, u"cC( oO0 sS5 zZ2 lI1|i/! gq9 bB6 -_ '`,"},
      {"cyrillic", SCRB::kCyrillicBit, 30, 10, 12, 12, 2, false, u"оО0 зЗ3 бБ6 сС("},
      {"greek", SCRB::kGreekBit, 12, 6, 12, 12, 2, false, u"οΟ0"},
      {"hebrew", SCRB::kHebrewBit, 30, 10, 12, 24, 4, false, u"וןl1|"},
      {"devanagari", SCRB::kHindiBit, 30, 10, 12, 12, 2, false, u""},
      {"bengali", SCRB::kBengaliBit, 30, 10, 12, 12, 2, false, u""},
  };
  const auto* const found = std::find_if(std::begin(kPlans), std::end(kPlans),
                                         [&](const LearningPlan& plan) { return plan.script == script; });
  // The end of the array is no plan, so it must not get out.
  return found == std::end(kPlans) ? nullptr : found;
}

}  // namespace models
