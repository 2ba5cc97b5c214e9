/*
 * Runs a user word list in a buffer of the smallest size through its whole life: adding, finding,
 * removing, forgetting when it is full, and completing a prefix. The expected values depend on the
 * order of the calls, as each Add moves the counter that the stamps come from and changes what
 * later words share.
 */
#include "line_engine/word_list.h"

#include <gtest/gtest.h>

#include <map>
#include <random>
#include <vector>

namespace line_engine {
namespace {

class WordListTest : public testing::Test {
 protected:
  // By now list_ has made an empty list itself, as it found zeros in place of a version. It keeps
  // working on the same buffer after this second Create.
  WordListTest() { EXPECT_EQ(UserWordList::Create(buffer_.data(), buffer_.size()), UserWordList::kDone); }

  std::u16string Complete(std::u16string_view prefix, const WordList* system = nullptr, size_t size = 400) {
    std::vector<char16_t> out(size / 2);
    (void)CompleteWord(prefix, system, &list_, 1, out.data(), size);
    return out.data();
  }

  std::vector<uint8_t> buffer_ = std::vector<uint8_t>(UserWordList::kSmallest);
  UserWordList list_{buffer_.data(), buffer_.size()};
};

TEST_F(WordListTest, FindsWhatWasAdded) {
  // The cases build on one another: 中华人民 is already present because the longer word before it runs
  // through its four nodes.
  const struct {
    std::u16string_view word;
    UserWordList::Result added;
    WordStatus status;
  } cases[] = {
      {u"中国", UserWordList::kDone, kWholeWord},
      {u"中国", UserWordList::kPresent, kWholeWord},
      {u"中国人", UserWordList::kDone, kWholeWord},
      {u"中", UserWordList::kDone, kWordPrefix},
      {u"水", UserWordList::kDone, kWordPrefix},
      {u"中华人民共和国", UserWordList::kDone, kWholeWord},
      {u"中华人民", UserWordList::kPresent, kWholeWordAndPrefix},
      {u"中华人民币", UserWordList::kDone, kWholeWord},
      {u"", UserWordList::kBadArgument, kNotListed},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(list_.Add(c.word), c.added) << testing::PrintToString(c.word);
    EXPECT_EQ(list_.words().Find(c.word), c.status) << testing::PrintToString(c.word);
  }
  EXPECT_EQ(list_.words().Find(u"中国"), kWholeWordAndPrefix);
  EXPECT_EQ(list_.Remove(u"中国"), UserWordList::kDone);
  EXPECT_EQ(list_.words().Find(u"中国"), kWordPrefix);
  EXPECT_EQ(list_.Remove(u"人"), UserWordList::kFailed);
}

TEST_F(WordListTest, ForgetsTheOldest) {
  std::mt19937 random(1);
  std::map<std::u16string, int> last_use;
  for (int i = 0; i < 500; i++) {
    std::u16string word;
    // Words of 12 to 19 characters, so most of each is an unshared chain and the list fills up
    // quickly.
    for (size_t k = 12 + random() % 8; k > 0; k--) word += static_cast<char16_t>(0x4E00 + random() % 2000);
    ASSERT_GT(list_.Add(word) % 4, -2) << i;
    last_use[word] = i;
  }
  int forgotten_late = 0, kept_early = 0;
  for (const auto& [word, use] : last_use) {
    // Between the first 50 and the last 49 words the test leaves open where forgetting stops, as
    // whole stamps of up to 16 words go at once.
    const bool kept = list_.words().Find(word) >= kWholeWord;
    forgotten_late += !kept && use > 450;
    kept_early += kept && use < 50;
  }
  EXPECT_EQ(forgotten_late, 0);
  EXPECT_EQ(kept_early, 0);
  // Whatever is in the buffer, a walk ends and a change stays within.
  const std::vector<uint8_t> whole = buffer_;
  for (int i = 0; i < 100; i++) {
    if (i % 10 == 0) buffer_ = whole;
    buffer_[16 + random() % 8000] = static_cast<uint8_t>(random());
    // Hits the used size or the capacity, while the line above hits the counter, the tables or the
    // nodes. Results don't matter here.
    buffer_[8 + random() % 8] = static_cast<uint8_t>(random());
    UserWordList damaged(buffer_.data(), buffer_.size());
    (void)damaged.words().Find(u"一丁");
    (void)damaged.Add(i % 2 ? u"一丁" : u"一二三四五");
    (void)damaged.Remove(u"一丁");
  }
}

TEST_F(WordListTest, CompletesWords) {
  std::vector<uint8_t> other(UserWordList::kSmallest);
  ASSERT_EQ(UserWordList::Create(other.data(), other.size()), UserWordList::kDone);
  UserWordList more(other.data(), other.size());
  for (const auto* word : {u"中国", u"中国人", u"中心", u"中华人民", u"水土"}) (void)more.Add(word);
  // Twenty uses bring the counter past 16, so 中心 and the next 中文 get stamp 1.
  for (int i = 0; i < 20; i++) (void)list_.Add(u"中文");
  (void)list_.Add(u"中心");
  (void)list_.Add(u"中文");
  (void)list_.Add(u"中年", 0);
  const WordList system = more.words();
  EXPECT_EQ(Complete(u"中国", &system), u"中国人\n");
  EXPECT_EQ(Complete(u"中", &system).substr(0, 9).size(), 9u);
  // The Add with stamp 0 set the counter back, so 中年 has age 0 and the other two 255; those stay
  // in the order of the list. 中心 isn't repeated from the system list.
  EXPECT_EQ(Complete(u"中", &system), u"中年\n中心\n中文\n中国\n中国人\n中华人民\n");
  // 40 bytes are 20 characters, too few for a user's word. The four system words take 5 + 3 + 4 +
  // 3 = 15 of the 18 left.
  EXPECT_EQ(Complete(u"中", &system, 40), u"中国\n中心\n中国人\n中华人民\n");
  char16_t out[20];
  EXPECT_EQ(CompleteWord(u"中", nullptr, nullptr, 1, out, 39), -1);
  EXPECT_EQ(CompleteWord(u"中", &system, nullptr, 2, out, 40), 0);
}

}  // namespace
}  // namespace line_engine
