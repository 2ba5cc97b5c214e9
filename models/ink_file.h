#pragma once

#include <string>
#include <vector>

// Ink as text: a sample a line, "text TAB writer TAB strokes". ` | ` parts strokes, a blank parts points, a point is
// x,y. Lines that begin with "#" are comments, unless a TAB follows.
namespace models {

struct InkPoint {
  int x;
  int y;
};
using InkStroke = std::vector<InkPoint>;

struct InkSample {
  std::u16string text;
  std::string writer;
  std::vector<InkStroke> strokes;
};

// Appends the samples of a file, or of every ".ink" file of a folder in the order of their names. False, with a message
// on standard error, when there is nothing to read or a line can't be understood.
bool ReadInk(const std::string& path, std::vector<InkSample>* samples);

std::u16string ToUtf16(const std::string& text);
std::string ToUtf8(const std::u16string& text);

}  // namespace models
