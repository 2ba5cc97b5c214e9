/*
 * Checks the order in which GetRecoStrokes returns strokes. Each test fills a CInkData stroke by
 * stroke and compares the returned indices with an order known beforehand. Random pages of joined
 * writing cover the ordinary case, small hand-made pages cover tails, commas and dots, and a table
 * covers the conditions under which strokes aren't sorted at all.
 */
#include <gmock/gmock.h>

#include <random>
#include <string>

#include "cursive/inkdata.h"

namespace cursive {
namespace {

// A piece of joined writing: waves of small letters, now and then a long one.
std::vector<POINTS> Writing(float left, float base, int letters, std::mt19937* random) {
  // A letter is 20 units wide and has eight points 2.5 apart, rising for four steps and falling
  // for four. The random part moves each point down by 0 to 4, so no two waves are quite alike.
  std::vector<POINTS> points;
  for (int i = 0; i < letters; ++i) {
    const float top = (*random)() % 5 == 0 ? 70 : 35;
    for (int k = 0; k < 8; ++k) {
      const float height = k < 4 ? top * k / 4 : top * (8 - k) / 4;
      points.push_back({left + 20.0f * i + 2.5f * k, base - height + (*random)() % 5});
    }
  }
  return points;
}

// Pages of one to three lines, written in any order. Each word has one to three strokes side by side.
TEST(RecoStrokesTest, AreInTheOrderOfReading) {
  // The fixed seed makes a failing page come up again on the next run.
  std::mt19937 random(1);
  for (int page = 0; page < 300; ++page) {
    std::vector<std::vector<POINTS>> strokes;
    const int lines = 1 + page % 3;
    for (int line = 0; line < lines; ++line) {
      float left = 20;
      for (int word = 0; word < 4; ++word, left += 30) {
        for (int i = random() % 3; i >= 0; --i) {
          const int letters = 1 + random() % 4;
          // Lines can't overlap: the first reaches from 30 to 104 at most, and the second begins
          // no higher than 140.
          strokes.push_back(Writing(left, 100.0f + 110 * line, letters, &random));
          left += 20 * letters + 5;
        }
      }
    }
    std::vector<int> order(strokes.size());
    for (size_t i = 0; i < order.size(); ++i) order[i] = static_cast<int>(i);
    // order[i] is the place in reading of the stroke added as number i. Shuffled by hand, because
    // the results of std::shuffle differ between libraries while those of mt19937 don't.
    for (size_t i = order.size(); i > 1; --i) std::swap(order[i - 1], order[random() % i]);
    CInkData ink;
    for (int i : order) {
      ink.AddPointsToStroke(ink.AddNewStroke(2, 0), strokes[i].data(), static_cast<int>(strokes[i].size()));
    }

    std::vector<int> read;
    for (const reco_stroke_type& stroke : ink.GetRecoStrokes(true, false)) read.push_back(order[stroke.stroke]);
    // Sorted, the places are 0, 1, 2 and so on, so equality also shows that no stroke is missing
    // or returned twice.
    std::sort(order.begin(), order.end());
    ASSERT_EQ(read, order) << "page " << page;
  }
}

TEST(RecoStrokesTest, TailsAndDotsStayInTheirLine) {
  struct Stroke {
    float left, top, bottom;
  };
  // In the order of reading.
  const std::vector<Stroke> kPages[] = {
      // "l,gl,"
      {{0, 10, 50}, {20, 46, 51}, {40, 30, 70}, {60, 10, 50}, {80, 46, 51}},
      // "lgx" and below it "ixy", whose dot comes first
      {{0, 10, 50}, {20, 30, 70}, {40, 30, 50}, {0, 112, 114}, {0, 130, 150}, {20, 130, 150}, {40, 130, 170}},
  };
  for (const auto& page : kPages) {
    CInkData ink;
    std::vector<int> expected, read;
    for (const auto& [left, top, bottom] : page) {
      const POINTS points[] = {{left, top}, {left + 9, bottom}};
      expected.push_back(ink.AddNewStroke(1, 0));
      ink.AddPointsToStroke(expected.back(), points, 2);
    }
    for (const auto& stroke : ink.GetRecoStrokes(true, false)) read.push_back(stroke.stroke);
    EXPECT_EQ(read, expected);
  }
}

TEST(RecoStrokesTest, FewOrFlatStrokesStayInTheirOrder) {
  struct Case {
    const char* name;
    int strokes, tall, limit;
    std::string order;
  };
  // Sorting needs four strokes, two of them tall. A flat one from 10 to 11 is 3 high with its
  // margins and doesn't count as tall. The limit applies before that, so two of five are too few.
  for (const Case& c : {Case{"three", 3, 3, 0, "0 1 2 "},
                        {"four", 4, 4, 0, "3 2 1 0 "},
                        {"flat", 5, 1, 0, "0 1 2 3 4 "},
                        {"two of five", 5, 5, 2, "0 1 "}}) {
    CInkData ink;
    for (int i = 0; i < c.strokes; ++i) {
      // Each stroke lies further left than the one before, so sorting shows as a reversed order.
      const float x = 100.0f - 20 * i;
      const POINTS points[] = {{x, 10}, {x + 5, i < c.tall ? 40.0f : 11.0f}};
      ink.AddPointsToStroke(ink.AddNewStroke(1, 0), points, 2);
    }
    ink.AddNewStroke(1, 0, CVStroke::kSelected);  // can't be recognised
    std::string order;
    for (const auto& stroke : ink.GetRecoStrokes(true, false, c.limit)) order += std::to_string(stroke.stroke) + " ";
    EXPECT_EQ(order, c.order) << c.name;
  }
}

}  // namespace
}  // namespace cursive
