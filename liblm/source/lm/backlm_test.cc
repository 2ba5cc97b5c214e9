/*
 * Tests the n-gram look-up against results worked out by hand, against a plain map that backs off
 * word by word, and on blocks that are cut short or altered. Models are lists of n-grams that
 * support::MakeNgramModel turns into the bytes Attach reads. The tables point into that block, so
 * it has to outlive the look-ups. Stored numbers are rounded logarithms, hence the comparisons by
 * ratio with a tolerance.
 */
#include "lm/backlm.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>
#include <random>

#include "common/ngram_model.h"
#include "support/log_recorder.h"

namespace kavrin::lm {
namespace {

using Ids = std::vector<uint32_t>;
using Block = std::vector<std::byte>;

// Words 1 to 3 and the unknown one; 16 words counted in all.
const support::NgramModel kTrigrams = {
    .order = 3,
    .ngrams = {{{0}, 1, 0.9},
               {{1}, 8, 0.5},
               {{2}, 4, 0.25},
               {{3}, 3, 0.8},
               {{1, 2}, 3, 0.6},
               {{2, 3}, 1, 0.7},
               {{3, 2}, 0, 0.3},
               {{1, 2, 3}, 0.4},
               {{1, 2, 1}, 1e-10}},
    .discounts = {{0.5, 0.75}, {0.1, 0.2}},
};

TEST(BackLM, Probabilities) {
  const Block block = support::MakeNgramModel(kTrigrams);
  BackLM tables;
  ASSERT_TRUE(tables.Attach(block.data(), block.size()));
  // A count beyond the last discount column takes that column: {1, 2} was counted 3 times and its
  // row has two columns, so 0.75 comes off.
  const struct {
    Ids ids;
    double prob;
  } cases[] = {
      {{1}, 8 / 16.0},
      {{1, 2}, (3 - 0.75) / 8},
      {{2, 3}, (1 - 0.5) / 4},
      {{1, 3}, 0.5 * 3 / 16},
      {{1, 2, 3}, 0.4},
      // Stored, and lower than any computed one.
      {{1, 2, 1}, 1e-10},
      // After a stored history, and after one that isn't.
      {{1, 2, 2}, 0.6 * 0.25 * 4 / 16},
      {{2, 1, 2}, (3 - 0.75) / 8},
      {{3, 1, 3}, 0.5 * 3 / 16},
      // Only the last three count.
      {{2, 2, 1, 2, 3}, 0.4},
      // Never counted.
      {{3, 2}, 1e-9},
      // The unknown word, also under numbers that the model doesn't have.
      {{0}, 1e-5 / 16},
      {{4}, 1e-5 / 16},
      {{0xffffffff, 1}, 0.9 * 8 / 16},
      {{}, 1},
  };
  for (const auto& c : cases) {
    // The ratio makes the tolerance relative. An absolute 0.005 would accept nearly anything for a
    // probability of 1e-10.
    EXPECT_NEAR(tables.GetProb(c.ids) / c.prob, 1, 0.005) << testing::PrintToString(c.ids);
  }
}

// The same computation over a plain map.
class Reference {
 public:
  explicit Reference(const support::NgramModel& model) : model_(model) {
    for (const support::Ngram& ngram : model.ngrams) {
      ngrams_[ngram.words] = ngram;
      if (ngram.words.size() == 1) total_ += ngram.value;
    }
  }

  // Drops the oldest word until the rest is an n-gram of the model, multiplying by the weight of
  // each history given up. Every id needs an entry as a single word, or the list would run empty.
  // The factor for the unknown word and the lower limit are left out.
  double GetProb(Ids ids) const {
    double weight = 1;
    if (ids.size() == model_.order) {
      if (ngrams_.contains(ids)) return ngrams_.at(ids).value;
      weight = Weight({ids.begin(), ids.end() - 1});
      ids.erase(ids.begin());
    }
    for (;; ids.erase(ids.begin())) {
      const Ids history(ids.begin(), ids.end() - 1);
      if (!ngrams_.contains(ids)) {
        weight *= Weight(history);
        continue;
      }
      const double count = ngrams_.at(ids).value;
      if (history.empty()) return weight * count / total_;
      const auto& discounts = model_.discounts[ids.size() - 2];
      const double discount = discounts[std::min<size_t>(static_cast<size_t>(count), discounts.size()) - 1];
      return weight * (count - discount) / ngrams_.at(history).value;
    }
  }

 private:
  // An absent history costs nothing, as in BackLM.
  double Weight(const Ids& ids) const { return ngrams_.contains(ids) ? ngrams_.at(ids).weight : 1; }

  // Not a copy: the model must outlive the reference.
  const support::NgramModel& model_;
  std::map<Ids, support::Ngram> ngrams_;
  double total_ = 0;
};

TEST(BackLM, AnswersLikeAMap) {
  std::mt19937 random(1);
  for (uint32_t order = 3; order <= 5; ++order) {
    for (const uint32_t words : {1u, 4u, 9u}) {
      support::NgramModel model{.order = order};
      std::vector<Ids> shorter = {{}};
      std::map<Ids, bool> there;
      for (uint32_t length = 1; length <= order; ++length) {
        std::vector<Ids> ngrams;
        for (const Ids& end : shorter) {
          for (uint32_t word = 0; word < words; ++word) {
            Ids ids = end;
            // Growing at the front of a kept n-gram ensures that its end is in the model too,
            // which the tree, read backwards, needs.
            ids.insert(ids.begin(), word);
            // All that the counts need: the n-gram's beginning, too.
            if (length > 1 && (random() % 3 == 0 || !there[Ids(ids.begin(), ids.end() - 1)])) continue;
            there[ids] = true;
            ngrams.push_back(ids);
            const double part = (20 + random() % 80) / 100.0;
            // The longest n-grams carry a probability from 0.20 to 0.99, shorter ones a count from
            // 1 to 20.
            model.ngrams.push_back({ids, length == order ? part : 1 + random() % 20, part});
          }
        }
        shorter = ngrams;
      }
      // For counts of 1, 2, and 3 or more; each discount stays below its count, so no probability
      // drops to zero.
      for (uint32_t row = 2; row <= order; ++row) model.discounts.push_back({0.1 * row, 0.6, 0.05 * row});

      const Block block = support::MakeNgramModel(model);
      BackLM tables;
      ASSERT_TRUE(tables.Attach(block.data(), block.size()));
      const Reference reference(model);
      for (int i = 0; i < 3000; ++i) {
        Ids ids(1 + random() % order);
        for (uint32_t& id : ids) id = random() % words;
        const double prob = reference.GetProb(ids) * (ids.back() == 0 ? 1e-5 : 1);
        ASSERT_NEAR(tables.GetProb(ids) / prob, 1, 0.01) << order << ' ' << testing::PrintToString(ids);
      }
    }
  }
}

TEST(BackLM, ReadsNothingOutsideDamagedBlocks) {
  const Block block = support::MakeNgramModel(kTrigrams);
  BackLM tables;
  for (size_t size = 0; size < block.size(); ++size) {
    // A copy of exactly this size, so that a memory checker can notice reads past the cut.
    const Block cut(block.begin(), block.begin() + size);
    ASSERT_FALSE(tables.Attach(cut.data(), cut.size())) << size;
    ASSERT_EQ(tables.GetProb(Ids{1, 2, 3}), 1);
  }

  // Fields of the header that are read, each with a value that can't be right.
  const uint32_t never = 0xffffffff;
  // Pairs of a header word's index and its new value. At order 3, word 1 is the vocabulary size, 4
  // to 6 locate the entries, 7 is the scale, 8 and 9 are links per block, 12 and 13 locate the
  // links, 14 the discounts, and 15 is one more than the discount columns.
  const std::pair<size_t, uint32_t> wrong[] = {
      {0, 2}, {0, 6}, {1, 0},      {1, never},  {4, never},  {5, never}, {6, never}, {7, 0},
      {8, 0}, {9, 0}, {12, never}, {13, never}, {14, never}, {15, 0},    {15, 1},    {15, never},
  };
  for (const auto& [word, value] : wrong) {
    Block broken = block;
    std::memcpy(broken.data() + word * 4, &value, 4);
    EXPECT_FALSE(tables.Attach(broken.data(), broken.size())) << "word " << word << " = " << value;
  }

  // Anything anywhere: accepted or not, no look-up leaves the block.
  for (size_t at = 4; at + 4 <= block.size(); at += 2) {
    // Offsets start at 4 to keep the order at 3, and go by two because links and stored values are
    // two bytes wide.
    for (const uint32_t value : {0u, 1u, 0x7fffu, 0x10002u, never}) {
      Block broken = block;
      std::memcpy(broken.data() + at, &value, 4);
      tables.Attach(broken.data(), broken.size());
      // The digits of i in base four give all triples of the words 0 to 3: 27 is {1, 2, 3}.
      for (uint32_t i = 0; i < 64; ++i) (void)tables.GetProb(Ids{i / 16, i / 4 % 4, i % 4});
    }
  }
}

TEST(BackLM, NamesAnUnsupportedOrder) {
  support::LogRecorder log;
  // Four bytes are enough, since the order is checked before the rest of the header is read.
  const uint32_t order = 6;
  EXPECT_FALSE(BackLM().Attach(&order, sizeof(order)));
  EXPECT_TRUE(log.Has("6 - ngram is not supported...\n"));
}

}  // namespace
}  // namespace kavrin::lm
