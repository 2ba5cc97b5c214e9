/*
 * Converts wide paths to KS C 5601 and passes them on to the overloads for narrow paths; opening
 * only keeps the path.
 */
#include "ink/fileio.h"

#include "cconv/korean.h"

namespace kavrin::ink {

// Touches no file, so a path that doesn't exist succeeds too.
Result FileIO::Open(const String& path) {
  path_ = path;
  return kSuccess;
}

Result FileIO::Read(const WideString& path, InkSet& set, uint32_t first, uint32_t count) {
  String narrow;
  utility::korean::ConvertUnicodeToKcs5601()(path, &narrow);
  return Read(narrow, set, first, count);
}

Result FileIO::Write(const WideString& path, const InkSet& set) {
  String narrow;
  utility::korean::ConvertUnicodeToKcs5601()(path, &narrow);
  return Write(narrow, set);
}

}  // namespace kavrin::ink
