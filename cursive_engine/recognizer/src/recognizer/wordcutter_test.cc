/*
 * Draws artificial ink and checks how WordCutter, RateGap and Session divide it into words. Arches
 * and Flat make strokes whose edges are known exactly, so a case can set its gaps to the unit, and
 * Words turns the state of a cutter into a short text to compare. Strokes go in through Add, and
 * Finish closes the ink; one test also looks at the words in between, while the last is still
 * open. The Session test compares stroke numbers only, not what was read.
 */
#include "recognizer/wordcutter.h"

#include <gtest/gtest.h>

#include <string>

#include "recognizer/gapnet.h"
#include "recognizer/session.h"

namespace recognizer {
namespace {

using Stroke = std::vector<StrokePoint>;

// Letters like "m", 80 high, their tops `lean` farther to the right per 100 units of height.
Stroke Arches(int left, int count, int y = 600, int lean = 0) {
  Stroke stroke;
  for (int i = 0; i <= count * 8; ++i) {
    // The heights of an arch run 0, 20, 40, 60, 80, 60, 40, 20, so it takes eight steps, or 64
    // units. Six arches from 500 end at 884.
    const int height = (i % 8 < 4 ? i % 4 : 4 - i % 4) * 20;
    stroke.push_back({left + i * 8 + height * lean / 100, y - height});
  }
  return stroke;
}
Stroke Flat(int left, int right, int y) {
  Stroke stroke;
  for (int x = left; x <= right; x += 5) stroke.push_back({x, y});
  return stroke;
}

// The strokes of each word, with "-" behind a divided one and "?" behind an open one. "/" parts lines.
std::string Words(const WordCutter& cutter) {
  std::string text;
  int line = 0;
  for (const CutWord& word : cutter.words()) {
    if (!text.empty()) text += word.line == line ? " " : " / ";
    line = word.line;
    // The numbers run together without a blank, so this is clear only for inks of at most ten
    // strokes.
    for (const int stroke : word.strokes) text += std::to_string(stroke);
    if (word.hyphen) text += '-';
    if (word.open) text += '?';
  }
  return text;
}

// Strokes are numbered as they come but words stand by place, hence "1 0" when the right one is
// written first. A gap of 11 units (884 to 895) stays within a word, one of 116 (884 to 1000)
// parts two. After the point that ends at 668, a figure at 734 still belongs to the number, while
// one at 934 begins a word.
TEST(WordCutterTest, CutsLinesAndWords) {
  const struct {
    Strokes strokes;
    std::string words;
  } cases[] = {
      {{}, ""},
      {{Arches(500, 6)}, "0"},
      {{Arches(500, 6), Arches(1000, 6)}, "0 1"},
      {{Arches(500, 6), Arches(895, 6), Arches(1400, 6)}, "01 2"},
      {{Arches(1000, 6), Arches(500, 6)}, "1 0"},
      // Dots and bars that were written late.
      {{Arches(500, 6), Arches(1000, 6), {{600, 480}, {602, 482}}, Flat(1100, 1160, 500)}, "02 13"},
      {{Arches(500, 6, 600, 60), Arches(1000, 6, 600, 60), Flat(1130, 1190, 500)}, "0 12"},
      // And hooks below.
      {{Arches(500, 12), Flat(500, 530, 530), {{610, 624}, {622, 636}, {606, 648}}}, "012"},
      {{Arches(500, 6), Arches(1000, 6), Arches(500, 6, 800), Arches(1000, 6, 800)}, "0 1 / 2 3"},
      {{Arches(500, 6), Arches(1000, 6), Flat(1400, 1450, 560), Arches(500, 6, 800)}, "0 12- / 3"},
      // Figures around a point, and words.
      {{Arches(500, 1), Arches(590, 1), {{664, 595}, {668, 600}}, Arches(734, 1), Arches(824, 1)}, "01234"},
      {{Arches(500, 1), Arches(590, 1), {{664, 595}, {668, 600}}, Arches(934, 1), Arches(1024, 1)}, "012 34"},
      {{{{500, 600}}}, "0"},
  };
  for (const auto& c : cases) {
    // A cutter remembers the writer from ink to ink, so a shared one would let earlier cases sway
    // later ones.
    WordCutter cutter;
    for (const Stroke& stroke : c.strokes) EXPECT_TRUE(cutter.Add(stroke));
    cutter.Finish();
    EXPECT_EQ(Words(cutter), c.words);
  }
}

TEST(WordCutterTest, KeepsWhatWasTakenWhileTheLineGoesOn) {
  WordCutter cutter;
  cutter.set_settings({.margin = 3});
  cutter.Add(Arches(500, 6));
  EXPECT_EQ(Words(cutter), "0?");
  cutter.Add(Arches(1000, 8));
  EXPECT_EQ(Words(cutter), "0 1?");
  cutter.Take(0);
  // This dot lies over stroke 0 and would join it, as in the table above. But that word has been
  // taken and mustn't change, so stroke 2 turns up in no word.
  cutter.Add({{{600, 480}, {602, 482}}});
  cutter.Add(Arches(1600, 6));
  cutter.Finish();
  EXPECT_EQ(Words(cutter), "0 1 3");
}

TEST(WordCutterTest, MeasuresTheSlantAndRemembersTheWriter) {
  WordCutter cutter;
  // All calls share one cutter. An Add after Finish begins a new ink, so the first word is that of
  // the stroke just given.
  const auto slant = [&](const Stroke& stroke) {
    cutter.Add(stroke);
    cutter.Finish();
    return cutter.words()[0].slant;
  };
  const Stroke dot = {{500, 600}};
  const int upright = slant(Arches(500, 12));
  const int leaning = slant(Arches(500, 12, 600, 50));
  EXPECT_GT(leaning, upright + 30);
  EXPECT_EQ(slant(dot), 0);
  // After four inks the cutter knows how the writer writes.
  for (int i = 0; i < 4; ++i) slant(Arches(500, 12, 600, 50));
  // A dot has no slant of its own. It got 0 before, and now gets what the writer's other inks
  // showed.
  EXPECT_NEAR(slant(dot), leaning, 5);
}

// Among narrow gaps a wide one parts words, and among wide ones it doesn't.
TEST(GapNetTest, ComparesAGapWithItsLine) {
  const auto rate = [](float width, float others) {
    GapFeatures gap = {};
    gap[kGapWidth] = gap[kGapWhite] = gap[kGapWhole] = width;
    gap[kWhiteAmongLetters] = 0.3f;
    gap[kLetterWidth] = 0.8f;
    gap[kLetterCount] = 0.3f;
    gap[kLetterDistance] = 0.8f;
    gap[kMedianGap] = gap[kWideGap] = gap[kMeanOfOthers] = gap[kWidestOther] = others;
    gap[kGapsToALetter] = 0.5f;
    // Only a gap wider than the others gets the full 1 here; an equal one gets 0.1.
    gap[kWayToWiderLeft] = gap[kWayToWiderRight] = width > others ? 1 : 0.1f;
    gap[kWhiteToHeight] = width * gap[kLetterDistance];
    gap[kInkLeft] = gap[kInkRight] = 0.2f;
    return RateGap(gap);
  };
  EXPECT_GT(rate(1.5f, 0.2f), 50);
  EXPECT_LT(rate(0.2f, 0.2f), -kSureGap);
  EXPECT_LT(rate(0.5f, 0.5f), 0);
}

TEST(SessionTest, CutsInkOfAnySize) {
  const struct {
    Strokes strokes;
    // An empty stroke makes no word but keeps its number, so the strokes behind it are 1 and 2.
    // The last case puts two points so far apart that their distance doesn't fit into 32 bits.
    std::vector<std::vector<int>> words;
  } cases[] = {
      {{{}}, {}},
      {{{}, Arches(500, 6), Arches(1000, 6)}, {{1}, {2}}},
      // The divided word is one.
      {{Arches(500, 6), Flat(900, 950, 560), Arches(500, 6, 800), Arches(1000, 6, 800)}, {{0, 1, 2}, {3}}},
      {{{{INT32_MIN, INT32_MIN}}, {{INT32_MAX, INT32_MAX}}}, {{0}, {1}}},
  };
  for (const auto& c : cases) {
    Session session(lowlevel::kEnglish);
    std::vector<std::vector<int>> words;
    for (const Word& word : session.Recognize(c.strokes)) words.push_back(word.strokes);
    EXPECT_EQ(words, c.words);
  }
}

}  // namespace
}  // namespace recognizer
