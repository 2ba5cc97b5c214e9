/*
 * Checks that a stored result is found only by the stroke count and box it was stored under, and
 * that a second store under the same key replaces the first.
 */
#include "libhwr/characterrecognizercache.h"

#include <gtest/gtest.h>

namespace kavrin::hwr {
namespace {

TEST(CharacterRecognizerCacheTest, KnowsStrokesAndBoxes) {
  static umber::tagKAVINKC ink;
  ink.nStrokes = 2;
  const umber::tagKAVRECT low{0, 0, 10, 20};
  const umber::tagKAVRECT high{0, 0, 10, 10};
  const auto result = [](char16_t code) {
    umber::tagKAVRESULT r;
    r.Clear();
    r.udCandList[0].unCode = code;
    return r;
  };
  CharacterRecognizerCache cache;
  EXPECT_EQ(cache.Get(ink, low), nullptr);
  EXPECT_TRUE(cache.Set(ink, low, result('a')));
  EXPECT_TRUE(cache.Set(ink, high, result('b')));
  EXPECT_TRUE(cache.Set(ink, low, result('c')));
  ASSERT_NE(cache.Get(ink, low), nullptr);
  EXPECT_EQ(cache.Get(ink, low)->udCandList[0].unCode, 'c');
  EXPECT_EQ(cache.Get(ink, high)->udCandList[0].unCode, 'b');
  // Same box, but one stroke instead of two, which makes another key.
  ink.nStrokes = 1;
  EXPECT_EQ(cache.Get(ink, low), nullptr);
}

}  // namespace
}  // namespace kavrin::hwr
