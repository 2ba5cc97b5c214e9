#pragma once

#include <cstddef>
#include <vector>

#include "apexor/model_plan.h"
#include "common/ink_file.h"

namespace models {

// Whether the templates of the plan change with this sample.
bool Takes(const ModelPlan& plan, const InkSample& sample);

// The template-set image of the samples that a plan takes, prepared as the engine prepares what it recognises. Empty
// when there are none. With `variants` each sample also stands for the ways in which others might write the character.
std::vector<std::byte> MakeTemplates(const std::vector<InkSample>& samples, const ModelPlan& plan, bool variants);

}  // namespace models
