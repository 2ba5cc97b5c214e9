#pragma once

#include "porting/array.h"
#include "porting/string.h"

// Finds the files of ink data sets. Paths are the bytes that the file system has, whatever their encoding. Other narrow
// text is KS C 5601.
namespace kavrin::ink {

class SearchDir {
 public:
  // A data set: a directory with a description, a file ending in ".ini", and ink files in it and below.
  struct Inks {
    WideString name;
    String ini_path;
    MutableArray<String> files;
  };

  static WideString ConvertToWideString(const String& text);
  static String ConvertToString(const WideString& text);

  // Parts of a path, whose separators are slashes and backslashes. Only the extension of a path without a separator
  // behind its first character is found; the other parts are empty.
  static String GetDirectoryName(const String& path);  // with the separator
  static WideString GetDirectoryName(const WideString& path);
  static WideString GetLastDirectoryName(const WideString& path);
  static String GetFileName(const String& path);  // without the extension; empty if it has none
  static WideString GetFileName(const WideString& path);
  static String GetExtension(const String& path);  // what follows the last dot of the path
  static WideString GetExtension(const WideString& path);

  // The lists below hold what occurs in a text: `extensions` "vnk,xml" takes a.vnk, b.xml, but also c.nk and d. Such a
  // text is "all" where it shouldn't choose. Nothing is sorted; what can't be read is left out.

  // Appends the ink files in a directory and below.
  static void GetFileList(const String& dir, const WideString& extensions, MutableArray<String>& files);
  // Appends the data sets right below `root` whose names occur in `sets`. `kind` may be "alphabet", "sentence" or
  // "brevane" to take these samples only.
  static void GetFileList(const String& root, const WideString& sets, const WideString& extensions,
                          const WideString& kind, MutableArray<Inks>& found);
  // Fills the record of one data set. Its description must stand in `dir` itself.
  static void RecursiveSearch(const String& dir, const WideString& extensions, const WideString& kind, Inks& record);
  // Replaces `files` by the lines of a file: paths that begin at its directory.
  static void GetFileListFromCSV(const String& list_path, MutableArray<String>& files);
};

}  // namespace kavrin::ink

namespace kavrin::utility {

class FileHelper {
 public:
  // In bytes, or -1. A size beyond 32 bits gives the largest number.
  static int32_t GetSize(const String& path);
  static bool IsExist(const String& path);
};

}  // namespace kavrin::utility
