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

  // Which new point is the nearest to each old one along the stroke, and the other way round. Points are numbered from
  // 0 without the marks.
  struct PointMaps {
    MutableArray<uint32_t> forward;
    MutableArray<uint32_t> inverse;
  };
  // For the last Run, if it changed its trace; else, and without memory, both are empty.
  PointMaps GetPointMaps() const;

 protected:
  // Strokes and how far each point is from the stroke's first one along its path, in tenths.
  class Paths {
   public:
    Paths(const Trace& trace, const Segment& strokes);

    // False without memory.
    bool complete() const { return complete_; }
    uint32_t size() const { return points_.strokes(); }
    const WritingPoints& points() const { return points_; }
    const int64_t* distances(uint32_t stroke) const { return distances_.begin() + points_.first(stroke); }
    int64_t length(uint32_t stroke) const {
      return points_[stroke].empty() ? 0 : distances(stroke)[points_[stroke].size() - 1];
    }

   private:
    WritingPoints points_;
    MutableArray<int64_t> distances_;
    bool complete_;
  };

  // Forgets the last Run. False without memory.
  bool Start(const Paths& paths) {
    old_trace_.Clear();
    bins_.Clear();
    return paths.complete() && bins_.Reserve(paths.size());
  }
  // Fills the bins by the height of the writing's core. False for a rate below 1, for strokes of no length, and for too
  // many points.
  bool GetBinsByRate(const Paths& paths, int64_t rate);
  // Replaces the trace, from which the paths were taken.
  Result Resample(const Paths& paths, Trace& trace);

 private:
  bool GetBinsByHistogram(const Trace& trace, const Segment& strokes, const Paths& paths);
  bool GetBinsBySettingValue(const WritingPoints& points);

  // The number of new points for each stroke.
  MutableArray<int64_t> bins_;
  // What the last Run replaced. Its storage serves the next one.
  Trace old_trace_;
};

}  // namespace kavrin::hwr
