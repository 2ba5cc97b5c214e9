// The calls on the engine as a whole: life cycle, parameters, paths and languages.

#include <algorithm>
#include <cstring>

#include "hwr/api/session.h"
#include "scrb/scrb.h"

using namespace kavrin;
using api::Session;

namespace {

constexpr char kRevision[] = "SCRB.4.12.1.9941";

// What a program is told of language ids: up to `last`, in order.
struct Status {
  uint32_t last;
  uint32_t status;
  const char* package;  // the end of its name, for languages that have an add-on package of their own
};
// Searched by binary search, so `last` must rise strictly from entry to entry; each entry covers
// the ids above the previous `last` up to its own. The closing UINT32_MAX entry catches every
// larger id, so a search finds something for each 32-bit value.
constexpr Status kStatus[] = {
    {SCRB_ENGLISH, 3, "en"},
    {SCRB_BRITISH_ENGLISH, 3, "engb"},
    {32, 2, ""},
    {SCRB_BELARUSIAN, 0, ""},
    {55, 2, ""},
    {SCRB_KOREAN, 0, ""},
    {102, 3, "zh"},
    {140, 2, ""},
    {UINT32_MAX, 0, ""},
};

}  // namespace

extern "C" {

uint32_t SCRBCreate() {
  // Tested before the mutex is taken, so a call that finds the flag set returns at once and leaves
  // the engine and the memory counters alone.
  if (Thread::Mutex::is_lock_) return api::Locked();
  KAVRIN_LOG(kInfo, "Create, Version: %s\n", kRevision);
  Thread::QuietMutex lock;
  // Zeroed before Session::Create, so that whatever this call adds to the counters is kept for the
  // report in SCRBClose.
  Debug::memory_metrics_[0] = Debug::memory_metrics_[1] = 0;
  return Session::Create();
}

uint32_t SCRBClose() {
  Thread::QuietMutex lock;
  Session::Close();
  // Comes after Session::Close, so the report describes what is left once the session has ended.
  Debug::ReportMemoryUsage();
  return SCRB_OK;
}

uint32_t SCRBGetRevision(const char** revision) {
  if (revision == nullptr) return SCRB_INVALID_PARAMETER;
  *revision = kRevision;
  return SCRB_OK;
}

uint32_t SCRBSetParam(int32_t type, const void* param) {
  KAVRIN_LOG(kInfo, "type:%d, param:0x%08x\n", type, api::LogHandle(param));
  switch (type) {
    case SCRB_LOG_LEVEL: {
      if (param == nullptr) return SCRB_OK;
      int32_t value;
      // The pointer arrives untyped; copying the bytes reads the number without relying on the
      // alignment of the caller's address.
      std::memcpy(&value, param, sizeof(value));
      // Callers count from 0, Debug from -1: 0 is stored as -1 and 4 as 3, and SCRBGetParam adds
      // the one back. A value outside 0 to 4 leaves the level as it was, yet the call still
      // answers SCRB_OK.
      if (value >= 0 && value <= 4) Debug::set_level(value - 1);
      KAVRIN_LOG(kInfo, "log level:%d\n", value);
      return SCRB_OK;
    }
    case SCRB_INK_DIRECTORY: {
      Thread::QuietMutex lock;
      if (Session::engine() == nullptr) return api::NoEngine();
      (void)Session::engine()->SetOutputInkPath(String(static_cast<const char*>(param)));
      return SCRB_OK;
    }
    default:
      return SCRB_OK;
  }
}

uint32_t SCRBGetParam(int32_t type, int32_t* value) {
  KAVRIN_LOG(kInfo, "type:%d, param:0x%08x\n", type, api::LogHandle(value));
  if (type == SCRB_LOG_LEVEL && value != nullptr) *value = Debug::level() + 1;
  return SCRB_OK;
}

uint32_t SCRBSetExternalResourcePath(const char* path) {
  KAVRIN_LOG(kInfo, "Resource Path: %s\n", path == nullptr ? "" : path);
  Thread::QuietMutex lock;
  if (Session::engine() == nullptr) return SCRB_NOT_SUPPORTED;
  Session::engine()->set_resource_path(path);
  return SCRB_OK;
}

uint32_t SCRBSetExternalLibraryPath(const char* path) {
  KAVRIN_LOG(kInfo, "Library Path: %s\n", path == nullptr ? "" : path);
  Thread::QuietMutex lock;
  if (Session::engine() == nullptr) return SCRB_NOT_SUPPORTED;
  Session::engine()->set_library_path(path);
  return SCRB_OK;
}

uint32_t SCRBAvailableLanguageList(const char16_t** list, int32_t* length) {
  if (list == nullptr || length == nullptr) return SCRB_INVALID_PARAMETER;
  Thread::QuietMutex lock;
  if (Session::engine() == nullptr) return api::NoEngine();
  const WideString* codes = Session::engine()->available_language();
  *list = codes->CStr();
  *length = static_cast<int32_t>(codes->size());
  // The log's %s needs narrow text, so the codes are copied a character at a time. The caller's
  // list stays the engine's own wide string.
  String narrow;
  for (WideChar c : codes->view()) narrow += static_cast<char>(c);
  KAVRIN_LOG(kInfo, "list = %s\n", narrow.CStr());
  return SCRB_OK;
}

uint32_t SCRBGetLanguageStatus(uint32_t language, const char16_t** package, int32_t* length) {
  // The caller reads the name after the call.
  static thread_local WideString out_package;
  // Assigning drops the name left by this thread's previous call, which is why a pointer handed
  // out earlier ends here.
  out_package = u"com.brv.android.scrb.addon.";
  // Finds the first entry whose `last` isn't below the id. For 30 the entries 0 and 1 are too
  // small, so 32 is taken: status 2 and an empty ending, which leaves the bare prefix as the name.
  // For 1 the ending is "engb" and the status 3.
  const Status& found = *std::ranges::lower_bound(kStatus, language, {}, &Status::last);
  for (const char* c = found.package; *c != '\0'; ++c) out_package += static_cast<WideChar>(*c);
  if (package != nullptr) *package = out_package.CStr();
  if (length != nullptr) *length = static_cast<int32_t>(out_package.size());
  return found.status;
}

}  // extern "C"
