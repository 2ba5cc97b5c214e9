#include "hwr/common/inkrows.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <random>

#include "hwr/common/analyzer.h"

namespace kavrin::hwr {
namespace {

struct Line {
  int32_t x0, y0, x1, y1;
};

constexpr int32_t kColumns = 23;
constexpr int32_t kRows = 17;

std::vector<int32_t> CountSpans(const std::vector<Line>& lines, int32_t width) {
  InkRows ink(kColumns, kRows, width);
  for (const Line& l : lines) {
    // Lines that go on from each other are drawn in one go.
    if (&l == lines.data() || l.x0 != (&l)[-1].x1 || l.y0 != (&l)[-1].y1) ink.MoveTo(l.x0, l.y0);
    EXPECT_TRUE(ink.LineTo(l.x1, l.y1));
  }
  Analyzer::Values counts;
  EXPECT_TRUE(ink.Count(counts));
  return {counts.begin(), counts.end()};
}

// The same by drawing.
std::vector<int32_t> CountPixels(const std::vector<Line>& lines, int32_t width) {
  Analyzer::Image image;
  image.Resize(kColumns, kRows);
  int32_t xs[Analyzer::kMaxDraws], ys[Analyzer::kMaxDraws];
  for (const Line& l : lines) {
    int32_t length;
    EXPECT_TRUE(Analyzer::Bresenham(l.x0, l.y0, l.x1, l.y1, xs, ys, length));
    for (int32_t i = 0; i < length; ++i) Analyzer::DrawPen(&image, xs[i], ys[i], width);
  }
  std::vector<int32_t> counts;
  for (int32_t y = 0; y < kRows; ++y) counts.push_back(std::count(&image.At(0, y), &image.At(0, y) + kColumns, 1));
  return counts;
}

TEST(InkRowsTest, CountsWhatAPenDraws) {
  std::mt19937 random(1);
  // Some points lie outside of the image.
  const auto draw = [&](int32_t size) { return static_cast<int32_t>(random() % (size + 20)) - 10; };
  // The last number makes the counter unite its spans.
  for (const int count : {1, 2, 5, 30, 20000}) {
    for (int repeat = 0; repeat < (count > 100 ? 1 : 300); ++repeat) {
      std::vector<Line> lines;
      for (int i = 0; i < count; ++i) {
        lines.push_back({draw(kColumns), draw(kRows), draw(kColumns), draw(kRows)});
        if (i % 5 != 0) lines[i].x0 = lines[i - 1].x1, lines[i].y0 = lines[i - 1].y1;
      }
      for (const int32_t width : {-3, 0, 1, 2, 3, 6, 40}) {
        ASSERT_EQ(CountSpans(lines, width), CountPixels(lines, width))
            << count << " lines, the first " << lines[0].x0 << "," << lines[0].y0 << " " << lines[0].x1 << ","
            << lines[0].y1 << ", width " << width;
      }
    }
  }
}

// Every slope, and the longest lines.
TEST(InkRowsTest, DrawsTheLinesOfBresenham) {
  constexpr int32_t kLongest = Analyzer::kMaxDraws - 2;
  int32_t xs[Analyzer::kMaxDraws], ys[Analyzer::kMaxDraws];
  const auto check = [&](int32_t x, int32_t y) {
    InkRows ink(kLongest + 1, kLongest + 1, 1);
    ink.MoveTo(0, 0);
    ASSERT_TRUE(ink.LineTo(x, y));
    Analyzer::Values counts;
    ASSERT_TRUE(ink.Count(counts));
    int32_t length;
    Analyzer::Bresenham(0, 0, x, y, xs, ys, length);
    for (int32_t i = 0; i < length; ++i) --counts[ys[i]];
    ASSERT_TRUE(std::all_of(counts.begin(), counts.end(), [](int32_t count) { return count == 0; })) << x << "," << y;
  };
  for (int32_t x = 0; x <= 40; ++x) {
    for (int32_t y = 0; y <= 40; ++y) check(x, y);
  }
  for (int32_t i = 0; i <= kLongest; ++i) {
    check(kLongest, i);
    check(i, kLongest);
  }
  EXPECT_FALSE(InkRows(9, 9, 1).LineTo(kLongest + 1, 0));
}

}  // namespace
}  // namespace kavrin::hwr
