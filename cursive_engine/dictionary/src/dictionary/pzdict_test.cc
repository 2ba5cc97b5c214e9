#include "dictionary/pzdict.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace dictionary {
namespace {

// All words with their attributes, in the order of the tree.
std::string Words(const PzDict& dict) {
  std::string all;
  const auto walk = [&](const auto& self, const fw_buf_type* at, const std::string& word) -> void {
    std::vector<fw_buf_type> symbols(kMaxSymbols);
    symbols.resize(dict.GetNextSyms(at, symbols.data()));
    for (const fw_buf_type& s : symbols) {
      const std::string longer = word + static_cast<char>(s.symbol);
      if (s.status >= kWord) all += longer + ":" + std::to_string(s.attribute) + " ";
      if (s.status != kLastWord) self(self, &s, longer);
    }
  };
  walk(walk, nullptr, "");
  return all;
}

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
    EXPECT_FALSE(dict->CheckWord("x"));
  }
  uint8_t attribute = 0;
  const auto longest = PzDict::Load(MakeDictImage({{std::string(kMaxWord, 'a'), 1}}));
  EXPECT_TRUE(longest->CheckWord(std::string(kMaxWord, 'a'), &attribute));
  EXPECT_EQ(attribute, 1);
}

TEST(PzDictTest, RefusesOrReadsDamagedImages) {
  const std::vector<std::byte> image = MakeDictImage({{"to", 2}, {"tea", 3}, {"ten", 0}, {"inn", 1}, {"\xE9t", 1}});
  for (size_t size = 0; size < image.size(); ++size) {
    const std::vector<std::byte> part(image.begin(), image.begin() + static_cast<long>(size));
    EXPECT_EQ(PzDict::Load(part), nullptr) << size;
  }
  for (size_t i = 0; i < image.size(); ++i) {
    for (int value = 0; value < 256; ++value) {
      std::vector<std::byte> damaged = image;
      damaged[i] = static_cast<std::byte>(value);
      if (const auto dict = PzDict::Load(damaged)) Words(*dict);
    }
  }
}

}  // namespace
}  // namespace dictionary
