#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>

#include "porting/array.h"

namespace kavrin::wesra {

inline constexpr size_t kLargestFile = 64 << 20;

// The bytes of a text file as text.
inline std::string_view TextOf(const MutableArray<std::byte>& bytes) {
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// A list of words from a text file in KS C 5601, a word a line in any order. Lines that begin with ';' are comments,
// and those of more than 512 bytes are left out. Memory is taken when a file is loaded.
class WordFile {
 public:
  enum Layout {
    kWord,        // the word alone
    kMarkedWord,  // a character in front of the word tells about it
    kNotedWord,   // behind the word a tab and what is known of it
  };

  // Replaces the words by those of a file; false when it can't be read.
  bool Load(const char* path, Layout layout);
  bool empty() const { return lines_.empty(); }

  // What the file says of a word; empty for the layout kWord.
  std::optional<std::string_view> Find(std::string_view word) const;

 private:
  struct Line {
    uint32_t begin;
    uint16_t word;  // where the word begins in the line, and its length
    uint16_t word_size;
    uint16_t size;
  };

  std::string_view WordOf(const Line& line) const {
    return TextOf(text_).substr(line.begin + line.word, line.word_size);
  }
  void AddLine(std::string_view line, Layout layout);

  MutableArray<std::byte> text_;
  MutableArray<Line> lines_;  // sorted by word
};

}  // namespace kavrin::wesra
