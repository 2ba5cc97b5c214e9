#pragma once

#include <array>

#include "line_engine/limits.h"
#include "line_engine/stroke_models.h"

namespace line_engine {

// A character as one line of evenly spaced frames, the pen's ways between strokes included. Each frame observes the ink
// around it; its first byte is what the models are matched with.
struct Frames {
  static constexpr int kMax = 398;
  static constexpr int kMaxSize = 20;
  static constexpr int kMaxTrace = 1020;

  struct Place {
    int16_t x;
    int16_t y;
  };
  // Of the trace, that is strokes and ways.
  struct Stroke {
    int first;
    int last;
    int ink_end;  // the entry of the ink behind the stroke's last point
  };

  int count = 0;
  int size = 0;  // bytes
  std::array<uint8_t, kMax * kMaxSize> bytes;
  std::array<Place, kMax + 2> points;                // frame i lies at point i + 1
  std::array<std::array<int, 2>, kMax + 2> sources;  // of points in the trace
  std::array<int, kMaxTrace> ink;                    // of the trace's real points: their entries in the ink
  std::array<Stroke, kMaxStrokes> strokes;
  int stroke_count = 0;

  uint8_t Observation(int frame) const { return bytes[frame * size]; }
};

// Which of the dictionary's features a frame has.
enum class FrameUse { kCharacters, kRadicals };

// No frames for ink that is too short. Coordinates of the ink are 0 to 255; the first beyond them ends it.
void MakeFrames(const StrokeModels& models, FrameUse use, const InkPoint* ink, Frames* frames);

}  // namespace line_engine
