/*
 * Checks, with a file size limit in place of a full disk, that a failed replacement leaves the old
 * bytes and no ".new" file behind.
 */
#include "dictionary/files.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>

namespace dictionary {
namespace {

TEST(FilesTest, KeepsTheOldFileWhenTheDiskIsFull) {
  const std::string path = testing::TempDir() + "dictionary_files_test." + std::to_string(getpid());
  const std::vector<std::byte> old(10, std::byte{1}), longer(100, std::byte{2});
  ASSERT_TRUE(ReplaceFile(path.c_str(), old));
  // Without this the signal for passing the limit would end the process; ignored, it lets the
  // write fail with an error instead.
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit before;
  getrlimit(RLIMIT_FSIZE, &before);
  for (const rlim_t room : {0, 1, 99}) {
    // Only the soft limit drops, so it can be raised again below.
    const rlimit full = {room, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    const bool replaced = ReplaceFile(path.c_str(), longer);
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_FALSE(replaced) << room;
    EXPECT_EQ(ReadFile(path.c_str()), old) << room;
    EXPECT_FALSE(std::filesystem::exists(path + ".new"));
  }
  EXPECT_TRUE(ReplaceFile(path.c_str(), longer));
  EXPECT_EQ(ReadFile(path.c_str()), longer);
  std::filesystem::remove(path);
  EXPECT_EQ(ReadFile(path.c_str()), std::nullopt);
}

}  // namespace
}  // namespace dictionary
