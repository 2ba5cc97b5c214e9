/*
 * Keeps the points of a stroke and scales them without losing the original. While a scaling runs,
 * points_ holds the unscaled shape and scaled_ the result, worked out afresh from points_ at each
 * step so that rounding doesn't add up. StoreScaledPoints makes the result the new shape,
 * RevertToOriginal drops it, and both end with a scale of 1 and no anchor.
 */
#include "cursive/stroke.h"

#include <atomic>
#include <limits>

namespace cursive {
namespace {

constexpr double kMinScale = 0.01;

// Points stay finite, whatever is done to them.
float Bounded(double value) {
  constexpr double kMax = std::numeric_limits<float>::max();
  // Clamped before the cast, since a double outside the range of float has no defined conversion.
  return static_cast<float>(std::clamp(value, -kMax, kMax));
}

void MoveAll(CVArray<CVPoint>* points, double dx, double dy) {
  for (CVPoint& point : *points) point = {Bounded(point.x + dx), Bounded(point.y + dy)};
}

}  // namespace

int32_t ToInt(double value) {
  // Clamping lets NaN through, and casting that to an integer is undefined.
  if (std::isnan(value)) return 0;
  return static_cast<int32_t>(std::clamp<double>(value, INT32_MIN, INT32_MAX));
}

// Numbers are told apart across documents, since an undo history may go from one to another.
LifeNumber::LifeNumber() {
  static std::atomic<uint64_t> last{0};
  value_ = ++last;
}

CVArray<CVPoint> CVStroke::SetShape(CVArray<CVPoint> points) {
  // A scaling still under way is stored first, so the answer is the shape as last scaled and the
  // new points start at scale 1.
  StoreScaledPoints();
  std::swap(points_, points);
  return points;
}

void CVStroke::RemovePoints(int first, int count) {
  CVArray<CVPoint> kept;
  for (int i = 0; i < points_.GetSize(); ++i) {
    // Written so that first + count is never formed. With first 2 and count 3, points 2, 3 and 4
    // go.
    if (i < first || i - first >= count) kept.Add(points_[i]);
  }
  points_ = std::move(kept);
}

int CVStroke::GetPressure(int index) const {
  return index < 0 || index >= points_.GetSize() ? kDefaultPressure : points_[index].pressure;
}

void CVStroke::SetPressure(int index, int /*value*/) {
  if (index >= 0 && index < points_.GetSize()) points_[index].pressure = kDefaultPressure;
}

void CVStroke::Move(float dx, float dy) {
  MoveAll(&points_, dx, dy);
  MoveAll(&scaled_, dx, dy);
  // The next scaling sets a new anchor. With the old one it would shift the points again by the
  // distance between the origins.
  anchor_.reset();
}

int CVStroke::SetScaledPoints(float x0, float y0, float dsx, float dsy, bool force, RECT* rect) {
  if (points_.IsEmpty()) return 0;
  if (dsx == 0 && dsy == 0 && !force) return scaled_.GetSize();

  // The steps add up: 0.5 twice makes 1, 1.5, 2. The lower limit keeps the stroke from collapsing
  // to a point or turning over.
  scaleX_ = Bounded(std::max<double>(scaleX_ + dsx, kMinScale));
  scaleY_ = Bounded(std::max<double>(scaleY_ + dsy, kMinScale));
  if (scaleX_ == 1 && scaleY_ == 1) {
    RevertToOriginal();
    return points_.GetSize();
  }

  // An origin that has moved since the last call drags the stroke along: from x 10 to 15, the
  // points go 5 to the right.
  if (anchor_) MoveAll(&points_, double{x0} - anchor_->x, double{y0} - anchor_->y);
  anchor_ = {x0, y0};

  scaled_ = points_;
  for (CVPoint& point : scaled_) {
    // With origin 10 and scale 1.5, x = 30 becomes 20 * 1.5 + 10 = 40.
    point = {Bounded((double{point.x} - x0) * scaleX_ + x0), Bounded((double{point.y} - y0) * scaleY_ + y0)};
    if (rect == nullptr) continue;
    // The rectangle only grows, so the caller has to set it beforehand and can gather several
    // strokes in one.
    rect->left = std::min(rect->left, point.x);
    rect->right = std::max(rect->right, point.x);
    rect->top = std::min(rect->top, point.y);
    rect->bottom = std::max(rect->bottom, point.y);
  }
  return scaled_.GetSize();
}

int CVStroke::StoreScaledPoints() {
  if (scaled_.IsEmpty()) return 0;
  points_ = std::move(scaled_);
  RevertToOriginal();
  return points_.GetSize();
}

bool CVStroke::RevertToOriginal() {
  const bool scaled = !scaled_.IsEmpty();
  scaled_ = {};
  scaleX_ = scaleY_ = 1;
  anchor_.reset();
  return scaled;
}

}  // namespace cursive
