#pragma once

#include "hwr/apexor/classifier.h"
#include "hwr/apexor/lane_warping.h"

namespace SCRB {

// Scores the templates that the first pass left, or all matching ones when there was none. Each stroke is aligned with
// the ink's stroke of the same position: points may be matched several times, so that uneven speed of writing doesn't
// count, and a pair weighs more the further its directions differ.
//
// Only the templates that can still become candidates are kept, and whatever can't get there is dropped on the way.
// When the best match goes on to post-classification, which looks through the whole list, all templates within the
// cut-off are scored and kept.
class DynamicTimeWarping : public Classifier {
 public:
  using Classifier::Classifier;

  ResultCode Run(Ink* ink) override;
  ResultCode ComputeDistance(const StrokeRO& stroke, const QSlopeRO& slopes, const Ink::Stroke& ink,
                             uint32_t* distance) override;
  ResultCode ComputeDistance(const Ink::Stroke& a, const Ink::Stroke& b, uint32_t* distance) override;
  // 0xFFFFFFFF when the numbers of strokes differ.
  ResultCode ComputeDistance(const Ink& a, const Ink& b, uint32_t* distance) override;

 private:
  class FallingLimit;
  ResultCode Score(const Ink& ink, const Templates& templates, FallingLimit* limit);
  // Scores m_racers and empties it. False without memory.
  bool Race(const PackedInk& ink, const MatchTable& table, FallingLimit* limit);
  // Adds the strokes' distances to `distance`; beyond the limit it may stop short, at any value beyond.
  ResultCode AlignInPlace(const Ink& ink, const InkRO& model, uint32_t limit, uint32_t* distance);
  template <typename Points, typename Slopes>
  ResultCode AlignStroke(const Points& a, const Slopes& slopes, const Ink::Stroke& b, uint32_t limit,
                         uint32_t* distance);

  // A packed template on its way through the strokes.
  struct Racer {
    TemplateDistance* result;
    const uint32_t* strokes;  // ids in the match table
    uint32_t distance;
    uint32_t task;  // of the present stroke
  };
  vector<Racer> m_racers;
  LaneWarping m_warping;
  vector<LaneWarping::Task> m_tasks;
  vector<uint32_t> m_taskOfStroke;  // by id; all unset between two strokes of the ink

  vector<uint32_t> m_row;             // the latest row of a warping matrix
  vector<TemplateDistance> m_before;  // the results as the run found them
};

}  // namespace SCRB
