/*
 * Checks the gesture functions on small pieces of ink written as text, where a bar ends each
 * stroke and y grows downwards. EngineInk turns the text into points, FindStrokes fills the stroke
 * boxes, and the function under test gets both. Two tests walk tables of single strokes; the third
 * needs several strokes at once and also varies the script.
 */
#include "line_engine/character/gestures.h"

#include <gtest/gtest.h>

#include <array>

#include "support/line_model.h"

namespace line_engine {
namespace {

TEST(Gestures, AreStrokesOfCertainShapes) {
  const struct {
    std::string_view ink;
    int gesture;
  } cases[] = {
      {"10,10 10,40 10,70 50,70 110,70 |", kSpace},
      {"10,70 10,40 10,10 50,10 110,10 |", kTab},
      {"110,10 110,40 110,70 50,70 10,70 |", kReturn},
      {"210,20 110,25 10,30 |", kBackspace},
      {"210,20 110,20 10,20 |", kBackspace},
      {"10,20 110,25 210,30 |", kNoGesture},
      {"10,10 10,17 10,25 20,25 25,25 |", kNoGesture},            // too small
      {"10,10 10,70 60,30 110,70 |", kNoGesture},                 // a crooked leg
      {"50,10 10,70 110,70 |", kNoGesture},                       // begins too far right
      {"12,13 10,10 10,40 10,70 50,70 110,70 108,67 |", kSpace},  // hooks
  };
  for (const auto& c : cases) {
    const std::vector<InkPoint> ink = support::EngineInk(c.ink);
    StrokeBox stroke[1];
    // An ASSERT, because the check below relies on stroke[0] having been filled. Its failure ends
    // the whole test, whereas a failed EXPECT goes on to the next row.
    ASSERT_EQ(FindStrokes(ink.data(), stroke), 1);
    EXPECT_EQ(FindStrokeGesture(kChinese, ink.data(), stroke[0]), c.gesture) << c.ink;
  }
}

TEST(Gestures, KnowAnUpwardStroke) {
  const struct {
    std::string_view ink;
    bool upward;
  } cases[] = {
      {"10,50 14,30 12,10 |", true},        {"12,10 14,30 10,50 |", false},
      {"10,50 30,30 12,10 |", false},       {"10,50 |", false},
      {"10,50 12,30 12,34 12,10 |", false},  // turns back
      {"9,48 10,50 12,10 |", true},          // a small hook
  };
  for (const auto& c : cases) {
    const std::vector<InkPoint> ink = support::EngineInk(c.ink);
    StrokeBox stroke[1];
    ASSERT_EQ(FindStrokes(ink.data(), stroke), 1);
    EXPECT_EQ(IsUpwardStroke(ink.data(), stroke[0]), c.upward) << c.ink;
  }
}

TEST(Gestures, KnowAnArchAndBrackets) {
  const auto strokes_of = [](const std::vector<InkPoint>& ink, std::array<StrokeBox, 20>& boxes) {
    return std::span<const StrokeBox>(boxes).first(FindStrokes(ink.data(), boxes));
  };
  // One array serves all the calls and each span points into it, so a span holds good only until
  // the next call.
  std::array<StrokeBox, 20> boxes;
  const auto arch = support::EngineInk("10,100 30,10 50,100 | 60,20 100,90 | 100,20 60,90 |");
  EXPECT_TRUE(IsArchBeforeLetter(arch.data(), strokes_of(arch, boxes)));
  // The same ink with the first stroke upside down, so that only its shape can decide.
  const auto bowl = support::EngineInk("10,10 30,100 50,10 | 60,20 100,90 | 100,20 60,90 |");
  EXPECT_FALSE(IsArchBeforeLetter(bowl.data(), strokes_of(bowl, boxes)));

  const auto inside = support::EngineInk("10,100 10,10 | 200,100 200,10 | 50,40 150,60 |");
  EXPECT_TRUE(IsBetweenBrackets(kThai, inside.data(), strokes_of(inside, boxes)));
  // The last stroke begins at x 5, left of the bracket at x 10. The script alone makes the two
  // results differ.
  const auto beside = support::EngineInk("10,100 10,10 | 200,100 200,10 | 5,40 150,60 |");
  EXPECT_TRUE(IsBetweenBrackets(kChinese, beside.data(), strokes_of(beside, boxes)));
  EXPECT_FALSE(IsBetweenBrackets(kThai, beside.data(), strokes_of(beside, boxes)));
}

}  // namespace
}  // namespace line_engine
