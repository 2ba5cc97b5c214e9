/*
 * Checks a doubly linked list of strings: editing, copying, moving, sorting and running out of
 * memory. Text writes the values out in order and also walks the links backwards, so comparisons
 * of its result check both directions.
 */
#include "porting/list.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <string>
#include <vector>

#include "porting/string.h"
#include "support/failing_allocator.h"

namespace kavrin {
namespace {

std::string Text(const List<String>& list) {
  std::string text;
  for (const String& value : list) text += std::string(value.view()) + ' ';
  // The links back must tell the same.
  auto at = list.end();
  for (uint32_t i = 0; i < list.size(); ++i) --at;
  EXPECT_EQ(at, list.begin());
  return text;
}

TEST(ListTest, AppendsErasesCopiesAndMoves) {
  List<String> list;
  EXPECT_EQ(Text(list), "");
  for (const char* value : {"a", "c"}) ASSERT_TRUE(list.PushBack(value));
  ASSERT_TRUE(list.Insert(++list.begin(), "b"));
  EXPECT_EQ(Text(list), "a b c ");
  EXPECT_EQ(*list.Erase(++list.begin()), "c");
  EXPECT_EQ(Text(list), "a c ");

  List<String> copy(list);
  List<String> moved(std::move(list));
  copy.PushBack("d");
  // The moved-from list adds nothing to the text: it is empty, and can be used again, as the swap
  // shows.
  EXPECT_EQ(Text(copy) + Text(moved) + Text(list), "a c d a c ");
  copy.Swap(list);
  EXPECT_EQ(Text(copy) + Text(list), "a c d ");
  list = moved;
  EXPECT_EQ(Text(list), "a c ");
}

// Sorts by the first letter only; the second tells equal ones apart.
TEST(ListTest, SortTurnsEqualsRoundUnlessTheCompareHoldsForThem) {
  std::mt19937 random(1);
  for (int n = 0; n < 70; ++n) {
    std::vector<std::string> values;
    // The second character grows with i, so it is unique and records the order of insertion.
    for (int i = 0; i < n; ++i) values.push_back({static_cast<char>('a' + random() % 5), static_cast<char>('0' + i)});
    List<String> strict, loose;
    for (const std::string& value : values) {
      strict.PushBack(value.c_str());
      loose.PushBack(value.c_str());
    }
    strict.Sort([](const String& a, const String& b) { return a[0] < b[0]; });
    loose.Sort([](const String& a, const String& b) { return a[0] <= b[0]; });

    // A stable sort gives the expected order from whatever order the values are in: first the
    // order of insertion, which the loose compare must keep, then the reverse.
    const auto sorted = [&] {
      std::stable_sort(values.begin(), values.end(), [](const auto& a, const auto& b) { return a[0] < b[0]; });
      std::string text;
      for (const std::string& value : values) text += value + ' ';
      return text;
    };
    EXPECT_EQ(Text(loose), sorted());
    // Descending second characters are the reversed order of insertion, in which equals must come
    // out with the strict compare.
    std::sort(values.begin(), values.end(), [](const auto& a, const auto& b) { return a[1] > b[1]; });
    EXPECT_EQ(Text(strict), sorted());
  }
}

TEST(ListTest, StaysAsItWasWithoutMemory) {
  List<String> list;
  list.PushBack("a");
  support::FailingAllocator exhausted(1, true);
  EXPECT_FALSE(list.PushBack(String()));
  EXPECT_EQ(Text(list), "a ");
  EXPECT_TRUE(List<String>(list).empty());
}

}  // namespace
}  // namespace kavrin
