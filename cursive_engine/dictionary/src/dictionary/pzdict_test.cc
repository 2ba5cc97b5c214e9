/*
 * Checks PzDict through what its callers see: a list of words becomes an image, the image is
 * loaded, and Words writes the whole tree out as one text that is compared with the expected one.
 * Words asks GetNextSyms for the children of each vertex and goes down into them, so both the tree
 * and its attributes are tested at once. Further tests add words one by one, read an image in the
 * compact form, and damage images of both forms.
 */
#include "dictionary/pzdict.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace dictionary {
namespace {

// All words with their attributes, in the order of the tree.
std::string Words(const PzDict& dict) {
  std::string all;
  const auto walk = [&](const auto& self, const fw_buf_type* at, const std::string& word) -> void {
    // GetNextSyms may write up to kMaxSymbols records, so the room has to be there before the
    // call; the result then cuts the vector to the real count. Each depth has its own vector,
    // because the caller's loop still reads its records.
    std::vector<fw_buf_type> symbols(kMaxSymbols);
    symbols.resize(dict.GetNextSyms(at, symbols.data()));
    for (const fw_buf_type& s : symbols) {
      const std::string longer = word + static_cast<char>(s.symbol);
      if (s.status >= kWord) all += longer + ":" + std::to_string(s.attribute) + " ";
      // A last word has nothing behind it; for other words the walk goes on, as "t" is a word and
      // also the beginning of "to".
      if (s.status != kLastWord) self(self, &s, longer);
    }
  };
  walk(walk, nullptr, "");
  return all;
}

// Attributes end up between 0 and 3: -1 gives 0 and 7 gives 3. Of the two entries for "to" one
// stays, with 2. Letters are ordered as unsigned bytes, so \xE9 comes after "et". An empty word,
// one with the byte 4 and one longer than kMaxWord are left out without spoiling the rest.
TEST(PzDictTest, GivesBackItsWords) {
  const struct {
    std::vector<DictWord> words;
    const char* found;
  } cases[] = {
      {{}, ""},
      {{{"a", 3}}, "a:3 "},
      {{{"to", 2}, {"tea", 7}, {"t", -1}, {"to", 1}}, "t:0 tea:3 to:2 "},
      {{{"\xE9t\xE9", 1}, {"\xE9", 0}, {"et", 2}}, "et:2 \xE9:0 \xE9t\xE9:1 "},
      // More than seven letters behind one take another form.
      {{{"xa", 0}, {"xb", 0}, {"xc", 0}, {"xd", 0}, {"xe", 0}, {"xf", 0}, {"xg", 0}, {"xh", 1}, {"xhi", 2}},
       "xa:0 xb:0 xc:0 xd:0 xe:0 xf:0 xg:0 xh:1 xhi:2 "},
      {{{"", 1}, {"a\x04", 1}, {std::string(kMaxWord + 1, 'a'), 1}, {"b", 1}}, "b:1 "},
  };
  for (const auto& c : cases) {
    const auto dict = PzDict::Load(MakeDictImage(c.words));
    ASSERT_NE(dict, nullptr) << c.found;
    EXPECT_EQ(Words(*dict), c.found);
    // In the case with "xa" to "xhi", "x" is in the tree but only as a beginning, which must not
    // count as a word.
    EXPECT_FALSE(dict->CheckWord("x"));
  }
  uint8_t attribute = 0;
  const auto longest = PzDict::Load(MakeDictImage({{std::string(kMaxWord, 'a'), 1}}));
  EXPECT_TRUE(longest->CheckWord(std::string(kMaxWord, 'a'), &attribute));
  EXPECT_EQ(attribute, 1);
}

TEST(PzDictTest, LeavesLongWordsOutOfLargeLists) {
  std::vector<DictWord> words = {{"short", 1}};
  for (uint32_t i = 0; i <= kMaxLevel; ++i) {
    std::string word = "aaaaaa";
    // Spreads the number over five letters, four bits each, so that all words differ: 0x12 gives
    // "cbaaaa". That makes kMaxLevel + 1 of them, one more than the limit.
    for (size_t k = 0; k < 5; ++k) word[k] = static_cast<char>('a' + (i >> 4 * k & 15));
    words.push_back({word, 0});
  }
  EXPECT_EQ(Words(*PzDict::Make(words)), "short:1 ");
}

// In any order, words that are added make the image that the builder writes.
TEST(PzDictTest, TakesWords) {
  std::vector<DictWord> words;
  unsigned number = 1;
  // Starts from the same number in every run, so a failure can be repeated. The division takes the
  // upper bits, since the low ones of such a generator repeat soon.
  const auto next = [&](unsigned below) { return (number = number * 1103515245 + 12345) / 65536 % below; };
  const auto dict = PzDict::Make({});
  EXPECT_FALSE(dict->AddWord("", 0) || dict->AddWord("a\x04", 0) || dict->AddWord(std::string(kMaxWord + 1, 'a'), 0));
  EXPECT_FALSE(dict->changed());
  for (int i = 0; i < 300; ++i) {
    // Short words from ten letters often repeat or begin one another; the hundredth is as long as
    // a word may be, which deepens the tree at once.
    std::string word(i == 99 ? kMaxWord : 1 + next(5), 'a');
    for (char& c : word) c = static_cast<char>("abcdefghi\xE9"[next(10)]);
    words.push_back({word, static_cast<int>(next(5))});
    ASSERT_TRUE(dict->AddWord(word, words.back().attribute));
    const auto made = PzDict::Make(words);
    // Comparing after each word shows the first one that makes the two images differ.
    ASSERT_EQ(dict->Save(), made->Save()) << i << " " << word;
    ASSERT_EQ(Words(*dict), Words(*made));
  }
  EXPECT_TRUE(dict->changed());
  EXPECT_EQ(Words(*PzDict::Load(dict->Save())), Words(*dict));
}

// Endings of English words: able, ness and 's. The last two share "s", and all of them the end.
std::vector<std::byte> CompactImage() {
  // The length is given because the image contains zero bytes, where a plain literal would seem to
  // end. The literal is cut before "an", as the "a" would otherwise be read as a digit of the \x06
  // before it.
  constexpr std::string_view kImage(
      "RCDT\0\1\x0C\0\x60\0\0\0\x60\0\0\0\x0C\0\0\0\x04\0\0\0"
      "\x28\0\0\0\0\0\0\0\x36\0\0\0\1\0\0\0\x40\0\0\0\3\0\0\0\x4A\0\0\0\5\0\0\0\x57\0\0\0\7\0\0\0"
      "\x08\0\0\0\0\0\0\0\1\x80\x06"
      "an\xA7"
      "\x08\0\0\0\0\0\0\0\xE2\xE5"
      "\x08\0\0\0\0\0\0\0\xEC\xF3"
      "\x08\0\0\0\0\0\0\0\xE5\1\x80\x07\xC0"
      "\x08\0\0\0\0\0\0\0\x81"
      "\x0C\0\0\0\0\0\x07\0\0\0\1s"
      "\4\0\0\0",
      136);
  const auto* bytes = reinterpret_cast<const std::byte*>(kImage.data());
  return {bytes, bytes + kImage.size()};
}

TEST(PzDictTest, ReadsCompactImages) {
  const std::vector<std::byte> image = CompactImage();
  const auto dict = PzDict::Load(image);
  ASSERT_NE(dict, nullptr);
  EXPECT_EQ(Words(*dict), "'s:0 able:0 ness:0 ");
  EXPECT_TRUE(dict->CheckWord("ness"));
  EXPECT_FALSE(dict->AddWord("ly", 0));
  EXPECT_EQ(dict->Save(), image);
  EXPECT_EQ(ImageSize(image.data()), image.size());
}

class PzDictImageTest : public testing::TestWithParam<std::vector<std::byte>> {};
INSTANTIATE_TEST_SUITE_P(, PzDictImageTest,
                         testing::Values(MakeDictImage({{"to", 2}, {"tea", 3}, {"ten", 0}, {"inn", 1}, {"\xE9t", 1}}),
                                         CompactImage()));

TEST_P(PzDictImageTest, IsRefusedOrReadWhenDamaged) {
  const std::vector<std::byte>& image = GetParam();
  // Every shorter part has to be refused, down to the empty one.
  for (size_t size = 0; size < image.size(); ++size) {
    const std::vector<std::byte> part(image.begin(), image.begin() + static_cast<long>(size));
    EXPECT_EQ(PzDict::Load(part), nullptr) << size;
  }
  for (size_t i = 0; i < image.size(); ++i) {
    for (int value = 0; value < 256; ++value) {
      std::vector<std::byte> damaged = image;
      damaged[i] = static_cast<std::byte>(value);
      // Some changes still give an image that loads. Its words don't matter then, only that the
      // walk through them comes to an end.
      if (const auto dict = PzDict::Load(damaged)) Words(*dict);
    }
  }
}

}  // namespace
}  // namespace dictionary
