#pragma once

#include <cmath>
#include <cstring>
#include <vector>

namespace line_engine {

// For tests: images of little dictionaries, written field by field.
class TestDictionary {
 public:
  template <typename T>
  void Put(size_t at, T value) {
    if (m_bytes.size() < at + sizeof(T)) m_bytes.resize(at + sizeof(T));
    std::memcpy(&m_bytes[at], &value, sizeof(T));
  }
  template <typename T>
  void Add(T value) {
    Put(m_bytes.size(), value);
  }
  size_t size() const { return m_bytes.size(); }
  const std::vector<unsigned char>& bytes() const { return m_bytes; }

  // How segments are coded: 16 directions of 22 or 23 degrees, and lengths in thousands.
  void PutScale(size_t at) {
    for (int k = 0; k <= 128; k++)
      Put(at + k, static_cast<unsigned char>(std::lround(std::atan(k / 128.0) * 57.29578)));
    for (int k = 0; k < 16; k++) {
      Put(at + 132 + 2 * k, static_cast<unsigned short>(k * 360 / 16));
      Put(at + 164 + 2 * k, static_cast<unsigned short>(k * 1000));
    }
  }

 private:
  std::vector<unsigned char> m_bytes;
};

}  // namespace line_engine
