/*
 * Checks the English result list, written into the workspace by hand and then changed by a
 * recognised character, and the conversions between code units and UTF-8.
 */
#include "line_engine/english.h"

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

#include "line_engine/utf8.h"
#include "support/line_pack.h"

namespace line_engine {
namespace {

std::u16string Copy(const uint16_t* text, size_t size) { return std::u16string(text, text + size); }

TEST(English, ListIsReadAndRewritten) {
  constexpr std::string_view kLine = "100,300 400,250 380,490 90,480 110,310 |";
  const support::LineModel characters{.characters = {{u'a', kLine, 0x400}, {u'\'', "10,10 20,60 |", 0x400}}};
  const std::vector<std::byte> image = support::LineDictionary(characters, {});
  std::vector<unsigned char> work(kEnglishWorkSpace);
  TVRecogContext context{};
  ASSERT_EQ(TVRC_SetWorkSpace(&context, work.data(), kEnglishWorkSpace), kSuccess);
  ASSERT_EQ(TVRC_SetRecogDic(&context, image.data(), image.size()), kSuccess);
  ASSERT_EQ(TVRC_SetRecogMode(&context, kEnglishMode), kSuccess);
  uint16_t out[40];
  // A sound context without a result passes on the error of TVRC_GetResult.
  EXPECT_EQ(TVRC_GetNextBlockResult(&context, out), kNoResult);

  constexpr char16_t kList[] = u"at\0a\0\b\0\xFFFFon\0";
  // The literal's own final zero is copied too and closes the list.
  std::memcpy(work.data() + kEnglishList, kList, sizeof(kList));
  // These fields lie outside the checksum, so they can be set by hand.
  context.recognized = 1;
  context.block_count = 2;
  EXPECT_EQ(TVRC_GetResult(&context, 2, nullptr), 12);
  ASSERT_EQ(TVRC_GetResult(&context, 2, out), 2);
  EXPECT_EQ(Copy(out, 6), Copy(reinterpret_cast<const uint16_t*>(u"at\0a\0\0"), 6));

  ASSERT_EQ(TVX_RecogEngSingleChar(&context, support::EngineInk(kLine).data()), kSuccess);
  // The "a" is not repeated, "\b" is dropped as a gesture, and the apostrophe comes second.
  ASSERT_EQ(TVRC_GetResult(&context, 10, out), 3);
  EXPECT_EQ(Copy(out, 8), Copy(reinterpret_cast<const uint16_t*>(u"a\0'\0at\0\0"), 8));
  // The block counters survived, because the character was read with a copy of the context.
  ASSERT_EQ(TVRC_GetNextBlockResult(&context, out), 1);
  EXPECT_EQ(Copy(out, 4), Copy(reinterpret_cast<const uint16_t*>(u"on\0\0"), 4));
  EXPECT_EQ(TVRC_GetNextBlockResult(&context, out), 0);

  // CorrectLetterL does not validate, so the stale checksum does not matter. The stroke is 100
  // wide and 20 high, which makes it a space.
  context.settings.range = 4;
  CharacterResult letter{1, {{'L', 0}}};
  CorrectLetterL(context, support::EngineInk("0,0 0,20 100,20 |").data(), &letter);
  EXPECT_EQ(letter.candidates[0].code, ' ');
}

TEST(Utf8, GoesBothWays) {
  // Several of these sit where the length changes: 0x7FF is the last code of two bytes and 0x800
  // the first of three, up to 0x7FFFFFFF with six.
  for (const uint32_t code : {0x41u, 0xE9u, 0x7FFu, 0x800u, 0x4E2Du, 0x10000u, 0x1FFFFFu, 0x200000u, 0x7FFFFFFFu}) {
    char bytes[7] = {};
    const int32_t size = EncodeUtf8(code, bytes);
    uint32_t back = 0;
    EXPECT_EQ(EncodeUtf8(code, nullptr), size);
    EXPECT_EQ(DecodeUtf8(bytes, &back), size);
    EXPECT_EQ(back, code);
  }
  char bytes[20];
  EXPECT_EQ(EncodeUtf8(0x4E2D, bytes), 3);
  EXPECT_EQ(std::string(bytes, 3), "中");
  EXPECT_EQ(EncodeUtf8(0x80000000, bytes), 0);
  uint32_t code = 7;
  // A lead byte without its continuation, a byte that cannot lead, and a lone continuation.
  for (const char* wrong : {"\xC3\x41", "\xFE", "\x80"}) EXPECT_EQ(DecodeUtf8(wrong, &code), 0);
  // Failed decoding leaves the output alone.
  EXPECT_EQ(code, 7u);

  const auto* texts = reinterpret_cast<const uint16_t*>(u"中a\0b\0\0");
  // Three bytes for the first character, one each for a and b, and three zeros.
  EXPECT_EQ(TextsToUtf8(texts, 2, nullptr), 8);
  EXPECT_EQ(TextsToUtf8(texts, 2, bytes), 2);
  EXPECT_EQ(std::string(bytes, 8), std::string("中a\0b\0\0", 8));
  EXPECT_EQ(BlockToUtf8(texts, 5, bytes), 2);
  EXPECT_EQ(CandidatesToUtf8(texts, 11, bytes), 0);
  // Candidates are single codes, each with its own zero, unlike the texts above.
  const auto* candidates = reinterpret_cast<const uint16_t*>(u"中\0b\0\0");
  EXPECT_EQ(CandidatesToUtf8(candidates, 2, bytes), 2);
  EXPECT_EQ(std::string(bytes, 7), std::string("中\0b\0\0", 7));
}

}  // namespace
}  // namespace line_engine
