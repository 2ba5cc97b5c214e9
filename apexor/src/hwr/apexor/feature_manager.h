// Character features: numbers measured on an ink, of which the models that tell look-alikes apart are fed. Most lie
// between -1000 and 1000. A template set names each feature by its id, with the parameters for it:
//
//   int32_t value = 0;
//   ResultCode result = FeatureManager::Run(featureSet, ink, stroke, &value);
//
// A feature is a function without state; a new one is a declaration in character_features.h and a row in the table of
// feature_manager.cc.
#pragma once

#include "apexor/ink.h"
#include "hwr/apexor/feature_set.h"

namespace SCRB {

struct Feature {
  // Measures the ink, or one stroke of it (0xFFFF: none). On failure the value means nothing. Some features succeed
  // without writing: the value of the feature before them stays, and the models count on that.
  using Measure = ResultCode (*)(const Ink& ink, const FeatureParam& param, uint16_t stroke, int32_t* value);

  uint32_t id;
  uint16_t pointCount;  // points that the feature wants from its search block; 0: it doesn't search
  Measure Run;          // null: the id is reserved
};

class FeatureManager {
 public:
  // The number of listed ids, reserved ones included, and the id at a position of that list.
  static ResultCode GetFeatureSize(int32_t* size);
  static ResultCode GetFeatureID(uint32_t index, uint32_t* id);

  // kOutOfRange for an id without a feature.
  static ResultCode GetObject(uint32_t id, const Feature** feature);
  static ResultCode GetPointSize(uint32_t id, uint16_t* count);
  static ResultCode Run(const FeatureSet& set, const Ink& ink, uint16_t stroke, int32_t* value);
};

}  // namespace SCRB
