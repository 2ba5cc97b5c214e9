// Reads words on a thread of its own while the pen writes others, so that little is left to do at the end.
//
//   Worker worker(&session);
//   worker.Add(strokes, false); ...               as they are written
//   if (worker.Finish(&words)) ...                all words, the same as without the worker
//
// One thread at a time calls it; only Stop may come from another. The thread starts with the first stroke.
#pragma once

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <vector>

#include "recognizer/session.h"

namespace recognizer {

class Worker {
 public:
  static constexpr size_t kMostWaiting = 50;  // calls whose strokes the thread hasn't taken yet

  explicit Worker(Session* session) : session_(session) {}
  ~Worker();

  // While the worker rests, the session and its dictionaries may be changed. It rests at first, from Rest on, and after
  // Finish.
  bool resting() const { return resting_; }
  // Waits for the word that is being read, and drops what was read so far. The strokes stay.
  void Rest();

  // Ends the rest. With `one_word` the strokes wait for the end. Waits when too many are waiting. False when there is
  // no thread to be had.
  [[nodiscard]] bool Add(Strokes strokes, bool one_word);
  // Reads all strokes and forgets them. False when there is no thread to be had; then the strokes stay. False, too,
  // when memory ran out on the way.
  [[nodiscard]] bool Finish(bool one_word, std::vector<Word>* words);
  void Clear();  // forgets the strokes

  // Makes Finish end early, with the words that it has. It concerns what the caller has begun with Arm.
  void Stop() { stopped_ = true; }
  void Arm() { stopped_ = false; }
  bool stopped() const { return stopped_; }

 private:
  bool Start();
  void Run();
  // False when strokes or words are lost for want of memory.
  bool Read(std::vector<Strokes> more, bool finishing, bool one_word, std::vector<Word>* words);

  Session* session_;
  std::thread thread_;
  std::atomic<bool> stopped_ = false;
  std::atomic<bool> called_ = false;  // reading ahead has to end, as somebody wants something
  std::mutex mutex_;
  std::condition_variable wake_;  // for the thread
  std::condition_variable done_;  // for those who wait for it
  // Changed under the mutex.
  std::vector<Strokes> queue_;
  bool resting_ = true;
  bool reading_ = false;
  bool finishing_ = false;
  bool ending_ = false;
  bool one_word_ = false;
  bool failed_ = false;
  std::vector<Word> words_;
  // The thread's while it reads, else the caller's.
  Strokes strokes_;
  Session::Known known_;
};

}  // namespace recognizer
