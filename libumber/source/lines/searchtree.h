#pragma once

#include <array>
#include <string_view>

namespace umber {

// A set of words in a fixed number of nodes, one for each letter that no other word shares and one for each end.
template <int kNodes>
class tagKTSTREE {
 public:
  bool Search(std::u16string_view word) const {
    size_t length = word.size();
    return *const_cast<tagKTSTREE*>(this)->Find(word, &length) != kNone;
  }

  // A word that doesn't fit is forgotten.
  void Insert(std::u16string_view word) {
    size_t left = word.size();
    int16_t* link = Find(word, &left);
    if (*link != kNone || used_ + static_cast<int>(left) + 1 > kNodes) return;
    for (size_t i = word.size() - left; i <= word.size(); ++i) {
      *link = static_cast<int16_t>(used_);
      nodes_[used_] = {i < word.size() ? word[i] : u'\0', kNone, kNone, kNone};
      link = &nodes_[used_++].next;
    }
  }

 private:
  static constexpr int16_t kNone = -1;
  struct Node {
    char16_t code;  // 0 ends a word
    int16_t smaller, next, larger;
  };

  // Where the end of the word hangs, or what is missing of it would: left receives how many of its letters are missing.
  int16_t* Find(std::u16string_view word, size_t* left) {
    int16_t* link = &root_;
    *left = word.size();
    while (*link != kNone) {
      Node& node = nodes_[*link];
      const char16_t code = *left > 0 ? word[word.size() - *left] : u'\0';
      if (code == node.code) {
        if (code == 0) break;
        --*left;
        link = &node.next;
      } else {
        link = code < node.code ? &node.smaller : &node.larger;
      }
    }
    return link;
  }

  std::array<Node, kNodes> nodes_;
  int used_ = 0;
  int16_t root_ = kNone;
};

}  // namespace umber
