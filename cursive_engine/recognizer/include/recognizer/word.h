// A word's ink as recognition sees it.
//
//   WordInk ink;
//   ink.points = PointsOf(strokes, Frame(strokes));
//   if (ink.Analyse(lowlevel::kEnglish)) answers = Search(ink.string(), ink.rc(), settings);
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "lowlevel/types.h"
#include "recognizer/strokes.h"

namespace recognizer {

// What the words around it tell of the line, in the units of the points. 0 for what isn't known.
struct ExpectedLine {
  int height = 0;  // of small letters
  int baseline = 0;
  int slant = 0;      // x per 100 units of height
  bool sure = false;  // somebody has drawn it
};

// 64 bits, as differences of coordinates may not fit in 32.
struct Box {
  int64_t left = INT32_MAX, top = INT32_MAX, right = INT32_MIN, bottom = INT32_MIN;
};
Box BoxOf(const Strokes& strokes);

// How the analysis takes a word: moved to the origin, and made smaller when it is too large.
class Frame {
 public:
  explicit Frame(const Strokes& word);
  double scale() const;
  double PlaceY(double y) const;
  lowlevel::PS_point_type Place(const StrokePoint& p) const;

 private:
  Box box_;
  int64_t size_;
};

// With pen lifts.
std::vector<lowlevel::PS_point_type> PointsOf(const Strokes& word, const Frame& frame);

class WordInk {
 public:
  WordInk();
  ~WordInk();
  WordInk(const WordInk&) = delete;
  WordInk& operator=(const WordInk&) = delete;

  // Sets the points upright, and finds the string. False when there is none, or once `stop` answers true. Throws
  // std::bad_alloc.
  bool Analyse(int language, const ExpectedLine& line = {}, const std::function<bool()>* stop = nullptr);

  // How surely words end behind each stroke, as CutWord::gaps. The search may then find more words than one.
  void MarkGaps(const std::vector<int>& gaps);

  void Swap(WordInk* other);

  const lowlevel::xrdata_type& string() const { return string_; }
  const lowlevel::rc_type& rc() const { return rc_; }

  // Strokes end with a pen lift, and one stands before the first.
  std::vector<lowlevel::PS_point_type> points;

 private:
  lowlevel::rc_type rc_ = {};
  lowlevel::xrdata_type string_ = {};
};

}  // namespace recognizer
