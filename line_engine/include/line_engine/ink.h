#pragma once

#include <cstdint>

namespace line_engine {

// Ink of this engine is an array of points. (kMark, 0) closes a stroke, (kMark, kMark) the ink. Real coordinates are
// signed and grow downward; -1 is the mark, so callers keep theirs from 0 to 32,766.
struct InkPoint {
  uint16_t x;
  uint16_t y;

  static constexpr uint16_t kMark = 0xFFFF;

  bool IsMark() const { return x == kMark; }
  bool IsStrokeEnd() const { return x == kMark && y != kMark; }
  bool IsInkEnd() const { return x == kMark && y == kMark; }
  int X() const { return static_cast<int16_t>(x); }
  int Y() const { return static_cast<int16_t>(y); }

  bool operator==(const InkPoint&) const = default;
};

inline constexpr InkPoint kStrokeEnd{InkPoint::kMark, 0};
inline constexpr InkPoint kInkEnd{InkPoint::kMark, InkPoint::kMark};

// Both edges belong to the box.
struct InkBox {
  int16_t left = 0;
  int16_t top = 0;
  int16_t right = 0;
  int16_t bottom = 0;

  int Width() const { return right - left + 1; }
  int Height() const { return bottom - top + 1; }

  bool operator==(const InkBox&) const = default;
};

// The box of the points among the first `limit` entries (a negative limit means 4,096), and how many strokes end there.
// 0 strokes and an empty box when there is no point.
int MeasureInk(const InkPoint* ink, int limit, InkBox* box);

}  // namespace line_engine
