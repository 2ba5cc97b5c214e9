/*
 * Checks the conversions on small words: scores and alternates in both matrix types, the closing
 * up of blocks that no reading covers, and the way from ink to trace and from texts to characters.
 * Convert flattens a matrix to one line of text, so that one comparison covers its dimension, end
 * strokes, boxes and candidates.
 */
#include "libhwr/converter.h"

#include <gtest/gtest.h>

#include "common/testsegment.h"
#include "hwr/common/inktext.h"

namespace kavrin::hwr {
namespace {

// "0-0 [end stroke; box] candidates with scores" for each reading.
std::string Convert(const umber::TestSegment& word, Converter::MatrixType type) {
  Recognizer::BlockMatrix matrix;
  EXPECT_EQ(Converter::ConvertMatrix(word.matrix, type, matrix), kSuccess);
  std::string text = std::to_string(matrix.dimension());
  for (uint32_t i = 0; i < matrix.dimension(); ++i) {
    for (uint32_t k = i; k < matrix.dimension(); ++k) {
      const Recognizer::Block& block = matrix.At(i, k);
      if (block.candidates.empty()) continue;
      text += " | " + std::to_string(i) + '-' + std::to_string(k) + " [" + Text(block.indexes) + "; " +
              std::to_string(block.bound.left) + '-' + std::to_string(block.bound.right) + ']';
      for (const auto& c : block.candidates) (text += ' ') += char(c.text[0]) + std::to_string(c.score);
    }
  }
  return text;
}

TEST(ConverterTest, RatesTheReadingsOfAWord) {
  // The c at 121 is beyond the mixed limit and vanishes with its alternate, while the z at 120 is
  // just kept.
  const umber::TestSegment word(3, {{0, 0, 'v', 0}, {0, 0, 'i', 119}, {0, 0, 'c', 121}, {0, 2, 'z', 120}});
  EXPECT_EQ(Convert(word, Converter::kMixedMatrix), "3 | 0-0 [1; 0-15] v4999 V4989 u4989 i41 | 0-2 [3; 0-55] z0 Z-10");
  const umber::TestSegment letters(1, {{0, 0, 'v', 6}, {0, 0, 'c', 100}, {0, 0, 'i', 30000}, {0, 0, 'x', 30001}});
  EXPECT_EQ(Convert(letters, Converter::kAlnumMatrix), "1 | 0-0 [1; 0-15] v5000 c4984 i2");
}

TEST(ConverterTest, LeavesOutWhatNobodyCanRead) {
  // Blocks 0 and 2 are in no reading; the end strokes 2 and 5 still count them.
  const umber::TestSegment word(5, {{1, 1, 'b', 0}, {3, 4, 'd', 0}});
  EXPECT_EQ(Convert(word, Converter::kMixedMatrix), "3 | 0-0 [2; 20-35] b4999 | 1-2 [5; 60-95] d4999");
  EXPECT_EQ(Convert({2, {}}, Converter::kMixedMatrix), "0");
}

TEST(ConverterTest, MakesTracesAndCharacters) {
  static const umber::tagKAVINK ink{2, 3, {0, 3, 3}, {{1, 2}, {3, 4}, {-5, 6}}};
  // Filled beforehand, to show that the old points go.
  Trace trace = Ink("9,9 |");
  EXPECT_EQ(Converter::ConvertInk(ink, trace), kSuccess);
  EXPECT_EQ(Text(trace), "1,2 3,4 -5,6 |");

  MutableArray<Recognizer::Candidates> words;
  words.Resize(2);
  for (const WideChar* text : {u"ab", u"x"}) words[0].PushBack({text});
  // The third text has no partner in the first word, so two ranks remain: "ab c" and "x yz".
  for (const WideChar* text : {u"c", u"yz", u"-"}) words[1].PushBack({text});
  umber::tagKAVRESULT results[umber::kMaxResults];
  const int count = Converter::ConvertCandidates(words, results);
  EXPECT_EQ(umber::FirstCodes(results, count), u"ab c");
  EXPECT_EQ(results[1].nCand, 2);
  EXPECT_EQ(results[1].udCandList[1].unCode, u' ');
}

}  // namespace
}  // namespace kavrin::hwr
