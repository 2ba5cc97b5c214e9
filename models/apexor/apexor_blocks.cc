// Makes the template sets of the template matcher; common/block_program.h tells how it is used.

#include "apexor/model_plan.h"
#include "apexor/template_maker.h"
#include "common/block_program.h"

// Turns each model plan into a block, with the plan's file number also choosing the language, and
// returns what RunBlockProgram makes of them.
int main(int argc, char** argv) {
  using kavrin::lm::LanguageRange;
  using kavrin::lm::Resource;
  // The callbacks refer to the plans instead of copying them, so the plans must outlive these
  // blocks.
  std::vector<models::Block> blocks;
  for (const models::ModelPlan& plan : models::ModelPlans()) {
    blocks.push_back({
        .name = LanguageRange::kLanguageCode[plan.file],
        .file = plan.file,
        .language = plan.file,
        .model = Resource::kRecognitionModel,
        .db = Resource::kApexorTemplate,
        .takes = [&](const auto& sample) { return models::Takes(plan, sample); },
        .make = [&](const auto& samples, bool variants) { return models::MakeTemplates(samples, plan, variants); },
    });
  }
  return models::RunBlockProgram(argc, argv, blocks);
}
