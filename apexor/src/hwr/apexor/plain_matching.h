/*
 * Ranks the templates by their distance to an ink. Run fills m_entries with the candidates and a
 * first distance from their dots, optionally thins them out with a cheap point-by-point
 * comparison, then adds an elastic matching distance stroke by stroke. Sort follows each of these
 * steps, orders the same table and drops what exceeds the cut-off, so later steps see only the
 * survivors.
 */
#pragma once

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

#include "hwr/apexor/context.h"
#include "hwr/apexor/point_cost.h"
#include "hwr/apexor/static_matching.h"
#include "hwr/apexor/template_matching_context.h"

// Both classifiers written the plain way: every step on every template, whole matrices, a sort after each step. The
// tests and the benchmark hold the shipped ones against it.
namespace SCRB {

// Keeps references to the context and its classifier context, so both must outlive it. The table
// and the matrix are reused between calls, so one object can't serve two threads at once.
class PlainMatching {
 public:
  explicit PlainMatching(Context* context) : m_context(*context), m_sets(*context->GetClassifierContext()) {}

  // All templates within the cut-offs, nearest first.
  std::vector<TemplateDistance> Run(const Ink& ink) {
    const Settings& settings = m_context.m_value;
    BuildInitTable(ink);
    if (settings.pre_classifier != 0) {
      // Templates with another number of strokes stand at kNoMatch. They have to fall to the
      // cut-off before the stroke loop, which indexes the template's strokes by the ink's.
      Sort(settings.static_cutoff);
      for (Entry& entry : m_entries) entry.distance += StaticDistance(ink, Model(entry));
      Sort(settings.static_cutoff);
      Sort(FindLikely(settings));
      // The dots and the static distance only choose the candidates here; without the
      // pre-classifier the dot distance stays in the result.
      for (Entry& entry : m_entries) entry.distance = 0;
    } else {
      Sort(settings.cutoff);
    }
    // From here on, equal distances are decided by the rank reached so far, no longer by set and
    // index.
    for (size_t i = 0; i < m_entries.size(); ++i) m_entries[i].order = static_cast<uint32_t>(i);
    for (uint32_t k = 0; k < ink.m_strokes.size(); ++k) {
      for (Entry& entry : m_entries) {
        entry.distance += StrokeDistance(Model(entry).strokes()[k], Model(entry).slope(k), ink.m_strokes[k]);
      }
      // Costs only add up, so a template over the cut-off can't come back and may go before the
      // remaining strokes are matched.
      Sort(settings.cutoff);
    }
    std::vector<TemplateDistance> results;
    for (const Entry& entry : m_entries) {
      results.push_back({entry.set, entry.index, static_cast<uint32_t>(entry.distance)});
    }
    return results;
  }

  // Dynamic time warping: a cell holds the cheapest way to pair the points up to row i of the
  // template and column j of the ink, coming from above, from the left or diagonally. Without
  // slopes, a template 0,0 10,0 against 0,0 4,0 10,0 gives the rows 0 4 14 and 10 6 4, so the
  // distance is 4.
  uint64_t StrokeDistance(const StrokeRO& a, const QSlopeRO& slopes, const Ink::Stroke& b) {
    const size_t rows = a.size();
    const size_t columns = b.m_points.size();
    // Without points there is no path, and the last cell's index would wrap below zero.
    if (rows == 0 || columns == 0) return TemplateDistance::kNoMatch;
    const bool weighted = !slopes.empty() && !b.m_slopes.empty();
    // The matrix only grows. Old values do no harm, as a cell is written before a later one reads
    // it.
    if (m_matrix.size() < rows * columns) m_matrix.resize(rows * columns);
    uint32_t* const matrix = m_matrix.data();
    for (size_t i = 0; i < rows; ++i) {
      for (size_t j = 0; j < columns; ++j) {
        uint32_t cost = Distance(a[i], b.m_points[j]);
        // Equal directions leave the cost as it is; codes 0 and 4 multiply it by 5, so a distance
        // of 6 costs 30.
        if (weighted) cost *= QSLOPE_COST_TABLE[slopes[i]][b.m_slopes[j]];
        uint32_t* cell = matrix + i * columns + j;
        if (i == 0 && j == 0) {
          *cell = cost;
        } else if (i == 0) {
          *cell = cost + cell[-1];
        } else if (j == 0) {
          *cell = cost + *(cell - columns);
        } else {
          *cell = cost + std::min(std::min(*(cell - columns), *(cell - columns - 1)), cell[-1]);
        }
      }
    }
    return matrix[rows * columns - 1];
  }

 private:
  struct Entry {
    uint16_t set, index;
    uint32_t order;  // decides between equal distances
    uint64_t distance;
  };

  static uint32_t Distance(tagPoint a, tagPoint b) {
    return static_cast<uint32_t>(std::abs(a.x - b.x) + std::abs(a.y - b.y));
  }
  const InkRO& Model(const Entry& entry) const { return m_sets.GetTemplateSets()[entry.set]->m_templates[entry.index]; }

  void BuildInitTable(const Ink& ink) {
    m_entries.clear();
    for (uint32_t set = 0; set < m_sets.GetTemplateSets().size(); ++set) {
      m_sets.GetTemplateSets()[set]->GetMatchList(m_context.m_charSet, &m_list);
      for (int32_t index : m_list) {
        // The order packs the set above the index, so set 2 and index 5 give 131077 and ties
        // follow the sets' sequence. It needs indexes below 65536.
        m_entries.push_back({static_cast<uint16_t>(set), static_cast<uint16_t>(index), set << 16 | index, 0});
        m_entries.back().distance = InitDistance(ink, Model(m_entries.back()));
      }
    }
  }

  // Dots are paired in the order they are listed, not by nearness, and a dot left over costs the
  // penalty. A template's dot shape counts with all its points but gives only its first as a
  // place: three ink dots against one such shape of two points cost one distance and two
  // penalties.
  uint64_t InitDistance(const Ink& ink, const InkRO& model) const {
    if (model.strokes().size() != ink.m_strokes.size()) return TemplateDistance::kNoMatch;
    if (ink.m_shapes.empty() && model.shapes().empty()) return 0;
    std::vector<tagPoint> mine, theirs;
    size_t theirCount = 0;
    for (const Shape& shape : ink.m_shapes) {
      if (shape.m_type == Shape::kDot) mine.push_back(shape.m_points[0]);
    }
    for (const ShapeRO shape : model.shapes()) {
      if (shape.type() != Shape::kDot) continue;
      theirs.push_back(shape[0]);
      theirCount += shape.size();
    }
    const uint64_t penalty = m_context.m_value.dot_penalty;
    const size_t pairs = std::min(mine.size(), theirCount);
    uint64_t distance = (std::max(mine.size(), theirCount) - pairs) * penalty;
    for (size_t i = 0; i < pairs; ++i) distance += i < theirs.size() ? Distance(mine[i], theirs[i]) : penalty;
    return distance;
  }

  // Compares the points in sequence across stroke borders: if the ink's first stroke has 22
  // points, the template's point 22 meets the first point of the ink's second stroke. Points that
  // either side has in excess cost nothing.
  static uint64_t StaticDistance(const Ink& ink, const InkRO& model) {
    uint64_t distance = 0;
    size_t stroke = 0;
    size_t point = 0;
    for (const StrokeRO points : model.strokes()) {
      for (uint32_t i = 0; i < points.size(); ++i) {
        // A loop and not a single test, so that empty strokes are passed over too.
        while (stroke < ink.m_strokes.size() && point == ink.m_strokes[stroke].m_points.size()) {
          ++stroke;
          point = 0;
        }
        if (stroke == ink.m_strokes.size()) return distance;
        distance += Distance(points[i], ink.m_strokes[stroke].m_points[point++]);
      }
    }
    return distance;
  }

  // Turns the sorted distances into a tighter cut-off, which Run hands to the next Sort.
  int32_t FindLikely(const Settings& settings) const {
    vector<TemplateDistance> results;
    for (const Entry& entry : m_entries) results.push_back({.distance = static_cast<uint32_t>(entry.distance)});
    return static_cast<int32_t>(Classifier::FindLikely(results, static_cast<uint32_t>(settings.static_cutoff),
                                                       StaticMatching::CountLikely(settings)));
  }

  // The order settles ties, which std::sort alone would leave open. A distance equal to the
  // cut-off stays: of 20, 30 and 31, a cut-off of 30 drops only 31. A negative cut-off turns into
  // a huge unsigned number and drops nothing.
  void Sort(int32_t cutoff) {
    std::sort(m_entries.begin(), m_entries.end(), [](const Entry& a, const Entry& b) {
      return a.distance != b.distance ? a.distance < b.distance : a.order < b.order;
    });
    while (!m_entries.empty() && m_entries.back().distance > static_cast<uint64_t>(cutoff)) m_entries.pop_back();
  }

  Context& m_context;
  TemplateMatchingContext& m_sets;
  vector<int32_t> m_list;
  std::vector<Entry> m_entries;
  std::vector<uint32_t> m_matrix;
};

}  // namespace SCRB
