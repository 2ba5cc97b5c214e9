#pragma once

#include <charconv>
#include <string>
#include <string_view>

#include "hwr/trace.h"

namespace kavrin::hwr {

// For tests: ink as text. "1,1 2,2 | 3,3,5 |8" are points x,y[,z]; | is the mark of a writing stroke, |n a mark with
// attribute n.
inline Trace Ink(std::string_view text) {
  Trace trace;
  while (!text.empty()) {
    const std::string_view word = text.substr(0, text.find(' '));
    text.remove_prefix(std::min(text.size(), word.size() + 1));
    if (word.empty()) continue;
    int32_t values[3] = {0, word == "|" ? Trace::kEndStroke : 0, 0};
    const char* at = word.data() + (word[0] == '|');
    for (int32_t* value = values + (word[0] == '|'); value != values + 3 && at < word.data() + word.size(); ++value) {
      at = std::from_chars(at, word.data() + word.size(), *value).ptr + 1;
    }
    trace.PushBack(word[0] == '|' ? Trace::Mark(values[1]) : Point{values[0], values[1], values[2]});
  }
  return trace;
}

inline std::string Text(const Trace& trace) {
  std::string text;
  for (const Point& p : trace) {
    if (!text.empty()) text += ' ';
    if (Trace::IsMark(p)) {
      text += '|';
      if (p.y != Trace::kEndStroke) text += std::to_string(p.y);
    } else {
      text += std::to_string(p.x) + ',' + std::to_string(p.y);
      if (p.z != 0) text += ',' + std::to_string(p.z);
    }
  }
  return text;
}

// "3 -1 7" for an array of numbers; "-" stands for TraceMapper's kNoMap, the largest number.
template <typename T>
std::string Text(const MutableArray<T>& values) {
  std::string text;
  for (const T value : values) {
    if (!text.empty()) text += ' ';
    text += value == 0x7fffffff ? "-" : std::to_string(value);
  }
  return text;
}

template <typename T = int32_t>
MutableArray<T> Array(std::initializer_list<T> values) {
  MutableArray<T> array;
  array.Append(values.begin(), values.end());
  return array;
}

}  // namespace kavrin::hwr
