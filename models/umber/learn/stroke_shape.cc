/*
 * Turns ink into flat rows of numbers that learning can move, and back into ink. The engine's
 * features give a letter's strokes as byte points, which are laid out stroke after stroke as
 * floats, so that distances are summed and templates shift by fractions. Settling goes back
 * through bytes, because the engine's own ordering works on its feature records.
 */
#include "umber/learn/stroke_shape.h"

#include <algorithm>
#include <cmath>

#include "common/efeature.h"
#include "umber/template_writer.h"

namespace models {

namespace {

// The caller sets shape->strokes first, since it says how many features are read.
void Take(const umber::tagENGFEATURE* features, StrokeShape* shape) {
  float* to = shape->points.data();
  for (int i = 0; i < shape->strokes; ++i) {
    for (const umber::tagKAVPOINTB& p : features[i].ucPoints) {
      *to++ = p.x;
      *to++ = p.y;
    }
  }
}

}  // namespace

bool ShapeOf(umber::tagTemplate id, const std::vector<InkStroke>& strokes, StrokeShape* shape) {
  const std::vector<umber::tagENGFEATURE> features = FeaturesOf(id, strokes);
  shape->strokes = static_cast<int>(features.size());
  Take(features.data(), shape);
  // Without features, strokes is 0 and the points stay as they were.
  return !features.empty();
}

float Distance(const StrokeShape& a, const StrokeShape& b) {
  float distance = 0;
  for (int begin = 0; begin < a.size(); begin += StrokeShape::kStroke) {
    float sum = 0;
    for (int i = begin; i < begin + StrokeShape::kStroke; ++i) {
      const float difference = a.points[i] - b.points[i];
      sum += difference * difference;
    }
    // The cap is for each stroke, so one that is far off adds no more than kNoMatch.
    distance += std::min(sum / umber::kFeaturePoints, static_cast<float>(umber::kNoMatch));
  }
  return distance;
}

void Settle(umber::tagTemplate id, StrokeShape* shape) {
  umber::tagENGFEATURE features[umber::kMaxCharacterStrokes];
  const float* from = shape->points.data();
  // Learning leaves fractions: 41.6 becomes 42.
  const auto next = [&from] { return static_cast<uint8_t>(std::lround(*from++)); };
  for (int i = 0; i < shape->strokes; ++i) {
    for (umber::tagKAVPOINTB& p : features[i].ucPoints) {
      p.x = next();
      p.y = next();
    }
  }
  umber::SettleOrder(id, features, shape->strokes);
  Take(features, shape);
}

std::vector<InkStroke> ToStrokes(const StrokeShape& shape) {
  std::vector<InkStroke> strokes(shape.strokes);
  const float* from = shape.points.data();
  const auto next = [&from] { return static_cast<int>(std::lround(*from++)); };
  for (InkStroke& stroke : strokes) {
    for (int k = 0; k < umber::kFeaturePoints; ++k) {
      const int x = next();
      stroke.push_back({x, next()});
    }
  }
  return strokes;
}

}  // namespace models
