/*
 * Passes strokes from the caller to a thread that reads words ahead. Add queues them, Run takes
 * the whole queue at once and Read appends it to the strokes so far, keeping finished words in
 * known_ for the final reading. Finish waits for a pass that reads everything, while Rest ends a
 * pass early and holds the thread back.
 */
#include "recognizer/worker.h"

#include <iterator>
#include <new>
#include <system_error>
#include <utility>

namespace recognizer {

Worker::~Worker() {
  if (!thread_.joinable()) return;
  Rest();
  {
    const std::lock_guard lock(mutex_);
    ending_ = true;
  }
  wake_.notify_one();
  thread_.join();
}

bool Worker::Start() {
  if (thread_.joinable()) return true;
  try {
    thread_ = std::thread(&Worker::Run, this);
  } catch (const std::system_error&) {
    return false;
  }
  return true;
}

void Worker::Rest() {
  // Needs no lock, as only the caller's side writes resting_; the thread just reads it.
  if (resting_) return;
  std::unique_lock lock(mutex_);
  resting_ = called_ = true;
  done_.wait(lock, [&] { return !reading_; });
  // The session may change during the rest, and words read before would no longer fit it.
  known_.clear();
}

bool Worker::Add(Strokes strokes, bool one_word) {
  if (!Start()) return false;
  std::unique_lock lock(mutex_);
  called_ = true;
  resting_ = false;
  one_word_ = one_word;
  wake_.notify_one();  // it may have rested on a full queue
  done_.wait(lock, [&] { return queue_.size() < kMostWaiting; });
  queue_.push_back(std::move(strokes));
  // At the first call the queue may have been empty, and the thread went back to sleep.
  wake_.notify_one();
  return true;
}

bool Worker::Finish(bool one_word, std::vector<Word>* words) {
  if (!Start()) return false;
  std::unique_lock lock(mutex_);
  called_ = finishing_ = true;
  resting_ = false;
  one_word_ = one_word;
  wake_.notify_one();
  done_.wait(lock, [&] { return !finishing_; });
  resting_ = true;
  *words = std::move(words_);
  return !std::exchange(failed_, false);
}

void Worker::Clear() {
  // Has to come first: until the pass is over, strokes_ belongs to the thread.
  Rest();
  queue_.clear();
  strokes_.clear();
  failed_ = false;
}

bool Worker::Read(std::vector<Strokes> more, bool finishing, bool one_word, std::vector<Word>* words) {
  bool taken = false;
  try {
    for (Strokes& some : more) std::move(some.begin(), some.end(), std::back_inserter(strokes_));
    taken = true;
    if (finishing) {
      *words = session_->Recognize(
          strokes_, one_word, [&] { return stopped_.load(); }, &known_);
    } else if (!one_word) {
      (void)session_->ReadAhead(
          strokes_, [&] { return called_.load(); }, &known_);
    }
    return true;
  } catch (const std::bad_alloc&) {
    // Words that couldn't be read ahead are read in the end.
    return taken && !finishing;
  }
}

void Worker::Run() {
  std::unique_lock lock(mutex_);
  for (;;) {
    wake_.wait(lock, [&] { return ending_ || (!resting_ && (finishing_ || !queue_.empty())); });
    if (ending_) return;
    std::vector<Strokes> more;
    more.swap(queue_);
    // Copies, as a Finish may come during the pass. This pass then leaves finishing_ set, and the
    // next one serves it.
    const bool finishing = finishing_, one_word = one_word_;
    // Reset under the same lock that empties the queue, so any later call sets it again and
    // interrupts this pass.
    called_ = false;
    reading_ = true;
    lock.unlock();
    done_.notify_one();
    std::vector<Word> words;
    const bool read = Read(std::move(more), finishing, one_word, &words);
    if (finishing) {
      strokes_.clear();
      known_.clear();
    }
    lock.lock();
    reading_ = false;
    // Kept until Finish reports it, since strokes lost in an early pass are missing from the end
    // result.
    failed_ = failed_ || !read;
    if (finishing) {
      finishing_ = false;
      words_ = std::move(words);
    }
    done_.notify_one();
  }
}

}  // namespace recognizer
