#pragma once

#include <map>
#include <vector>

#include "lowlevel/types.h"
#include "recognizer/prototypes.h"

namespace models {

inline constexpr int kFirstOther = 128;  // codes of accented letters

// A letter's elements, and how it stood in its word.
struct Sample {
  std::vector<lowlevel::xrd_el_type> elements;
  double height = 0;    // 6 for small letters; 0 where nothing tells it
  double position = 0;  // of its middle: 10 on the base line, 5 a small letter's height above
  bool alone = false;   // it was the whole text
  bool composed = false;
};
using Samples = std::vector<Sample>;
using Letters = std::map<char, Samples>;

// How often an element of a variant met each value.
struct Counts {
  double types[64] = {}, heights[16] = {}, shifts[16] = {}, links[16] = {}, orients[32] = {};
  double skipped = 0, met = 0;

  void Add(const lowlevel::xrd_el_type& xr) {
    ++met;
    ++types[xr.type & 63];
    ++heights[xr.height & 15];
    ++shifts[xr.shift & 15];
    ++links[xr.link & 15];
    ++orients[xr.orient & 31];
  }
};

// Learns from the samples of a character how it may be written. `all` counts the elements of letters at large.
void MakeLetter(char c, int code, const Samples& samples, const Counts& all, recognizer::Letter* letter);

// Words in capitals are found in the dictionary as small ones whose letters look like capitals. These cost a little
// more than the letters' own shapes, so that words which begin with a capital keep it.
void AddCapitalShapes(char c, recognizer::Prototypes* prototypes);

}  // namespace models
