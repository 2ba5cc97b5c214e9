#pragma once

#include <cstdint>
#include <string_view>

// The two hashes of a word that its place and its check value in a word set come from. Files are written with them, so
// they never change.

namespace kavrin::mphl {

// Three hash values of 32 bits at once: Bob Jenkins' lookup2 over the word's bytes, low byte of each unit first.
struct Hash {
  uint32_t a;
  uint32_t b;
  uint32_t c;

  void Mix() {
    a = (a - b - c) ^ (c >> 13);
    b = (b - c - a) ^ (a << 8);
    c = (c - a - b) ^ (b >> 13);
    a = (a - b - c) ^ (c >> 12);
    b = (b - c - a) ^ (a << 16);
    c = (c - a - b) ^ (b >> 5);
    a = (a - b - c) ^ (c >> 3);
    b = (b - c - a) ^ (a << 10);
    c = (c - a - b) ^ (b >> 15);
  }
};

inline Hash HashWord(std::u16string_view word, uint32_t seed) {
  const auto pair = [&word](size_t i) { return word[i] | uint32_t{word[i + 1]} << 16; };
  const uint32_t bytes = static_cast<uint32_t>(2 * word.size());
  Hash hash{0x9e3779b9, 0x9e3779b9, seed};
  for (; word.size() >= 6; word.remove_prefix(6)) {
    hash.a += pair(0);
    hash.b += pair(2);
    hash.c += pair(4);
    hash.Mix();
  }
  hash.c += bytes;
  switch (word.size()) {
    case 5:
      // The lowest byte belongs to the length.
      hash.c += uint32_t{word[4]} << 8;
      [[fallthrough]];
    case 4:
      hash.b += pair(2);
      hash.a += pair(0);
      break;
    case 3:
      hash.b += word[2];
      [[fallthrough]];
    case 2:
      hash.a += pair(0);
      break;
    case 1:
      hash.a += word[0];
      break;
  }
  hash.Mix();
  return hash;
}

// Tells a word from the strangers that fall on its place. Never 0xffffffff.
inline uint32_t CheckWord(std::u16string_view word) {
  constexpr uint32_t kNever = 0xffffffff;  // counts as 0
  uint32_t check = 0;
  uint32_t factor = 31415;
  for (const char16_t unit : word) {
    check = factor * check + unit;
    if (check == kNever) check = 0;
    factor *= 27183;
    if (factor == kNever) factor = 0;
  }
  return check;
}

}  // namespace kavrin::mphl
