// A word's ink as recognition sees it.
//
//   WordInk ink;
//   ink.points = {{0, kPenLift}, ..., {0, kPenLift}};
//   if (ink.Analyse(lowlevel::kEnglish)) answers = Search(ink.string(), ink.rc(), settings);
#pragma once

#include <vector>

#include "lowlevel/types.h"

namespace recognizer {

class WordInk {
 public:
  WordInk();
  ~WordInk();
  WordInk(const WordInk&) = delete;
  WordInk& operator=(const WordInk&) = delete;

  // Sets the points upright, and finds the string. False when there is none.
  bool Analyse(int language);

  const lowlevel::xrdata_type& string() const { return string_; }
  const lowlevel::rc_type& rc() const { return rc_; }

  // Strokes end with a pen lift, and one stands before the first.
  std::vector<lowlevel::PS_point_type> points;

 private:
  lowlevel::rc_type rc_ = {};
  lowlevel::xrdata_type string_ = {};
};

}  // namespace recognizer
