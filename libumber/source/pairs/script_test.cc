/*
 * Checks the pair rules for European letters, Arabic letters and Hangul syllables on drawn ink.
 * For the first two, strokes are drawn and loaded, candidates with template bits are set, and only
 * then do the rules run on a Character made over the shared engine's features. The Hangul cases
 * fill a result list of their own instead and look at what comes first in it. The last test
 * expects no particular letter, just a permitted one for arbitrary ink.
 */
#include "common/calls.h"
#include "common/candidates.h"
#include "pairs/accents.h"
#include "pairs/testcharacter.h"
#include "pairs/vietnamese.h"

namespace umber {
namespace {

constexpr uint32_t kEveryLanguage = 0x7fffffff;

// ő shares its accent type with the two dots, and 0x9f, the Windows-1252 code of Ÿ, must give the
// same as Ÿ itself. Vietnamese letters are checked both ways: é splits into e and 0x301, and these
// must compose é again. Without a tone the composition must give 0.
TEST(Accents, LettersAndTheirParts) {
  constexpr struct {
    char16_t letter;
    int base, accent;
    char16_t vowel, tone;
  } kCases[] = {
      {u'é', kBase_e, kAcute, u'e', 0x301},    {u'ő', kBase_o, kDieresis, 0, 0},
      {u'ÿ', kBase_y, kNoAccent, 0, 0},        {u'Ÿ', kBaseY, kDieresis, 0, 0},
      {0x9f, kBaseY, kDieresis, 0, 0},         {u'ç', kNoBase, kNoAccent, 0, 0},
      {u'i', kNoBase, kNoAccent, 0, 0},        {u'İ', kNoBase, kNoAccent, 0, 0},
      {u'ậ', kNoBase, kNoAccent, u'â', 0x323}, {u' ', kNoBase, kNoAccent, 0, 0},
      {u'í', kBase_i, kAcute, u'l', 0x301},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(int{c.letter});
    EXPECT_EQ(GetBaseCode(c.letter), c.base);
    EXPECT_EQ(GetAccentType(c.letter), c.accent);
    EXPECT_EQ(GetVietBaseCode(c.letter), c.vowel);
    EXPECT_EQ(GetVietToneCode(c.letter), c.tone);
    EXPECT_EQ(GetVietCompCode(c.vowel, c.tone), c.tone == 0 ? 0 : c.letter);
  }
  EXPECT_EQ(GetCorrespondCode(kDotAbove, u'í'), 'i');
  // The vowel of í is listed above as l, not i, so an i with the acute composes nothing.
  EXPECT_EQ(GetVietCompCode('i', 0x301), 0);

  tagKAVRC rc{};
  rc.nEuroLang1 = kEveryLanguage;
  int32_t penalty = 0;
  EXPECT_EQ(GetPossibleSimilarAccent(rc, kBaseT, kGrave, &penalty), kCaron);
  EXPECT_EQ(penalty, 75);
  // With no language set there is no similar accent, and the place for the penalty may be null.
  EXPECT_EQ(GetPossibleSimilarAccent({}, kBaseT, kGrave, nullptr), -1);
}

// An open curve from y 100 down to 200; the marks drawn with it lie above, at smaller y.
const TestStroke kBody = {{60, 100}, {20, 110}, {0, 150}, {20, 190}, {70, 200}};
const TestStroke kStem = {{30, 100}, {30, 300}};

// The rules take the candidates from the engine and leave their answer in engine._ucMinModels[0].
// Template bits decide whether a rule runs: the same crossed stem read as ţ turns into t with info
// 1 and stays ţ with info 0.
TEST(EuropeanPairs, LettersByTheirMarks) {
  const TestStroke dot = {{35, 60}, {37, 63}};
  const TestStroke second_dot = {{65, 60}, {67, 63}};
  const TestStroke wave = {{0, 70}, {10, 52}, {25, 45}, {40, 60}, {55, 72}, {70, 62}, {80, 45}};
  const struct {
    const char* name;
    std::u16string_view candidates;
    int info;
    std::vector<TestStroke> strokes;
    char16_t letter;
  } kCases[] = {
      {"dot", u"é", 0, {kBody, dot}, u'ė'},
      {"from right to left", u"è", 0, {kBody, {{60, 30}, {20, 80}}}, u'é'},
      {"wave", u"ā", 0, {kBody, wave}, u'ã'},
      {"no such letter", u"ñ", 0, {kBody, {{10, 80}, {35, 40}, {60, 80}}}, u'ñ'},
      {"two dots", u"ő", 0, {kBody, dot, second_dot}, u'ö'},
      {"two strokes", u"ö", 0, {kBody, {{40, 30}, {25, 80}}, {{70, 30}, {55, 80}}}, u'ő'},
      {"no cedilla", u"ţ", 1, {kStem, {{0, 160}, {70, 160}}}, u't'},
      {"ogonek",
       u"Į",
       8,
       {{{0, 100}, {60, 100}}, {{30, 100}, {30, 400}, {5, 380}, {-10, 420}, {15, 460}, {60, 460}}},
       u'Į'},
      {"no ogonek", u"Į", 8, {{{0, 100}, {60, 100}}, kStem}, u'I'},
      {"rule switched off", u"ţ", 0, {kStem, {{0, 160}, {70, 160}}}, u'ţ'},
      {"open bow", u"þb", 2, {kStem, {{30, 150}, {80, 180}, {30, 210}, {0, 290}}}, u'b'},
      {"tall body", u"í", 0, {{{30, 100}, {30, 399}}, {{80, 20}, {30, 90}}}, u'ĺ'},
      {"small body", u"ĺ", 0, {{{30, 200}, {30, 290}}, {{60, 40}, {30, 95}}}, u'í'},
  };
  tagKAVRC rc{};
  rc.nRecogMode = kLetterModes;
  rc.nEuroLang1 = kEveryLanguage;
  // The area is set in the shared engine, which outlives this test, hence the Reset after the
  // loop.
  engine._udSettingArea = {0, 0, 299, 499};
  for (const auto& c : kCases) {
    const tagKAVINKC ink = LoadTestInk(DrawTestInk(c.strokes));
    SetTestCandidates(c.candidates, c.info);
    Eng_Latin1_EX_PairWiseRecognition(Character(rc, ink, engine._pFet));
    EXPECT_EQ(engine._ucMinModels[0], c.letter) << c.name;
  }
  engine.Reset();
}

// The rules return the new code, or 0 where the top candidate stands, as for a dash with 0x62a,
// whose two dots it already means. One ring has three outcomes: 0 in Arabic, 0x6be in Urdu, and
// 0x6c1 in Urdu with info 4.
TEST(ArabicPairs, LettersByTheirMarks) {
  const TestStroke bowl = {{285, 430}, {280, 470}, {230, 500}, {165, 505}, {100, 500}, {55, 470}, {50, 420}};
  const TestStroke dot = {{165, 330}, {169, 336}};
  const TestStroke dash = {{205, 330}, {125, 338}};
  const TestStroke roof = {{205, 350}, {165, 300}, {125, 350}};
  const TestStroke ring = {{130, 330}, {75, 400}, {60, 460}, {110, 500}, {175, 485}, {190, 430}, {130, 330}};
  const struct {
    const char* name;
    uint32_t mode;
    char16_t top;
    int info;
    std::vector<TestStroke> strokes;
    char16_t code;
  } kCases[] = {
      {"dot", kArabicMode, 0x62a, 0, {bowl, dot}, 0x646},
      {"dash", kArabicMode, 0x62b, 0, {bowl, dash}, 0x62a},
      {"roof", kArabicMode, 0x62a, 0, {bowl, roof}, 0x62b},
      {"mark first", kArabicMode, 0x62a, 0, {roof, bowl}, 0x62b},
      {"as it was", kArabicMode, 0x62a, 0, {bowl, dash}, 0},
      {"without rules", kArabicMode, 0x62a, kWithoutRules, {bowl, dot}, 0},
      {"heh in Arabic", kArabicMode, 0x647, 0, {ring}, 0},
      {"its forms in Urdu", kUrduMode, 0x647, 0, {ring}, 0x6be},
      {"its forms in Urdu", kUrduMode, 0x647, 4, {ring}, 0x6c1},
      {"teh marbuta in Urdu", kUrduMode, 0x629, 0, {ring, dash}, 0x6c3},
      {"waw read as hamza",
       kArabicMode,
       0x621,
       0,
       {{{60, 40}, {35, 50}, {55, 75}, {68, 38}, {85, 55}, {30, 190}}},
       0x648},
  };
  for (const auto& c : kCases) {
    tagKAVRC rc{};
    rc.nRecogMode = c.mode;
    const tagKAVINKC ink = LoadTestInk(DrawTestInk(c.strokes));
    SetTestCandidates({&c.top, 1}, c.info);
    EXPECT_EQ(ArabicPairWiseRecognition(Character(rc, ink, engine._pFet)), c.code) << c.name;
  }
}

// The letter must come to the front when the ink looks like it, unless it stands too far down: the
// same crossed strokes bring up an x in second place but not one in sixth, with a score of 50 + 5
// * 5 = 75.
TEST(HangulPairs, LettersThatLookLikeSyllables) {
  const struct {
    const char* name;
    std::u16string_view candidates;
    std::vector<TestStroke> strokes;
    char16_t first;
  } kCases[] = {
      {"n", u"니n", {{{0, 0}, {2, 100}, {10, 40}, {40, 5}, {70, 20}, {75, 100}}}, u'n'},
      {"u", u"니u", {{{0, 0}, {5, 70}, {30, 100}, {60, 80}, {75, 0}}}, u'u'},
      {"u with a stem", u"니u", {{{0, 0}, {5, 70}, {30, 100}, {60, 80}, {75, 0}, {75, 100}}}, u'u'},
      {"the syllable",
       u"니u",
       {{{0, 0}, {0, 90}, {50, 90}, {52, 60}, {68, 30}, {70, 0}, {78, 40}, {62, 80}, {70, 120}}},
       u'니'},
      {"a", u"디a", {{{60, 10}, {20, 0}, {0, 50}, {20, 95}, {60, 60}, {62, 5}, {65, 100}}}, u'a'},
      {"z", u"그z", {{{0, 0}, {80, 0}, {0, 100}, {80, 100}}}, u'z'},
      {"x", u"저x", {{{0, 0}, {80, 100}}, {{80, 0}, {0, 100}}}, u'x'},
      {"too far down the list", u"저abcdx", {{{0, 0}, {80, 100}}, {{80, 0}, {0, 100}}}, u'저'},
      {"Q", u"오Q", {{{40, 0}, {0, 50}, {40, 100}, {80, 50}, {40, 0}}, {{50, 50}, {90, 110}}}, u'Q'},
  };
  for (const auto& c : kCases) {
    // Runs each drawing where it is and again 600 further right and down, since the outcome must
    // not depend on the place.
    for (const int16_t move : {0, 600}) {
      tagKAVINKC ink;
      ASSERT_TRUE(Ink2InkC(ink, DrawTestInk(c.strokes)));
      for (tagKAVPOINT& p : ink.udPoints) p = {static_cast<int16_t>(p.x + move), static_cast<int16_t>(p.y + move)};
      tagKAVRC rc{};
      rc.nCandidate = kMaxCandidates;
      rc.nRecogMode = kHangulMode | kLetterModes | kUnicodeOutput;
      tagKAVRESULT result;
      result.Clear();
      for (const char16_t code : c.candidates) {
        result.udCandList[result.nCand] = {code, 0, 50 + 5 * result.nCand, {}};
        ++result.nCand;
      }
      SimiarMixPairwise(rc, ink, result);
      EXPECT_EQ(result.udCandList[0].unCode, c.first) << c.name;
    }
  }
}

// Every table of rules for European and Arabic letters, with ink that has nothing of what they look for. The sanitizers
// watch.
TEST(ScriptPairs, AnyInkWithAnyRules) {
  constexpr std::u16string_view kEuropean =
      u"aflntuÞþæÀÁÂÃÄÅĀĂàáâãäåāăĆČćčÈÉÊËĒĚĖèéêëēěėĜĞģĝğġÌÍÎÏĪìíîïīĹĽĺľŃÑŇńñňÒÓÔÕÖŐòóôõöőŔŘŕřŚŠśšŤťÙÚÛÜŮŪŰùúûüůūűÝýÿŹŽŻ"
      u"źžż"
      u"ÇçĄąĘęĢĮįĶķĻļŅņŖŗŞşŢţŲųŁł";
  // Serves both as input and as the set of permitted answers, so a code that a rule may return has
  // to be listed here even if no rule starts from it.
  constexpr std::u16string_view kArabic =
      u"\u0621\u0622\u0623\u0624\u0626\u0628\u0629\u062a\u062b\u062d\u062e\u062f\u0630\u0632\u0633\u0634\u0635\u0636"
      u"\u0637\u0639\u063a\u0641\u0642\u0643\u0644\u0646\u0647\u0648\u0649\u064a\u0679\u067e\u0688\u0691\u0698\u06ba"
      u"\u06be\u06c1\u06c3\ufe8b\u0661\u0662\u0663\u0664\u0665\u0666\u0667\u0668\u0669\u06f4\u06f6";
  // The fixed seed yields the same random numbers on each run, so that a failure can be repeated.
  std::mt19937 random(17);
  tagKAVRC european{};
  european.nRecogMode = kLetterModes;
  european.nEuroLang1 = kEveryLanguage;
  tagKAVRC arabic{};
  int run = 0;
  for (const auto& strokes : MakeAnyInks(random)) {
    const tagKAVINKC ink = LoadTestInk(DrawTestInk(strokes));
    // Each ink gets a third of the 32 bit patterns: 0, 3 and so on to 30 for the first, 1 to 31
    // for the second, 2 to 29 for the third. Three inks in a row thus try them all.
    for (int info = run++ % 3; info < 32; info += 3) {
      for (const char16_t top : kEuropean) {
        SetTestCandidates(std::u16string(1, top) + u"bpí", info);
        Eng_Latin1_EX_PairWiseRecognition(Character(european, ink, engine._pFet));
        const char16_t code = engine._ucMinModels[0];
        EXPECT_TRUE(kavIsValidEuroAlpha(european, code, false)) << int{top} << " to " << int{code};
      }
      for (const char16_t top : kArabic) {
        for (const uint32_t mode : {kArabicMode, kPersianMode, kUrduMode}) {
          // Digit and symbol modes are added for codes with a low byte of 0x60 to 0x69, such as
          // 0x661; 0x6f4, with 0xf4, goes without.
          arabic.nRecogMode = mode | ((top & 0xff) >= 0x60 && (top & 0xff) < 0x6a ? kDigitMode | kSymbolMode : 0);
          SetTestCandidates(std::u16string(1, top) + u"\u0661\u0662\u0664", info);
          const Character c(arabic, ink, engine._pFet);
          for (const char16_t code : {ArabicPairWiseRecognition(c), ArabicSymbolPairWiseRecognition(c)}) {
            EXPECT_TRUE(code == kUndecided || kArabic.find(code) != kArabic.npos) << int{top} << " to " << int{code};
          }
        }
      }
    }
  }
}

}  // namespace
}  // namespace umber
