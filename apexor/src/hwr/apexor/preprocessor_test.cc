/*
 * Checks which steps are chosen for a language, and that the manager saves the raw strokes, stops
 * at a bad id and doesn't process an ink twice.
 */
#include "hwr/apexor/preprocessor.h"

#include <gtest/gtest.h>

#include "hwr/apexor/ink_text.h"

namespace SCRB {
namespace {

TEST(Preprocessor, ChosenByLanguageAndType) {
  const struct {
    uint32_t language, type;
    const char* ids;
  } cases[] = {
      {0x1, 0, "1 2 7 3 6"},  {0x40, 0, "1 2 5 2 7 3 6"}, {0x20, 0, "1 2 7 3 6"}, {0x20, 0x10000000, "1 4 2 7 3 6"},
      {0x60, 0, "1 2 7 3 6"},
  };
  for (const auto& c : cases) {
    vector<uint16_t> ids;
    ChoosePreprocessors(c.language, c.type, &ids);
    EXPECT_EQ(Write(ids), c.ids) << c.language;
  }
}

TEST(PreprocessorManager, RunsOncePerInk) {
  Context context(2, 1);
  PreprocessorManager manager(&context);
  Ink ink;
  EXPECT_EQ(manager.Run(&ink), kNoStrokes);
  EXPECT_EQ(ink.m_flags, 0);

  // The repeated point shows the difference: the raw stroke keeps 3 points, the cleaned one has 2.
  // The empty stroke at the end isn't saved.
  ink = ReadInk("0,0 0,0 100,100|");
  ink.m_shapes.push_back({});
  ink.m_shapes.push_back({});
  // Step 2 comes after the bad id and is never reached, so the coordinates stay as they are.
  for (uint16_t id : {1, 8, 2}) context.m_preprocessors.push_back(id);
  EXPECT_EQ(manager.Run(&ink), kOutOfRange);  // there's no preprocessor 8
  EXPECT_EQ(Write(ink), "0,0 100,100");
  ASSERT_EQ(ink.m_rawStrokes.size(), 1);
  EXPECT_EQ(ink.m_rawStrokes[0].m_points.size(), 3);
  EXPECT_EQ(ink.m_box.right, kUnset);
  EXPECT_EQ(manager.Run(&ink), kSuccess);  // done already
}

}  // namespace
}  // namespace SCRB
