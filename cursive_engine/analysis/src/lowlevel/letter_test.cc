/*
 * Checks the fast cosine transform against the plain sum, and GetPolyCo on written strokes and on
 * a computed curve. A stub takes the place of the bitmap function: it counts the parts that it is
 * handed and leaves a known byte, so the tests can see that the parts and the output position
 * arrive as they should. The count passes through a global, which is valid only after a call that
 * reached the stub.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "lowlevel/dct.h"
#include "lowlevel/test_word.h"
#include "support/failing_allocator.h"

namespace lowlevel {
namespace {

TEST(LetterTest, Transform) {
  int32_t v[32], in[32];
  // Spreads the input over -16384..16383 in a repeatable way, beginning with -16384 and -8465.
  for (int i = 0; i < 32; ++i) v[i] = in[i] = (i * 7919 % 32768) - 16384;
  FDCT32(v);
  for (int k = 0; k < 32; ++k) {
    double sum = 0;
    for (int i = 0; i < 32; ++i) sum += in[i] * std::cos((2 * i + 1) * k * M_PI / 64);
    EXPECT_NEAR(v[k], sum, 600) << k;  // of up to 500,000
  }
}

int parts_seen;
int Draw(int, int, const xrdata_type*, const PS_point_type*, uint8_t* out, const _RECT* box,
         const Part_of_letter* parts) {
  // Depends on the zero part that closes the list.
  for (parts_seen = 0; parts[parts_seen].last; ++parts_seen) {
  }
  out[0] = 77;
  // An untouched empty box has 32767 at its left, and then the stub reports failure.
  return box->left == 32767;
}

TEST(LetterTest, Encodes) {
  TestWord word;
  word.Stroke({{100, 180}, {125, 260}, {150, 180}, {175, 260}, {200, 180}});
  word.Stroke({{240, 180}, {240, 260}}).Stroke({{300, 180}, {330, 260}});
  ASSERT_EQ(word.Text(), "BR IU_BEG ID_2 IU ID_2 IU_END BR2 IU_BEG ID_END BR IU_BEG ID_END BR");
  const struct {
    int start, count;
    int result;
    int parts;
    int breaks;  // 1 before the letter, 2 at its end
  } kCases[] = {{1, 3, 0, 1, 1}, {3, 2, 0, 1, 0}, {4, 3, 0, 1, 2}, {1, 12, 0, 3, 3}, {5, 4, 0, 2, 0},
                {0, 3, 1, 0, 0}, {6, 1, 1, 0, 0}, {1, 0, 1, 0, 0}, {1, 13, 1, 0, 0}, {13, 1, 1, 0, 0}};
  for (const auto& [start, count, result, parts, breaks] : kCases) {
    SCOPED_TRACE(testing::Message() << start << " " << count);
    uint8_t out[40] = {};
    ASSERT_EQ(GetPolyCo(start, count, &word.xrdata, word.trace.data(), out, kEnglish, Draw), result);
    if (result) continue;
    EXPECT_EQ(parts_seen, parts);
    EXPECT_EQ(out[0], (parts - 1) * 64);
    EXPECT_EQ(out[1], breaks * 64);
    EXPECT_EQ(out[32], 77);
  }
  // A letter of up to 400 curve points stays on the stack, so encoding must succeed whatever the
  // allocator does.
  EXPECT_EQ(support::ForEachFailedAllocation([&](int) {
              uint8_t out[40];
              EXPECT_EQ(GetPolyCo(1, 3, &word.xrdata, word.trace.data(), out, kEnglish, Draw), 0);
            }),
            0);
}

// A letter is encoded as it looks, not by its size or place.
TEST(LetterTest, Normalises) {
  uint8_t out[2][40] = {};
  for (int k = 0; k < 2; ++k) {
    std::vector<PS_point_type> trace = {{0, kPenLift}};
    for (int i = 0; i < 60; ++i) {
      // The second ellipse has twice the size and twice the distance from the origin: its centre
      // is (1000, 800) instead of (500, 400).
      trace.push_back({static_cast<int16_t>((k + 1) * (500 + std::lround(100 * std::cos(i / 10.0)))),
                       static_cast<int16_t>((k + 1) * (400 + std::lround(80 * std::sin(i / 10.0))))});
    }
    trace.push_back({0, kPenLift});
    xrd_el_type elements[3] = {};
    elements[0].type = elements[2].type = X_BR;
    elements[1].type = X_UU_1;
    elements[1].first = 1;
    elements[1].last = 60;
    const xrdata_type xrdata = {3, 3, elements};
    ASSERT_EQ(GetPolyCo(1, 1, &xrdata, trace.data(), out[k], kEnglish, Draw), 0);
  }
  // Rounding the points to integers may move a byte by one. Byte 31 and the bitmap are left out.
  for (int i = 0; i < 31; ++i) EXPECT_NEAR(out[0][i], out[1][i], 1) << i;
}

}  // namespace
}  // namespace lowlevel
