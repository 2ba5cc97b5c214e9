#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

// Makes the word sets of model files from word lists; docs/formats/word-sets.md describes the blocks. Half a million
// words take well under a second each.

namespace support {

struct Word {
  std::u16string text;
  int32_t value = 0;  // -1 reads as an absent word
};

// The block of a perfect-hash set. Of words that occur twice the first one counts.
std::vector<std::byte> MakeWordHash(std::span<const Word> words);

// The block of a word tree. Words hold no U+0000.
std::vector<std::byte> MakeWordTree(std::vector<std::u16string> words);

}  // namespace support
