// Cuts ink into lines and words while it is written.
//
//   WordCutter cutter;
//   for (const auto& stroke : ink) cutter.Add(stroke);
//   cutter.Finish();
//   for (const CutWord& word : cutter.words()) ... word.strokes
//
// Small letters should be some 80 high; everything lies between 0 and kMost and y isn't 0. After Finish the next stroke
// begins new ink. Of the last four inks the cutter keeps how large and how wide the writer writes.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "recognizer/gapnet.h"
#include "recognizer/strokes.h"

namespace recognizer {

// From here on a gap surely parts words, and from -kSureGap down it surely doesn't.
inline constexpr int kSureGap = 95;

// A sensitivity in the middle, which pays no regard to earlier ink.
inline constexpr int kSteadyGaps = 6;

struct CutWord {
  std::vector<int> strokes;  // ascending, from 0 for the ink's first
  std::vector<int> gaps;     // behind each stroke: -100 to 100, how surely a word ends there; 0 where there is no gap
  std::vector<int> parts;    // which word each stroke would belong to, from 0, if words ended at all doubtful gaps
  int line = 0;              // from 0
  int left = 0;
  int right = 0;
  int line_y = 0;  // the middle of small letters
  int line_height = 0;
  int letter_width = 0;
  int slant = 0;          // x per 100 units of height, positive to the right
  int gap_ratio = 0;      // white among the letters, in percent
  bool sure_end = false;  // the gap behind it is far wider than it had to be
  bool open = false;      // more strokes may follow
  bool hyphen = false;    // its last stroke is a hyphen at the line's end
  bool measured = false;  // its line has enough letters to trust the measures
  bool taken = false;     // it stays as it is, whatever is written
};

class WordCutter {
 public:
  static constexpr int kMost = 32'000;

  struct Settings {
    int margin = 0;  // letters; when set, words are there after each stroke, and those near the end of a line are open
    int threshold = 0;  // how sure a gap has to be to part words, below 100; of words far too long any likely one does
    int sensitivity = 0;    // 1 to 10, the lower, the narrower a gap may be; 0 for the usual, which follows the writer
    int line_distance = 0;  // 0 when it isn't known
    int line_height = 80;
  };

  // For the ink that begins next.
  void set_settings(const Settings& settings) { settings_ = settings; }

  // False for strokes without points.
  bool Add(std::span<const StrokePoint> stroke);
  void Finish();

  const std::vector<CutWord>& words() const { return words_; }
  void Take(size_t word) { words_[word].taken = true; }

 private:
  friend class GapReader;  // of the program that trains the net

  struct Measures {
    int line_height = 0;
    int letter_width = 0;
    int pitch = 0;      // from letter to letter
    int gap_ratio = 0;  // white among the letters, in percent
    int slant = 0;
  };
  struct Stroke {
    int left, right, top, bottom;
    int middle;                 // mean height
    int body_left, body_right;  // without thin ends
    bool faint;                 // flat, or a dot
    int width() const { return right - left; }
    int height() const { return bottom - top; }
  };
  struct Gap {
    int start = 0, end = 0;  // of what lies between the bodies of strokes
    int empty = 0;           // of it without any ink
    int weighted = 0;        // thin ink counts in part
    int effective = 0;
    int answer = -100;
    bool ends_word = false;
    int centre() const { return (start + end) / 2; }
  };
  struct Line {
    int first_stroke = 0;
    size_t first_word = 0;
    std::vector<Stroke> strokes;
    std::vector<uint8_t> ink;  // how much there is in each column, and whether strokes have their bodies there
    std::vector<int> heights;  // where the line runs, for wider columns; 0 where nobody knows
    int left = 0, right = 0, body_left = 0, body_right = 0;
    int peaks = 0;
    std::vector<Gap> gaps;       // between its ends, which are the first and the last
    std::vector<Stroke> points;  // full stops and commas
  };

  void Begin();
  void NewLine();
  Stroke Measure(std::span<const StrokePoint> points);
  void MeasureSlant(std::span<const StrokePoint> points);
  bool BeginsLine(std::span<const StrokePoint> points, const Stroke& stroke) const;
  int LineAt(int x) const;
  std::vector<uint8_t> Draw(std::span<const StrokePoint> points, Stroke* stroke) const;
  void AddToLine(std::vector<uint8_t> ink, const Stroke& stroke);
  void FindGaps();
  void JoinMarks();
  void CountPeaks();
  void MeasureLine();
  void RateGaps();
  std::vector<GapFeatures> DescribeGaps() const;
  void Divide(size_t from, size_t to);
  void CutLine(bool ended, int margin);
  bool EndsInHyphen() const;

  int gap_ratio() const { return before_.gap_ratio > 0 ? (before_.gap_ratio + now_.gap_ratio) / 2 : now_.gap_ratio; }
  int peaks() const { return peaks_before_ + line_.peaks; }

  Settings settings_;
  std::vector<Measures> history_;  // of the last inks

  bool begun_ = false;
  std::vector<CutWord> words_;
  int strokes_ = 0;
  int lines_ = 0;
  Line line_;
  Measures now_;
  Measures before_;  // means over the lines before; 0 for none
  int peaks_before_ = 0;
  int64_t slant_x_ = 0, slant_y_ = 0;
  int64_t heights_ = 0;  // of strokes, and their number
  int height_count_ = 0;
  int mean_height_ = 0;
  int word_distance_ = 0;
};

}  // namespace recognizer
