/*
 * Draws strokes as test ink and checks which gesture code comes back. Recognize resets the shared
 * engine state and passes a fresh request with nothing but a mode, so a result depends on the ink,
 * that mode and the user's character set, which the reset leaves alone. Turn makes slanted and
 * scaled copies of one drawing. The last test uses no ink: it fills feature points by hand and
 * asks GestureConfirm directly.
 */
#include "common/gesture.h"

#include <gmock/gmock.h>

#include <array>
#include <cmath>
#include <numbers>

#include "common/charclass.h"
#include "common/state.h"
#include "common/testink.h"

namespace umber {
namespace {

// Turned by some degrees.
TestStroke Turn(TestStroke line, double degrees, double scale) {
  const double angle = degrees * std::numbers::pi / 180;
  for (auto& [x, y] : line) {
    // Both new coordinates need the old x, so the scaled point is copied before x is overwritten.
    // The turn is about the origin: {300, 0} at 20 degrees and scale 1 goes to about {282, 103}.
    const TestPoint old = {x * scale, y * scale};
    x = old.x * std::cos(angle) - old.y * std::sin(angle);
    y = old.x * std::sin(angle) + old.y * std::cos(angle);
  }
  return line;
}

int Recognize(const tagKAVINK& ink, uint32_t mode = kGestureMode) {
  engine.Reset();
  tagKAVRC rc{};
  rc.nRecogMode = mode;
  return RecognizeGesture(rc, ink);
}

TEST(Gesture, Codes) {
  const struct {
    const char* name;
    TestStroke line;
    int code;
  } kCases[] = {
      {"right", {{0, 0}, {300, 0}}, kSpaceGesture},
      {"left", {{300, 0}, {0, 0}}, kBackspaceGesture},
      {"down, left", {{200, 0}, {200, 200}, {0, 200}}, kEnterGesture},
      {"down, a little left", {{100, 0}, {100, 300}, {0, 300}}, kEnterGesture},
      {"a little down, left", {{300, 0}, {300, 120}, {0, 120}}, kEnterGesture},
      {"flat V", {{0, 0}, {150, 80}, {300, 0}}, kMergeGesture},
      {"flat V from the right", {{300, 0}, {150, 80}, {0, 0}}, kMergeGesture},
      {"steep V", {{0, 0}, {80, 300}, {160, 0}}, kMergeGesture},
      {"V with a hook and a long arm", {{-20, 30}, {0, 0}, {90, 250}, {220, -60}}, kMergeGesture},
      {"down", {{0, 0}, {0, 300}}, kDownGesture},
      {"right, up", {{0, 200}, {200, 200}, {200, 0}}, kCornerGesture},
      {"scribble", {{0, 80}, {300, 60}, {0, 110}, {290, 130}, {30, 40}}, kDeleteGesture},
      {"scribble of many lines",
       {{0, 40}, {200, 0}, {15, 60}, {190, 20}, {0, 80}, {200, 40}, {10, 15}, {185, 70}},
       kDeleteGesture},
      {"zigzag that doesn't cross", {{0, 0}, {300, 30}, {0, 60}, {300, 90}, {0, 120}}, kNoGesture},
      {"up", {{0, 300}, {0, 0}}, 1},
      {"circle", {{150, 0}, {40, 40}, {0, 150}, {40, 260}, {150, 300}, {260, 260}, {300, 150}, {260, 40}, {150, 0}}, 0},
  };
  for (const auto& c : kCases) {
    // Five angles by three sizes make fifteen readings of a row. At scale 0.2 a line of 300 is 60
    // long and must still count.
    for (const int degrees : {-20, -5, 0, 5, 20}) {
      for (const double scale : {0.2, 1.0, 3.0}) {
        EXPECT_EQ(Recognize(DrawTestInk({Turn(c.line, degrees, scale)})), c.code)
            << c.name << " " << degrees << " " << scale;
      }
    }
  }
  const TestStroke right = {{0, 0}, {300, 0}};
  // Two strokes are no gesture, even where one of them alone is a space.
  EXPECT_EQ(Recognize(DrawTestInk({right, right})), kNoGesture);
  EXPECT_EQ(Recognize(DrawTestInk({{{0, 0}, {13, 13}}})), kNoGesture) << "dot";
  EXPECT_EQ(Recognize(DrawTestInk({right}), kLetterModes), kNoGesture);
}

TEST(Gesture, BesideLetters) {
  // Taller than wide, 300 to 160, this V could be meant as a letter, so wanted small letters take
  // it from the gestures. The flat one, 300 wide and 80 high, stays a gesture beside them.
  const tagKAVINK steep = DrawTestInk({{{0, 0}, {80, 300}, {160, 0}}});
  const tagKAVINK flat = DrawTestInk({{{0, 0}, {150, 80}, {300, 0}}});
  EXPECT_EQ(Recognize(steep, kGestureMode | kUnicodeOutput | kLowerMode), kNoGesture);
  EXPECT_EQ(Recognize(steep, kGestureMode | kUnicodeOutput | kHangulMode), kMergeGesture);
  EXPECT_EQ(Recognize(flat, kGestureMode | kUnicodeOutput | kLowerMode), kMergeGesture);
}

TEST(Gesture, InArabicScripts) {
  const tagKAVINK enter = DrawTestInk({{{200, 0}, {200, 200}, {0, 200}}});
  // The first arm leans by 50 over a height of 200, about 14 degrees. Plain gesture mode accepts
  // that; beside kArabicMode the arm has to be upright.
  const tagKAVINK slanted_enter = DrawTestInk({{{150, 0}, {200, 200}, {0, 200}}});
  const tagKAVINK up_left = DrawTestInk({{{200, 200}, {200, 0}, {0, 0}}});
  EXPECT_EQ(Recognize(enter, kGestureMode | kArabicMode), kEnterGesture);
  EXPECT_EQ(Recognize(slanted_enter), kEnterGesture);
  EXPECT_EQ(Recognize(slanted_enter, kGestureMode | kArabicMode), kNoGesture);
  EXPECT_EQ(Recognize(up_left), 3);
  EXPECT_EQ(Recognize(up_left, kGestureMode | kArabicMode), kNoGesture);
}

// Who names the gestures that may come gets poorer matches, too.
TEST(Gesture, ChosenByTheUser) {
  const tagKAVINK slope = DrawTestInk({{{300, 250}, {0, 0}}});
  EXPECT_EQ(Recognize(slope), kNoGesture);
  // The set outlives the engine.Reset() in Recognize, so it is emptied before the checks and later
  // tests start without one.
  SetUserCharSet(u"\x08");
  const int chosen = Recognize(slope);
  SetUserCharSet(u"\x0d");
  const int other = Recognize(slope);
  SetUserCharSet({});
  EXPECT_EQ(chosen, kBackspaceGesture);
  EXPECT_EQ(other, kNoGesture);
}

TEST(Gesture, ShapesOfArrowsAndArcs) {
  using Points = std::array<tagKAVPOINTB, kFeaturePoints>;
  const auto make = [](int degrees, int step) {  // an arc that begins in a direction
    Points points;
    for (int i = 0; i < kFeaturePoints; ++i) {
      const double angle = (degrees + step * i) * std::numbers::pi / 180;
      // Cosine and sine keep the coordinates within 0 to 100, which fits a uint8_t. y grows
      // downwards: 90 degrees is {50, 100}, the lowest point, and 180 degrees is {0, 50}, the
      // leftmost.
      points[i] = {static_cast<uint8_t>(50 + 50 * std::cos(angle)), static_cast<uint8_t>(50 + 50 * std::sin(angle))};
    }
    return points;
  };
  Points level;
  Points upright;
  for (uint8_t i = 0; i < kFeaturePoints; ++i) {
    level[i] = {static_cast<uint8_t>(9 * i), 50};
    upright[i] = {50, static_cast<uint8_t>(9 * i)};
  }
  const Points left_arc = make(90, 16);  // from below, over the left, to the top
  const Points upper_arc = make(180, 16);
  const Points ring = make(0, 32);
  const struct {
    char16_t code;
    Points good, bad;
  } kCases[] = {
      {0x2191, upright, left_arc},       {0x2192, level, upper_arc},        {0x2006, left_arc, upright},
      {0x2007, upper_arc, level},        {0x207d, left_arc, ring},          {0x25e0, upper_arc, ring},
      {kDownGesture, upright, left_arc}, {kSpaceGesture, level, upper_arc},
  };
  for (const auto& c : kCases) {
    tagENGFEATURE fet{};
    std::copy(c.good.begin(), c.good.end(), fet.ucPoints);
    // No ink was converted here, so the height that belongs to the points is set by hand.
    engine._cvtData.nHeight = 100;
    // The plus turns the char16_t into an int, which the stream prints as a hexadecimal number.
    EXPECT_EQ(GestureConfirm(c.code, 0, fet), c.code) << std::hex << +c.code;
    std::copy(c.bad.begin(), c.bad.end(), fet.ucPoints);
    EXPECT_EQ(GestureConfirm(c.code, 0, fet), kNoGesture) << std::hex << +c.code;
  }
}

}  // namespace
}  // namespace umber
