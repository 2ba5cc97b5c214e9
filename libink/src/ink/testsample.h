/*
 * Builds samples for tests from short strings and turns ink back into such strings for comparison.
 * Ink parses a string into a trace, Text writes a trace out again, and Sample combines ink, text
 * and groups of piece keys into a labelled block.
 */
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <string_view>
#include <vector>

#include "ink/inkset.h"
#include "support/ink_text.h"

namespace kavrin::ink {

// For tests: ink from text (support/ink_text.h) and back. Each "|" is a mark, with its number as attribute.
inline hwr::Trace Ink(std::string_view text) {
  std::vector<support::InkStroke> strokes;
  EXPECT_TRUE(support::ParseInk(text, &strokes)) << text;
  hwr::Trace trace;
  for (const auto& [points, mark] : strokes) {
    for (const auto& [x, y, z] : points) trace.PushBack({x, y, z});
    // A last stroke without a mark stays open in the trace.
    if (mark != support::InkStroke::kPenDown) trace.PushBack(hwr::Trace::Mark(mark));
  }
  return trace;
}

inline std::string Text(const hwr::Trace& trace) {
  std::string text;
  for (const hwr::Point& p : trace) {
    if (!text.empty()) text += ' ';
    if (hwr::Trace::IsMark(p)) {
      text += p.y == hwr::Trace::kEndStroke ? "|" : "|" + std::to_string(p.y);
    } else {
      text += std::to_string(p.x) + ',' + std::to_string(p.y);
      // z shows up only when it isn't zero, so 2,2,9 keeps it and 2,2 stays short.
      if (p.z != 0) text += ',' + std::to_string(p.z);
    }
  }
  return text;
}

inline IndexArray Keys(std::initializer_list<uint32_t> keys) {
  IndexArray array;
  array.Append(keys.begin(), keys.end());
  return array;
}

// A sample whose characters are the pieces with these keys.
inline InkBlock Sample(const char16_t* text, std::string_view ink,
                       std::initializer_list<std::initializer_list<uint32_t>> characters) {
  InkBlock block;
  block.text = text;
  block.trace = Ink(ink);
  (void)block.segments.UpdateAttributeInfo(block.trace);
  // The pieces must exist before GetSegment can look up keys, and UpdateSegmentInfo comes last
  // because it matches the finished characters with the text.
  for (const auto& keys : characters) {
    Segment segment;
    EXPECT_EQ(block.segments.info.GetSegment(Keys(keys), &segment), kSuccess);
    block.segments.PushBack(segment);
  }
  EXPECT_EQ(block.segments.UpdateSegmentInfo(block.text), kSuccess);
  return block;
}

}  // namespace kavrin::ink
