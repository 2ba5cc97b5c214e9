/*
 * Checks ReadFile and ReplaceFile on real files in the test's temporary folder. A lowered file
 * size limit stands in for a full disk; names carry the process id so that parallel runs don't
 * meet.
 */
#include "porting/files.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <filesystem>
#include <vector>

namespace kavrin {
namespace {

namespace fs = std::filesystem;
using Bytes = std::vector<std::byte>;

Bytes Load(const fs::path& path) {
  MutableArray<std::byte> bytes;
  EXPECT_TRUE(ReadFile(path.c_str(), &bytes));
  return {bytes.begin(), bytes.end()};
}

// Links, permissions and devices are tested with the XML files of libink.
TEST(FilesTest, KeepsTheOldFileWhenTheDiskIsFull) {
  const fs::path folder = testing::TempDir() + "files_test." + std::to_string(getpid()), path = folder / "words";
  fs::create_directory(folder);
  const Bytes old(10, std::byte{1}), longer(100, std::byte{2});
  ASSERT_TRUE(ReplaceFile(path.c_str(), old));
  // Going over the limit raises SIGXFSZ, which would end the process; ignored, it lets the write
  // fail with an error instead.
  const auto old_handler = std::signal(SIGXFSZ, SIG_IGN);
  rlimit before;
  getrlimit(RLIMIT_FSIZE, &before);
  for (const rlim_t room : {0, 1, 99}) {
    const rlimit full = {room, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    const bool replaced = ReplaceFile(path.c_str(), longer);
    // Lifted before the checks, so that their own output isn't cut off.
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_FALSE(replaced) << room;
    EXPECT_EQ(Load(path), old) << room;
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 1);
  }
  std::signal(SIGXFSZ, old_handler);
  EXPECT_TRUE(ReplaceFile(path.c_str(), longer));
  EXPECT_EQ(Load(path), longer);
  fs::remove_all(folder);
}

TEST(FilesTest, ReadsWholeFilesOnly) {
  const fs::path path = testing::TempDir() + "whole_file_test." + std::to_string(getpid());
  MutableArray<std::byte> bytes;
  // Around the 65536-byte chunk: 65536 needs a second read to see the end, and 200000 takes three
  // full chunks and 3392 bytes.
  for (const size_t size : {0, 1, 65536, 200000}) {
    Bytes written(size);
    for (size_t i = 0; i < size; ++i) written[i] = static_cast<std::byte>(i * 31 >> 4);
    ASSERT_TRUE(ReplaceFile(path.c_str(), written));
    EXPECT_EQ(Load(path), written);
    EXPECT_TRUE(ReadFile(path.c_str(), &bytes, size));
    // Half the size is too low a limit except for the empty file, where 0 / 2 still admits 0
    // bytes.
    EXPECT_EQ(ReadFile(path.c_str(), &bytes, size / 2), size == 0);
  }
  fs::remove(path);
  for (const char* unreadable : {path.c_str(), "", "/", static_cast<const char*>(nullptr)}) {
    EXPECT_FALSE(ReadFile(unreadable, &bytes));
  }
}

}  // namespace
}  // namespace kavrin
