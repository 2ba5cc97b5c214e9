#pragma once

#include "porting/string.h"

namespace kavrin {

// Loads shared libraries and finds their symbols. Failures are logged with the system's reason and give null.
class Loader {
 public:
  static void* LoadLibrary(const String& path);
  static void* FindSymbol(void* handle, const char* name);
  // A null handle is ignored.
  static void Release(void* handle);
};

}  // namespace kavrin
