/*
 * Tests the binary format by writing sets to a temporary file, reading them back and comparing a
 * text form of the blocks. The fixture names the file after the process and removes it afterwards.
 * Bytes and Store give access to the raw contents, so that a test can shorten or damage them.
 */
#include "ink/vnkio.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

namespace kavrin::ink {
namespace {

constexpr int32_t M = hwr::Trace::kAttribMark;

class VnkFile : public testing::Test {
 protected:
  VnkFile() : path_((std::filesystem::path(testing::TempDir()) / "test.vnk").string()) {
    path_ += std::to_string(getpid());
  }
  ~VnkFile() override { std::filesystem::remove(path_); }

  String Path() const { return String(path_.c_str()); }
  std::vector<char> Bytes() const {
    std::ifstream in(path_, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
  }
  void Store(const std::vector<char>& bytes) const {
    std::ofstream(path_, std::ios::binary).write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
  }

  std::string path_;
};

InkBlock Block(const char16_t* text, std::initializer_list<hwr::Point> points) {
  InkBlock block;
  block.text = text;
  for (const hwr::Point& point : points) block.trace.PushBack(point);
  return block;
}

std::string Show(const InkSet& set) {
  std::string text;
  for (const InkBlock& block : set) {
    for (const char16_t c : block.text.view()) text += static_cast<char>(c);
    text += ":";
    for (const hwr::Point& p : block.trace) {
      text += p.x == M ? " |" + std::to_string(p.y) : " " + std::to_string(p.x) + "," + std::to_string(p.y);
    }
    text += "; ";
  }
  return text;
}

TEST_F(VnkFile, KeepsTextAndClosedStrokes) {
  InkSet set;
  // 40000 doesn't fit 16 signed bits and comes back as 40000 - 65536 = -25536.
  set.PushBack(Block(u"ab", {{1, 2, 7}, {3, 4, 0}, {5, 6, 0}, {M, 1, 0}, {7, 8, 0}, {9, 40000, 0}, {M, 1, 0}}));
  ASSERT_EQ(VnkIO().Write(Path(), set), kSuccess);
  // 4 for the count, 8 for the text with code and length, 6 for strokes, points and attribute, 6
  // for three stroke ends and 20 for five points.
  EXPECT_EQ(Bytes().size(), 44u);
  // The mark 8 ends no stroke, so 1,1 and 2,2 come back as one stroke, and 3,3 is lost for want of
  // an end.
  set.PushBack(Block(u"x", {{1, 1, 0}, {M, 8, 0}, {2, 2, 0}, {M, 1, 0}, {3, 3, 0}}));
  set.PushBack(Block(u" ", {}));
  set.PushBack(Block(u"", {}));
  ASSERT_EQ(VnkIO().Write(Path(), set), kSuccess);
  EXPECT_EQ(VnkIO().GetSize(Path()), 4);

  InkSet read;
  const struct {
    uint32_t first, count;
    const char* blocks;
  } kCases[] = {
      {0, 9, "ab: 1,2 3,4 5,6 |1 7,8 9,-25536 |1; x: 1,1 2,2 |1;  :; :; "},
      {1, 2, "x: 1,1 2,2 |1;  :; "},
      {4, 1, ""},
      {0, 0, ""},
      {3, UINT32_MAX, ":; "},
  };
  for (const auto& c : kCases) {
    // read is reused, so a call must clear what the last one left.
    EXPECT_EQ(VnkIO().Read(Path(), read, c.first, c.count), kSuccess);
    EXPECT_EQ(Show(read), c.blocks) << c.first << "+" << c.count;
  }
}

TEST_F(VnkFile, ReadsManySamplesQuickly) {
  constexpr uint32_t kSamples = 100000;
  InkSet set;
  ASSERT_TRUE(set.Resize(kSamples));
  ASSERT_EQ(VnkIO().Write(Path(), set), kSuccess);
  // This is CPU time, so waiting for other processes doesn't count.
  const std::clock_t begin = std::clock();
  EXPECT_EQ(VnkIO().Read(Path(), set, 0, UINT32_MAX), kSuccess);
  EXPECT_EQ(set.size(), kSamples);
  // Moving all samples for every few new ones took minutes here.
  EXPECT_LT((std::clock() - begin) / CLOCKS_PER_SEC, 5);
}

TEST_F(VnkFile, SaysWhatFailed) {
  InkSet set;
  EXPECT_EQ(VnkIO().Write(Path(), set), kFailed);
  EXPECT_FALSE(std::filesystem::exists(path_));
  EXPECT_EQ(VnkIO().Read(Path(), set, 0, 1), 6u);
  EXPECT_EQ(VnkIO().GetSize(Path()), 0);
  set.PushBack(Block(u"a", {{1, 2, 0}, {M, 1, 0}}));
  EXPECT_EQ(VnkIO().Append(Path(), set), kNotSupported);
  EXPECT_EQ(VnkIO().Write(String("/nowhere/x.vnk"), set), 6u);
  // This device can be opened but refuses data as a full disk does, hence kFailed and not 6.
  EXPECT_EQ(VnkIO().Write(String("/dev/full"), set), kFailed);
  // That leaves 32767 points, the most a block may have; the one added below is too many.
  ASSERT_TRUE(set[0].trace.Resize(32768, {1, 1, 0}));  // with one mark
  EXPECT_EQ(VnkIO().Write(Path(), set), kSuccess);
  set[0].trace.PushBack({1, 1, 0});
  EXPECT_EQ(VnkIO().Write(Path(), set), kOutOfRange);
}

TEST_F(VnkFile, ReadsDamagedFilesWithinTheirBounds) {
  InkSet set;
  set.PushBack(Block(u"ab", {{1, 2, 0}, {3, 4, 0}, {M, 1, 0}}));
  set.PushBack(Block(u"c", {{5, 6, 0}, {M, 1, 0}, {7, 8, 0}, {M, 1, 0}}));
  ASSERT_EQ(VnkIO().Write(Path(), set), kSuccess);
  const std::vector<char> whole = Bytes();
  // The first block ends at byte 30. The shortened files lack at least the last byte of the second
  // block, so that one never comes back.
  const size_t second = 4 + 2 + 4 + 2 + 6 + 4 + 8 - 0;
  for (size_t size = 0; size < whole.size(); ++size) {
    Store({whole.begin(), whole.begin() + static_cast<long>(size)});
    InkSet read;
    EXPECT_EQ(VnkIO().Read(Path(), read, 0, 9), size < 4 ? kFailed : kSuccess) << size;
    EXPECT_EQ(read.size(), size < second ? 0u : 1u) << size;
  }
  // The fields after the count are 16 bits wide and start at even offsets, so a step overwrites
  // one whole field or half the count. A count that is too large just runs into the end of the
  // data.
  for (size_t at = 0; at + 1 < whole.size(); at += 2) {
    std::vector<char> broken = whole;
    broken[at] = broken[at + 1] = static_cast<char>(0xff);
    Store(broken);
    InkSet read;
    EXPECT_EQ(VnkIO().Read(Path(), read, 0, 9), kSuccess) << at;
    EXPECT_LE(read.size(), 2u) << at;
  }
}

}  // namespace
}  // namespace kavrin::ink
