// The calls on setting, ink and result objects.

#include <algorithm>
#include <mutex>

#include "hwr/api/session.h"
#include "scrb/scrb.h"

using namespace kavrin;
using api::LogHandle;
using api::Session;
using hwr::InkObject;
using hwr::ResultObject;
using hwr::SettingObject;

namespace {

// Both conditions are needed: the flag shared by the process says that work is going on, `busy`
// that it concerns this very object. Other settings and inks can therefore still be changed during
// a recognition.
template <typename T>
bool IsCopied(const T& object) {
  return Thread::Mutex::is_lock_ && object.busy;
}

// Runs a change of a setting, unless a recognition is taking its copy right now.
template <typename Change>
uint32_t ChangeSetting(SCRBSetting handle, Change change) {
  // A cast from void* checks nothing, so the handle must be one that SCRBCreateSettingObject
  // returned and that hasn't been destroyed yet.
  auto* setting = static_cast<SettingObject*>(handle);
  if (setting == nullptr) return SCRB_INVALID_PARAMETER;
  // Asked before locking, so that a caller is refused at once where it would otherwise wait for
  // the object's mutex.
  if (IsCopied(*setting)) return api::Locked();
  std::lock_guard lock(setting->mutex());
  // The change runs under the object's mutex, and its answer becomes the result of the API call,
  // as with the codes from AddLanguage and SetUserCharSet.
  return change(*setting);
}

// The same for an ink.
template <typename Change>
uint32_t ChangeInk(SCRBInk handle, Change change) {
  auto* ink = static_cast<InkObject*>(handle);
  // Tested first, since the next steps read the object. A missing ink has its own code,
  // SCRB_NO_INK, where a missing setting gives SCRB_INVALID_PARAMETER.
  if (ink == nullptr) {
    (void)KAVRIN_FAIL(kInvalidArgument);
    return SCRB_NO_INK;
  }
  if (IsCopied(*ink)) return api::Locked();
  std::lock_guard lock(ink->mutex());
  return change(*ink);
}

}  // namespace

extern "C" {

SCRBSetting SCRBCreateSettingObject() {
  // The handle is what Session::Add answers, not the fresh pointer, so the session learns of the
  // object before the caller does.
  SettingObject* setting = Session::Add(new SettingObject);
  KAVRIN_LOG(kDebug, "obj: 0x%08X\n", LogHandle(setting));
  return setting;
}

void SCRBDestroySettingObject(SCRBSetting setting) {
  KAVRIN_LOG(kDebug, "obj: 0x%08X\n", LogHandle(setting));
  Session::Destroy(static_cast<SettingObject*>(setting));
}

uint32_t SCRBSetAttribute(SCRBSetting setting) {
  KAVRIN_LOG(kDebug, "obj: 0x%08X\n", LogHandle(setting));
  // The running recognition is asked about first: during one, even a null setting is answered with
  // Locked and not with SCRB_INVALID_PARAMETER.
  if (Thread::Mutex::is_lock_) return api::Locked();
  if (setting == nullptr) return SCRB_INVALID_PARAMETER;
  Thread::QuietMutex lock;
  if (Session::engine() == nullptr) return api::NoEngine();
  // Needs the engine, hence the lock and the check above. The object itself is handed over, so
  // changes made to it later count for following recognitions.
  return Session::Install(static_cast<SettingObject*>(setting)) ? SCRB_OK : SCRB_INVALID_PARAMETER;
}

uint32_t SCRBSetRecognitionMode(SCRBSetting setting, int32_t mode) {
  KAVRIN_LOG(kDebug, "obj: 0x%08X\n", LogHandle(setting));
  return ChangeSetting(setting, [&](SettingObject& object) {
    // Stored without a check. An unknown mode shows only when recognising, as SCRB_NOT_SUPPORTED.
    object.caller.mode = mode;
    return kSuccess;
  });
}

uint32_t SCRBSetCandidateSize(SCRBSetting setting, uint32_t size) {
  KAVRIN_LOG(kDebug, "obj: 0x%08X\n", LogHandle(setting));
  return ChangeSetting(setting, [&](SettingObject& object) {
    // Zero is stored as it is; it counts as 1 only when the results are made.
    object.caller.candidate_count = size;
    return kSuccess;
  });
}

uint32_t SCRBSetContinuity(SCRBSetting setting, uint8_t continuity) {
  KAVRIN_LOG(kDebug, "obj: 0x%08X\n", LogHandle(setting));
  return ChangeSetting(setting, [&](SettingObject& object) {
    object.caller.continuity = continuity != 0;
    return kSuccess;
  });
}

uint32_t SCRBSetWritingArea(SCRBSetting setting, int32_t left, int32_t top, int32_t right, int32_t bottom,
                            int32_t size_rate) {
  KAVRIN_LOG(kDebug, "obj: 0x%08X\n", LogHandle(setting));
  KAVRIN_LOG(kInfo, "left:%d, top:%d, right:%d, bottom:%d, sizeRate:%d\n", left, top, right, bottom, size_rate);
  // Checked before anything is stored, so a refused rate such as 0 or 100 leaves the former area
  // and rate in place. A null setting skips this test and gets SCRB_INVALID_PARAMETER from
  // ChangeSetting, whatever the rate.
  if (setting != nullptr && (size_rate < 1 || size_rate > 99)) return SCRB_OUT_OF_RANGE;
  return ChangeSetting(setting, [&](SettingObject& object) {
    // Opposite corners may come in either order. Left 300 and right 100 are stored as 100 and 300,
    // which keeps the Rect's rule that left and top are the smaller values.
    object.caller.writing_area = {std::min(left, right), std::min(top, bottom), std::max(left, right),
                                  std::max(top, bottom)};
    object.caller.size_rate = size_rate;
    return kSuccess;
  });
}

uint32_t SCRBClearLanguage(SCRBSetting setting) {
  KAVRIN_LOG(kDebug, "obj: 0x%08X\n", LogHandle(setting));
  return ChangeSetting(setting, [](SettingObject& object) {
    object.ClearLanguage();
    return kSuccess;
  });
}

uint32_t SCRBAddLanguage(SCRBSetting setting, int32_t language, int32_t options) {
  KAVRIN_LOG(kDebug, "obj: 0x%08X\n", LogHandle(setting));
  return ChangeSetting(setting, [&](SettingObject& object) { return object.AddLanguage(language, options); });
}

uint32_t SCRBGetLanguageSize(SCRBSetting setting, int32_t* size) {
  KAVRIN_LOG(kDebug, "obj: 0x%08X\n", LogHandle(setting));
  if (size == nullptr) return SCRB_INVALID_PARAMETER;
  // Changes nothing, but goes through ChangeSetting for its null test, its refusal and its lock.
  // When refused, `*size` keeps its old value.
  return ChangeSetting(setting, [&](SettingObject& object) {
    *size = static_cast<int32_t>(object.caller.languages.size());
    return kSuccess;
  });
}

uint32_t SCRBSetUserCharSet(SCRBSetting setting, const char16_t* characters) {
  KAVRIN_LOG(kDebug, "obj: 0x%08X\n", LogHandle(setting));
  return ChangeSetting(setting, [&](SettingObject& object) {
    // Null is a valid argument that brings the default signs back, so it must not reach StrLen.
    // Any other text has to end with a zero character, as its length is measured here.
    return object.SetUserCharSet(characters, characters == nullptr ? 0 : Memory::StrLen(characters));
  });
}

uint32_t SCRBSetUserVowelCharSet(const char16_t* characters, int32_t count) {
  KAVRIN_LOG(kInfo, "pwCodeSet:0x%08x, nCodeCount:%d\n", LogHandle(characters), count);
  return SCRB_OK;
}

uint32_t SCRBFreeUserVowelCharSet() {
  KAVRIN_LOG(kInfo, "FreeUserVowelCharSet\n");
  return SCRB_OK;
}

SCRBInk SCRBCreateInkObject() {
  InkObject* ink = Session::Add(new InkObject);
  KAVRIN_LOG(kDebug, "Ink: 0x%08x\n", LogHandle(ink));
  return ink;
}

uint32_t SCRBDestroyInkObject(SCRBInk ink) {
  KAVRIN_LOG(kDebug, "obj: 0x%08X\n", LogHandle(ink));
  // Answers the code that KAVRIN_FAIL yields, unlike the calls that change an ink, which drop it
  // and answer SCRB_NO_INK.
  if (ink == nullptr) return KAVRIN_FAIL(kInvalidArgument);
  Session::Destroy(static_cast<InkObject*>(ink));
  return SCRB_OK;
}

uint32_t SCRBAddPoint(SCRBInk ink, int32_t x, int32_t y) {
  KAVRIN_LOG(kDebug, "obj: 0x%08x, x: %d, y: %d\n", LogHandle(ink), x, y);
  // Passes on what AddPoint answers, while ending a stroke and clearing have nothing to report and
  // always answer kSuccess once they run.
  return ChangeInk(ink, [&](InkObject& object) { return object.AddPoint(x, y); });
}

uint32_t SCRBEndStroke(SCRBInk ink) {
  KAVRIN_LOG(kDebug, "obj: 0x%08x\n", LogHandle(ink));
  return ChangeInk(ink, [](InkObject& object) {
    object.EndStroke();
    return kSuccess;
  });
}

uint32_t SCRBInkClear(SCRBInk ink) {
  KAVRIN_LOG(kDebug, "obj: 0x%08x\n", LogHandle(ink));
  return ChangeInk(ink, [](InkObject& object) {
    object.Clear();
    return kSuccess;
  });
}

uint32_t SCRBSetInkType(SCRBInk ink, int32_t type) {
  KAVRIN_LOG(kDebug, "obj: 0x%08x, type: %d\n", LogHandle(ink), type);
  if (ink == nullptr) {
    (void)KAVRIN_FAIL(kInvalidArgument);
    return SCRB_NO_INK;
  }
  static_cast<InkObject*>(ink)->type = static_cast<InkObject::Type>(type);
  return SCRB_OK;
}

uint32_t SCRBSetEraseThick(SCRBInk ink, int32_t thickness) {
  KAVRIN_LOG(kDebug, "obj: 0x%08x, thick: %d\n", LogHandle(ink), thickness);
  if (ink == nullptr) {
    (void)KAVRIN_FAIL(kInvalidArgument);
    return SCRB_NO_INK;
  }
  static_cast<InkObject*>(ink)->erase_thickness = thickness;
  return SCRB_OK;
}

uint32_t SCRBGetInkCount(SCRBInk ink, int32_t* count) {
  KAVRIN_LOG(kDebug, "obj: 0x%08x\n", LogHandle(ink));
  if (ink == nullptr) return SCRB_NO_INK;
  if (count == nullptr) return SCRB_INVALID_PARAMETER;
  *count = static_cast<int32_t>(static_cast<InkObject*>(ink)->GetPointSize());
  KAVRIN_LOG(kInfo, "count %d\n", *count);
  return SCRB_OK;
}

uint32_t SCRBGetInkPoint(SCRBInk ink, int32_t index, int32_t* x, int32_t* y) {
  KAVRIN_LOG(kDebug, "obj: 0x%08x, index:%d\n", LogHandle(ink), index);
  if (ink == nullptr) return SCRB_NO_INK;
  const hwr::Trace& trace = static_cast<InkObject*>(ink)->GetInk();
  // Comes before the checks of the pointers and the index, so an empty ink is reported as such
  // even if those are wrong, too.
  if (trace.empty()) return SCRB_EMPTY_INK;
  if (x == nullptr || y == nullptr) return SCRB_INVALID_PARAMETER;
  // The sign is tested first, so only values from 0 up are cast to unsigned. With 4 elements, 0 to
  // 3 are accepted.
  if (index < 0 || static_cast<uint32_t>(index) >= trace.size()) return SCRB_OUT_OF_RANGE;
  const hwr::Point& point = trace[index];
  // Inside the trace a mark has x 0x7fffffff and its attribute bits in y. Both are replaced, so
  // the ends of writing and of erasing strokes read alike.
  const bool mark = hwr::Trace::IsMark(point);
  *x = mark ? -1 : point.x;
  *y = mark ? 0 : point.y;
  return SCRB_OK;
}

SCRBInk SCRBCopyInk(SCRBInk ink, int32_t start, int32_t end, int32_t line) {
  KAVRIN_LOG(kDebug, "obj: 0x%08x, line: %d, start: %d, end: %d\n", LogHandle(ink), line, start, end);
  // The copy is registered like an ink from SCRBCreateInkObject, so the caller destroys it in the
  // same way.
  return ink == nullptr ? nullptr : Session::Add(static_cast<InkObject*>(ink)->CopyInk(start, end, line));
}

SCRBResult SCRBCreateResultObject() {
  ResultObject* result = Session::Add(new ResultObject);
  KAVRIN_LOG(kDebug, "obj: 0x%08x\n", LogHandle(result));
  return result;
}

uint32_t SCRBDestroyResultObject(SCRBResult result) {
  KAVRIN_LOG(kDebug, "obj: 0x%08X\n", LogHandle(result));
  if (result == nullptr) return KAVRIN_FAIL(kInvalidArgument);
  Session::Destroy(static_cast<ResultObject*>(result));
  return SCRB_OK;
}

uint32_t SCRBGetLineSize(SCRBResult result) {
  KAVRIN_LOG(kDebug, "obj: 0x%08X\n", LogHandle(result));
  if (result == nullptr) {
    (void)KAVRIN_FAIL(kInvalidArgument);
    return SCRB_NO_INK;
  }
  const uint32_t size = static_cast<ResultObject*>(result)->lines().size();
  KAVRIN_LOG(kDebug, "size: %d\n", size);
  return size;
}

SCRBLine SCRBGetLine(SCRBResult result, uint32_t index) {
  KAVRIN_LOG(kDebug, "obj: 0x%08X\n", LogHandle(result));
  if (result == nullptr) {
    (void)KAVRIN_FAIL(kInvalidArgument);
    return nullptr;
  }
  const auto& lines = static_cast<ResultObject*>(result)->lines();
  // The handle is the address of an element in the result's own list, so it lasts only as long as
  // that storage. The cast drops const because handles are plain void*; the getters below only
  // read through it.
  return index < lines.size() ? const_cast<ResultObject::Line*>(&lines[index]) : nullptr;
}

uint32_t SCRBGetBlockSize(SCRBLine line) {
  KAVRIN_LOG(kDebug, "obj: 0x%08X\n", LogHandle(line));
  // Null counts as no blocks. A missing line from SCRBGetLine can thus be passed on: the size is
  // 0, SCRBGetBlock answers null, and SCRBGetBlockInfo answers 0.
  return line == nullptr ? 0 : static_cast<ResultObject::Line*>(line)->size();
}

SCRBBlock SCRBGetBlock(SCRBLine line, uint32_t index) {
  KAVRIN_LOG(kDebug, "obj: 0x%08X\n", LogHandle(line));
  auto* blocks = static_cast<ResultObject::Line*>(line);
  return blocks != nullptr && index < blocks->size() ? &(*blocks)[index] : nullptr;
}

uint32_t SCRBGetBlockInfo(SCRBBlock block, int32_t* info) {
  KAVRIN_LOG(kDebug, "obj: 0x%08X\n", LogHandle(block));
  // On 0 nothing is written; otherwise `info` must have room for three numbers.
  if (block == nullptr || info == nullptr) return 0;
  const auto& b = *static_cast<ResultObject::Block*>(block);
  info[0] = b.complete_type;
  info[1] = b.stroke_count;
  info[2] = b.score;
  return 1;
}

uint32_t SCRBGetCandidateSize(SCRBBlock block) {
  KAVRIN_LOG(kDebug, "obj: 0x%08X\n", LogHandle(block));
  return block == nullptr ? 0 : static_cast<ResultObject::Block*>(block)->candidates.size();
}

const char16_t* SCRBGetCandidate(SCRBBlock block, uint32_t index, int32_t* length) {
  KAVRIN_LOG(kDebug, "obj: 0x%08X, index: %d\n", LogHandle(block), index);
  if (block == nullptr) return nullptr;
  const auto& candidates = static_cast<ResultObject::Block*>(block)->candidates;
  // Also covers a block without any text, where even index 0 is too large. `length` is then left
  // untouched.
  if (index >= candidates.size()) return nullptr;
  // Counts UTF-16 units, so a character outside the basic plane adds 2.
  if (length != nullptr) *length = static_cast<int32_t>(candidates[index].size());
  return candidates[index].CStr();
}

}  // extern "C"
