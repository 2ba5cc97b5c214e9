/*
 * Checks the splitting of paths on plain strings and the searches on a small tree of real files.
 * The fixture builds that tree for each test and removes it afterwards. In it, kim is a complete
 * set, lee has its .ini file one level too deep, and park has no ink, so the search for sets finds
 * kim alone.
 */
#include "ink/searchdir.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

namespace kavrin::ink {
namespace {

// A separator at the very start of a path doesn't count, and an extension runs from the last dot
// even if that is in a directory name.
TEST(SearchDir, SplitsPaths) {
  const struct {
    const char *path, *directory, *last, *name, *extension;
  } kCases[] = {
      {"/sdcard/ink/a.b.vnk", "/sdcard/ink/", "ink", "a.b", "vnk"},
      {"C:\\ink\\a.vnk", "C:\\ink\\", "ink", "a", "vnk"},
      {"abc/def", "abc/", "abc", "", ""},
      {"/set.2/README", "/set.2/", "set.2", "", "2/README"},
      {"/a.vnk", "", "", "", "vnk"},
      {"a.vnk", "", "", "", "vnk"},
      {"", "", "", "", ""},
  };
  for (const auto& c : kCases) {
    EXPECT_STREQ(SearchDir::GetDirectoryName(String(c.path)).CStr(), c.directory) << c.path;
    EXPECT_STREQ(SearchDir::GetFileName(String(c.path)).CStr(), c.name) << c.path;
    EXPECT_STREQ(SearchDir::GetExtension(String(c.path)).CStr(), c.extension) << c.path;
    // Called with a wide string, so the path is converted there and back.
    const WideString last = SearchDir::GetLastDirectoryName(SearchDir::ConvertToWideString(c.path));
    EXPECT_STREQ(SearchDir::ConvertToString(last).CStr(), c.last) << c.path;
  }
}

class Directory : public testing::Test {
 protected:
  // The process id keeps runs at the same time out of each other's directory.
  Directory() : root_(testing::TempDir() + "search" + std::to_string(getpid())) {
    for (const char* path : {"kim/set.ini", "kim/a.vnk", "kim/alphabet/가나.vnk", "kim/sentence/c.xml",
                             "kim/sentence/d.nk", "lee/b.vnk", "lee/below/set.ini", "park/set.ini", "e.txt"}) {
      const std::filesystem::path file = root_ / path;
      std::filesystem::create_directories(file.parent_path());
      // Three bytes in each file, on which the size check relies.
      std::ofstream(file) << "ink";
    }
  }
  ~Directory() override { std::filesystem::remove_all(root_); }

  String Root() const { return String(root_.c_str()); }
  // Without the root, sorted.
  std::string Show(const MutableArray<String>& files) const {
    std::vector<std::string> names;
    // One more than the root's length also drops the slash.
    for (const String& file : files) names.emplace_back(file.CStr() + root_.native().size() + 1);
    // The system lists entries in no fixed order.
    std::sort(names.begin(), names.end());
    std::string text;
    for (const std::string& name : names) text += name + " ";
    return text;
  }

  const std::filesystem::path root_;
};

TEST_F(Directory, ListsInkFiles) {
  // "all" stands for vnk and xml; d.nk is listed as well, because "nk" occurs in "vnk".
  const std::pair<const char16_t*, const char*> kCases[] = {
      {u"all", "kim/a.vnk kim/alphabet/가나.vnk kim/sentence/c.xml kim/sentence/d.nk lee/b.vnk "},
      {u"xml", "kim/sentence/c.xml "},
      {u"txt,ini", "e.txt kim/set.ini lee/below/set.ini park/set.ini "},
  };
  for (const auto& [extensions, expected] : kCases) {
    MutableArray<String> files;
    SearchDir::GetFileList(Root(), extensions, files);
    EXPECT_EQ(Show(files), expected);
    for (const String& file : files) EXPECT_EQ(utility::FileHelper::GetSize(file), 3);
  }
  MutableArray<String> none;
  SearchDir::GetFileList("/nowhere", u"all", none);
  EXPECT_TRUE(none.empty());
  EXPECT_EQ(utility::FileHelper::GetSize("/nowhere"), -1);
  EXPECT_FALSE(utility::FileHelper::IsExist("/nowhere"));
  EXPECT_TRUE(utility::FileHelper::IsExist(Root()));
}

TEST_F(Directory, ListsDataSetsByKind) {
  // For "alphabet", kim/a.vnk is left out because its path lacks the word; for "sentence", the
  // alphabet directory is skipped. Null `files` means that no set is found.
  const struct {
    const char16_t *sets, *kind;
    const char* files;
  } kCases[] = {
      {u"all", u"", "kim/a.vnk kim/alphabet/가나.vnk kim/sentence/c.xml kim/sentence/d.nk "},
      {u"lee,kim", u"sentence", "kim/a.vnk kim/sentence/c.xml kim/sentence/d.nk "},
      {u"all", u"alphabet", "kim/alphabet/가나.vnk "},
      {u"lee", u"", nullptr},
  };
  for (const auto& c : kCases) {
    MutableArray<SearchDir::Inks> found;
    SearchDir::GetFileList(Root(), c.sets, u"all", c.kind, found);
    ASSERT_EQ(found.size(), c.files == nullptr ? 0u : 1u);
    if (found.empty()) continue;
    EXPECT_TRUE(found[0].name == u"kim");
    EXPECT_EQ(found[0].ini_path, Root() + String("/kim/set.ini"));
    EXPECT_EQ(Show(found[0].files), c.files);
  }
}

TEST_F(Directory, ReadsFilesOfPaths) {
  // A long line, one with a carriage return and one without a line end must all be read whole, and
  // "old" must be gone.
  const std::string longest(3000, 'x');
  std::ofstream(root_ / "list.csv") << "a/1.vnk\r\n" << longest << "\nb/2.vnk";
  MutableArray<String> files;
  files.PushBack("old");
  SearchDir::GetFileListFromCSV(Root() + String("/list.csv"), files);
  // None of these files exist, as only the list itself is read.
  EXPECT_EQ(Show(files), "a/1.vnk b/2.vnk " + longest + " ");
}

}  // namespace
}  // namespace kavrin::ink
