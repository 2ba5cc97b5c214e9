#pragma once

#include <cstdint>

#include "hwr/context/inkobject.h"
#include "hwr/context/resultobject.h"
#include "hwr/context/settingobject.h"
#include "hwr/enginehandler/umberenginehandler.h"
#include "porting/thread.h"

namespace kavrin::api {

// What the functions of the C interface share: the one engine, and who uses which object.
//
// The engine, its paths and its context change only under the recognition lock. Callers may destroy an object on one
// thread while another recognises with it, so the recognition asks here whether its objects are alive, and a destroy
// call waits until they are free.
class Session {
 public:
  // The engine; null without one. Only under the recognition lock.
  static hwr::UmberEngineHandler* engine();
  // Whether there is an engine, for those who don't hold the lock.
  static bool HasEngine();

  // Both under the recognition lock.
  static Result Create();
  static void Close();

  // Enters a new object; null passes.
  template <typename T>
  static T* Add(T* object) {
    if (object == nullptr || Enter(object)) return object;
    delete object;
    return nullptr;
  }

  // Deletes an object when no recognition uses it any more. Null is ignored.
  template <typename T>
  static void Destroy(T* object) {
    if (object != nullptr && Leave(object)) delete object;
  }

  // Marks the objects of a recognition as used; false when one of them is gone. Under the recognition lock.
  static bool Use(const void* ink, const void* result);
  static void EndUse();
  // Makes this the setting of the engine. Under the recognition lock.
  static bool Install(hwr::SettingObject* setting);

 private:
  static bool Enter(BuiltinBase* object);
  static bool Leave(const void* object);
};

// A handle as the log prints it.
inline unsigned int LogHandle(const void* handle) {
  return static_cast<unsigned int>(reinterpret_cast<uintptr_t>(handle));
}

// Log why a call is refused and answer its code: a recognition runs, or there is no engine.
Result Locked();
Result NoEngine();

}  // namespace kavrin::api
