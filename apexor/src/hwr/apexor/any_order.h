#pragma once

#include "hwr/apexor/classifier.h"
#include "hwr/apexor/lane_warping.h"

namespace SCRB {

// More strokes have too many orders.
inline constexpr uint32_t kMostOrdered = 8;

// Each stroke backwards.
PackedInk Reverse(const PackedInk& ink);

// The distance of each stroke of an ink from each stroke of a template.
using StrokeDistances = uint32_t[kMostOrdered][kMostOrdered];

// The least sum of distances when each stroke of the ink stands for another stroke of the template. `order`, if there
// is one, gets the ink's stroke for each of the template's.
uint32_t PairStrokes(const StrokeDistances& distances, uint32_t strokes, uint8_t* order = nullptr);

// Finds the nearest templates whose strokes are those of the ink in any order and direction. It does the work of both
// passes: a few points of each stroke tell which templates are worth an exact comparison.
class AnyOrder : public Classifier {
 public:
  using Classifier::Classifier;

  // Whether the script is written so and the ink has no more strokes than can be ordered. Other ink goes the usual way.
  static bool Takes(const Context& context, const Ink& ink);

  ResultCode Run(Ink* ink) override;

 private:
  bool MakeSketches(const MatchTable& table);
  // Puts rough distances of the first templates with as many strokes into m_estimates.
  void Estimate(const PackedInk& ink, uint32_t count);
  // Puts the distances of all pairs of a stroke of the ink and one of the results' into m_distances.
  bool Measure(const PackedInk& ink, const MatchTable& table, const vector<TemplateDistance>& results);

  uint32_t m_version = 0;  // of the table that the sketches were made of
  vector<uint8_t> m_sketches;
  uint32_t m_firstSketches[kMostOrdered + 1] = {};  // by number of strokes
  vector<uint32_t> m_estimates;

  LaneWarping m_warping;
  vector<uint32_t> m_ids;        // of the strokes to compare
  vector<uint8_t> m_isListed;    // whether m_ids has an id; all unset outside of Measure
  vector<uint32_t> m_backwards;  // distances by id
  vector<uint32_t> m_distances;  // by stroke of the ink and id
};

}  // namespace SCRB
