// Builds model files from ink and word lists:
//
//   build_models OUTPUT_FOLDER [--variants] [--words LANGUAGE=FILE]... INK_FILE_OR_FOLDER...
//
// LANGUAGE is the code that names the model file, such as "en"; FILE has a word a line. --variants is for the ink of a
// few writers: other orders, directions and joins of the strokes are added to what they wrote.

#include <cstdio>
#include <cstring>
#include <filesystem>
#include <future>
#include <map>
#include <string>

#include "ink_file.h"
#include "lm/resource.h"
#include "model_plan.h"
#include "support/model_file.h"
#include "template_maker.h"
#include "vocabulary.h"

namespace {

using kavrin::lm::LanguageRange;
using kavrin::lm::Resource;

int Usage() {
  std::fprintf(stderr,
               "usage: build_models OUTPUT_FOLDER [--variants] [--words LANGUAGE=FILE]... INK_FILE_OR_FOLDER...\n");
  return 2;
}

// kNone for an unknown code.
LanguageRange::Language FindLanguage(const std::string& code) {
  int language = LanguageRange::kLanguageCount - 1;
  while (language > LanguageRange::kNone && code != LanguageRange::kLanguageCode[language]) --language;
  return static_cast<LanguageRange::Language>(language);
}

// A block of a model file in the making. Each has its own thread: long word lists and many samples take a while.
struct Part {
  LanguageRange::Language language;
  Resource::ModelType model;
  Resource::DBType db;
  std::future<std::vector<std::byte>> data;
};

// Takes "en=FILE".
bool StartVocabulary(const std::string& argument, std::vector<Part>* parts) {
  const size_t sign = argument.find('=');
  const auto language = FindLanguage(argument.substr(0, sign));
  if (sign == std::string::npos || language == LanguageRange::kNone) {
    std::fprintf(stderr, "%s: not a language code, \"=\" and a file\n", argument.c_str());
    return false;
  }
  parts->push_back({language, Resource::kRecognitionVocab, Resource::kMinimumPerfectHash,
                    std::async(std::launch::async, models::MakeVocabulary, argument.substr(sign + 1), language)});
  return true;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 3) return Usage();
  const std::filesystem::path folder = argv[1];
  std::vector<models::InkSample> samples;
  std::vector<Part> parts;
  bool variants = false;
  for (int i = 2; i < argc; ++i) {
    if (std::strcmp(argv[i], "--words") == 0) {
      if (++i == argc) return Usage();
      if (!StartVocabulary(argv[i], &parts)) return 1;
    } else if (std::strcmp(argv[i], "--variants") == 0) {
      variants = true;
    } else if (!models::ReadInk(argv[i], &samples)) {
      return 1;
    }
  }
  for (const models::ModelPlan& plan : models::ModelPlans()) {
    parts.push_back({plan.file, Resource::kRecognitionModel, Resource::kApexorTemplate,
                     std::async(std::launch::async, [&] { return models::MakeTemplates(samples, plan, variants); })});
  }
  std::map<LanguageRange::Language, support::ModelFile> files;
  for (Part& part : parts) {
    std::vector<std::byte> data = part.data.get();
    if (data.empty() && part.model == Resource::kRecognitionVocab) return 1;
    if (data.empty()) continue;
    support::ModelFile& file = files[part.language];
    file.language = part.language;
    file.version = 1;
    file.records.push_back({part.language, Resource::kKavrin, part.model, part.db, std::move(data)});
  }
  std::filesystem::create_directories(folder);
  for (const auto& [language, file] : files) {
    const std::string name = LanguageRange::kLanguageCode[language] + std::string(Resource::kLangModelExtension);
    if (support::WriteFile((folder / name).string(), support::ModelFileImage(file))) continue;
    std::fprintf(stderr, "%s: can't be written\n", (folder / name).c_str());
    return 1;
  }
  return 0;
}
