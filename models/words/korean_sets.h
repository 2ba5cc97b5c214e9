#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "lm/resource.h"

namespace models {

// One of the five Korean word sets.
struct KoreanSet {
  kavrin::lm::Resource::ModelType model;
  kavrin::lm::Resource::DBType db;
  std::vector<std::byte> data;
};

// Made from a word list, which has a word a line. The sets hold what the path search asks for while such a word is
// written (hwr/optimalpath/koreanestimators.h): of the word and of all its beginnings. Where a digit stands any other
// may. Empty, with a message on standard error, when there is no word.
std::vector<KoreanSet> MakeKoreanSets(const std::string& path);

}  // namespace models
