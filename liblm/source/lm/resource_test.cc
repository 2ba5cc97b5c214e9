#include "lm/resource.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <cstring>
#include <filesystem>
#include <fstream>

#include "common/model_file.h"
#include "support/log_recorder.h"

namespace kavrin::lm {
namespace {

using R = Resource;

// A model directory and an add-on prefix of the test's own.
class ResourceTest : public testing::Test {
 protected:
  ResourceTest() {
    std::string name = testing::TempDir() + "resourceXXXXXX";
    root_ = mkdtemp(name.data());
    std::filesystem::create_directories(root_ + "/models");
    std::filesystem::create_directories(root_ + "/addon.ko/lib");
  }
  ~ResourceTest() override { std::filesystem::remove_all(root_); }

  std::string Static(const char* code) const { return root_ + "/models/" + code + ".hdb"; }
  std::string AddOn() const { return root_ + "/addon.ko/lib/ko.hdb.so"; }

  const std::string& root() const { return root_; }

 private:
  std::string root_;
};

support::ModelRecord Record(int language, int vendor, int model, int db, const char* text) {
  const auto* bytes = reinterpret_cast<const std::byte*>(text);
  return {language, vendor, model, db, {bytes, bytes + std::strlen(text)}};
}

// What a request finds, or its result code.
std::string Found(Resource& resource, LanguageRange::Language file, LanguageRange::Language record,
                  R::VendorType vendor, R::ModelType model, R::DBType db) {
  R::DataType block;
  const Result result = resource.Get(file, record, vendor, model, db, block);
  if (result != kSuccess) return std::to_string(result);
  return std::string(reinterpret_cast<const char*>(block.data), block.size);
}

TEST_F(ResourceTest, FindsTheLastBlockThatMatches) {
  const support::ModelFile file{
      LanguageRange::kKorean,
      1,
      {Record(LanguageRange::kKorean, R::kKavrin, R::kRecognitionModel, R::kUmberTemplate, "umber"),
       Record(LanguageRange::kKorean, R::kKavrin, R::kRecognitionModel, R::kApexorTemplate, "apexor"),
       Record(LanguageRange::kLatin, R::kKavrin, R::kRecognitionModel, R::kUmberTemplate, "latin"),
       Record(LanguageRange::kKorean, R::kTulvane, R::kRecognitionVocab, R::kEtcModel, "")}};
  ASSERT_TRUE(support::WriteFile(Static("ko"), support::ModelFileImage(file)));
  Resource resource((root() + "/models/").c_str(), (root() + "/addon.").c_str());
  const struct {
    LanguageRange::Language file;
    LanguageRange::Language record;
    R::VendorType vendor;
    R::ModelType model;
    R::DBType db;
    std::string found;
  } cases[] = {
      {LanguageRange::kKorean, LanguageRange::kKorean, R::kKavrin, R::kRecognitionModel, R::kUmberTemplate, "umber"},
      {LanguageRange::kKorean, LanguageRange::kKorean, R::kKavrin, R::kRecognitionModel, R::kAnyDB, "apexor"},
      {LanguageRange::kKorean, LanguageRange::kLatin, R::kKavrin, R::kRecognitionModel, R::kAnyDB, "latin"},
      {LanguageRange::kKorean, LanguageRange::kKorean, R::kTulvane, R::kRecognitionVocab, R::kAnyDB, ""},
      {LanguageRange::kKorean, LanguageRange::kKorean, R::kKavrin, R::kRecognitionVocab, R::kAnyDB, "3"},
      {LanguageRange::kKorean, LanguageRange::kKorean, R::kKavrin, R::kRecognitionModel, R::kNgramModel, "3"},
      {LanguageRange::kLatin, LanguageRange::kLatin, R::kKavrin, R::kRecognitionModel, R::kAnyDB, "1"},
      {static_cast<LanguageRange::Language>(200), LanguageRange::kLatin, R::kKavrin, R::kRecognitionModel, R::kAnyDB,
       "1"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Found(resource, c.file, c.record, c.vendor, c.model, c.db), c.found)
        << c.file << ' ' << c.record << ' ' << c.vendor << ' ' << c.model << ' ' << c.db;
  }
  R::DataType block;
  EXPECT_EQ(resource.Get(LanguageRange::kKorean, R::kRecognitionVocab, block), 3u);

  // A loaded file is read again after a release only.
  support::LogRecorder log;
  std::filesystem::remove(Static("ko"));
  EXPECT_EQ(resource.Get(LanguageRange::kKorean, R::kRecognitionModel, block), kSuccess);
  EXPECT_FALSE(log.Has("Load DB path"));
  resource.Release();
  EXPECT_EQ(resource.Get(LanguageRange::kKorean, R::kRecognitionModel, block), kFailed);
  EXPECT_TRUE(log.Has("Load DB path : " + Static("ko")));
}

TEST_F(ResourceTest, ChoosesBetweenModelDirectoryAndAddOn) {
  constexpr int kNone = -1;
  constexpr int kForeign = -2;  // of another language
  const struct {
    int static_version;
    int extend_version;
    const char* found;
  } cases[] = {
      {3, 3, "static"},        {3, 4, "add-on"},           {3, 2, "static"},
      {kNone, 0, "add-on"},    {3, kNone, "static"},       {kNone, kNone, "1"},
      {kForeign, 1, "add-on"}, {0x8000, 0x7fff, "static"}, {kForeign, kNone, "1"},
  };
  const auto write = [](const std::string& path, int version, const char* text) {
    std::filesystem::remove(path);
    if (version == kNone) return;
    const support::ModelFile file{
        version == kForeign ? LanguageRange::kEnglish : LanguageRange::kKorean,
        static_cast<uint16_t>(version),
        {Record(LanguageRange::kKorean, R::kKavrin, R::kRecognitionModel, R::kEtcModel, text)}};
    ASSERT_TRUE(support::WriteFile(path, support::ModelFileImage(file)));
  };
  for (const auto& c : cases) {
    support::LogRecorder log;
    write(Static("ko"), c.static_version, "static");
    write(AddOn(), c.extend_version, "add-on");
    Resource resource((root() + "/models/").c_str(), (root() + "/addon.").c_str());
    EXPECT_EQ(
        Found(resource, LanguageRange::kKorean, LanguageRange::kKorean, R::kKavrin, R::kRecognitionModel, R::kAnyDB),
        c.found)
        << c.static_version << ' ' << c.extend_version;
    if (c.static_version == kForeign) {
      EXPECT_TRUE(log.Has("Lang Code : Find(86), Load(42)\n"));
    }
  }
}

TEST_F(ResourceTest, RefusesDamagedFiles) {
  const support::ModelFile file{LanguageRange::kKorean,
                                1,
                                {Record(LanguageRange::kKorean, R::kKavrin, R::kRecognitionModel, R::kEtcModel, "abc"),
                                 Record(LanguageRange::kKorean, R::kKavrin, R::kRecognitionVocab, R::kEtcModel, "de")}};
  const auto image = support::ModelFileImage(file);
  const auto get = [this](const std::vector<std::byte>& bytes) {
    EXPECT_TRUE(support::WriteFile(Static("ko"), bytes));
    Resource resource((root() + "/models/").c_str());
    R::DataType block;
    return resource.Get(LanguageRange::kKorean, R::kRecognitionVocab, block);
  };
  ASSERT_EQ(get(image), kSuccess);
  for (size_t size = 0; size < image.size(); ++size)
    ASSERT_EQ(get({image.begin(), image.begin() + size}), kFailed) << size;

  const struct {
    size_t at;
    uint32_t value;
    const char* what;
  } cases[] = {
      {0, 1, "signature"},
      {4, LanguageRange::kEnglish, "language"},
      {6, 0, "no records"},
      {6, 3, "more records than there are"},
      {6, 0xffff, "many more"},
      {96 + 36, 6, "size into the next record"},
      {96 + 36, 0xfffffff0, "size beyond 32 bits"},
      {96 + 47 + 36, 3, "last size"},
  };
  for (const auto& c : cases) {
    auto broken = image;
    std::memcpy(broken.data() + c.at, &c.value, c.at < 96 ? 2 : 4);
    EXPECT_EQ(get(broken), kFailed) << c.what;
  }

  std::filesystem::remove(Static("ko"));
  ASSERT_EQ(mkfifo(Static("ko").c_str(), 0600), 0);
  Resource resource((root() + "/models/").c_str());
  R::DataType block;
  EXPECT_EQ(resource.Get(LanguageRange::kKorean, R::kRecognitionVocab, block), kFailed);
}

TEST_F(ResourceTest, ListsTheInstalledLanguages) {
  String list;
  for (const char* file : {"_._", "ko.hdb", "en_gb.hdb", "en.hdb", "latin_ex_a.mod", "de.hdb", "readme.txt", ".fr.hdb",
                           "cyrillic.mod", "fa.hdb", "ar.hdb", "zh.hdb", "ja.hdb", "hi.hdb"}) {
    Resource::AddLanguages(file, &list);
  }
  EXPECT_STREQ(list.CStr(),
               "ko,en,en_gb,ro,sk,is,ga,gl,gd,ca,eu,af,sq,de_at,tt,fr,mk,mn,fa,ar,ur,zh_cn,zh_tw,zh_hk,"
               "ja_hira,ja_kana,ja_hani,hi");

  std::filesystem::create_directory(root() + "/models/it.hdb");
  std::ofstream(Static("es")).put('x');
  Resource resource((root() + "/models/").c_str());
  EXPECT_EQ(resource.GetAvailableLanguageList(&list), kSuccess);
  EXPECT_STREQ(list.CStr(), "es");
  resource.set_static_path((root() + "/nowhere/").c_str());
  EXPECT_EQ(resource.GetAvailableLanguageList(&list), kSuccess);
  EXPECT_STREQ(list.CStr(), "");
}

}  // namespace
}  // namespace kavrin::lm
