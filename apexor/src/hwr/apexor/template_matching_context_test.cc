#include "hwr/apexor/template_matching_context.h"

#include <gtest/gtest.h>

#include "hwr/apexor/test_image.h"
#include "support/log_recorder.h"

namespace SCRB {
namespace {

std::vector<uint8_t> MakeImage(std::u16string_view label) {
  vector<Ink> inks;
  inks.push_back(MakeInk({{{0, 0}, {10, 0}}}, label));
  return MakeTemplateImage(inks, {});
}

class TemplateMatchingContextTest : public testing::Test {
 protected:
  // The labels of the active sets.
  std::u16string Labels() const {
    std::u16string labels;
    for (const InkSetRO* set : m_matching->GetTemplateSets()) labels += set->m_templates[0].code().first();
    return labels;
  }
  ResultCode SetBlocks(std::initializer_list<const std::vector<uint8_t>*> images) {
    vector<TemplateData> blocks;
    for (const auto* image : images) blocks.push_back({image->data(), static_cast<uint32_t>(image->size())});
    return m_matching->SetTemplate(blocks);
  }
  ResultCode SetImage(const std::vector<uint8_t>& image) {
    return m_matching->SetTemplate(image.data(), static_cast<uint32_t>(image.size()));
  }

  Context m_context{2, 1};
  TemplateMatchingContext* m_matching = m_context.GetClassifierContext();
  const std::vector<uint8_t> m_a = MakeImage(u"a"), m_b = MakeImage(u"b"), m_c = MakeImage(u"c");
  const std::vector<uint8_t> m_empty = std::vector<uint8_t>(16),
                             m_bad = std::vector<uint8_t>(m_a.begin(), m_a.end() - 9);
};

TEST_F(TemplateMatchingContextTest, SkipsBadBlocks) {
  support::LogRecorder log;
  EXPECT_EQ(SetBlocks({}), kSuccess);
  EXPECT_EQ(SetBlocks({&m_bad}), kMalformedImage);
  EXPECT_EQ(SetBlocks({&m_empty}), kNoTemplateSet);
  EXPECT_EQ(log.Count("Restore error"), 2);
  EXPECT_EQ(SetBlocks({&m_a, &m_bad, &m_empty, &m_b}), kSuccess);
  EXPECT_EQ(Labels(), u"ab");
}

TEST_F(TemplateMatchingContextTest, ReplacesTheOneImageOnlyByAGoodOne) {
  EXPECT_EQ(SetImage(m_c), kSuccess);
  EXPECT_EQ(SetBlocks({&m_a}), kSuccess);
  EXPECT_EQ(Labels(), u"ac");
  EXPECT_EQ(SetImage(m_bad), kMalformedImage);
  EXPECT_EQ(SetImage(m_empty), kNoTemplateSet);
  EXPECT_EQ(Labels(), u"ac");
  EXPECT_EQ(SetImage(m_b), kSuccess);
  EXPECT_EQ(Labels(), u"ab");
  EXPECT_EQ(m_matching->ClearTemplate(), kSuccess);
  EXPECT_EQ(Labels(), u"");
}

TEST_F(TemplateMatchingContextTest, SortsResults) {
  vector<TemplateDistance>& results = m_matching->m_results;
  uint16_t index = 0;
  for (uint32_t distance : {300u, 70000u, 44u, 300u, TemplateDistance::kNoMatch, 0u, 70001u, 256u, 44u}) {
    results.push_back({0, index++, distance});
  }
  m_matching->SortResults(70000);
  std::string order;
  for (const TemplateDistance& entry : results) order += std::to_string(entry.index);
  EXPECT_EQ(order, "5287031");
  m_matching->SortResults(0);
  EXPECT_EQ(results.size(), 1u);
}

}  // namespace
}  // namespace SCRB
