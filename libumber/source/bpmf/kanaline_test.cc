/*
 * Draws kana, sound marks and signs from a few points and checks what the recognizer reads from
 * them, alone and in lines. The templates are made from the same drawings by the engine's own
 * feature code, so a test depends on no real template data. The fixture puts these templates in
 * place, and the tests swap them for empty, other or cut-off ones. Helpers shift drawings sideways
 * and join them into lines, and the first candidate of each result is what counts as read.
 */
#include <gmock/gmock.h>

#include <utility>

#include "bpmf/kanatext.h"
#include "common/bounds.h"
#include "common/calls.h"
#include "common/efeature.h"
#include "common/resample.h"
#include "common/state.h"
#include "common/testblock.h"
#include "common/testink.h"

namespace umber {
namespace {

using Strokes = std::vector<TestStroke>;

const Strokes kKa = {{{5, 30}, {90, 28}, {80, 95}}, {{45, 0}, {10, 95}}};
const Strokes kHa = {{{35, 20}, {5, 95}}, {{60, 20}, {95, 95}}};
const Strokes kKu = {{{40, 0}, {5, 45}}, {{35, 15}, {88, 15}, {20, 95}}};
const Strokes kNo = {{{80, 5}, {5, 95}}};
// The marks lie at the upper right of a body that is about 100 wide, and partly above its top at
// 0.
const Strokes kDashes = {{{88, 0}, {96, 14}}, {{102, -6}, {110, 8}}};
const Strokes kZigzag = {{{88, -5}, {91, 22}, {104, -8}, {108, 19}}};
const Strokes kRing = {{{100, -10}, {92, -2}, {100, 6}, {108, -2}, {100, -10}}};
// Low and small enough for a stop in a line from 0 to 95: its top at 75 is below three fifths of
// the height, and its bottom reaches the end. It closes on itself, which makes it 。, while the
// comma below runs 17 right and 20 down.
const Strokes kFullStop = {{{20, 75}, {10, 85}, {20, 95}, {30, 85}, {20, 75}}};
const Strokes kComma = {{{5, 75}, {22, 95}}};
const Strokes kOpening = {{{70, 0}, {30, 0}, {30, 60}}};
const Strokes kClosing = {{{60, 40}, {60, 95}, {20, 95}}};
// Eight crossing strokes, more than the six a kana may have, so nothing is read where they stand.
const Strokes kScribble = {{{0, 0}, {90, 90}},  {{90, 0}, {0, 90}},  {{0, 40}, {90, 45}}, {{45, 0}, {40, 90}},
                           {{10, 0}, {80, 90}}, {{80, 0}, {10, 90}}, {{0, 20}, {90, 25}}, {{20, 0}, {25, 90}}};

void Append(Strokes& ink, const Strokes& more, double x = 0) {
  for (TestStroke stroke : more) {
    for (TestPoint& p : stroke) p.x += x;
    ink.push_back(std::move(stroke));
  }
}

// Characters start 130 apart and are about 100 wide, so that a gap is left between neighbours,
// even after a body with a mark: バ ends at 110, and the カ behind it begins at 135.
Strokes Line(const std::vector<Strokes>& characters, double x = 0) {
  Strokes line;
  for (const Strokes& character : characters) {
    Append(line, character, x);
    x += 130;
  }
  return line;
}

// Goes through engine._cvtData, which the next ink overwrites, so the features are taken out at
// once. The model gets one feature record for each stroke.
TestModel MakeModel(char16_t code, const Strokes& strokes) {
  tagKAVINKC ink;
  tagENGFEATURE fet[kMaxCharacterStrokes]{};
  EXPECT_TRUE(Ink2InkC(ink, DrawTestInk(strokes)) && Ink2engData({}, ink, engine._cvtData));
  GetFeature(engine._cvtData, fet);
  return {code, 1, {fet, fet + strokes.size()}};
}

class KanaTest : public testing::Test {
 protected:
  KanaTest()
      : kana_(MakeTestBlock(
            {MakeModel(u'カ', kKa), MakeModel(u'ハ', kHa), MakeModel(u'ノ', kNo), MakeModel(u'ク', kKu)}, false)),
        marks_(MakeTestBlock({MakeModel(u'゛', kDashes), MakeModel(u'゛', kZigzag), MakeModel(u'゜', kRing)}, false)) {
    blocks_.Set(kKanaTemplate, kana_);
    blocks_.Set(kKanaMarkTemplate, marks_);
    rc_.nCandidate = 1;
    rc_.nRecogMode = kKatakanaMode | kUnicodeOutput;
  }

  std::u16string Read(const Strokes& strokes) {
    tagKAVRESULT results[kMaxResults];
    const int count = kavRecognizeSentenceKana(rc_, DrawTestInk(strokes), results, kMaxResults);
    std::u16string text;
    for (int i = 0; i < count; ++i) text += results[i].udCandList[0].unCode;
    return text;
  }

  TestBlocks blocks_;
  std::string kana_, marks_;
  tagKAVRC rc_{};
};

TEST_F(KanaTest, OneWithItsMark) {
  const struct {
    Strokes body, mark;
    char16_t kana;
    int scale = 1;
  } kCases[] = {{kKa, {}, u'カ'},      {kHa, {}, u'ハ'},      {kKa, kDashes, u'ガ'},
                {kHa, kDashes, u'バ'}, {kHa, kZigzag, u'バ'}, {kHa, kRing, u'パ'},
                {kNo, {}, u'ノ'},      {kKu, kDashes, u'グ'}, {kKu, kDashes, u'グ', 100}};
  // The pass with marks has to come first, because the second one empties the mark block and
  // nothing in this test restores it. Plain kana must still be read then.
  for (const bool has_marks : {true, false}) {
    if (!has_marks) blocks_.Set(kKanaMarkTemplate, "");
    for (const auto& c : kCases) {
      if (!has_marks && !c.mark.empty()) continue;
      Strokes strokes = c.body;
      Append(strokes, c.mark);
      tagKAVINK drawn = DrawTestInk(strokes);
      for (tagKAVPOINT& p : std::span(drawn.udPoints, drawn.nPoints)) {
        // Scaling comes after drawing and must leave the coordinates within int16_t. The large グ
        // has to be read like the small one.
        p = {static_cast<int16_t>(p.x * c.scale), static_cast<int16_t>(p.y * c.scale)};
      }
      tagKAVINKC ink;
      ASSERT_TRUE(Ink2InkC(ink, drawn));
      tagKAVRESULT result;
      ASSERT_TRUE(kavRecognizeKana(rc_, ink, result, engine._cvtData)) << int{c.kana};
      EXPECT_EQ(result.udCandList[0].unCode, c.kana);
      const engData& data = engine._cvtData;
      // The order is top, left, right, bottom. The engine still holds the data of the ink just
      // read, and a candidate's box must span the mark as well as the body.
      const tagKAVRECT whole = {data.nMinY, data.nMinX, data.nMaxX, data.nMaxY};
      for (int i = 0; i < result.nCand; ++i) EXPECT_EQ(result.udCandList[i].udRect, whole);
    }
  }
}

// Position and length must not matter: the line that begins at 20000 reads like the one at 0, and
// thirty カ come out as thirty. The scribble drops out without spoiling its neighbours.
TEST_F(KanaTest, Lines) {
  Strokes ba = kHa;
  Append(ba, kDashes);
  const std::vector<Strokes> long_line(30, kKa);
  const struct {
    Strokes ink;
    std::u16string text;
  } kCases[] = {
      {Line({kKa, kHa, kKa}), u"カハカ"},
      {Line({ba, kKa, kHa}), u"バカハ"},
      {Line({kKa, kFullStop, kHa, kComma, kKa, kFullStop}), u"カ。ハ、カ。"},
      {Line({kOpening, kKa, kHa, kClosing, kKa}), u"「カハ」カ"},
      {Line({kKa, kNo, kHa}), u"カノハ"},
      {Line({kKa, kScribble, kHa, kKa}), u"カハカ"},
      {Line({kKa, kScribble, kHa, kKa}, 20000), u"カハカ"},
      {Line(long_line), std::u16string(30, u'カ')},
      {kScribble, u""},
  };
  for (const auto& c : kCases) EXPECT_EQ(Read(c.ink), c.text);
}

// Results of another reader, whose letters become signs only beside kana. In the first line 。 is
// set before 」 is looked at, and 」 needs it, since it follows no kana itself. In the second the
// ring stands behind an H, so it stays an o.
TEST_F(KanaTest, SignsThatOthersReadAsLetters) {
  const struct {
    std::vector<Strokes> characters;
    std::u16string read, text;
  } kCases[] = {
      {{kOpening, kKa, kComma, kHa, kFullStop, kClosing}, u"rカxハoj", u"「カ、ハ。」"},
      {{kKa, kHa, kFullStop}, u"カHo", u"カHo"},
  };
  for (const auto& c : kCases) {
    const tagKAVINK ink = DrawTestInk(Line(c.characters));
    std::vector<tagKAVRESULT> results(c.read.size());
    for (size_t i = 0, stroke = 0; i < results.size(); ++i) {
      results[i].nCand = 1;
      tagCANDINFO& candidate = results[i].udCandList[0] = {c.read[i], 0, 0, {}};
      // Deals out the strokes in order: r gets stroke 0, カ strokes 1 and 2. The box must be that
      // of the stroke exactly, as KANA_ReadSigns finds the result by comparing boxes.
      const size_t begin = std::exchange(stroke, stroke + c.characters[i].size());
      PREP_GetBoundingRectangle(ink.udPoints, ink.unStrokeEnd[begin], ink.unStrokeEnd[stroke], candidate.udRect);
    }
    const int count = static_cast<int>(results.size());
    KANA_ReadSigns(ink, results.data(), count);
    std::u16string text;
    for (const tagKAVRESULT& result : results) text += result.udCandList[0].unCode;
    EXPECT_EQ(text, c.text);
  }
}

TEST_F(KanaTest, WordsDecideBetweenLookAlikes) {
  // Any letter may be a word. Nothing is a surprise or rare.
  static std::u16string_view known;
  // Gives 0 for a word, -2 for the beginning of one and -1 for anything else. known is static, so
  // the lambda can read it without a capture, and the loop below changes it between lines.
  SetKanaVocabulary([](std::u16string_view piece) {
    constexpr int32_t kPiece = -2;
    if (piece.size() == 1 || piece == known) return 0;
    return known.starts_with(piece) ? kPiece : -1;
  });
  const Strokes either = {{{10, 15}, {30, 40}}, {{92, 12}, {70, 60}, {20, 92}}};  // ソ or ン
  const Strokes tsu = {{{5, 20}, {20, 45}}, {{40, 12}, {52, 40}}, {{92, 12}, {70, 60}, {20, 92}}};
  Strokes small_tsu = tsu;
  // Halved and moved down by 45, the strokes reach from 51 to 91 instead of 12 to 92: a small
  // letter at the foot of the line.
  for (TestStroke& stroke : small_tsu) {
    for (TestPoint& p : stroke) p = {p.x / 2, 45 + p.y / 2};
  }
  // ソ and ン get the same strokes, so that their templates fit equally well and only the word can
  // decide.
  const std::string kana = MakeTestBlock({MakeModel(u'ツ', tsu), MakeModel(u'ソ', either), MakeModel(u'ン', either),
                                          MakeModel(u'ハ', kHa), MakeModel(u'ノ', kNo), MakeModel(u'ク', kKu)},
                                         false);
  blocks_.Set(kKanaTemplate, kana);
  const struct {
    std::u16string_view word;
    Strokes ink;
    std::u16string text;
  } kCases[] = {
      {u"ハン", Line({kHa, either}), u"ハン"}, {u"ハソ", Line({kHa, either}), u"ハソ"},
      {u"クハ", Line({kNo, kHa}), u"ノハ"},  // no word, but neat
      {u"", Line({kHa, tsu, kHa}), u"ハツハ"}, {u"", Line({kHa, small_tsu, kHa}), u"ハッハ"},
  };
  for (const auto& c : kCases) {
    known = c.word;
    EXPECT_EQ(Read(c.ink), c.text);
  }
  // The vocabulary is not part of the fixture and would otherwise stay set after this test.
  SetKanaVocabulary(nullptr);
}

// Cuts the template block after each possible number of bytes, from none to one short of the
// whole, and the mark block at the same place as far as it reaches. What is read doesn't matter,
// only that reading ends with a sensible count.
TEST_F(KanaTest, DamagedBlocks) {
  const Strokes line = Line({kKa, kHa});
  for (size_t size = 0; size < kana_.size(); ++size) {
    blocks_.Set(kKanaTemplate, kana_.substr(0, size));
    blocks_.Set(kKanaMarkTemplate, marks_.substr(0, std::min(size, marks_.size())));
    // The line has four strokes, and a result takes at least one.
    EXPECT_LE(Read(line).size(), 4u);
  }
}

}  // namespace
}  // namespace umber
