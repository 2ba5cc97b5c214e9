/*
 * Tests the dictionary on images made in memory, and the word revision on top of it. Read puts an
 * image into a block of exactly its size; the dictionary refers to that block, which must
 * therefore outlive the lookups. Revise builds a few candidates with two paths over them and
 * returns the best path's text, with a prefix if the revision reports a change.
 */
#include "lines/worddict.h"

#include <gtest/gtest.h>

#include <memory>

#include "common/testsegment.h"
#include "lines/testdict.h"

namespace umber {
namespace {

const std::vector<std::u16string> kWords = {u"a", u"ab", u"cafe", u"café", u"cafés", u"łódź", u"straßenbau"};

// In memory of its own, so that a read outside is seen.
bool Read(tagKDFDICT& dict, const std::string& image, std::unique_ptr<std::byte[]>* memory) {
  memory->reset(new std::byte[image.size()]);
  std::copy_n(reinterpret_cast<const std::byte*>(image.data()), image.size(), memory->get());
  return KDF_ReadDict(dict, {memory->get(), image.size()});
}

TEST(WordDictTest, FindsWords) {
  for (const int flag : {0, 1}) {
    tagKDFDICT dict{};
    std::unique_ptr<std::byte[]> memory;
    ASSERT_TRUE(Read(dict, MakeTestDict(kWords, 2, flag), &memory));
    EXPECT_EQ(KDF_GetCurMaxWordLen(dict), 10);
    for (const std::u16string& word : kWords) EXPECT_TRUE(KDF_SearchData(dict, word));
    // The empty word and straßenbauamt, with 13 characters, fail by their length; lodz and cafè
    // differ from entries only in accents, which the exact search doesn't forgive.
    for (const char16_t* word : {u"", u"b", u"lodz", u"cafè", u"straßenbauamt"}) {
      EXPECT_FALSE(KDF_SearchData(dict, word));
    }
    std::u16string word = u"lodz";
    EXPECT_TRUE(KDF_SearchDataApprox(dict, word));
    EXPECT_EQ(word, u"łódź");
    word = u"lody";
    EXPECT_FALSE(KDF_SearchDataApprox(dict, word));
  }
  tagKDFDICT dict{};
  const std::string narrow = MakeTestDict({u"ab", u"ac"}, 1);
  ASSERT_TRUE(KDF_ReadDict(dict, std::as_bytes(std::span(narrow))));
  EXPECT_TRUE(KDF_SearchData(dict, u"ac"));
}

TEST(WordDictTest, DamagedImagesDoNoHarm) {
  const std::string image = MakeTestDict(kWords, 2, 1);
  std::unique_ptr<std::byte[]> memory, other;
  tagKDFDICT dict{};
  ASSERT_TRUE(Read(dict, image, &memory));
  // The cut images go to other, since dict still refers to the bytes in memory and is searched
  // afterwards.
  for (size_t size = 0; size < image.size(); ++size) EXPECT_FALSE(Read(dict, image.substr(0, size), &other)) << size;
  EXPECT_TRUE(KDF_SearchData(dict, u"ab"));  // stayed as it was
  for (size_t i = 0; i < image.size(); ++i) {
    for (int bit = 0; bit < 8; ++bit) {
      std::string damaged = image;
      damaged[i] = static_cast<char>(damaged[i] ^ 1 << bit);
      tagKDFDICT read{};
      // Some flips, such as one in a letter, can leave a valid image; the searches then need only
      // stay inside it, and their answers aren't checked.
      if (!Read(read, damaged, &other)) continue;
      for (const std::u16string& word : kWords) KDF_SearchData(read, word);
    }
  }
  std::string no_width = MakeTestDict({}, 0, 1);
  EXPECT_FALSE(Read(dict, no_width, &other));
}

// Rewrites the best text by the dictionary.
std::u16string Revise(int32_t distance, const tagKAVRC& rc) {
  TestSegment segment(2, {{0, 0, 'o', distance}, {0, 0, 'a', distance + 20}, {1, 1, 'b', distance}, {0, 1, 'k', 300}});
  tagPATHCANDIDATE paths[2];
  // The score is ten times the mean distance, as the revision computes it: twice 150 gives 1500.
  paths[0] = {2, 10 * distance, 0, {{0, 0, 0, segment.matrix.Result(0, 0)}, {1, 1, 0, segment.matrix.Result(1, 1)}}};
  paths[1] = {1, 3000, 0, {{0, 1, 0, segment.matrix.Result(0, 1)}}};
  const bool revised = WORD_CheckWordRevision(rc, paths, 2);
  std::u16string text = revised ? u"revised " : u"";
  for (int i = 0; i < paths[0].nChar; ++i) text += paths[0].udSeg[i].pudResult->udCandList[0].unCode;
  return text;
}

TEST(WordRevTest, ReadsWhatIsAWord) {
  tagKAVRC rc{};
  rc.nRecogMode = kLetterModes;
  EXPECT_EQ(Revise(150, rc), u"ob");
  {
    const TestDictionary words({u"ab"});
    EXPECT_EQ(Revise(150, rc), u"revised ab");
    // A score of 600 is within the gate of 700, so no other candidates are tried.
    EXPECT_EQ(Revise(60, rc), u"ob");  // sure enough
  }
  const TestDictionary words({u"öb"});
  EXPECT_EQ(Revise(100, rc), u"ob");
  rc.nEuroLang1 = 0x2;
  EXPECT_EQ(Revise(100, rc), u"revised öb");
  EXPECT_EQ(Revise(150, rc), u"revised öb");
}

}  // namespace
}  // namespace umber
