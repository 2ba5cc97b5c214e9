/*
 * Checks a sorted map from int to string by its order, lookups and index operator, then with
 * allocation failing. Text flattens a map into one string, so one comparison covers keys, values
 * and order.
 */
#include "porting/assocarray.h"

#include <gtest/gtest.h>

#include <string>

#include "support/failing_allocator.h"

namespace kavrin {
namespace {

using Map = AssocArray<int, std::string>;

std::string Text(const Map& map) {
  std::string text;
  for (const auto& [key, value] : map) text += std::to_string(key) + ':' + value + ' ';
  return text;
}

TEST(AssocArrayTest, KeepsTheKeysSortedAndTheFirstValue) {
  Map map;
  EXPECT_EQ(map.Find(1), map.end());
  for (int key : {5, 1, 3}) EXPECT_TRUE(map.Insert({key, "a"}).second);
  const auto [at, inserted] = map.Insert({3, "b"});
  EXPECT_EQ(at, map.Find(3));
  EXPECT_FALSE(inserted);
  EXPECT_EQ(Text(map), "1:a 3:a 5:a ");
  for (int key : {0, 2, 4, 6}) EXPECT_EQ(map.Find(key), map.end()) << key;

  map[4] += "c";
  map[3] += "d";
  EXPECT_EQ(Text(map), "1:a 3:ad 4:c 5:a ");
}

TEST(AssocArrayTest, ChangesNothingWithoutMemory) {
  Map map;
  // Fills the map to its capacity, so that a new key needs memory.
  for (int key = 0; key < 33; ++key) map.Insert({key, ""});
  ASSERT_EQ(map.size(), map.capacity());
  const std::string before = Text(map);
  support::FailingAllocator exhausted(1, true);
  EXPECT_EQ(map.Insert({-1, "x"}).first, map.end());
  // Without room the index operator still gives a writable string, but what goes in is lost.
  map[-1] = "lost";
  EXPECT_EQ(map[-1], "");
  EXPECT_EQ(Text(map), before);
}

}  // namespace
}  // namespace kavrin
