/*
 * Checks that images survive a round trip through reading and writing, that their layout has the
 * expected size, and that Load refuses images whose parts contradict each other. Sample builds a
 * consistent set of templates, index and region groups, and Image() turns its present state into
 * bytes. The tests therefore change a Sample first and make the image afterwards. One
 * contradiction that the writer would not let through is patched into the finished bytes instead.
 */
#include "hwr/apexor/static_storage.h"

#include <gtest/gtest.h>

#include <functional>

#include "hwr/apexor/ink_text.h"
#include "hwr/apexor/test_image.h"

namespace SCRB {
namespace {

// Everything that an image can hold: two templates, one of them with a dot and a region, and a region group whose model
// has two classes.
struct Sample {
  Sample() {
    inks.push_back(ReadInk("1,2 3,4 50,60|7,8"));
    // Three codes for three points, and one for the single point below. With any other number the
    // writer would leave the slopes out.
    inks[0].m_strokes[0].m_slopes.Resize(3, 7);
    inks[0].m_strokes[1].m_slopes.Resize(1, 0);
    inks[0].m_shapes.push_back({Shape::kDot, ReadPoints("9,9")});
    inks[0].m_regions.push_back({CRegion::kStroke, 1, 0, 5});
    inks[0].m_candidates.push_back(string(u"ab"));
    // Replaces the header part of the ink alone; strokes, shapes and regions stay. The numbers all
    // differ, so swapped fields would show.
    static_cast<InkHeader&>(inks[0]) = {11, 12, InkHeader::kReject, 14, {1, 2, 3, 4}};
    inks.push_back(ReadInk("5,6"));

    index.push_back({{0x1, 2, 0x3}, 0, 1});
    index.push_back({{0x2, 0, 0}, 1, 1});

    model.m_classCount = 2;
    model.m_vectorCount = 2;
    // Two vectors in slots of two nodes, one per class, each closed by index -1.
    for (SVMNode node : {SVMNode{1, 8192}, SVMNode{-1, 0}, SVMNode{1, -8192}, SVMNode{-1, 0}}) {
      model.m_nodes.push_back(node);
    }
    for (int32_t coefficient : {8192, -8192}) model.m_coefficients.push_back(coefficient);
    model.m_rho.push_back(77);
    for (int32_t label : {0, 1}) model.m_labels.push_back(label);
    for (int32_t count : {1, 1}) model.m_counts.push_back(count);

    FeatureSet set;
    set.id = 0x8004;
    set.param.search.items[0] = {3, 1, 2, -4, 5};
    set.param.words = {6, 7, 8, 9};
    // The group refers to this object's model, so later changes to the model show up in Image().
    // In a copy of the Sample it would still refer to the first one's.
    groups.push_back({{set}, {{u"ab", u"c"}, {u"d", u"e"}}, {{0x1, 0, 0x2}}, &model});
  }

  std::vector<uint8_t> Image() const { return MakeTemplateImage(inks, index, groups); }

  vector<Ink> inks;
  vector<InkIndex> index;
  SVMModel model;
  std::vector<RegionGroup> groups;
};

// The set points into the image, so a caller who looks at strokes or texts afterwards has to keep
// the vector.
ResultCode Load(const std::vector<uint8_t>& image, InkSetRO* set) {
  return StaticStorage::Load(set, image.data(), static_cast<uint32_t>(image.size()));
}

TEST(StaticStorage, ReadsBackWhatItWrote) {
  const Sample sample;
  const std::vector<uint8_t> image = sample.Image();
  InkSetRO set;
  ASSERT_EQ(Load(image, &set), kSuccess);

  vector<Ink> inks;
  ASSERT_EQ(StaticStorage::ConvertROToVector(set.m_templates, &inks), kSuccess);
  ASSERT_EQ(inks.size(), 2);
  EXPECT_EQ(Write(inks[0]), "1,2 3,4 50,60|7,8 dot:9,9");
  EXPECT_EQ(inks[0].m_strokes[0].m_slopes, sample.inks[0].m_strokes[0].m_slopes);
  EXPECT_EQ(static_cast<InkHeader&>(inks[0]), sample.inks[0]);
  EXPECT_EQ(inks[0].m_candidates[0], string(u"ab"));
  EXPECT_EQ(Write(inks[1]), "5,6");
  // This ink was given no codes for its one point, so its template was written without slopes.
  EXPECT_TRUE(set.m_templates[1].slopes().empty());
  EXPECT_EQ(set.m_index, sample.index);
  // Writing the copies again must give the same bytes, which also covers the fields that are not
  // compared one by one here.
  EXPECT_EQ(MakeTemplateImage(inks, set.m_index, sample.groups), image);

  const CRegionGroupRO& group = set.m_regionGroups[0];
  EXPECT_EQ(group.m_featureSets[0].id, 0x8004);
  EXPECT_EQ(group.m_featureSets[0].param.search.items[0], (SearchPoint::Item{3, 1, 2, -4, 5}));
  EXPECT_EQ(group.m_featureSets[0].param.words[3], 9);
  EXPECT_EQ(group.m_codeLists[1][1].ToString(), string(u"e"));
  // The two texts lie at different places in the image, so this compares what they say.
  EXPECT_EQ(group.m_codeLists[0][0], set.m_templates[0].code());
  EXPECT_EQ(group.m_types[0], (CharType{0x1, 0, 0x2}));
  EXPECT_EQ(group.m_model->SupportVector(1)->value, -8192);
  EXPECT_EQ(group.m_model->Coefficients(0)[1], -8192);
  EXPECT_EQ(group.m_model->m_rho[0], 77);
}

TEST(StaticStorage, SizeOfTheSmallestUserImage) {
  vector<Ink> inks;
  inks.push_back(MakeInk({{{1, 2}, {3, 4}}}, u"A"));
  inks[0].m_strokes[0].m_slopes.Resize(2, 0);
  vector<InkIndex> index;
  index.push_back({{1, 0, 0}, 0, 1});
  const std::vector<uint8_t> image = MakeTemplateImage(inks, index);
  // 16 for the file header, 8 for the list of templates, 8 for the template, 32 for its header, 20
  // for the stroke, 12 for the slopes, 16 for the label, and 24 for the index with its one entry.
  EXPECT_EQ(image.size(), 136);
  // The index takes the last 24 bytes, and the label's record the 8 before them: length 1, the
  // letter, and four zeros.
  EXPECT_EQ(std::vector<uint8_t>(image.end() - 32, image.end() - 24), (std::vector<uint8_t>{1, 0, 'A', 0, 0, 0, 0, 0}));
}

TEST(StaticStorage, RefusesWhatDoesNotFitTogether) {
  const struct {
    const char* name;
    std::function<void(Sample&)> damage;
    ResultCode result;
  } cases[] = {
      {"nothing", [](Sample&) {}, kSuccess},
      {"runs overlap", [](Sample& s) { s.index[1].m_first = 0; }, kMalformedImage},
      {"run past the templates", [](Sample& s) { s.index[1].m_count = 2; }, kMalformedImage},
      {"no such region group", [](Sample& s) { s.inks[0].m_regions[0].m_group = 1; }, kMalformedImage},
      {"no such region stroke", [](Sample& s) { s.inks[0].m_regions[0].m_stroke = 2; }, kMalformedImage},
      {"slope code 8", [](Sample& s) { s.inks[0].m_strokes[0].m_slopes[1] = 8; }, kMalformedImage},
      {"dot without place", [](Sample& s) { s.inks[0].m_shapes[0].m_points.Clear(); }, kMalformedImage},
      {"vector counts don't add up", [](Sample& s) { s.model.m_counts[0] = 2; }, kMalformedImage},
      {"negative vector count",
       [](Sample& s) {
         // Adds up to the right number of vectors, 2, so that nothing but the test for negative
         // counts can refuse it.
         s.model.m_counts[0] = -1;
         s.model.m_counts[1] = 3;
       },
       kMalformedImage},
      {"vector without end", [](Sample& s) { s.model.m_nodes[1].index = 2; }, kMalformedImage},
      {"rho missing", [](Sample& s) { s.model.m_rho.Clear(); }, kMalformedImage},
      {"no support vectors", [](Sample& s) { s.model.m_vectorCount = 0; }, kMalformedImage},
      {"no templates", [](Sample& s) { s.inks.Clear(); }, kMalformedImage},
      {"empty code list", [](Sample& s) { s.groups[0].codes[1].clear(); }, kMalformedImage},
  };
  for (const auto& c : cases) {
    // A new one for each case, so that damage doesn't add up. The first case shows that the
    // undamaged sample loads.
    Sample sample;
    c.damage(sample);
    InkSetRO set;
    // The image is gone after this statement, so the next one asks the set for nothing but the
    // size of its own list.
    EXPECT_EQ(Load(sample.Image(), &set), c.result) << c.name;
    EXPECT_EQ(set.m_templates.empty(), c.result != kSuccess) << c.name;
  }

  // The writer leaves out slope codes that don't match their strokes, so this takes a patch: one code for three points.
  std::vector<uint8_t> image = Sample().Image();
  // The slopes of the first stroke: a length of 3, three codes of 7 and three zeros to fill up.
  // The patch changes the length to 1.
  const uint8_t record[] = {3, 0, 7, 7, 7, 0, 0, 0};
  *std::search(image.begin(), image.end(), std::begin(record), std::end(record)) = 1;
  InkSetRO set;
  EXPECT_EQ(Load(image, &set), kMalformedImage);
}

TEST(StaticStorage, UnknownItemsArePassedOver) {
  // A file header that announces no items.
  const std::vector<uint8_t> empty(16);
  // Announces one item, with 9 as its second word; the item has id 77 and a count of 0, so nothing
  // follows it.
  const std::vector<uint8_t> unknown{1, 0, 0, 0, 9, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 77, 0, 0, 0, 0, 0, 0, 0};
  InkSetRO set;
  EXPECT_EQ(Load(empty, &set), kSuccess);
  EXPECT_EQ(Load(unknown, &set), kSuccess);
  EXPECT_EQ(set.m_headerWord, 9);
  EXPECT_EQ(StaticStorage::Load(&set, empty.data(), 0), kInvalidArgument);
}

}  // namespace
}  // namespace SCRB
