// Joined words in a script font, whose line and letters are known.
#include <gtest/gtest.h>

#include <cstdlib>
#include <random>

#include "common/joined.h"
#include "lowlevel/test_word.h"

namespace lowlevel {
namespace {

class JoinedWordsTest : public testing::Test {
 protected:
  void SetUp() override {
    if (!pen_.ReadFont(models::kScriptFont)) GTEST_SKIP() << models::kScriptFont << " is missing";
  }

  // Random words, the same ones each time. Answers in how many hundredths of them `check` holds.
  template <typename Check>
  int Share(int length, const models::JoinedPen::Style& style, bool line_given, Check check) {
    constexpr int kWords = 100;
    std::minstd_rand random(3);
    int good = 0;
    for (int k = 0; k < kWords; ++k) {
      std::string text;
      for (int i = 0; i < length; ++i) text += static_cast<char>('a' + (random() >> 8) % 26);
      const models::JoinedWord joined = pen_.Write(text, style);
      TestWord word(line_given);
      word.rc.exp_line_height = static_cast<int16_t>(joined.x_height);
      word.rc.exp_baseline = static_cast<int16_t>(joined.baseline);
      word.trace.clear();
      for (const auto& [x, y] : joined.points) word.trace.push_back({static_cast<int16_t>(x), static_cast<int16_t>(y)});
      good += word.Analyze() == 0 && check(word, joined);
    }
    return good * 100 / kWords;
  }

  models::JoinedPen pen_;
};

TEST_F(JoinedWordsTest, LineIsFound) {
  const auto found = [](const TestWord& word, const models::JoinedWord& joined) {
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
    elements += counts[i];
    changed += std::abs(counts[i++] - word.xrdata.count);
    return true;
  });
  EXPECT_LE(changed * 100, elements * 3);
}

}  // namespace
}  // namespace lowlevel
