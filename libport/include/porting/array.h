#pragma once

#include <algorithm>
#include <cstring>
#include <iterator>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>

#include "porting/library/debug.h"
#include "porting/memory.h"

namespace kavrin {

// The framework's growable array. It never throws: growth that finds no memory is logged, answers false and leaves the
// array as it was. It grows by half its size, at least by a step.
template <typename T>
class MutableArray : public BuiltinBase {
 public:
  using ValueType = T;
  using value_type = T;
  using iterator = T*;
  using const_iterator = const T*;

  static constexpr uint32_t kGrowStep = 32;

  MutableArray() = default;

  // Room for n elements at once; the grow step becomes n.
  explicit MutableArray(uint32_t n) : grow_(n) { Reserve(n); }

  // A copy that finds no memory is empty.
  MutableArray(const MutableArray& other) : BuiltinBase(other) {
    if (other.size_ == 0) return;
    if (!Allocate(other.size_)) {
      (void)KAVRIN_FAIL(kOutOfMemory);
      return;
    }
    std::uninitialized_copy(other.begin(), other.end(), data_);
    size_ = other.size_;
  }

  MutableArray(MutableArray&& other) noexcept { Swap(other); }

  // A failed assignment leaves the array as it was; where that matters, use Assign.
  MutableArray& operator=(const MutableArray& other) {
    (void)Assign(other);
    return *this;
  }

  MutableArray& operator=(MutableArray&& other) noexcept {
    MutableArray taken(std::move(other));
    Swap(taken);
    return *this;
  }

  ~MutableArray() override { DestroyAllocData(); }

  [[nodiscard]] bool Assign(const MutableArray& other) {
    if (this == &other) return true;
    if (!Reserve(other.size_)) return false;
    Truncate(0);
    std::uninitialized_copy(other.begin(), other.end(), data_);
    size_ = other.size_;
    return true;
  }

  void Swap(MutableArray& other) noexcept {
    std::swap(data_, other.data_);
    std::swap(size_, other.size_);
    std::swap(capacity_, other.capacity_);
    std::swap(grow_, other.grow_);
  }

  uint32_t size() const { return size_; }
  uint32_t capacity() const { return capacity_; }
  bool empty() const { return size_ == 0; }
  T* data() { return data_; }
  const T* data() const { return data_; }
  T* begin() { return data_; }
  T* end() { return data_ + size_; }
  const T* begin() const { return data_; }
  const T* end() const { return data_ + size_; }
  T& operator[](size_t i) { return data_[i]; }
  const T& operator[](size_t i) const { return data_[i]; }
  T& front() { return data_[0]; }
  const T& front() const { return data_[0]; }
  T& back() { return data_[size_ - 1]; }
  const T& back() const { return data_[size_ - 1]; }

  // The element, or null after logging code 4 when there is none at i.
  T* At(size_t i) {
    if (i < size_) return data_ + i;
    (void)KAVRIN_FAIL(kOutOfRange);
    return nullptr;
  }
  const T* At(size_t i) const { return const_cast<MutableArray*>(this)->At(i); }

  // Makes room for exactly n elements when there is less.
  bool Reserve(size_t n) {
    if (n <= capacity_) return true;
    if (Allocate(n)) return true;
    (void)KAVRIN_FAIL(kOutOfMemory);
    return false;
  }

  // Appends copies of value, or destroys the surplus.
  bool Resize(size_t n, const T& value) {
    if (n <= size_) {
      Truncate(n);
      return true;
    }
    if (n > capacity_) {
      // The value may be an element of this array: copy it before its storage goes.
      T kept(value);
      if (!Grow(n)) return false;
      std::uninitialized_fill(data_ + size_, data_ + n, kept);
    } else {
      std::uninitialized_fill(data_ + size_, data_ + n, value);
    }
    size_ = static_cast<uint32_t>(n);
    return true;
  }

  // Appends value-initialised elements, or destroys the surplus.
  bool Resize(size_t n) {
    if (n <= size_) {
      Truncate(n);
      return true;
    }
    if (n > capacity_ && !Grow(n)) return false;
    std::uninitialized_value_construct(data_ + size_, data_ + n);
    size_ = static_cast<uint32_t>(n);
    return true;
  }

  bool PushBack(const T& value) {
    if (size_ == capacity_) return PushBack(T(value));
    std::construct_at(data_ + size_, value);
    ++size_;
    return true;
  }

  bool PushBack(T&& value) {
    if (size_ == capacity_) {
      T kept(std::move(value));
      if (!Grow(size_ + size_t{1})) {
        value = std::move(kept);
        return false;
      }
      std::construct_at(data_ + size_, std::move(kept));
    } else {
      std::construct_at(data_ + size_, std::move(value));
    }
    ++size_;
    return true;
  }

  // Inserts copies of [first, last), which must not be elements of this array, in front of position.
  bool Insert(const T* position, const T* first, const T* last) {
    const size_t at = position - data_;
    const size_t count = last - first;
    if (count == 0) return true;
    if (size_ + count > capacity_ && !Grow(size_ + count)) return false;
    std::uninitialized_copy(first, last, data_ + size_);
    std::rotate(data_ + at, data_ + size_, data_ + size_ + count);
    size_ += static_cast<uint32_t>(count);
    return true;
  }
  bool Append(const T* first, const T* last) { return Insert(end(), first, last); }
  bool Append(const MutableArray& other) { return Append(other.begin(), other.end()); }

  // Removes the element at position; answers the position, which now holds the next element.
  T* Erase(T* position) { return Erase(position, position + 1); }
  T* Erase(T* first, T* last) {
    std::move(last, end(), first);
    Truncate(size_ - (last - first));
    return first;
  }

  // Destroys all elements and keeps the storage.
  void Clear() { Truncate(0); }

  // Destroys all elements and frees the storage.
  void DestroyAllocData() {
    Truncate(0);
    Memory::Deallocate(data_);
    data_ = nullptr;
    capacity_ = 0;
  }

  friend bool operator==(const MutableArray& a, const MutableArray& b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end());
  }

 protected:
  // Makes room for n elements and some to spare, so that appending one by one copies each but a few times.
  bool Grow(size_t n) {
    if (Reserve(n > UINT32_MAX ? n : std::min(n + std::max<size_t>(n / 2, grow_), size_t{UINT32_MAX}))) return true;
    // Logged under the operation that all growth comes from.
    (void)Debug::LogCode(Debug::kError, KAVRIN_WIDE(__FILE__), __LINE__, "Resize", kOutOfMemory);
    return false;
  }

 private:
  void Truncate(size_t n) {
    std::destroy(data_ + n, data_ + size_);
    size_ = static_cast<uint32_t>(n);
  }

  bool Allocate(size_t n) {
    T* storage = n > UINT32_MAX ? nullptr : static_cast<T*>(Memory::AllocateArray(n, sizeof(T)));
    if (storage == nullptr) {
      (void)KAVRIN_FAIL(kOutOfMemory);
      return false;
    }
    if constexpr (std::is_nothrow_move_constructible_v<T>) {
      std::uninitialized_move(begin(), end(), storage);
    } else {
      std::uninitialized_copy(begin(), end(), storage);
    }
    std::destroy(begin(), end());
    Memory::Deallocate(data_);
    data_ = storage;
    capacity_ = static_cast<uint32_t>(n);
    return true;
  }

  T* data_ = nullptr;
  uint32_t size_ = 0;
  uint32_t capacity_ = 0;
  uint32_t grow_ = kGrowStep;
};

}  // namespace kavrin
