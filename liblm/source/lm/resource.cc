/*
 * Finds, loads and hands out the model blocks of a language. Get is the way in: on first use Load
 * picks between the static and the extend file by their headers, reads everything behind the
 * header into one image and has LoadDB split it into blocks. The loaded files are kept by language
 * until Release. Listing the available languages is separate and goes by file names alone, without
 * opening a file.
 */
#include "lm/resource.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

#include "porting/bytes.h"

// A file is checked when it is loaded: after that every block lies inside the image. docs/formats/model-file.md
// describes the format.

namespace kavrin::lm {
namespace {

// Four 16-bit fields are taken from the front and the rest is passed over. The image starts at
// this offset in the file.
constexpr size_t kHeaderSize = 96;

// Whether an entry of the list is the code or a form of its language: "de_at" stands for "de" too.
bool HasLanguage(std::string_view list, std::string_view code) {
  // A match counts at the start or behind a comma, whatever follows it. The "hi" inside "ja_hira"
  // doesn't count, as an underscore precedes it.
  size_t at = list.find(code);
  while (at != list.npos && at != 0 && list[at - 1] != ',') at = list.find(code, at + 1);
  return at != list.npos;
}

}  // namespace

const char Resource::kDefaultStaticPath[] = "/system/hdic/";
const char Resource::kDefaultExtendPath[] = "/data/data/com.kavrin.scrb.addon.";
const char Resource::kPrefixPath[] = "/lib/";
const char Resource::kPostfixPath[] = ".so";
const char Resource::kLangModelExtension[] = ".hdb";

const char* const Resource::kVendorString[] = {"Kavrin", "Corvista", "Tulvane"};
const char* const Resource::kModelString[] = {
    "ModelNone",           "RecogitionVocab",     "RecogitionModel",     "LanguageModelVocab",  "LanguageModel",
    "RecogitionSubVocab1", "RecogitionSubVocab2", "RecogitionSubVocab3", "RecogitionSubVocab4",
};
const char* const Resource::kDBTypeString[] = {
    "MinimunPerfectHash", "TernarySearchTree", "NgramModel", "ApexorTemplate", "UmberTemplate", "EtcModel",
};

// An open file. What isn't a regular file has the size 0 and is never waited for.
class Resource::Input {
 public:
  // O_NONBLOCK keeps open from waiting for a writer when the path is a pipe.
  explicit Input(const String& path) : file_(open(path.CStr(), O_RDONLY | O_CLOEXEC | O_NONBLOCK)) {
    struct stat status;
    if (file_ >= 0 && fstat(file_, &status) == 0 && S_ISREG(status.st_mode))
      size_ = static_cast<size_t>(status.st_size);
  }
  // A copy would close the same descriptor a second time.
  Input(const Input&) = delete;
  Input& operator=(const Input&) = delete;
  ~Input() {
    if (file_ >= 0) close(file_);
  }

  bool is_open() const { return file_ >= 0; }
  size_t size() const { return size_; }

  // One read may deliver less than asked for, hence the loop. The end of the file before size
  // bytes is a failure, and the buffer may then be partly filled.
  bool Read(unsigned char* to, size_t size) {
    while (size != 0) {
      const ssize_t count = read(file_, to, size);
      if (count < 0 && errno == EINTR) continue;
      if (count <= 0) return false;
      to += count;
      size -= static_cast<size_t>(count);
    }
    return true;
  }

  // Takes exactly kHeaderSize bytes, so that the next Read starts at the image.
  bool ReadHeader(Header* header) {
    unsigned char bytes[kHeaderSize];
    if (!Read(bytes, sizeof(bytes))) return false;
    ByteReader reader(bytes, sizeof(bytes));
    return reader.ReadU16(&header->signature) && reader.ReadU16(&header->version) &&
           reader.ReadU16(&header->language) && reader.ReadU16(&header->record_count);
  }

 private:
  const int file_;
  size_t size_ = 0;
};

// The language of the file and that of the record are separate, so a file can hold blocks for
// other languages. Without a match the result is 3 and block stays as it was. A failed load isn't
// remembered; the next call tries again.
Result Resource::Get(Language file, Language record, VendorType vendor, ModelType model, DBType db, DataType& block) {
  auto* loaded = files_.Find(file);
  if (loaded == files_.end()) {
    if (const Result result = Load(file); result != kSuccess) return result;
    loaded = files_.Find(file);
  }
  constexpr Result kNoBlock{3};
  Result result = kNoBlock;
  // Runs to the end, so the last of several matches wins.
  for (const DataType& candidate : loaded->second.blocks) {
    if (candidate.language == record && candidate.vendor == vendor && candidate.model == model &&
        (db == kAnyDB || db == candidate.db)) {
      block = candidate;
      result = kSuccess;
    }
  }
  return result;
}

// The blocks handed out by Get point into these images and must not be used afterwards.
void Resource::Release() {
  for (auto& file : files_) Memory::Deallocate(file.second.image);
  files_.Clear();
}

// With the code "ko" the names are "ko.hdb" and, for extend, "ko/lib/ko.hdb.so". They are added
// without a separator, so the directory has to end in its own. A language out of range gets the
// code of kNone.
String Resource::GetPath(Language language, bool extend) const {
  const bool known = language >= 0 && language < LanguageRange::kLanguageCount;
  const char* code = LanguageRange::kLanguageCode[known ? language : LanguageRange::kNone];
  const String& directory = extend ? extend_path_ : static_path_;
  constexpr size_t kLongestName = 32;
  String path;
  // The fixed parts take up to 12 of the 32 characters, which leaves 20 for the code twice. An
  // empty path tells Load that memory ran out.
  if (!path.Reserve(directory.size() + kLongestName)) return path;
  path += directory;
  path += code;
  if (extend) {
    path += kPrefixPath;
    path += code;
  }
  path += kLangModelExtension;
  if (extend) path += kPostfixPath;
  return path;
}

bool Resource::IsRightHeader(const String& path, const Header& header, Language language) {
  if (header.signature != kSignature) {
    KAVRIN_LOG(kError, "This file is not a Model Data... (%s)\n", path.CStr());
    return false;
  }
  if (header.language != language) {
    KAVRIN_LOG(kError, "Lang Code : Find(%d), Load(%d)\n", language, header.language);
    return false;
  }
  return true;
}

bool Resource::LoadHeader(const String& path, Language language, Header* header) {
  Input input(path);
  if (!input.is_open()) {
    KAVRIN_LOG(kDebug, "Result resource IO for header (filepath : %s, errno : %d)\n", path.CStr(), errno);
    return false;
  }
  if (input.size() < kHeaderSize || !input.ReadHeader(header)) {
    KAVRIN_LOG(kError, "This file is not a Model Data... (%s)\n", path.CStr());
    return false;
  }
  return IsRightHeader(path, *header, language);
}

String Resource::CheckExtend(Language language) const {
  String path = GetPath(language, false);
  String extend_path = GetPath(language, true);
  Header header;
  Header extend_header;
  const bool found = LoadHeader(path, language, &header);
  const bool extend_found = LoadHeader(extend_path, language, &extend_header);
  if (!found && !extend_found) KAVRIN_LOG(kWarning, "Fail resource IO for header (errno : %d)\n", errno);
  // The extend file has to be strictly newer: with version 3 in both, the static one is taken. The
  // versions are compared only when both headers were read. If neither was, the static path is
  // returned and Load reports the failure.
  return extend_found && (!found || header.version < extend_header.version) ? extend_path : path;
}

Result Resource::Load(Language language) {
  const String path = CheckExtend(language);
  if (path.empty()) return kOutOfMemory;
  KAVRIN_LOG(kInfo, "Load DB path : %s\n", path.CStr());
  Input input(path);
  if (!input.is_open()) {
    KAVRIN_LOG(kWarning, "Resource open fail(errno : %d)\n", errno);
    return kFailed;
  }
  Header header;
  // The header is checked again because the file has been opened anew, and because CheckExtend
  // returns a path even when it found no usable file.
  if (input.size() < kHeaderSize || !input.ReadHeader(&header)) {
    KAVRIN_LOG(kError, "This file is not a Model Data...\n");
    return kFailed;
  }
  // Can't wrap, as the size was compared with kHeaderSize above.
  const size_t size = input.size() - kHeaderSize;
  if (!IsRightHeader(path, header, language) || size == 0 || header.record_count == 0) return kFailed;

  auto* image = static_cast<unsigned char*>(Memory::Allocate(size));
  if (image == nullptr) return kOutOfMemory;
  const bool complete = input.Read(image, size);
  if (!complete) KAVRIN_LOG(kError, "Data loading error...\n");
  MutableArray<DataType> blocks;
  // Stands when the room for the blocks or the entry in files_ can't be had.
  Result result = kOutOfMemory;
  // Room for all records is made here, because LoadDB doesn't check its PushBack calls.
  if (blocks.Reserve(header.record_count)) {
    if (!complete || !LoadDB(image, size, header.record_count, &blocks)) {
      result = kFailed;
    } else if (const auto [file, inserted] = files_.Insert({language, {image, {}}}); inserted) {
      // From here on the entry holds the image, so the return has to skip the Deallocate below.
      file->second.blocks.Swap(blocks);
      return kSuccess;
    }
  }
  Memory::Deallocate(image);
  return result;
}

// A record is 44 bytes (8 of numbers, 28 skipped, 4 of size, 4 skipped) followed by its block. In
// an image of 100 bytes a single block can have 56 bytes; 57 would be refused. The blocks point
// into the image, nothing is copied.
bool Resource::LoadDB(const unsigned char* image, size_t size, uint16_t record_count, MutableArray<DataType>* blocks) {
  ByteReader reader(image, size);
  for (uint16_t i = 0; i < record_count; ++i) {
    uint16_t model;
    uint16_t db;
    uint16_t language;
    uint16_t vendor;
    DataType block;
    if (!reader.ReadU16(&model) || !reader.ReadU16(&db) || !reader.ReadU16(&language) || !reader.ReadU16(&vendor) ||
        !reader.Skip(28) || !reader.ReadU32(&block.size) || !reader.Skip(4) || block.size > reader.left()) {
      KAVRIN_LOG(kError, "Record %d lies outside the model file\n", i);
      return false;
    }
    // The numbers are taken over without a check against the enumerations; Get merely compares
    // them.
    block.language = static_cast<Language>(language);
    block.vendor = static_cast<VendorType>(vendor);
    block.model = static_cast<ModelType>(model);
    block.db = static_cast<DBType>(db);
    block.data = image + reader.position();
    (void)reader.Skip(block.size);
    KAVRIN_LOG(kDebug, "----- DB Info -----\n");
    KAVRIN_LOG(kDebug, "lang : %d\n", language);
    KAVRIN_LOG(kDebug, "size : %d\n", static_cast<int>(block.size));
    KAVRIN_LOG(kDebug, "vendor : %d\n", vendor);
    KAVRIN_LOG(kDebug, "model type : %d\n", model);
    KAVRIN_LOG(kDebug, "db dype : %d\n", db);
    KAVRIN_LOG(kDebug, "-------------------\n");
    blocks->PushBack(block);
  }
  return true;
}

// Adds bare names without the directory. A directory that can't be opened adds nothing.
void Resource::GetFileList(const String& directory, MutableArray<String>* files) {
  DIR* entries = opendir(directory.CStr());
  if (entries == nullptr) return;
  while (const dirent* entry = readdir(entries)) {
    bool regular = entry->d_type == DT_REG;
    if (entry->d_type == DT_UNKNOWN) {
      // Some file systems don't tell.
      struct stat status;
      // Links aren't followed, in line with d_type, which doesn't report a link as a regular file.
      regular = fstatat(dirfd(entries), entry->d_name, &status, AT_SYMLINK_NOFOLLOW) == 0 && S_ISREG(status.st_mode);
    }
    if (regular) files->PushBack(String(entry->d_name));
  }
  closedir(entries);
}

void Resource::AddLanguages(const String& file, String* list) {
  // Files that serve more languages than the one that they are named after.
  static constexpr struct {
    std::string_view name;
    std::string_view languages;
  } kShared[] = {
      {"latin_ex_a.mod", "ro,sk,is,ga,gl,gd,ca,eu,af,sq,de_at,tt"},
      {"cyrillic.mod", "mk,mn"},
      {"ar", "ar,fa,ur"},
      {"en", "en,en_gb"},
      {"ja", "ja_hira,ja_kana,ja_hani"},
      {"zh", "zh_cn,zh_tw,zh_hk"},
  };
  // The code of "en_gb.hdb" is "en"; leading separators don't count.
  std::string_view code = file.view();
  for (const char separator : {'.', '_'}) {
    // The search gives npos when nothing but separators is left; the minimum then removes just
    // what is there.
    code.remove_prefix(std::min(code.find_first_not_of(separator), code.size()));
    code = code.substr(0, code.find(separator));
  }
  // Other lengths are no code: "latin_ex_a.mod" is cut to "latin" and gets its languages by its
  // full name below.
  std::string_view languages = code.size() == 2 ? code : std::string_view();
  for (const auto& shared : kShared) {
    if (shared.name == file.view() || shared.name == code) languages = shared.languages;
  }
  while (!languages.empty()) {
    code = languages.substr(0, languages.find(','));
    // Takes the comma along; the last entry has none, hence the minimum.
    languages.remove_prefix(std::min(code.size() + 1, languages.size()));
    // The order within a row matters: "en" goes in before "en_gb" and both are listed, whereas the
    // other way round "en" would count as present.
    if (HasLanguage(*list, code)) continue;
    if (!list->empty()) *list += ',';
    *list += code;
  }
}

// Looks in the static directory alone. If it can't be read, the list is empty and the result is
// still kSuccess.
Result Resource::GetAvailableLanguageList(String* list) {
  MutableArray<String> files;
  GetFileList(static_path_, &files);
  list->Clear();
  for (const String& file : files) AddLanguages(file, list);
  return kSuccess;
}

}  // namespace kavrin::lm
