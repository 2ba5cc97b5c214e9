#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

#include "line_engine/word_list.h"

namespace line_engine {

// A packed list of English words. Nodes stand level by level; a label leads to a node of the next level or, where words
// share an ending, to any node by its number. Damaged tries have other words, but every search ends.
class WordTrie {
 public:
  WordTrie(const void* data, size_t size);

  // Where a search stopped.
  struct Place {
    int level = 0;
    int index = 0;
  };
  // Goes on from a place, which moves only when all characters are found.
  WordStatus Find(std::u16string_view text, Place* place = nullptr) const;

 private:
  static constexpr int kMostLabels = 256;

  // Labels before `inner` lead to the next level.
  struct Node {
    int type;
    int labels;
    int inner;
    size_t size;
    uint8_t label[kMostLabels];
    uint32_t far[kMostLabels];
  };

  uint32_t At(size_t offset, int bytes) const;
  size_t LevelAt(int level) const { return levels_ + At(levels_ + 8 * static_cast<size_t>(level), 4); }
  uint32_t FirstNumber(int level) const { return At(levels_ + 8 * static_cast<size_t>(level) + 4, 4); }
  size_t ReadItems(size_t at, int count, uint32_t* items) const;
  size_t FindInTable(size_t table, uint32_t number, uint32_t* size, bool lists) const;
  void Read(size_t at, Node* node) const;
  void ReadPacked(size_t at, Node* node) const;
  // A node, and the number of its first child on the next level.
  int Locate(const Place& place, Node* node) const;
  Place PlaceOf(uint32_t number) const;

  const uint8_t* data_;
  size_t size_;
  uint32_t flags_ = 0;
  size_t levels_ = 0, label_table_ = 0, list_table_ = 0;
  int level_count_ = 0;
};

}  // namespace line_engine
