// Each line is walked in small steps of one length, a window like a bell smooths these, and then it is walked in large
// ones. So it doesn't matter how many points the pen gave, nor where.
#include "recognizer/tidyink.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace recognizer {

namespace {

// Shares of the height of small letters.
constexpr double kDistance = 0.12;  // between points
constexpr double kSmallStep = kDistance / 4;
constexpr double kSmooth = 0.1;  // the deviation of the window

constexpr double kDeviation = kSmooth / kSmallStep;  // in steps
constexpr int kReach = 10;                           // three deviations

constexpr int kMostSteps = 8000;  // of a stroke; one far longer than letters are high gets longer ones
constexpr double kLargest = 1e9;  // no coordinate comes near the end of its 32 bits

struct Point {
  double x;
  double y;
};

double Distance(const Point& a, const Point& b) { return std::hypot(b.x - a.x, b.y - a.y); }

// Walks in steps of one length, near this one, from the first point to the last.
std::vector<Point> Walk(const std::vector<Point>& line, double step) {
  double length = 0;
  for (size_t i = 1; i < line.size(); ++i) length += Distance(line[i - 1], line[i]);
  if (length == 0) return {line[0]};
  const int steps = static_cast<int>(std::clamp(std::round(length / step), 1.0, double{kMostSteps}));
  step = length / steps;
  std::vector<Point> walked;
  double passed = 0;  // up to the point before i
  size_t i = 1;
  for (int k = 0; k < steps; ++k) {
    double part = Distance(line[i - 1], line[i]);
    while (i + 1 < line.size() && passed + part < k * step) {
      passed += part;
      ++i;
      part = Distance(line[i - 1], line[i]);
    }
    const double share = part > 0 ? std::min((k * step - passed) / part, 1.0) : 0;
    const Point &a = line[i - 1], &b = line[i];
    walked.push_back({a.x + (b.x - a.x) * share, a.y + (b.y - a.y) * share});
  }
  walked.push_back(line.back());
  return walked;
}

// The mean of the points around this one. Near the ends the window is narrower, so that they stay.
Point Smooth(const std::vector<Point>& steps, int at) {
  static const std::array<double, kReach + 1> kWeights = [] {
    std::array<double, kReach + 1> weights;
    for (int i = 0; i <= kReach; ++i) weights[i] = std::exp(-i * i / (2 * kDeviation * kDeviation));
    return weights;
  }();
  const int reach = std::min({kReach, at, static_cast<int>(steps.size()) - 1 - at});
  Point sum = steps[at];
  double all = 1;
  for (int i = 1; i <= reach; ++i) {
    const Point &a = steps[at - i], &b = steps[at + i];
    sum.x += kWeights[i] * (a.x + b.x);
    sum.y += kWeights[i] * (a.y + b.y);
    all += 2 * kWeights[i];
  }
  return {sum.x / all, sum.y / all};
}

}  // namespace

TidyInk::TidyInk(const Strokes& ink) : strokes(ink.size()) {
  const auto first = std::find_if(ink.begin(), ink.end(), [](const auto& stroke) { return !stroke.empty(); });
  if (first == ink.end()) return;
  origin_ = first->front();
  const double height = std::max(1.0, SmallLetterHeight(ink));
  double farthest = 1;
  for (const auto& stroke : ink) {
    for (const auto& [x, y] : stroke) {
      farthest = std::max(
          {farthest, std::abs(static_cast<double>(x) - origin_.x), std::abs(static_cast<double>(y) - origin_.y)});
    }
  }
  scale_ = std::min(kTidyHeight / height, kLargest / farthest);

  const double unit = height * scale_;
  for (size_t i = 0; i < ink.size(); ++i) {
    if (ink[i].empty()) continue;
    std::vector<Point> line;
    for (const auto& [x, y] : ink[i]) line.push_back({(static_cast<double>(x) - origin_.x) * scale_, Y(y)});
    const std::vector<Point> steps = Walk(line, kSmallStep * unit);
    line.clear();
    for (int k = 0; k < static_cast<int>(steps.size()); ++k) line.push_back(Smooth(steps, k));
    for (const auto& [x, y] : Walk(line, kDistance * unit)) {
      strokes[i].push_back({static_cast<int32_t>(std::lround(x)), static_cast<int32_t>(std::lround(y))});
    }
  }
}

}  // namespace recognizer
