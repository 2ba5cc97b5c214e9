// Marks written after a joined word get to their letters.
#include <gmock/gmock.h>

#include <random>

#include "common/joined.h"
#include "lowlevel/test_pen.h"
#include "lowlevel/test_word.h"

namespace lowlevel {
namespace {

// Each test has the pen write a word as one trace, with the late marks behind the last letter,
// then compares point ranges: those the pen notes for a letter against those that the elements of
// the analysed list carry.
class LateMarksTest : public testing::Test {
 protected:
  void SetUp() override {
    if (!pen_.ReadFont(models::kScriptFont)) GTEST_SKIP() << models::kScriptFont << " is missing";
  }

  // The trace gets one point for each of joined_.points, pen lifts included, so an index into
  // joined_ also serves for the trace and for first and last of the elements.
  void Write(const std::string& text, TestWord* word) {
    joined_ = pen_.Write(text, {});
    word->rc.exp_line_height = static_cast<int16_t>(joined_.x_height);
    word->rc.exp_baseline = static_cast<int16_t>(joined_.baseline);
    word->trace.clear();
    for (const auto& [x, y] : joined_.points) word->trace.push_back({static_cast<int16_t>(x), static_cast<int16_t>(y)});
  }

  // Whether the mark with these points stands beside one of the letter's elements. A break may part them from a bar.
  static bool StandsBeside(const xrdata_type& xr, int first, int last, const models::JoinedWord::Range& letter) {
    const auto is_mark = [&](int i) { return GetXrMovable(&xr.elements[i]) || xr.elements[i].type == X_ST_CED; };
    for (int i = 1; i < xr.count; ++i) {
      const xrd_el_type& mark = xr.elements[i];
      // One point of slack at both ends lets an element take in the pen lifts around its mark.
      if (!is_mark(i) || mark.first < first - 1 || mark.last > last + 1) continue;
      for (int way : {-1, 1}) {
        int k = i + way;
        while (k > 0 && k < xr.count && (is_mark(k) || (way < 0 && xr.elements[k].type == X_BR4))) k += way;
        // Leftward the walk also passes X_BR4; to the right a break ends it, and that side then
        // doesn't count.
        if (k <= 0 || k >= xr.count || X_IsBreak(&xr.elements[k])) continue;
        if (xr.elements[k].last >= letter.first && xr.elements[k].first <= letter.last) return true;
      }
    }
    return false;
  }

  models::JoinedPen pen_;
  models::JoinedWord joined_;
};

TEST_F(LateMarksTest, DotsAndBars) {
  constexpr char kMarked[] = "ijt";
  std::minstd_rand random(5);
  int dots = 0, bars = 0, good_dots = 0, good_bars = 0;
  for (int k = 0; k < 150; ++k) {
    std::string text;
    while (text.size() < 6) {
      // The second choice gives a to w, so x with its own late stroke never appears and each mark
      // belongs to an i, j or t.
      text += (random() >> 8) % 2 ? kMarked[(random() >> 8) % 3] : static_cast<char>('a' + (random() >> 8) % 23);
    }
    TestWord word;
    Write(text, &word);
    ASSERT_EQ(word.Analyze(), 0);
    int at = joined_.letters.back().last + 2;  // the first mark's first point
    for (size_t i = 0; i < text.size(); ++i) {
      if (text[i] != 'i' && text[i] != 'j' && text[i] != 't') continue;
      int last = at;
      while (joined_.points[last + 1].y >= 0) ++last;
      const bool good = StandsBeside(word.xrdata, at, last, joined_.letters[i]);
      const bool bar = text[i] == 't';
      ++(bar ? bars : dots);
      (bar ? good_bars : good_dots) += good;
      // Marks follow in the order of their letters, with one lift between them: a mark at 90 to 95
      // has its lift at 96, and the next mark starts at 97.
      at = last + 2;
    }
  }
  // Some marks may miss their letter: of 200 dots 180 must get there, of 200 bars 190.
  EXPECT_GE(good_dots * 100, dots * 90);
  EXPECT_GE(good_bars * 100, bars * 95);
}

TEST_F(LateMarksTest, SecondStrokeOfX) {
  TestWord word;
  Write("exam", &word);
  EXPECT_THAT(word.Text(), testing::StartsWith("BR GU UD_2 UU_1 UD_2 BR4 UUT2_2 UDT1_1 BR GU"));
  // Near the word's end, and when another mark follows.
  for (const char* text : {"axe", "next", "taxi", "text"}) {
    Write(text, &word);
    ASSERT_EQ(word.Analyze(), 0);
    // An ID or UD has to come behind the moved stroke, so one left at the end of the list fails.
    EXPECT_THAT(word.Text(), testing::ContainsRegex("BR4 UUT2_2 UDT1_1 BR .*(ID|UD)")) << text;
  }
}

TEST_F(LateMarksTest, Accents) {
  using Strokes = std::vector<std::vector<PS_point_type>>;
  // Strokes stand right of the letter's middle and above (-) or below the writing line's foot at 600.
  const Strokes dots = {Pen(-15, 470).To(-12, 476), Pen(15, 470).To(18, 476)}, dash = {Pen(-20, 474).To(20, 470)},
                ring = {Pen(0, 452).Arc(0, 465, 13, 13, -90, 270)}, cedilla = {Pen(0, 605).To(12, 620).To(-4, 640)};
  const struct {
    const char* word;
    int letter;
    int32_t language;
    uint16_t classes;
    const Strokes& strokes;
  } kCases[] = {{"handle", 1, kGerman, 2, dots},      {"handle", 1, kGerman, 2, dash},
                {"handle", 1, kSwedish, 9, ring},     {"louder", 1, kGerman, 2, dots},
                {"blunder", 2, kFinnish, 9, dots},    {"handle", 1, kDanish, 9, ring},
                {"francais", 4, kFrench, 4, cedilla}, {"francais", 4, kPortuguese, 15, cedilla},
                {"facade", 2, kFrench, 4, cedilla},   {"moca", 2, kPortuguese, 15, cedilla}};
  for (const auto& [text, letter, language, classes, strokes] : kCases) {
    SCOPED_TRACE(std::string(text) + " " + std::to_string(language));
    TestWord word;
    Write(text, &word);
    word.rc.language = language;
    word.rc.mark_classes = classes;
    const models::JoinedWord::Range range = joined_.letters[letter];
    int left = INT16_MAX, right = 0;
    for (int i = range.first; i <= range.last; ++i) {
      left = std::min(left, joined_.points[i].x);
      right = std::max(right, joined_.points[i].x);
    }
    for (std::vector<PS_point_type> stroke : strokes) {
      // The strokes are drawn around x 0 and only their x is shifted: for a letter from 100 to 140
      // the middle is 120, and a dot from -15 to -12 lands on 105 to 108.
      for (PS_point_type& p : stroke) p.x = static_cast<int16_t>(p.x + (left + right) / 2);
      const int first = static_cast<int>(word.trace.size());
      word.Stroke(stroke);
      const int last = static_cast<int>(word.trace.size()) - 2;
      // The analysis runs after each stroke, so the first of two dots has to find its letter alone
      // and the second with both in the trace.
      ASSERT_EQ(word.Analyze(), 0);
      EXPECT_TRUE(StandsBeside(word.xrdata, first, last, range)) << XrText(word.xrdata);
    }
  }
}

}  // namespace
}  // namespace lowlevel
