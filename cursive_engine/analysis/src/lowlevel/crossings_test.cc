/*
 * Checks the search for crossings against an exhaustive comparison, on a few plain strokes and on
 * a trace too dense to finish, and then the return of removed angles to the element list. A
 * TestList holds each trace, Cross works on its low_type, and the results are read from the
 * element array or along the linked list. The written words need a font and are skipped without
 * it.
 */
#include <gtest/gtest.h>

#include <random>

#include "common/joined.h"
#include "lowlevel/shapes.h"
#include "lowlevel/steps.h"
#include "lowlevel/test_list.h"

namespace lowlevel {
namespace {

// The search jumps over points. Comparing every step with every other one finds no crossing that it missed.
TEST(CrossingsTest, MissesNone) {
  models::JoinedPen pen;
  if (!pen.ReadFont(models::kScriptFont)) GTEST_SKIP() << models::kScriptFont << " is missing";
  std::minstd_rand random(1);
  int crossings = 0;
  for (int k = 0; k < 50; ++k) {
    std::string text;
    while (text.size() < 8) text += static_cast<char>('a' + (random() >> 8) % 26);
    std::vector<PS_point_type> trace;
    for (const auto& [x, y] : pen.Write(text, {.x_height = kLineUnits, .baseline = kBaseLine}).points) {
      trace.push_back({static_cast<int16_t>(x), static_cast<int16_t>(y)});
    }
    TestList list;
    list.SetTrace(trace);
    ASSERT_EQ(Cross(&list.low), 0);
    const low_type& low = list.low;
    const int16_t *x = low.x, *y = low.y;
    for (int i = 1; i + 1 < low.n_points; ++i) {
      // Within a stroke Cross begins 9 points back, so steps closer than 10 points aren't asked
      // for.
      for (int j = 1; j < i - 9; ++j) {
        if (IsLift(&low, i) || IsLift(&low, i + 1) || IsLift(&low, j) || IsLift(&low, j + 1)) continue;
        if (!is_cross(x[i], y[i], x[i + 1], y[i + 1], x[j], y[j], x[j + 1], y[j + 1])) continue;
        ++crossings;
        const auto holds = [](const SPEC_TYPE& e, int p) { return e.first <= p + 1 && p <= e.last; };
        bool found = false;
        // Pairs follow the head from index 1 on, later pass first, so e must hold i and e + 1 must
        // hold j.
        for (int e = 1; e + 1 < low.specl_len; e += 2) found |= holds(low.specl[e], i) && holds(low.specl[e + 1], j);
        EXPECT_TRUE(found) << text << " at " << x[i] << "," << y[i];
      }
    }
  }
  // Without this the test would also pass on words that never cross themselves.
  EXPECT_GT(crossings, 300);
}

// The stroke that returns on its own line passes IsRetrace and becomes a STICK. The last two
// strokes run 40 units apart, a squared distance of 1600 against a limit of 98, so nothing is
// recorded.
TEST(CrossingsTest, Kinds) {
  const struct {
    std::vector<std::vector<PS_point_type>> strokes;
    const char* list;
  } kCases[] = {
      {{{{100, 10134}, {160, 10214}}, {{160, 10134}, {100, 10214}}}, "CROSS CROSS"},
      {{{{100, 10200}, {160, 10080}, {110, 10080}, {170, 10200}}}, "CROSS CROSS"},
      {{{{100, 10134}, {100, 10214}, {100, 10134}}}, "STICK STICK"},
      {{{{100, 10134}, {100, 10214}}, {{140, 10134}, {140, 10214}}}, ""},
  };
  for (const auto& [strokes, expected] : kCases) {
    TestList list;
    for (const auto& stroke : strokes) list.Stroke(stroke);
    ASSERT_EQ(Cross(&list.low), 0);
    std::string marks;
    for (const SPEC_TYPE* e = list.low.specl->next; e && list.low.specl_len > 1; e = e->next) {
      marks += marks.empty() ? "" : " ";
      marks += e->mark == CROSS ? "CROSS" : e->mark == STICK ? "STICK" : "?";
    }
    EXPECT_EQ(marks, expected);
  }
}

// As when somebody blackens a word: it would take a hundred times as long as any word.
TEST(CrossingsTest, GivesUpAPenThatGoesToAndFro) {
  std::minstd_rand random(1);
  std::vector<PS_point_type> trace = {{0, kPenLift}};
  for (int i = 0; i < 3000; ++i) {
    // Runs go right and back over ten columns: i = 9 and i = 10 both give 9. A run lies one unit
    // below the last, far less than the shake of up to 23, so they stay entangled.
    const int x = i / 10 % 2 == 0 ? i % 10 : 9 - i % 10;
    const auto shake = static_cast<int>((random() >> 8) % 24);
    trace.push_back({static_cast<int16_t>(1000 + 20 * x), static_cast<int16_t>(10100 + i / 10 + shake)});
  }
  trace.push_back({0, kPenLift});
  TestList list;
  list.SetTrace(trace);
  EXPECT_EQ(Cross(&list.low), 1);
}

// An angle that is still in the list isn't put back: that would make the list a ring.
TEST(RestoreTest, PassesOverWhatIsLinked) {
  TestList list;
  list.Stroke({{100, 10134}, {200, 10214}});
  list.Read("BEG.IU 1-3 @1 4, ANGLE 10-14 @12, ANGLE 12-15 @13, CROSS.GU 8-20 @9 4, END.ID 30-32 @32 9");
  SPEC_TYPE* specl = list.low.specl;
  specl[2].extra = specl[3].extra = 0x43;
  DelFromSPECLList(specl + 3);
  // The first round puts back 12-15, which was taken out; the second finds both angles linked and
  // must change nothing.
  for (int i = 0; i < 2; ++i) {
    Restore_AN(&list.low, specl + 4, 3, 1);
    ASSERT_TRUE(IsListSound(&list.low));
    EXPECT_EQ(list.Text(),
              "BEG.IU 1-3 @1 4, ANGLE 10-14 @12, CROSS.GU 8-20 @9 4, ANGLE.AN1 12-15 @13 6, END.ID 30-32 @32 9");
  }
}

}  // namespace
}  // namespace lowlevel
