#pragma once

#include <cstddef>

#include "porting/memory.h"

namespace kavrin {

// A view of memory that somebody else owns; recognizers get their model images in it.
template <typename T>
class MemoryBlock : public BuiltinBase {
 public:
  MemoryBlock() = default;
  MemoryBlock(const T* data, size_t size) : data_(data), size_(size) {}
  const T* data() const { return data_; }
  size_t size() const { return size_; }

 private:
  const T* data_ = nullptr;
  size_t size_ = 0;
};

}  // namespace kavrin
