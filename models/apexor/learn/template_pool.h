#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <utility>
#include <vector>

#include "apexor/learn/sample.h"
#include "hwr/apexor/any_order.h"

namespace models {

inline constexpr uint32_t kMostPoints = SCRB::kMaxPackedPoints;

// The xs of an ink's points, the ys from kMostPoints on.
using Places = std::array<float, size_t{2} * kMostPoints>;

// A template whose points can be moved.
struct LearntTemplate {
  char16_t letter = 0;
  uint32_t type = 0;
  uint32_t strokes = 0;
  std::array<uint8_t, kMostPoints> sizes = {};  // of the strokes, in points
  Places places = {};
  std::vector<SCRB::tagPoint> dots;

  // How it moved so far: means of the pushes and of their squares.
  int steps = 0;
  Places pushes = {};
  Places squares = {};
};

// The templates that compete for the samples. Distances are the engine's own.
class TemplatePool {
 public:
  static constexpr uint32_t kAllTypes = 0;

  // In any order, strokes are compared with those that they are nearest to, written forwards or backwards.
  explicit TemplatePool(bool any_order) : any_order_(any_order) {}

  void Add(const Sample& sample);
  void Add(LearntTemplate learnt) { templates_.push_back(std::move(learnt)); }
  // Call it after adding and before the rest.
  void Index();

  const std::vector<LearntTemplate>& templates() const { return templates_; }
  LearntTemplate& at(uint32_t i) { return templates_[i]; }

  // Templates with as many strokes, by their places in templates().
  const std::vector<uint32_t>& Find(uint32_t type, uint32_t strokes) const;
  // The distance of each of these.
  void Measure(const SCRB::PackedInk& ink, const std::vector<uint32_t>& list, std::vector<uint32_t>* distances) const;
  // Calls visit(point of the template, point of the ink, weight) for all points that are compared with each other.
  template <typename Visit>
  void Follow(uint32_t i, const SCRB::PackedInk& ink, const Visit& visit) const;

  // Call it when a template was moved.
  void Update(uint32_t i);

 private:
  SCRB::PackedPoint* stroke(uint32_t i, uint32_t k) { return &points_[(first_[i] + k) * kMostPoints]; }
  const SCRB::PackedPoint* stroke(uint32_t i, uint32_t k) const { return &points_[(first_[i] + k) * kMostPoints]; }
  // Adds the distance of a stroke of the ink from the listed templates' stroke `k`.
  void Align(const SCRB::InkColumns& columns, const std::vector<uint32_t>& list, uint32_t k, uint32_t* distances) const;
  bool IsAnyOrder(const SCRB::PackedInk& ink) const { return any_order_ && ink.strokes <= SCRB::kMostOrdered; }
  // The ink's points in the order in which the template has their strokes.
  std::array<uint8_t, kMostPoints> Arrange(uint32_t i, const SCRB::PackedInk& ink, SCRB::PackedInk* arranged) const;
  struct Step {
    uint8_t row, column;
    float weight;
  };
  // The warping path between a stroke and that of the ink that begins at a point; its last step first.
  static void FindPath(const SCRB::PackedPoint* points, uint32_t size, const SCRB::PackedInk& ink, uint32_t from,
                       uint32_t count, std::vector<Step>* path);

  bool any_order_;
  std::vector<LearntTemplate> templates_;
  std::vector<uint32_t> first_;                                           // stroke of each template
  std::vector<SCRB::PackedPoint> points_;                                 // kMostPoints a stroke
  std::map<std::pair<uint32_t, uint32_t>, std::vector<uint32_t>> lists_;  // by type and number of strokes
};

template <typename Visit>
void TemplatePool::Follow(uint32_t i, const SCRB::PackedInk& ink, const Visit& visit) const {
  SCRB::PackedInk arranged = ink;
  const std::array<uint8_t, kMostPoints> points = Arrange(i, ink, &arranged);
  std::vector<Step> path;
  uint32_t at = 0;
  uint32_t from = 0;
  for (uint32_t k = 0; k < ink.strokes; ++k) {
    const uint32_t size = templates_[i].sizes[k];
    FindPath(stroke(i, k), size, arranged, from, arranged.stroke_sizes[k], &path);
    for (const Step& step : path) visit(at + step.row, points[from + step.column], step.weight);
    at += size;
    from += arranged.stroke_sizes[k];
  }
}

}  // namespace models
