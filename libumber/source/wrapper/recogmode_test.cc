/*
 * Checks how a request's languages, options and number of candidates become the engine's record.
 * The table compares its four bit sets whole, so a stray bit fails as well as a missing one.
 */
#include "wrapper/recogmode.h"

#include <gtest/gtest.h>

namespace umber {
namespace {

TEST(RecogModeTest, WantsACandidateAtLeast) {
  kavrin::hwr::SettingObject::Settings settings;
  settings.candidate_count = 0;
  tagKAVRC rc;
  MSetRecogMode(settings, rc);
  EXPECT_EQ(rc.nCandidate, 1);
}

TEST(RecogModeTest, FollowsTheLanguages) {
  // Ids 16, 17 and 31 straddle the bit left out: 16 gives bit 14, but from 17 on one is added, so
  // 17 gives bit 16 and 31 bit 30, together 0x40014000. Id 58 shares bit 12 with 14.
  const struct {
    std::vector<std::pair<int, int>> languages;  // id and options
    uint32_t mode, option, lang1, lang2;
  } cases[] = {
      {{}, 0, 0, 0, 0},
      {{{0, 0x4}}, 0x48, 0, 0, 0},
      {{{1, 0}}, 0xc8, 0, 0, 0},
      {{{3, 0x8}, {58, 0x4}}, 0xc8, 0, 0x1002, 0},
      {{{16, 0}, {17, 0}, {31, 0}}, 0xc8, 0, 0x40014000, 0},
      {{{30, 0xc}}, 0xc8, 0, kVietnamese, 0},
      {{{32, 0}, {55, 0}}, 0xc8, 0, 0x7fffffff, 0x7fffffff},
      {{{33, 0}, {54, 0}}, 0xc8, 0, 0, 0x200001},
      {{{14, 0x8}}, 0x88, 0, 0x1000, 0},
      {{{56, 0x8}, {57, 0x4}}, 0xc8, 0, 0, 0},
      {{{0, 0x300008}}, 0x388, 0, 0, 0},
      {{{101, 0x100}, {129, 0}}, 0x8, 0, 0, 0},  // no templates of Korean here
      {{{114, 0}}, 0x84000008, 0, 0, 0},
      {{{114, 0}, {131, 0}}, 0x108, 0, 0, 0},
      {{{116, 0}, {120, 0}, {131, 0}}, 0x200108, 0x400, 0, 0},
      {{{132, 0x40000}}, 0x8, 0x2, 0, 0},
      {{{132, 0}, {133, 0}}, 0x2000208, 0, 0, 0},
  };
  for (const auto& c : cases) {
    kavrin::hwr::SettingObject::Settings settings;
    // The limit is applied to the unsigned number. Taken as signed this would be -1 and end as 1.
    settings.candidate_count = 0xffffffff;
    for (const auto& [id, options] : c.languages) settings.languages.PushBack({id, options});
    tagKAVRC rc;
    MSetRecogMode(settings, rc);
    EXPECT_EQ(rc.nCandidate, kMaxCandidates);
    EXPECT_EQ(rc.nRecogMode, c.mode) << &c - cases;
    EXPECT_EQ(rc.nRecogOption, c.option) << &c - cases;
    EXPECT_EQ(rc.nEuroLang1, c.lang1) << &c - cases;
    EXPECT_EQ(rc.nEuroLang2, c.lang2) << &c - cases;
  }
}

}  // namespace
}  // namespace umber
