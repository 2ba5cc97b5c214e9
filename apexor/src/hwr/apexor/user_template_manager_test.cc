/*
 * Drives the manager through its public methods and compares its state as short strings and its
 * image byte for byte. Text shows labels and runs, or that there is no set; Image copies the
 * stored bytes, so they can be compared after later changes. The tests cover grouping and removal,
 * refused images, and templates that aren't to be stored.
 */
#include "hwr/apexor/user_template_manager.h"

#include <gtest/gtest.h>

#include "hwr/apexor/ink_text.h"
#include "hwr/apexor/test_image.h"

namespace SCRB {
namespace {

constexpr CharType kTypeA{1, 0, 0};
constexpr CharType kTypeB{1, 1, 0};

// Labels and index: "ab1 0+2 2+1".
std::string Text(const UserTemplateManager& manager) {
  std::string text;
  for (const Ink& ink : manager.GetInk()) text += static_cast<char>(ink.m_candidates[0].c_str()[0]);
  // GetSet is null for an empty list, so this has to return before the set is read.
  if (manager.GetSet() == nullptr) return text + " no set";
  EXPECT_EQ(manager.GetSet()->m_templates.size(), manager.GetInk().size());
  for (const InkIndex& entry : manager.GetSet()->m_index) {
    text += " " + std::to_string(entry.m_first) + "+" + std::to_string(entry.m_count);
  }
  return text;
}

std::vector<uint8_t> Image(const UserTemplateManager& manager) {
  const uint8_t* image = nullptr;
  uint32_t size = 0;
  EXPECT_EQ(manager.Store(&image, &size), kSuccess);
  return {image, image + size};
}

TEST(UserTemplateManager, KeepsTemplatesGroupedByType) {
  UserTemplateManager manager;
  EXPECT_TRUE(Image(manager).empty());
  Ink a = MakeInk({{{1, 1}}}, u"a"), one = MakeInk({{{2, 2}}}, u"1"), b = MakeInk({{{3, 3}}}, u"b");
  EXPECT_EQ(manager.Register(&a, kTypeA), kSuccess);
  EXPECT_EQ(manager.Register(&one, kTypeB), kSuccess);
  EXPECT_EQ(manager.Register(&b, kTypeA), kSuccess);
  // Registered as a, 1, b, the templates come out as a, b, 1, since b joins the run of a.
  EXPECT_EQ(Text(manager), "ab1 0+2 2+1");

  UserTemplateManager copy;
  const std::vector<uint8_t> image = Image(manager);
  EXPECT_EQ(copy.Load(image.data(), static_cast<uint32_t>(image.size())), kSuccess);
  // Loading groups and stores the templates anew, and grouped input has to give the same bytes.
  EXPECT_EQ(Image(copy), image);

  EXPECT_EQ(manager.Unregister(0), kSuccess);
  EXPECT_EQ(Text(manager), "b1 0+1 1+1");
  // Two templates are left, so 2 is the first index past the end.
  EXPECT_EQ(manager.Unregister(2), kOutOfRange);
  EXPECT_EQ(manager.Unregister(-1), kOutOfRange);
  EXPECT_EQ(manager.Unregister(1), kSuccess);
  EXPECT_EQ(manager.Unregister(0), kSuccess);
  EXPECT_EQ(Text(manager), " no set");
}

TEST(UserTemplateManager, ARefusedImageChangesNothing) {
  UserTemplateManager manager;
  Ink a = MakeInk({{{1, 1}}}, u"a");
  ASSERT_EQ(manager.Register(&a, kTypeA), kSuccess);
  const std::vector<uint8_t> image = Image(manager);
  // One byte short is enough for a refusal, and the template registered before has to survive it.
  EXPECT_EQ(manager.Load(image.data(), static_cast<uint32_t>(image.size()) - 1), kMalformedImage);
  EXPECT_EQ(manager.Load(nullptr, 5), kInvalidArgument);
  EXPECT_EQ(Text(manager), "a 0+1");
  EXPECT_EQ(Image(manager), image);
}

TEST(UserTemplateManager, TemplatesNotToBeStoredAreDropped) {
  UserTemplateManager manager;
  Ink a = MakeInk({{{1, 1}}}, u"a");
  a.m_flags = InkHeader::kDontStore;
  // Registering succeeds although the ink is dropped, which leaves the list empty.
  EXPECT_EQ(manager.Register(&a, kTypeA), kSuccess);
  EXPECT_EQ(Text(manager), " no set");
}

}  // namespace
}  // namespace SCRB
