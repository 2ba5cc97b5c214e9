/*
 * Spaces short texts and compares them with the expected ones in Johab, the code that Readable
 * takes.
 */
#include "wesra/spacing.h"

#include <gtest/gtest.h>

#include <memory>

#include "wesra/testtext.h"

namespace kavrin::wesra {
namespace {

TEST(Spacing, PutsBlanksBetweenWords) {
  const struct {
    std::u16string_view text;
    std::u16string_view spaced;
  } cases[] = {
      {u"", u""},
      {u"할수있습니다", u"할수있습니다"},  // too short to be looked at
      {u"아버지가방에들어가신다고", u"아버지가 방에 들어가신다고"},
      {u"집으로가는길을찾을수있다", u"집으로 가는 길을 찾을 수 있다"},
      {u"이것은무엇입니까?저것은책상입니다!", u"이것은 무엇입니까? 저것은 책상입니다!"},
      {u"그는\"오늘은갑니다\"라고말했다", u"그는 \"오늘은갑니다\" 라고 말했다"},
      {u"국립중앙박물관에서", u"국립중앙박물관에서"},  // one word
      {u"블라블라날보러와요블라블라", u"블라블라날 보러 와요블라블라"},
      {u" 가  나\t다 ", u" 가 나 다"},  // the writer's own
  };
  const auto work = std::make_unique<Work>();
  for (const auto& c : cases) {
    FixedString<kMaxSentence> out;
    // Mode 8 leaves runs under 16 bytes alone: 할수있습니다 has six syllables, 12 bytes, and stays as it
    // is.
    AdjustSpacing(Ksc(c.text), 8, &out, work.get());
    std::string johab(out.view());
    // Converted in place, as a character takes as many bytes in either code.
    KscToJohab(johab.data(), johab.size());
    EXPECT_EQ(Readable(johab), Readable(Text(c.spaced)));
  }
}

}  // namespace
}  // namespace kavrin::wesra
