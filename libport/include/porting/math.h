#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

namespace kavrin {

// The number value / scale. To shear x by y: (x * 1000 + value * y * 1000 / scale) / 1000, in 64 bits.
struct Float {
  int32_t value;
  int32_t scale;
};

// The nearest 32-bit value.
constexpr int32_t ClampToInt32(int64_t value) {
  return static_cast<int32_t>(
      std::clamp<int64_t>(value, std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max()));
}

// Integer geometry over the C math library. Angles of integers are whole degrees, those of floats radians. Integer
// results are cut toward zero, so Sin(30) is 499 thousandths; callers' thresholds are tuned to that.
class Math {
 public:
  // The z component of (P1 - P3) x (P2 - P3); wraps beyond 32 bits.
  static constexpr int32_t CrossProduct(int32_t x1, int32_t y1, int32_t x2, int32_t y2, int32_t x3, int32_t y3) {
    const auto minus = [](int32_t a, int32_t b) { return static_cast<uint32_t>(a) - static_cast<uint32_t>(b); };
    return static_cast<int32_t>(minus(x1, x3) * minus(y2, y3) - minus(y1, y3) * minus(x2, x3));
  }

  static int32_t Atan2(int32_t y, int32_t x) { return Truncate(std::atan2(double(y), double(x)) * 180.0 / kPi); }
  static float Atan2(float y, float x) { return static_cast<float>(std::atan2(double{y}, double{x})); }

  // Thousandths; a tangent beyond 32 bits gives the nearest int32_t.
  static Float Tan(int32_t degrees) { return Thousandths(std::tan(Radians(degrees))); }
  static Float Cos(int32_t degrees) { return Thousandths(std::cos(Radians(degrees))); }
  static Float Sin(int32_t degrees) { return Thousandths(std::sin(Radians(degrees))); }
  static float Cos(float radians) { return static_cast<float>(std::cos(double{radians})); }

  static float Floor(float x) { return std::floor(x); }
  static float Ceil(float x) { return std::ceil(x); }
  static float Log(float x) { return static_cast<float>(std::log(double{x})); }
  static float Exp(float x) { return static_cast<float>(std::exp(double{x})); }
  static float Sqrt(float x) { return static_cast<float>(std::sqrt(double{x})); }
  static double Log(double x) { return std::log(x); }
  static double Exp(double x) { return std::exp(x); }
  static double Sqrt(double x) { return std::sqrt(x); }

  // Rounded to the nearest integer; 0 for a negative n.
  static int32_t Sqrt(int32_t n) { return n < 0 ? 0 : Truncate(std::sqrt(static_cast<double>(n)) + 0.5); }
  static int32_t Hypot(int32_t a, int32_t b) {
    return Truncate(std::hypot(static_cast<double>(a), static_cast<double>(b)) + 0.5);
  }

 private:
  // Eight decimals, a little below pi: some results depend on it.
  static constexpr double kPi = 3.14159265;

  static double Radians(int32_t degrees) { return degrees * kPi / 180.0; }
  static Float Thousandths(double x) { return {Truncate(x * 1000.0), 1000}; }

  static int32_t Truncate(double x) {
    constexpr int32_t kMin = std::numeric_limits<int32_t>::min();
    constexpr int32_t kMax = std::numeric_limits<int32_t>::max();
    if (x >= kMax) return kMax;
    return x <= kMin ? kMin : static_cast<int32_t>(x);
  }
};

}  // namespace kavrin
