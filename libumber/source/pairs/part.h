#pragma once

#include <span>

#include "pairs/character.h"

namespace umber {

// Some strokes of a character as one of its own, in the given order: its body without a mark, or the mark alone.
class Part {
 public:
  Part(const Character& whole, std::span<const int> strokes);

  // False when there is nothing to see: no strokes, or where letters are wanted nothing but dots.
  bool valid() const { return valid_; }
  const Character& character() const { return character_; }
  const tagENGFEATURE* fet() const { return fet_; }

 private:
  tagKAVINKC ink_;
  engData data_;
  tagENGFEATURE fet_[kMaxCharacterStrokes];
  Character character_;
  bool valid_;
};

// The strokes of a character other than first to last.
class Others {
 public:
  Others(const Character& c, int first, int last) {
    for (int k = 0; k < c.strokes(); ++k) {
      if (k < first || k > last) strokes_[count_++] = k;
    }
  }
  std::span<int> strokes() { return {strokes_, static_cast<size_t>(count_)}; }

 private:
  int strokes_[kMaxCharacterStrokes];
  int count_ = 0;
};

}  // namespace umber
