/*
 * Compares hashes with fixed values and look-ups with sets of known content, then tries sets
 * without words and damaged blocks. Blocks come from support::MakeWordHash and are changed as rows
 * of 32-bit fields, numbered as Attach reads them: 2 is the word count, 4 the range, 7 the rank
 * shift, and 8 to 10 are the offsets of ranks, vertices and entries.
 */
#include "mphl/mph.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <vector>

#include "common/word_sets.h"
#include "support/log_recorder.h"

namespace kavrin::mphl {
namespace {

using namespace std::literals;
using Block = std::vector<std::byte>;

// All words of up to `length` letters of a small alphabet.
std::vector<std::u16string> AllWords(size_t length) {
  std::vector<std::u16string> words = {u""};
  // Goes by index, since push_back may move the words. Length 5 gives 1 + 4 + 16 + 64 + 256 + 1024
  // = 1365 words.
  for (size_t i = 0; i < words.size(); ++i) {
    if (words[i].size() == length) break;
    for (const char16_t letter : u"ab가\xffff"s) words.push_back(words[i] + letter);
  }
  return words;
}

uint32_t Field(const Block& block, size_t word) {
  uint32_t value;
  std::memcpy(&value, block.data() + word * 4, 4);
  return value;
}

void SetField(Block* block, size_t word, uint32_t value) { std::memcpy(block->data() + word * 4, &value, 4); }

// The same set with a rank for every 2^shift vertices, at an odd address behind the block.
Block WithRankShift(Block block, uint32_t shift) {
  const uint32_t vertices = Field(block, 4) * 3;
  const uint32_t values_at = Field(block, 9);
  block.push_back({});
  SetField(&block, 7, shift);
  // The size before the first rank is appended is the new table's offset. The old table stays in
  // the block, unused.
  SetField(&block, 8, static_cast<uint32_t>(block.size()));
  uint32_t rank = 0;
  for (uint32_t i = 0; i < vertices; ++i) {
    // A rank counts the words on the vertices before i, so it is stored before i itself is
    // counted. Ten vertices with shift 2 get ranks at 0, 4 and 8.
    if (i % (1u << shift) == 0) {
      block.resize(block.size() + 4);
      std::memcpy(block.data() + block.size() - 4, &rank, 4);
    }
    // Four vertices share a byte, lowest bits first: vertex 6 has bits 4 and 5 of byte 1.
    rank += (std::to_integer<unsigned>(block[values_at + i / 4]) >> i % 4 * 2 & 3) != 3;
  }
  return block;
}

TEST(Hash, KnownValues) {
  // The lengths leave every remainder from 0 to 5 after blocks of six units, so each case of the
  // switch in HashWord runs; the word of twelve letters takes its loop twice.
  const struct {
    std::u16string_view word;
    uint32_t seed, a, b, c, check;
  } cases[] = {
      {u"", 0x0, 0x9b2ec03d, 0xdb2b69ae, 0xbd49d10d, 0x00000000},
      {u"a", 0x1, 0x80c7bebb, 0x2676b7fd, 0x2f0df4c9, 0x00000061},
      {u"ab", 0x1, 0xf7da054f, 0x19045ae0, 0x3be3db0c, 0x4943675b},
      {u"abc", 0x1, 0xe11f9e86, 0x24ee87cf, 0xddc6e589, 0x3e26ac90},
      {u"abcd", 0x1, 0x711d1856, 0x7d89cb9d, 0xa24f3d30, 0x2082fc74},
      {u"vijf5", 0x7, 0x9e3c2033, 0x87f4ccd8, 0x019b6f49, 0x9051ce3c},
      {u"zesse6", 0x7, 0x04b33754, 0x5c2c3368, 0x9d3225fb, 0xeb4e9354},
      {u"zeven77", 0xfffffff0, 0x00385cdd, 0xfc5fa4b7, 0xdef6ff5c, 0x9f162196},
      {u"пятнадцатьми", 0x3, 0x05a2baff, 0xa1e0643b, 0xfd7d922d, 0x16f59931},
  };
  for (const auto& c : cases) {
    const Hash hash = HashWord(c.word, c.seed);
    EXPECT_EQ(hash.a, c.a) << c.word.size() << " letters";
    EXPECT_EQ(hash.b, c.b) << c.word.size() << " letters";
    EXPECT_EQ(hash.c, c.c) << c.word.size() << " letters";
    // For "ab" this is 31415 * 27183 * 97 + 98, cut to 32 bits.
    EXPECT_EQ(CheckWord(c.word), c.check) << c.word.size() << " letters";
  }
}

TEST(Mphl, KnowsItsWordsAndNoOthers) {
  const auto all = AllWords(5);
  for (const size_t step : {1, 2, 3, 10, 100, 1000, 2000}) {
    std::vector<support::Word> words;
    // Values start at -70 and reach 0 at word 10. None is -1, which would read as kAbsent.
    for (size_t i = 0; i < all.size(); i += step) words.push_back({all[i], static_cast<int32_t>(i * 7) - 70});
    const Block block = support::MakeWordHash(words);
    // Shift 0 stores a rank for every vertex, 7 makes Rank count up to 127 vertices in rounds of
    // 28, and 31 leaves a single rank at the start.
    for (const uint32_t shift : {0, 1, 2, 4, 7, 31}) {
      const Block shifted = WithRankShift(block, shift);
      Mphl set;
      ASSERT_TRUE(set.Attach(shifted.data(), shifted.size()));
      for (size_t i = 0; i < all.size(); ++i) {
        const uint32_t value = i % step == 0 ? static_cast<uint32_t>(i * 7 - 70) : Mphl::kAbsent;
        ASSERT_EQ(set.Find(all[i]), value) << "word " << i << " of every " << step << ", shift " << shift;
      }
    }
  }
}

TEST(Mphl, WithoutWords) {
  support::LogRecorder log;
  Mphl set;
  EXPECT_EQ(set.Find(u"a"), Mphl::kAbsent);
  EXPECT_EQ(log.Count("raw data fault.\n"), 1);

  const Block block = support::MakeWordHash({});
  // Even an empty set needs vertices, as Attach refuses a range of 0. Find then stops at the word
  // count, without logging.
  EXPECT_TRUE(set.Attach(block.data(), block.size()));
  EXPECT_EQ(set.Find(u""), Mphl::kAbsent);
  EXPECT_EQ(log.Count("raw data fault.\n"), 1);
}

TEST(Mphl, RefusesDamagedBlocks) {
  std::vector<support::Word> words;
  for (const auto& text : AllWords(3)) words.push_back({text, 1});
  const Block block = support::MakeWordHash(words);
  Mphl set;
  for (size_t size = 0; size < block.size(); ++size) {
    const Block cut(block.begin(), block.begin() + size);
    ASSERT_FALSE(set.Attach(cut.data(), cut.size())) << size;
    ASSERT_EQ(set.Find(u"a"), Mphl::kAbsent);
  }

  const auto size = static_cast<uint32_t>(block.size());
  for (size_t field = 2; field <= 10; ++field) {
    // Three times 0x55555555 is exactly UINT32_MAX, so as a range it passes the limit on vertices
    // and must fail on the size of the tables.
    for (const uint32_t value :
         {0u, 1u, 31u, 32u, size - 1, size, 0x55555555u, 0x7fffffffu, 0xfffffffcu, 0xffffffffu}) {
      Block broken = block;
      SetField(&broken, field, value);
      const bool attached = set.Attach(broken.data(), broken.size());
      const bool offset = field >= 8;
      // An offset of size - 1 leaves one byte, too little for any of the three tables. Other
      // changes may pass: Attach takes any seed, for one.
      if ((field == 2 && value > size) || (field == 4 && (value == 0 || value > size)) || (field == 7 && value > 31) ||
          (offset && value >= size - 1)) {
        EXPECT_FALSE(attached) << "field " << field << " = " << value;
      }
      // Whatever it answers, it reads nothing outside the block.
      for (const auto& word : words) (void)set.Find(word.text);
    }
  }
}

}  // namespace
}  // namespace kavrin::mphl
