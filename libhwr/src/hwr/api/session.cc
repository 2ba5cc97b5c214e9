/*
 * Keeps a list of live objects and three slots naming those the engine holds. Use fills the ink
 * and result slots and EndUse empties them; Install fills the setting slot, which Close or Leave
 * empties. Leave takes an object off the list first and waits only if a slot still names it.
 */
#include "hwr/api/session.h"

#include <algorithm>
#include <atomic>
#include <mutex>

namespace kavrin::api {

namespace {

hwr::EngineHandlerManager& Manager() { return Singleton<hwr::EngineHandlerManager>::GetInstance(); }

// Lets HasEngine answer without asking the manager, which needs the recognition lock.
std::atomic<bool> has_engine = false;

// Guards the two below. Whoever needs the recognition lock as well takes that one first.
std::mutex mutex;
MutableArray<BuiltinBase*> alive;
// Ink and result of the running recognition, and the installed setting.
const void* used[3] = {};

// Not so for a handle of another kind.
template <typename T>
bool IsAlive(const void* handle) {
  // Compares addresses only, so a handle already deleted isn't dereferenced; the cast reads the
  // list's own pointer.
  auto* const* at = std::find(alive.begin(), alive.end(), handle);
  return at != alive.end() && dynamic_cast<T*>(*at) != nullptr;
}

bool IsUsed(const void* object) { return std::find(std::begin(used), std::end(used), object) != std::end(used); }

}  // namespace

hwr::UmberEngineHandler* Session::engine() { return static_cast<hwr::UmberEngineHandler*>(Manager().get()); }

bool Session::HasEngine() { return has_engine; }

Result Session::Create() {
  if (engine() != nullptr) return kSuccess;
  (void)Manager().Register(hwr::UmberEngineHandler());
  has_engine = engine() != nullptr;
  return has_engine ? kSuccess : kNoEngine;
}

void Session::Close() {
  has_engine = false;
  (void)Manager().Unregister();
  std::lock_guard lock(mutex);
  used[2] = nullptr;
}

bool Session::Use(const void* ink, const void* result) {
  std::lock_guard lock(mutex);
  if (!IsAlive<hwr::InkObject>(ink) || !IsAlive<hwr::ResultObject>(result)) return false;
  used[0] = ink;
  used[1] = result;
  return true;
}

void Session::EndUse() {
  // Emptied before the slots: once those are clear, Leave lets the objects be deleted without
  // waiting.
  engine()->context().ink = nullptr;
  engine()->context().result = nullptr;
  std::lock_guard lock(mutex);
  used[0] = used[1] = nullptr;
}

bool Session::Install(hwr::SettingObject* setting) {
  std::lock_guard lock(mutex);
  if (!IsAlive<hwr::SettingObject>(setting)) return false;
  engine()->context().setting = setting;
  used[2] = setting;
  return true;
}

bool Session::Enter(BuiltinBase* object) {
  std::lock_guard lock(mutex);
  return alive.PushBack(object);
}

bool Session::Leave(const void* object) {
  {
    std::lock_guard lock(mutex);
    auto* at = std::find(alive.begin(), alive.end(), object);
    if (at == alive.end()) return false;
    // From here on no recognition begins with it.
    alive.Erase(at);
    if (!IsUsed(object)) return true;
  }
  // Taken only after the block above has released mutex, because a running recognition needs mutex
  // in EndUse to finish.
  Thread::QuietMutex wait;
  std::lock_guard lock(mutex);
  // Looked up again, since Close may have emptied the slot during the wait, leaving no engine to
  // reach.
  if (used[2] == object) {
    engine()->context().setting = nullptr;
    used[2] = nullptr;
  }
  return true;
}

Result Locked() {
  KAVRIN_LOG(kWarning, "Engine is locked\n");
  return kLocked;
}

Result NoEngine() {
  KAVRIN_LOG(kError, "Session error.\n");
  return kNoEngine;
}

}  // namespace kavrin::api
