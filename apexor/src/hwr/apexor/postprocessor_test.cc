/*
 * Checks how the ranking of candidate templates changes once look-alikes are told apart, with a
 * tiny template image and models whose answers are known beforehand. The fixture's constructor
 * builds the image from region groups and templates and loads it into the context. Its Run then
 * puts a made-up result list there, sends an ink through PostprocessorManager and writes the list
 * back as text. The distances come from the case strings, so no search for templates takes part.
 */
#include "hwr/apexor/postprocessor.h"

#include <gtest/gtest.h>

#include <sstream>

#include "hwr/apexor/ink_text.h"
#include "hwr/apexor/test_image.h"

namespace SCRB {
namespace {

// A model that answers `above` when the stroke starts below y = 50, else `below`.
SVMModel ModelOfStart(int32_t above, int32_t below) {
  // Two support vectors with one feature each, both closed by an empty node. The second has
  // coefficient 0 and adds nothing, so the first one and rho decide alone. Equal labels give the
  // same answer for every ink whose feature can be computed.
  SVMModel model;
  model.m_classCount = 2;
  model.m_vectorCount = 2;
  for (SVMNode node : {SVMNode{1, 8192}, SVMNode{}, SVMNode{1, 0}, SVMNode{}}) model.m_nodes.push_back(node);
  for (int32_t coefficient : {8192, 0}) model.m_coefficients.push_back(coefficient);
  model.m_rho.push_back(500);
  for (int32_t label : {above, below}) model.m_labels.push_back(label);
  for (int32_t count : {1, 1}) model.m_counts.push_back(count);
  return model;
}

class PostprocessorTest : public testing::Test {
 protected:
  PostprocessorTest() {
    const SVMModel by_start = ModelOfStart(0, 1), always_0 = ModelOfStart(0, 0), always_1 = ModelOfStart(1, 1);
    const FeatureSet start{.id = 0x8003, .param = {}};
    const CharType type = {0x1, 0, 0x2};
    // The label picks a list, and the best template's place in its own list picks the code: in
    // group 2, d is at index 1 of list 0, so label 1 leads to list 1, index 1, which is e. With a
    // single list, label 1 rejects its code instead.
    const std::vector<RegionGroup> groups = {
        {{start}, {{u"a"}, {u"b"}}, {type}, &by_start},              // 0: a or b
        {{start}, {{u"c"}}, {type}, &always_1},                      // 1: never c
        {{start}, {{u"x", u"d"}, {u"y", u"e"}}, {type}, &always_1},  // 2: e rather than d
        {{start}, {{u"a"}, {u"b"}}, {{0x4, 0, 0}}, &by_start},       // 3: for another language
        {{start}, {{u"g"}}, {type}, &always_0},                      // 4: always g
    };
    constexpr uint16_t kAnyStroke = 0, kStroke = CRegion::kStroke;
    // The case strings name templates by their position here, so inserting one in the middle would
    // shift the cases. c is there twice to show that a rejection hits both.
    const std::vector<std::pair<const char16_t*, std::vector<CRegion>>> templates = {
        {u"a", {{kStroke, 0, 0}}},                   // 0
        {u"b", {}},                                  // 1
        {u"c", {{kStroke, 0, 1}}},                   // 2
        {u"c", {}},                                  // 3
        {u"d", {{kStroke, 0, 2}}},                   // 4
        {u"e", {}},                                  // 5
        {u"f", {{kStroke, 0, 3}}},                   // 6
        {u"g", {{kStroke, 0, 4}}},                   // 7
        {u"h", {{kStroke, 0, 2}}},                   // 8
        {u"a", {{kStroke, 0, 0}, {kStroke, 0, 4}}},  // 9: the second group doesn't know a or b
        {u"a", {{kAnyStroke, 0, 0}}},                // 10: the feature needs a stroke
    };
    vector<Ink> inks;
    for (const auto& [code, regions] : templates) {
      // The same stroke for all templates: they differ in code and regions only.
      Ink ink = MakeInk({{{10, 30}, {10, 70}}}, code);
      for (const CRegion& region : regions) ink.m_regions.push_back(region);
      inks.push_back(std::move(ink));
    }
    image_ = MakeTemplateImage(inks, {}, groups);
    // Covers {0x1, 0, 0x2} but lacks language bit 0x4, so group 3 is passed over.
    context_.m_charSet.SetType({0x3, 0, 0x2});
    EXPECT_EQ(matching().SetTemplate(image_.data(), static_cast<uint32_t>(image_.size())), kSuccess);
  }

  TemplateMatchingContext& matching() { return *context_.GetClassifierContext(); }

  // Results are "template:distance" before and "code:distance" after.
  std::string Run(const std::string& results, const char* ink_text) {
    std::istringstream in(results);
    int index = 0, distance = 0;
    char colon = 0;
    // All cases share one context, so the list of the case before has to go.
    matching().m_results.Clear();
    while (in >> index >> colon >> distance) {
      matching().m_results.push_back({0, static_cast<uint16_t>(index), static_cast<uint32_t>(distance)});
    }
    Ink ink = ReadInk(ink_text);
    ClassifierManager classifier(&context_);
    PostClassifierManager post_classifier(&context_);
    EXPECT_EQ(PostprocessorManager(&context_, &classifier, &post_classifier).Run(&ink), kSuccess);
    std::string text;
    for (const TemplateDistance& entry : matching().m_results) {
      text += text.empty() ? "" : " ";
      text += static_cast<char>(matching().GetTemplate(entry).code().first());
      text += ":" + std::to_string(entry.distance);
    }
    return text;
  }

  Context context_{2, 1};
  std::vector<uint8_t> image_;
};

TEST_F(PostprocessorTest, AdjustsTheResults) {
  // The first stroke is far from the template's; the second one is it, written down or up.
  constexpr char kDown[] = "90,0 90,5|10,30 10,70";
  constexpr char kUp[] = "90,0 90,5|10,70 10,30";
  // A decided code gets the best distance less 5, but not below 0. In "0:100 5:110 1:120" the pen
  // goes down at y = 30, label 1 means b, and b moves to the front with 95; a best distance of 3
  // becomes 0. A lone candidate keeps its distance, as the list is left alone below two entries.
  // After a rejection the new best gets its own look: "2:100 0:110 1:120" loses c, then a at 110
  // gives way to b with 105.
  const struct {
    const char* name;
    const char* before;
    const char* ink;
    const char* after;
  } cases[] = {
      {"nothing", "", kDown, ""},
      {"best without regions", "1:100 0:110", kDown, "b:100 a:110"},
      {"best confirmed", "0:100 1:120", kUp, "a:95 b:120"},
      {"other decided", "0:100 5:110 1:120", kDown, "b:95 a:100 e:110"},
      {"other decided, hardly any distance", "0:3 1:120", kDown, "b:0 a:3"},
      {"other decided, but not a candidate", "0:100 5:110", kDown, "a:100 e:110"},
      {"no other candidate", "0:100", kUp, "a:100"},
      {"corresponding variant", "4:100 1:110 5:130", kDown, "e:95 d:100 b:110"},
      {"one-list group confirms", "7:100 1:110", kDown, "g:95 b:110"},
      {"rejected with all its templates", "2:100 1:110 3:120", kDown, "b:110"},
      {"rejected, then the next best decided", "2:100 0:110 1:120", kDown, "b:105 a:110"},
      {"all rejected", "2:100 3:110", kDown, ""},
      {"group of another language", "6:100 1:110", kDown, "f:100 b:110"},
      {"code of no list", "8:100 5:110", kDown, "h:100 e:110"},
      {"two groups, the second without the decided code", "9:100 1:110 7:120", kDown, "b:95 a:100 g:120"},
      {"feature without its stroke", "10:100 1:110", kDown, "a:100 b:110"},
      {"ink without strokes", "0:100 1:110", "", "a:100 b:110"},
  };
  for (const auto& c : cases) EXPECT_EQ(Run(c.before, c.ink), c.after) << c.name;
}

// Asking twice must give the same object, and the ids on both sides of 1 must be refused.
TEST_F(PostprocessorTest, KnowsOnePostClassifier) {
  PostClassifierManager manager(&context_);
  PostClassifier *first = nullptr, *second = nullptr;
  EXPECT_EQ(manager.GetObject(1, &first), kSuccess);
  EXPECT_EQ(manager.GetObject(1, &second), kSuccess);
  EXPECT_EQ(first, second);
  for (uint32_t id : {0, 2, 3}) EXPECT_EQ(manager.GetObject(id, &first), kOutOfRange) << id;
}

}  // namespace
}  // namespace SCRB
