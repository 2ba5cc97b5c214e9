#pragma once

#include "hwr/trace.h"
#include "porting/assocarray.h"

namespace kavrin::hwr {

// Counts how many pixels a drawing has in each row without making an image of it.
//
//   InkRows ink(columns, rows, pen_width);
//   ink.MoveTo(x, y);
//   ink.LineTo(x, y); ...
//   ink.Count(counts);
//
// It counts what Analyzer::DrawPen draws into an image of this size along the pixels of Analyzer::Bresenham. For
// columns instead of rows exchange x and y.
//
// While the pen goes up or down without turning, it covers one span of pixels in each row: a pass. Most rows are
// counted by adding up the spans; only where passes meet have they to be united.
class InkRows {
 public:
  InkRows(int32_t columns, int32_t rows, int32_t pen_width);

  void MoveTo(int32_t x, int32_t y);
  // Draws both ends of the line. False for a line that Analyzer::Bresenham refuses.
  bool LineTo(int32_t x, int32_t y);

  // Ends the drawing and replaces `counts` by an entry per row. False without memory.
  bool Count(MutableArray<int32_t>& counts);

 private:
  // The first and the last pixel of each row; first > last for none.
  struct Spans {
    int32_t* first;
    int32_t* last;
  };
  struct Pass {
    int32_t top;
    int32_t end;
    uint32_t at;  // in passed_
  };

  void EndPass();
  void Widen();
  bool Keep(const Pass& pass);
  void Draw(const Pass& pass);
  int32_t CountMet(int32_t row);

  int32_t columns_;
  int32_t rows_;
  int32_t half_;  // of the pen, to each side of its middle
  bool complete_ = false;

  // The pen's place, and the pass that it's drawing, as its middle goes.
  int32_t x_ = 0;
  int32_t y_ = 0;
  int32_t direction_ = 0;
  int32_t top_ = 0;
  int32_t bottom_ = -1;
  Spans pass_;
  Spans spare_;

  // Of each row: the outermost pixels, the sum of the spans, and whether any may have met.
  Spans outer_;
  int32_t* sums_;
  int32_t* met_;

  MutableArray<int32_t> room_;  // for the arrays above
  MutableArray<Pass> passes_;
  MutableArray<int32_t> passed_;  // the first pixels of a pass, then the last ones
  MutableArray<Pair<int32_t, int32_t>> row_;
  // A scribble of so many passes that an image takes less room is drawn after all.
  MutableArray<uint8_t> image_;
};

}  // namespace kavrin::hwr
