// Whole lines, as the engine's entry hands them to the recognisers of this folder.

#include <gtest/gtest.h>

#include "common/calls.h"
#include "common/kavpen.h"
#include "common/testsegment.h"
#include "lines/mixrunon.h"
#include "lines/testwriter.h"

namespace umber {
namespace {

// Modes that lead to the three recognisers.
constexpr uint32_t kMatrixOfStrokes = kLetterModes;
// Digits are asked for beside the letters here, yet texts of letters alone must come out the same
// as with the modes above.
constexpr uint32_t kMixed = kLetterDigitModes;

// Goes through the sentence call and joins the first candidate of each result. On the way, every
// candidate must hold a printable code or 0, not just the first.
std::string Read(const tagKAVINK& line, uint32_t mode) {
  SetLineReader(MIXRUNON_Recognize);
  engine.Reset();
  // The call gets a copy, so the caller's drawing can be read again in another mode.
  tagKAVINK ink = line;
  tagKAVRC rc{};
  rc.nRecogMode = mode | kUnicodeOutput;
  rc.nCandidate = 10;
  // Static, so results of earlier calls may still lie behind the first count entries; only those
  // before are looked at.
  static tagKAVRESULT results[kMaxResults];
  const int count = kavRecognizeSentence(rc, ink, results, kMaxResults);
  std::string text;
  for (int i = 0; i < count; ++i) {
    for (int k = 0; k < results[i].nCand; ++k) {
      const char16_t code = results[i].udCandList[k].unCode;
      EXPECT_TRUE(code >= 32 || code == 0) << i << ' ' << k;
    }
    // 0: a text that isn't the longest has nothing here.
    if (results[i].udCandList[0].unCode != 0) text += static_cast<char>(results[i].udCandList[0].unCode);
  }
  return text;
}

// Without cutting the line into words.
std::string ReadWord(const tagKAVINK& ink, uint32_t mode = kLetterModes) {
  // The sentence call is left out here, so the mode is put into the engine by hand, after the
  // reset and equal to the request's.
  engine.Reset();
  engine._nOrgRecMode = mode;
  tagKAVRC rc{};
  rc.nRecogMode = mode;
  rc.nCandidate = 10;
  static tagKAVRESULT results[kMaxResults];
  std::string text;
  for (const char16_t code : FirstCodes(results, RUNON_WordRecognition(rc, ink, results, kMaxResults))) {
    text += static_cast<char>(code);
  }
  return text;
}

// Each text is read three times: as a line in both modes, and as one word. The word search knows
// no spaces, so "zil vit" gives "zilvit" there. The sign - is in none of the template sets, so it
// must vanish wherever it stands, and a text of nothing else must give an empty string.
TEST(LinesTest, Reads) {
  const struct {
    const char16_t* letters;  // that have templates
    const char16_t* text;
    const char* read;
    const char* word;  // by the search for words
  } cases[] = {
      {u"clvzit", u"tilcvz", "tilcvz", "tilcvz"},
      {u"clvzit", u"zi.", "zi.", "zi."},
      {u"clvzit", u"zil vit", "zil vit", "zilvit"},
      {u"cvz", u"vzcvzcvzcvzcvzcvzcvzcvzcvzczv", "vzcvzcvzcvzcvzcvzcvzcvzcvzczv", "vzcvzcvzcvzcvzcvzcvzcvzcvzczv"},
      {u"cvz", u"z v c z v c z v c z v c z v c z v c z v c z v c", "z v c z v c z v c z v c z v c z v c z v c z v c",
       "zvczvczvczvczvczvczvczvc"},
      // What can't be read takes nothing along.
      {u"clvz", u"cz-vl", "czvl", "czvl"},
      {u"clvz", u"-vl", "vl", "vl"},
      {u"clvz", u"vl--", "vl", "vl"},
      {u"clvz", u"------------vl", "vl", "vl"},
      {u"clvz", u"--", "", ""},
  };
  for (const auto& c : cases) {
    const TestWriter writer(c.letters);
    const tagKAVINK ink = writer.Write(c.text);
    EXPECT_EQ(Read(ink, kMatrixOfStrokes), c.read);
    EXPECT_EQ(Read(ink, kMixed), c.read);
    EXPECT_EQ(ReadWord(ink), c.word);
  }
}

TEST(LinesTest, OneCaseOfLetters) {
  const TestWriter writer(u"clvz");
  const tagKAVINK ink = writer.Write(u"vlcz");
  for (const uint32_t digits : {0u, uint32_t{kDigitMode}}) {
    EXPECT_EQ(Read(ink, kLowerMode | digits), "vlcz");
    // The l has to come out as I, not as L: the shape decides, and in capitals an upright stroke
    // is an I.
    EXPECT_EQ(Read(ink, kUpperMode | digits), "VICZ");
  }
}

// The same word is read before and after a longer one that ends in a full stop, so anything kept
// from either request would show in the third reading.
TEST(LinesTest, NothingStaysOfOtherRequests) {
  const TestWriter writer;
  for (const uint32_t mode : {kMatrixOfStrokes, kMixed}) {
    EXPECT_EQ(Read(writer.Write(u"zvi"), mode), "zvi");
    EXPECT_EQ(Read(writer.Write(u"vcz."), mode), "vcz.");
    EXPECT_EQ(Read(writer.Write(u"zvi"), mode), "zvi");
  }
}

TEST(LinesTest, HeightInTheAreaDoesntMatter) {
  const TestWriter writer;
  // The two readings are compared with each other, not with a fixed text, so a misreading that is
  // the same at both heights passes.
  for (const char16_t* text : {u"tilcvz", u"cvcl"}) {
    EXPECT_EQ(ReadWord(writer.Write(text, -50)), ReadWord(writer.Write(text, 450)));
  }
}

}  // namespace
}  // namespace umber
