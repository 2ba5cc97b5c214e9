#include "recognizer/worker.h"

#include <iterator>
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
  if (resting_) return;
  std::unique_lock lock(mutex_);
  resting_ = called_ = true;
  done_.wait(lock, [&] { return !reading_; });
  known_.clear();
}

bool Worker::Add(Strokes strokes, bool one_word) {
  if (!Start()) return false;
  std::unique_lock lock(mutex_);
  called_ = true;
  resting_ = false;
  one_word_ = one_word;
  done_.wait(lock, [&] { return queue_.size() < kMostWaiting; });
  queue_.push_back(std::move(strokes));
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
  return true;
}

void Worker::Clear() {
  Rest();
  queue_.clear();
  strokes_.clear();
}

void Worker::Run() {
  std::unique_lock lock(mutex_);
  for (;;) {
    wake_.wait(lock, [&] { return ending_ || (!resting_ && (finishing_ || !queue_.empty())); });
    if (ending_) return;
    for (Strokes& some : queue_) std::move(some.begin(), some.end(), std::back_inserter(strokes_));
    queue_.clear();
    const bool finishing = finishing_, one_word = one_word_;
    called_ = false;
    reading_ = true;
    lock.unlock();
    done_.notify_one();
    std::vector<Word> words;
    if (finishing) {
      words = session_->Recognize(
          strokes_, one_word, [&] { return stopped_.load(); }, &known_);
      strokes_.clear();
      known_.clear();
    } else if (!one_word) {
      (void)session_->ReadAhead(
          strokes_, [&] { return called_.load(); }, &known_);
    }
    lock.lock();
    reading_ = false;
    if (finishing) {
      finishing_ = false;
      words_ = std::move(words);
    }
    done_.notify_one();
  }
}

}  // namespace recognizer
