/*
 * Writes model files into a temporary directory and hands out contexts whose resource reads from
 * there. Add the models first, then make a request and attach processors to it. The directory
 * disappears with the object, and the contexts point to its resource, so the object has to outlive
 * them.
 */
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <string>

#include "common/model_file.h"
#include "hwr/context/context.h"
#include "lm/resource.h"

namespace kavrin::hwr {

// For tests: model files of the test's own and requests whose processors read them.
class TestModels {
 public:
  TestModels() {
    // mkdtemp replaces the six X in place, so it needs a writable buffer.
    std::string name = testing::TempDir() + "modelsXXXXXX";
    directory_ = std::string(mkdtemp(name.data())) + "/";
    resource_.set_static_path(directory_.c_str());
  }
  ~TestModels() { std::filesystem::remove_all(directory_); }

  // Rewrites the language's file with the records of earlier calls and the new one, so several
  // models of a language share a file.
  void Add(lm::LanguageRange::Language language, lm::Resource::ModelType model, lm::Resource::DBType db,
           std::vector<std::byte> data) {
    support::ModelFile& file = files_[language];
    file.language = language;
    file.records.push_back({language, lm::Resource::kKavrin, model, db, std::move(data)});
    const std::string path = directory_ + lm::LanguageRange::kLanguageCode[language] + ".hdb";
    EXPECT_TRUE(support::WriteFile(path, support::ModelFileImage(file)));
  }

  const std::string& directory() const { return directory_; }

  Context Request(std::initializer_list<lm::LanguageRange> languages) {
    Context context;
    for (const auto& range : languages) context.languages.Insert({range.language, range});
    context.resource = &resource_;
    return context;
  }

 private:
  std::string directory_;
  std::map<lm::LanguageRange::Language, support::ModelFile> files_;
  lm::Resource resource_{"", ""};
};

}  // namespace kavrin::hwr
