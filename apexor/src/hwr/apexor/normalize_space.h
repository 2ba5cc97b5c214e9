#pragma once

#include "hwr/apexor/preprocessor.h"

// Bring every ink to a common frame, so that its points can be compared with a template's one by one.
namespace SCRB {

// Moves the ink's box to the origin and stretches it to the context's size. An axis that would be stretched far more
// than the other keeps its raw units: a dash stays flat.
class NormallizeSpace : public Preprocessor {
 public:
  using Preprocessor::Preprocessor;
  ResultCode Run(Ink* ink) override;

 private:
  // Where the ink lies in the writing area, in normalised units.
  void FillBox(const tagRect& bound, tagRect* box) const;
};

// Resamples the strokes to points evenly spaced along them. The strokes share the context's number of points in
// proportion to their city-block lengths; each gets at least two.
class NormallizeTimeSpace : public Preprocessor {
 public:
  using Preprocessor::Preprocessor;
  ResultCode Run(Ink* ink) override;

 private:
  void ShareOutPoints(const Ink& ink);
  // False without memory.
  bool ComputeLinearInterpolation(Ink::Stroke* stroke, uint32_t count, uint64_t length);

  // Kept between inks for their storage.
  struct Share {
    uint64_t length = 0;
    int64_t count = 0;
  };
  vector<Share> m_shares;  // one per stroke
  vector<tagPoint> m_resampled;
};

}  // namespace SCRB
