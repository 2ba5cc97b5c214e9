/*
 * Checks the way from ink to features: which ink is refused, the shape bits, the scaling into the
 * square, the body without its marks, and the measures of turning and straightness. MakeInk builds
 * compact ink, and Extract sends it through Ink2engData and GetFeature, using one shared engData
 * that is filled anew for each character. The last test sets feature points directly, without ink.
 */
#include "common/efeature.h"

#include <gmock/gmock.h>

#include <vector>

namespace umber {
namespace {

using Stroke = std::vector<tagKAVPOINT>;

tagKAVINKC MakeInk(const std::vector<Stroke>& strokes) {
  // Zeroed, so that entry 0 of the stroke ends is the start of the first stroke.
  tagKAVINKC ink{};
  for (const Stroke& stroke : strokes) {
    std::copy(stroke.begin(), stroke.end(), ink.udPoints + ink.nPoints);
    ink.nPoints += static_cast<int32_t>(stroke.size());
    ink.unStrokeEnd[++ink.nStrokes] = static_cast<uint16_t>(ink.nPoints);
  }
  return ink;
}

tagKAVRC Want(uint32_t mode) {
  tagKAVRC rc{};
  rc.nRecogMode = mode;
  return rc;
}

engData data;

std::vector<tagENGFEATURE> Extract(const std::vector<Stroke>& strokes) {
  tagENGFEATURE fet[kMaxCharacterStrokes]{};
  // With signs wanted, dots are accepted as well, so only size or emptiness can fail here.
  EXPECT_TRUE(Ink2engData(Want(kSymbolMode), MakeInk(strokes), data));
  GetFeature(data, fet);
  return {fet, fet + strokes.size()};
}

TEST(Feature, RefusesWhatIsNoCharacter) {
  // Three points and 6 units wide, just within the limits of a dot. The line has as few points but
  // is too wide for one.
  const Stroke dot = {{0, 0}, {3, 3}, {6, 0}};
  const Stroke line = {{0, 0}, {50, 3}, {60, 0}};
  const Stroke longest(498, {1, 1});
  const struct {
    const char* name;
    uint32_t mode;
    std::vector<Stroke> strokes;
    bool good;
  } kCases[] = {
      {"nothing", kSymbolMode, {}, false},
      {"six strokes", kLowerMode, {line, line, line, line, line, line}, true},
      {"seven strokes", kLowerMode, {line, line, line, line, line, line, line}, false},
      {"498 points", kLowerMode, {longest}, true},
      {"499 points", kSymbolMode, {longest, {{2, 2}}}, false},
      {"dots among letters", kLowerMode, {dot, dot}, false},
      {"dots among signs", kLowerMode | kSymbolMode, {dot, dot}, true},
      {"i", kLowerMode, {line, dot}, true},
  };
  for (const auto& c : kCases) {
    EXPECT_EQ(Ink2engData(Want(c.mode), MakeInk(c.strokes), data), c.good) << c.name;
  }
  EXPECT_FALSE(ResampleInk(Want(kLowerMode), MakeInk({line}), data, 25));
  EXPECT_TRUE(ResampleInk(Want(kLowerMode), MakeInk({line}), data, 24));
  EXPECT_EQ(data.udStroke[0].unPoints, 24);
}

TEST(Feature, Shapes) {
  // A level stroke has its middle at 50, which already counts as the lower half: it starts lower
  // left and ends lower right. Two descents give the second down bit, 0x4.
  const struct {
    const char* name;
    Stroke stroke;
    uint16_t shape;
  } kCases[] = {
      {"to the right", {{100, 50}, {400, 50}}, 0x8000 | 0x400 | 0x10 | 0x8},
      {"up to the left", {{300, 300}, {0, 0}}, 0x4000 | 0x100 | 0x80 | 0x8},
      {"down, up, down", {{0, 0}, {50, 300}, {100, 0}, {150, 300}}, 0x1000 | 0x800 | 0x10 | 0x4},
  };
  for (const auto& c : kCases) EXPECT_EQ(Extract({c.stroke})[0].unShape, c.shape) << c.name;
}

// The longer side of the character has the length 100, and its middle stands at 50.
TEST(Feature, CharacterSquare) {
  // The strokes stand 100 apart in a height of 400, so 12.5 to each side of 50; division drops the
  // fraction, which gives 38 and 62.
  const std::vector<tagENGFEATURE> fet = Extract({{{1000, 1000}, {1000, 1400}}, {{1100, 1000}, {1100, 1400}}});
  EXPECT_EQ(fet[0].ucPoints[0], (tagKAVPOINTB{38, 0}));
  EXPECT_EQ(fet[1].ucPoints[11], (tagKAVPOINTB{62, 100}));
}

TEST(Feature, BodyWithoutMarks) {
  const Stroke body1 = {{100, 200}, {100, 400}};
  const Stroke body2 = {{100, 300}, {300, 300}};
  // The mark doubles the character's height, so the body fills only x from 25 to 75 and y from 50
  // to 100.
  const std::vector<tagENGFEATURE> whole = Extract({body1, body2, {{200, 0}, {210, 10}}});
  tagENGFEATURE body[kMaxCharacterStrokes];
  ASSERT_TRUE(ExtractBodyFet(whole.data(), 3, body, 2, 2));
  EXPECT_EQ(body[0].ucPoints[0], (tagKAVPOINTB{0, 0}));
  // The box counts both ends and is 51 units wide, so the last point lands at 50 * 100 / 51 = 98.
  EXPECT_GE(body[0].ucPoints[11].y, 98);
  EXPECT_GE(body[1].ucPoints[11].x, 98);
  EXPECT_FALSE(ExtractBodyFet(whole.data(), 3, body, 0, 2));
  // There is no fourth stroke to leave out, which is refused too.
  EXPECT_FALSE(ExtractBodyFet(whole.data(), 3, body, 3, 3));
}

TEST(Feature, TurnsAndStraightness) {
  const auto make = [](std::vector<uint8_t> heights) {
    tagENGFEATURE fet{};
    for (int i = 0; i < kFeaturePoints; ++i) fet.ucPoints[i] = {static_cast<uint8_t>(9 * i), heights[i]};
    return fet;
  };
  // Falls by 30 and then climbs 10 + 10 + 5 = 25, both above 20. The hook climbs only 10 + 5 = 15,
  // so it has no turn.
  const tagENGFEATURE turn = make({0, 0, 10, 10, 20, 30, 20, 10, 10, 5, 5, 5});
  const tagENGFEATURE hook = make({0, 0, 10, 10, 20, 30, 20, 15, 15, 15, 15, 15});
  EXPECT_EQ(GetYTurnCount(turn), 1);
  EXPECT_EQ(GetYTurnCount(hook), 0);
  // The hook ends lower than it began, and its largest step back up is 10, from 30 to 20.
  EXPECT_TRUE(IsStraightLineX(hook, 10));
  EXPECT_FALSE(IsStraightLineX(hook, 9));
  // x grows by 9 at each point and never goes back, so no tolerance is needed.
  EXPECT_TRUE(IsStraightLineY(hook, 0));
}

}  // namespace
}  // namespace umber
