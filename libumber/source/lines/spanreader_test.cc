/*
 * Checks that a run of strokes read out of a longer ink gives the same text as an ink made of
 * these strokes alone. Show builds that text from the result and, if something was found, from the
 * features in the engine state. Those features are shared, so the text of the first reading is
 * made before the second reading starts.
 */
#include "lines/spanreader.h"

#include <gtest/gtest.h>

#include "common/kavpen.h"
#include "lines/testwriter.h"

namespace umber {
namespace {

std::string Show(bool found, const tagKAVRESULT& result) {
  std::string text = found ? "" : "none ";
  for (int i = 0; i < result.nCand; ++i) {
    const tagCANDINFO& c = result.udCandList[i];
    text += static_cast<char>(c.unCode) + std::to_string(c.nDist) + '@' + std::to_string(c.udRect.nLeft) + ' ';
  }
  for (int i = 0; found && i < engine._cvtData.ucStrokes; ++i) {
    for (const tagKAVPOINTB& p : engine._pFet[i].ucPoints) {
      text += std::to_string(p.x) + ',' + std::to_string(p.y) + ' ';
    }
    text += std::to_string(engine._pFet[i].unShape) + '/' + std::to_string(SourceIndex(engine._cvtData.udStroke[i], 7));
  }
  return text;
}

TEST(SpanReaderTest, ReadsAsIfTheSpanStoodAlone) {
  const TestWriter writer;
  const tagKAVINK ink = writer.Write(u"clvi-z7t.");
  SpanReader reader(ink);
  int found = 0;
  for (int first = 0; first < ink.nStrokes; ++first) {
    for (int end = first + 1; end <= std::min(ink.nStrokes, first + 7); ++end) {
      for (const uint32_t mode : {kLetterModes, uint32_t{kDigitMode}, uint32_t{kSymbolMode}, kAlnumModes}) {
        tagKAVRC rc{};
        rc.nRecogMode = mode;
        rc.nCandidate = 5;
        tagKAVRESULT result;
        const bool is_found = reader.Read(rc, first, end, result);
        const std::string text = Show(is_found, result);
        tagKAVINKC alone;
        Ink2InkC2(ink, first, end, alone);
        EXPECT_EQ(text, Show(kavRecognizeAlnumSup(rc, alone, result), result)) << first << ' ' << end << ' ' << mode;
        found += is_found;
      }
    }
  }
  // Without a lower bound the loops would also pass if neither way ever found a reading.
  EXPECT_GT(found, 20);
}

}  // namespace
}  // namespace umber
