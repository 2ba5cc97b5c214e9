/*
 * Walks short texts through LexDb one symbol at a time and compares the status behind the last one
 * with what English and German should give. The table covers each kind of machine, with pairs that
 * differ only in the use of "." and ",".
 */
#include "recognizer/lexdb.h"

#include <gtest/gtest.h>

#include "lowlevel/types.h"

namespace recognizer {
namespace {

// The status behind the text, 0 when no machine allows it.
int StatusOf(LexDb* machines, const std::string& text) {
  // The zeroed entry has position 0, the start row, so it works like null. An empty text gives 0
  // as well.
  dictionary::fw_buf_type symbols[dictionary::kMaxSymbols], at = {};
  for (const char c : text) {
    const int count = machines->GetNextSyms(&at, symbols);
    int i = 0;
    while (i < count && symbols[i].symbol != static_cast<uint8_t>(c)) ++i;
    if (i == count) return 0;
    // Copied out, because the next call overwrites symbols.
    at = symbols[i];
  }
  return at.status;
}

TEST(LexDbTest, KnowsWhatMayStandInTexts) {
  using namespace dictionary;
  // The texts run as far as the status asked for, so kInner marks a good beginning, such as "9:5",
  // and 0 a text that some symbol breaks off.
  const struct {
    const char* text;
    int english, german;
  } cases[] = {
      {"7", kWord, kWord},
      {"0", kInner, kInner},
      {"@", kLastWord, kLastWord},
      {"1,250", kWord, kWord},
      {"1,250,000", kWord, 0},
      {"1.250.000", 0, kWord},
      {"12,50%", 0, kLastWord},
      {"12.50%", kLastWord, 0},
      {"$3.20", kLastWord, 0},
      {"23:59", kLastWord, kLastWord},
      {"24:00", 0, 0},
      {"9:5", kInner, kInner},
      {"24/12/25", kWord, kWord},
      {"24.12.2025", kLastWord, kLastWord},
      {"12/24/25", kWord, kWord},
      {"45/12", kWord, kWord},  // a fraction
      {"1/0", kInner, kInner},
      {"1/0.5", kWord, 0},
      {"1/05", kWord, kWord},
      {"(408)555-1234", kWord, kWord},
      {"10-12", kWord, kWord},
      {"3rd", kLastWord, 0},
      {"8:45pm", kLastWord, 0},
      {"2+", kInner, kInner},
      {"2+2=", kWord, kWord},
      {"7-12=-5", kWord, kWord},
      {"2.5*4=10", kWord, 0},
  };
  // Both objects serve all cases, so later texts also run over rows that earlier ones added.
  LexDb english(lowlevel::kEnglish), german(lowlevel::kGerman);
  for (const auto& c : cases) {
    EXPECT_EQ(StatusOf(&english, c.text), c.english) << c.text;
    EXPECT_EQ(StatusOf(&german, c.text), c.german) << c.text;
  }
}

}  // namespace
}  // namespace recognizer
