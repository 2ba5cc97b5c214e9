#include "hwr/preprocessor/standardink.h"

#include <algorithm>
#include <cmath>

#include "hwr/arrangestroke/linesegmentation.h"
#include "hwr/context/settingobject.h"

namespace kavrin::hwr {
namespace {

// Smaller ink may be a dot.
constexpr double kDotSide = 12;

int64_t GetLargerSide(const Rect& box) {
  return std::max(int64_t{box.right} - box.left, int64_t{box.bottom} - box.top);
}

// The width of the widest stroke when all are flat, as those of "-" and "=" are; else 0.
int64_t GetDashWidth(const Trace& trace) {
  int64_t width = 0;
  for (const ConstRange& stroke : ConstSegment(trace, Trace::kEndStroke)) {
    const Rect box = Trace::GetPointBound(stroke);
    const int64_t side = int64_t{box.right} - box.left;
    if (side < 3 * (int64_t{box.bottom} - box.top)) return 0;
    width = std::max(width, side);
  }
  return width;
}

double GetLineScale(const Trace& trace, const Rect& box) {
  if (GetLargerSide(box) < kDotSide) return 1;
  const int64_t char_size = std::max<int64_t>(LineSegmentation::EstimateCharSize(trace), GetDashWidth(trace));
  return StandardInk::kCharSize / static_cast<double>(std::max<int64_t>(char_size, 1));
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
  const auto x = [&](int32_t value) {
    return Trace::ClampX(std::llround((static_cast<double>(value) - box.left) * scale));
  };
  const auto y = [&](int32_t value) {
    return ClampToInt32(std::llround((static_cast<double>(value) - box.top) * scale) + top);
  };
  for (Point& p : trace) {
    if (!Trace::IsMark(p)) p = {x(p.x), y(p.y), p.z};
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
