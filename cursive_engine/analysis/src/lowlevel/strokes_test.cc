// What drawn letters and marks become. The line is 80 units high and ends at y = 260.
#include <gtest/gtest.h>

#include <sstream>

#include "lowlevel/test_pen.h"
#include "lowlevel/test_word.h"

namespace lowlevel {
namespace {

using Strokes = std::vector<std::vector<PS_point_type>>;

// One drawing and the exact text it must give. Cases that need another language or set of mark
// classes override the last two fields.
struct Case {
  const char* name;
  Strokes strokes;
  const char* string;
  int32_t language = kEnglish;
  uint16_t classes = 1;
};

// Builds a fresh word for each case, so no stroke or setting carries over. The trace puts the
// case's name into a failure message, and EXPECT_EQ lets the remaining cases run.
void Check(const Case& c) {
  SCOPED_TRACE(c.name);
  TestWord word;
  word.rc.language = c.language;
  word.rc.mark_classes = c.classes;
  for (const auto& stroke : c.strokes) word.Stroke(stroke);
  EXPECT_EQ(word.Text(), c.string);
}

// n letters in a row, joined.
std::vector<PS_point_type> E(int n) {
  // All letters are one pen path without a lift. Each spans y = 180 to 260, the full line: the
  // upper arc peaks at 205 - 25 and the lower one bottoms out at 225 + 35. Angles of 180 and 0 are
  // left and right, and -90 is the top, as y grows downwards.
  Pen pen(200, 230);
  for (int x = 200; n > 0; --n, x += 60) {
    pen.To(x, 230).To(x + 40, 205).Arc(x + 20, 205, 22, 25, 0, -180).Arc(x + 25, 225, 27, 35, 180, 30);
  }
  return pen;
}
std::vector<PS_point_type> LoopedL(int n) {
  // Built like E, but the upper arc peaks at 125 - 25 = 100, so the loop rises a full line height
  // above the line.
  Pen pen(200, 230);
  for (int x = 200; n > 0; --n, x += 65) {
    pen.To(x, 232).To(x + 45, 130).Arc(x + 25, 125, 20, 25, 0, -180).Arc(x + 25, 235, 20, 25, 180, 45);
  }
  return pen;
}

// Twice the line height, from 100 down to the end of the line; kI and kNext below fill just the
// line, 60 units apart.
const Pen kStem = Pen(200, 100).To(200, 260);
const Pen kI = Pen(200, 180).To(200, 260);
const Pen kNext = Pen(260, 180).To(260, 260);
// Goes down, back up to (212, 225), then over an arch whose top is at 225 - 45 = 180 and down
// again.
const Pen kArch = Pen(200, 180).To(200, 260).To(212, 225).Arc(230, 225, 18, 45, 180, 360).To(250, 260);

TEST(StrokesTest, Letters) {
  // Several cases come in pairs that differ in one trait. The two u shapes end in a slanted or a
  // retraced downstroke, which turns IU into IU_STK; the two curved stems sweep the same ellipses
  // in opposite directions, giving S_ARC and Z_ARC. In a joined row, only the last letter ends in
  // UDT2_2.
  const Case kCases[] = {
      {"l", {kStem}, "BR IU_BEG ID_END BR"},
      {"n", {kArch}, "BR IU_BEG ID_2 UU_1 ID_END BR"},
      {"u", {Pen(200, 180).Arc(225, 235, 25, 25, 180, 30).To(255, 180).To(270, 260)}, "BR IU_BEG UD_2 IU ID_END BR"},
      {"u, retraced",
       {Pen(200, 180).Arc(225, 235, 25, 25, 180, 0).To(250, 180).To(250, 260)},
       "BR IU_BEG UD_2 IU_STK ID_END BR"},
      {"o", {Pen(230, 180).Arc(230, 220, 30, 40, -90, -450)}, "BR CDL UD2_2 DR2 BR"},
      {"e", {E(1)}, "BR GU UDT2_2 BR"},
      {"eee", {E(3)}, "BR GU UD_2 GU UD_2 GU UDT2_2 BR"},
      {"l with a loop", {LoopedL(1)}, "BR GU UDT2_2 BR"},
      {"lll", {LoopedL(3)}, "BR GU UD_2 GU UD_2 GU UDT2_2 BR"},
      {"z",
       {Pen(200, 180).To(250, 180).To(200, 260).To(250, 260), kStem},
       "BR UUT1_1 AN2 AN1 UDT2_2 BR4 IU_BEG ID_END BR"},
      {"s-shaped stem",
       {Pen(222, 100).Arc(222, 140, 22, 40, -90, -270).Arc(222, 220, 22, 40, -90, 90)},
       "BR IU_BEG S_ARC ID_END BR"},
      {"its mirror image",
       {Pen(222, 100).Arc(222, 140, 22, 40, -90, 90).Arc(222, 220, 22, 40, 270, 90)},
       "BR IU_BEG Z_ARC ID_END BR"},
      {"a stem with a step",
       {Pen(200, 100).To(200, 175).To(235, 172).To(235, 260)},
       "BR IU_BEG AN1 HM AN2 ID_END BR",
       kFrench,
       4},
      {"a narrow v within",
       {Pen(200, 260).To(200, 180).To(212, 260).To(224, 180).To(224, 260)},
       "BR ID_BEG IU_STK ID_2 IU_STK ID_END BR"},
      {"a narrow u within",
       {Pen(200, 260).To(200, 180).Arc(211, 245, 11, 15, 180, 0).To(222, 180).To(222, 260)},
       "BR ID_BEG IU_STK UD_2 IU_STK ID_END BR"},
  };
  for (const Case& c : kCases) Check(c);
}

TEST(StrokesTest, Marks) {
  // Each pair is 12 units apart and 30 high. The first stands left of the stem at 200, the second
  // right of the one at 260.
  const Pen quote1 = Pen(160, 100).To(160, 130), quote2 = Pen(172, 100).To(172, 130);
  const Pen quote3 = Pen(290, 100).To(290, 130), quote4 = Pen(302, 100).To(302, 130);
  // The expected text follows position, not drawing order: the opening quotation marks are drawn
  // after both stems yet come first. The dot at 240 to 244 lies between stems at 200 and 260 and
  // goes before the nearer, second one. Three touches close together give one ST, while the
  // colon's two marks, 55 units apart in height, give two.
  const Case kCases[] = {
      {"t", {kStem, Pen(170, 160).To(230, 160)}, "BR XT_NEAR IU_BEG ID_END BR"},
      {"t in one stroke", {Pen(200, 100).To(200, 260).To(175, 185).To(240, 183)}, "BR IU_BEG ID STR UUT2_1 BR"},
      {"a bar that goes on into an n",
       {kStem, Pen(180, 170).To(250, 170).To(250, 260).To(262, 225).Arc(280, 225, 18, 45, 180, 360).To(300, 260)},
       "BR IU_BEG ID_END BR4 XT_NEAR BR IU_BEG ID_STK UU_1 ID_END BR"},
      {"tt under one bar",
       {kStem, Pen(250, 100).To(250, 260), Pen(180, 160).To(270, 160)},
       "BR XT_NEAR IU_BEG ID_END BR3 XT_NEAR IU_BEG ID_END BR"},
      {"neither bar nor dot", {kStem, Pen(230, 240).To(310, 200)}, "BR IU_BEG ID_END BR IU_BEG ID_END BR"},
      {"a dot nearer to the second stem",
       {kI, kNext, Pen(240, 145).To(244, 150)},
       "BR IU_BEG ID_END BR ST IU_BEG ID_END BR"},
      {"a dot right of the last stem",
       {kStem, Pen(260, 180).To(260, 260), Pen(275, 145).To(276, 150)},
       "BR IU_BEG ID_END BR ST IU_BEG ID_END BR"},
      {"a dot touched down thrice",
       {kI, Pen(198, 145).To(199, 146), Pen(201, 147), Pen(199, 149).To(200, 150)},
       "BR ST IU_BEG ID_END BR"},
      {"colon",
       {kI, Pen(230, 195).To(232, 199), Pen(230, 250).To(232, 254), kNext},
       "BR IU_BEG ID_END BR ST ST BR IU_BEG ID_END BR"},
      {"full stop", {kI, kNext, Pen(290, 256).To(292, 260)}, "BR IU_BEG ID_END BR IU_BEG ID_END BR2 ST BR"},
      {"hyphen", {kI, Pen(215, 222).To(245, 222), kNext}, "BR IU_BEG ID_END BR XT BR IU_BEG ID_END BR"},
      {"quotation marks",
       {kStem, kNext, quote1, quote2, quote3, quote4},
       "BR ST ST BR IU_BEG ID_END BR IU_BEG ID_END BR ST ST BR"},
      {"l'l",
       {kStem, Pen(290, 100).To(290, 260), Pen(246, 100).To(240, 140)},
       "BR IU_BEG ID_END BR ST BR IU_BEG ID_END BR"},
      {"l'i",
       {kStem, Pen(290, 180).To(290, 260), Pen(246, 100).To(240, 140)},
       "BR IU_BEG ID_END BR ST BR IU_BEG ID_END BR",
       kFrench,
       4},
  };
  for (const Case& c : kCases) Check(c);
}

// Side turns are measured in line units.
TEST(StrokesTest, SideTurnsAtEverySize) {
  // The drawing and the expected line grow by the same factor, so the text must stay the same. A
  // limit taken in raw pen units would let the sizes drift apart.
  for (int size : {1, 2, 4}) {
    TestWord word;
    word.rc.exp_line_height = static_cast<int16_t>(80 * size);
    word.rc.exp_baseline = static_cast<int16_t>(260 * size);
    Pen pen(200 * size, 120 * size);
    word.Stroke(pen.To(260 * size, 150 * size).To(215 * size, 180 * size).To(200 * size, 260 * size));
    // These words have no trace, so the size is streamed to show which one failed.
    EXPECT_EQ(word.Text(), "BR UUT1_1 AN3 ID_END BR") << size;
  }
}

}  // namespace
}  // namespace lowlevel
