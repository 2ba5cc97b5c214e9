/*
 * Runs the command line of a program that makes blocks: it lists their names, sorts ink into a
 * file for each, or makes one and writes it as a model file. The blocks' own functions decide
 * which samples count and turn them into data. Exit codes are 2 for wrong usage and 1 for
 * failures.
 */
#include "common/block_program.h"

#include <algorithm>
#include <cstdio>
#include <string_view>

#include "common/model_file.h"

namespace models {

namespace {

int Pick(const std::string& folder, const std::vector<std::string>& paths, const std::vector<Block>& blocks) {
  std::vector<InkSample> samples;
  for (const std::string& path : paths) {
    if (!ReadInk(path, &samples)) return 1;
  }
  // A sample goes to every block that takes it, so it may land in several files or in none.
  for (const Block& block : blocks) {
    std::vector<InkSample> taken;
    std::copy_if(samples.begin(), samples.end(), std::back_inserter(taken), block.takes);
    if (!WriteInk(folder + "/" + block.name + ".ink", taken)) return 1;
  }
  return 0;
}

}  // namespace

bool WriteBlock(const std::string& path, const Block& block, std::vector<std::byte> data) {
  std::vector<std::byte> image;
  // Without data the image stays empty too, so the file has no bytes at all, not even a header.
  if (!data.empty()) {
    image = support::ModelFileImage(
        {block.file, 1, {{block.language, block.vendor, block.model, block.db, std::move(data)}}});
  }
  if (support::WriteFile(path, image)) return true;
  std::fprintf(stderr, "%s: can't be written\n", path.c_str());
  return false;
}

int RunBlockProgram(int argc, char** argv, const std::vector<Block>& blocks) {
  std::vector<std::string> arguments(argv + 1, argv + argc);
  if (arguments.empty()) {
    for (const Block& block : blocks) std::puts(block.name.c_str());
    return 0;
  }
  if (arguments[0] == "pick" && arguments.size() > 2) {
    return Pick(arguments[1], {arguments.begin() + 2, arguments.end()}, blocks);
  }
  // Taken out before the arguments are counted, so the flag may stand anywhere after "make"
  // without shifting the others.
  const bool variants = std::erase(arguments, "--variants") != 0;
  const auto block = std::find_if(blocks.begin(), blocks.end(), [&](const Block& b) {
    // The count is tested first, so that arguments[1] exists when it's compared. A fifth argument,
    // the words, only fits blocks with add_words.
    return (arguments.size() == 4 || (arguments.size() == 5 && b.add_words)) && b.name == arguments[1];
  });
  if (arguments[0] != "make" || block == blocks.end()) {
    std::fprintf(stderr, "usage: %s [pick FOLDER INK_FILE... | make NAME OUTPUT [--variants] INK_FILE [WORDS]]\n",
                 argv[0]);
    return 2;
  }
  std::vector<InkSample> samples;
  if (!ReadInk(arguments[3], &samples)) return 1;
  std::vector<std::byte> data;
  if (!samples.empty()) data = block->make(samples, variants);
  // Words only join data made from ink; without any, they're left unread and an empty file is
  // written.
  if (!data.empty() && arguments.size() == 5) {
    data = block->add_words(std::move(data), arguments[4]);
    if (data.empty()) return 1;
  }
  return WriteBlock(arguments[2], *block, std::move(data)) ? 0 : 1;
}

}  // namespace models
