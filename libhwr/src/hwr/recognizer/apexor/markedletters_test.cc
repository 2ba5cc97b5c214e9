/*
 * Checks that AddMarkedLetters makes the right accented letter of a plain one and the strokes
 * around it. An engine gets one template for each letter that it may answer, then each case turns
 * drawn marks into LetterMarks and looks for the best candidate.
 */
#include "hwr/recognizer/apexor/markedletters.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

TEST(MarkedLetters, AreLettersWithTheirMarks) {
  // Templates say which letters there are; any shapes will do.
  SCRB::EngineHandler engine;
  (void)engine.SetLang(1, 0, 0);
  (void)engine.SetType(0);
  // Each template gets one stroke more than the last, so no two are alike.
  uint16_t strokes = 0;
  for (const char16_t letter : std::u16string_view(u"éęâăấắ")) {
    const SCRB::CharType type{1, 0, 0};
    const char16_t label[] = {letter, 0};
    (void)engine.Clear();
    ++strokes;
    for (uint16_t i = 0; i < strokes; ++i) {
      (void)engine.Add(0, 20 * i);
      (void)engine.Add(100, 20 * i);
      (void)engine.EndStroke();
    }
    ASSERT_EQ(engine.RegisterUserTemplate(label, &type), SCRB::kSuccess);
  }
  const struct {
    char16_t letter;
    const char* above;
    const char* tail;
    char16_t marked;
  } cases[] = {
      {u'e', "60,0 45,20 |", "", u'é'},
      {u'e', "", "60,152 50,165 60,178 |", u'ę'},
      {u'a', "30,38 45,25 60,38 | 60,0 45,20 |", "", u'ấ'},
      {u'a', "30,25 36,35 45,38 54,35 60,25 | 60,0 45,20 |", "", u'ắ'},
  };
  for (const auto& c : cases) {
    Trace above = Ink(c.above), tail = Ink(c.tail);
    const Segment marks(above, Trace::kEndStroke), tails(tail, Trace::kEndStroke);
    LetterMarks taken;
    taken.height = 150;
    // Must not exceed LetterMarks::kMost, the room in the array; the cases have two at most.
    taken.count = marks.size();
    std::copy(marks.begin(), marks.end(), taken.above.begin());
    // This points into tails, which has to outlive the call.
    if (!tails.empty()) taken.tail = tails.begin();
    Recognizer::Candidates plain, found;
    plain.PushBack({WideString(std::u16string_view(&c.letter, 1)), 5000, 0, 0});
    // The list starts empty, so whatever it holds afterwards was put together from the plain
    // letter.
    ASSERT_TRUE(AddMarkedLetters(taken, std::move(plain), &engine, &found));
    ASSERT_FALSE(found.empty()) << testing::PrintToString(c.marked);
    // The list isn't sorted, and "â" may be in it beside "ấ", so the best score is searched for.
    EXPECT_EQ(std::max_element(found.begin(), found.end(), [](auto& a, auto& b) { return a.score < b.score; })->text[0],
              c.marked);
  }
}

}  // namespace
}  // namespace kavrin::hwr
