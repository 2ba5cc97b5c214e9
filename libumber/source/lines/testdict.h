#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "common/calls.h"
#include "lines/worddict.h"

namespace umber {

// The image of a dictionary. Words of one length stand in the given order, which must be the sorted one.
inline std::string MakeTestDict(const std::vector<std::u16string>& words, int width = 2, int flag = 0) {
  std::string offsets(4, '\0');
  std::string data;
  for (size_t length = 1; length <= kMaxDictWord; ++length) {
    for (const std::u16string& word : words) {
      if (word.size() != length) continue;
      for (const char16_t code : word) {
        data += static_cast<char>(code);
        if (width == 2) data += static_cast<char>(code >> 8);
      }
      data.append(flag, '\x7f');
    }
    offsets += {static_cast<char>(data.size()), static_cast<char>(data.size() >> 8), 0, 0};
  }
  return std::string("KDWR\1") + static_cast<char>(width) + static_cast<char>(kMaxDictWord) + static_cast<char>(flag) +
         offsets + data;
}

// The main dictionary while it lives.
class TestDictionary {
 public:
  explicit TestDictionary(const std::vector<std::u16string>& words) : image_(MakeTestDict(words)) {
    KDF_ReadDict(_udMainDict, std::as_bytes(std::span(image_)));
  }
  ~TestDictionary() { kavCloseAllDict(); }

 private:
  const std::string image_;
};

}  // namespace umber
