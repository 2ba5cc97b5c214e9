#include "hwr/enginehandler/wiring.h"

#include <gtest/gtest.h>

#include "hwr/optimalpath/hebrewoptimalpath.h"

namespace kavrin::hwr {
namespace {

using Language = lm::LanguageRange;

TEST(WiringTest, ChoosesTheChainByLanguageAndOptions) {
  const struct {
    Language range;
    bool single_character;
    bool covered;
    uint32_t preprocessors, features, steps;
  } cases[] = {
      {{Language::kEnglish, 0, 0}, false, true, 3, 14, 3},
      {{Language::kEnglish, Language::kCursive, 0}, false, false, 0, 0, 0},
      {{Language::kGreek, 0, 0}, false, true, 3, 14, 3},
      {{Language::kGreek, Language::kCursive, 0}, false, false, 0, 0, 0},
      {{Language::kNumeric, 0, 0}, false, true, 3, 14, 3},
      {{Language::kRussian, Language::kCursive, 0}, false, true, 3, 14, 3},
      {{Language::kVietnamese, 0, 0}, false, true, 3, 14, 3},
      {{Language::kVietnamese, 0, 0}, true, false, 0, 0, 0},
      {{Language::kSerbian, 0, 0x1}, false, true, 3, 14, 3},
      {{Language::kSerbian, 0, 0x8}, false, true, 1, 0, 0},
      {{Language::kGaelic, 0, 0}, false, true, 1, 0, 0},
      {{Language::kHebrew, 0, 0}, false, true, 1, 14, 3},
      {{Language::kGestureExtension, 0, 0}, false, true, 1, 12, 3},
      {{Language::kHindi, 0, 0}, false, true, 1, 0, 0},
      {{Language::kAmharic, 0, 0}, false, false, 0, 0, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << Language::kLanguageString[c.range.language] << " with options "
                                    << c.range.options << " and variant " << c.range.variant);
    Stages stages;
    stages.context.languages.Insert({c.range.language, c.range});
    stages.context.languages.single_character = c.single_character;
    EXPECT_EQ(WireChain(c.range, stages), c.covered);
    EXPECT_EQ(stages.preprocessors.run_order().size(), c.preprocessors);
    EXPECT_EQ(stages.features.run_order().size(), c.features);
    EXPECT_EQ(stages.segmentation.run_order().size(), c.steps);
  }
}

TEST(WiringTest, GivesHebrewItsPathSearch) {
  Stages stages;
  ASSERT_TRUE(WireChain({Language::kHebrew, 0, 0}, stages));
  EXPECT_NE(dynamic_cast<HebrewOptimalPath*>(stages.optimal_path.get()), nullptr);
}

}  // namespace
}  // namespace kavrin::hwr
