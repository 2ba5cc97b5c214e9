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
  // Fills m_scored with the nearest templates within the cut-off, so many at most, nearest first.
  ResultCode Score(const Ink& ink, const Templates& templates, uint32_t wanted);
  // Leaves the nearest ones in m_scored, in order.
  void TakeNearest(uint32_t limit, uint32_t wanted);
  // Whether a first pass has selected the templates. Its distances don't count.
  bool IsSelected() const { return m_pContext->m_value.pre_classifier != 0; }
  // Makes racers of the packed templates. At least `wanted` of them, if there are so many, are the likely ones.
  bool LineUp(const Templates& templates, uint64_t wanted, std::span<TemplateDistance>* likely,
              std::span<TemplateDistance>* others);
  // Answers those that end within the limit. False without memory.
  bool Race(const PackedInk& ink, const MatchTable& table, uint32_t limit, std::span<TemplateDistance>* racers);
  // The racers' next strokes, each once. `ids` are the match table's, from that stroke of its first template on.
  std::span<uint32_t> ListStrokes(const uint32_t* ids, std::span<const TemplateDistance> racers);
  std::span<uint32_t> ListSingleStrokes(const uint32_t* ids, std::span<const TemplateDistance> racers);
  // Adds the strokes' distances to `distance`; beyond the limit it may stop short, at any value beyond.
  ResultCode AlignInPlace(const Ink& ink, const InkRO& model, uint32_t limit, uint32_t* distance);
  template <typename Points, typename Slopes>
  ResultCode AlignStroke(const Points& a, const Slopes& slopes, const Ink::Stroke& b, uint32_t limit,
                         uint32_t* distance);

  vector<TemplateDistance> m_racers;  // the packed templates on their way through the strokes
  vector<TemplateDistance> m_scored;

  LaneWarping m_warping;
  vector<uint32_t> m_strokes;    // ids of the strokes to compare with the ink's present one
  vector<uint32_t> m_distances;  // of these, by id
  vector<uint8_t> m_isListed;    // whether m_strokes has an id; all unset outside of ListStrokes

  vector<uint32_t> m_row;  // the latest row of a warping matrix
};

}  // namespace SCRB
