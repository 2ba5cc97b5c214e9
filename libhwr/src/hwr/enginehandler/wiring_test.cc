#include "hwr/enginehandler/wiring.h"

#include <gtest/gtest.h>

#include "hwr/recognizer/apexor/chains.h"
#include "hwr/recognizer/umber/chains.h"

namespace kavrin::hwr {
namespace {

using Language = lm::LanguageRange;

TEST(WiringTest, ChoosesTheChainByLanguageAndOptions) {
  constexpr bool kSingleCharacter = true;
  const struct {
    Language range;
    bool single_character;
    Chain chain;
  } cases[] = {
      {{Language::kEnglish, 0, 0}, false, ApexorChains::Latin},
      {{Language::kEnglish, Language::kCursive, 0}, false, nullptr},
      {{Language::kGreek, 0, 0}, false, ApexorChains::Greek},
      {{Language::kGreek, Language::kCursive, 0}, false, nullptr},
      {{Language::kRussian, Language::kCursive, 0}, false, ApexorChains::Cyrillic},
      {{Language::kVietnamese, 0, 0}, false, ApexorChains::Latin},
      {{Language::kVietnamese, 0, 0}, kSingleCharacter, UmberChains::Character},
      {{Language::kSerbian, 0, 0x1}, false, ApexorChains::Latin},
      {{Language::kSerbian, Language::kCursive, 0x8}, false, ApexorChains::CyrillicCharacter},
      {{Language::kAmharic, 0, 0}, false, nullptr},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(ChooseChain(c.range, c.single_character), c.chain)
        << Language::kLanguageString[c.range.language] << " with options " << c.range.options << " and variant "
        << c.range.variant;
  }
}

}  // namespace
}  // namespace kavrin::hwr
