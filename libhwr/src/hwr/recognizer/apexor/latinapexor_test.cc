#include "hwr/recognizer/apexor/latinapexor.h"

#include <gtest/gtest.h>

#include "hwr/recognizer/apexor/testcell.h"

namespace kavrin::hwr {
namespace {

constexpr int32_t kMain = MainSub::kMain;
constexpr int32_t kSub = MainSub::kSub;

TEST(LatinApexor, ChecksAccentsAndPunctuation) {
  const struct {
    char16_t letter;
    TestCell cell;
    int32_t score;  // of 1000
  } cases[] = {
      {u'a', {}, 1000},
      {u'é', {.strokes = {kMain, kSub}}, 900},
      {u'é', {.strokes = {kMain, kSub | MainSub::kRising}}, 1000},
      {u'ấ', {.strokes = {kMain, kSub | MainSub::kOneTop}}, 1000},  // one of its two marks is enough
      {u'č', {.strokes = {kMain, kSub | MainSub::kOneBottom}}, 1000},
      {u'č', {.strokes = {kMain, kSub | MainSub::kOneTop}}, 900},
      {u'!', {}, 500},
      {u'!', {.strokes = {kMain, kSub}}, 1000},
      {u'"', {}, 1000},
      {u'"', {.strokes = {kSub, kSub | MainSub::kAbove}}, 900},
      {u'\'', {}, 900},
      {u'\'', {.strokes = {kMain | MainSub::kAbove}}, 810},
      {u'\'', {.strokes = {kMain, kMain}}, 500},
      {u',', {}, 1000},
      {u',', {.strokes = {kMain | MainSub::kBelow}, .points = 11}, 900},
      {u',', {.strokes = {kMain, kMain}}, 500},
      {u'.', {.strokes = {kMain | MainSub::kBelow}}, 900},
      {u'.', {.strokes = {kMain | MainSub::kBelow}, .points = 11}, 810},
      {u'.', {.strokes = {kMain, kMain}, .points = 11}, 450},
      {u'-', {}, 900},
      {u'-', {.strokes = {kMain | MainSub::kHorizontal}}, 1000},
      {u':', {}, 500},
      {u':', {.strokes = {kMain, kMain}}, 1000},
      {u';', {.strokes = {kMain, kMain, kMain}}, 500},
      // Lower than half of the normalising value.
      {u'l', {.bottom = 49}, 500},
      {u'l', {.bottom = 50}, 1000},
      {u'(', {.bottom = 49}, 500},
      {u'a', {.bottom = 49}, 1000},
      {u'a', {.penalty = 20}, 800},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(PostProcess(LatinApexor(nullptr), c.cell, c.letter, 1000), c.score)
        << testing::PrintToString(c.letter) << " in case " << &c - cases;
  }
}

TEST(LatinApexor, TellsCapitalsBySize) {
  // The small letters reach from 100 to 200.
  const struct {
    const char* what;
    TestCell cell;
    const char* results;
  } cases[] = {
      {"big", {.top = 95, .bottom = 200, .corpus_line = 100}, "P:1000 O:1000 p:800 o:800"},
      {"small", {.top = 140, .bottom = 200, .corpus_line = 100}, "p:1000 o:1000 P:800 O:800"},
      {"in between", {.top = 120, .bottom = 200, .corpus_line = 100}, "P:1000 p:1000 O:1000 o:1000"},
      {"small with a dot",
       {.strokes = {kMain, kSub}, .top = 140, .bottom = 200, .corpus_line = 100},
       "p:1000 o:1000 P:800 O:800"},
      {"dots only",
       {.strokes = {kSub, kSub}, .top = 95, .bottom = 200, .corpus_line = 100},
       "P:1000 p:1000 O:1000 o:1000"},
      {"no other letter", {.top = 95, .bottom = 200, .corpus_line = 100, .alone = true}, "P:1000 p:1000 O:1000 o:1000"},
      {"line not trusted",
       {.top = 95, .bottom = 200, .corpus_line = 100, .trust = false},
       "P:1000 p:1000 O:1000 o:1000"},
      {"no zone, so the normalising value",
       {.top = 95, .bottom = 200, .corpus_line = 200},
       "P:1000 O:1000 p:800 o:800"},
      {"no size at all", {.top = 95, .bottom = 200, .size = 0, .corpus_line = 200}, "P:1000 p:1000 O:1000 o:1000"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(PostProcess(LatinApexor(nullptr), c.cell, {{u'o', 1000}, {u'O', 1000}, {u'p', 1000}, {u'P', 1000}}),
              c.results)
        << c.what;
  }
}

TEST(LatinApexor, SortsByScore) {
  EXPECT_EQ(PostProcess(LatinApexor(nullptr), {}, {{u'a', 10}, {u'b', 30}, {u'd', 20}, {u'e', 30}}),
            "e:30 b:30 d:20 a:10");
  EXPECT_EQ(PostProcess(LatinApexor(nullptr), {}, {{u'a', Recognizer::kNoScore}, {u'b', 30}}), "b:30 a:2147483647");
  EXPECT_EQ(PostProcess(LatinApexor(nullptr), {}, {}), "");
}

}  // namespace
}  // namespace kavrin::hwr
