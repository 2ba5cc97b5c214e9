/*
 * Checks AnyOrder against brute force. The reference warps every order and direction of a letter's
 * strokes against each template and keeps the least distance; AnyOrder sees just one writing at a
 * time and must arrive at the same value, although it discards most templates on rough estimates.
 */
#include "hwr/apexor/any_order.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "hwr/apexor/dynamic_time_warping.h"
#include "hwr/apexor/test_image.h"
#include "hwr/apexor/test_letters.h"

namespace SCRB {
namespace {

// The ink in each order and direction of its strokes.
std::vector<Ink> WriteInAllOrders(Context* context, const Ink& ink) {
  // Starts in ascending order, from which next_permutation reaches all orders before it answers
  // false. Three strokes give 6 * 8 = 48 inks.
  std::vector<uint32_t> order(ink.m_strokes.size());
  for (uint32_t k = 0; k < order.size(); ++k) order[k] = k;
  std::vector<Ink> inks;
  do {
    for (uint32_t backwards = 0; backwards < 1U << order.size(); ++backwards) {
      Ink& written = inks.emplace_back();
      for (const uint32_t k : order) {
        written.m_strokes.push_back(ink.m_strokes[k]);
        vector<tagPoint>& points = written.m_strokes.back().m_points;
        // Bit k belongs to the stroke's original number, not its place in this order. Slopes are
        // computed after the turn, as they depend on direction.
        if ((backwards >> k & 1) != 0) std::reverse(points.begin(), points.end());
      }
      (void)QuantizedSlope(context).Run(&written);
    }
  } while (std::next_permutation(order.begin(), order.end()));
  return inks;
}

TEST(AnyOrder, FindsTheNearestOfAllOrders) {
  Context context(2, 1);
  // Without this Takes refuses any ink.
  context.m_anyOrder = true;
  TestLetters letters(&context, 12, 4, 3);
  vector<Ink> templates;
  for (uint32_t i = 0; i < 200; ++i) templates.push_back(letters.Write(i));
  const std::vector<uint8_t> image = MakeTemplateImage(templates, {});
  TemplateMatchingContext* matching = context.GetClassifierContext();
  ASSERT_EQ(matching->SetTemplate(image.data(), static_cast<uint32_t>(image.size())), kSuccess);
  AnyOrder any_order(&context);
  DynamicTimeWarping warping(&context);

  for (uint32_t i = 0; i < 24; ++i) {
    SCOPED_TRACE(i);
    const std::vector<Ink> inks = WriteInAllOrders(&context, letters.Write(i));
    uint32_t nearest = TemplateDistance::kNoMatch;
    for (const Ink& model : templates) {
      for (const Ink& ink : inks) {
        uint32_t distance = 0;
        ASSERT_EQ(warping.ComputeDistance(model, ink, &distance), kSuccess);
        nearest = std::min(nearest, distance);
      }
    }
    // All three writings have the same set of orders and directions, so one reference value serves
    // them all.
    for (const size_t written : {size_t{0}, inks.size() / 2, inks.size() - 1}) {
      Ink ink = inks[written];
      ASSERT_TRUE(AnyOrder::Takes(context, ink));
      ASSERT_EQ(any_order.Run(&ink), kSuccess);
      ASSERT_FALSE(matching->m_results.empty());
      EXPECT_EQ(matching->m_results[0].distance, nearest);
    }
  }
}

}  // namespace
}  // namespace SCRB
