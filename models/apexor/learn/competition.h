#pragma once

#include <map>
#include <vector>

#include "apexor/learn/learning_plan.h"
#include "apexor/learn/sample.h"
#include "apexor/learn/template_pool.h"

namespace models {

// How a character fares among the templates.
struct Outcome {
  static constexpr uint32_t kNone = 0xFFFFFFFF;

  uint32_t right = kNone;  // the nearest template of the letter, and its distance
  uint32_t right_distance = kNone;
  uint32_t second_distance = kNone;  // of the next one of the letter
  uint32_t wrong = kNone;            // the nearest one of any other letter
  uint32_t wrong_distance = kNone;

  bool is_read() const { return right_distance < wrong_distance; }
};

// Knows which letters compete for a character.
class Competition {
 public:
  Competition(const std::vector<Sample>& samples, const LearningPlan& plan);

  // Among the templates of a type, or of all types. There, letters that are written alike don't compete.
  Outcome Run(const TemplatePool& pool, char16_t letter, uint32_t type, const MatchedInk& ink) const;

  // The share of samples that are nearest to a template of their letter, among those of their type or of all types.
  double Rate(const std::vector<Sample>& samples, const TemplatePool& pool, bool all_types) const;

 private:
  bool AreAlike(char16_t a, char16_t b) const;
  // The engine has a rule of its own for letters that only dots tell apart.
  bool DoDotsTell(char16_t letter, char16_t other, const MatchedInk& ink) const;

  const LearningPlan& plan_;
  std::map<char16_t, size_t> dots_;  // that each letter usually has
};

}  // namespace models
