#include "wrapper/inkset.h"

#include <limits>

namespace umber {
namespace {

using kavrin::hwr::ConstRange;
using kavrin::hwr::Point;
using kavrin::hwr::Rect;
using kavrin::hwr::Trace;

int64_t SizeOf(const Rect& box) { return std::max(box.Width(), box.Height()); }

// Of the largest stroke; 0 for dots that would look like letters if they were enlarged.
int64_t GetStrokeSize(const Trace& trace) {
  constexpr int64_t kLetter = 5;  // the least height of one
  constexpr int64_t kMark = 40;   // a lone stroke up to this size may be an apostrophe
  int64_t size = 0;
  int strokes = 0;
  for (const Point* p = trace.begin(); p != trace.end(); ++p) {
    const Point* const first = p;
    p = std::find_if(first, trace.end(), Trace::IsMark);
    if (p != first) {
      Rect box;
      Trace::GetBound(ConstRange{first, p}, box);
      size = std::max(size, SizeOf(box));
      ++strokes;
    }
    if (p == trace.end()) break;
  }
  return size < (strokes == 1 ? kMark : kLetter) ? 0 : size;
}

// Where the engine's coordinates lie in those of the trace.
class Frame {
 public:
  Frame(const Trace& trace, const Rect& ink, const Rect& area) : left_(ink.left), top_(ink.top) {
    // Sums of two coordinates fit into 16 bits, too.
    constexpr int64_t kLargest = std::numeric_limits<int16_t>::max() / 2;
    // An area without bounds must not make a dot of the ink.
    constexpr int64_t kClear = 1000;
    // Whole numbers are too coarse for the marks of smaller letters.
    constexpr int64_t kFine = 64;
    const int64_t size = SizeOf(ink);
    while (size >> shift_ > kLargest || (SizeOf(area) >> shift_ > kLargest && size >> shift_ > kClear)) ++shift_;
    if (shift_ != 0) return;
    const int64_t stroke = GetStrokeSize(trace);
    while (stroke != 0 && stroke * factor_ < kFine && 2 * size * factor_ <= kLargest) factor_ *= 2;
  }

  int16_t X(int32_t x) const { return Clamp(((x - left_) * factor_) >> shift_); }
  int16_t Y(int32_t y) const { return Clamp(((y - top_) * factor_) >> shift_); }

 private:
  static int16_t Clamp(int64_t v) {
    using Limits = std::numeric_limits<int16_t>;
    return static_cast<int16_t>(std::clamp<int64_t>(v, Limits::min(), Limits::max()));
  }

  int64_t left_, top_;
  int shift_ = 0;
  int64_t factor_ = 1;
};

// Points nearer to the last one kept than this part of their stroke's size are left out.
constexpr int64_t kParts = 30;
// No two points of a stroke are farther apart than the diagonal.
constexpr int64_t kAllParts = 43;

// Appends a stroke. Beyond kMaxPoints its points are only counted.
void AddStroke(const ConstRange& stroke, const Frame& frame, int64_t parts, tagKAVINK& ink) {
  Rect box;
  Trace::GetBound(stroke, box);
  const int64_t size = std::max(frame.X(box.right) - frame.X(box.left), frame.Y(box.bottom) - frame.Y(box.top));
  tagKAVPOINT last{};
  for (const Point& p : stroke) {
    const tagKAVPOINT point{frame.X(p.x), frame.Y(p.y)};
    const int64_t dx = point.x - last.x;
    const int64_t dy = point.y - last.y;
    const bool is_end = &p == stroke.begin() || &p + 1 == stroke.end();
    if (parts > 0 && !is_end && kParts * kParts * (dx * dx + dy * dy) <= parts * parts * size * size) continue;
    if (ink.nPoints < kMaxPoints) ink.udPoints[ink.nPoints] = point;
    ++ink.nPoints;
    last = point;
  }
  ink.unStrokeEnd[++ink.nStrokes] = static_cast<uint16_t>(ink.nPoints);
}

void AddStrokes(const Trace& trace, const Frame& frame, int64_t parts, tagKAVINK& ink) {
  ink.nStrokes = ink.nPoints = ink.unStrokeEnd[0] = 0;
  for (const Point* p = trace.begin(); p != trace.end() && ink.nStrokes < kMaxStrokes; ++p) {
    const Point* const first = p;
    p = std::find_if(first, trace.end(), Trace::IsMark);
    if (p != first) AddStroke({first, p}, frame, parts, ink);
    if (p == trace.end()) break;
  }
}

}  // namespace

bool MInkSet(const Trace& trace, const Rect& area, int max_points, tagKAVINK& ink, tagKAVRECT& moved_area) {
  if (!Trace::HasPoints(trace.All())) return false;
  const Frame frame(trace, Trace::GetPointBound(trace.All()), area);
  moved_area = {frame.Y(area.top), frame.X(area.left), frame.X(area.right), frame.Y(area.bottom)};
  AddStrokes(trace, frame, 0, ink);
  if (ink.nPoints <= kMaxCharacterPoints) return true;
  for (int64_t parts = 1; parts <= kAllParts; ++parts) {
    AddStrokes(trace, frame, parts, ink);
    if (ink.nPoints <= max_points) break;
  }
  return true;
}

void ConvertInkToKavInk(const tagKAVPOINT* points, tagKAVINK& ink) {
  constexpr tagKAVPOINT kEndStroke{-1, 0};
  constexpr tagKAVPOINT kEndInk{-1, -1};
  ink.nStrokes = ink.nPoints = ink.unStrokeEnd[0] = 0;
  // Points that no end follows don't count.
  int stored = 0;
  for (; *points != kEndInk; ++points) {
    if (*points != kEndStroke) {
      if (stored < kMaxPoints) ink.udPoints[stored++] = *points;
    } else if (stored > ink.nPoints && ink.nStrokes < kMaxStrokes) {
      ink.nPoints = stored;
      ink.unStrokeEnd[++ink.nStrokes] = static_cast<uint16_t>(stored);
    }
  }
}

}  // namespace umber
