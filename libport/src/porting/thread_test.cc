/*
 * Checks the one lock behind Thread, which a waiting guard, a trying guard and a quiet guard
 * share. The first two show in is_lock_ and in the log when they get it; the quiet one excludes
 * others without either trace. Second threads look on while the first holds a guard.
 */
#include "porting/thread.h"

#include <gtest/gtest.h>

#include <thread>

#include "support/log_recorder.h"

namespace kavrin {
namespace {

using Mutex = Thread::Mutex;

TEST(ThreadTest, TellsOthersThatARecognitionRuns) {
  support::LogRecorder log;
  EXPECT_EQ(Mutex::is_lock_, 0);
  {
    const Mutex mutex;
    EXPECT_TRUE(mutex.owns_lock());
    EXPECT_EQ(log.Count("Enter critical section\n"), 1);
    // Joined before the guard's scope ends, so the attempt meets a lock that is still held.
    std::thread([] {
      EXPECT_EQ(Mutex::is_lock_, 1);
      EXPECT_FALSE(Mutex(Mutex::Try()).owns_lock());
    }).join();
    EXPECT_EQ(Mutex::is_lock_, 1);  // a refused guard changes nothing
    EXPECT_EQ(log.lines().size(), 1u);
  }
  EXPECT_EQ(Mutex::is_lock_, 0);
  EXPECT_EQ(log.Count("Leave critical section\n"), 1);
  {
    const Mutex mutex{Mutex::Try()};
    EXPECT_TRUE(mutex.owns_lock());
    EXPECT_EQ(Mutex::is_lock_, 1);
  }
  // Two lines for each guard that got the lock; the refused one wrote none.
  EXPECT_EQ(log.lines().size(), 4u);
}

TEST(ThreadTest, ChangesQuietly) {
  support::LogRecorder log;
  const Thread::QuietMutex quiet;
  EXPECT_EQ(Mutex::is_lock_, 0);
  std::thread([] { EXPECT_FALSE(Mutex(Mutex::Try()).owns_lock()); }).join();
  EXPECT_TRUE(log.lines().empty());
}

TEST(ThreadTest, LetsOneInAtATime) {
  int count = 0;
  const auto work = [&count] {
    for (int i = 0; i < 1000; ++i) {
      if (i % 3 == 0) {
        const Mutex mutex;
        ++count;
      } else if (i % 3 == 1) {
        const Thread::QuietMutex quiet;
        ++count;
      } else {
        while (true) {
          const Mutex mutex{Mutex::Try()};
          // Leaves the scope of the refused guard, which is destroyed before the next attempt.
          if (!mutex.owns_lock()) continue;
          ++count;
          break;
        }
      }
    }
  };
  std::thread other(work);
  work();
  other.join();
  // Each thread adds 334 + 333 + 333 = 1000; a lost update would show as less.
  EXPECT_EQ(count, 2000);
}

}  // namespace
}  // namespace kavrin
