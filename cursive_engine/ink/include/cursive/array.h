#pragma once

#include <algorithm>
#include <utility>
#include <vector>

namespace cursive {

// The engine's growable array: 32-bit sizes, value-initialised elements, storage that grows by an eighth, or 4
// elements, unless another step is set. Indexes aren't checked.
template <typename T>
class CVArray {
 public:
  int GetSize() const { return static_cast<int>(elements_.size()); }
  int GetCapacity() const { return static_cast<int>(elements_.capacity()); }
  bool IsEmpty() const { return elements_.empty(); }

  // Size 0 frees the storage, other sizes never shrink it. A step of 0 means the automatic one; -1 keeps the step.
  void SetSize(int size, int growBy = -1) {
    if (growBy != -1) growBy_ = growBy;
    if (size == 0) {
      std::vector<T>().swap(elements_);
      return;
    }
    Reserve(size);
    elements_.resize(size);
  }

  // Answers the index of the new element.
  int Add(T element) {
    Reserve(GetSize() + 1);
    elements_.push_back(std::move(element));
    return GetSize() - 1;
  }

  // Behind the end the array is first filled up to the index.
  void InsertAt(int index, T element) {
    if (index >= GetSize()) {
      SetSize(index + 1);
      elements_[index] = std::move(element);
    } else {
      Reserve(GetSize() + 1);
      elements_.insert(begin() + index, std::move(element));
    }
  }

  T RemoveAt(int index) {
    T element = std::move(elements_[index]);
    elements_.erase(begin() + index);
    return element;
  }

  // Up to this size the array needs no more memory.
  void Reserve(int size) {
    const int capacity = GetCapacity();
    if (size <= capacity) return;
    const int step = growBy_ != 0 ? growBy_ : std::max(GetSize() / 8, 4);
    elements_.reserve(capacity == 0 ? size : std::max(capacity + step, size));
  }

  T& operator[](int index) { return elements_[index]; }
  const T& operator[](int index) const { return elements_[index]; }
  auto begin() { return elements_.begin(); }
  auto begin() const { return elements_.begin(); }
  auto end() { return elements_.end(); }
  auto end() const { return elements_.end(); }

 private:
  std::vector<T> elements_;
  int growBy_ = 0;
};

}  // namespace cursive
