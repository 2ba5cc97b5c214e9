/*
 * Turns a trajectory into low-frequency cosine coefficients whose size doesn't depend on that of
 * the writing. Points are centred, scaled and thinned out, then 32 samples are taken along the
 * way, and x, y and z are transformed separately and divided by one common norm. The resampling
 * needs at least two kept points, because it divides by the length of the way and of its pieces.
 * The arithmetic is in integers, and the place where a product is cut off is part of the result.
 */
#include "lowlevel/dct.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "lowlevel/base.h"

namespace lowlevel {
namespace {

constexpr int kSamples = 32;
constexpr int kShift = 4;         // of the coefficients of 32 samples
constexpr int kSmallCurve = 400;  // points for which the stack serves

using Vector = std::array<int32_t, 3>;  // x, y, z

// The first point has zero step, length and way. Later ones are kept only with a length above 255,
// so Repar3D can divide by it.
struct CurvePoint {
  Vector at;
  Vector step;  // from the point before
  int32_t length;
  int32_t way;  // from the beginning
};

// Numbers below 2^53 are whole in floating point, which is faster here and gives the same roots and quotients.
int32_t SQRT32(uint32_t n) { return static_cast<int32_t>(std::sqrt(static_cast<double>(n))); }
int32_t Divide(int64_t a, int64_t b) { return static_cast<int32_t>(static_cast<double>(a) / static_cast<double>(b)); }

// a / b with 24 binary places. What comes out even is one place short of it, as trained nets know it.
uint32_t DivFix24(int32_t a, int32_t b) {
  // Needs a >= 0, b > 0 and a quotient below 256, which fills the top byte. 1 / 2 gives 8388607
  // rather than 8388608, but 1 / 1 has no rest and gives exactly 1 << 24.
  const uint64_t rest = static_cast<uint64_t>(a % b);
  const uint64_t fraction = rest ? ((rest << 24) - 1) / static_cast<uint64_t>(b) : 0;
  return (static_cast<uint32_t>(a / b) << 24) + static_cast<uint32_t>(fraction);
}

// Up to 65536 the middle 16 bits of the factor serve at once and its lowest byte is dropped;
// larger values go byte by byte. Cuts go downwards: 100 times the 8388607 of one half gives 100 *
// 32767 >> 16 = 49.
int32_t IMulByFix24(int32_t v, uint32_t factor) {
  const int64_t value = v;
  const auto byte = [&](int shift) { return static_cast<int64_t>(factor >> shift & 0xFF); };
  const int64_t part = v <= 65536 ? value * (factor >> 8 & 0xFFFF) >> 16
                                  : (value * byte(16) >> 8) + (value * byte(8) >> 16) + (value * byte(0) >> 24);
  return static_cast<int32_t>(part + value * byte(24));
}

// The curve in a square of +-16384, without points that lie together. Answers how many there are.
int TraceToOdata3D(CurvePoint* curve, const _3DPOINT* points, int n) {
  Vector least = {INT32_MAX, INT32_MAX, INT32_MAX}, most = {INT32_MIN, INT32_MIN, INT32_MIN};
  int end = 0;
  for (; end < n; ++end) {
    const _3DPOINT& p = points[end];
    // A single lift is passed over, which joins the strokes by a straight piece; two in a row end
    // the curve.
    if (p.y == -1) {
      if (end + 1 < n && points[end + 1].y == -1) break;
      continue;
    }
    const Vector v = {p.x * 1024, p.y * 1024, p.z * 1024};
    for (int i = 0; i < 3; ++i) {
      least[i] = std::min(least[i], v[i]);
      most[i] = std::max(most[i], v[i]);
    }
  }
  if (least[0] > most[0]) return 0;
  const auto extent = [&](int i) { return static_cast<int64_t>(most[i]) - least[i]; };
  const int64_t size = std::max(extent(0), extent(1));
  // Coordinates are multiplied by 1024 here, so this turns away curves less than 4 units both wide
  // and high.
  if (size < 4096) return 0;
  int count = 0;
  for (int k = 0; k < end; ++k) {
    const _3DPOINT& p = points[k];
    if (p.y == -1) continue;
    const int64_t raw[3] = {p.x * 1024, p.y * 1024, p.z * 1024};
    CurvePoint& to = curve[count];
    to = {};
    for (int i = 0; i < 3; ++i) {
      const int64_t centre = (static_cast<int64_t>(least[i]) + most[i]) / 2;
      // x and y share one unit, which keeps the proportions; z has its own, at least 1 for a
      // constant z. With 100 units of width the unit is 100, and the right edge comes to 51200 *
      // 32 / 100 = 16384.
      const int64_t unit = i < 2 ? size / 1024 : std::max<int64_t>(extent(i) / 1024, 1);
      to.at[i] = Divide((raw[i] - centre) * 32, unit);
    }
    if (count) {
      const CurvePoint& from = curve[count - 1];
      // Steps reach 32768 at most, so three squares add up to no more than 3 * 2^30: too much for
      // a signed sum, but not for this one.
      uint32_t square = 0;
      for (int i = 0; i < 3; ++i) {
        to.step[i] = to.at[i] - from.at[i];
        square += static_cast<uint32_t>(to.step[i] * int64_t{to.step[i]});
      }
      to.length = SQRT32(square);
      to.way = from.way + to.length;
      // The slot isn't counted, so the next point overwrites it and is measured from the same
      // predecessor. Short steps thus add up until one is long enough.
      if (to.length <= 255) continue;
    }
    ++count;
  }
  return count;
}

// 32 points of equal distance along the curve.
void Repar3D(const CurvePoint* curve, int count, Vector* samples) {
  // The step is rounded down and scale makes up for it. A way of 1000 gives steps of 32, 992 in
  // all; sample 30 then lies at 967 instead of 960.
  const int32_t total = curve[count - 1].way, step = total / (kSamples - 1);
  const uint32_t scale = DivFix24(total, step * (kSamples - 1));
  samples[0] = curve[0].at;
  samples[kSamples - 1] = curve[count - 1].at;
  for (int k = 1, j = 1; k < kSamples - 1; ++k) {
    const int32_t way = std::min(IMulByFix24(step * k, scale), total);
    while (j < count - 1 && curve[j].way <= way) ++j;
    // How far the sample lies between points j - 1 and j. As way never decreases with k, j needn't
    // go back.
    const uint32_t part = DivFix24(curve[j].length - (curve[j].way - way), curve[j].length);
    for (int i = 0; i < 3; ++i) samples[k][i] = curve[j - 1].at[i] + IMulByFix24(curve[j].step[i], part);
  }
}

// 65536 / (2 cos((2 i + 1) pi / 2 n)) for transforms of n = 4, 8, 16, 32 values.
constexpr int32_t Factor(int high, int low) { return high * 256 + low; }
// The first is 65536 / (2 * 0.92388) = 35467 = 138 * 256 + 139.
constexpr int32_t k4[] = {Factor(138, 139), Factor(334, 122)};
constexpr int32_t k8[] = {Factor(130, 129), Factor(153, 241), Factor(230, 100), Factor(656, 27)};
constexpr int32_t k16[] = {Factor(128, 158), Factor(133, 194), Factor(145, 35),  Factor(165, 150),
                           Factor(201, 196), Factor(271, 136), Factor(440, 242), Factor(1305, 228)};
constexpr int32_t k32[] = {Factor(128, 39),  Factor(129, 102), Factor(131, 244), Factor(135, 242),
                           Factor(141, 152), Factor(149, 59),  Factor(159, 92),  Factor(172, 192),
                           Factor(190, 153), Factor(214, 223), Factor(248, 250), Factor(299, 96),
                           Factor(379, 242), Factor(526, 202), Factor(872, 89),  Factor(2608, 164)};

// Both parts are cut off separately, so the result can be one less than that of a single product.
int32_t Multiply(int32_t v, int32_t factor) {
  return static_cast<int32_t>((int64_t{v} * (factor >> 8) >> 8) + (int64_t{v} * (factor & 0xFF) >> 16));
}

// (a - b) / sqrt(2)
int32_t Half(int32_t a, int32_t b) { return ((a - b) * 181 >> 8) + ((a - b) >> 14); }

void Transform4(int32_t* v) {
  const int32_t e0 = v[0] + v[3], e1 = v[1] + v[2];
  const int32_t a = Multiply(v[0] - v[3], k4[0]), b = Multiply(v[1] - v[2], k4[1]), rest = Half(a, b);
  v[0] = e0 + e1;
  v[1] = a + b + rest;
  v[2] = Half(e0, e1);
  v[3] = rest;
}

// Sums of opposite values give the even results, their scaled differences the odd ones.
template <int n>
void Transform(int32_t* v, const int32_t* factors) {
  constexpr int half = n / 2;
  int32_t even[half], odd[half];
  for (int i = 0; i < half; ++i) {
    even[i] = v[i] + v[n - 1 - i];
    odd[i] = Multiply(v[i] - v[n - 1 - i], factors[i]);
  }
  for (int32_t* part : {even, odd}) {
    if constexpr (half == 4) {
      Transform4(part);
    } else {
      Transform<half>(part, half == 8 ? k8 : k16);
    }
  }
  for (int k = 0; k < half; ++k) {
    v[2 * k] = even[k];
    // An odd result is the sum of two neighbours in the half transform; the last has no neighbour.
    v[2 * k + 1] = odd[k] + (k + 1 < half ? odd[k + 1] : 0);
  }
}

}  // namespace

void FDCT32(int32_t* v) { Transform<32>(v, k32); }

bool Trace3DToDct(int n, const _3DPOINT* points, int count, _3DPOINT* coefficients) {
  if (count < 4 || count > kMaxCoefficients) return false;
  CurvePoint small[kSmallCurve];
  CurvePoint* curve = small;
  if (n > kSmallCurve) {
    curve = static_cast<CurvePoint*>(HWRMemoryAlloc(static_cast<uint32_t>(n) * sizeof(CurvePoint)));
    if (!curve) return false;
  }
  const int kept = TraceToOdata3D(curve, points, n);
  Vector samples[kSamples];
  if (kept > 1) Repar3D(curve, kept, samples);
  // Freed before the return below, so a curve with too few points leaves nothing behind.
  if (curve != small) HWRMemoryFree(curve);
  if (kept < 2) return false;

  int32_t values[3][kSamples];
  uint32_t square = 0;
  for (int i = 0; i < 3; ++i) {
    int32_t* v = values[i];
    for (int k = 0; k < kSamples; ++k) v[k] = samples[k][i];
    FDCT32(v);
    // The sum of 32 samples shifted by 5 is their mean. It stays out of the norm, so the place of
    // the curve doesn't change the scale.
    v[0] >>= kShift + 1;
    for (int k = 1; k < count; ++k) {
      v[k] >>= kShift;
      square += static_cast<uint32_t>(v[k] * int64_t{v[k]});
    }
  }
  // At least 1, since it divides. If one coefficient of 6400 were all there is, the norm would be
  // 200 and the result 6400 * 1024 / 200 >> 8 = 128.
  const int32_t norm = std::max(SQRT32(square) >> 5, 1);
  const auto coefficient = [&](int i, int k) {
    return static_cast<int16_t>(std::clamp<int64_t>(int64_t{values[i][k]} * 1024 / norm >> 8, INT16_MIN, INT16_MAX));
  };
  for (int k = 0; k < count; ++k) coefficients[k] = {coefficient(0, k), coefficient(1, k), coefficient(2, k)};
  return true;
}

}  // namespace lowlevel
