/*
 * Turns short texts into inks and points for the tests and writes points, numbers, lists and inks
 * back as text, so that a test can compare whole results as strings and print them when they
 * differ.
 */
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <string_view>
#include <vector>

#include "apexor/ink.h"
#include "support/ink_text.h"

// For tests: inks from short texts (support/ink_text.h) and back.
namespace SCRB {

inline Ink ReadInk(std::string_view text) {
  std::vector<support::InkStroke> strokes;
  // A text that can't be parsed marks the test as failed but doesn't stop it; the ink is built
  // from whatever strokes were delivered.
  EXPECT_TRUE(support::ParseInk(text, &strokes)) << text;
  Ink ink;
  for (const support::InkStroke& points : strokes) {
    Ink::Stroke stroke;
    for (const auto& [x, y, z] : points.points) {
      stroke.m_points.push_back({static_cast<uint16_t>(x), static_cast<uint16_t>(y)});
    }
    ink.m_strokes.push_back(std::move(stroke));
  }
  return ink;
}

// One stroke.
inline vector<tagPoint> ReadPoints(std::string_view text) {
  const Ink ink = ReadInk(text);
  return ink.m_strokes.empty() ? vector<tagPoint>() : ink.m_strokes[0].m_points;
}

inline std::string Write(const tagPoint& point) { return std::to_string(point.x) + "," + std::to_string(point.y); }
// Must stand before the list template, which finds overloads for plain integers only if they are
// declared ahead of it.
inline std::string Write(uint32_t number) { return std::to_string(number); }

// The items with a blank between them.
template <typename T>
std::string Write(const vector<T>& items) {
  std::string text;
  for (const T& item : items) text += (text.empty() ? "" : " ") + Write(item);
  return text;
}

// The strokes, then the shapes: "0,0 9,9|5,5 dot:3,4 line:0,2 90,2".
inline std::string Write(const Ink& ink) {
  std::string text;
  for (const Ink::Stroke& stroke : ink.m_strokes) text += (text.empty() ? "" : "|") + Write(stroke.m_points);
  for (const Shape& shape : ink.m_shapes) {
    text += (text.empty() ? "" : " ") + std::string(shape.m_type == Shape::kDot ? "dot:" : "line:");
    text += Write(shape.m_points);
  }
  return text;
}

}  // namespace SCRB
