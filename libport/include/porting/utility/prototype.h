#pragma once

#include <utility>

#include "porting/assocarray.h"

namespace kavrin {

// A result that one processor leaves for later ones, kept under the processor's kId.
template <typename Key>
class Prototype : public BuiltinBase {
 public:
  explicit Prototype(Key id) : id_(id) {}
  // A heap copy; null without memory.
  virtual Prototype* Clone() const = 0;
  Key id() const { return id_; }

 private:
  Key id_;
};

// The results of one run by producer id. It owns them.
template <typename Key>
class PrototypeMap : public BuiltinBase {
 public:
  PrototypeMap() = default;
  PrototypeMap(const PrototypeMap&) = delete;
  PrototypeMap& operator=(const PrototypeMap&) = delete;
  ~PrototypeMap() override { Clear(); }

  uint32_t size() const { return items_.size(); }

  // Takes the result, in place of one held under the same id. Without memory (or for null) it answers 5 and the result
  // is deleted.
  Result Store(Prototype<Key>* result) {
    if (result == nullptr) return KAVRIN_FAIL(kOutOfMemory);
    auto [at, inserted] = items_.Insert({result->id(), result});
    if (inserted) return kSuccess;
    if (at == items_.end()) {
      delete result;
      return KAVRIN_FAIL(kOutOfMemory);
    }
    delete std::exchange(at->second, result);
    return kSuccess;
  }

  // The result of producer type P (its P::DataType under P::kId), or null.
  template <typename P>
  const typename P::DataType* Find() const {
    return dynamic_cast<const typename P::DataType*>(Find(P::kId));
  }
  template <typename P>
  typename P::DataType* Find() {
    return const_cast<typename P::DataType*>(std::as_const(*this).template Find<P>());
  }

  const Prototype<Key>* Find(const Key& id) const {
    const auto* at = items_.Find(id);
    return at == items_.end() ? nullptr : at->second;
  }

  void Clear() {
    for (auto& item : items_) delete item.second;
    items_.Clear();
  }

 private:
  AssocArray<Key, Prototype<Key>*> items_;
};

}  // namespace kavrin
