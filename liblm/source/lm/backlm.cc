#include "lm/backlm.h"

#include <algorithm>

#include "porting/bytes.h"
#include "porting/math.h"

// Only the longest n-grams have a stored probability. That of a shorter one is its discounted count by the count of its
// history. A history that isn't followed by the word hands on to the next shorter one and lends it a weight.

namespace kavrin::lm {
namespace {

// No computed probability is lower; stored ones may be.
constexpr float kLowestProb = 1e-9F;
// For a predicted word outside the vocabulary.
constexpr float kUnknownFactor = 1e-5F;

constexpr size_t kBaseSize = sizeof(uint32_t);
constexpr size_t kLinkSize = sizeof(uint16_t);

uint32_t ToCount(double number) { return number < UINT32_MAX ? static_cast<uint32_t>(number) : UINT32_MAX; }

// kLowestProb also for what isn't a number.
float AtLeastLowest(float prob) { return std::max(kLowestProb, prob); }

}  // namespace

bool BackLM::Attach(const void* data, size_t size) {
  *this = BackLM();
  BackLM tables;
  const bool has_order = ByteReader(data, size).ReadU32(&tables.order_);
  if (has_order && (tables.order_ < kMinOrder || tables.order_ > kMaxOrder)) {
    KAVRIN_LOG(kError, "%d - ngram is not supported...\n", static_cast<int32_t>(tables.order_));
    return false;
  }
  if (!has_order || !tables.Read(static_cast<const uint8_t*>(data), size)) {
    KAVRIN_LOG(kError, "Damaged n-gram model.\n");
    return false;
  }
  *this = tables;
  return true;
}

// Each table's size follows from the links of the one before, so every later look-up stays inside the block.
bool BackLM::Read(const uint8_t* block, size_t size) {
  std::array<uint32_t, 5 * kMaxOrder + 1> header = {};
  ByteReader reader(block, size);
  for (uint32_t i = 0; i <= 5 * order_; ++i) {
    if (!reader.ReadU32(&header[i])) return false;
  }
  words_ = header[1];
  const uint32_t scale = header[2 * order_ + 1];
  const uint32_t count_classes = header[5 * order_];
  if (words_ == 0 || scale == 0 || count_classes < 2) return false;
  scale_ = static_cast<float>(scale);
  const auto holds = [size](uint32_t offset, uint64_t bytes) { return offset <= size && bytes <= size - offset; };

  uint32_t entries = words_;
  for (uint32_t i = 1; i <= order_; ++i) {
    Level& level = levels_[i];
    // The first table's entries stand at their word's number, the last table's have no weight.
    level.entry_size = i == 1 ? 4 : i == order_ ? 6 : 8;
    level.value_at = i == 1 ? 0 : sizeof(uint32_t);
    const uint32_t entries_at = header[order_ + i];
    if (!holds(entries_at, uint64_t{entries} * level.entry_size)) return false;
    level.entries = block + entries_at;
    if (i == order_) break;

    level.links_per_block = header[2 * order_ + 1 + i];
    const uint32_t links_at = header[4 * order_ + i - 1];
    if (level.links_per_block == 0) return false;
    // One link more than entries: the end of the last one's children.
    const uint64_t blocks = uint64_t{entries} / level.links_per_block + 1;
    if (!holds(links_at, blocks * kBaseSize + (uint64_t{entries} + 1) * kLinkSize)) return false;
    level.links = block + links_at;
    uint32_t children = 0;
    for (uint64_t entry = 0; entry <= entries; ++entry) {
      children = std::max(children, FirstChild(i, static_cast<uint32_t>(entry)));
    }
    entries = children;
  }

  const uint32_t discounts_at = header[5 * order_ - 1];
  discount_columns_ = count_classes - 1;
  if (!holds(discounts_at, uint64_t{order_ - 1} * discount_columns_ * sizeof(int16_t))) return false;
  discounts_ = block + discounts_at;

  double total = 0;
  for (uint32_t word = 0; word < words_; ++word) total += Count({1, word});
  total_ = ToCount(total);
  return true;
}

double BackLM::GetProb(std::span<const uint32_t> ids) const {
  if (!attached()) return 1;
  if (ids.empty()) {
    KAVRIN_LOG(kError, "ERR_check(ERR::ERR_ALWAYS, wlen > 0)");
    return 1;
  }
  if (ids.size() > order_) ids = ids.last(order_);
  std::array<uint32_t, kMaxOrder> known;
  std::transform(ids.begin(), ids.end(), known.begin(),
                 [this](uint32_t id) { return id < words_ ? id : kUnknownWord; });
  const double prob = Probability(std::span(known).first(ids.size()));
  return known[ids.size() - 1] == kUnknownWord ? prob * kUnknownFactor : prob;
}

float BackLM::Probability(std::span<const uint32_t> ids) const {
  float full_history_weight = 1;
  if (ids.size() == order_) {
    const auto history = ids.first(order_ - 1);
    Entry entry;
    if (Walk(history, &entry) == history.size()) {
      full_history_weight = Weight(entry);
      if (Step(ids.back(), &entry)) return Number(Value(entry));
    }
    ids = ids.subspan(1);
  }

  // The longest end of the list that is an n-gram of the model.
  Entry ngram;
  const size_t length = Walk(ids, &ngram);
  const uint32_t stored_count = Count(ngram);
  if (stored_count == 0) return kLowestProb;
  const double count = length > 1 ? stored_count - Discount(length, stored_count) : stored_count;

  const auto history = ids.first(ids.size() - 1);
  const auto used = history.last(length - 1);
  Entry entry;
  if (Walk(used, &entry) < used.size()) return AtLeastLowest(full_history_weight);
  const uint32_t history_count = used.empty() ? total_ : Count(entry);
  if (history_count == 0) return AtLeastLowest(full_history_weight);
  // The weights of the longer histories, which the word didn't follow.
  double weight = 1;
  for (auto rest = history.first(history.size() - used.size()); !rest.empty(); rest = rest.first(rest.size() - 1)) {
    if (!Step(rest.back(), &entry)) break;
    weight *= Weight(entry);
  }
  return AtLeastLowest(static_cast<float>(weight * count / history_count) * full_history_weight);
}

size_t BackLM::Walk(std::span<const uint32_t> ids, Entry* entry) const {
  size_t steps = 0;
  while (steps < ids.size() && Step(ids[ids.size() - 1 - steps], entry)) ++steps;
  return steps;
}

bool BackLM::Step(uint32_t id, Entry* entry) const {
  if (entry->level == 0) {
    *entry = {1, id};
    return true;
  }
  const Level& next = levels_[entry->level + 1];
  uint32_t first = FirstChild(entry->level, entry->index);
  uint32_t last = FirstChild(entry->level, entry->index + 1);
  if (first == 0) return false;
  while (first < last) {
    const uint32_t middle = first + (last - first) / 2;
    const auto found = LoadLittleEndian<uint32_t>(next.entries + size_t{middle} * next.entry_size);
    if (found == id) {
      *entry = {entry->level + 1, middle};
      return true;
    }
    if (found < id) {
      first = middle + 1;
    } else {
      last = middle;
    }
  }
  return false;
}

uint32_t BackLM::FirstChild(uint32_t level, uint32_t index) const {
  const uint32_t per_block = levels_[level].links_per_block;
  const uint8_t* block = levels_[level].links + index / per_block * (kBaseSize + per_block * kLinkSize);
  const auto link = LoadLittleEndian<uint16_t>(block + kBaseSize + index % per_block * kLinkSize);
  return link == 0 ? 0 : LoadLittleEndian<uint32_t>(block) + link - 1;
}

float BackLM::Number(const uint8_t* stored) const { return Math::Exp(LoadLittleEndian<int16_t>(stored) / scale_); }

const uint8_t* BackLM::Value(Entry entry) const {
  const Level& level = levels_[entry.level];
  return level.entries + size_t{entry.index} * level.entry_size + level.value_at;
}

uint32_t BackLM::Count(Entry entry) const { return ToCount(Number(Value(entry)) + 0.5); }

double BackLM::Discount(size_t words, uint32_t count) const {
  const size_t at = (words - 2) * discount_columns_ + std::min(count, discount_columns_) - 1;
  return Math::Exp(LoadLittleEndian<int16_t>(discounts_ + at * sizeof(int16_t)) / double{scale_});
}

}  // namespace kavrin::lm
