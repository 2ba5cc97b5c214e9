/*
 * Checks ChooseChain against a table of requests and the chains they should get. Chains are
 * compared as function pointers and none is run, so no engine is started.
 */
#include "hwr/enginehandler/wiring.h"

#include <gtest/gtest.h>

#include "hwr/recognizer/apexor/chains.h"
#include "hwr/recognizer/corvista/corvista_wrapper.h"
#include "hwr/recognizer/tulvane/chains.h"
#include "hwr/recognizer/umber/chains.h"

namespace kavrin::hwr {
namespace {

using lm::LanguageRange;

TEST(WiringTest, ChoosesTheChainByLanguageAndOptions) {
  constexpr bool kSingleCharacter = true;
  // The range's fields are language, options and variant. Neighbouring rows mostly change one
  // input, so a failure points at the rule that broke.
  const struct {
    LanguageRange range;
    bool single_character;
    // Null is an expected answer with different causes: Corvista doesn't read Polish, Greek goes
    // through Printed, which never asks Corvista, and Amharic has neither a row nor Latin letters.
    Chain chain;
  } cases[] = {
      {{LanguageRange::kEnglish, 0, 0}, false, ApexorChains::Latin},
      {{LanguageRange::kEnglish, LanguageRange::kCursive, 0}, false, CorvistaChains::Joined},
      {{LanguageRange::kEnglish, LanguageRange::kCursive, 0}, kSingleCharacter, ApexorChains::Latin},
      {{LanguageRange::kPolish, LanguageRange::kCursive, 0}, false, nullptr},
      {{LanguageRange::kGreek, 0, 0}, false, ApexorChains::Greek},
      {{LanguageRange::kGreek, LanguageRange::kCursive, 0}, false, nullptr},
      {{LanguageRange::kRussian, LanguageRange::kCursive, 0}, false, ApexorChains::Cyrillic},
      {{LanguageRange::kVietnamese, 0, 0}, false, ApexorChains::Latin},
      {{LanguageRange::kVietnamese, 0, 0}, kSingleCharacter, UmberChains::Character},
      {{LanguageRange::kSerbian, 0, 0x1}, false, ApexorChains::Latin},
      {{LanguageRange::kSerbian, LanguageRange::kCursive, 0x8}, false, ApexorChains::Cyrillic},
      {{LanguageRange::kChinese, 0, 0x1}, kSingleCharacter, TulvaneChains::Chinese},
      {{LanguageRange::kThai, 0, 0}, false, TulvaneChains::Thai},
      {{LanguageRange::kAmharic, 0, 0}, false, nullptr},
  };
  for (const auto& c : cases) {
    // A mismatch would show bare addresses, so the message names the request. EXPECT lets the
    // remaining rows run.
    EXPECT_EQ(ChooseChain(c.range, c.single_character), c.chain)
        << LanguageRange::kLanguageString[c.range.language] << " with options " << c.range.options << " and variant "
        << c.range.variant;
  }
}

}  // namespace
}  // namespace kavrin::hwr
