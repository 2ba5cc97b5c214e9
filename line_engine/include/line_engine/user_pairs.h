#pragma once

#include <cstdint>
#include <string_view>

#include "line_engine/line_model.h"

namespace line_engine {

// Pairs of characters, and single ones, that the user has confirmed, each with a bonus for the search. The host keeps
// the table between sessions: kSize bytes, 40 buckets of little-endian data. A bucket that is full forgets what wasn't
// used for the longest time.
class UserPairs {
 public:
  static constexpr size_t kSize = 20480;
  static constexpr int kHighest = 254;

  // `table` may be null: then there is no bonus, and nothing is kept.
  explicit UserPairs(uint8_t* table) : table_(table) {}

  void Clear();
  // Whether the table is one.
  bool IsValid() const;

  int BonusOf(uint16_t first, uint16_t second) const;
  int BonusOf(uint16_t code) const { return BonusOf(code, kSingle); }

  // A value below 0 leaves the bonus as it is, 0 for a new pair.
  void Update(uint16_t first, uint16_t second, int value);
  // Marks a pair as used, if it is there.
  void Touch(uint16_t first, uint16_t second);

  // The user meant `confirmed` where the engine's best text was `found`, both full-width.
  void Learn(const PairModel& model, std::u16string_view found, std::u16string_view confirmed);

 private:
  static constexpr uint16_t kSingle = 0xFEA1;

  uint8_t* BucketOf(uint16_t first, uint16_t second) const;

  uint8_t* table_;
};

}  // namespace line_engine
