/*
 * Runs the engine through its outer calls: finding templates in model files, starting and closing,
 * reading a line and reading gestures. The model files are written for the test, and each block
 * names its file, so a lookup shows where it was answered. The line test puts a reader of its own
 * in place of the engine's, which leaves only the joining of candidates to be checked.
 */
#include "wrapper/scrb_umber.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "common/kavpen.h"
#include "common/model_file.h"
#include "hwr/common/inktext.h"
#include "hwr/context/settingobject.h"
#include "lm/resource.h"
#include "umber/umber.h"

namespace umber {
namespace {

using kavrin::hwr::Context;
using kavrin::hwr::Ink;
using kavrin::hwr::Recognizer;
using kavrin::hwr::SettingObject;
using kavrin::hwr::Umber;
using kavrin::lm::LanguageRange;
using kavrin::lm::Resource;

std::u16string Texts(const Recognizer::Candidates& texts) {
  std::u16string joined;
  for (const auto& text : texts) joined += std::u16string(text.text.view()) + u';';
  return joined;
}

// Model files in a folder of their own, each with one block that holds the file's name.
class Models {
 public:
  explicit Models(std::initializer_list<LanguageRange::Language> files) {
    std::filesystem::create_directory(folder_);
    for (const auto file : files) {
      const std::string name = LanguageRange::kLanguageCode[file];
      const auto* bytes = reinterpret_cast<const std::byte*>(name.data());
      // The Arabic and the Persian template are both looked up as an Arabic block, each in its own
      // language's file, so one kind of record serves either.
      const support::ModelRecord record{LanguageRange::kArabic,
                                        Resource::kKavrin,
                                        Resource::kRecognitionModel,
                                        Resource::kUmberTemplate,
                                        {bytes, bytes + name.size()}};
      EXPECT_TRUE(support::WriteFile(folder_ + name + ".hdb", support::ModelFileImage({file, 1, {record}})));
    }
  }
  ~Models() { std::filesystem::remove_all(folder_); }
  const char* folder() const { return folder_.c_str(); }

 private:
  // The process id keeps test runs at the same time out of each other's folder, which the
  // destructor removes whole.
  const std::string folder_ = testing::TempDir() + "umber_models-" + std::to_string(getpid()) + '/';
};

std::string BlockOf(tagTemplate id) {
  const auto block = GetTempletModel(id);
  return {reinterpret_cast<const char*>(block.data()), block.size()};
}

TEST(EngineTest, PersianPrefersTheTemplatesOfArabic) {
  constexpr auto kArabic = LanguageRange::kArabic;
  constexpr auto kPersian = LanguageRange::kPersian;
  // With both files the Persian lookup succeeds first and the Arabic one then replaces its data.
  // Without the Arabic file the Persian data stays. Without the Persian file the Arabic one isn't
  // tried for it.
  const struct {
    std::initializer_list<LanguageRange::Language> files;
    const char* arabic;
    const char* persian;
  } cases[] = {{{kArabic, kPersian}, "ar", "ar"}, {{kPersian}, "", "fa"}, {{kArabic}, "ar", ""}};
  for (const auto& c : cases) {
    // Declared before the resource, so the folder outlives it.
    const Models models(c.files);
    Resource resource(models.folder());
    Context context;
    context.resource = &resource;
    MCreateHWR(&context);
    EXPECT_EQ(BlockOf(kArabicTemplate), c.arabic);
    EXPECT_EQ(BlockOf(kPersianTemplate), c.persian);
    MCloseHWR();
  }
}

TEST(EngineTest, ClosesWithTheInstanceThatStartedIt) {
  const Models models({LanguageRange::kArabic});
  Resource resource(models.folder());
  Context context;
  context.resource = &resource;
  auto* first = new Umber(&context);
  (void)first->Initialize();
  {
    Umber second(&context);
    (void)second.Initialize();
    const Umber prototype(&context);
    // The second instance has started the engine since, so the end of the first must not close it.
    // Only when the second goes does the lookup come back empty.
    delete first;
    EXPECT_EQ(BlockOf(kArabicTemplate), "ar");
  }
  EXPECT_EQ(BlockOf(kArabicTemplate), "");
}

// Lines that mix classes are read through this.
int ReadTestLine(const tagKAVRC&, const tagKAVINK&, tagKAVRESULT* results, int) {
  int count = 0;
  for (const std::u16string_view codes : {u"aba", u"c", u" ", u"ded"}) {
    results[count].Clear();
    for (const char16_t code : codes) results[count].udCandList[results[count].nCand++].unCode = code;
    ++count;
  }
  return count;
}

TEST(EngineTest, TextsAreWholeAndDiffer) {
  SettingObject setting;
  setting.recognition.mode = SettingObject::kMultiCharacter;
  for (const int id : {116, 131, 133}) setting.recognition.languages.PushBack({id, 0});
  Resource resource;
  Context context;
  context.resource = &resource;
  context.setting = &setting;
  MCreateHWR(&context);
  // This has to follow MCreateHWR, which sets the engine's own line reader.
  SetLineReader(ReadTestLine);
  Recognizer::Candidates texts;
  kavrin::MutableArray<Recognizer::BlockMatrix> words;
  EXPECT_EQ(MRecognize(context, Ink("0,0 50,90 | 70,0 120,90 |"), texts, words), kavrin::kSuccess);
  // The first result has three candidates, so three texts are tried. The second takes b and e, and
  // c and the space again for want of others. The third would be "ac d" once more and stays out.
  EXPECT_EQ(Texts(texts), u"ac d;bc e;");
  // The engine holds a pointer to the local context, so it is closed before that goes.
  MCloseHWR();
}

TEST(EngineTest, GesturesAreOneStroke) {
  // Ink that isn't one stroke with points fails. A single dot is one stroke but no known gesture,
  // and that counts as success without a text.
  const struct {
    const char* ink;
    kavrin::Result code;
    const char16_t* texts;
  } cases[] = {
      {"0,0 20,0 50,0 100,0 150,0 200,0 |", kavrin::kSuccess, u" ;"},
      {"0,0 200,0 | 0,50 200,50 |", kavrin::kFailed, u""},
      {"|", kavrin::kFailed, u""},
      {"5,5 |", kavrin::kSuccess, u""},
  };
  for (const auto& c : cases) {
    kavrin::MutableArray<Recognizer::Candidates> positions;
    EXPECT_EQ(Umber::GestureRecognize(Ink(c.ink), positions), c.code) << c.ink;
    EXPECT_EQ(positions.empty() ? u"" : Texts(positions[0]), c.texts) << c.ink;
  }
}

}  // namespace
}  // namespace umber
