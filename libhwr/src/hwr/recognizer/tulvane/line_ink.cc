/*
 * Scales a trace to the engine's coordinates and hands it out in pieces of whole strokes. The
 * constructor fixes one ratio, size_ / extent_, for the whole trace, so that a stroke read again
 * in the next piece has the same size. Next fills a piece and remembers in piece_ where it began;
 * StrokeOf counts stroke ends from there, so it and GoBackTo take points of the last piece only.
 */
#include "hwr/recognizer/tulvane/line_ink.h"

#include <algorithm>

namespace kavrin::hwr {

namespace {

constexpr int64_t kStrokeSize = 100;  // on average
constexpr int64_t kLargest = 32766;

bool IsMark(const Point& p) { return Trace::IsMark(p); }

bool AreNear(const line_engine::InkPoint& a, const line_engine::InkPoint& b) {
  constexpr int kNear = 4;
  return std::abs(a.X() - b.X()) < kNear && std::abs(a.Y() - b.Y()) < kNear;
}

}  // namespace

LineInk::LineInk(const Trace& trace) : piece_(trace.begin()), next_(trace.begin()), end_(trace.end()) {
  const auto skip_marks = [&] { next_ = std::find_if_not(next_, end_, IsMark); };
  const Rect box = Trace::GetPointBound(trace.All());
  left_ = box.left;
  top_ = box.top;
  int64_t sizes = 0, strokes = 0;
  for (skip_marks(); next_ != end_; skip_marks(), ++strokes) {
    const Point* const end = std::find_if(next_, end_, IsMark);
    const auto [left, right] = std::minmax_element(next_, end, [](auto& a, auto& b) { return a.x < b.x; });
    const auto [top, bottom] = std::minmax_element(next_, end, [](auto& a, auto& b) { return a.y < b.y; });
    sizes += std::max(int64_t{right->x} - left->x, int64_t{bottom->y} - top->y);
    next_ = end;
  }
  next_ = piece_;
  skip_marks();
  // Two strokes whose longer sides are 300 and 100 give size_ 200 and extent_ 400, so distances
  // are halved and the average becomes 100. Dots alone have no size and keep the ratio of 1 to 1.
  if (sizes != 0) {
    size_ = kStrokeSize * strokes;
    extent_ = sizes;
  }
  const int64_t longest = std::max(box.right - left_, box.bottom - top_);
  // Scale returns 16 bits, so a very long line is shrunk further, until its longer side is
  // kLargest.
  if (longest / extent_ * size_ >= kLargest || longest * size_ / extent_ > kLargest) {
    size_ = kLargest;
    extent_ = longest;
  }
}

void LineInk::Next(EngineInk* ink) {
  // Marks take room as well.
  constexpr int64_t kRoom = line_engine::kMaxCharacterPoints - 4;
  line_engine::InkPoint *out = ink->points, *const full = out + kRoom;
  piece_ = next_;
  for (int strokes = 0; next_ != end_ && strokes < line_engine::kMaxStrokes; ++strokes) {
    const Point* const end = std::find_if(next_, end_, IsMark);
    // A single stroke that is too long keeps every so many of its points.
    const int64_t step = strokes > 0 ? 1 : (end - next_) / kRoom + 1;
    line_engine::InkPoint* const start = out;
    bool fits = true;
    for (const Point* p = next_; p < end && fits; p += std::min(step, std::max<int64_t>(end - p, 1))) {
      const line_engine::InkPoint point{Scale(p->x - left_), Scale(p->y - top_)};
      // Pens that report each unit of their way would fill the engine, which likes few points.
      const bool is_end = p + 1 == end;
      if (!is_end && out != start && AreNear(out[-1], point)) continue;
      if (out != start && out[-1] == point) continue;
      fits = out < full;
      if (fits) *out++ = point;
    }
    // The stroke is taken back whole and next_ still points to it, so it opens the next piece. A
    // first stroke fits thanks to its step, hence each piece gets further.
    if (!fits) {
      out = start;
      break;
    }
    *out++ = line_engine::kStrokeEnd;
    next_ = std::find_if_not(end, end_, IsMark);
  }
  *out = line_engine::kInkEnd;
}

// A stroke end counts to the stroke that it closes. The entry behind the last one gives the stroke
// after the piece, or end_.
const Point* LineInk::StrokeOf(const EngineInk& ink, int32_t point) const {
  const Point* stroke = std::find_if_not(piece_, end_, IsMark);
  for (int32_t i = 0; i < point; ++i) {
    if (ink.points[i].IsMark()) stroke = std::find_if_not(std::find_if(stroke, end_, IsMark), end_, IsMark);
  }
  return stroke;
}

}  // namespace kavrin::hwr
