#pragma once

#include <gtest/gtest.h>

#include <string>
#include <string_view>
#include <vector>

#include "hwr/trace.h"
#include "support/ink_text.h"

namespace kavrin::hwr {

// For tests: ink from text (support/ink_text.h) and back. Each "|" is a mark, with its number as attribute.
inline Trace Ink(std::string_view text) {
  std::vector<support::InkStroke> strokes;
  EXPECT_TRUE(support::ParseInk(text, &strokes)) << text;
  Trace trace;
  for (const auto& [points, mark] : strokes) {
    for (const auto& [x, y, z] : points) trace.PushBack({x, y, z});
    if (mark != support::InkStroke::kPenDown) trace.PushBack(Trace::Mark(mark));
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
