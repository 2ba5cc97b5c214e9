#pragma once

#include <sstream>
#include <string>

#include "apexor/ink.h"

// Inks as short texts, for tests: points are "x,y", strokes end at "|".
namespace SCRB {

inline vector<tagPoint> ReadPoints(const std::string& text) {
  vector<tagPoint> points;
  std::istringstream in(text);
  int x, y;
  char comma;
  while (in >> x >> comma >> y) points.push_back({static_cast<uint16_t>(x), static_cast<uint16_t>(y)});
  return points;
}

inline Ink ReadInk(const std::string& text) {
  Ink ink;
  std::istringstream in(text);
  for (std::string stroke; std::getline(in, stroke, '|');) ink.m_strokes.push_back({ReadPoints(stroke), {}});
  return ink;
}

inline std::string Write(const tagPoint& point) { return std::to_string(point.x) + "," + std::to_string(point.y); }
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
