#pragma once

#include "hwr/trace.h"

namespace kavrin::hwr {

// Puts the strokes of one line of ink in reading order. Strokes that belong together (one above the other, close by, or
// written in between) form a block; the blocks are laid out from left to right, and inside a block the strokes keep the
// order in which they were written.
class ArrangeStroke : public BuiltinBase {
 public:
  // A block: the box of its strokes and their numbers.
  struct Bounds {
    Rect rect;
    MutableArray<int32_t> strokes;
  };

  // 0 when the strokes were arranged, which also sets the z of every point to 0. 1 changes nothing: the line has fewer
  // than six writing strokes, or there's no memory.
  int32_t Run(Trace& trace);

  // Gathers the strokes into blocks, in the order of each block's first stroke. False without memory.
  static bool BlockConstruct(const Trace& trace, MutableArray<Bounds>& blocks);

  // Whether the boxes overlap horizontally and a begins left of b's centre.
  static bool IsBlockOverlapped(const Rect& a, const Rect& b);
  // Whether b stands less than 0.4 of a character to the right of a. Only for a block and the one after it.
  static bool IsBlockClose(int32_t char_size, const Rect& a, const Rect& b);
  // Whether b stands less than 0.2 of a character to the left of a.
  static bool IsBlockCloseLeft(int32_t char_size, const Rect& a, const Rect& b);
};

}  // namespace kavrin::hwr
