/*
 * Finds ink files on disk, splits paths into their parts and looks up single files. One helper
 * walks a directory and hands each entry to a callback; the callbacks go deeper and collect paths.
 * The search for data sets first needs an .ini file directly in a set's directory and then gathers
 * the ink from there down. Results come in the order in which the system lists the entries.
 */
#include "ink/searchdir.h"

#include <dirent.h>
#include <sys/stat.h>

#include <fstream>
#include <memory>
#include <string>

#include "cconv/korean.h"
#include "ink/marks.h"
#include "porting/math.h"

namespace kavrin::ink {

namespace {

bool IsSeparator(char32_t c) { return c == '/' || c == '\\'; }

// The last separator before `end`, or 0: one that begins the path doesn't count.
template <typename S>
size_t LastSeparator(const S& path) {
  size_t at = path.size();
  while (at > 0 && (at == path.size() || !IsSeparator(path[at]))) --at;
  return at;
}

template <typename S>
S DirectoryName(const S& path) {
  const size_t at = LastSeparator(path);
  return at == 0 ? S() : path.SubStr(0, at + 1);
}

// The name without its extension; empty when the path has no directory or the name no dot.
// "/ink/a.b.vnk" gives "a.b".
template <typename S>
S FileName(const S& path) {
  const size_t at = LastSeparator(path);
  if (at == 0) return S();
  const S name = path.SubStr(at + 1, path.size());
  const size_t dot = name.view().rfind('.');
  return dot == S::View::npos ? S() : name.SubStr(0, dot);
}

// Takes the last dot of the whole path, so "/set.2/README" gives "2/README".
template <typename S>
S Extension(const S& path) {
  const size_t dot = path.view().rfind('.');
  return dot == S::View::npos ? S() : path.SubStr(dot + 1, path.size());
}

bool OccursIn(WideString::View part, WideString::View text) { return text.find(part) != text.npos; }

// The extension may occur anywhere in the list, so with "vnk,xml" a file that ends in .nk is
// listed too.
bool IsListed(const String& name, const WideString& extensions) {
  const WideString extension = SearchDir::ConvertToWideString(Extension(name));
  return OccursIn(extension, extensions == u"all" ? u"vnk,xml" : extensions.view());
}

String Join(const String& dir, const String& name) { return dir + String("/") + name; }

// Calls visit(name, is_directory) for each entry until it answers false.
template <typename F>
void List(const String& dir, F visit) {
  const std::unique_ptr<DIR, int (*)(DIR*)> listing(opendir(Join(dir, String()).CStr()), closedir);
  // A directory that can't be opened counts as empty.
  if (listing == nullptr) return;
  while (const dirent* entry = readdir(listing.get())) {
    const String name(entry->d_name);
    if (name == "." || name == "..") continue;
    bool is_directory = entry->d_type == DT_DIR;
    // Some file systems don't report a type. lstat doesn't follow links, so a link to a directory
    // isn't entered, just as with DT_LNK, and can't lead in circles.
    if (entry->d_type == DT_UNKNOWN) {
      struct stat status;
      is_directory = lstat(Join(dir, name).CStr(), &status) == 0 && S_ISDIR(status.st_mode);
    }
    if (!visit(name, is_directory)) return;
  }
}

}  // namespace

WideString SearchDir::ConvertToWideString(const String& text) {
  WideString wide;
  utility::korean::ConvertKcs5601ToUnicode()(text, &wide);
  return wide;
}

String SearchDir::ConvertToString(const WideString& text) {
  String narrow;
  utility::korean::ConvertUnicodeToKcs5601()(text, &narrow);
  return narrow;
}

String SearchDir::GetDirectoryName(const String& path) { return DirectoryName(path); }
WideString SearchDir::GetDirectoryName(const WideString& path) { return DirectoryName(path); }
String SearchDir::GetFileName(const String& path) { return FileName(path); }
WideString SearchDir::GetFileName(const WideString& path) { return FileName(path); }
String SearchDir::GetExtension(const String& path) { return Extension(path); }
WideString SearchDir::GetExtension(const WideString& path) { return Extension(path); }

// The part between the last two separators: "/sdcard/ink/a.vnk" gives "ink".
WideString SearchDir::GetLastDirectoryName(const WideString& path) {
  const size_t end = LastSeparator(path);
  size_t begin = end;
  while (begin > 0 && !IsSeparator(path[begin - 1])) --begin;
  return path.SubStr(begin, end - begin);
}

// Goes down into each directory and adds the paths after those already in `files`.
void SearchDir::GetFileList(const String& dir, const WideString& extensions, MutableArray<String>& files) {
  List(dir, [&](const String& name, bool is_directory) {
    const String path = Join(dir, name);
    if (is_directory) {
      GetFileList(path, extensions, files);
    } else if (IsListed(name, extensions)) {
      files.PushBack(path);
    }
    return true;
  });
}

// Looks only at directories straight below the root. One is chosen when its name occurs in `sets`,
// as "kim" in "lee,kim", and kept when both an .ini file and ink were found.
void SearchDir::GetFileList(const String& root, const WideString& sets, const WideString& extensions,
                            const WideString& kind, MutableArray<Inks>& found) {
  List(root, [&](const String& name, bool is_directory) {
    Inks record;
    record.name = ConvertToWideString(name);
    if (!is_directory || (!(sets == u"all") && !OccursIn(record.name, sets))) return true;
    RecursiveSearch(Join(root, name), extensions, kind, record);
    if (!record.ini_path.empty() && !record.files.empty()) found.PushBack(std::move(record));
    return true;
  });
}

// The first call looks for the .ini file in its own directory and gives up without one. Deeper
// calls find ini_path set and skip that step.
void SearchDir::RecursiveSearch(const String& dir, const WideString& extensions, const WideString& kind, Inks& record) {
  if (record.ini_path.empty()) {
    List(dir, [&](const String& name, bool is_directory) {
      if (!is_directory && Extension(name) == "ini") record.ini_path = Join(dir, name);
      return record.ini_path.empty();
    });
    if (record.ini_path.empty()) return;
  }
  const bool wants_alphabet = kind == u"alphabet";
  const bool chooses = wants_alphabet || kind == u"brevane";
  const String part = ConvertToString(kind);
  List(dir, [&](const String& name, bool is_directory) {
    const String path = Join(dir, name);
    if (is_directory) {
      const bool is_alphabet = name == "alphabet";
      if (is_alphabet && kind == u"sentence") return true;
      RecursiveSearch(path, extensions, kind, record);
      // Once the alphabet directory has been searched for its own kind, the rest of this directory
      // is passed over.
      return !(is_alphabet && wants_alphabet);
    }
    // The whole path is tested, so files in a directory named after the kind count as well.
    if (chooses && path.view().find(part) == String::View::npos) return true;
    if (IsListed(path, extensions)) record.files.PushBack(path);
    return true;
  });
}

// Each line is a path relative to the list's own directory: "a/1.vnk" in "/x/list.csv" gives
// "/x/a/1.vnk". A list that can't be opened leaves `files` empty.
void SearchDir::GetFileListFromCSV(const String& list_path, MutableArray<String>& files) {
  files.Clear();
  const String base = GetDirectoryName(list_path);
  std::ifstream in(list_path.CStr());
  for (std::string line; std::getline(in, line);) {
    if (line.ends_with('\r')) line.pop_back();
    files.PushBack(base + String(line.c_str()));
  }
}

}  // namespace kavrin::ink

namespace kavrin::utility {

// Sizes beyond int32_t are clamped to its limit; -1 means that the path can't be examined.
int32_t FileHelper::GetSize(const String& path) {
  struct stat status;
  return stat(path.CStr(), &status) == 0 ? ClampToInt32(status.st_size) : -1;
}

// Directories count too.
bool FileHelper::IsExist(const String& path) {
  struct stat status;
  return stat(path.CStr(), &status) == 0;
}

}  // namespace kavrin::utility
