#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <vector>

#include "common/ink_file.h"
#include "lm/resource.h"

namespace models {

// A block of a model file that is made from ink.
struct Block {
  std::string name;  // among this program's blocks; for instance the file's language code
  kavrin::lm::LanguageRange::Language file;
  // What the engine asks lm::Resource for.
  kavrin::lm::LanguageRange::Language language;
  kavrin::lm::Resource::ModelType model;
  kavrin::lm::Resource::DBType db;
  kavrin::lm::Resource::VendorType vendor = kavrin::lm::Resource::kKavrin;
  // Whether the block changes with this sample.
  std::function<bool(const InkSample&)> takes;
  // The data, made of the samples that it takes; empty when nothing comes of them. With `variants` the ink is that of a
  // few writers, and the block should also know how others write.
  std::function<std::vector<std::byte>(const std::vector<InkSample>&, bool variants)> make;
  // Blocks that also hold words: the data with those of a file.
  std::function<std::vector<std::byte>(std::vector<std::byte> data, const std::string& words)> add_words = {};
};

// The main function of a program that makes an engine's blocks. The build asks it for the names of the blocks, has it
// pick each block's ink out of all, and makes those blocks again whose ink has changed:
//
//   PROGRAM                                         prints the names
//   PROGRAM pick FOLDER INK_FILE...                 writes FOLDER/NAME.ink for each block
//   PROGRAM make NAME OUTPUT [--variants] INK_FILE [WORDS]  writes a model file with this block alone
int RunBlockProgram(int argc, char** argv, const std::vector<Block>& blocks);

// Writes a model file with one block, or an empty file when there is no data. False, with a message on standard error,
// when it can't be written.
bool WriteBlock(const std::string& path, const Block& block, std::vector<std::byte> data);

}  // namespace models
