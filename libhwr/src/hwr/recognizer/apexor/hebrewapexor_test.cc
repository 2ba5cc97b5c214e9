#include "hwr/recognizer/apexor/hebrewapexor.h"

#include <gtest/gtest.h>

#include "hwr/recognizer/apexor/testcell.h"

namespace kavrin::hwr {
namespace {

// The letters of the line reach from 0 to 200.
TEST(HebrewApexor, TellsLookAlikesByTheirPlace) {
  const struct {
    int32_t top;
    int32_t bottom;
    char16_t first;
  } cases[] = {{0, 95, u'י'}, {0, 200, u'ו'}, {10, 360, u'ן'}, {190, 260, u','}, {-20, 50, u'\''}};
  for (const auto& c : cases) {
    const std::string text = PostProcess(HebrewApexor(nullptr), {.top = c.top, .bottom = c.bottom, .corpus_line = 0},
                                         {{u',', 4000}, {u'ן', 4000}, {u'י', 4000}, {u'\'', 4000}, {u'ו', 4000}});
    char expected[8];
    std::snprintf(expected, sizeof expected, c.first < 0x80 ? "%c:" : "%x:", c.first);
    EXPECT_EQ(text.find(expected), 0u) << text;
  }
  // On its own a letter has no line to stand on.
  EXPECT_EQ(PostProcess(HebrewApexor(nullptr), {.bottom = 95, .corpus_line = 0, .alone = true}, {{u'ו', 9}, {u'י', 8}}),
            "5d5:9 5d9:8");
}

}  // namespace
}  // namespace kavrin::hwr
