#pragma once

#include <cstddef>
#include <cstring>
#include <vector>

namespace support {

// Appends a number's bytes, low byte first: this machine's own order.
template <typename T>
void Put(std::vector<std::byte>* out, T value) {
  out->resize(out->size() + sizeof(T));
  std::memcpy(out->data() + out->size() - sizeof(T), &value, sizeof(T));
}

}  // namespace support
