/*
 * Draws strokes into pixel images and replays writing and erasing on images that remember which
 * strokes cross a pixel. DrawStrokes walks the points, leaves out skipped steps, turns the others
 * into pixels with Bresenham and hands these to a pen, which decides what a pixel means: ink, a
 * stroke number, or an entry in a list. Pens and the public DrawPen and ErasePen functions clip
 * their squares to the image first, so coordinates may lie anywhere. Drawing adds to what the
 * image holds; nothing here clears it beforehand.
 */
#include <algorithm>
#include <array>
#include <cstdlib>

#include "hwr/common/analyzer.h"

namespace kavrin::hwr {
namespace {

// The part of a square that lies in the image; left > right or top > bottom when none does.
template <typename Image>
Rect ClipSquare(const Image& image, int32_t x, int32_t y, int64_t half) {
  // `half` has 64 bits so that the sums can't overflow near the ends of the 32-bit range. In an
  // image 10 wide, x = 1 with half 3 gives columns 0 to 4; x = -5 with half 1 gives 0 to -4, which
  // is empty.
  return {ClampToInt32(std::max<int64_t>(x - half, 0)), ClampToInt32(std::max<int64_t>(y - half, 0)),
          ClampToInt32(std::min<int64_t>(x + half, image.width - 1)),
          ClampToInt32(std::min<int64_t>(y + half, image.height - 1))};
}

// An even width draws like the odd one below it: 3 and 4 both give 1. Widths 0, 1 and 2 give 0, a
// single pixel, while a negative width gives an empty square from -1 downward.
int64_t GetHalf(int32_t width) { return (int64_t{width} - 1) / 2; }

template <typename Image, typename Pixel>
void FillSquare(Image& image, int32_t x, int32_t y, int32_t width, Pixel value) {
  const Rect square = ClipSquare(image, x, y, GetHalf(width));
  // Has to come before the fill, which would otherwise get an address and a count from an empty
  // range of columns. An empty range of rows simply runs no loop.
  if (square.left > square.right) return;
  for (int32_t row = square.top; row <= square.bottom; ++row) {
    std::fill_n(&image.At(square.left, row), square.Width() + 1, value);
  }
}

// Adds a stroke to a pixel's list. False when the list can't be made: the pixel is as it was.
bool AddStroke(Analyzer::Values*& list, int32_t stroke) {
  // Few pixels are crossed by more strokes.
  constexpr uint32_t kUsualStrokes = 4;
  if (list != nullptr) {
    // Looking at the last entry is enough to keep a stroke from being listed twice, as long as one
    // stroke is finished before the next begins. back() needs a list with an entry, which the code
    // below ensures.
    if (list->back() != stroke) list->PushBack(stroke);
    return true;
  }
  auto* fresh = new Analyzer::Values(kUsualStrokes);
  if (fresh == nullptr || !fresh->PushBack(stroke)) {
    delete fresh;
    return false;
  }
  // Set only once the list holds its first stroke, so a pixel has either null or a list that isn't
  // empty.
  list = fresh;
  return true;
}

void CountAt(Analyzer::Values& counts, int32_t index) {
  if (index >= 0 && static_cast<uint32_t>(index) < counts.size()) ++counts[index];
}

// Counts each listed stroke once per pixel and sets the pixel to null, so wiping it again neither
// counts nor deletes twice. An empty area does nothing.
void Wipe(Analyzer::PointerImage& image, const Rect& area, Analyzer::Values& erased) {
  for (int32_t y = area.top; y <= area.bottom; ++y) {
    for (int32_t x = area.left; x <= area.right; ++x) {
      Analyzer::Values*& list = image.At(x, y);
      if (list == nullptr) continue;
      for (const int32_t stroke : *list) CountAt(erased, stroke);
      delete list;
      list = nullptr;
    }
  }
}

// The frame of all drawing. A pen has Begin(stroke), Dot(p) for where the pen comes down, and Draw(x, y, to) for each
// pixel of the line to a point.
template <typename Pen>
Result DrawStrokes(const Segment& strokes, Analyzer::Ignore ignore, Pen pen) {
  std::array<int32_t, Analyzer::kMaxDraws> xs;
  std::array<int32_t, Analyzer::kMaxDraws> ys;
  for (const Range& stroke : strokes) {
    pen.Begin(stroke);
    const Point* from = nullptr;
    for (const Point& to : stroke) {
      // `from` moves on before anything is decided. After a mark it is null, so the next point is
      // a Dot and no line joins the two parts. After a skipped step the next line starts at the
      // skipped step's end.
      const Point* const last = from;
      from = Trace::IsMark(to) ? nullptr : &to;
      if (from == nullptr) continue;
      if (last == nullptr) {
        pen.Dot(to);
        continue;
      }
      if (Analyzer::IsSkipped(*last, to, ignore)) continue;
      int32_t length;
      if (!Analyzer::Bresenham(last->x, last->y, to.x, to.y, xs.data(), ys.data(), length)) return kFailed;
      // Lines include both ends, so a point between two drawn steps reaches the pen twice.
      for (int32_t i = 0; i < length; ++i) pen.Draw(xs[i], ys[i], to);
    }
  }
  return kSuccess;
}

struct InkPen {
  Analyzer::Image& image;
  int32_t width;

  void Begin(const Range&) {}
  void Dot(const Point& p) { Draw(p.x, p.y, p); }
  void Draw(int32_t x, int32_t y, const Point&) { FillSquare(image, x, y, width, uint8_t{1}); }
};

struct NumberPen {
  Analyzer::IntImage& image;
  int32_t width;
  int32_t number = 0;

  // Counts before drawing, so the first stroke gets 1 and 0 is left for the background. All
  // strokes count here, erasing ones too.
  void Begin(const Range&) { ++number; }
  void Dot(const Point& p) { Draw(p.x, p.y, p); }
  void Draw(int32_t x, int32_t y, const Point&) { FillSquare(image, x, y, width, number); }
};

// Writes or erases, by the mark that closes the stroke.
class ReplayPen {
 public:
  ReplayPen(Analyzer::PointerImage& image, Analyzer::Values& counts, Analyzer::Values& erased)
      : image_(image), counts_(counts), erased_(erased) {}

  void Begin(const Range& stroke) {
    // end() is read on purpose: the closing mark stands right behind the stroke's last point, so
    // the range must lie in a trace that has an element there. With neither bit set, the pen goes
    // on in the mode and under the number it had.
    const int32_t attribute = Trace::IsMark(*stroke.end()) ? stroke.end()->y : 0;
    if ((attribute & Trace::kEndStroke) != 0) {
      writes_ = true;
      ++number_;
    } else if ((attribute & Trace::kEndErase) != 0) {
      writes_ = false;
    }
    // Ink may have been written since the last erase stroke. Keeping its square would make the new
    // stroke pass over that ink.
    wiped_ = kNothing;
  }
  // Where the eraser comes down it reaches one pixel further than along a line: z = 3 wipes 9 by 9
  // pixels here and 7 by 7 in Draw. The sum is made in 64 bits so that the largest z doesn't
  // overflow.
  void Dot(const Point& p) { Apply(p.x, p.y, int64_t{p.z} + 1); }
  void Draw(int32_t x, int32_t y, const Point& to) { Apply(x, y, to.z); }

 private:
  static constexpr Rect kNothing{0, 0, -1, -1};

  void Apply(int32_t x, int32_t y, int64_t half) {
    if (writes_) {
      (void)Analyzer::DrawPen(&image_, x, y, 1, number_, counts_);
      return;
    }
    // Along a line only the eraser's leading edge meets ink, so a thick eraser costs no more than its edge: what the
    // square before covered is skipped, and the rest goes in four strips around it.
    const Rect s = ClipSquare(image_, x, y, half);
    const Rect w = wiped_;
    const int32_t top = std::max(s.top, w.top);
    const int32_t bottom = std::min(s.bottom, w.bottom);
    // Above, below, left and right of the old square. If it covered 2 to 6 both ways and the new
    // one covers columns 3 to 7 in the same rows, three strips are empty and the last is column 7.
    // With kNothing the second strip is the whole new square.
    Wipe(image_, {s.left, s.top, s.right, std::min(s.bottom, w.top - 1)}, erased_);
    Wipe(image_, {s.left, std::max(s.top, w.bottom + 1), s.right, s.bottom}, erased_);
    Wipe(image_, {s.left, top, std::min(s.right, w.left - 1), bottom}, erased_);
    Wipe(image_, {std::max(s.left, w.right + 1), top, s.right, bottom}, erased_);
    wiped_ = s.left <= s.right && s.top <= s.bottom ? s : kNothing;
  }

  Analyzer::PointerImage& image_;
  Analyzer::Values& counts_;
  Analyzer::Values& erased_;
  bool writes_ = false;
  // Raised before use, so writing strokes count from 0; erase strokes don't raise it.
  int32_t number_ = -1;
  Rect wiped_ = kNothing;  // the last square of this stroke
};

Analyzer::Ignore GetIgnore(bool skip_rightward) {
  return skip_rightward ? Analyzer::kIgnoreRightward : Analyzer::kIgnoreNothing;
}

}  // namespace

void Analyzer::PointerImage::DeleteLists() {
  // Runs on destruction and before a resize, which drops the pixels and with them the only
  // pointers to the lists.
  for (Values*& list : pixels) {
    delete list;
    list = nullptr;
  }
}

bool Analyzer::IsSkipped(const Point& from, const Point& to, Ignore ignore) {
  if (ignore == kIgnoreRightward) {
    // A step of no length has direction 90, so it counts as rightward and is skipped too.
    const int32_t direction = GetSlope(from, to);
    return direction > 60 && direction < 120;
  }
  return ignore == kIgnoreNotDown && to.y <= from.y;
}

bool Analyzer::Bresenham(int32_t x0, int32_t y0, int32_t x1, int32_t y1, int32_t* xs, int32_t* ys, int32_t& length) {
  length = BresenhamLen(x0, y0, x1, y1);
  // Must precede the subtractions below: only a line known to be short has differences that fit 32
  // bits.
  if (length >= kMaxDraws) return false;
  const int32_t dx = std::abs(x1 - x0);
  const int32_t dy = std::abs(y1 - y0);
  // A diagonal runs along y.
  const bool along_y = dx <= dy;
  const int32_t major = along_y ? dy : dx;
  const int32_t minor = along_y ? dx : dy;
  const int32_t step_x = x1 > x0 ? 1 : -1;
  const int32_t step_y = y1 > y0 ? 1 : -1;
  // Tells when the minor axis has to step along with the major one; a tie steps both. From (0, 0)
  // to (4, 2) it runs 0, -4, 0, -4, 0 and gives (0, 0), (1, 1), (2, 1), (3, 2), (4, 2).
  int32_t error = 2 * minor - major;
  for (int32_t i = 0; i < length; ++i) {
    xs[i] = x0;
    ys[i] = y0;
    const bool both = error >= 0;
    if (both || !along_y) x0 += step_x;
    if (both || along_y) y0 += step_y;
    error += 2 * minor - (both ? 2 * major : 0);
  }
  return true;
}

int32_t Analyzer::BresenhamLen(int32_t x0, int32_t y0, int32_t x1, int32_t y1) {
  // The longer side plus one, since both ends are pixels: (0, 0) to (4, 2) has 5. Computed in 64
  // bits, as two 32-bit coordinates can lie further apart than 32 bits hold.
  return ClampToInt32(std::max(std::abs(int64_t{x1} - x0), std::abs(int64_t{y1} - y0)) + 1);
}

void Analyzer::DrawPen(Image* image, int32_t x, int32_t y, int32_t width) {
  FillSquare(*image, x, y, width, uint8_t{1});
}

void Analyzer::DrawPen(IntImage* image, int32_t x, int32_t y, int32_t width, int32_t value) {
  FillSquare(*image, x, y, width, value);
}

Result Analyzer::DrawPen(PointerImage* image, int32_t x, int32_t y, int32_t width, int32_t stroke, Values& counts) {
  const Rect square = ClipSquare(*image, x, y, GetHalf(width));
  for (int32_t row = square.top; row <= square.bottom; ++row) {
    for (int32_t column = square.left; column <= square.right; ++column) {
      // A pixel whose list can't be made isn't counted, and drawing goes on with the next.
      if (AddStroke(image->At(column, row), stroke)) CountAt(counts, stroke);
    }
  }
  return kSuccess;
}

Result Analyzer::ErasePen(PointerImage* image, int32_t x, int32_t y, int32_t half, Values& erased) {
  Wipe(*image, ClipSquare(*image, x, y, half), erased);
  return kSuccess;
}

Result Analyzer::DrawTraceToImage(const Trace&, const Segment& strokes, Image& image, Ignore ignore, int32_t width) {
  return DrawStrokes(strokes, ignore, InkPen{image, width});
}

Result Analyzer::DrawTraceToImage(const Trace& trace, const Segment& strokes, Image& image, bool skip_rightward,
                                  int32_t width) {
  return DrawTraceToImage(trace, strokes, image, GetIgnore(skip_rightward), width);
}

Result Analyzer::DrawTraceToImage(const Trace&, const Segment& strokes, IntImage& image, bool skip_rightward,
                                  int32_t width) {
  return DrawStrokes(strokes, GetIgnore(skip_rightward), NumberPen{image, width});
}

Result Analyzer::DrawTraceToImage(const Trace&, const Segment& strokes, PointerImage& image, bool skip_rightward,
                                  Values& counts, Values& erased) {
  // One pen serves all strokes, so its numbering and mode carry over from stroke to stroke. It is
  // passed by value, but the image and both counters are references and reach the caller.
  return DrawStrokes(strokes, GetIgnore(skip_rightward), ReplayPen(image, counts, erased));
}

}  // namespace kavrin::hwr
