/*
 * Tests how MutableArray grows, edits its elements and behaves when memory runs out. One test
 * applies random operations to an array and a std::vector alike and compares them after each step;
 * another runs each growing operation under a failing allocator and expects the old content and a
 * logged error. Most elements are Strings, whose copies and moves involve owned storage, so
 * mistakes in handling elements show up as wrong text.
 */
#include "porting/array.h"

#include <gmock/gmock.h>

#include <random>
#include <string>
#include <vector>

#include "porting/string.h"
#include "support/failing_allocator.h"
#include "support/log_recorder.h"

namespace kavrin {
namespace {

using Strings = MutableArray<String>;

std::string Text(const Strings& array) {
  std::string text;
  for (const String& s : array) text += std::string(s.view()) + ' ';
  return text;
}

Strings Make(std::initializer_list<const char*> values) {
  Strings array;
  for (const char* value : values) array.PushBack(value);
  return array;
}

TEST(ArrayTest, GrowsByItsStep) {
  MutableArray<int> array;
  EXPECT_EQ(array.capacity(), 0u);
  for (int i = 0; i < 33; ++i) array.PushBack(i);
  // The expected values fit the needed size plus 32 spare places: 1 + 32 = 33, then 34 + 32 = 66.
  // With 4 given below, 5 + 4 = 9.
  EXPECT_EQ(array.capacity(), 33u);
  array.PushBack(33);
  EXPECT_EQ(array.capacity(), 66u);
  array.Resize(10);
  EXPECT_EQ(array.capacity(), 66u);
  // Shrinking keeps the storage, but a copy gets room for just the 10 elements.
  EXPECT_EQ(MutableArray<int>(array).capacity(), 10u);

  MutableArray<int> stepped(4);
  EXPECT_EQ(stepped.capacity(), 4u);
  stepped.Resize(5);
  EXPECT_EQ(stepped.capacity(), 9u);
}

TEST(ArrayTest, BehavesAsAVector) {
  // The fixed seed lets a failure be repeated, and the step printed below tells where it happened.
  std::mt19937 random(1);
  Strings array;
  std::vector<std::string> model;
  for (int step = 0; step < 3000; ++step) {
    // Lengths run from 0 to 39, so values fall on both sides of the 15 units a String can hold
    // without the heap.
    const std::string value(random() % 40, static_cast<char>('a' + random() % 26));
    // May equal the size, which is a valid place for Insert and for an empty Erase but no element;
    // the cases that read array[at] skip it.
    const size_t at = random() % (model.size() + 1);
    const size_t count = random() % 4;
    switch (random() % 7) {
      case 0:
      case 1:
        ASSERT_TRUE(array.PushBack(value.c_str()));
        model.push_back(value);
        break;
      case 2:  // an element of the array itself, at times while it grows
        if (at == model.size()) break;
        ASSERT_TRUE(array.PushBack(array[at]));
        model.push_back(std::string(model[at]));
        break;
      case 3:
        if (at == model.size()) break;
        // The fill value refers into the array itself, so it has to outlive the storage being
        // replaced.
        ASSERT_TRUE(array.Resize(array.size() + count, array[at]));
        model.resize(model.size() + count, std::string(model[at]));
        break;
      case 4: {
        const Strings range = Make({"x", "yy", "zzz"});
        ASSERT_TRUE(array.Insert(array.begin() + at, range.begin(), range.begin() + count));
        const char* kSame[] = {"x", "yy", "zzz"};
        model.insert(model.begin() + at, kSame, kSame + count);
        break;
      }
      case 5: {
        // Keeps the range inside the array: at 5 of 6 elements with count 3, the end is 6.
        const size_t end = std::min(at + count, model.size());
        EXPECT_EQ(array.Erase(array.begin() + at, array.begin() + end), array.begin() + at);
        model.erase(model.begin() + at, model.begin() + end);
        break;
      }
      case 6: {
        // Sends the content through copy and move assignment; the model stays as it is, since
        // nothing may change.
        Strings copy;
        copy = array;
        array = std::move(copy);
        break;
      }
    }
    ASSERT_EQ(array.size(), model.size());
    for (size_t i = 0; i < model.size(); ++i) ASSERT_EQ(array[i].view(), model[i]) << step;
  }
}

TEST(ArrayTest, KeepsItsContentWithoutMemory) {
  const Strings more = Make({"c", "d"});
  const struct {
    const char* name;
    bool (*run)(Strings&, const Strings&);
  } kCases[] = {
      {"push", [](Strings& a, const Strings&) { return a.PushBack(a[0]); }},
      {"push moved", [](Strings& a, const Strings&) { return a.PushBack(std::move(a[0])); }},
      {"resize", [](Strings& a, const Strings&) { return a.Resize(40); }},
      {"reserve", [](Strings& a, const Strings&) { return a.Reserve(40); }},
      {"append", [](Strings& a, const Strings& more) { return a.Append(more); }},
      {"assign", [](Strings& a, const Strings& more) { return a.Assign(more); }},
      {"too many", [](Strings& a, const Strings&) { return a.Reserve(size_t{1} << 32); }},
      {"far too many", [](Strings& a, const Strings&) { return a.Resize(SIZE_MAX); }},
  };
  for (const auto& c : kCases) {
    // A step of 1 gives capacity 1 and the one element fills it, so each case needs more room. The
    // array is filled before the allocator starts to fail.
    Strings array(1);
    array.PushBack("a");
    support::LogRecorder log;
    support::FailingAllocator exhausted(1, true);
    EXPECT_FALSE(c.run(array, more)) << c.name;
    // For "push moved" this also proves that a failed push leaves its argument unmoved.
    EXPECT_EQ(Text(array), "a ") << c.name;
    EXPECT_TRUE(log.Has("Allocate: Error Code:0x00000005")) << c.name;
  }
  support::LogRecorder log;
  support::FailingAllocator exhausted(1, true);
  // A constructor can't return a failure, so the copy ends up empty and the log carries the code.
  EXPECT_TRUE(Strings(more).empty());
  EXPECT_TRUE(log.Has("MutableArray: Error Code:0x00000005"));
}

TEST(ArrayTest, ChecksTheIndexInAt) {
  MutableArray<int> array;
  array.PushBack(7);
  support::LogRecorder log;
  EXPECT_EQ(*array.At(0), 7);
  // An index equal to the size is already out of range. The single log entry shows that the valid
  // At(0) logged nothing.
  EXPECT_EQ(array.At(1), nullptr);
  EXPECT_EQ(log.Count("At: Error Code:0x00000004"), 1);
}

}  // namespace
}  // namespace kavrin
