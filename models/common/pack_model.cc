// Joins single blocks into model files and says which ones changed: pack_model FOLDER BLOCK_FILE...
//
// A block file is a model file with one record. Empty ones are left out.

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <string>

#include "lm/resource.h"

namespace {

using kavrin::lm::LanguageRange;
using kavrin::lm::Resource;

constexpr size_t kHeaderSize = 96;
constexpr size_t kKeySize = 8;  // model, database, language and vendor: two files with the same ones hide each other

std::string Read(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

int Fail(const std::filesystem::path& path, const char* what) {
  std::fprintf(stderr, "%s: %s\n", path.c_str(), what);
  return 1;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 2) return 2;
  const std::filesystem::path folder = argv[1];
  std::filesystem::create_directories(folder);
  std::map<std::string, std::string> files;  // by name
  std::map<std::string, std::string> keys;   // the block files by file and key
  for (int i = 2; i < argc; ++i) {
    const std::string block = Read(argv[i]);
    if (block.empty()) continue;
    const size_t language = block.size() < kHeaderSize + kKeySize ? 0 : static_cast<unsigned char>(block[4]);
    if (language == 0 || language >= LanguageRange::kLanguageCount) return Fail(argv[i], "not a block");
    const std::string name = std::string(LanguageRange::kLanguageCode[language]) + Resource::kLangModelExtension;
    const auto [other, first] = keys.emplace(name + block.substr(kHeaderSize, kKeySize), argv[i]);
    if (!first) return Fail(argv[i], ("has the same key as " + other->second).c_str());
    std::string& file = files[name];
    if (file.empty()) {
      file = block;
    } else {
      file += block.substr(kHeaderSize);
      ++file[6];  // the number of records
    }
  }
  for (const auto& [name, content] : files) {
    if (Read(folder / name) == content) continue;
    std::ofstream out(folder / name, std::ios::binary);
    out << content;
    out.close();
    if (out.fail()) return Fail(folder / name, "can't be written");
    std::printf("%s\n", name.c_str());
  }
  return 0;
}
