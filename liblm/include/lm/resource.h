#pragma once

#include <cstddef>

#include "lm/languagerange.h"
#include "porting/string.h"

namespace kavrin::lm {

// The model-file loader. A language's file is read whole at the first request, checked once, and its blocks are handed
// out as descriptors that point into the image. They stay valid until Release.
class Resource : public BuiltinBase {
 public:
  using Language = LanguageRange::Language;

  enum VendorType : int32_t { kKavrin = 0, kCorvista = 1, kTulvane = 2, kVendorCount = 3 };

  enum ModelType : int32_t {
    kModelNone = 0,
    kRecognitionVocab = 1,    // word list of a language
    kRecognitionModel = 2,    // templates, engine data
    kLanguageModelVocab = 3,  // vocabulary of an n-gram model
    kLanguageModel = 4,       // its tables
    kRecognitionSubVocab1 = 5,
    kRecognitionSubVocab2 = 6,
    kRecognitionSubVocab3 = 7,
    kRecognitionSubVocab4 = 8,
    kModelCount = 9,
  };

  // How a block's data is laid out.
  enum DBType : int32_t {
    kMinimumPerfectHash = 0,
    kTernarySearchTree = 1,
    kNgramModel = 2,
    kApexorTemplate = 3,
    kUmberTemplate = 4,
    kEtcModel = 5,
    kDBCount = 6,
    kAnyDB = 4095,  // in a request
  };

  struct DataType {
    Language language = LanguageRange::kNone;
    VendorType vendor = kKavrin;
    ModelType model = kModelNone;
    DBType db = kMinimumPerfectHash;
    uint32_t size = 0;
    const unsigned char* data = nullptr;
  };

  static const char kDefaultStaticPath[];
  static const char kDefaultExtendPath[];
  static const char kPrefixPath[];
  static const char kPostfixPath[];
  static const char kLangModelExtension[];
  static const char* const kVendorString[kVendorCount];
  static const char* const kModelString[kModelCount];
  static const char* const kDBTypeString[kDBCount];
  static constexpr uint16_t kSignature = 0;

  // The model directory and the beginning of the add-on packages' paths. Of a language's two files the one with the
  // higher version is used.
  explicit Resource(const char* static_path = kDefaultStaticPath, const char* extend_path = kDefaultExtendPath)
      : static_path_(static_path), extend_path_(extend_path) {}
  Resource(const Resource&) = delete;
  Resource& operator=(const Resource&) = delete;
  ~Resource() override { Release(); }

  // The last block of a language's file that matches. 0 found, 1 no usable file, 3 no such block,
  // 5 no memory for the file.
  Result Get(Language file, Language record, VendorType vendor, ModelType model, DBType db, DataType& block);
  Result Get(Language language, ModelType model, DataType& block) {
    return Get(language, language, kKavrin, model, kAnyDB, block);
  }

  // Frees all images; every descriptor handed out is void.
  void Release();

  // The codes of the languages whose files lie in the model directory, separated by commas.
  Result GetAvailableLanguageList(String* list);
  // Appends the names of a directory's regular files.
  static void GetFileList(const String& directory, MutableArray<String>* files);
  // Adds the languages of a model file, known by its name ("en.hdb"), to a list of codes.
  static void AddLanguages(const String& file, String* list);

  // The model directory; ends with a separator.
  const String& static_path() const { return static_path_; }
  void set_static_path(const char* path) { static_path_ = path; }

 private:
  // The beginning of every file.
  struct Header {
    uint16_t signature;
    uint16_t version;
    uint16_t language;
    uint16_t record_count;
  };
  // A file in memory without its header; its blocks point there.
  struct File {
    unsigned char* image;
    MutableArray<DataType> blocks;  // in file order
  };
  class Input;

  String GetPath(Language language, bool extend) const;
  // The path of the file to use.
  String CheckExtend(Language language) const;
  static bool LoadHeader(const String& path, Language language, Header* header);
  static bool IsRightHeader(const String& path, const Header& header, Language language);
  Result Load(Language language);
  // False when the records don't fit into the image. There is room for the blocks.
  static bool LoadDB(const unsigned char* image, size_t size, uint16_t record_count, MutableArray<DataType>* blocks);

  String static_path_;
  String extend_path_;
  AssocArray<Language, File> files_;
};

}  // namespace kavrin::lm
