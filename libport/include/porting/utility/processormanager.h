#pragma once

#include <utility>

#include "porting/assocarray.h"

namespace kavrin {

// Base of every pluggable stage of the pipeline. A stage is registered as a prototype; the registry keeps and
// initialises a clone. A class carries its id as the constant kId; one that replaces a step for one script keeps that
// step's kId.
class ProcessorPrototype : public BuiltinBase {
 public:
  virtual Result Initialize() { return kSuccess; }
  virtual Result Finalize() { return kSuccess; }
  // A heap copy; null without memory.
  virtual ProcessorPrototype* Clone() const = 0;
};

// Holds and owns one processor.
template <typename T>
class ProcessorManager : public BuiltinBase {
 public:
  ProcessorManager() = default;
  ProcessorManager(const ProcessorManager&) = delete;
  ProcessorManager& operator=(const ProcessorManager&) = delete;
  ~ProcessorManager() override { (void)Unregister(); }

  T* get() const { return current_; }
  // False after a registration that left the slot empty.
  bool complete() const { return complete_; }

  // Replaces the processor by an initialised clone. A clone that can't be made or whose Initialize fails leaves the
  // slot empty.
  template <typename X>
  Result Register(const X& prototype) {
    (void)Unregister();
    current_ = static_cast<T*>(prototype.Clone());
    const Result result = current_ == nullptr ? KAVRIN_FAIL(kOutOfMemory) : current_->Initialize();
    if (result != kSuccess) (void)Unregister();
    complete_ = result == kSuccess;
    return result;
  }

  Result Unregister() {
    complete_ = true;
    if (T* old = std::exchange(current_, nullptr)) {
      (void)old->Finalize();
      delete old;
    }
    return kSuccess;
  }

 private:
  T* current_ = nullptr;
  bool complete_ = true;
};

// Holds and owns processors by kId, with the order in which they run.
template <typename T>
class ProcessorManagerMap : public BuiltinBase {
 public:
  ProcessorManagerMap() = default;
  ProcessorManagerMap(const ProcessorManagerMap&) = delete;
  ProcessorManagerMap& operator=(const ProcessorManagerMap&) = delete;
  ~ProcessorManagerMap() override { Clear(); }

  // Stores an initialised clone and appends it to the run order. A kId that is present runs once more at this later
  // place, without a new clone. Answers the clone's Initialize result (it stays registered), or 5 without memory, when
  // nothing is stored.
  template <typename X>
  Result Register(const X& prototype) {
    const Result result = Add(prototype);
    complete_ = complete_ && result == kSuccess;
    return result;
  }

  // False when a registration failed since the last Clear.
  bool complete() const { return complete_; }

  // In the order of running, repeats included.
  const MutableArray<T*>& run_order() const { return run_order_; }

  // The processor registered under an id, or null.
  T* Find(int id) const {
    const auto* at = processors_.Find(id);
    return at == processors_.end() ? nullptr : at->second;
  }

  // Deletes the processors, without Finalize, and keeps the storage.
  void Clear() {
    for (auto& item : processors_) delete item.second;
    processors_.Clear();
    run_order_.Clear();
    complete_ = true;
  }

 private:
  template <typename X>
  Result Add(const X& prototype) {
    auto* at = processors_.Find(X::kId);
    if (at != processors_.end()) return run_order_.PushBack(at->second) ? kSuccess : KAVRIN_FAIL(kOutOfMemory);
    T* clone = static_cast<T*>(prototype.Clone());
    if (clone == nullptr) return KAVRIN_FAIL(kOutOfMemory);
    // Room in both places first, so that neither half can fail alone.
    if (!run_order_.PushBack(clone)) {
      delete clone;
      return KAVRIN_FAIL(kOutOfMemory);
    }
    if (!processors_.Insert({X::kId, clone}).second) {
      run_order_.Erase(run_order_.end() - 1);
      delete clone;
      return KAVRIN_FAIL(kOutOfMemory);
    }
    return clone->Initialize();
  }

  AssocArray<int, T*> processors_;
  MutableArray<T*> run_order_;
  bool complete_ = true;
};

// The one process-wide instance of a class, built at the first call.
template <typename T>
class Singleton : public T {
 public:
  static T& GetInstance() {
    static Singleton instance;
    return instance;
  }
};

}  // namespace kavrin
