/*
 * Checks each kernel this processor can run against PlainMatching, which serves as the reference.
 * Random templates go through a template image into the match table, random inks are run against
 * all its strokes, and each distance is looked up through the entry's stroke ids. Distances beyond
 * the limit count as equal, whatever their values.
 */
#include "hwr/apexor/lane_warping.h"

#include <gtest/gtest.h>

#include "hwr/apexor/plain_matching.h"
#include "hwr/apexor/test_image.h"
#include "hwr/apexor/test_letters.h"

namespace SCRB {
namespace {

// One or two strokes of random points. In some inks all of these lie in the corners, so that sums reach their limit.
Ink MakeStrokes(TestLetters* random, int points) {
  Ink ink;
  // A step of 255 leaves only the coordinates 0 and 255, which makes the differences as large as
  // they can be.
  const int step = random->Number(0, 1) == 0 ? 1 : kMaxPackedCoordinate;
  const int strokes = random->Number(1, 2);
  for (int i = 0; i < strokes; ++i) {
    Ink::Stroke stroke;
    // Dividing by the number of strokes keeps the total within `points`, so these inks fit the
    // packed form.
    for (int k = random->Number(1, points / strokes); k > 0; --k) {
      const auto coordinate = [=] {
        return static_cast<uint16_t>(random->Number(0, kMaxPackedCoordinate / step) * step);
      };
      stroke.m_points.push_back({coordinate(), coordinate()});
      stroke.m_slopes.push_back(static_cast<uint8_t>(random->Number(0, 7)));
    }
    ink.m_strokes.push_back(std::move(stroke));
  }
  return ink;
}

TEST(LaneWarping, AlignsTheSameOnEveryProcessor) {
  Context context(2, 1);
  TestLetters random(&context, 0, 1, 5);
  vector<Ink> templates;
  for (int i = 0; i < 200; ++i) templates.push_back(MakeStrokes(&random, i < 100 ? 4 : kMaxPackedPoints));
  const std::vector<uint8_t> image = MakeTemplateImage(templates, {});
  TemplateMatchingContext* matching = context.GetClassifierContext();
  ASSERT_EQ(matching->SetTemplate(image.data(), static_cast<uint32_t>(image.size())), kSuccess);
  const MatchTable& table = *matching->GetMatchTable();
  PlainMatching plain(&context);

  for (const LaneKernel& kernel : GetLaneKernels()) {
    SCOPED_TRACE(kernel.name);
    LaneWarping warping(kernel);
    int far = 0;
    for (int i = 0; i < 30; ++i) {
      const Ink ink = MakeStrokes(&random, i < 15 ? 4 : kMaxPackedPoints);
      std::vector<uint32_t> ids(table.strokes().size());
      for (uint32_t id = 0; id < ids.size(); ++id) ids[id] = id;
      std::vector<uint32_t> distances(ids.size());
      const auto limit = static_cast<uint32_t>(random.Number(0, 1) == 0 ? kFarStroke : random.Number(0, kFarStroke));
      // With a limit of 100 this is 101, so a distance of 300 matches an expected 250, while 100
      // must be met exactly.
      const auto far_away = std::min<uint64_t>(limit + 1, kFarStroke);
      // Takes the last stroke, so in inks of two strokes the kernel's columns must start behind
      // the first one's points.
      warping.Run(table, PackedInk(ink), ink.m_strokes.size() - 1, ids, distances.data(), limit);
      for (const uint32_t strokes : {1, 2}) {
        for (const MatchTable::Entry& entry : table.GetEntries(strokes)) {
          const InkRO& model = matching->GetTemplate(entry);
          for (uint32_t k = 0; k < strokes; ++k) {
            const uint64_t expected = plain.StrokeDistance(model.strokes()[k], model.slope(k), ink.m_strokes.back());
            const uint32_t distance = distances[table.stroke_ids()[entry.strokes + k]];
            far += distance >= uint32_t{kFarStroke} ? 1 : 0;
            ASSERT_EQ(std::min<uint64_t>(distance, far_away), std::min(expected, far_away));
          }
        }
      }
    }
    // Without a far distance the saturation of the sums would have gone untested.
    EXPECT_GT(far, 0);
  }
}

}  // namespace
}  // namespace SCRB
