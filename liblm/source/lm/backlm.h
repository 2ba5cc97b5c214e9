#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

namespace kavrin::lm {

// The probabilities of a back-off n-gram model, on a block of type Resource::kNgramModel. The tables are used in place:
// the block must stay loaded. Look-ups allocate nothing. docs/formats/ngram-model.md describes the block.
//
// Words are numbers here; MSNgramModel has the vocabulary to them.
class BackLM {
 public:
  static constexpr uint32_t kMinOrder = 3;
  static constexpr uint32_t kMaxOrder = 5;
  static constexpr uint32_t kUnknownWord = 0;

  // False for a damaged block or an order that isn't supported; there are no tables then.
  bool Attach(const void* data, size_t size);
  bool attached() const { return order_ != 0; }
  // How many words count for a probability, the predicted one included.
  uint32_t order() const { return order_; }

  // The probability of the last word after the others, the oldest first. Of a longer list only the last words count;
  // numbers that the model doesn't have are the unknown word. 1 without tables or words.
  double GetProb(std::span<const uint32_t> ids) const;

 private:
  // One table of the tree. Entries are n-grams read backwards, each the child of the one without its first word. Only
  // the last table goes forward: it holds the words that follow the n-grams of the table before.
  struct Level {
    const uint8_t* entries = nullptr;
    uint32_t entry_size = 0;
    uint32_t value_at = 0;           // in an entry
    const uint8_t* links = nullptr;  // to the children
    uint32_t links_per_block = 0;
  };
  // The root of the tree is level 0.
  struct Entry {
    uint32_t level = 0;
    uint32_t index = 0;
  };

  bool Read(const uint8_t* block, size_t size);
  uint32_t FirstChild(uint32_t level, uint32_t index) const;
  // Goes on to a child; false, and the entry as it was, when there is none with this word.
  bool Step(uint32_t id, Entry* entry) const;
  // Goes on with the last word, the one before it and so on; answers how many there were.
  size_t Walk(std::span<const uint32_t> ids, Entry* entry) const;

  float Number(const uint8_t* stored) const;
  const uint8_t* Value(Entry entry) const;
  uint32_t Count(Entry entry) const;
  float Weight(Entry entry) const { return Number(Value(entry) + sizeof(int16_t)); }
  double Discount(size_t words, uint32_t count) const;
  float Probability(std::span<const uint32_t> ids) const;

  uint32_t order_ = 0;
  uint32_t words_ = 0;
  float scale_ = 1;                          // a stored value q is the number exp(q / scale)
  std::array<Level, kMaxOrder + 1> levels_;  // from 1 on
  const uint8_t* discounts_ = nullptr;       // a row for each length from 2 on, a column for each count
  uint32_t discount_columns_ = 0;
  uint32_t total_ = 0;  // of all single words' counts
};

}  // namespace kavrin::lm
