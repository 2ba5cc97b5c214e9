#include "hwr/preprocessor/standardink.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "hwr/arrangestroke/linesegmentation.h"
#include "hwr/context/settingobject.h"

namespace kavrin::hwr {
namespace {

// Smaller ink may be a dot.
constexpr double kDotSide = 12;

int64_t GetLargerSide(const Rect& box) { return std::max(box.Width(), box.Height()); }

// The width of the widest stroke when all are flat, as those of "-" and "=" are; else 0.
int64_t GetDashWidth(const Trace& trace) {
  int64_t width = 0;
  for (const ConstRange& stroke : ConstSegment(trace, Trace::kEndStroke)) {
    const Rect box = Trace::GetPointBound(stroke);
    const int64_t side = box.Width();
    if (side < 3 * box.Height()) return 0;
    width = std::max(width, side);
  }
  return width;
}

double GetLineScale(const Trace& trace, const Rect& box) {
  if (GetLargerSide(box) < kDotSide) return 1;
  const int64_t char_size = std::max<int64_t>(LineSegmentation::EstimateCharSize(trace), GetDashWidth(trace));
  return StandardInk::kCharSize / static_cast<double>(std::max<int64_t>(char_size, 1));
}

// Whole units make steps of small ink, and steps would grow with it: each point moves towards the mean of its
// neighbours, by half a unit at most. Answers by how much all coordinates grew.
double SmoothCoarseInk(Trace& trace, double scale) {
  constexpr double kCoarse = 1.5;
  constexpr int32_t kFiner = 4;
  constexpr int32_t kNear = 8;  // a farther neighbour shows a corner, not a step
  constexpr int32_t kLargest = 1 << 24;
  const Rect box = Trace::GetPointBound(trace.All());
  const bool is_large = std::min(box.left, box.top) < -kLargest || std::max(box.right, box.bottom) > kLargest;
  if (scale < kCoarse || is_large) return 1;
  Point before = Trace::Mark(0);
  for (Point* p = trace.begin(); p != trace.end(); ++p) {
    const Point here = *p;
    if (!Trace::IsMark(here)) {
      const bool inside = !Trace::IsMark(before) && p + 1 != trace.end() && !Trace::IsMark(p[1]);
      const Point a = inside ? before : here;
      const Point b = inside ? p[1] : here;
      const auto move = [](int32_t from, int32_t u, int32_t v) {
        const bool is_step = std::abs(u - from) <= kNear && std::abs(v - from) <= kNear;
        return kFiner * from + (is_step ? std::clamp(u + v - 2 * from, -kFiner / 2, kFiner / 2) : 0);
      };
      *p = {move(here.x, a.x, b.x), move(here.y, a.y, b.y), here.z};
    }
    before = here;
  }
  return kFiner;
}

}  // namespace

Result StandardInk::Run(Trace& trace) {
  context_->writing_area = {0, 0, 0, 0};
  if (!Trace::HasPoints(trace.All())) return kSuccess;
  Rect box;
  Trace::GetBound(trace.All(), box);
  Rect area = {0, 0, 0, 0};
  if (kind_ == kCharacter && context_->setting != nullptr) area = context_->setting->recognition.writing_area;

  const double scale = kind_ == kLine ? GetLineScale(trace, box) : GetCharacterScale(box, area);
  const int32_t top = kind_ == kLine ? kRowsAbove : 0;
  const auto x = [&](double value) { return Trace::ClampX(std::llround((value - box.left) * scale)); };
  const auto y = [&](double value) { return ClampToInt32(std::llround((value - box.top) * scale) + top); };
  const double finer = SmoothCoarseInk(trace, scale);
  for (Point& p : trace) {
    if (!Trace::IsMark(p)) p = {x(p.x / finer), y(p.y / finer), p.z};
  }
  if (GetLargerSide(area) != 0) context_->writing_area = {x(area.left), y(area.top), x(area.right), y(area.bottom)};
  return kSuccess;
}

// What may be a dot isn't blown up: only its size tells. On areas finer than a screen, dots have more units.
double StandardInk::GetCharacterScale(const Rect& box, const Rect& area) const {
  constexpr double kScreenSide = 2400;
  const double unit = std::max(1.0, static_cast<double>(GetLargerSide(area)) / kScreenSide);
  const double side = static_cast<double>(GetLargerSide(box));
  return side < kDotSide * unit ? 1 / unit : kCharacterSide / side;
}

}  // namespace kavrin::hwr
