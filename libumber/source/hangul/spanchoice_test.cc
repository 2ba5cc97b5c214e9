/*
 * Checks the choice between letters and syllables on spans made from drawn strokes, and the
 * verdicts on emoticon signs. The fixture turns strokes into written ink, prepared ink, blocks and
 * a word matrix, and builds a Span on them. The tests feed candidate lists with set distances to
 * FindBestCand and ChooseEmoHangulJaso and compare the text of the answer. The last test needs no
 * ink, as it only asks which stroke numbers a sign may have.
 */
#include "hangul/spanchoice.h"

#include <gtest/gtest.h>

#include "common/blockmeasures.h"
#include "common/testsegment.h"
#include "hangul/emoticons.h"
#include "hangul/preprocess.h"
#include "hangul/testsyllables.h"
#include "hangul/testtext.h"

namespace umber {
namespace {

// One block for all strokes, or, with a stroke that begins the second one, two.
class HangulSpans : public testing::Test {
 protected:
  // The reference holds until the next call, which builds a new span from the same members. A
  // second of 0 gives one block, since stroke 0 begins a block anyway.
  const Span& Make(const std::vector<TestStroke>& strokes, int second = 0, char16_t block_code = 0) {
    ink_ = DrawTestInk(strokes);
    compact_ = DrawCompactInk(strokes);
    // The rules read falls and frame boxes from this prepared copy, so it has to be ready before
    // the span is used.
    EXPECT_TRUE(PREP_Preprocessing({}, compact_));
    int width, height;
    tagKAVRECT boxes[kMaxStrokes];
    WORD_CharSizeEstimation(ink_, boxes, &width, &height);
    blocks_.Resize(0);
    for (int i = 0; i < ink_.nStrokes; ++i) {
      if (i == 0 || i == second) {
        blocks_.PushBack({i, i + 1, boxes[i], 0});
        continue;
      }
      tagBasicBlock& block = blocks_.back();
      block.nEndStroke = i + 1;
      // A block's box grows with each stroke that joins it.
      block.udRect = block.udRect.Union(boxes[i]);
    }
    const int count = static_cast<int>(blocks_.size());
    EXPECT_TRUE(word_.Start({blocks_.data(), count}));
    // Stands for an earlier reading of the first block alone, which BlockReading(0) then finds.
    if (block_code != 0) *word_.Add(0, 0) = MakeResult({&block_code, 1}, 40, 0);
    // The size is fixed at 200, so the strokes' coordinates decide which limits a case meets.
    return span_.emplace(ink_, compact_, word_, 0, count - 1, 200);
  }

  tagKAVINK ink_;
  tagKAVINKC compact_;
  BlockList blocks_;
  tagMATRIXLST word_;
  // Refers to the ink, the compact ink and the matrix above, so these have to outlive it.
  std::optional<Span> span_;
};

const std::vector<TestStroke> kNa = {{{0, 20}, {0, 150}, {100, 150}}, {{150, 0}, {150, 200}}, {{150, 100}, {190, 100}}};
// One stroke that runs back to the left in its middle, with no ㄹ before it, so a distance of 40
// comes out as 40 * 56 / 25 = 89.
const std::vector<TestStroke> kRiul = {{{0, 0}, {180, 0}, {180, 80}, {0, 80}, {0, 170}, {180, 170}}};

TEST_F(HangulSpans, LetterOrSyllable) {
  // The distances sit near the limits: 119 is just over the 118 allowed to a letter, and ㅏ at 70
  // pays 27 percent and comes out at 88. The flat ㅡ wins at 60 against 으 at 40 because the span is
  // too low for a syllable.
  const struct {
    const char* what;
    std::vector<TestStroke> strokes;
    std::u16string_view syllables;
    int syllable_distance;
    std::u16string_view letters;
    int letter_distance;
    const char* expected;
  } cases[] = {
      {"no letter", kNa, u"나", 50, u"", 0, "나:50"},
      {"a bad letter", kNa, u"나", 90, u"ㄴ", 119, "나:90"},
      {"neither", kNa, u"", 0, u"ㄴ", 119, ""},
      {"no syllable", kRiul, u"", 0, u"ㄹ", 40, "ㄹ:89"},
      {"ㄹ is nearer", kRiul, u"를", 130, u"ㄹ", 40, "ㄹ:89"},
      {"것 is nearer", kRiul, u"것", 40, u"ㄹ", 45, "것:40"},
      {"ㄹ would do, but 나 is likelier", kNa, u"나", 60, u"ㄹ", 50, "나:60"},
      {"a vowel beside others pays", {{{0, 0}, {0, 200}}, {{0, 100}, {90, 100}}}, u"아", 140, u"ㅏ", 70, "ㅏ:88"},
      {"ㅏ drawn as ㅅ", {{{90, 0}, {0, 120}}, {{60, 40}, {160, 110}}}, u"", 0, u"ㅏㅅ", 40, "ㅅ:50"},
      {"flat", {{{0, 0}, {200, 0}}, {{0, 30}, {200, 40}}}, u"으", 40, u"ㅡ", 60, "ㅡ:60"},
  };
  for (const auto& c : cases) {
    const Span& span = Make(c.strokes);
    // Later candidates stand 10 apart, so ㅅ behind ㅏ at 40 has 50. Only as much of the answer is
    // compared as the case spells out.
    EXPECT_EQ(Show(FindBestCand(span, MakeResult(c.syllables, c.syllable_distance, 10),
                                MakeResult(c.letters, c.letter_distance, 10)))
                  .substr(0, std::string_view(c.expected).size()),
              c.expected)
        << c.what;
  }
  // Two blocks of which the first is a ㄹ.
  const std::vector<TestStroke> ri = {kRiul[0], {{230, 0}, {230, 190}}};
  // 리 at 60 is under twice the 50 of 라, so the ㄹ in the first block lets it move up, and each
  // keeps its own distance.
  EXPECT_EQ(Show(FindBestCand(Make(ri, 1, u'ㄹ'), MakeResult(u"라리", 50, 10), MakeResult(u"", 0, 0))), "리:60 라:50");
}

TEST_F(HangulSpans, BesideEmoticons) {
  const struct {
    const char* what;
    std::vector<TestStroke> strokes;
    std::u16string_view codes;
    EmoVerdict verdict;
    const char* expected;
  } cases[] = {
      {"a syllable", kNa, u"나", kKept, "나:40"},
      {"a low syllable", {{{0, 0}, {150, 0}, {150, 60}}}, u"그", kRejected, "그:106"},
      {"a small dot", {{{0, 0}, {10, 10}}}, u"그", kKept, ".:40"},
      {"a small dot that is far", {{{0, 0}, {10, 10}}}, u"그ㅡ.", kRejected, "그:30000 ㅡ:90 .:140"},
      {"ㅌ without its bar", {{{0, 0}, {100, 0}}, {{0, 0}, {0, 150}}}, u"ㅌㄷ", kRejected, "ㅌ:106 ㄷ:90"},
      {"a letter", kRiul, u"ㄹ", kKept, "ㄹ:89"},
  };
  tagKAVRC rc{};
  rc.nRecogOption = 1;
  for (const auto& c : cases) {
    const Span& span = Make(c.strokes);
    // The candidates stand 50 apart, at 40, 90 and 140. The call changes this list in place, so
    // both the verdict and the list are checked.
    tagKAVRESULT result = MakeResult(c.codes, 40, 50);
    result.udCandList[0].udRect = span.box();
    EXPECT_EQ(ChooseEmoHangulJaso(rc, span, result), c.verdict) << c.what;
    EXPECT_EQ(Show(result), c.expected) << c.what;
  }
}

TEST(HangulEmoticons, StrokesOfSigns) {
  const struct {
    uint32_t option;
    char16_t code;
    int strokes;
    bool bare_only, expected;
  } cases[] = {
      {1, u'>', 1, false, true}, {1, u'>', 1, true, false},  {2, u'>', 1, true, true},  {1, u'*', 3, false, true},
      {1, u';', 2, false, true}, {2, u';', 2, false, false}, {2, u'!', 2, false, true}, {1, u'*', 4, false, false},
  };
  for (const auto& c : cases) {
    tagKAVRC rc{};
    rc.nRecogOption = c.option;
    EXPECT_EQ(CheckValidEmoBlock(rc, c.code, c.strokes, c.bare_only), c.expected)
        << ToUtf8(c.code) << ' ' << c.option << ' ' << c.strokes;
  }
}

}  // namespace
}  // namespace umber
