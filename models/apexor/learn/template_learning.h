#pragma once

#include <vector>

#include "apexor/learn/competition.h"
#include "apexor/learn/learning_plan.h"
#include "apexor/learn/sample.h"
#include "apexor/learn/template_pool.h"

namespace models {

// Chooses for each letter the samples that serve most other people, and makes each one the mean of its like: a template
// stands for a manner of writing, not for a person's ink.
TemplatePool ChooseTemplates(const std::vector<Sample>& samples, const LearningPlan& plan);

// Moves the templates so that more samples are nearest to one of their own letter. Those that bring nothing go.
void LearnTemplates(const std::vector<Sample>& samples, const LearningPlan& plan, const Competition& competition,
                    TemplatePool* pool);

}  // namespace models
