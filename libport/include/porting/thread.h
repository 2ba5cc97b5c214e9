#pragma once

#include <atomic>
#include <cstdint>

namespace kavrin {

// The one recognition lock of the process. It isn't recursive: who holds it takes no second guard.
class Thread {
 public:
  // Holds the lock for a recognition, from construction to destruction, and says so in is_lock_ and the log.
  class Mutex {
   public:
    struct Try {};

    // Waits for the lock.
    Mutex();
    // Doesn't wait; owns_lock() tells whether the lock was free.
    explicit Mutex(Try);
    ~Mutex();
    Mutex(const Mutex&) = delete;
    Mutex& operator=(const Mutex&) = delete;

    bool owns_lock() const { return owns_lock_; }

    // 1 while a recognition holds the lock. Anyone may read it, to refuse work instead of waiting.
    static std::atomic<uint8_t> is_lock_;

   private:
    bool owns_lock_;
  };

  // Holds the lock for a short change to what recognitions use: waits for it, raises no flag and logs nothing.
  class QuietMutex {
   public:
    QuietMutex();
    ~QuietMutex();
    QuietMutex(const QuietMutex&) = delete;
    QuietMutex& operator=(const QuietMutex&) = delete;
  };
};

}  // namespace kavrin
