/*
 * Builds one small trie in the plain and the packed form and searches both, then searches damaged
 * copies. Trie lays out the header, the table of levels and the levels themselves, whose bytes the
 * test gives by hand.
 */
#include "line_engine/words/word_trie.h"

#include <gtest/gtest.h>

#include <random>
#include <vector>

namespace line_engine {
namespace {

// "a", "ab" and "bc"; in the packed form "c" goes on as "a" does.
std::vector<uint8_t> Trie(uint32_t flags, const std::vector<std::vector<uint8_t>>& levels) {
  std::vector<uint8_t> data(4 + 48 + 24 + 8 * levels.size());
  const auto put = [&](size_t at, size_t value) {
    for (int i = 0; i < 4; i++) data[at + i] = static_cast<uint8_t>(value >> 8 * i);
  };
  constexpr size_t kTrie = 52, kTable = kTrie + 24;
  // The number of the first node on each level, for levels of 1, 2 and 2 nodes; there is none for
  // a fourth level.
  constexpr size_t kFirst[] = {0, 1, 3};
  put(kTrie + 4, flags);
  for (size_t i = 0; i < levels.size(); i++) {
    // Counted from the table, and taken before the level is appended, so that it points to the
    // level's first byte.
    put(kTable + 8 * i, data.size() - kTable);
    put(kTable + 8 * i + 4, kFirst[i]);
    data.insert(data.end(), levels[i].begin(), levels[i].end());
  }
  put(kTrie + 12, data.size() - kTrie);
  return data;
}

TEST(WordTrie, FindsWords) {
  const std::vector<uint8_t> plain = Trie(0, {{0x0A, 'a', 'b'}, {0x49, 'b', 0x80 | 'c'}, {129, 129}});
  const std::vector<uint8_t> packed = Trie(1, {{4, 0, 0, 0, 4, 0, 0, 0, 1, 0x80, 1, 3, 'a', 'b', 'c' | 0x80},
                                               {4, 0, 0, 0, 4, 0, 0, 0, 64, 1, 'b' | 0x80, 0x80 | 'c'},
                                               {4, 0, 0, 0, 4, 0, 0, 0, 129, 129}});
  for (const auto* data : {&plain, &packed}) {
    const WordTrie trie(data->data(), data->size());
    EXPECT_EQ(trie.Find(u"a"), kWholeWordAndPrefix);
    EXPECT_EQ(trie.Find(u"ab"), kWholeWord);
    EXPECT_EQ(trie.Find(u"b"), kWordPrefix);
    EXPECT_EQ(trie.Find(u"bc"), kWholeWord);
    // The packed root sends 'c' to node 1, which is the node after "a", so 'b' ends a word there
    // too.
    EXPECT_EQ(trie.Find(u"cb"), data == &packed ? kWholeWord : kNotListed);
    EXPECT_EQ(trie.Find(u"abc"), kNotListed);
    WordTrie::Place place;
    EXPECT_EQ(trie.Find(u"b", &place), kWordPrefix);
    EXPECT_EQ(trie.Find(u"x", &place), kNotListed);
    // The failed search for "x" left the place after "b", so this completes "bc".
    EXPECT_EQ(trie.Find(u"c", &place), kWholeWord);

    std::mt19937 random(2);
    for (int i = 0; i < 2000; i++) {
      std::vector<uint8_t> broken = *data;
      for (int k = 0; k < 3; k++) broken[random() % broken.size()] = static_cast<uint8_t>(random());
      // About one copy in four is also cut short. Nothing is expected of the result, as damage may
      // change the words.
      broken.resize(random() % 4 ? broken.size() : random() % broken.size());
      (void)WordTrie(broken.data(), broken.size()).Find(u"abc");
    }
  }
}

}  // namespace
}  // namespace line_engine
