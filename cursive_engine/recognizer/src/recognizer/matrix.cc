/*
 * Scores one letter against a stretch of a word's elements by dynamic programming, with all
 * variants of the letter worked side by side. SetStart fixes where the letter may begin; CountSym
 * then goes through the letter's elements one by one over a slowly widening band of columns, and
 * leaves the best score and its variant for each column of the result. The gains it adds up come
 * from Compare, which keeps them between calls, so the elements of the word and of the prototypes
 * must not change while a Matrix is in use.
 */
#include "recognizer/matrix.h"

#include <algorithm>

namespace recognizer {

namespace {

constexpr int kStartColumns = 3;  // a letter may leave out this many elements less one at its start
// Also bounds the packed value in CountSym: with 16 variants it would reach 2047 * 16 + 15 =
// 32767, the most an int16_t holds.
constexpr int kMaxScore = 2047;

}  // namespace

Matrix::Matrix(const Prototypes& prototypes, const lowlevel::xrdata_type& xrdata)
    : prototypes_(prototypes), xrdata_(xrdata) {}

void Matrix::SetStart(int column) { input_ = {column, std::min(column + kStartColumns, xrdata_.count)}; }

const Matrix::Gains& Matrix::Compare(int code, const Letter& letter, Range columns) {
  Gains& gains = gains_[code - kFirstCode];
  if (gains.table == nullptr) {
    gains.table = prototypes_.FindTable(code);
    if (gains.table == nullptr) {
      gains.own = std::make_unique<LetterTable>(letter);
      gains.table = gains.own.get();
    }
    gains.values.resize(xrdata_.count * gains.table->length() * kMaxVariants);
  }
  Range& known = gains.known;
  // The known columns are one unbroken run. With 2 to 7 known, a request for 5 to 9 compares just
  // 8 and 9; a request that starts before the run or beyond its end drops it and begins anew.
  if (columns.first < known.first || columns.first > known.end) known = {columns.first, columns.first};
  for (; known.end < columns.end; ++known.end) {
    gains.table->Compare(xrdata_.elements[known.end], &gains.values[known.end * gains.table->length() * kMaxVariants]);
  }
  return gains;
}

bool Matrix::CountSym(int code, uint8_t contexts) {
  const Letter* letter = prototypes_.Find(code);
  if (letter == nullptr) return false;
  int16_t handicaps[kMaxVariants];
  int length = 0;
  for (int v = 0; v < kMaxVariants; ++v) {
    const Variant& variant = letter->variants[v];
    const bool usable = !variant.elements.empty() && (variant.flags & contexts) && variant.penalty != kSwitchedOff;
    // A variant that can't be used is still carried through the loops. The 2047 then pulls it to
    // zero at the clamp: an empty one keeps its starting 100 and ends as 0.
    handicaps[v] = static_cast<int16_t>(usable ? 2 * variant.penalty : kMaxScore);
    if (usable) length = std::max(length, static_cast<int>(variant.elements.size()));
  }
  if (length == 0) return false;
  const int begin = std::max(input_.first, 1) - 1;
  result_ = {begin, std::min(xrdata_.count, input_.end + length)};
  const Gains& known = Compare(code, *letter, result_);
  const LetterTable& table = *known.table;

  // What the beginnings of the variants score up to a column, element after element.
  int16_t lines[lowlevel::kMaxXr][kMaxVariants];
  std::fill(lines[begin], lines[result_.end], int16_t{0});
  int score = kStartWeight;
  // Row zero, before any element of the letter. Starting at column 4 costs nothing, at 5 the
  // penalty of element 5, at 6 those of 5 and 6.
  for (int c = input_.first; c < input_.end; ++c) {
    if (c > input_.first) score -= xrdata_.elements[c].penalty;
    std::fill(std::begin(lines[c]), std::end(lines[c]), static_cast<int16_t>(score));
  }
  // The rows overwrite each other in place: line[v] still holds the previous row when it is read,
  // and diagonal keeps the previous row's value of the column before, which is already
  // overwritten.
  for (int k = 0; k < length; ++k) {
    const int16_t* skips = table.skips(k);
    const int16_t* open = table.open(k);
    const int end = std::min(xrdata_.count, input_.end + k + 1);
    int16_t left[kMaxVariants] = {}, diagonal[kMaxVariants] = {};
    for (int c = begin; c < end; ++c) {
      const int8_t* gains = &known.values[(c * table.length() + k) * kMaxVariants];
      const int16_t cost = xrdata_.elements[c].penalty;
      int16_t* line = lines[c];
      for (int v = 0; v < kMaxVariants; ++v) {
        const int16_t above = line[v];
        const auto both = static_cast<int16_t>(diagonal[v] + gains[v]);
        const auto without = static_cast<int16_t>(above - skips[v]);
        const auto longer = static_cast<int16_t>(left[v] - cost);
        const int16_t most = std::max(std::max(both, without), longer);
        left[v] = most;
        diagonal[v] = above;
        // The mask is all ones while the variant has an element k and zero after its end, so a
        // shorter variant keeps its finished score through the remaining rows.
        line[v] = static_cast<int16_t>((most & open[v]) | (above & ~open[v]));
      }
    }
  }
  for (int c = begin; c < result_.end; ++c) {
    // The best, and of equal ones the first.
    int16_t best = 0;
    for (int v = 0; v < kMaxVariants; ++v) {
      const auto own = static_cast<int16_t>(std::clamp(lines[c][v] - handicaps[v], 0, kMaxScore));
      // Score and reversed variant number share one value, so a single maximum settles both: at
      // equal scores the lower number has the larger remainder and wins.
      best = std::max(best, static_cast<int16_t>(own * kMaxVariants + kMaxVariants - 1 - v));
    }
    scores_[c] = best / kMaxVariants;
    winners_[c] = static_cast<uint8_t>(kMaxVariants - 1 - best % kMaxVariants);
  }
  return true;
}

}  // namespace recognizer
