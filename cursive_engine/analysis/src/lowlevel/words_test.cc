// Joined words in a script font, whose line and letters are known.
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <map>
#include <numeric>
#include <random>

#include "common/joined.h"
#include "lowlevel/test_word.h"

namespace lowlevel {
namespace {

// Writes random words with a script font, analyzes them and checks how often the result agrees
// with what the pen knows about each word. Share makes the words and counts for how many the
// test's check holds; the tests differ in their checks and in the limits that they set. Limits are
// shares rather than exact results, so single words may fail.
class JoinedWordsTest : public testing::Test {
 protected:
  // Skipping here keeps the test body from running, so a missing font is no failure.
  void SetUp() override {
    if (!pen_.ReadFont(models::kScriptFont)) GTEST_SKIP() << models::kScriptFont << " is missing";
  }

  // Random words, the same ones each time. Answers in how many hundredths of them `check` holds.
  template <typename Check>
  int Share(int length, const models::JoinedPen::Style& style, bool line_given, Check check) {
    constexpr int kWords = 100;
    // The fixed seed makes calls with the same length go through the same words, whatever the
    // style; SizeHardlyMatters compares two such runs.
    std::minstd_rand random(3);
    int good = 0;
    for (int k = 0; k < kWords; ++k) {
      text_.clear();
      for (int i = 0; i < length; ++i) text_ += static_cast<char>('a' + (random() >> 8) % 26);
      const models::JoinedWord joined = pen_.Write(text_, style);
      TestWord word(line_given);
      // Size and baseline are set in either case, but without line_given their confidences stay 0.
      word.rc.exp_line_height = static_cast<int16_t>(joined.x_height);
      word.rc.exp_baseline = static_cast<int16_t>(joined.baseline);
      word.trace.clear();
      for (const auto& [x, y] : joined.points) word.trace.push_back({static_cast<int16_t>(x), static_cast<int16_t>(y)});
      // A word whose analysis fails counts as bad, and its check isn't called.
      good += word.Analyze() == 0 && check(word, joined);
    }
    return good * 100 / kWords;
  }

  models::JoinedPen pen_;
  std::string text_;  // of the word that is checked
};

TEST_F(JoinedWordsTest, LineIsFound) {
  const auto found = [](const TestWord& word, const models::JoinedWord& joined) {
    // A fifth of the letter height, rounded down: 16 units for a height of 80.
    const int limit = joined.x_height / 5;
    return std::abs(word.rc.baseline - joined.baseline) <= limit &&
           std::abs(word.rc.line_height - joined.x_height) <= limit;
  };
  EXPECT_GE(Share(5, {}, false, found), 85);
  EXPECT_GE(Share(8, {}, false, found), 95);
}

TEST_F(JoinedWordsTest, SizeHardlyMatters) {
  std::vector<int> counts;
  Share(5, {}, true, [&](const TestWord& word, const auto&) {
    counts.push_back(word.xrdata.count);
    return true;
  });
  int i = 0, elements = 0, changed = 0;
  Share(5, {.x_height = 180, .step = 10, .baseline = 1200}, true, [&](const TestWord& word, const auto&) {
    // Reads the count of the first run before the next line moves i on.
    elements += counts[i];
    changed += std::abs(counts[i++] - word.xrdata.count);
    return true;
  });
  // At most 3 percent: with 2000 elements in the first run, the differences may add up to 60.
  EXPECT_LE(changed * 100, elements * 3);
}

// A letter has few strings, whatever stands beside it, and may end where the next one begins.
TEST_F(JoinedWordsTest, LettersKeepTheirStrings) {
  std::map<char, std::map<std::string, int>> strings;
  int joins = 0, ended = 0;
  Share(8, {}, true, [&](const TestWord& word, const models::JoinedWord& joined) {
    const xrd_el_type* xr = word.xrdata.elements;
    for (size_t i = 0; i < text_.size(); ++i) {
      const auto [first, last] = joined.letters[i];
      std::string string;
      int end = 0;
      // Starts behind the first element, so end - 1 is a valid index below and an end of 0 can
      // mean that nothing was found.
      for (int e = 1; e < word.xrdata.count; ++e) {
        if (X_IsBreak(&xr[e]) || xr[e].point < first || xr[e].point > last) continue;
        // Weak elements stay out of the string that is compared, but they still move the end of
        // the letter.
        if (X_IsStrongElem(&xr[e])) string += static_cast<char>(xr[e].type);
        end = e;
      }
      ++strings[text_[i]][string];
      // The last letter joins nothing, and a letter without elements has no end to look at.
      if (i + 1 == text_.size() || !end) continue;
      ++joins;
      // The mark may also stand one element before or behind the letter's last one.
      ended += ((xr[end - 1].flags | xr[end].flags | xr[end + 1].flags) & kLetterEnd) != 0;
    }
    return true;
  });
  EXPECT_GE(ended * 100, joins * 95);
  for (const auto& [letter, found] : strings) {
    std::vector<int> counts;
    for (const auto& [string, count] : found) counts.push_back(count);
    std::sort(counts.rbegin(), counts.rend());
    const int all = std::accumulate(counts.begin(), counts.end(), 0);
    // The three commonest strings, or fewer if there aren't three. Counts of 5, 9, 2 and 4 sort to
    // 9, 5, 4, 2; the first three make 18 of 20, well above the 60 percent asked for.
    const int common = std::accumulate(counts.begin(), counts.begin() + std::min<size_t>(counts.size(), 3), 0);
    EXPECT_GE(common * 100, all * 60) << letter;
  }
}

}  // namespace
}  // namespace lowlevel
