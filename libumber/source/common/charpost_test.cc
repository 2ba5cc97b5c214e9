/*
 * Checks what happens to candidates after recognition, and the handling of strokes in compact ink.
 * The tests of candidate lists share one path: Want resets the global engine and sets mode, area
 * and size rate, Make builds a list, the function under test changes it, and Codes turns it into
 * text to compare. Want must run before a test sets an area of its own, or that area is lost.
 */
#include "common/charpost.h"

#include <gmock/gmock.h>

#include "common/calls.h"
#include "common/candidates.h"
#include "common/charclass.h"
#include "common/resample.h"
#include "common/state.h"
#include "common/testink.h"

namespace umber {
namespace {

constexpr tagKAVRECT kArea = {100, 100, 499, 199};  // 100 units high, from where test ink has its 0

tagKAVRC Want(uint32_t mode, uint32_t lang1 = 0) {
  tagKAVRC rc{};
  rc.nRecogMode = mode;
  rc.nCandidate = 5;
  rc.nEuroLang1 = lang1;
  engine.Reset();
  engine._nOrgRecMode = mode;
  engine._udSettingArea = kArea;
  // Percent of the area's height: in kArea a letter 30 units high is small, and one of 70 has the
  // size of a capital.
  engine._nSizeRate = 40;
  return rc;
}

// The codes at distances 10, 20, ...
tagKAVRESULT Make(std::u16string_view codes) {
  tagKAVRESULT result;
  result.Clear();
  for (const char16_t code : codes) {
    // The count goes up first, so the first candidate gets distance 10 and index 0.
    const int32_t distance = 10 * ++result.nCand;
    result.udCandList[result.nCand - 1] = {code, 0, distance, {}};
  }
  return result;
}

// Leaves out the distances, so the tests compare only which candidates there are and their order.
std::u16string Codes(const tagKAVRESULT& result) {
  std::u16string codes;
  for (int i = 0; i < result.nCand; ++i) codes += result.udCandList[i].unCode;
  return codes;
}

// A stroke from corner to corner of a box.
tagKAVINK DrawBox(double width, double top, double bottom) { return DrawTestInk({{{0, top}, {width, bottom}}}); }
tagKAVINKC Compact(const tagKAVINK& ink) {
  tagKAVINKC compact;
  EXPECT_TRUE(Ink2InkC(compact, ink));
  return compact;
}

TEST(CharPost, SmallInk) {
  // The size counts both ends: 0 to 5 is 6 units, below the limit of 7, but 0 to 6 is 7.
  EXPECT_TRUE(IsDotSize(Compact(DrawBox(5, 0, 5)), 7));
  EXPECT_FALSE(IsDotSize(Compact(DrawBox(6, 0, 5)), 7));
  // Two strokes are no dot, however small.
  EXPECT_FALSE(IsDotSize(Compact(DrawTestInk({{{0, 0}}, {{1, 1}}})), 7));
  EXPECT_TRUE(IsDotPostConfirm(Compact(DrawTestInk({{{0, 0}}})), 0));
  // Ink this large passes for a full stop only if the best candidate is poor enough: 101 will do,
  // 100 won't.
  EXPECT_TRUE(IsDotPostConfirm(Compact(DrawBox(18, 0, 18)), 101));
  EXPECT_FALSE(IsDotPostConfirm(Compact(DrawBox(18, 0, 18)), 100));
}

TEST(CharPost, SignsByPlace) {
  constexpr uint32_t kSigns = kSymbolMode;
  constexpr uint32_t kDigitsSigns = kDigitMode | kSymbolMode;
  // Top and bottom read as percent, since the area is 100 units high. A sign found by its place
  // goes in front and the old one stays behind it. A comma too tall to be one changes places with
  // the next candidate, and stays where it is when it stands alone.
  const struct {
    const char* name;
    uint32_t mode;
    std::u16string_view before;
    int top, bottom;
    std::u16string_view after;
  } kCases[] = {
      {"comma at the top", kSigns, u",i", 0, 20, u"',i"},
      {"apostrophe at the foot", kSigns, u"'i", 80, 99, u",'i"},
      {"tall comma", kSigns, u",l!", 20, 60, u"l,!"},
      {"tall comma alone", kSigns, u",", 20, 60, u","},
      {"short bar", kSigns, u"|", 80, 99, u",|"},
      {"short bar among letters", kLowerMode, u"l", 80, 99, u"l"},
      {"small bracket at the top", kSigns, u"(", 0, 20, u"'("},
      {"low dash", kSigns, u"-", 80, 85, u"_-"},
      {"dash", kSigns, u"-", 50, 55, u"-"},
      {"raised dot", kSigns, u".", 40, 45, u"\u00b7."},
      {"backtick", kSigns, u"\\", 0, 20, u"`\\"},
      {"tall backtick", kSigns, u"`", 10, 90, u"\\`"},
      {"raised zero", kDigitsSigns, u"0o", 0, 30, u"\u00b00o"},
      {"zero", kDigitsSigns, u"0o", 10, 90, u"0o"},
      {"Arabic five", kDigitsSigns | kArabicMode, u"0", 10, 90, u"\u06650"},
      {"Arabic zero at the foot", kDigitsSigns | kArabicMode, u"\u0660", 90, 95, u".\u0660"},
      {"Arabic one at the top", kDigitMode | kArabicSymbolMode | kArabicMode, u"\u0661", 0, 15, u"'\u0661"},
  };
  for (const auto& c : kCases) {
    const tagKAVRC rc = Want(c.mode);
    tagKAVRESULT result = Make(c.before);
    ConfirmSymbolByLocation(rc, result, DrawBox(10, c.top, c.bottom));
    EXPECT_EQ(Codes(result), c.after) << c.name;
  }

  const tagKAVRC rc = Want(kDigitsSigns | kArabicMode);
  // The Arabic eight and the caret look alike, so height decides: a box from 110 to 130 gives the
  // caret, one from 110 to 190 the digit.
  RecoverInternalBuffer(Make(u"\u0668^"));
  EXPECT_EQ(kavSymbolOfLocation(rc, 0x668, {110, 0, 20, 130}, kArea), '^');
  EXPECT_EQ(kavSymbolOfLocation(rc, '^', {110, 0, 20, 190}, kArea), 0x668);
}

// A page tells nothing of a letter's size, but where a mark stands.
TEST(CharPost, InTheMiddleOfAPage) {
  const struct {
    std::u16string_view before;
    double width, height;
    std::u16string_view after;
  } kCases[] = {
      {u"1i", 10, 80, u"1i"}, {u"Oa", 60, 80, u"Oa"}, {u"0", 60, 80, u"0"}, {u",", 10, 20, u"'"}, {u"'", 10, 60, u"'"}};
  for (const auto& c : kCases) {
    const tagKAVRC rc = Want(kAlnumModes);
    // Replaces the area that Want has set. The ink begins at 100 of 1600 units, near the top, so
    // the comma becomes an apostrophe.
    engine._udSettingArea = {0, 0, 2000, 1600};
    tagKAVRESULT result = Make(c.before);
    EXPECT_FALSE(
        CHAR_EngPostProcessing(rc, DrawBox(c.width, 0, c.height), result, Compact(DrawBox(c.width, 0, c.height))));
    // Only the best candidate is compared; those behind it may change.
    EXPECT_EQ(Codes(result).substr(0, 1), c.after.substr(0, 1));
  }
}

TEST(CharPost, CaseBySizeAndMode) {
  constexpr uint32_t kFrench = 0x400;
  constexpr uint32_t kGerman = 0x2;
  // Size puts the other case in front, as o at 70 gives Oo, but leaves a alone, whose capital has
  // another shape. A case already in the list moves up instead of appearing twice: sabS gives
  // sSab. With a single case in the mode, letters are converted, duplicates dropped and letters
  // outside the language or the user's set removed: Éeé gives ée.
  const struct {
    const char* name;
    uint32_t mode, lang1;
    std::u16string_view before;
    int height;
    std::u16string_view after;
    std::u16string_view user_set = {};
  } kCases[] = {
      {"large o", kLetterModes, 0, u"oa", 70, u"Ooa"},
      {"small O", kLetterModes, 0, u"Oa", 30, u"oOa"},
      {"large a", kLetterModes, 0, u"ao", 70, u"ao"},
      {"capital after the small letter", kLetterModes, 0, u"sabS", 30, u"sSab"},
      {"capitals only", kUpperMode, 0, u"oae", 30, u"OAE"},
      {"other languages' letters", kLowerMode, kGerman, u"Ăeä", 30, u"eä"},
      {"French", kLowerMode, kFrench, u"Éeé", 30, u"ée"},
      {"large Vietnamese letter", kLetterModes, kVietnamese, u"òa", 70, u"Òòa"},
      {"set that lacks the other case", kLowerMode, 0, u"Dbc", 30, u"bc", u"abc"},
      {"size against the set", kLetterModes, 0, u"Oa", 30, u"Oa", u"abc"},
  };
  for (const auto& c : kCases) {
    // The cases with a set rely on its surviving the reset in Want.
    SetUserCharSet(c.user_set);
    const tagKAVRC rc = Want(c.mode, c.lang1);
    tagKAVRESULT result = Make(c.before);
    ConfirmUpperLowerCode(rc, Compact(DrawBox(30, 0, c.height)), result);
    EXPECT_EQ(Codes(result), c.after) << c.name;
  }
  // The set would outlive this test and restrict later ones to abc.
  SetUserCharSet({});
}

TEST(CharPost, LookAlikes) {
  // Ink from 0 to 30 is a raised, small 2, so the superscript changes places with the first
  // candidate while z keeps its own. Ink from 50 to 90 does the reverse.
  const auto digits = [](std::u16string_view codes, double top, double bottom) {
    const tagKAVRC rc = Want(kDigitMode | kSymbolMode);
    tagKAVRESULT result = Make(codes);
    CHAR_NumPostProcessing(rc, Compact(DrawBox(10, top, bottom)), result);
    return Codes(result);
  };
  EXPECT_EQ(digits(u"2z²", 0, 30), u"²z2");
  EXPECT_EQ(digits(u"²z2", 50, 90), u"2z²");
  EXPECT_EQ(digits(u"2z²", 50, 90), u"2z²");

  const auto vowel = [](double width) {
    const tagKAVRC rc = Want(kVowelMode | kSymbolMode);
    tagKAVRESULT result = Make(u"-~\u3161");
    CHAR_HanPostProcessing(rc, DrawBox(width, 50, 51), result);
    return Codes(result);
  };
  EXPECT_EQ(vowel(150), u"\u3161~-");
  EXPECT_EQ(vowel(100), u"-~\u3161");

  // A lone 5 is replaced by s, and an s right behind it changes places with it, but one in third
  // place stays. The alef comes forward even from third place.
  const auto order = [](uint32_t mode, std::u16string_view codes, int strokes = 1) {
    tagKAVRESULT result = Make(codes);
    ChangeOrderDevPriority(Want(mode), result, strokes);
    return Codes(result);
  };
  EXPECT_EQ(order(kDigitMode | kLowerMode, u"5"), u"s");
  EXPECT_EQ(order(kDigitMode | kLowerMode, u"5s"), u"s5");
  EXPECT_EQ(order(kDigitMode | kLowerMode, u"5xs"), u"5xs");
  EXPECT_EQ(order(kDigitMode | kLowerMode, u"5s", 2), u"5s");
  EXPECT_EQ(order(kSymbolMode | kArabicMode, u"1x\u0627"), u"\u0627x1");
}

TEST(CharPost, StrokesOfInk) {
  // Strokes 1 and 3 are dots and also begin 2 and 3 units from where the stroke before ended, so
  // both searches find them.
  const tagKAVINK ink = DrawTestInk({{{0, 0}, {40, 0}}, {{42, 0}, {45, 0}}, {{90, 0}, {90, 40}}, {{90, 43}, {92, 43}}});
  tagKAVINKC compact = Compact(ink);
  uint8_t strokes[kMaxCompactStrokes];
  ASSERT_EQ(GetIndexOfDotStrokes(compact, strokes, 7), 2);
  EXPECT_THAT(std::vector(strokes, strokes + 2), testing::ElementsAre(1, 3));
  ASSERT_EQ(GetIndexOfAdjStrokes(compact, strokes, 5), 2);
  EXPECT_THAT(std::vector(strokes, strokes + 2), testing::ElementsAre(1, 3));

  const auto ends = [&compact] {
    // Entry 0 is the start of the first stroke, not an end, and is skipped.
    return std::vector(compact.unStrokeEnd + 1, compact.unStrokeEnd + 1 + compact.nStrokes);
  };
  EXPECT_THAT(ends(), testing::ElementsAre(5, 7, 12, 14));
  // Joining keeps all 14 points and drops only the ends 5 and 12.
  ConnectNthStrokeToPreStroke(compact, strokes, 2);
  EXPECT_THAT(ends(), testing::ElementsAre(7, 14));
  // Joining has changed the ink, so it is built anew. Removal takes out the dots' 4 points, and
  // the third stroke moves down to index 5.
  compact = Compact(ink);
  RemoveNthStrokeFromInk(compact, strokes, 2);
  EXPECT_THAT(ends(), testing::ElementsAre(5, 10));
  EXPECT_EQ(compact.nPoints, 10);
  EXPECT_EQ(compact.udPoints[5], (tagKAVPOINT{190, 100}));
  tagKAVINKC stroke;
  ASSERT_TRUE(GetNthInkData(compact, stroke, 1));
  EXPECT_EQ(stroke.nPoints, 5);
  EXPECT_EQ(stroke.udPoints[4], (tagKAVPOINT{190, 140}));
}

TEST(EuroAlpha, LettersOfTheLanguages) {
  // The same bit means different languages in the two words: 0x400 is French in the first and
  // Fijian in the second, where é is refused. A language can lack basic letters too, as Swahili
  // does q and x.
  const struct {
    uint32_t lang1, lang2;
    std::u16string_view valid, invalid;
  } kCases[] = {
      {0, 0, u"aZ", u"é1?\x05"},      {0x400, 0, u"aé", u"ă×"},  // French
      {kVietnamese, 0, u"aọũ", u"ạ"}, {0, 0x400, u"ac", u"é"},   // Fijian
      {0, 0x40000, u"ac", u"qxé"},                               // Swahili
  };
  for (const auto& c : kCases) {
    tagKAVRC rc{};
    rc.nEuroLang1 = c.lang1;
    rc.nEuroLang2 = c.lang2;
    // The plus turns the code into an integer, so that a failure prints its number in hex.
    for (const char16_t code : c.valid) EXPECT_TRUE(kavIsValidEuroAlpha(rc, code, false)) << std::hex << +code;
    for (const char16_t code : c.invalid) EXPECT_FALSE(kavIsValidEuroAlpha(rc, code, false)) << std::hex << +code;
  }
}

}  // namespace
}  // namespace umber
