/*
 * Checks a table of bonuses for character pairs, kept in a buffer of the caller: what an update
 * stores, which entries outlast a flood of others, and what is learned from a confirmed text. The
 * steps of a test build on one another, since each works on the entries that those before it left.
 */
#include "line_engine/user_pairs.h"

#include <gtest/gtest.h>

#include <random>
#include <vector>

#include "support/line_pack.h"

namespace line_engine {
namespace {

class UserPairsTest : public testing::Test {
 protected:
  UserPairsTest() { pairs_.Clear(); }

  std::vector<uint8_t> table_ = std::vector<uint8_t>(UserPairs::kSize);
  UserPairs pairs_{table_.data()};
};

TEST_F(UserPairsTest, KeepsTheLastUsed) {
  EXPECT_TRUE(pairs_.IsValid());
  EXPECT_EQ(pairs_.BonusOf(u'中', u'国'), 0);
  pairs_.Update(u'中', u'国', 40);
  pairs_.Update(u'中', u'国', 300);
  // 300 is expected to be cut to 254, and -1 to leave that as it is.
  pairs_.Update(u'中', u'国', -1);
  EXPECT_EQ(pairs_.BonusOf(u'中', u'国'), 254);
  pairs_.Update(u'中', 0xFEA1, 7);
  EXPECT_EQ(pairs_.BonusOf(u'中'), 7);
  // After 9,000 steps the same pairs return with the same bonuses, as 9,000 is a multiple of both
  // 3 and 200.
  for (int i = 0; i < 20000; i++) {
    const auto code = static_cast<uint16_t>(0x4E00 + i % 9000);
    pairs_.Update(code, static_cast<uint16_t>(code + i % 3), i % 200);
    ASSERT_EQ(pairs_.BonusOf(code, static_cast<uint16_t>(code + i % 3)), i % 200) << i;
    // A touch every hundred steps is what has to keep this pair in the table until the end.
    if (i % 100 == 0) pairs_.Touch(u'中', u'国');
  }
  EXPECT_TRUE(pairs_.IsValid());
  EXPECT_EQ(pairs_.BonusOf(u'中', u'国'), 254);

  // Whatever is in the table, nothing beside it is touched.
  std::mt19937 random(1);
  for (int round = 0; round < 20; round++) {
    for (uint8_t& byte : table_) byte = static_cast<uint8_t>(random());
    for (int i = 0; i < 2000; i++) pairs_.Update(static_cast<uint16_t>(random()), 1, i % 3 - 1);
  }

  UserPairs none(nullptr);
  none.Update(u'中', u'国', 1);
  EXPECT_EQ(none.BonusOf(u'中', u'国'), 0);
}

TEST_F(UserPairsTest, LearnsWhatWasConfirmed) {
  const std::vector<uint8_t> image = support::LinePack{.singles = {{u'一', 30}, {u'二', 90}}}.Image();
  LineModel model;
  ASSERT_TRUE(LineModel::Open(image.data(), image.size(), &model));
  pairs_.Learn(model.pairs, u"一二三", u"一二三");
  EXPECT_EQ(pairs_.BonusOf(u'二', u'三'), 0);
  // The last argument is the confirmed text: 二四 gains, while 一二, the same in both, doesn't.
  pairs_.Learn(model.pairs, u"一二三", u"一二四");
  EXPECT_GT(pairs_.BonusOf(u'二', u'四'), 0);
  EXPECT_EQ(pairs_.BonusOf(u'一', u'二'), 0);
  pairs_.Learn(model.pairs, u"一二", u"二");
  EXPECT_EQ(pairs_.BonusOf(u'二'), 50);
}

}  // namespace
}  // namespace line_engine
