/*
 * Wraps dlopen, dlsym and dlclose, logging the reason when a library or symbol isn't found and
 * answering null.
 */
#include "porting/loader.h"

#include <dlfcn.h>

#include "porting/library/debug.h"

namespace kavrin {
namespace {

// dlerror answers null when no error is pending, for instance for a symbol whose address is null;
// %s needs a string.
const char* Reason() {
  const char* reason = dlerror();
  return reason == nullptr ? "" : reason;
}

}  // namespace

void* Loader::LoadLibrary(const String& path) {
  void* handle = dlopen(path.CStr(), RTLD_LAZY | RTLD_LOCAL);
  if (handle == nullptr) KAVRIN_LOG(kError, "open error : %s, path : %s", Reason(), path.CStr());
  return handle;
}

void* Loader::FindSymbol(void* handle, const char* name) {
  void* symbol = dlsym(handle, name);
  if (symbol == nullptr) KAVRIN_LOG(kError, "dlerror() = %s\n", Reason());
  return symbol;
}

void Loader::Release(void* handle) {
  if (handle != nullptr) dlclose(handle);
}

}  // namespace kavrin
