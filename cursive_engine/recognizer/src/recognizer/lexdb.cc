/*
 * Offers the symbols that can follow a position in a set of small state machines run side by side.
 * A position is an index into rows_, where each row holds one state per machine and row 0 is the
 * common start. GetNextSyms gathers the steps open to the machines, merges those on the same
 * symbol into one new row, and stores that row unless it is known already. Callers walk a text by
 * passing back an entry they got from the call before.
 */
#include "recognizer/lexdb.h"

#include <algorithm>
#include <span>

#include "lowlevel/types.h"

namespace recognizer {

namespace {

using dictionary::kInner;
using dictionary::kLastWord;
using dictionary::kWord;

// The state of a machine that has dropped out. No step starts from it, so the machine stays out
// for the rest of the text.
constexpr uint8_t kNone = 0xFF;

// In `from`, each of the symbols leads to `to`.
struct Step {
  // States count within one table only, and 0 is the start. A table may have just one step for a
  // state and symbol, since GetNextSyms keeps one state per machine and a second step would
  // overwrite the first.
  uint8_t from;
  const char* symbols;
  uint8_t to;
  dictionary::Status status;
};

// In numbers and prices "." stands before decimals and "," between thousands; the languages that have it the other way
// round exchange the two.
constexpr Step kNumber[] = {
    {0, "123456789", 1, kWord},
    {0, "0", 5, kInner},
    {0, "@&", kNone, kLastWord},
    {1, "0123456789", 2, kWord},
    {2, "0123456789", 3, kWord},
    {3, "0123456789", 4, kWord},
    {4, "0123456789", 4, kWord},
    {1, ",", 7, kInner},
    {2, ",", 7, kInner},
    {3, ",", 7, kInner},
    {1, ".", 6, kInner},
    {2, ".", 6, kInner},
    {3, ".", 6, kInner},
    {4, ".", 6, kInner},
    {5, ".", 6, kInner},
    {1, "%", kNone, kLastWord},
    {2, "%", kNone, kLastWord},
    {3, "%", kNone, kLastWord},
    {6, "0123456789", 10, kWord},
    {10, "0123456789", 10, kWord},
    {10, "%", kNone, kLastWord},
    // Thousands.
    {7, "0123456789", 8, kInner},
    {8, "0123456789", 9, kInner},
    {9, "0123456789", 11, kWord},
    {11, ",", 7, kInner},
    {11, ".", 6, kInner},
};
// Decimals come in twos: "$3" is a word, "$3." and "$3.2" are not yet, and "$3.20" is complete.
// There is no step for thousands.
constexpr Step kPrice[] = {
    {0, "$\xA3\xA5", 1, kInner}, {1, "0123456789", 2, kWord},  {2, "0123456789", 2, kWord},
    {2, ".", 3, kInner},         {3, "0123456789", 4, kInner}, {4, "0123456789", kNone, kLastWord},
};
// State 3 means the hour can take no more digits. "23:59" runs through 2, 3, 4 and 5 to its end,
// while "24" finds no step, as only 0 to 3 may follow a 2.
constexpr Step kTime[] = {
    {0, "01", 1, kInner},      {0, "2", 2, kInner},
    {0, "3456789", 3, kInner}, {1, "0123456789", 3, kInner},
    {1, ":", 4, kInner},       {2, "0123", 3, kInner},
    {2, ":", 4, kInner},       {3, ":", 4, kInner},
    {4, "012345", 5, kInner},  {5, "0123456789", kNone, kLastWord},
};
// Two numbers of one or two digits, then a year of two or four.
constexpr Step kDate[] = {
    {0, "0123", 1, kInner},       {0, "456789", 2, kInner},
    {1, "0123456789", 2, kInner}, {1, "/.-", 3, kInner},
    {2, "/.-", 3, kInner},        {3, "123", 4, kWord},
    {3, "456789", 5, kWord},      {4, "0123456789", 5, kWord},
    {4, "/.-", 6, kInner},        {5, "/.-", 6, kInner},
    {6, "0123456789", 7, kInner}, {7, "0123456789", 8, kWord},
    {8, "0123456789", 9, kInner}, {9, "0123456789", kNone, kLastWord},
    {3, "0", 10, kInner},         {10, "123456789", 5, kWord},
};
// Numbers with signs between them, then perhaps what they make.
constexpr Step kSum[] = {
    {0, "0123456789", 1, kInner},
    {1, "0123456789", 1, kInner},
    {1, ".", 2, kInner},
    {2, "0123456789", 3, kInner},
    {3, "0123456789", 3, kInner},
    {1, "+-*x", 4, kInner},
    {3, "+-*x", 4, kInner},
    {4, "0123456789", 5, kWord},
    {5, "0123456789", 5, kWord},
    {5, ".", 6, kInner},
    {6, "0123456789", 7, kWord},
    {7, "0123456789", 7, kWord},
    {5, "+-*x", 4, kInner},
    {7, "+-*x", 4, kInner},
    {5, "=", 8, kWord},
    {7, "=", 8, kWord},
    {8, "-", 9, kInner},
    {8, "0123456789", 10, kWord},
    {9, "0123456789", 10, kWord},
    {10, "0123456789", 10, kWord},
    {10, ".", 11, kInner},
    {11, "0123456789", 12, kWord},
    {12, "0123456789", 12, kWord},
    // Nobody divides by 0, but by 0.5.
    {1, "/", 13, kInner},
    {3, "/", 13, kInner},
    {5, "/", 13, kInner},
    {7, "/", 13, kInner},
    {13, "123456789", 5, kWord},
    {13, "0", 14, kInner},
    {14, ".", 6, kInner},
};

// Telephone numbers and ranges: numbers with hyphens between them, the first perhaps in brackets.
constexpr Step kPhone[] = {
    {0, "(", 1, kInner},          {1, "0123456789", 2, kInner}, {2, "0123456789", 2, kInner}, {2, ")", 3, kWord},
    {3, "0123456789", 4, kInner}, {0, "0123456789", 4, kInner}, {4, "0123456789", 4, kInner}, {3, "-", 5, kInner},
    {4, "-", 5, kInner},          {5, "0123456789", 6, kWord},  {6, "0123456789", 6, kWord},  {6, "-", 5, kInner},
};
// English: "3rd", and hours up to 12 as in "5pm" and "8:45am".
constexpr Step kCounted[] = {
    {0, "1", 1, kInner},
    {0, "23456789", 2, kInner},
    {1, "012", 3, kInner},
    {1, "3456789", 4, kInner},
    {2, "0123456789", 4, kInner},
    {3, "0123456789", 4, kInner},
    {4, "0123456789", 4, kInner},
    // After hours.
    {1, ":", 5, kInner},
    {2, ":", 5, kInner},
    {3, ":", 5, kInner},
    {5, "012345", 6, kInner},
    {6, "0123456789", 7, kInner},
    {7, "ap", 8, kInner},
    {1, "ap", 8, kInner},
    {2, "ap", 8, kInner},
    {3, "ap", 8, kInner},
    {8, "m", kNone, kLastWord},
    // After all numbers.
    {1, "s", 9, kInner},
    {2, "s", 9, kInner},
    {4, "s", 9, kInner},
    {9, "t", kNone, kLastWord},
    {2, "nr", 10, kInner},
    {4, "nr", 10, kInner},
    {10, "d", kNone, kLastWord},
    {2, "t", 11, kInner},
    {3, "t", 11, kInner},
    {4, "t", 11, kInner},
    {11, "h", kNone, kLastWord},
};

struct Machine {
  std::span<const Step> steps;
  bool has_decimals = false;
  bool is_english = false;
};
// The order here decides which column of a row belongs to which machine. Dates have no decimals
// flag, so their "." stays the same in every language.
constexpr Machine kAll[LexDb::kMachines] = {{kNumber, true}, {kPrice, true},         {kTime}, {kDate}, {kSum, true},
                                            {kPhone},        {kCounted, false, true}};

// Works on the symbols of the tables, not on the text: outside English the step written "," is
// offered as ".".
char Exchange(char c) { return c == ',' ? '.' : c == '.' ? ',' : c; }

}  // namespace

int LexDb::GetNextSyms(const dictionary::fw_buf_type* position, dictionary::fw_buf_type* out) {
  // Read before anything is written, since out may be the array that holds the position.
  const uint32_t at = position ? position->position : 0;
  if (at >= rows_.size()) return 0;
  const Row from = rows_[at];
  struct Found {
    uint8_t status = 0;
    Row row;
  };
  // Indexed by symbol, which gives the ascending order of the answer. A status of 0 means that no
  // machine has a step for it.
  std::array<Found, 256> found;
  for (int m = 0; m < kMachines; ++m) {
    if (kAll[m].is_english && language_ != lowlevel::kEnglish) continue;
    const bool exchange = kAll[m].has_decimals && language_ != lowlevel::kEnglish;
    for (const Step& step : kAll[m].steps) {
      if (step.from != from[m]) continue;
      for (const char* c = step.symbols; *c != '\0'; ++c) {
        Found& f = found[static_cast<uint8_t>(exchange ? Exchange(*c) : *c)];
        // Machines without a step for this symbol drop out; those with one enter their new state
        // below. In English "8:45" ends a time but is inner to "8:45pm", so the two statuses make
        // kWord.
        if (f.status == 0) f.row.fill(kNone);
        // A word may end and go on when machines differ in it.
        f.status = f.status == 0 || f.status == step.status ? step.status : kWord;
        f.row[m] = step.to;
      }
    }
  }
  int count = 0;
  for (size_t c = 0; c < found.size(); ++c) {
    if (found[c].status == 0) continue;
    // Equal combinations share a row, so machines that loop, as in a long run of digits, don't add
    // rows without end.
    const auto row = std::find(rows_.begin(), rows_.end(), found[c].row);
    // Taken before push_back, which makes the iterator invalid. For a new row it equals the old
    // size, which is the index the row will get.
    const auto number = static_cast<uint32_t>(row - rows_.begin());
    if (row == rows_.end()) {
      // When the table is full, symbols that need a new row are left out, but those leading to
      // known rows are still offered.
      if (rows_.size() == kMaxRows) continue;
      rows_.push_back(found[c].row);
    }
    out[count++] = {static_cast<uint8_t>(c), found[c].status, 0, 0, number};
  }
  return count;
}

}  // namespace recognizer
