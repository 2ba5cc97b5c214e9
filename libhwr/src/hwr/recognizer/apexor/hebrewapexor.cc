#include "hwr/recognizer/apexor/hebrewapexor.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "hwr/feature/baseline.h"
#include "hwr/feature/segmentbound.h"
#include "hwr/recognizer/apexor/cellrules.h"

namespace kavrin::hwr {

namespace {

// Where characters begin and end, in heights of the core zone from its top.
struct Place {
  std::u16string_view characters;
  double top;
  double bottom;
};
// A character in two rows is written in either way.
constexpr Place kPlaces[] = {
    {u"אבגדהוזחטכמםנסעפצרשת0123456789", 0, 1},
    {u"טלףץ0123456789", -0.8, 1},
    {u"ךןףץק", 0, 1.9},
    {u"י", 0, 0.45},
    {u",", 0.9, 1.3},
    {u".", 0.95, 1},
    {u"'\"", -0.1, 0.3},
    {u"!?()", -0.6, 1},
    {u"-", 0.5, 0.5},
};

// How far a character may miss its place for nothing, and the share of its score that each height beyond that costs.
constexpr double kTolerance = 0.15;
constexpr double kCost = 0.3;
constexpr double kMostCost = 0.5;

// How far a character's top and bottom are from where they should be. 0 for characters without a place.
double Distance(WideChar c, double top, double bottom) {
  double nearest = -1;
  for (const Place& place : kPlaces) {
    if (place.characters.find(c) == place.characters.npos) continue;
    const double distance = std::abs(top - place.top) + std::abs(bottom - place.bottom);
    if (nearest < 0 || distance < nearest) nearest = distance;
  }
  return std::max(nearest, 0.0);
}

}  // namespace

Result HebrewApexor::PostProcess(FeatureMap& features, const Segmentation::Cell& cell, Candidates& candidates) {
  if (candidates.empty()) return kSuccess;
  ApplyPenalty(cell, candidates);
  CheckStops(features, cell, candidates);
  const auto* bounds = features.Find<SegmentBound>();
  // A character on its own has no line.
  if (bounds == nullptr || bounds->size() == cell.strokes.size()) return kSuccess;
  const auto* zone = features.Find<BaseLine>();
  if (zone == nullptr || zone->bottom <= zone->top) return kSuccess;
  const double height = zone->Height();
  const double top = (cell.bound.top - zone->top) / height;
  const double bottom = (cell.bound.bottom - zone->top) / height;
  for (Candidate& candidate : candidates) {
    const double excess = std::max(0.0, Distance(candidate.text[0], top, bottom) - kTolerance);
    if (candidate.text[0] == u'!' && cell.strokes.size() != 2) Halve(&candidate.score);
    Lower(std::min(kCost * excess, kMostCost), &candidate.score);
  }
  SortByScore(candidates);
  return kSuccess;
}

}  // namespace kavrin::hwr
