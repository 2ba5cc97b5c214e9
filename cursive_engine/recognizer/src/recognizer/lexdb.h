// Small state machines for what stands in no word list: numbers, prices, times, dates, sums and the like. All are
// walked at once, so a symbol that several of them allow is offered once.
//
//   LexDb machines(lowlevel::kEnglish);
//   int n = machines.GetNextSyms(nullptr, symbols);        // what they begin with
//   n = machines.GetNextSyms(&symbols[0], symbols);        // what follows the first of them
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "dictionary/pzdict.h"

namespace recognizer {

class LexDb {
 public:
  static constexpr int kMachines = 7;
  static constexpr size_t kMaxRows = 512;

  explicit LexDb(int language) : language_(language), rows_(1) {}

  // The symbols behind a position, or at the start for null, ascending; answers how many. `out` has room for
  // dictionary::kMaxSymbols and may hold the position. Positions are good for this object only.
  int GetNextSyms(const dictionary::fw_buf_type* position, dictionary::fw_buf_type* out);

 private:
  using Row = std::array<uint8_t, kMachines>;  // the state of each machine

  int language_;
  std::vector<Row> rows_;  // the combinations met so far; positions are indices
};

}  // namespace recognizer
