/*
 * Checks the character features against tables of small strokes. Strokes turns a compact text into
 * points. The stroke cases then call FeatureManager::Run with an id and an empty parameter, while
 * Check builds a whole Ink with strokes, raw strokes, box and shapes and fills the search block
 * from point indexes. A value is compared only where a row expects success. The last two tests
 * cover failing allocations and the list of feature ids.
 */
#include <gtest/gtest.h>

#include <cstdio>
#include <sstream>
#include <string>

#include "hwr/apexor/character_features.h"
#include "hwr/apexor/feature_manager.h"
#include "support/failing_allocator.h"

namespace SCRB {
namespace {

// Strokes from a text like "10,10 3,1*10 -1,1*19 | 0,0": a start, then steps, each as often as it says.
vector<Ink::Stroke> Strokes(const std::string& text) {
  vector<Ink::Stroke> strokes;
  std::istringstream all(text);
  for (std::string part; std::getline(all, part, '|');) {
    Ink::Stroke stroke;
    std::istringstream words(part);
    // The position restarts at 0,0 for each stroke, so the first word is an absolute start: in
    // "0,0 30,0 | 5,100" the second stroke is the point (5,100), not (35,100).
    int x = 0, y = 0;
    for (std::string word; words >> word;) {
      int dx = 0, dy = 0, count = 1;
      // Without "*n" sscanf fills only two fields and `count` keeps its 1. "3,1*10" adds ten
      // points, each 3 further in x and 1 in y.
      std::sscanf(word.c_str(), "%d,%d*%d", &dx, &dy, &count);
      while (count-- > 0) {
        x += dx;
        y += dy;
        // Coordinates are unsigned 16 bit, so a text must not step below 0, or the point wraps
        // round to the far end.
        stroke.m_points.push_back({static_cast<uint16_t>(x), static_cast<uint16_t>(y)});
      }
    }
    strokes.push_back(stroke);
  }
  return strokes;
}

// One row for a feature that needs nothing but a stroke. `name` only labels a failure, and `value`
// is ignored unless `code` is kSuccess.
struct StrokeCase {
  uint32_t id;
  const char* name;
  const char* stroke;
  int32_t value;
  uint32_t code = kSuccess;
};

// The start is a point too: 29 steps make 30 points, x 0 to 29.
constexpr char kLevel[] = "0,50 1,0*29";
constexpr char kUpright[] = "10,10 0,1*5";
constexpr char kDot[] = "7,9";
// y grows downward, so the corner at point 20, (30,30), is the lowest place and the largest y.
constexpr char kV[] = "10,10 1,1*20 1,-1*19";
// Leftmost at point 10, (30,20); from there x rises to 49.
constexpr char kTurnsRight[] = "60,10 -3,1*10 1,1*19";
// The largest y, 70, comes at point 10 of 40, so the way back up is the longer part.
constexpr char kEarlyBottom[] = "10,10 1,6*10 1,-2*29";
// The smallest y, 20, is at point 5 and the largest, 70, at point 10.
constexpr char kTopThenBottom[] = "10,40 1,-4*5 1,10*5 1,-1*9";
// The other order: the largest y, 60, is at point 5 and the smallest, 30, at point 10.
constexpr char kBottomThenTop[] = "10,40 1,4*5 1,-6*5 1,1*9";
// Turns at point 6 (y 40) and at point 11 (y 15), and ends at point 17 with y 45. Ranges and
// limits in the later tables depend on these numbers, so a change here shifts many rows.
constexpr char kDownUpDown[] = "10,10 1,5*6 1,-5*5 1,5*6";
// The last step runs down x 20 from y 10 to y 30 and crosses the side at y 20, drawn here from
// right to left. kRightwardLoop draws that side from left to right, so its loop turns the other
// way.
constexpr char kLeftwardLoop[] = "0,0 10,0 20,20 -20,0 10,-10 0,20";
constexpr char kRightwardLoop[] = "0,0 10,0 0,20 20,0 -10,-10 0,20";

// APointSize expects 100 per point, so kLevel's 30 points give 3000. One stroke that goes out and
// back stands under both curve senses and expects 500 from each. XPeakPlus expects -981 from a
// line that only moves right and from one that only moves left, as neither turns back in x.
const StrokeCase kStrokeCases[] = {
    {0x8000, "FitlinePeakDiff", "0,0 1,1*2 1,-1*2", 10},
    {0x8000, "FitlinePeakDiff", kUpright, 655350},
    {0x8001, "FitlinePeakAngle", kV, -10},
    {0x8001, "FitlinePeakAngle", kDot, 481},
    {0x8002, "AngleofStartEndPoint", kLevel, 0},
    {0x8002, "AngleofStartEndPoint", kUpright, 1000},
    {0x8003, "StartPointPosVerti", kLevel, 500},
    {0x8004, "StartPointPosHoriz", kTurnsRight, 300},
    {0x8005, "EndPointPos", kLevel, 1000},
    {0x8005, "EndPointPos", kV, 366},
    {0x8005, "EndPointPos", "0,0 1,0*3", 0},
    {0x8006, "FirstAvgQslope", kLevel, 500},
    {0x8006, "FirstAvgQslope", "9,0 -1,0*5", -519},
    {0x8006, "FirstAvgQslope", "0,0 1,0*2", 0, kNotApplicable},
    {0x8007, "CurveClockWise", "10,10 2,0*4 -2,0*9", 500},
    {0x8007, "CurveClockWise", "10,10 2,0*2", 1000},
    {0x8007, "CurveClockWise", "10,10 2,0", 0, kNotApplicable},
    {0x801A, "CurveCounterClockWise", "10,10 2,0*4 -2,0*9", 500},
    {0x8008, "XPeakPlus", "10,10 3,1*10 -1,1*19", -155},
    {0x8008, "XPeakPlus", "40,10 -1,1*29", -981},
    {0x8008, "XPeakPlus", kLevel, -981},
    {0x8009, "XPeakMinus", kTurnsRight, -155},
    {0x8009, "XPeakMinus", kLevel, -981},
    {0x8009, "XPeakMinus", "9,0 -1,0*4 1,0*5", -981},
    {0x800A, "XPeakMinusSolo", "60,10 -3,1*8 1,1*6 -3,1*8 1,1*12", -155},
    {0x800A, "XPeakMinusSolo", kTurnsRight, -981},
    {0x800B, "YPeakPlus", kV, -10},
    {0x800C, "YPeakMinus", "10,60 1,-3*10 1,1*19", -155},
    {0x800D, "StartAngle", kLevel, 981},
    {0x800D, "StartAngle", "0,0 1,0 0,1", -736},
    {0x800E, "EndAngle", kLevel, 981},
    {0x800E, "EndAngle", "0,0 1,0", 981},
    {0x800F, "YConvexCave", kTopThenBottom, 0},
    {0x800F, "YConvexCave", kBottomThenTop, -1000},
    {0x800F, "YConvexCave", "0,40 0,-4*5 0,10*5 0,-1*9", -1000},
    {0x8010, "YConvexCaveAngle", kTopThenBottom, -528},
    {0x8010, "YConvexCaveAngle", kUpright, 250},
    {0x8011, "YConcave", kEarlyBottom, 200},
    {0x8011, "YConcave", kV, -1000},
    {0x8012, "YConcaveAngle", kEarlyBottom, 450},
    {0x8012, "YConcaveAngle", kUpright, 0},
    {0x8017, "YConcaveVex", kBottomThenTop, -400},
    {0x8018, "YConcaveVexAngle", kBottomThenTop, -450},
    {0x8018, "YConcaveVexAngle", kUpright, 0, kStateMissing},
    {0x8019, "XPeakCount", "10,10 1,1*7 -1,1*4 1,1*4 -1,1*10", 150},
    {0x8019, "XPeakCount", kLevel, 0},
    {0x801B, "StartSlopeSummation", "9,0 -1,0*2 -1,1 -1,0*2", 400},
    {0x801C, "FHXDiffRatio", "10,10 10,2 4,8 -4,8 -8,2 1,0*5", -462},
    {0x801C, "FHXDiffRatio", "12,8 -2,2 10,2 4,8 -12,10 1,0*5", -462},
    {0x801C, "FHXDiffRatio", kLevel, 0, kNotApplicable},
    {0x801D, "HMinAng", "10,10 2,0*4 0,2*3 -1,0*12", -500},
    {0x801D, "HMinAng", kLevel, -1000},
    {0x801E, "BHPeakAngle", kDownUpDown, -382},
    {0x801E, "BHPeakAngle", kLevel, 0, kNotApplicable},
    {0x801F, "BHPeakArea", kDownUpDown, 40},
    {0x8020, "APointSize", kLevel, 3000},
    {0x8021, "AAreaSizeRatioByPoint", "0,0 10,0 0,10 -10,0", 50},
    {0x8021, "AAreaSizeRatioByPoint", "0,0 10,0", 0},
    {0x8022, "AIsIntersectCW", kLeftwardLoop, 20},
    {0x8022, "AIsIntersectCW", kRightwardLoop, -1000},
    {0x8023, "AIsIntersectCCW", kRightwardLoop, 20},
    {0x8023, "AIsIntersectCCW", kLeftwardLoop, -1000},
};

TEST(Feature, MeasuresAStroke) {
  for (const StrokeCase& c : kStrokeCases) {
    Ink ink;
    ink.m_strokes = Strokes(c.stroke);
    int32_t value = 0;
    EXPECT_EQ(FeatureManager::Run({.id = c.id, .param = {}}, ink, 0, &value), c.code) << c.name << ": " << c.stroke;
    if (c.code == kSuccess) {
      EXPECT_EQ(value, c.value) << c.name << ": " << c.stroke;
    }
    // The ink holds exactly one stroke, so stroke 1 is past the end whatever the feature.
    EXPECT_EQ(FeatureManager::Run({.id = c.id, .param = {}}, ink, 1, &value), kNotApplicable) << c.name;
  }
}

// These two features are called directly, without FeatureManager. They answer 1000 for yes and
// -1000 for no; the single point of kDot is a no as well, not an error.
TEST(Feature, MeasuresTheCornersOfLetterA) {
  const struct {
    ResultCode (*feature)(const Ink::Stroke& stroke, int32_t* value);
    const char* stroke;
    int32_t value;
  } cases[] = {
      {Feature_AIsXPeakMinus, "60,10 -3,1*10 3,1*9", 1000},
      {Feature_AIsXPeakMinus, kLevel, -1000},
      {Feature_AIsXPeakMinus, "5,5 -3,0 3,0", -1000},
      {Feature_AIsYPeakMinus, "10,10 1,5*8 1,-3*5 1,3*6", 1000},
      {Feature_AIsYPeakMinus, kLevel, -1000},
      {Feature_AIsYPeakMinus, kDot, -1000},
  };
  for (const auto& c : cases) {
    int32_t value = 0;
    // The vector from Strokes is a temporary that lives until the end of this statement, long
    // enough for the reference the feature receives.
    EXPECT_EQ(c.feature(Strokes(c.stroke)[0], &value), kSuccess) << c.stroke;
    EXPECT_EQ(value, c.value) << c.stroke;
  }
}

using Words = std::array<uint16_t, 4>;

// No point index is negative, so -1 is free to ask for a crossing in InkCase::points.
constexpr int kCrossingPoint = -1;

// One row for a feature that reads more than a bare stroke. The defaults describe an ink with a
// box but without strokes or shapes, so a row names only what matters to it.
struct InkCase {
  const char* name;
  uint32_t id;
  Words words;
  int32_t value;
  uint32_t code = kSuccess;
  const char* strokes = "";
  const char* raw = "";          // the strokes as written
  // At most four, because SearchPoint has room for four items.
  std::vector<int> points = {};  // what the search block asks for, by index
  uint16_t stroke = 0;
  // Left, top, right, bottom. The centre is x 20 and y 40, which the centre rows expect as 200 and
  // 400, and as 600 for both together.
  tagRect box = {10, 20, 30, 60};
  std::vector<uint16_t> shapes = {};  // types; a shape's first point is (3, 4)
};

void Check(const InkCase& c) {
  Ink ink;
  // An empty text gives no strokes at all, not one empty stroke.
  ink.m_strokes = Strokes(c.strokes);
  ink.m_rawStrokes = Strokes(c.raw);
  ink.m_box = c.box;
  for (uint16_t type : c.shapes) {
    Shape shape;
    shape.m_type = type;
    shape.m_points.push_back({3, 4});
    ink.m_shapes.push_back(shape);
  }
  FeatureSet set{.id = c.id, .param = {.search = {}, .words = c.words}};
  for (size_t i = 0; i < c.points.size(); ++i) {
    // Kind 2 hits every point, so its hit number n is point n, and the default mode 0 takes it by
    // that number.
    constexpr uint16_t kIndex = 2, kIntersect = 11;
    const bool crossing = c.points[i] == kCrossingPoint;
    // The cast turns kCrossingPoint into index 65535. That has no effect in the rows that use it,
    // since their stroke has no crossing to choose from.
    set.param.search.items[i] = {.kind = crossing ? kIntersect : kIndex, .index = static_cast<uint16_t>(c.points[i])};
  }
  // A row that expects 77 with kSuccess shows that the feature succeeded and left the value alone.
  constexpr int32_t kBefore = 77;
  int32_t value = kBefore;
  EXPECT_EQ(FeatureManager::Run(set, ink, c.stroke, &value), c.code) << c.name;
  if (c.code == kSuccess) {
    EXPECT_EQ(value, c.value) << c.name;
  }
}

// Three sides of a square of 10 by 10. Start and end are 10 apart, so the area of 100 divided by
// the chord gives the 10 of "area by chord".
constexpr char kSquare[] = "0,0 10,0 0,10 -10,0";
// Ends where it starts, so the chord has length 0 and can't serve as a divisor.
constexpr char kClosed[] = "0,0 10,0 0,10 -10,0 0,-10";
// x grows by 20 and y falls by 15. The distance rows expect ten times 20, -15, the sum 35 and the
// signed sum 5.
constexpr char kStep[] = "10,20 20,-15";
// The last step, (20,0) to (0,20), cuts the first one at (10,10). A range from point 1 on lacks
// the first step and therefore the crossing.
constexpr char kCrossing[] = "0,0 20,20 10,0 -10,-20 -20,20";

// Ranges include both ends: the maximum at point 6 is found in 6 to 11 but not in 7 to 11, and the
// minimum at point 11 is found in 7 to 11.
TEST(Feature, MeasuresBetweenChosenPoints) {
  // kDownUpDown drops by 25, from 40 to 15. In a box 200 wide that is more than 10 % (20) but less
  // than 15 % (30), hence the opposite answers. Over the whole stroke one maximum counts 100, and
  // with the minimum it is 200; the end at y 45 doesn't count, as nothing falls after it.
  const InkCase cases[] = {
      {"angle", 0, {}, 245, 0, "0,0 10,10", "", {0, 1}},
      {"angle of the saved stroke", 0, {1}, 981, 0, "0,0 10,10", "9,0 -9,0", {0, 1}},
      {"angle of three points", 0, {}, 0, kDegenerate, kSquare, "", {0, 1, 2}},
      {"angle without a saved stroke", 0, {1}, 0, kNotApplicable, kSquare, "", {0, 1}},
      {"angle without a crossing", 0, {}, 0, kDegenerate, kSquare, "", {0, kCrossingPoint}},
      {"area without a crossing", 3, {}, 0, 0, kSquare, "", {0, kCrossingPoint}},
      {"corner", 10, {}, -981, 0, "0,0 10,0*2", "", {0, 1, 2}},
      {"maximum at the range's start", 1, {1, 0, 0, 5}, 1000, 0, kDownUpDown, "", {6, 11}},
      {"maximum before the range", 1, {1, 0, 0, 5}, -1000, 0, kDownUpDown, "", {7, 11}},
      {"minimum", 1, {1, 1, 0, 5}, 1000, 0, kDownUpDown, "", {7, 11}},
      {"minimum beyond 10 % of the width", 1, {1, 1, 1, 10}, 1000, 0, "", kDownUpDown, {7, 11}, 0, {0, 0, 200, 0}},
      {"minimum within 15 % of the width", 1, {1, 1, 1, 15}, -1000, 0, "", kDownUpDown, {7, 11}, 0, {0, 0, 200, 0}},
      {"dot", 1, {0, 2}, 1000, 0, "", "", {}, 9, {}, {Shape::kHeadLine, Shape::kDot}},
      {"no dot", 1, {0, 2}, -1000, 0, "", "", {}, 9, {}, {Shape::kHeadLine}},
      {"crossing", 1, {0, 3}, 1000, 0, kCrossing, "", {0, 4}},
      {"no crossing", 1, {0, 3}, -1000, 0, kCrossing, "", {1, 4}},
      {"existence with one point", 1, {0, 3}, 0, kNotApplicable, kCrossing, "", {1}},
      {"existence of something else", 1, {0, 4}, 77, 0, kCrossing, "", {0, 4}},
      {"distance along x", 2, {0, 0}, 200, 0, kStep, "", {0, 1}},
      {"signed distance along y", 2, {1, 1}, -150, 0, kStep, "", {0, 1}},
      {"distance", 2, {2, 0}, 350, 0, kStep, "", {0, 1}},
      {"signed distance", 2, {2, 1}, 50, 0, kStep, "", {0, 1}},
      {"unknown distance", 2, {3, 0}, -10, 0, kStep, "", {0, 1}},
      {"area", 3, {}, 100, 0, kSquare, "", {0, 3}},
      {"area of one step", 3, {}, 0, 0, kSquare, "", {0, 1}},
      {"negative area", 3, {0, 3}, 0, 0, kSquare, "", {0, 3}},
      {"area by chord", 3, {0, 0, 1}, 10, 0, "", kSquare, {0, 3}},
      {"area without a chord", 3, {0, 0, 1}, 200, 0, "", kClosed, {0, 4}},
      {"maxima", 4, {1, 0, 0, 10}, 100, 0, kDownUpDown, "", {0, 17}},
      {"maxima and minima", 4, {1, 2, 0, 10}, 200, 0, kDownUpDown, "", {0, 17}},
      {"peaks of one point", 4, {1, 2, 0, 10}, 0, kDegenerate, kDownUpDown, "", {3, 3}},
      {"peaks of three points: the value before stays", 4, {1, 2, 0, 10}, 77, 0, kDownUpDown, "", {0, 1, 2}},
      {"straight way", 5, {}, 1000, 0, kLevel, "", {0, 29}},
      {"way of two chords", 5, {}, 0, 0, "0,0 15,0 -5,0", "", {0, 2}},
      {"way of turning steps", 5, {1, 1}, 0, 0, "", kSquare, {0, 3}},
      {"no steps of that sense", 5, {2, 1}, 1000, 0, kSquare, "", {0, 3}},
      {"curvature without points", 5, {}, 0, kNotFound, kSquare},
      {"bulge", 9, {}, 80, 0, "0,0 5,8 5,-8", "", {0, 2}},
      {"bulge to the other side", 9, {}, 0, 0, "0,8 5,-8 5,8", "", {0, 2}},
      {"bulge without a chord", 9, {}, 0, 0, kClosed, "", {0, 4}},
  };
  for (const InkCase& c : cases) Check(c);
}

// Ink of 30 by 100 expects -300 and ink of 100 by 30 expects 300: the shorter side over the
// longer, negative when tall. The broad digit's box of 200 by 50 gives 25, its height in percent
// of its width.
TEST(Feature, MeasuresTheWholeInk) {
  // Without a box the centre still succeeds, with ten times 65535, while the vertical place
  // answers kNotApplicable.
  constexpr tagRect kNoBox = {kUnset, kUnset, kUnset, kUnset};
  // In the leg rows the first stroke's lowest point is at y 40, and the share of the leg below it
  // decides. A leg from 30 to 55 has 15 of 25 below and expects 1000; one from 25 to 52 has 12 of
  // 27 below and expects -1000.
  const InkCase cases[] = {
      {"x centre", 6, {0}, 200},
      {"y centre", 6, {1}, 400},
      {"both centres", 6, {2}, 600},
      {"unknown centre", 6, {3}, 0, kDegenerate},
      {"centre without a box", 6, {0}, 655350, 0, "", "", {}, 0, kNoBox},
      {"vertical place", 0x8014, {}, 400},
      {"vertical place without a box", 0x8014, {}, 0, kNotApplicable, "", "", {}, 0, kNoBox},
      {"tall", 8, {}, -300, 0, "", "0,0 30,0 | 5,100"},
      {"wide", 8, {}, 300, 0, "", "0,0 100,30"},
      {"upright", 8, {}, -4000, 0, "", "9,0 0,40"},
      {"dots", 0x8016, {}, 200, 0, "", "", {}, 0, {}, {Shape::kDot, Shape::kHeadLine, Shape::kDot}},
      {"dot's place", 0x8013, {}, 7, 0, "", "", {}, 0, {}, {Shape::kDot}},
      {"no dot's place", 0x8013, {}, -1000},
      {"head line", 0x8015, {}, 1000, 0, "", "", {}, 0, {}, {Shape::kDot, Shape::kHeadLine}},
      {"nothing split off", 0x8015, {}, -1000},
      {"dots only", 0x8015, {}, 0, kNotApplicable, "", "", {}, 0, {}, {Shape::kDot}},
      {"unknown script case", 7, {0, 1, 1}, 0, kDegenerate},
      {"digit, slim", 7, {0, 1, 4}, 1000, 0, "", "", {}, 0, {0, 0, 20, 300}},
      {"digit, broad", 7, {0, 1, 4}, 25, 0, "", "", {}, 0, {0, 0, 200, 50}},
      {"digit without a box", 7, {0, 1, 4}, 0, kInvalidArgument, "", "", {}, 0, kNoBox},
      {"digit, pen set down below the top", 7, {0, 1, 5}, 100, 0, "", "0,40 1,1"},
      {"digit, pen set down on top", 7, {0, 1, 5}, 1000, 0, "", "0,20 1,1"},
      {"digit of two strokes", 7, {0, 1, 5}, 0, kInvalidArgument, "", "0,40 1,1 | 0,40 1,1"},
      {"height", 7, {0, 4, 2}, 200},
      {"start beside the stroke before", 7, {0, 6, 1}, 20, 0, "0,0 10,0 | 12,3 1,1", "", {}, 1},
      {"no stroke before", 7, {0, 6, 1}, 0, kDegenerate, "0,0 10,0 | 12,3 1,1", "", {}, 0},
      {"leg below the roof", 7, {0, 4, 3}, 1000, 0, "40,0 -40,40 | 5,50 0,50"},
      {"leg beside the roof", 7, {0, 4, 3}, -1000, 0, "40,0 -40,40 | 5,20 0,15"},
      {"leg hardly below", 7, {0, 4, 3}, -1000, 0, "40,0 -40,40 | 5,20 0,28"},
      {"long leg", 7, {0, 4, 3}, 1000, 0, "40,0 -40,40 | 5,20 0,42"},
      {"leg mostly below", 7, {0, 4, 3}, 1000, 0, "40,0 -40,40 | 5,30 0,25"},
      {"leg mostly beside", 7, {0, 4, 3}, -1000, 0, "40,0 -40,40 | 5,25 0,27"},
      {"near leg, long", 7, {0, 4, 3}, 1000, 0, "40,0 -40,40 | 5,5 0,55"},
      {"near leg, middle", 7, {0, 4, 3}, 0, 0, "40,0 -40,40 | 5,50 0,-45"},
      {"near leg, short", 7, {0, 4, 3}, -1000, 0, "40,0 -40,40 | 5,5 0,15"},
      {"far leg", 7, {0, 4, 3}, -1000, 0, "40,0 -40,40 | 60,5 0,45"},
      {"roof without a leg", 7, {0, 4, 3}, 0, kDegenerate, "40,0 -40,40"},
  };
  for (const InkCase& c : cases) Check(c);
}

// The ink and the feature set are built before the first failure, so their own allocations are not
// among those that fail.
TEST(Feature, SaysWhenItHasNoMemory) {
  Ink ink;
  ink.m_strokes = Strokes(kSquare);
  FeatureSet area{.id = 3, .param = {}};
  area.param.search.items[0] = {.kind = 2, .index = 0};
  area.param.search.items[1] = {.kind = 2, .index = 3};
  std::vector<uint32_t> results;
  support::ForEachFailedAllocation([&](int) {
    int32_t value = 0;
    results.push_back(FeatureManager::Run(area, ink, 0, &value));
  });
  // The last allocation is that of the stretch that is measured.
  ASSERT_GT(results.size(), 2u);
  // The last entry belongs to the run in which nothing failed, so the one before it lost the final
  // allocation.
  EXPECT_EQ(results[results.size() - 2], kObjectMissing);
}

// Positions run from 0 to 49, so 50 is the first one refused. Position 48 lists an id that
// GetObject refuses: being listed doesn't mean that there is an object behind the id. Id 10, the
// corner, takes three points.
TEST(FeatureManager, ListsTheFeatures) {
  int32_t size = 0;
  EXPECT_EQ(FeatureManager::GetFeatureSize(&size), kSuccess);
  EXPECT_EQ(size, 50);
  uint32_t id = 0;
  EXPECT_EQ(FeatureManager::GetFeatureID(50, &id), kOutOfRange);
  EXPECT_EQ(FeatureManager::GetFeatureID(48, &id), kSuccess);
  EXPECT_EQ(id, 0xF002u);
  const Feature* feature = nullptr;
  EXPECT_EQ(FeatureManager::GetObject(id, &feature), kOutOfRange);
  uint16_t count = 0;
  EXPECT_EQ(FeatureManager::GetPointSize(10, &count), kSuccess);
  EXPECT_EQ(count, 3);
}

}  // namespace
}  // namespace SCRB
