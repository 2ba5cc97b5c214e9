// Dots, accents and apostrophes: the string of a word has them where the analysis put them, which may be a letter too
// early. Here the ink itself tells over which letters they stand.
#pragma once

#include <array>
#include <span>
#include <string>
#include <vector>

#include "lowlevel/types.h"
#include "recognizer/beam.h"

namespace recognizer {

// A small loose stroke high above the line, with nothing over it.
struct Tick {
  int first, end;  // its points
  int left, top, right, bottom;
  int height() const { return bottom - top; }
  int width() const { return right - left; }
  int x() const { return (left + right) / 2; }
};
// Those of an analysed word, from left to right; none of ink that has more than kMostTicks.
inline constexpr size_t kMostTicks = 12;
std::vector<Tick> FindTicks(const lowlevel::rc_type& rc);
// How many a small letter has over it.
int MarksOver(uint8_t letter);
// How many letters of a text have some.
int CountTicks(const std::string& text);

// Whether an answer's letters stand under the marks that were written. English has no accents to tell apart; there dots
// are left out and added too often to say anything.
class MarkCheck {
 public:
  // Letters end at the columns.
  MarkCheck(const lowlevel::xrdata_type& xrdata, const lowlevel::rc_type& rc, std::span<const int> columns);

  bool has_marks() const { return !ticks_.empty(); }
  // For an answer up to the last column.
  int Cost(const Partial& partial) const;

 private:
  struct Range {
    int left = INT16_MAX, right = INT16_MIN;
    bool empty() const { return left > right; }
  };
  int CostAlone(const Tick& tick) const;
  int CostOver(uint8_t letter, const Range& range, const Tick& tick) const;

  int height_;  // of small letters
  std::vector<Tick> ticks_;
  std::vector<Range> bodies_, marks_;  // of the elements between two columns
};

}  // namespace recognizer
