#pragma once

#include <charconv>
#include <string_view>
#include <vector>

namespace support {

// A point of an ink that was written as text; z is 0 unless given.
struct InkPoint {
  int x = 0;
  int y = 0;
  int z = 0;
};

struct InkStroke {
  static constexpr int kPenDown = -1;

  std::vector<InkPoint> points;
  int mark = kPenDown;  // what ended the stroke: 1, or the number behind its "|"
};

// Reads ink as text: "1,1 2,2 | 3,3,5 |8" are points x,y[,z]; "|" ends a stroke, "|n" one with the mark n. Blanks
// around a plain "|" may be left out. Appends the strokes; false when the text is anything else.
inline bool ParseInk(std::string_view text, std::vector<InkStroke>* strokes) {
  const char* at = text.data();
  const char* const end = at + text.size();
  const auto read = [&](int* number) {
    const auto [next, error] = std::from_chars(at, end, *number);
    at = next;
    return error == std::errc();
  };
  const auto skip = [&](char c) { return at != end && *at == c && ++at; };
  bool is_open = false;
  while (at != end) {
    if (skip(' ')) continue;
    if (!is_open) strokes->emplace_back();
    InkStroke& stroke = strokes->back();
    is_open = !skip('|');
    if (is_open) {
      InkPoint& p = stroke.points.emplace_back();
      if (!read(&p.x) || !skip(',') || !read(&p.y) || (skip(',') && !read(&p.z))) return false;
      continue;
    }
    stroke.mark = 1;
    const char* const behind = at;
    if (!read(&stroke.mark) || (at != end && *at == ',')) {
      // The next stroke begins right here.
      stroke.mark = 1;
      at = behind;
    }
  }
  return true;
}

}  // namespace support
