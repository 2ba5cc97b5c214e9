#pragma once

#include <limits>
#include <string>
#include <vector>

// Ink as text: a sample a line, "text TAB writer TAB strokes". ` | ` parts strokes, a blank parts points, a point is
// x,y. A fourth column may tell the strokes of each letter. Lines that begin with "#" are comments, unless a TAB
// follows.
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
  std::string letters = {};  // where each lies, in files that tell it: "J=0 e=1 f=5,6:0-37" by strokes and points
};

// Whether it's no ink but a template that a program has learnt: its writer is "=".
inline bool IsLearnt(const InkSample& sample) { return sample.writer == "="; }

// Appends the samples of a file, or of every ".ink" file of a folder in the order of their names. False, with a message
// on standard error, when there is nothing to read or a line can't be understood.
bool ReadInk(const std::string& path, std::vector<InkSample>* samples);
// Writes a file that ReadInk reads. A file that has these samples already stays untouched. False, with a message on
// standard error, when it can't be written.
bool WriteInk(const std::string& path, const std::vector<InkSample>& samples);

// Turned inside out where there are no points.
struct Box {
  int left = std::numeric_limits<int>::max();
  int top = std::numeric_limits<int>::max();
  int right = std::numeric_limits<int>::min();
  int bottom = std::numeric_limits<int>::min();
};
Box BoxOf(const std::vector<InkStroke>& strokes);

std::u16string ToUtf16(const std::string& text);
std::string ToUtf8(const std::u16string& text);

}  // namespace models
