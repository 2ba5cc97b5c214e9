/*
 * Drives the dictionary functions through the C interface alone, with a fresh recogniser and a
 * folder of its own for each test. The tests change the user dictionary by words, files or images
 * and then compare the list that the enumeration gives. Type 2 in the calls is the user
 * dictionary. Failures are provoked too, by damaged data and by a limit on the size of files, to
 * see that the old words or the old file remain.
 */
#include <gtest/gtest.h>
#include <scrb/hwr.h>
#include <signal.h>
#include <sys/resource.h>

#include <filesystem>
#include <fstream>
#include <iterator>

namespace {

class HwrDictsTest : public testing::Test {
 protected:
  // The members have their initial values before this body runs, so hwr_ exists already. mkdtemp
  // writes the folder's name over the X's, so it needs a buffer that may be changed.
  HwrDictsTest() {
    std::string name = testing::TempDir() + "dictsXXXXXX";
    folder_ = mkdtemp(name.data());
    path_ = folder_ + "/user";
    HWR_SetDictionaryData(hwr_, nullptr, 0);
    HWR_NewUserDict(hwr_);
  }
  ~HwrDictsTest() override {
    HWR_FreeRecognizer(hwr_, nullptr, nullptr, nullptr);
    std::filesystem::remove_all(folder_);
  }

  // Joins the words in the dictionary's order, each with a bar behind it. The lambda captures
  // nothing, since it has to become a plain C function pointer; the string travels through the
  // argument.
  std::string Words() {
    std::string words;
    const auto add = [](const char* word, void* all) {
      static_cast<std::string*>(all)->append(word).append("|");
      return 1;
    };
    HWR_EnumUserWords(hwr_, add, &words);
    return words;
  }
  void Write(std::string_view text) { std::ofstream(path_, std::ios::binary) << text; }
  std::string Read() {
    std::ifstream file(path_, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }

  HWRRecognizer hwr_ = HWR_InitRecognizer(nullptr, nullptr, nullptr, nullptr, HWR_ENGLISH, nullptr);
  std::string folder_, path_;
};

TEST_F(HwrDictsTest, AddsWords) {
  const struct {
    std::string text;
    int8_t filter;
    std::string words;
  } cases[] = {
      {", (hello) you", 1, "hello|"},
      {" ,.", 1, ""},
      {"(a", 0, "(a|"},
      {std::string(60, 'a'), 0, std::string(49, 'a') + "|"},
      {"a\4", 0, ""},
  };
  // Each case begins with a new dictionary, so that the mark of a change can only come from its
  // own word. A refused word must leave no mark.
  for (const auto& c : cases) {
    HWR_NewUserDict(hwr_);
    EXPECT_EQ(HWR_AddUserWordToDict(hwr_, c.text.c_str(), c.filter), !c.words.empty()) << c.text;
    EXPECT_EQ(Words(), c.words);
    EXPECT_EQ(HWR_HasDictionaryChanged(hwr_, 2), !c.words.empty());
  }
}

TEST_F(HwrDictsTest, ImportsAndExportsTexts) {
  HWR_AddUserWordToDict(hwr_, "old", 0);
  // The import drops "old", the word with the control character and the empty lines, and cuts the
  // 60 letters to 49. The rest comes back sorted.
  Write("ccc\r\nbad\1word a\n\n" + std::string(60, 'd') + "\nbb");
  EXPECT_EQ(HWR_ImportUserDictionary(hwr_, path_.c_str()), 1);
  EXPECT_EQ(Words(), "a|bb|ccc|" + std::string(49, 'd') + "|");
  EXPECT_EQ(HWR_HasDictionaryChanged(hwr_, 2), 1);
  // A folder can't be read as a file, so the import fails.
  EXPECT_EQ(HWR_ImportUserDictionary(hwr_, folder_.c_str()), 0);
  EXPECT_EQ(HWR_ExportUserDictionary(hwr_, path_.c_str()), 1);
  EXPECT_EQ(Read(), "a\rbb\rccc\r" + std::string(49, 'd') + "\r");
  HWR_NewUserDict(hwr_);
  EXPECT_EQ(HWR_ExportUserDictionary(hwr_, path_.c_str()), 0);
  EXPECT_FALSE(std::filesystem::exists(path_));
}

TEST_F(HwrDictsTest, KeepsWordsThroughFilesAndImages) {
  // The file doesn't exist yet, so the dictionary starts with its 10 first words.
  EXPECT_EQ(HWR_ReloadUserDict(hwr_, path_.c_str()), 1);  // starts one
  EXPECT_EQ(HWR_EnumUserWords(hwr_, nullptr, nullptr), 10);
  HWR_AddUserWordToDict(hwr_, "zebra", 0);
  const std::string words = Words();
  EXPECT_EQ(HWR_SaveUserDict(hwr_, path_.c_str()), 1);
  void* image = nullptr;
  EXPECT_EQ(HWR_GetDictionaryData(hwr_, &image, 2), HWR_GetDictionaryLength(hwr_, 2));
  HWR_NewUserDict(hwr_);
  EXPECT_EQ(HWR_SetDictionaryData(hwr_, image, 2), 1);
  EXPECT_EQ(Words(), words);
  // A changed first byte makes the image invalid, and the words loaded before must survive the
  // refusal.
  static_cast<char*>(image)[0] = 'x';
  EXPECT_EQ(HWR_SetDictionaryData(hwr_, image, 2), 0);
  free(image);
  EXPECT_EQ(Words(), words);

  HWR_NewUserDict(hwr_);
  EXPECT_EQ(HWR_ReloadUserDict(hwr_, path_.c_str()), 1);
  EXPECT_EQ(Words(), words);
  Write("damaged");
  EXPECT_EQ(HWR_ReloadUserDict(hwr_, path_.c_str()), 0);
  EXPECT_EQ(Words(), words);
}

// Files may grow up to each size below that of the new one.
TEST_F(HwrDictsTest, FullDiskLeavesTheOldFile) {
  ASSERT_EQ(HWR_ResetUserDict(hwr_, path_.c_str()), 1);
  const std::string old = Read();
  // Makes the new image differ from the file, so that a write that went through would show.
  HWR_AddUserWordToDict(hwr_, "zebra", 0);
  // By default the signal for a file beyond the limit ends the process. Ignored, it lets the write
  // fail with an error instead.
  const auto handler = signal(SIGXFSZ, SIG_IGN);
  rlimit limit;
  getrlimit(RLIMIT_FSIZE, &limit);
  bool saved = false;
  for (rlim_t size = 0; size < static_cast<rlim_t>(HWR_GetDictionaryLength(hwr_, 2)); ++size) {
    // Only the soft limit goes down. The hard one stays, or the old limit could not be set again
    // afterwards.
    const rlimit small = {size, limit.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    saved |= HWR_SaveUserDict(hwr_, path_.c_str()) != 0;
  }
  setrlimit(RLIMIT_FSIZE, &limit);
  signal(SIGXFSZ, handler);
  EXPECT_FALSE(saved);
  EXPECT_EQ(Read(), old);
  EXPECT_FALSE(std::filesystem::exists(path_ + ".new"));
}

TEST_F(HwrDictsTest, ChecksWords) {
  for (const char* word : {"paris", "Hello", "the"}) HWR_AddUserWordToDict(hwr_, word, 0);
  EXPECT_EQ(HWR_IsWordInDict(hwr_, "Paris!"), 1);
  EXPECT_EQ(HWR_IsWordInDict(hwr_, "4x"), 1);
  // A capital in the dictionary is binding: "Hello" doesn't make "hello" known, while "paris"
  // covers "Paris!".
  EXPECT_EQ(HWR_IsWordInDict(hwr_, "hello"), 0);
  EXPECT_STREQ(HWR_WordFlipCase(hwr_, "Paris"), "paris");
  EXPECT_STREQ(HWR_WordFlipCase(hwr_, "HELLO"), "Hello");
  EXPECT_STREQ(HWR_WordFlipCase(hwr_, "House"), nullptr);

  char list[51];
  EXPECT_EQ(HWR_SpellCheckWord(hwr_, "teh", list, sizeof list, 0), 0);
  EXPECT_STREQ(list, "teh\1the\1\1");
  EXPECT_EQ(HWR_SpellCheckWord(hwr_, "TEH", list, sizeof list, 0), 1);
  // The list needs the 48 letters, two separators and the final zero, 51 bytes in all.
  EXPECT_EQ(HWR_SpellCheckWord(hwr_, std::string(48, 'a').c_str(), list, 50, 0), 1);  // has no room for the end
  EXPECT_EQ(HWR_SpellCheckWord(hwr_, std::string(48, 'a').c_str(), list, 51, 0), 0);
  EXPECT_EQ(HWR_SpellCheckWord(hwr_, nullptr, list, sizeof list, 0), -1);
}

TEST_F(HwrDictsTest, KnowsPartsOfAddresses) {
  HWR_AddUserWordToDict(hwr_, "zebra", 0);
  HWR_SetRecognitionMode(hwr_, HWR_INTERNET);
  // "zebra" came before the change of mode and "lion" after it, so both ways into the internet
  // dictionary are tried.
  HWR_AddUserWordToDict(hwr_, "lion", 0);
  for (const char* word : {"www", "org", "zebra", "lion"}) EXPECT_EQ(HWR_IsWordInDict(hwr_, word), 1) << word;
  HWR_SetRecognitionMode(hwr_, HWR_TEXT);
  EXPECT_EQ(HWR_IsWordInDict(hwr_, "www"), 0);
  EXPECT_EQ(Words(), "lion|zebra|");
}

}  // namespace
