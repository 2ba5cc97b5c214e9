/*
 * Checks how Analyzer turns ink into pixels: lines into points, strokes into a plain or numbered
 * image, and ink with erasers into per-pixel lists of strokes. Inks come from text through Ink,
 * and results go back to text through Picture, Lists or Text, so a table row holds input and
 * expectation side by side. The last two tests differ: one sets the replayed eraser against a slow
 * one built from ErasePen, the other lets allocations fail. The order of strokes matters
 * throughout, since an eraser takes away only what was drawn before it.
 */
#include <gmock/gmock.h>

#include <random>

#include "hwr/common/analyzer.h"
#include "hwr/common/inktext.h"
#include "support/failing_allocator.h"

namespace kavrin::hwr {
namespace {

using Values = Analyzer::Values;

// Rows from the top, each ended by '/': '.' for 0, else the digit.
template <typename Image>
std::string Picture(const Image& image) {
  std::string text;
  for (int32_t y = 0; y < image.height; ++y, text += '/') {
    for (int32_t x = 0; x < image.width; ++x) {
      const int32_t pixel = image.At(x, y);
      // Works as a digit for values up to 9; a 10 would come out as ':', the character after '9'.
      text += pixel == 0 ? '.' : static_cast<char>('0' + pixel);
    }
  }
  return text;
}

// Each pixel's list, as Text, ended by '/'.
std::string Lists(const Analyzer::PointerImage& image) {
  std::string text;
  // A pixel without a list and one whose list has no text both print as a bare '/', so these
  // strings don't tell them apart.
  for (const Values* list : image.pixels) text += (list == nullptr ? "" : Text(*list)) + '/';
  return text;
}

TEST(AnalyzerDrawingTest, Lines) {
  struct Case {
    int32_t x, y;
    const char* line;
  };
  // The longer axis advances by one per point, the other is rounded. An exact half has already
  // stepped: towards -4,1 the point at x -2 lies at height 0.5 and comes out as 1.
  for (const auto& [x, y, line] : {
           Case{5, 2, "0,0 1,0 2,1 3,1 4,2 5,2"},
           Case{-4, 1, "0,0 -1,0 -2,1 -3,1 -4,1"},
           Case{3, 3, "0,0 1,1 2,2 3,3"},
           Case{-1, -4, "0,0 0,-1 -1,-2 -1,-3 -1,-4"},
           Case{0, 0, "0,0"},
       }) {
    int32_t xs[Analyzer::kMaxDraws];
    int32_t ys[Analyzer::kMaxDraws];
    int32_t length = 0;
    ASSERT_TRUE(Analyzer::Bresenham(0, 0, x, y, xs, ys, length));
    Trace points;
    for (int32_t i = 0; i < length; ++i) points.PushBack({xs[i], ys[i], 0});
    EXPECT_EQ(Text(points), line);
  }
}

TEST(AnalyzerDrawingTest, LongestLine) {
  int32_t xs[Analyzer::kMaxDraws];
  int32_t ys[Analyzer::kMaxDraws];
  int32_t length = 0;
  EXPECT_TRUE(Analyzer::Bresenham(0, 0, 1022, 0, xs, ys, length));
  EXPECT_EQ(length, 1023);
  EXPECT_FALSE(Analyzer::Bresenham(0, 0, 1023, 0, xs, ys, length));
  EXPECT_EQ(length, 1024);
  EXPECT_EQ(Analyzer::BresenhamLen(-2000000000, 0, 2000000000, 0), std::numeric_limits<int32_t>::max());
}

TEST(AnalyzerDrawingTest, DrawsStrokes) {
  constexpr auto kRightward = Analyzer::kIgnoreRightward;
  constexpr auto kNotDown = Analyzer::kIgnoreNotDown;
  constexpr auto kNothing = Analyzer::kIgnoreNothing;
  struct Case {
    const char* ink;
    Analyzer::Ignore ignore;
    int32_t width;
    uint32_t result;
    const char* picture;  // 4 x 3
  };
  // An ignored segment still leaves the stroke's first point, hence the lone 1 for 0,0 3,0 under
  // kRightward. Width 3 reaches one pixel each way and is clipped at the border; widths 2 and 0
  // mark just the point. The step to 2001,1 is too long for one line, so the result is 1 while the
  // pixel at 1,1 stays.
  for (const auto& [ink, ignore, width, result, picture] : {
           Case{"0,0 3,0 | 3,2 1,2 |", kNothing, 1, 0, "1111/..../.111/"},
           Case{"0,0 3,0 | 3,2 1,2 |", kRightward, 1, 0, "1.../..../.111/"},
           Case{"0,0 3,0 | 3,2 3,0 |", kNotDown, 1, 0, "1.../..../...1/"},
           Case{"0,0 0,2 |", kNotDown, 1, 0, "1.../1.../1.../"},
           Case{"0,0 |", kNothing, 3, 0, "11../11../..../"},
           Case{"0,0 |", kNothing, 2, 0, "1.../..../..../"},
           Case{"0,0 |", kNothing, 0, 0, "1.../..../..../"},
           Case{"3,2 |", kNothing, 2147483647, 0, "1111/1111/1111/"},
           Case{"0,0 | 1,1 2001,1 | 3,3 |", kNothing, 1, 1, "1.../.1../..../"},
           // A mark that doesn't end a stroke lifts the pen.
           Case{"| 0,0 1,0 |0 3,0 |", kNothing, 1, 0, "11.1/..../..../"},
           Case{"0,0 | | 2,0 |", kNothing, 1, 0, "1.1./..../..../"},
       }) {
    Trace trace = Ink(ink);
    Analyzer::Image image;
    ASSERT_TRUE(image.Resize(4, 3));
    EXPECT_EQ(Analyzer::DrawTraceToImage(trace, Segment(trace, -1), image, ignore, width), result) << ink;
    EXPECT_EQ(Picture(image), picture) << ink << " ignore " << ignore << " width " << width;
  }
}

// Numbers start at 1 and go on at each closing mark, so the empty stroke uses up 2. The third
// stroke overwrites the 1 at 1,0, and here a stroke closed by |8 is drawn like the others.
TEST(AnalyzerDrawingTest, NumbersStrokes) {
  Trace trace = Ink("0,0 2,0 | | 1,0 1,1 |8 3,1 |");
  Analyzer::IntImage image;
  ASSERT_TRUE(image.Resize(4, 2));
  EXPECT_EQ(Analyzer::DrawTraceToImage(trace, Segment(trace, -1), image, false, 1), kSuccess);
  EXPECT_EQ(Picture(image), "131./.3.4/");
}

TEST(AnalyzerDrawingTest, ReplaysErasing) {
  struct Case {
    const char* ink;
    const char* lists;  // 5 x 1
    const char* counts;
    const char* erased;
  };
  // Lists number strokes from 0, and an eraser takes no number. A stroke over five pixels counts
  // 6: one for its start and five for the line. With 1,0,0 3,0,0 |8 the first square clears x 0 to
  // 2 and the line then clears 3, so 4 entries are erased and the count stays 6.
  for (const auto& [ink, lists, counts, erased] : {
           // One entry however often a stroke passes, but a count each time. Its first point counts twice.
           Case{"0,0 1,0 0,0 | 1,0 |", "0/0 1////", "5 1", "0 0"},
           // The eraser comes down with half-size z + 1 and goes on with z.
           Case{"0,0 4,0 | 1,0,0 3,0,0 |8", "////0/", "6 0", "4 0"},
           Case{"0,0 4,0 | 1,0 3,0 | 1,0,0 |8", "///0 1/0/", "6 4", "3 2"},
           Case{"2,0,9 |8 0,0 4,0 |", "0/0/0/0/0/", "6 0", "0 0"},
           Case{"0,0 4,0 | 4,0,2147483647 4,0,2147483647 |8", "/////", "6 0", "5 0"},
           Case{"0,0 | 1,0 | 2,0 |", "0/1/2///", "1 1", "0 0"},  // one stroke too many for the counts
       }) {
    Trace trace = Ink(ink);
    Analyzer::PointerImage image;
    ASSERT_TRUE(image.Resize(5, 1));
    Values count = Array({0, 0});
    Values erase = Array({0, 0});
    EXPECT_EQ(Analyzer::DrawTraceToImage(trace, Segment(trace, -1), image, false, count, erase), kSuccess);
    EXPECT_EQ(Lists(image), lists) << ink;
    EXPECT_EQ(Text(count), counts) << ink;
    EXPECT_EQ(Text(erase), erased) << ink;
  }
}

// The replay wipes only what an eraser's last square left; that must come to the same as wiping every square.
TEST(AnalyzerDrawingTest, ErasesAsSquareAfterSquare) {
  constexpr int32_t kSize = 24;
  std::mt19937 random(1);
  // Both ends are included: any(-9, 32) takes a remainder by 42. A negative start wraps in the
  // unsigned sum and comes back right in the cast. With the fixed seed, a failing round can be
  // repeated.
  const auto any = [&](int32_t from, int32_t to) {
    return static_cast<int32_t>(from + random() % static_cast<uint32_t>(to - from + 1));
  };
  for (int round = 0; round < 300; ++round) {
    Trace ink;
    // Four times four strokes make 16, the size of the count arrays below.
    for (int i = 0; i < 4; ++i) ink.Append(Ink("0,0 23,23 | 23,0 0,23 | 12,0 12,23 | 0,7 23,7 |"));
    Trace eraser;
    // Positions reach 9 beyond the image on either side, and z goes down to -1, so clipped and
    // negative squares are tried too. The braces evaluate the three calls from left to right,
    // which keeps the sequence fixed.
    for (int i = any(1, 5); i > 0; --i) eraser.PushBack({any(-9, 32), any(-9, 32), any(-1, 6)});
    eraser.PushBack(Trace::Mark(Trace::kEndErase));

    Analyzer::PointerImage slow;
    ASSERT_TRUE(slow.Resize(kSize, kSize));
    Values count;
    count.Resize(16);
    Values slow_erased = count;
    ASSERT_EQ(Analyzer::DrawTraceToImage(ink, Segment(ink, -1), slow, false, count, slow_erased), kSuccess);
    // The reference follows the replay's rule by hand: the first square has half-size z + 1, and
    // the pixels of each further line use the z of the point it leads to.
    EXPECT_EQ(Analyzer::ErasePen(&slow, eraser[0].x, eraser[0].y, eraser[0].z + 1, slow_erased), kSuccess);
    // The bound leaves out the closing mark. An eraser of a single point skips the loop and leaves
    // just the first square.
    for (uint32_t i = 1; i + 1 < eraser.size(); ++i) {
      int32_t xs[Analyzer::kMaxDraws];
      int32_t ys[Analyzer::kMaxDraws];
      int32_t length = 0;
      // Points are at most 41 apart, so the line always fits and the result needs no check.
      Analyzer::Bresenham(eraser[i - 1].x, eraser[i - 1].y, eraser[i].x, eraser[i].y, xs, ys, length);
      for (int32_t k = 0; k < length; ++k) {
        EXPECT_EQ(Analyzer::ErasePen(&slow, xs[k], ys[k], eraser[i].z, slow_erased), kSuccess);
      }
    }

    ink.Append(eraser);
    Analyzer::PointerImage fast;
    ASSERT_TRUE(fast.Resize(kSize, kSize));
    Values erased;
    erased.Resize(16);
    ASSERT_EQ(Analyzer::DrawTraceToImage(ink, Segment(ink, -1), fast, false, count, erased), kSuccess);
    ASSERT_EQ(Lists(fast), Lists(slow)) << Text(eraser);
    ASSERT_EQ(Text(erased), Text(slow_erased)) << Text(eraser);
  }
}

TEST(AnalyzerDrawingTest, LeavesOutPixelsWithoutMemory) {
  const int failures = support::ForEachFailedAllocation([&](int) {
    Analyzer::PointerImage image;
    Values count = Array({0});
    // The failed allocation may be one of the setup's own; then there is nothing to draw on.
    if (!image.Resize(3, 1) || count.empty()) return;
    EXPECT_EQ(Analyzer::DrawPen(&image, 1, 0, 3, 0, count), kSuccess);
    // DrawPen reports success even when a pixel gets no list, but must not count that pixel: with
    // one of the three left null, count[0] has to be 2.
    EXPECT_EQ(3 - std::count(image.pixels.begin(), image.pixels.end(), nullptr), count[0]);
  });
  // Without this bound the test would also pass if no allocation had ever failed.
  EXPECT_GT(failures, 6);
}

}  // namespace
}  // namespace kavrin::hwr
