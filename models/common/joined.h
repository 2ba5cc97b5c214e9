#pragma once

#include <map>
#include <string>
#include <vector>

#include "common/ink_file.h"

namespace models {

// Where the hershey-fonts-data package puts the font of joined letters.
inline constexpr const char* kScriptFont = "/usr/share/hershey-fonts/scripts.jhf";

// A word as the pen wrote it. Its points stand in a row; one with y = -1 is a pen lift, as are the first and the last.
struct JoinedWord {
  struct Range {
    int first;
    int last;
  };
  std::vector<InkPoint> points;
  std::vector<Range> letters;  // where each letter's body lies; dots and bars come after the word
  int baseline = 0;
  int x_height = 0;
};
// Its points without the pen lifts.
std::vector<InkStroke> StrokesOf(const JoinedWord& word);

// Writes words whose letters are joined but for a capital at their beginning. Dots of i and j, bars of t and f and the
// second stroke of x follow the word.
//
//   JoinedPen pen;
//   if (pen.ReadFont(kScriptFont)) word = pen.Write("flute", {.x_height = 90});
class JoinedPen {
 public:
  struct Style {
    double x_height = 90;  // the coarse font needs 81 or more to look round
    double step = 5;       // between points
    double lean = 0;       // x per unit of height
    int left = 100;        // of the word's first point
    int baseline = 600;
    unsigned number = 0;  // chooses other samples
    double gap = 0;       // between letters, more than usual
    bool hangs = false;   // joins swing down to the base line instead of going straight
    bool over = false;    // apostrophes stand over the join and leave no room between the letters
  };

  // A stroke font in Hershey's form, of ASCII from the blank on. False when it isn't there or has no small letters.
  bool ReadFont(const std::string& path);
  // Adds samples of single letters, brought to one line by the kind of the letter.
  void AddLetters(const std::vector<InkSample>& samples);

  // Digits and signs, drawn on the grid of ink/. They are never joined; behind letters they come last of all.
  void AddSigns(const std::vector<InkSample>& samples);

  // Accented letters, in Latin-1: the marks of these samples, drawn on the same grid, over the pen's own letters. Those
  // that are no letter with a mark are taken as they are. The pen has its other letters already.
  void AddAccented(const std::vector<InkSample>& samples);

  bool CanWrite(const std::string& text) const;
  JoinedWord Write(const std::string& text, const Style& style) const;

 private:
  struct Point {
    double x;
    double y;  // upward from the baseline; a small letter is 1 high
  };
  using Line = std::vector<Point>;
  struct Letter {
    Line body;
    std::vector<Line> apart;  // strokes of what isn't joined to its neighbours
    std::vector<Line> late;
    double width;  // where the next letter begins
  };
  std::map<char, std::vector<Letter>> letters_;
  bool rounds_corners_ = false;
};

}  // namespace models
