// Whether letters have the heights and places that they should have beside their neighbours and on the line.
#pragma once

#include <span>

#include "recognizer/beam.h"
#include "recognizer/search.h"

namespace recognizer {

class PlaceCheck {
 public:
  // `columns` are the elements at the locations. All have to outlive it.
  PlaceCheck(const lowlevel::xrdata_type& xrdata, const lowlevel::rc_type& rc, const SearchSettings& settings,
             std::span<const int> columns);

  // What the last letter of a partial answer loses, which ends at a location.
  int Cost(const Partial& partial, int location) const;

 private:
  struct Placed {
    int top = 0, bottom = 0;            // of the box
    int band_top = 0, band_bottom = 0;  // of the body within
    int smallest = 0, largest = 0;
    int highest = 0, lowest = 0;
    bool known = false;
    int height() const { return bottom - top; }
  };
  bool Place(const Partial& partial, int letter, int from, int to, Placed* out) const;
  static int SizeCost(const Placed& previous, const Placed& current, bool halves);

  const lowlevel::xrdata_type& xrdata_;
  const lowlevel::rc_type& rc_;
  const SearchSettings& settings_;
  std::span<const int> columns_;
  int slope_;
  int double_height_ = 0;
  int line_ = 0;  // ten times the base line
  // A small letter on the line that was drawn, for the first one to be compared with.
  Placed model_;
};

}  // namespace recognizer
