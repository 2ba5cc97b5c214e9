#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

// Writes the tables of back-off n-gram models; docs/formats/ngram-model.md describes the block.

namespace support {

struct Ngram {
  std::vector<uint32_t> words;  // the oldest first; 0 is the unknown word
  double value = 0;             // its count; for the model's longest n-grams the probability
  double weight = 1;            // as a history; unused for the longest ones
};

// Every word from 0 on needs an n-gram of its own. With an n-gram go those without its first word, and with one of the
// longest that without its last word.
struct NgramModel {
  uint32_t order = 3;
  std::vector<Ngram> ngrams = {};
  // What is taken off a count: a row for each length from 2 on, in it a number for each count from 1 on, the last for
  // all higher ones too. Rows are of one length.
  std::vector<std::vector<double>> discounts = {};
  // A number x is stored as ln(x) * scale in 16 bits: at 1000, within a thousandth and from 1e-14 to 1e14.
  uint32_t scale = 1000;
};

// Throws std::invalid_argument when an n-gram lacks one that goes with it.
std::vector<std::byte> MakeNgramModel(const NgramModel& model);

}  // namespace support
