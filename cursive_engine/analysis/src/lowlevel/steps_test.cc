// Single steps on small element lists and trajectories.
#include <gtest/gtest.h>

#include <memory>

#include "lowlevel/elements.h"
#include "lowlevel/filter.h"
#include "lowlevel/geometry.h"
#include "lowlevel/prepare.h"
#include "lowlevel/test_word.h"

namespace lowlevel {
namespace {

std::string Order(const SPEC_TYPE* head) {
  std::string text;
  for (const SPEC_TYPE* e = head->next; e; e = e->next) text += static_cast<char>('a' + e->extra);
  return text;
}

// Elements that begin at the same point keep their order, however many there are.
TEST(SortTest, IsStable) {
  const struct {
    std::vector<int> firsts;  // of what stands between a stroke's ends, each one point longer than the one before
    const char* order;
  } kCases[] = {{{1, 5, 5, 9}, "abcdef"}, {{1, 5, 5, 7, 9}, "abcdefg"}, {{1, 9, 5, 5}, "abdecf"}, {{9, 1, 5}, "acdbe"}};
  for (const auto& [firsts, order] : kCases) {
    std::vector<SPEC_TYPE> list(firsts.size() + 3);
    for (size_t i = 1; i < list.size(); ++i) {
      const bool beg = i == 1, end = i + 1 == list.size();
      list[i].mark = beg ? BEG : end ? END : MIN;
      list[i].extra = static_cast<uint8_t>(i - 1);
      list[i].first = static_cast<int16_t>(beg ? 1 : end ? 20 : firsts[i - 2]);
      list[i].last = static_cast<int16_t>(beg || end ? list[i].first : list[i].first + i);
      Attach2ndTo1st(&list[i - 1], &list[i]);
    }
    EXPECT_EQ(Sort_specl(list.data(), static_cast<int>(list.size())), 0);
    EXPECT_EQ(Order(list.data()), order);
  }
}

TEST(FilterTest, NewIndex) {
  const int16_t map[] = {0, 1, 1, 3, 4, 6}, y[] = {-1, 5, 5, 5, -1, 5};
  const struct {
    int old, mode, index;
  } kCases[] = {{1, 0, 1}, {2, 0, 3}, {4, 0, 3}, {7, 0, -2}, {2, 2, 2}, {6, 2, 5}, {7, 2, -2}, {2, 1, 2}, {1, 3, -2}};
  for (const auto& [old, mode, index] : kCases) EXPECT_EQ(NewIndex(map, y, old, 6, mode), index) << old << " " << mode;
}

// Gaps are filled at every third unit, and a stroke's end stays.
TEST(FilterTest, Resamples) {
  struct Buffers {
    int16_t x[64], y[64], b[4][64];
  };
  const auto filtered = [](std::vector<PS_point_type> points) {
    Buffers buffers = {};
    low_type low = {};
    low.n_points = static_cast<int16_t>(points.size());
    low.x = buffers.x;
    low.y = buffers.y;
    trace_to_xy(low.x, low.y, low.n_points, points.data());
    for (int i = 0; i < 4; ++i) low.buffers[i] = {buffers.b[i], 64};
    Errorprov(&low);
    Filt(&low, 10, 0);
    std::string text;
    for (int i = 0; i < low.n_points; ++i) {
      text +=
          low.y[i] == kPenLift ? "| " : std::to_string(low.x[i]) + ":" + std::to_string(low.buffers[2].ptr[i]) + " ";
    }
    return text;
  };
  EXPECT_EQ(filtered({{0, -1}, {0, -1}, {10, 9}, {20, 9}, {0, -1}}), "| 10:2 13:2 16:3 19:3 20:3 | ");
  EXPECT_EQ(filtered({{0, -1}, {10, 9}, {19, 9}, {0, -1}}), "| 10:1 13:1 16:2 19:2 | ");
  EXPECT_EQ(filtered({{0, -1}, {10, 9}, {12, 9}, {0, -1}, {10, 9}, {11, 9}, {0, -1}}), "| 10:1 12:2 | 11:5 | ");
}

TEST(DeslantTest, SetsUpright) {
  const auto lean_left = [](int points, int slant, int segmentation) {
    TestWord word;
    std::vector<PS_point_type> corners;
    for (int i = 0; i < points; ++i) {
      const int y = i % 2 ? 300 : 200;
      corners.push_back(
          {static_cast<int16_t>(1000 + 30 * (i - i % 2) + (300 - y) * slant / 100), static_cast<int16_t>(y)});
    }
    for (const PS_point_type& p : corners) word.trace.push_back(p);
    word.trace.push_back({0, kPenLift});
    word.rc.trace = word.trace.data();
    word.rc.point_count = static_cast<int16_t>(word.trace.size());
    const int32_t record[3] = {0, 0, segmentation};
    word.rc.ws_results = record;
    word.rc.trace_box = {1, 1, 2, 2};  // of the word before
    PreprocessTrajectory(&word.rc);
    EXPECT_EQ(word.rc.trace_box.bottom, 300);
    return word.trace[1].x - word.trace[2].x;  // of the first downstroke, 100 units high
  };
  EXPECT_NEAR(lean_left(200, 30, 0), 0, 8);
  EXPECT_NEAR(lean_left(50, 30, 0), 15, 5);  // short words only by half
  EXPECT_NEAR(lean_left(6, 0, 40), -20, 2);  // a given slant counts by half, on this word's box
}

}  // namespace
}  // namespace lowlevel
