/*
 * Checks the warping distance on small strokes with known results, then the whole matching against
 * a plain reference. The second test fills two template images with random letters, some of them
 * altered to leave the usual ranges, and runs the same inks through both ways. Where the settings
 * ask for a first pass, static matching has to run before the warping, which continues from its
 * selection. Results must agree in order, distance and length.
 */
#include "hwr/apexor/dynamic_time_warping.h"

#include <gtest/gtest.h>

#include "hwr/apexor/match_table.h"
#include "hwr/apexor/plain_matching.h"
#include "hwr/apexor/static_matching.h"
#include "hwr/apexor/test_image.h"
#include "hwr/apexor/test_letters.h"

namespace SCRB {

// Lets the test library print readable entries on a failure. It is found through the namespace of
// its argument, so it has to stay outside the unnamed namespace.
void PrintTo(const TemplateDistance& entry, std::ostream* out) {
  *out << entry.set << "." << entry.index << ":" << entry.distance;
}

namespace {

// Points and directions come as separate lists, so that a case can leave the directions out.
Ink::Stroke MakeStroke(std::initializer_list<tagPoint> points, std::initializer_list<uint8_t> slopes) {
  Ink::Stroke stroke;
  for (tagPoint point : points) stroke.m_points.push_back(point);
  for (uint8_t slope : slopes) stroke.m_slopes.push_back(slope);
  return stroke;
}

TEST(DynamicTimeWarping, MeasuresStrokes) {
  // A pair costs |dx| + |dy| times a weight for its directions. From (0, 0) to (3, 4) that is 7,
  // and codes 0 and 4 weigh 5, which makes 35. Codes 1 and 7 are two apart, round through 0, and
  // weigh 3. Codes 0 and 3 weigh 5 already, as the farthest case shows.
  const struct {
    const char* what;
    Ink::Stroke a, b;
    uint32_t distance;
  } cases[] = {
      {"the same", MakeStroke({{0, 0}, {9, 9}}, {0, 7}), MakeStroke({{0, 0}, {9, 9}}, {0, 7}), 0},
      {"one point each", MakeStroke({{0, 0}}, {0}), MakeStroke({{3, 4}}, {4}), 35},
      {"another direction at the same point", MakeStroke({{0, 0}, {10, 0}}, {0, 0}),
       MakeStroke({{0, 0}, {10, 0}}, {0, 4}), 0},
      {"directions weigh", MakeStroke({{0, 0}, {10, 0}}, {0, 1}), MakeStroke({{0, 5}, {10, 5}}, {0, 7}), 5 + 5 * 3},
      {"codes on one side only", MakeStroke({{0, 0}, {10, 0}}, {0, 1}), MakeStroke({{0, 5}, {10, 5}}, {}), 10},
      {"a point matched twice", MakeStroke({{0, 0}, {0, 0}, {10, 0}}, {}), MakeStroke({{0, 0}, {10, 0}}, {}), 0},
      {"as far as can be", MakeStroke({{0, 0}}, {0}), MakeStroke({{0xFFFF, 0xFFFF}}, {3}), 2 * 0xFFFF * 5},
      {"no points", MakeStroke({}, {}), MakeStroke({{0, 0}}, {}), TemplateDistance::kNoMatch},
  };
  Context context(2, 1);
  DynamicTimeWarping warping(&context);
  for (const auto& c : cases) {
    // Starts at 1, so that an expected 0 has to be written by the call.
    uint32_t distance = 1;
    EXPECT_EQ(warping.ComputeDistance(c.a, c.b, &distance), kSuccess);
    EXPECT_EQ(distance, c.distance) << c.what;
  }

  // Whole inks of one stroke give that stroke's distance. One more stroke on either side leaves
  // nothing to pair it with.
  Ink one, two;
  one.m_strokes.push_back(cases[1].a);
  two.m_strokes.push_back(cases[1].b);
  uint32_t distance = 1;
  EXPECT_EQ(warping.ComputeDistance(one, two, &distance), kSuccess);
  EXPECT_EQ(distance, 35u);
  two.m_strokes.push_back(cases[1].b);
  EXPECT_EQ(warping.ComputeDistance(one, two, &distance), kSuccess);
  EXPECT_EQ(distance, TemplateDistance::kNoMatch);
}

// Inks that don't fit the fast way, or not quite.
void MakeUnusual(int kind, Ink* ink) {
  // Most kinds alter the last stroke only, so the ink needs at least one.
  Ink::Stroke& stroke = ink->m_strokes.back();
  switch (kind) {
    case 0:
      for (Ink::Stroke& s : ink->m_strokes) s.m_slopes.Clear();
      break;
    case 1:
      // This kind lies on the limit for packed coordinates and the next one just beyond it, to try
      // both sides of the border.
      stroke.m_points.back().x = kMaxPackedCoordinate;
      break;
    case 2:
      stroke.m_points.back().y = kMaxPackedCoordinate + 1;
      break;
    case 3:
      // Repeats the end point five times. The directions are then brought to the same count.
      stroke.m_points.Resize(stroke.m_points.size() + 5, stroke.m_points.back());
      stroke.m_slopes.Resize(stroke.m_points.size(), 5);
      break;
    case 4:
      stroke.m_points.Resize(80, stroke.m_points.back());
      stroke.m_slopes.Resize(80, 3);
      break;
    case 5:
      ink->m_shapes.push_back({});
      ink->m_shapes.back().m_points.push_back({30, 5});
      break;
    case 6:
      if (ink->m_strokes.size() < 2) break;  // an image keeps no template that begins so
      stroke.m_points.Clear();
      stroke.m_slopes.Clear();
      break;
    default:
      break;
  }
}

// Both passes against the plain ones, over random templates and inks.
TEST(DynamicTimeWarping, MatchesAsThePlainWay) {
  const struct {
    const char* what;
    int32_t pre_classifier, static_cutoff, cutoff;
    bool regions;
  } cases[] = {
      {"the usual settings", 1, 2500, 5000, false},
      {"the whole list for post-classification", 1, 4000, 5000, true},
      {"without a first pass", 0, 0, 5000, false},
      {"a cut-off beyond the lanes' range", 1, 1000000, 40000, true},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Context context(2, 1);
    context.m_value.pre_classifier = c.pre_classifier;
    context.m_value.static_cutoff = c.static_cutoff;
    context.m_value.cutoff = c.cutoff;
    TestLetters letters(&context, 8, 3, 7);
    vector<Ink> inks[2];
    for (vector<Ink>& set : inks) {
      for (uint32_t i = 0; i < 500; ++i) {
        // Some are there twice, which makes equal distances.
        set.push_back(i % 10 == 9 ? set[i - 1] : letters.Write(i));
        // The copies have odd numbers, so they are never altered themselves. Their originals were
        // finished a round earlier, so a pair stays equal in alterations and regions.
        if (i % 4 == 0) MakeUnusual(letters.Number(0, 6), &set.back());
        if (c.regions && i % 2 == 0) set.back().m_regions.push_back({});
      }
    }
    const FeatureSet feature{.id = 0x8003, .param = {}};
    const std::vector<RegionGroup> groups = {{{feature}, {{u"a"}}, {CharType{}}, nullptr}};
    const std::vector<uint8_t> first = MakeTemplateImage(inks[0], {}, groups);
    const std::vector<uint8_t> second = MakeTemplateImage(inks[1], {}, groups);
    TemplateMatchingContext* matching = context.GetClassifierContext();
    vector<TemplateData> blocks;
    // One image is handed over in a list of blocks and the other by itself, so that both ways of
    // setting templates are used.
    blocks.push_back({first.data(), static_cast<uint32_t>(first.size())});
    ASSERT_EQ(matching->SetTemplate(blocks), kSuccess);
    ASSERT_EQ(matching->SetTemplate(second.data(), static_cast<uint32_t>(second.size())), kSuccess);

    PlainMatching plain(&context);
    StaticMatching staticMatching(&context);
    DynamicTimeWarping warping(&context);
    size_t found = 0;
    for (uint32_t i = 0; i < 30; ++i) {
      Ink ink = letters.Write(i);
      if (i % 3 == 0) MakeUnusual(letters.Number(0, 6), &ink);
      std::vector<TemplateDistance> expected = plain.Run(ink);
      // Without a first pass the warping has to find its templates alone, so nothing may be
      // selected for it here.
      if (c.pre_classifier != 0) {
        ASSERT_EQ(staticMatching.Run(&ink), kSuccess);
      }
      ASSERT_EQ(warping.Run(&ink), kSuccess);
      // The list ends after 15 entries unless the best template has regions. Then everything
      // within the cut-off has to be there.
      if (!expected.empty() && matching->GetTemplate(expected[0]).region_count() == 0) {
        expected.resize(std::min<size_t>(expected.size(), 15));
      }
      const std::vector<TemplateDistance> results(matching->m_results.begin(), matching->m_results.end());
      ASSERT_EQ(results, expected) << "ink " << i;
      found += results.size();
    }
    // Keeps the test from passing on empty lists: 30 inks have to bring more than 10 results each
    // on average.
    EXPECT_GT(found, 300u);
  }
}

}  // namespace
}  // namespace SCRB
