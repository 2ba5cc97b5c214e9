#pragma once

#include "hwr/arrangestroke/findlines.h"
#include "hwr/trace.h"

namespace kavrin::hwr {

// Splits an ink of several lines of handwriting into one trace per line.
//
//   MutableArray<Trace> lines;
//   if (LineSegmentation().Run(ink, lines) == 0) ...
//
// FindLines says which strokes belong together. Where it sees no text, the whole ink is one line.
class LineSegmentation : public BuiltinBase {
 public:
  using Numbers = MutableArray<int32_t>;

  // Replaces `lines` by the ink's lines from top to bottom, each stroke closed by a mark. Erase strokes and strokes
  // without points are left out. Answers 0, or 1 and no change when that leaves no ink or without memory.
  int32_t Run(const Trace& trace, MutableArray<Trace>& lines, LineForm form = kLeftToRight);

  // For ink of few strokes that can't be read as one line: splits it at any blank row. 1 when it stays one line, or has
  // more strokes.
  int32_t RunFewStrokes(const Trace& trace, MutableArray<Trace>& lines);

  // Puts the strokes of the ink in the order of its lines, marks the end of each line (kEndLine), and hands back in
  // `order` the number that each stroke had in the ink. 1 changes nothing.
  int32_t Run(Trace* trace, Numbers* order);

  // The height of a character: the mean of the higher half of the writing strokes, else the height of the ink.
  static int32_t EstimateCharSize(const Trace& trace);

 private:
  // Splits writing strokes into `lines_`. False when they are one line, or without memory.
  bool Split(const Trace& ink, LineForm form);
  // The same for so few strokes that they may be one sign: two or three letters or digits above each other, too near
  // for the dots of a colon and too high for the bars of an equals sign.
  bool SplitDigits(const Trace& ink, LineForm form);
  // The same where no stroke crosses some rows, as many as this share of the higher line's height.
  bool SplitAtBlankRows(const Trace& ink, int32_t gap_percent);

  // The stroke numbers of each line.
  MutableArray<Numbers> lines_;
};

}  // namespace kavrin::hwr
