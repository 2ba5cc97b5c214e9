/*
 * Checks the conversions between Unicode, KSA, KS C 5601 and Johab, first on a few chosen
 * characters and then over the whole block of Hangul syllables. The last test covers the
 * consonants that stand alone in Johab.
 */
#include "hangul/codes.h"

#include <gtest/gtest.h>

namespace umber {
namespace {

TEST(HangulCodes, GoOut) {
  // In KSA 각 is bit 15, 1 << 10 for the first ㄱ, 2 << 5 for ㅏ and 1 for the last ㄱ: 0x8000 + 0x400
  // + 0x40 + 1 = 0x8441.
  const struct {
    char16_t character;
    uint16_t ksa, ksc, kssm;
  } cases[] = {
      {u'각', 0x8441, 0xB0A2, 0x8862}, {u'가', 0x8440, 0xB0A1, 0x8861}, {u'힝', 0xFB97, 0xC8FE, 0xD3B7},
      {u'똠', 0xA191, kNoKsc, 0x99B1},  // KS C 5601 lacks it
      {u'ㄱ', 0x8400, 0xA4A1, 0x8841}, {u'ㄳ', 0x8003, 0xA4A3, 0x8444}, {u'ㅣ', 0x8380, 0xA4D3, 0x87A1},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << std::hex << c.ksa);
    EXPECT_EQ(CODE_Unicode2Ksa(c.character), c.ksa);
    EXPECT_EQ(CODE_KsaCodeChange(c.ksa, kUnicodeOutput), c.character);
    EXPECT_EQ(CODE_KsaCodeChange(c.ksa, 0), c.ksc);
    EXPECT_EQ(CODE_KsaCodeChange(c.ksa, kKssmOutput), c.kssm);
    EXPECT_EQ(CODE_KsaCodeChange(c.ksa, kRareHangulMode), c.ksa);
  }
  EXPECT_EQ(CODE_UnicodeCodeChange(u'A', 0), u'A');
  EXPECT_EQ(CODE_Ksa2Ksc(0x8420, 0), kNoKsc);  // the field isn't a vowel's
}

// The range has 11172 syllables. Those that KS C 5601 lacks come out as kNoKsc, so the count is of
// the others.
TEST(HangulCodes, EverySyllableGoesBothWays) {
  int common = 0;
  for (int c = 0xAC00; c <= 0xD7A3; ++c) {
    const uint16_t code = CODE_Unicode2Ksa(static_cast<uint16_t>(c));
    ASSERT_EQ(CODE_Ksa2Unicode(code), c);
    if (CODE_Ksa2Ksc(code, 0) != kNoKsc) ++common;
  }
  EXPECT_EQ(common, 2350);
}

TEST(HangulCodes, LoneConsonantsInJohab) {
  // ㄱ moves from the initial field to the final one, 1 << 10 to 1. ㄸ keeps its field, and both
  // lose bit 15.
  EXPECT_EQ(ConvertKSA_Consonant_ForKSSM(0x8000 | kGiyuk), 1);
  EXPECT_EQ(ConvertKSA_Consonant_ForKSSM(0x8000 | kSsangDigut), kSsangDigut);
}

}  // namespace
}  // namespace umber
