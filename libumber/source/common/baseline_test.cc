/*
 * Runs ARPOST_BaseLinePostProcess on words whose letters differ only in the top and bottom of
 * their boxes. Decide builds one block and one candidate per letter, joins them to a path and
 * returns the first candidates after the call, which rewrites the results that the path points to.
 * The last test looks at a whole candidate list instead, with its order and distances.
 */
#include "common/baseline.h"

#include <gtest/gtest.h>

#include "common/state.h"
#include "common/testsegment.h"

namespace umber {
namespace {

// Reads one character a block. Each letter: its code and the box's top and bottom.
struct Letter {
  char16_t code;
  int16_t top, bottom;
};

// The codes given are what the recognizer is supposed to have read; the answer may differ from
// them in case. The mode limits which letters of the same shape may take their place.
std::u16string Decide(std::initializer_list<Letter> word, uint32_t mode = kLetterDigitModes) {
  TestSegment segment(static_cast<int>(word.size()), {});
  tagPATHCANDIDATE path{};
  for (const Letter& letter : word) {
    const int i = path.nChar++;
    segment.blocks[i].udRect.nTop = letter.top;
    segment.blocks[i].udRect.nBottom = letter.bottom;
    segment.Read(i, i, letter.code, 50);
  }
  for (int i = 0; i < path.nChar; ++i) path.udSeg[i] = {i, i, 0, segment.matrix.Result(i, i)};
  tagKAVRC rc{};
  rc.nRecogMode = mode;
  rc.nCandidate = 5;
  ARPOST_BaseLinePostProcess(rc, path, segment.matrix.udForm);
  std::u16string text;
  for (int i = 0; i < path.nChar; ++i) text += path.udSeg[i].pudResult->udCandList[0].unCode;
  return text;
}

TEST(Baseline, TellsLettersOfOneShapeApart) {
  // The engine is shared state and keeps these values after the test. They matter only when the
  // word itself leaves the choice open.
  engine._udSettingArea = {0, 0, 1000, 300};
  engine._nSizeRate = 40;
  // The first letter is as high as the b and twice as high as the a, so it must be a capital.
  EXPECT_EQ(Decide({{'c', 60, 100}, {'a', 80, 100}, {'b', 60, 100}}), u"Cab");
  EXPECT_EQ(Decide({{'H', 60, 100}, {'e', 80, 100}, {'l', 60, 100}, {'l', 60, 100}, {'O', 80, 100}}), u"Hello");
  // The same on a line that climbs by 30 in 80.
  EXPECT_EQ(Decide({{'H', 60, 100}, {'e', 72, 92}, {'l', 45, 85}, {'l', 38, 78}, {'O', 50, 70}}), u"Hello");
  EXPECT_EQ(Decide({{'a', 80, 100}, {'b', 60, 100}, {'a', 80, 100}}), u"aba");
  // The same low box that made an o of "Hello" stays O here, because small letters aren't among
  // the modes.
  EXPECT_EQ(Decide({{'H', 60, 100}, {'O', 80, 100}}, kUpperMode), u"HO");
  // Nothing in the word tells, so its height in the writing area does: letters of 144 are expected.
  EXPECT_EQ(Decide({{'O', 130, 200}, {'O', 130, 200}}), u"oo");
  // These boxes are 141 high, close to the 144 expected of capitals; the 71 of the case before is
  // about half.
  EXPECT_EQ(Decide({{'o', 60, 200}, {'o', 60, 200}}), u"OO");
}

TEST(Baseline, CandidatesFollow) {
  TestSegment segment(2, {{0, 0, 'b', 40}, {1, 1, 'O', 50}, {1, 1, 'Q', 60}, {1, 1, 'o', 70}});
  // Makes the second box lower than the first, so that the O no longer suits the b as a capital.
  segment.blocks[1].udRect.nTop = 16;
  tagPATHCANDIDATE path{2, 0, 0, {{0, 0, 0, segment.matrix.Result(0, 0)}, {1, 1, 0, segment.matrix.Result(1, 1)}}};
  tagKAVRC rc{};
  rc.nRecogMode = kLetterModes;
  rc.nCandidate = 3;
  ARPOST_BaseLinePostProcess(rc, path, segment.matrix.udForm);
  const tagCANDINFO* list = path.udSeg[1].pudResult->udCandList;
  EXPECT_EQ(path.udSeg[1].pudResult->nCand, 3);
  // The o moves from third to first place and takes the 50 of the former first candidate instead
  // of its own 70. O and Q move down one place with their distances unchanged, and the count stays
  // 3.
  EXPECT_EQ((std::vector<std::pair<char, int>>{{static_cast<char>(list[0].unCode), list[0].nDist},
                                               {static_cast<char>(list[1].unCode), list[1].nDist},
                                               {static_cast<char>(list[2].unCode), list[2].nDist}}),
            (std::vector<std::pair<char, int>>{{'o', 50}, {'O', 50}, {'Q', 60}}));
}

}  // namespace
}  // namespace umber
