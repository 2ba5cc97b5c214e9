/*
 * Builds small lists, a model and six blocks of ink, and writes texts character by character to
 * see how whole words change the cost. Just the corrections are added to the starting cost, not
 * the pair costs themselves, so the expected sums show what WordScores did.
 */
#include "line_engine/words/word_scores.h"

#include <gtest/gtest.h>

#include <vector>

#include "support/line_pack.h"

namespace line_engine {
namespace {

class WordScoresTest : public testing::Test {
 protected:
  WordScoresTest() {
    EXPECT_TRUE(LineModel::Open(image_.data(), image_.size(), &model_));
    std::vector<InkPoint> ink;
    // The strokes stand at 0, 240, 480, 1120, 1360 and 1600, so the gap behind the third is 640
    // instead of 240.
    for (uint16_t i = 0; i < 6; i++) {
      // Wide gaps behind the third.
      const auto x = static_cast<uint16_t>(i * 240 + (i > 2 ? 400 : 0));
      ink.insert(ink.end(), {{x, 0}, {x, 200}, kStrokeEnd});
    }
    ink.push_back(kInkEnd);
    blocks_.Clear();
    (void)blocks_.Segment(ink.data(), 6);
    EXPECT_EQ(blocks_.size(), 6);
  }

  static std::vector<uint8_t> List(std::initializer_list<std::u16string_view> words) {
    std::vector<uint8_t> buffer(UserWordList::kSmallest);
    EXPECT_EQ(UserWordList::Create(buffer.data(), buffer.size()), UserWordList::kDone);
    UserWordList list(buffer.data(), buffer.size());
    // The stamp serves as the word's value. A short word has to come before the longer one it
    // begins, or Add would answer kPresent.
    for (const auto word : words) EXPECT_EQ(list.Add(word, 64), UserWordList::kDone);
    return buffer;
  }

  // The text's cost once all characters were added to it, from 1,000 on.
  int Write(std::u16string_view text, bool latin, int* spaces = nullptr) {
    const WordScores scores(model_, blocks_, lists_);
    ScoredPath now;
    now.path.language = 1000;
    for (const char16_t code : text) {
      ScoredPath next = now, spaced;
      // Each character ends at the block with its own index, which is where WeighGaps looks up the
      // gaps.
      next.path.ends[next.path.characters++] = now.path.characters;
      next.path.Append(code);
      // The first character has no pair, so scoring starts with the second.
      if (now.path.characters && !latin) scores.AddWord(now, &next);
      // A path with a space is only counted; writing goes on with the one without.
      if (now.path.characters && latin && scores.AddLatin(now, &next, &spaced) && spaces) ++*spaces;
      now = next;
    }
    return now.path.language;
  }

  std::vector<uint8_t> image_ = support::LinePack().Image();
  LineModel model_;
  Blocks blocks_;
  std::vector<uint8_t> values_ = List({u"中国", u"中国人"}), others_ = List({u"on line"}),
                       latin_ = List({u"ａｂ", u"ａｂｃ"});
  // Has to be declared after the three buffers, whose addresses it takes.
  const WordScores::Lists lists_{{values_.data(), values_.size(), WordList::kUser},
                                 {others_.data(), others_.size(), WordList::kUser},
                                 {latin_.data(), latin_.size(), WordList::kUser}};
};

TEST_F(WordScoresTest, WordsChangeTheCost) {
  const WordScores scores(model_, blocks_, lists_);
  // Becomes the narrow "on", the beginning of "on line". 中国 is in the values, but Find doesn't
  // look there.
  EXPECT_EQ(scores.Find(u"ｏｎ"), kWordPrefix);
  EXPECT_EQ(scores.Find(u"中国"), kNotListed);

  EXPECT_EQ(Write(u"中人", false), 1000);
  EXPECT_EQ(Write(u"中国", false), 1000 + 64);  // the word's value, as the pair itself is rare
  // 中国 is charged 64 on the way, and the whole word then 64 for each of its two pairs, which makes
  // 1,192.
  EXPECT_EQ(Write(u"中国人", false), 1000 + 64 + 2 * 64);

  int spaces = 0;
  // ａｂ and ａｂｃ are listed and earn the bonus twice, while ａｄ and ｄｃ aren't.
  EXPECT_LT(Write(u"ａｂｃ", true, &spaces), Write(u"ａｄｃ", true));
  EXPECT_EQ(Write(u"ＡＢＣ", true), Write(u"ａｂｃ", true));
  EXPECT_GT(spaces, 0);
}

}  // namespace
}  // namespace line_engine
