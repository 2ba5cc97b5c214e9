// Feature points: the characteristic points of a stroke (start, peaks, crossings, the neck of a loop) between which the
// character features measure. A template says which ones it wants in a SearchPoint; the manager answers one point index
// per item:
//
//   vector<FeaturePoint::Result> found;
//   ResultCode result = FeaturePointManager::GetInstance()->Run(&stroke, &search, &found);
//   if (Failed(result)) ...               // a search found nothing
//   stroke.m_points[found[0].index] ...   // always a point of the stroke, or 0xFFFF when a kind had no hit
//
// The searches keep no state, so one instance serves every stroke.
#pragma once

#include <cstdint>

#include "apexor/ink.h"
#include "hwr/apexor/feature_set.h"

namespace SCRB {

// One kind of search.
class FeaturePoint : public Object {
 public:
  struct Result {
    uint16_t index;  // of the point in the stroke
    int32_t value;   // its coordinate for the kinds Interior and CoordMinMax, else 0
  };

  // Appends the hits to `results`. There is at least one point. kNotFound: no hit.
  virtual ResultCode Run(const vector<tagPoint>* points, uint32_t param, vector<Result>* results) const = 0;
};

// Answers what a template's SearchPoint asks for. Its items name
//   kind: of feature point, 1 to 12
//   mode: which hit to take: 0 = number `index`, 1 = first, 2 = last, 3 = largest value, 4 = smallest value, 5 = first
//         at point `index` or later
// Items of one kind share the parameter of the first.
class FeaturePointManager : public Object {
 public:
  static FeaturePointManager* GetInstance();

  // kOutOfRange: no such kind.
  ResultCode GetObject(uint32_t kind, const FeaturePoint** out) const;

  // All hits of one kind.
  ResultCode Run(uint16_t kind, const vector<tagPoint>* points, uint32_t param,
                 vector<FeaturePoint::Result>* results) const;

  // One hit per used item of `search`; the first and the last point when the first item's kind is 1.
  ResultCode Run(const Ink::Stroke* stroke, const SearchPoint* search, vector<FeaturePoint::Result>* results) const;

  // Picks one of a kind's hits as the item asks. 0xFFFF when there are no hits.
  ResultCode ComputeIndex(const SearchPoint::Item* item, const vector<tagPoint>* points,
                          const vector<FeaturePoint::Result>* hits, uint16_t* index) const;
};

}  // namespace SCRB
