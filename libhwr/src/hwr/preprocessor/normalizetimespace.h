#pragma once

#include "hwr/feature/writingpoints.h"
#include "hwr/preprocessor/preprocessor.h"

namespace kavrin::hwr {

// Takes the pen's speed and the device's sampling rate out of a trace: each stroke gets new points at even distances
// along its path, about eight to the height of the writing's core and at least two. Strokes of one point stay.
class NormalizeTimeSpace : public Preprocessor {
 public:
  static constexpr int kId = 3;
  // Far beyond any writing; later stages compare points with points.
  static constexpr int64_t kMaxPoints = 200000;

  NormalizeTimeSpace* Clone() const override { return new NormalizeTimeSpace(*this); }

  // kFailed, and the trace as it was, for ink that gives no measure: without points, of no length (unless each stroke
  // is one point) or too large to be drawn; also when it would need more than kMaxPoints.
  Result Run(Trace& trace) override;

  // Above 0 the number of points to spread over the whole trace by the strokes' lengths. A trace of no length then
  // stays as it is.
  int32_t setting_value = 0;
  // Rows of the writing's core, where they are known; equal values let Run find it in the ink.
  int32_t band_top = 0;
  int32_t band_bottom = 0;

  // Which new point is the nearest to each old one along the stroke, and the other way round, for the last Run that
  // changed its trace. Points are numbered from 0 without the marks.
  const MutableArray<uint32_t>& forward() const { return forward_; }
  const MutableArray<uint32_t>& inverse() const { return inverse_; }

 protected:
  void ClearMaps() {
    forward_.Clear();
    inverse_.Clear();
  }

  // The number of new points for each stroke.
  using Bins = MutableArray<int64_t>;

  // By the height of the writing's core. False for a rate below 1, for strokes of no length and for too many points.
  static bool GetBinsByRate(const WritingPoints& points, int64_t rate, Bins& bins);
  // Replaces the trace, from which the points were taken.
  Result Resample(const WritingPoints& points, const Bins& bins, Trace& trace);

 private:
  bool GetBinsByHistogram(const Trace& trace, const Segment& strokes, const WritingPoints& points, Bins& bins) const;
  bool GetBinsBySettingValue(const WritingPoints& points, Bins& bins) const;

  MutableArray<uint32_t> forward_;
  MutableArray<uint32_t> inverse_;
};

}  // namespace kavrin::hwr
