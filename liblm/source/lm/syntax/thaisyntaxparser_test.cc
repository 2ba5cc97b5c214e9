/*
 * Runs the Thai parser over a table of texts and compares the text it gives and its counts of
 * clusters and numbers. Clusters come back as they were written, and each number becomes one
 * space.
 */
#include "lm/syntax/thaisyntaxparser.h"

#include <gtest/gtest.h>

#include <string>

namespace kavrin::lm {
namespace {

using namespace std::literals;

TEST(ThaiSyntaxParser, CutsTextIntoClustersAndNumbers) {
  // "10,000ก" is refused although "11,000ก" passes: digits with a zero among them take no comma,
  // so the comma stands behind a finished number, where a cluster would have to begin.
  const struct {
    std::u16string_view text;
    // No accepted text gives "-", since a hyphen is read only as part of a number, which becomes a
    // space.
    std::u16string out;  // "-": not accepted
    // A full stop counts only where it is a cluster itself: "ก." has 2, while "กา." has 1 and
    // loses the stop.
    int32_t clusters = 0;
    int32_t numbers = 0;
  } cases[] = {
      {u"", u""},
      {u"กา", u"กา", 1},
      {u"กากา", u"กากา", 2},
      {u"คน", u"คน", 2},
      {u"เกิด", u"เกิด", 1},
      {u"เกิ่งก", u"เกิ่งก", 2},
      {u"เกี่ยว", u"เกี่ยว", 2},
      {u"เดี๋ยว", u"เดี๋ยว", 2},
      {u"กรุงเทพฯ", u"กรุงเทพฯ", 5},
      {u"ภาษาไทย", u"ภาษาไทย", 4},
      {u"เพราะน้ำ", u"เพราะน้ำ", 3},
      {u"ฯ", u"-"},
      {u"ก า", u"-"},
      {u"กa", u"-"},
      {u"ก\u0E3A", u"-"},
      {u"ก\0"sv, u"-"},
      // Only at the end of the text.
      {u"เ", u"เ", 1},
      {u"เกี่", u"เกี่", 1},
      {u"ขาาา", u"ขาาา", 1},
      {u"ป้าาาา", u"ป้าาาา", 1},
      {u"กุๆ", u"กุๆ", 1},
      {u"กุๆก", u"-"},
      {u"ขาาาก", u"-"},
      {u"12กุๆ", u"-"},
      // Full stops.
      {u"ก.ข", u"ก.ข", 3},
      {u"ก.", u"ก.", 2},
      {u"กา.กา", u"กา.กา", 2},
      {u"กา.", u"กา", 1},
      {u"เกิด.ก", u"เกิด.ก", 3},
      {u".ก", u"-"},
      {u"กุๆ.", u"-"},
      // Numbers.
      {u"กา12กา", u"กา กา", 2, 1},
      {u"12กา", u" กา", 1, 1},
      {u"11,000ก", u" ก", 1, 1},
      {u"1,000,000ก", u" ก", 1, 1},
      {u"๑,๐๐๐ก", u" ก", 1, 1},
      {u"1.5ก", u" ก", 1, 1},
      {u"1.ก", u" ก", 1, 1},
      {u"5-6-7ก", u" ก", 1, 1},
      {u"0.5ก", u" ก", 1, 1},
      {u"0-1ก", u" ก", 1, 1},
      {u"0ก", u"-"},
      {u"10,000ก", u"-"},
      {u"1,00ก", u"-"},
      {u"1,0000ก", u"-"},
      {u"1,000.5ก", u"-"},
      {u"1,ก", u"-"},
      {u"5-ก", u"-"},
      {u"1.5.6ก", u"-"},
      {u"1๑ก", u"-"},
      // A number may end the text wherever it stands.
      {u"0", u" ", 0, 1},
      {u"1,", u" ", 0, 1},
      {u"1,00", u" ", 0, 1},
      {u"1,000", u" ", 0, 1},
      {u"5-", u" ", 0, 1},
      {u"5-6", u" ", 0, 1},
      {u"1.", u" ", 0, 1},
      {u"1.5", u" ", 0, 1},
      {u"1,0000", u"-"},
      {u"1.5,", u"-"},
      {u"1--", u"-"},
  };
  ThaiSyntaxParser parser;
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::PrintToString(c.text));
    WideString out(u"old");
    bool valid = false;
    // Neither count can be -1, so the test sees whether Parse sets them.
    int32_t clusters = -1;
    int32_t numbers = -1;
    EXPECT_EQ(parser.Parse(WideString(c.text), &out, &valid, clusters, numbers), kSuccess);
    ASSERT_EQ(valid, c.out != u"-");
    // A refused text may leave output: "12กุๆ" has already written the space for its number.
    if (!valid) continue;
    EXPECT_EQ(out.view(), c.out);
    EXPECT_EQ(clusters, c.clusters);
    EXPECT_EQ(numbers, c.numbers);
  }
}

}  // namespace
}  // namespace kavrin::lm
