#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace kavrin::lm {

// A dictionary that also knows how words begin, on a block of type Resource::kTernarySearchTree. It is walked in place:
// the block must stay loaded. Look-ups allocate nothing. docs/formats/word-sets.md describes the block.
class BasicVocabTst {
 public:
  enum Match : int32_t {
    kAbsent = 1,
    kWord = 2,    // also when longer words begin with it
    kPrefix = 3,  // some word begins with the text, but the text isn't one itself
  };

  // False for a damaged block; the dictionary is then empty.
  bool Attach(const void* data, size_t size);
  bool attached() const { return nodes_ != nullptr; }

  // An empty text begins no word.
  Match Find(std::u16string_view text) const;

 private:
  const uint8_t* nodes_ = nullptr;
  uint32_t size_ = 0;
};

}  // namespace kavrin::lm
