#include "wrapper/runon.h"

#include <gtest/gtest.h>

#include "common/state.h"
#include "lines/testwriter.h"

namespace umber {
namespace {

// The matrices of a Korean line that has letters, too: "1: c" for a block that is read as c.
std::string ReadKorean(const tagKAVINK& ink) {
  engine.Reset();
  tagKAVRC rc{};
  rc.nRecogMode = kHangulMode | kUnicodeOutput;
  rc.nRecogOption = kMixedLower;
  rc.nCandidate = 10;
  kavrin::MutableArray<kavrin::hwr::Recognizer::BlockMatrix> words;
  EXPECT_TRUE(MReadKoreanWords(rc, ink, words));
  std::string text;
  for (const auto& word : words) {
    text += word.continues_word ? "-[" : "[";
    for (uint32_t i = 0; i < word.dimension(); ++i) {
      const auto& candidates = word.At(i, i).candidates;
      text += candidates.empty() ? '?' : static_cast<char>(candidates[0].text[0]);
    }
    text += ']';
  }
  return text;
}

TEST(RunonTest, KoreanLinesGiveAMatrixForEachWord) {
  const TestWriter writer(u"clvz");
  EXPECT_EQ(ReadKorean(writer.Write(u"czv")), "[czv]");
  EXPECT_EQ(ReadKorean(writer.Write(u"cz vlc")), "[cz][vlc]");
  // A long word is cut in front of a character.
  EXPECT_EQ(ReadKorean(writer.Write(std::u16string(60, u'c'))),
            "[" + std::string(48, 'c') + "]-[" + std::string(12, 'c') + "]");
  // What nobody can read would stop the path search.
  EXPECT_EQ(ReadKorean(writer.Write(u"cz-v")), "[czv]");
  EXPECT_EQ(ReadKorean(writer.Write(u"c - v")), "[c][v]");
  EXPECT_EQ(ReadKorean(writer.Write(u"-")), "");
}

}  // namespace
}  // namespace umber
