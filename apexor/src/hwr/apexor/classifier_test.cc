/*
 * Checks both passes on small hand-made template images whose distances can be worked out by hand.
 * The fixture's two managers share one context, so the second pass goes on from the list that the
 * first one left, and Results turns that list into text to compare. Further tests cover the
 * character set, reject templates, the search for a single stroke, and failures, including
 * allocations that fail one after another.
 */
#include "hwr/apexor/classifier.h"

#include <gtest/gtest.h>

#include "hwr/apexor/static_matching.h"
#include "hwr/apexor/test_image.h"
#include "support/failing_allocator.h"
#include "support/log_recorder.h"

namespace SCRB {
namespace {

Ink WithDots(Ink ink, Points dots) {
  for (tagPoint dot : dots) {
    ink.m_shapes.push_back({});
    ink.m_shapes.back().m_points.push_back(dot);
  }
  return ink;
}

class ClassifierTest : public testing::Test {
 protected:
  // A failed assertion leaves only this helper, not the test that called it. The image is a member
  // so that its bytes outlive the call.
  void SetTemplates(std::initializer_list<Ink> inks) {
    vector<Ink> templates;
    for (const Ink& ink : inks) templates.push_back(ink);
    m_image = MakeTemplateImage(templates, {});
    ASSERT_EQ(m_matching->SetTemplate(m_image.data(), static_cast<uint32_t>(m_image.size())), kSuccess);
  }

  // "template:distance ..."
  std::string Results() const {
    std::string text;
    for (const TemplateDistance& entry : m_matching->m_results) {
      text += (text.empty() ? "" : " ") + std::to_string(entry.index) + ":" + std::to_string(entry.distance);
    }
    return text;
  }

  // Classifier 2 is needed for GetClassifierContext to give anything but null. The context has to
  // stay the first member, since those below are initialised from it.
  Context m_context{2, 1};
  TemplateMatchingContext* m_matching = m_context.GetClassifierContext();
  PreClassifierManager m_first{&m_context};
  ClassifierManager m_second{&m_context};
  std::vector<uint8_t> m_image;
};

TEST_F(ClassifierTest, PassesOneAfterTheOther) {
  const Ink line = MakeInk({{{0, 0}, {10, 0}}});
  // For the plain line, 3 is 3 + 3 = 6 away, while 5 drops out because 2 * 1300 = 2600 exceeds the
  // static cut-off of 2500. Having two strokes, 4 is compared only with the ink of two strokes.
  SetTemplates({
      WithDots(line, {}),                     // 0
      WithDots(line, {{5, 5}}),               // 1
      WithDots(line, {{5, 5}, {7, 5}}),       // 2
      MakeInk({{{0, 3}, {10, 3}}}),           // 3
      MakeInk({{{0, 0}}, {{10, 0}}}),         // 4
      MakeInk({{{0, 1300}, {10, 1300}}}),     // 5
      MakeInk({{{0, 0}, {10, 0}, {10, 9}}}),  // 6
      WithDots(Ink(), {{8, 5}}),              // 7
      WithDots(Ink(), {{6, 5}}),              // 8
  });
  // The second pass scores the strokes anew, so the 300 for each unmatched dot vanishes from the
  // distance and only settles ties: with two dots, 2 comes before 1 and 0, all at distance 0. For
  // dots alone the first distances give the order and are then set to 0.
  const struct {
    const char* what;
    Ink ink;
    const char* first;
    const char* second;
  } cases[] = {
      // 6 is longer: its last point has no partner at first.
      {"no dots", line, "0:0 1:300 2:600 3:6 6:0", "0:0 1:0 2:0 3:6 6:9"},
      {"two dots", WithDots(line, {{5, 5}, {7, 8}}), "0:600 1:300 2:3 3:606 6:600", "2:0 1:0 0:0 3:6 6:9"},
      {"dots alone", WithDots(Ink(), {{5, 5}}), "7:3 8:1", "8:0 7:0"},
      {"another number of strokes", MakeInk({{{0, 0}}, {{0, 0}}, {{0, 0}}}), "", ""},
      {"a stroke without points", MakeInk({{{0, 0}}, {}}), "4:0", ""},
  };
  for (const auto& c : cases) {
    Ink ink = c.ink;
    EXPECT_EQ(m_first.Run(&ink), kSuccess);
    EXPECT_EQ(Results(), c.first) << c.what;
    EXPECT_EQ(m_second.Run(&ink), kSuccess);
    EXPECT_EQ(Results(), c.second) << c.what;
  }
}

// Both templates have the same points, so only the types 0x1 and 0x2 in their index tell them
// apart: 0x3 lets both through, 0x4 neither.
TEST_F(ClassifierTest, FollowsTheCharacterSet) {
  vector<Ink> templates;
  for (std::u16string_view label : {u"a", u"b"}) templates.push_back(MakeInk({{{0, 0}, {10, 0}}}, label));
  vector<InkIndex> index;
  index.push_back({{0x1, 0, 0x1}, 0, 1});
  index.push_back({{0x1, 0, 0x2}, 1, 1});
  m_image = MakeTemplateImage(templates, index);
  ASSERT_EQ(m_matching->SetTemplate(m_image.data(), static_cast<uint32_t>(m_image.size())), kSuccess);
  Ink ink = MakeInk({{{0, 0}, {10, 0}}});
  const std::pair<uint32_t, const char*> cases[] = {{0x1, "0:0"}, {0x2, "1:0"}, {0x4, ""}, {0x3, "0:0 1:0"}};
  for (const auto& [type, results] : cases) {
    m_context.m_charSet.SetType({0x1, 0, type});
    EXPECT_EQ(m_first.Run(&ink), kSuccess);
    EXPECT_EQ(Results(), results) << type;
  }
}

TEST_F(ClassifierTest, AnswersNothingForARejectTemplate) {
  Ink reject = MakeInk({{{0, 0}, {10, 0}}});
  reject.m_flags = InkHeader::kReject;
  // The ink at height 1 is 2 from the reject template and 16 from the other, so the list ends up
  // empty. At height 8 it is the other way round, and the reject template stays in second place.
  SetTemplates({reject, MakeInk({{{0, 9}, {10, 9}}})});
  const std::pair<Ink, const char*> cases[] = {
      {MakeInk({{{0, 1}, {10, 1}}}), ""},
      {MakeInk({{{0, 8}, {10, 8}}}), "1:2 0:16"},
  };
  for (auto [ink, results] : cases) {
    EXPECT_EQ(m_first.Run(&ink), kSuccess);
    EXPECT_EQ(m_second.Run(&ink), kSuccess);
    EXPECT_EQ(Results(), results);
  }
}

// Templates without directions take the slow way; the fast one then has nothing to compare with.
TEST_F(ClassifierTest, ComparesTemplatesWithoutDirections) {
  Ink ink = MakeInk({{{0, 0}, {10, 0}}, {{0, 9}, {10, 9}}});
  SetTemplates({ink});
  // Has to follow SetTemplates, so that the ink has directions and the template doesn't.
  for (Ink::Stroke& stroke : ink.m_strokes) ASSERT_TRUE(stroke.m_slopes.Resize(2));
  EXPECT_EQ(m_first.Run(&ink), kSuccess);
  EXPECT_EQ(m_second.Run(&ink), kSuccess);
  EXPECT_EQ(Results(), "0:0");
}

TEST_F(ClassifierTest, FindsTheStrokeOfATemplateStroke) {
  SetTemplates({MakeInk({{{0, 0}, {10, 0}, {10, 20}}})});
  const InkRO& model = m_matching->GetTemplateSets()[0]->m_templates[0];
  // The first case wins by a distance of 1 against a far stroke, the second by 0 backwards against
  // 2 forwards. In the tie the earlier stroke wins.
  const struct {
    Ink ink;
    uint32_t stroke;
  } cases[] = {
      {MakeInk({{{50, 50}, {60, 60}}, {{0, 0}, {10, 0}, {10, 19}}}), 1},
      {MakeInk({{{0, 0}, {10, 0}, {10, 18}}, {{10, 20}, {10, 0}, {0, 0}}}), 1},  // written backwards
      {MakeInk({{{0, 0}, {10, 0}, {10, 20}}, {{10, 20}, {10, 0}, {0, 0}}}), 0},  // as good as each other
      {MakeInk({{}}), TemplateDistance::kNoMatch},
      {Ink(), TemplateDistance::kNoMatch},
  };
  StaticMatching staticMatching(&m_context);
  for (const auto& c : cases) {
    // No case expects 7, so an index that isn't written shows up.
    uint32_t stroke = 7;
    EXPECT_EQ(m_second.FindMatchStroke(model.strokes()[0], model.slope(0), c.ink, &stroke), kSuccess);
    EXPECT_EQ(stroke, c.stroke) << &c - cases;
    EXPECT_EQ(staticMatching.FindMatchStroke(model.strokes()[0], model.slope(0), c.ink, &stroke), kSuccess);
    // Static matching offers no distance between strokes, so even a perfect match isn't found,
    // although the call succeeds.
    EXPECT_EQ(stroke, TemplateDistance::kNoMatch);
  }
}

TEST_F(ClassifierTest, TellsWhatsMissing) {
  support::LogRecorder log;
  Ink ink = MakeInk({{{0, 0}, {10, 0}}});
  EXPECT_EQ(m_first.Run(&ink), kNoTemplateSet);
  EXPECT_EQ(m_second.Run(&ink), kNoTemplateSet);
  EXPECT_EQ(log.Count("Template Set is NULL"), 2);

  SetTemplates({ink});
  // The context and the managers are built inside, so that the allocations of their first use can
  // fail too. A run must either report kObjectMissing or end with its one result.
  const int failures = support::ForEachFailedAllocation([&](int n) {
    Context context(2, 1);
    TemplateMatchingContext* matching = context.GetClassifierContext();
    if (matching == nullptr) return;
    PreClassifierManager first(&context);
    ClassifierManager second(&context);
    ResultCode result = matching->SetTemplate(m_image.data(), static_cast<uint32_t>(m_image.size()));
    if (!Failed(result)) result = first.Run(&ink);
    if (!Failed(result)) result = second.Run(&ink);
    EXPECT_TRUE(result == kObjectMissing || matching->m_results.size() == 1) << n << ": " << result;
  });
  // Shows that the loop did make allocations fail.
  EXPECT_GT(failures, 5);

  // Classifier 3 gets no matching context. The first pass, whose own setting is still 1, runs and
  // fails on that; the second is refused when it is to be created.
  Context other(3, 1);
  EXPECT_EQ(PreClassifierManager(&other).Run(&ink), kObjectMissing);
  EXPECT_EQ(ClassifierManager(&other).Run(&ink), kInvalidArgument);
}

}  // namespace
}  // namespace SCRB
