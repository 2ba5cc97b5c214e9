#include "hwr/preprocessor/latestrokes.h"

#include <algorithm>
#include <limits>

#include "hwr/preprocessor/sortstrokes.h"

// The strokes are put into a line one by one. Where the pen jumps to the left, a stroke may belong to what stands
// there; if so, the next ones are put behind it until the pen goes back.

namespace kavrin::hwr {

namespace {

struct Stroke {
  ConstRange range;  // with its mark
  Rect box;
  int32_t line_right = 0;  // of all strokes of the line up to this one
};

int64_t SizeOf(const Rect& box) { return std::max(box.Width(), box.Height()); }

class LineOfStrokes {
 public:
  LineOfStrokes(MutableArray<Stroke>* strokes, int64_t size) : strokes_(*strokes), usual_size_(size) {}

  // Moves a stroke to its place among those before it. Answers whether it stays.
  bool Place(uint32_t stroke) {
    const uint32_t place = FindPlace(stroke);
    std::rotate(strokes_.begin() + place, strokes_.begin() + stroke, strokes_.begin() + stroke + 1);
    next_ = place + 1;
    return place == stroke;
  }

 private:
  uint32_t FindPlace(uint32_t stroke) {
    if (stroke == 0) return 0;
    const Stroke& late = strokes_[stroke];
    const Rect& before = strokes_[next_ - 1].box;
    const int32_t x = late.box.GetCenter().x;
    if (next_ == stroke && x >= before.left) return stroke;

    const auto [size, lower_edge] = MeasureAround(stroke);
    if (size > 0 && late.box.top > lower_edge + size / 6) {
      start_ = stroke;  // another line of writing
      return stroke;
    }
    // From the end back to the first place where all that stands behind is apart, on the right of the stroke.
    uint32_t place = stroke;
    int64_t left = std::numeric_limits<int32_t>::max();
    int64_t right = std::numeric_limits<int32_t>::min();
    for (uint32_t i = stroke; i-- > start_;) {
      const Stroke& other = strokes_[i];
      const bool goes_on = i + 1 == next_ && next_ < stroke && int64_t{late.box.left} - other.box.right < size / 2;
      if (goes_on) return next_;
      // Characters have strokes on the left that come after others, but those don't reach far.
      if (other.line_right <= left + size / 8 && right - x > size) place = i + 1;
      if (other.box.left <= x) return place;
      left = std::min<int64_t>(left, other.box.left);
      right = std::max<int64_t>(right, other.box.right);
    }
    return left - late.box.right > size / 2 || right - x > 2 * size ? start_ : stroke;
  }

  // Of the strokes before one that stand around it in the line: how large the largest is, nearly as large as a
  // character, and how far down they reach.
  struct Around {
    int64_t size = 0;
    int64_t lower_edge = std::numeric_limits<int32_t>::min();
  };
  Around MeasureAround(uint32_t stroke) {
    const Rect& box = strokes_[stroke].box;
    constexpr int64_t kReach = 10;  // four characters
    const int64_t reach = kReach * usual_size_;
    Around around;
    int32_t line_right = std::numeric_limits<int32_t>::min();
    for (uint32_t i = start_; i < stroke; ++i) {
      const Rect& other = strokes_[i].box;
      strokes_[i].line_right = line_right = std::max(line_right, other.right);
      if (other.left - reach > box.right || other.right + reach < box.left) continue;
      around.size = std::max(around.size, SizeOf(other));
      around.lower_edge = std::max<int64_t>(around.lower_edge, other.bottom);
    }
    return around;
  }

  MutableArray<Stroke>& strokes_;
  int64_t usual_size_;
  uint32_t start_ = 0;  // of the line
  uint32_t next_ = 0;   // behind the stroke that was placed last
};

}  // namespace

Result LateStrokes::Run(Trace& trace) {
  return SortStrokes<Stroke>(trace, [](MutableArray<Stroke>& strokes) {
    int64_t sizes = 0;
    for (const Stroke& stroke : strokes) sizes += SizeOf(stroke.box);
    LineOfStrokes line(&strokes, sizes / strokes.size());
    bool in_order = true;
    for (uint32_t i = 0; i < strokes.size(); ++i) in_order &= line.Place(i);
    return in_order;
  });
}

}  // namespace kavrin::hwr
