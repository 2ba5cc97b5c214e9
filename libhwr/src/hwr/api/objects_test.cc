/*
 * Checks that two setter calls of the C interface succeed and store their arguments in the
 * setting.
 */
#include <gtest/gtest.h>

#include "hwr/context/settingobject.h"
#include "scrb/scrb.h"

namespace kavrin::hwr {
namespace {

// Neither has a getter.
TEST(SettingCalls, StoreWritingAreaAndCandidateSize) {
  SettingObject setting;
  EXPECT_EQ(SCRBSetWritingArea(&setting, 300, 50, 100, 20, 41), SCRB_OK);
  // The call's last two coordinates come first here: 300, 50, 100, 20 becomes {100, 20, 300, 50}.
  EXPECT_EQ(setting.caller.writing_area, (Rect{100, 20, 300, 50}));
  EXPECT_EQ(setting.caller.size_rate, 41);
  EXPECT_EQ(SCRBSetCandidateSize(&setting, 3), SCRB_OK);
  EXPECT_EQ(setting.caller.candidate_count, 3u);
}

}  // namespace
}  // namespace kavrin::hwr
