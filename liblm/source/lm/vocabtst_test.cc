/*
 * Checks Find against a plain search through the same words, then gives Attach and Find damaged
 * blocks. The blocks come from support::MakeWordTree and are read in place, so each must outlive
 * the look-ups in it.
 */
#include "lm/vocabtst.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <string>
#include <vector>

#include "common/word_sets.h"

namespace kavrin::lm {
namespace {

using namespace std::literals;
using Block = std::vector<std::byte>;
using Words = std::vector<std::u16string>;

// With "ab" and "abb" in the list, "ab" is kWord although it also begins "abb". The empty text
// begins every word, so it has to be kept out of kPrefix.
BasicVocabTst::Match FindInList(const Words& words, const std::u16string& text) {
  if (std::find(words.begin(), words.end(), text) != words.end()) return BasicVocabTst::kWord;
  const bool begins = std::any_of(words.begin(), words.end(), [&](const auto& word) { return word.starts_with(text); });
  return begins && !text.empty() ? BasicVocabTst::kPrefix : BasicVocabTst::kAbsent;
}

TEST(BasicVocabTst, AnswersLikeAList) {
  Words texts = {u""};
  // The list grows while it is walked: 85 texts of up to three letters add four each, which makes
  // 341.
  for (size_t i = 0; texts[i].size() < 4; ++i) {
    for (const char16_t letter : u"ab가\xffff"s) texts.push_back(texts[i] + letter);
  }
  const Words sets[] = {
      {}, {u""}, {u"ab", u"abb"}, {u"가", u"가a가", u"b", u"a\xffff", u"a\xffff"}, {texts.begin(), texts.begin() + 100},
  };
  for (const Words& words : sets) {
    const Block block = support::MakeWordTree(words);
    BasicVocabTst tree;
    ASSERT_TRUE(tree.Attach(block.data(), block.size()));
    for (const auto& text : texts) EXPECT_EQ(tree.Find(text), FindInList(words, text)) << words.size();
    // In the tree of "ab" and "abb", stepping over the zero behind "ab" would reach the second "b"
    // and answer kWord.
    EXPECT_EQ(tree.Find(u"ab\0b"sv), BasicVocabTst::kAbsent);
  }
}

TEST(BasicVocabTst, ReadsNothingOutsideDamagedBlocks) {
  const Words words = {u"ab", u"abc", u"ad", u"b", u"bcd"};
  const Block block = support::MakeWordTree(words);
  BasicVocabTst tree;
  for (size_t size = 0; size < block.size(); ++size) {
    const Block cut(block.begin(), block.begin() + size);
    ASSERT_FALSE(tree.Attach(cut.data(), cut.size())) << size;
    ASSERT_EQ(tree.Find(u"ab"), BasicVocabTst::kAbsent);
  }

  // The two fields of the head, then units and jumps of the nodes.
  for (size_t at = 20; at < block.size(); at += 4) {
    for (const uint32_t value : {0u, 1u, 5u, 0x7ffffffeu, 0xffffffffu}) {
      Block broken = block;
      std::memcpy(broken.data() + at, &value, 4);
      const bool attached = tree.Attach(broken.data(), broken.size());
      // An offset beyond the block or more nodes than bytes can't fit. Smaller values may pass,
      // and Attach doesn't look at the nodes, so damage there is left to Find.
      if (at < 28 && value > block.size()) {
        EXPECT_FALSE(attached) << "byte " << at << " = " << value;
      }
      for (const auto& word : words) (void)tree.Find(word);
      (void)tree.Find(u"zz");
    }
  }
}

}  // namespace
}  // namespace kavrin::lm
