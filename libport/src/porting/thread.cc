/*
 * Guards a section with one mutex for the whole process, locked in the constructors and released
 * in the destructors. It isn't recursive, so a thread holding one of these objects must not lock
 * again.
 */
#include "porting/thread.h"

#include <mutex>

#include "porting/library/debug.h"

namespace kavrin {
namespace {

std::mutex recognition_mutex;

}  // namespace

std::atomic<uint8_t> Thread::Mutex::is_lock_ = 0;

Thread::Mutex::Mutex() : owns_lock_(true) {
  KAVRIN_LOG(kDebug, "Enter critical section\n");
  recognition_mutex.lock();
  is_lock_ = 1;
}

Thread::Mutex::Mutex(Try) : owns_lock_(recognition_mutex.try_lock()) {
  if (!owns_lock_) return;
  is_lock_ = 1;
  KAVRIN_LOG(kDebug, "Enter critical section\n");
}

Thread::Mutex::~Mutex() {
  if (!owns_lock_) return;
  // Cleared before the unlock, or it could wipe out the 1 set by the next owner.
  is_lock_ = 0;
  recognition_mutex.unlock();
  KAVRIN_LOG(kDebug, "Leave critical section\n");
}

// Shares the mutex but leaves is_lock_ and the log alone.
Thread::QuietMutex::QuietMutex() { recognition_mutex.lock(); }
Thread::QuietMutex::~QuietMutex() { recognition_mutex.unlock(); }

}  // namespace kavrin
