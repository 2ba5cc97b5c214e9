// Builds model files from ink and word lists:
//
//   build_models OUTPUT_FOLDER [--words LANGUAGE=FILE]... INK_FILE_OR_FOLDER...

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <string>

#include "ink_file.h"
#include "lm/resource.h"
#include "model_plan.h"
#include "support/model_file.h"
#include "template_maker.h"

namespace {

using kavrin::lm::LanguageRange;
using kavrin::lm::Resource;

bool Write(const std::filesystem::path& folder, const support::ModelFile& file) {
  const std::string name = LanguageRange::kLanguageCode[file.language] + std::string(Resource::kLangModelExtension);
  if (support::WriteFile((folder / name).string(), support::ModelFileImage(file))) return true;
  std::fprintf(stderr, "%s: can't be written\n", name.c_str());
  return false;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 3) {
    std::fprintf(stderr, "usage: %s OUTPUT_FOLDER INK_FILE_OR_FOLDER...\n", argv[0]);
    return 2;
  }
  const std::filesystem::path folder = argv[1];
  std::vector<models::InkSample> samples;
  for (int i = 2; i < argc; ++i) {
    if (!models::ReadInk(argv[i], &samples)) return 1;
  }
  std::filesystem::create_directories(folder);
  for (const models::ModelPlan& plan : models::ModelPlans()) {
    support::ModelFile file{plan.file, 1, {}};
    if (auto templates = models::MakeTemplates(samples, plan); !templates.empty()) {
      file.records.push_back(
          {plan.file, Resource::kKavrin, Resource::kRecognitionModel, Resource::kApexorTemplate, std::move(templates)});
    }
    if (!file.records.empty() && !Write(folder, file)) return 1;
  }
  return 0;
}
