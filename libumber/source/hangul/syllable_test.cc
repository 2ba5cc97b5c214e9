/*
 * Reads whole drawn syllables and a line of text with a small model made from the same drawings.
 * The fixture cuts letters out of the test syllables, packs them into a block and loads it before
 * each test, then frees it again. Read sends one ink through kavRecognizeHangul and returns the
 * first candidate, or 0 when there is none.
 */
#include "hangul/syllable.h"

#include <gtest/gtest.h>

#include "hangul/testletters.h"
#include "hangul/testsyllables.h"
#include "hangul/testtext.h"

namespace umber {
namespace {

// Strokes of 각 in order: the initial, the stem and tick of the vowel, the final. SetUp and the
// joined test rely on these positions.
const std::vector<TestStroke> kGak = {{{10, 20}, {130, 20}, {110, 120}},
                                      {{220, 0}, {220, 160}},
                                      {{220, 80}, {290, 80}},
                                      {{60, 190}, {230, 190}, {220, 290}}};

void AddLetter(const std::vector<TestStroke>& strokes, int first, int end, uint16_t code,
               std::vector<TestLetter>* letters) {
  TestLetter letter = CutLetter({}, DrawCompactInk(strokes), first, end, code);
  // A failed assertion leaves only this helper; SetUp goes on with the letters it has.
  ASSERT_GE(letter.jaso_class, 0);
  if (VowelOf(code) != 0) return letters->push_back(letter);
  for (int turns = 0; turns < 9; ++turns) {  // joined to others, a letter may turn more often
    // The nine rounds go through all pairs of 0 to 2, for example 5 gives 1 and 2.
    letter.jaso_class = ConsonantClass(end - first, turns / 3, turns % 3);
    letters->push_back(letter);
  }
}

class Syllables : public testing::Test {
 protected:
  void SetUp() override {
    std::vector<TestLetter> letters;
    for (const auto& [character, strokes] : kTestSyllables) {
      const uint16_t vowel = CODE_Unicode2Ksa(character) & (31 << 5);
      // Each test syllable must therefore begin with a ㄱ in one stroke and have nothing but the
      // vowel after it.
      AddLetter(strokes, 0, 1, kGiyuk, &letters);
      AddLetter(strokes, 1, static_cast<int>(strokes.size()), vowel, &letters);
    }
    AddLetter(kGak, 1, 3, kAA, &letters);
    AddLetter(kGak, 3, 4, kGiyuk, &letters);
    ASSERT_TRUE(LoadLetters(MakeLetterBlock(letters)));
  }
  // The model is global and would otherwise stay loaded for the next test.
  void TearDown() override { MODEL_FreeModel(); }

  // Takes the ink by value, because recognition reorders and stretches it.
  static char16_t Read(tagKAVINKC ink, tagHANSEGRES* segments = nullptr) {
    tagKAVRC rc{};
    rc.nRecogMode = kHangulMode | kUnicodeOutput;
    // Above the limit on purpose, so that Read can check that it is lowered.
    rc.nCandidate = 30;
    tagKAVRESULT result;
    const bool found = kavRecognizeHangul(rc, ink, result, segments);
    EXPECT_EQ(rc.nCandidate, kMaxCandidates);
    EXPECT_EQ(found, result.nCand > 0);
    return found ? result.udCandList[0].unCode : 0;
  }
};

TEST_F(Syllables, EveryVowel) {
  for (const auto& [character, strokes] : kTestSyllables) {
    EXPECT_EQ(Read(DrawCompactInk(strokes)), character) << std::hex << static_cast<int>(character);
  }
}

TEST_F(Syllables, FinalConsonantsAndJoinedStrokes) {
  EXPECT_EQ(Read(DrawCompactInk(kGak)), u'각');
  tagHANSEGRES segments;
  std::vector<TestStroke> joined = kGak;  // from the first ㄱ into the stem
  joined[0].insert(joined[0].end(), joined[1].begin(), joined[1].end());
  // Leaves three strokes: ㄱ with the stem, the tick, and the final.
  joined.erase(joined.begin() + 1);
  EXPECT_EQ(Read(DrawCompactInk(joined), &segments), u'각');
  EXPECT_EQ(segments.udBestJung.cFirstStroke, 0);
  EXPECT_GT(segments.udBestJung.ucVowelStart, segments.udBestJung.ucChoEnd);
  EXPECT_EQ(segments.pudSampling, &hangul._udSampling);
}

TEST_F(Syllables, NoneWithoutAVowel) {
  // Neither a single line nor a dot leaves ink for a consonant beside the vowel.
  EXPECT_EQ(Read(DrawCompactInk({{{0, 0}, {0, 100}}})), 0);
  EXPECT_EQ(Read(DrawCompactInk({{{0, 0}, {1, 0}}})), 0);
}

TEST_F(Syllables, LinesOfWords) {
  std::vector<TestStroke> line;
  const auto add = [&line](const std::vector<TestStroke>& strokes, double x) {
    for (TestStroke stroke : strokes) {
      for (TestPoint& p : stroke) p.x += x;
      line.push_back(stroke);
    }
  };
  add(kTestSyllables[0].strokes, 0);
  // Covers x from 340 to 620. The next syllable is placed from 1000 on, a gap that has to be read
  // as a space.
  add(kGak, 330);
  add(kTestSyllables[8].strokes, 1000);
  add(kTestSyllables[0].strokes, 1330);
  tagKAVRC rc{};
  rc.nRecogMode = kHangulMode | kUnicodeOutput;
  rc.nCandidate = kMaxCandidates;
  tagKAVRESULT results[kMaxResults];
  const auto read = [&] {
    const int count = kavRecognizeSentenceIn(rc, DrawTestInk(line), results, kMaxResults);
    std::string text;
    for (int i = 0; i < count; ++i) text += ToUtf8(results[i].udCandList[0].unCode);
    return text;
  };
  EXPECT_EQ(read(), "가각 고가");
  rc.nRecogOption = kEmoticonOptions;
  EXPECT_EQ(read(), "");
  // An empty rc sets no mode and asks for no candidates.
  rc = {};
  EXPECT_EQ(read(), "");
}

}  // namespace
}  // namespace umber
