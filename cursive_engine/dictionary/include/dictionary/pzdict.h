// The cursive engine's word lists: a tree of letters, stored level by level in one image.
//
//   std::unique_ptr<PzDict> dict = PzDict::Load(image);     // null when the image is broken
//   int n = dict->GetNextSyms(nullptr, symbols);            // the letters that words begin with
//   n = dict->GetNextSyms(&symbols[3], symbols);            // those that follow the fourth of them
//
// Words are bytes of the engine's character set, each with a band of frequency from 0 to 3.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace dictionary {

inline constexpr int kLevels = 50;  // the root, and a level for each letter of the longest word
inline constexpr int kMaxWord = kLevels - 1;
inline constexpr int kMaxSymbols = 512;     // room that lists of next symbols have
inline constexpr uint8_t kFirstLetter = 5;  // lower bytes mark ends of words in the image

enum Status : uint8_t {
  kEmpty = 1,     // the root of an empty dictionary
  kInner = 2,     // letters follow, no word ends here
  kWord = 3,      // a word ends here, letters may follow
  kLastWord = 4,  // a word ends here, nothing follows
};

// A symbol that may come next, and where the word stands after it.
struct fw_buf_type {
  uint8_t symbol;
  uint8_t status;
  uint8_t attribute;
  uint8_t cost;
  uint32_t position;  // level << 24 | index << 8
};

struct DictWord {
  std::string text;
  int attribute;
};

// How long an image is, by what it says in its first 16 bytes.
size_t ImageSize(const void* image);

class PzDict {
 public:
  // Takes a copy. Everything is checked here, so that the searches needn't.
  static std::unique_ptr<PzDict> Load(std::span<const std::byte> image);

  // Whether the word is there, and its attribute.
  bool CheckWord(std::string_view word, uint8_t* attribute = nullptr) const;
  // The symbols behind a position, or behind the root for null; answers how many. `out` has room for kMaxSymbols and
  // may hold the position.
  int GetNextSyms(const fw_buf_type* position, fw_buf_type* out) const;

 private:
  struct Vertex {
    uint32_t letters;      // where they begin in the image
    uint32_t first_child;  // ordinal
    uint8_t count;
    uint8_t status;
    uint8_t attribute;
  };
  PzDict() = default;

  std::vector<uint8_t> image_;
  std::vector<Vertex> vertices_;  // by ordinal: the side index that spares walking through levels
  uint32_t first_[kLevels + 1] = {};
};

// Writes an image. Of a word given twice the first attribute counts; words that don't fit (empty, too long, with bytes
// below kFirstLetter) stay out. Empty when a level has too many letters.
std::vector<std::byte> MakeDictImage(std::vector<DictWord> words);

}  // namespace dictionary
