/*
 * Checks that accents go on and come off again to the same pair, and that impossible combinations
 * give 0.
 */
#include "hwr/common/accents.h"

#include <gtest/gtest.h>

namespace kavrin::hwr {
namespace {

TEST(Accents, ArePutOnLettersAndTakenOff) {
  const struct {
    WideChar letter;
    Accent accent;
    WideChar marked;
  } cases[] = {{u'e', kAcute, u'é'},     {u'U', kRing, u'Ů'},       {u'ı', kDotAbove, u'i'}, {u'ş', kAcute, 0},
               {u'â', kHookAbove, u'ẩ'}, {u'ạ', kCircumflex, u'ậ'}, {u's', kCedilla, u'ş'},  {u'x', kTilde, 0}};
  for (const auto& c : cases) {
    EXPECT_EQ(PutAccent(c.letter, c.accent), c.marked) << &c - cases;
    // Leaves out the cases that give 0, and i: it comes from ı with a dot, but TakeAccent treats
    // it as plain.
    if (c.marked < 0x80) continue;
    const auto [letter, accent] = TakeAccent(c.marked);
    EXPECT_EQ(letter, c.letter);
    EXPECT_EQ(accent, c.accent);
  }
  EXPECT_EQ(TakeAccent(u'e').accent, kAccents);
  EXPECT_EQ(TakeAccent(u'ß').accent, kAccents);
}

}  // namespace
}  // namespace kavrin::hwr
