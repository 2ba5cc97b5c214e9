#pragma once

#include "hwr/trace.h"
#include "porting/assocarray.h"

namespace kavrin::hwr {

// Splits an ink of several lines of handwriting into one trace per line.
//
//   MutableArray<Trace> lines;
//   if (LineSegmentation().Run(ink, lines) == 0) ...
//
// Between two lines there is a way from the left edge of the ink to the right one that crosses no stroke. The ink is
// scaled down to a small grid, and every cell gets a cost: ink is dear, and so is the space between strokes that belong
// together. The cheapest ways from the white rows at the left edge become the borders, and each stroke goes to the band
// that holds its centre. Where no confident split is possible, the whole ink is one line.
class LineSegmentation : public BuiltinBase {
 public:
  using Numbers = MutableArray<int32_t>;

  // Replaces `lines` by the ink's lines from top to bottom, each stroke closed by a mark. Erase strokes and strokes
  // without points are left out. Answers 0, or 1 and no change when that leaves no ink or without memory.
  int32_t Run(const Trace& trace, MutableArray<Trace>& lines);

  // As Run, for ink of so few strokes that Run takes it for one line: tries to split it, at blank rows if there is no
  // better way. 1 also when it stays one line, or has more strokes.
  int32_t RunFewStrokes(const Trace& trace, MutableArray<Trace>& lines);

  // As Run, for writing whose letters have parts above each other: splits it only where a wide blank row parts it. 1
  // also when it stays one line.
  int32_t RunStacked(const Trace& trace, MutableArray<Trace>& lines);

  // Puts the strokes of the ink in the order of its lines, marks the end of each line (kEndLine), and hands back in
  // `order` the number that each stroke had in the ink. 1 changes nothing.
  int32_t Run(Trace* trace, Numbers* order);

  // The height of a character: the mean of the higher half of the writing strokes, else the height of the ink.
  static int32_t EstimateCharSize(const Trace& trace);

  // The steps of Run. They answer false when the ink can't be split, or without memory.
  //
  // All but the first work on the scaled ink: coordinates from 0 to a few hundred, a character size of 25 at most, and
  // only writing strokes with points.

  // What counts as close to ink.
  static int32_t Margin(int32_t char_size) { return char_size * 40 / 100; }

  // --- Scaling and lines (linesegmentation.cc) ---

  // Scales the ink down to 250 by 250 units.
  static bool Normalize(Trace& trace);
  // Scales the ink down to characters of 25 units. False, without a change, for ink of hardly a character.
  static bool Normalize(Trace& trace, int32_t& char_size);

  // Distributes the strokes over the bands between the paths: one list more than there are paths.
  static bool SeperateLine(const MutableArray<Numbers>& paths, const Trace& centres, MutableArray<Numbers>& lines);
  // Removes empty lines, joins lines of only dots to their neighbour, and joins lines that stand side by side.
  static void MergeLine(MutableArray<Numbers>& lines, int32_t char_size, const MutableArray<Rect>& bounds);
  static bool IsSameLine(const Numbers& a, const Numbers& b, int32_t char_size, const MutableArray<Rect>& bounds);

  // --- Costs and paths (linesegmentation_paths.cc) ---

  // Costs by row and column. Ink costs kInk or more, so a path that stays below it crosses none.
  struct CostMatrix {
    static constexpr int32_t kInk = 10000;

    int32_t width = 0;
    int32_t height = 0;
    MutableArray<int32_t> cells;

    int32_t At(int32_t row, int32_t column) const { return cells[static_cast<size_t>(row) * width + column]; }
  };
  // First and last of some rows.
  using Valley = Pair<int32_t, int32_t>;

  // The centre of each stroke. A mark ends each group of strokes that were written in one run, without a long way of
  // the pen between them. False for fewer than two strokes.
  static bool AnalyzeCenterOfGravityTrace(const Trace& trace, Trace& centres);
  static bool GetCostMatrix(Trace& trace, const Trace& centres, int32_t char_size, CostMatrix& matrix);

  // The rows where paths begin: the white rows in the left third of the ink.
  static bool FindPathStartingPoint(const Trace& trace, int32_t char_size, Numbers& starts);
  // The part of the ink between two percentages of its width.
  static bool CutTrace(const Trace& in, const Pair<int32_t, int32_t>& range, Trace& out);
  // Appends the runs of low values in [from, to).
  static bool GetValleyPosition(const Numbers& values, int32_t from, int32_t to, MutableArray<Valley>& valleys);
  // Appends the starts in each valley: the lowest row, or several spread evenly over a high valley.
  static bool GetStartPosition(const Numbers& profile, const MutableArray<Valley>& valleys, int32_t char_size,
                               Numbers& starts);

  // Finds the cheapest way from the left end of a row to the right edge: a row for each column. False when each way
  // crosses ink.
  static bool FindSegmentationPath(int32_t start, int32_t char_size, const CostMatrix& matrix, Numbers& path);

 private:
  // Splits writing strokes into `lines_`.
  bool Split(const Trace& ink);
  // The same where no stroke crosses some rows, as many as this share of the higher line's height.
  bool SplitAtBlankRows(const Trace& ink, int32_t gap_percent);

  // The stroke numbers of each line.
  MutableArray<Numbers> lines_;
};

}  // namespace kavrin::hwr
