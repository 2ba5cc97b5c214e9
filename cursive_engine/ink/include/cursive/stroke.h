#pragma once

#include <cmath>
#include <cstdint>
#include <optional>

#include "cursive/array.h"

namespace cursive {

struct POINT {
  int32_t x, y;
};

struct POINTS {
  float x, y;
};

struct RECT {
  float left, top, right, bottom;
};

// Every point of this engine has the same pressure.
inline constexpr int32_t kDefaultPressure = 255;

struct CVPoint {
  float x = 0;
  float y = 0;
  int32_t pressure = kDefaultPressure;
};

// Towards zero; what doesn't fit becomes the nearest integer that does, and 0 if it is no number.
int32_t ToInt(double value);

// What an element of a document is known by for its whole life. A copy is another element and gets a number of its own.
class LifeNumber {
 public:
  LifeNumber();
  LifeNumber(const LifeNumber&) : LifeNumber() {}
  LifeNumber& operator=(const LifeNumber&) { return *this; }

  operator uint64_t() const { return value_; }
  // For an element that takes the place of another one.
  void Inherit(uint64_t value) { value_ = value; }

 private:
  uint64_t value_;
};

// One pen stroke. While it is being resized it has a scaled copy of its points, which is then its shape for all
// readers.
class CVStroke {
 public:
  enum Flags : uint32_t { kRecognizable = 1, kSelected = 2 };

  CVStroke() = default;
  CVStroke(int width, uint32_t colour) : width(width), colour(colour) {}

  LifeNumber number;
  int32_t width = 1;
  uint32_t colour = 0;  // its top byte is alpha
  uint32_t flags = kRecognizable;
  int32_t zOrder = -1;

  bool Is(Flags flag) const { return (flags & flag) != 0; }
  void Set(Flags flag, bool on) { flags = on ? flags | flag : flags & ~flag; }

  const CVArray<CVPoint>& Shape() const { return scaled_.IsEmpty() ? points_ : scaled_; }
  // Replaces points and scaled copy. Answers the shape that the stroke had.
  CVArray<CVPoint> SetShape(CVArray<CVPoint> points);

  // Appends points of any type with x and y, but those that aren't finite. Answers how many the stroke has then.
  template <typename Point>
  int AddPoints(const Point* points, int count) {
    for (int i = 0; i < count; ++i) {
      const CVPoint point{static_cast<float>(points[i].x), static_cast<float>(points[i].y)};
      if (std::isfinite(point.x) && std::isfinite(point.y)) points_.Add(point);
    }
    return points_.GetSize();
  }
  void RemovePoints(int first, int count);

  int GetPressure(int index) const;
  void SetPressure(int index, int value);

  // Moves the shape, and the points under a scaled copy with it.
  void Move(float dx, float dy);

  // Adds to the factors of the scaled copy and makes it anew around (x0, y0); both factors back at 1 drop it. `rect`,
  // when given, is widened by the scaled points. Answers the number of points.
  int SetScaledPoints(float x0, float y0, float dsx, float dsy, bool force, RECT* rect);
  // Makes the scaled copy the stroke's points. Answers their number, 0 without a copy.
  int StoreScaledPoints();
  bool RevertToOriginal();

 private:
  CVArray<CVPoint> points_;
  CVArray<CVPoint> scaled_;
  float scaleX_ = 1;
  float scaleY_ = 1;
  std::optional<POINTS> anchor_;  // the last one; when it moves, the stroke moves with it
};

}  // namespace cursive
