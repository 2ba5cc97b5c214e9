/*
 * Checks Sort against std::sort on random numbers, then pins the order in which it leaves elements
 * that compare equal.
 */
#include "porting/sort.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <string>
#include <vector>

namespace kavrin {
namespace {

TEST(SortTest, Sorts) {
  std::mt19937 random(1);
  for (int n = 0; n < 100; ++n) {
    std::vector<int> values(n);
    for (int& value : values) value = static_cast<int>(random() % 50);
    std::vector<int> expected = values;
    std::sort(expected.begin(), expected.end());
    Sort(values.begin(), values.end());
    EXPECT_EQ(values, expected);
  }
}

// Worked out by hand: the order of equals is part of the contract.
TEST(SortTest, ExchangesEquals) {
  // A letter and a digit make an element; only the letter is compared, so the digits show where
  // equals went. The pass with gap 1 turns equals round, so 5 6 7 4 1 2 3 ends as 3 2 1 4 7 6 5.
  const struct {
    const char* text;
    const char* sorted;
  } kCases[] = {
      {"a1", "a1"},
      {"a1a2", "a2a1"},
      {"a1a2a3a4a5a6", "a6a5a4a3a2a1"},      // one pass, gap 1
      {"a1a2a3a4a5a6a7", "a3a2a1a4a7a6a5"},  // gap 4 first: 5 6 7 4 1 2 3
      {"b1a2b3a4", "a4a2b3b1"},
  };
  for (const auto& c : kCases) {
    std::vector<std::string> values;
    const std::string text = c.text;
    for (size_t i = 0; i < text.size(); i += 2) values.push_back(text.substr(i, 2));
    Sort(values.begin(), values.end(), [](const std::string& a, const std::string& b) { return a[0] < b[0]; });
    std::string sorted;
    for (const std::string& value : values) sorted += value;
    EXPECT_EQ(sorted, c.sorted) << c.text;
  }
}

}  // namespace
}  // namespace kavrin
