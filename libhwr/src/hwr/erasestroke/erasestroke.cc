// The strokes are visited from the last to the first, while a page remembers which units the erase strokes seen so far
// cover. So what lies under a writing stroke is exactly what was rubbed out after it was written.

#include "hwr/erasestroke/erasestroke.h"

#include <algorithm>
#include <cstdlib>

#include "hwr/common/analyzer.h"
#include "porting/library/debug.h"

namespace kavrin::hwr {

namespace {

// Bounds the page in units of ink, and also the length of all strokes.
constexpr int64_t kMaxUnits = int64_t{1} << 26;
// Bounds the units that the eraser covers, each time counted.
constexpr int64_t kMaxRubbed = int64_t{1} << 28;

bool IsErase(const ConstRange& stroke) { return Trace::IsMark(*stroke.end()) && stroke.end()->y == Trace::kEndErase; }

int64_t Length(const Point& a, const Point& b) {
  return std::max(std::abs(int64_t{a.x} - b.x), std::abs(int64_t{a.y} - b.y));
}

// Calls visit(x, y) for each unit on the line from a to b, both ends included. A long line is drawn in pieces.
template <typename Visit>
void VisitLine(const Point& a, const Point& b, Visit visit) {
  int32_t xs[Analyzer::kMaxDraws];
  int32_t ys[Analyzer::kMaxDraws];
  const int64_t pieces = Length(a, b) / (Analyzer::kMaxDraws - 2) + 1;
  const auto between = [pieces](int64_t from, int64_t to, int64_t i) {
    return static_cast<int32_t>(from + (to - from) * i / pieces);
  };
  Point from = a;
  for (int64_t i = 1; i <= pieces; ++i) {
    const Point to{between(a.x, b.x, i), between(a.y, b.y, i), 0};
    int32_t count = 0;
    if (!Analyzer::Bresenham(from.x, from.y, to.x, to.y, xs, ys, count)) return;
    for (int32_t k = 0; k < count; ++k) visit(xs[k], ys[k]);
    from = to;
  }
}

// Calls visit(x, y, half) wherever the pen or the eraser is put down along a stroke; half is the eraser's half size,
// one larger where it first touches.
template <typename Visit>
void VisitStroke(const ConstRange& stroke, Visit visit) {
  const Point* last = nullptr;
  for (const Point& p : stroke) {
    if (Trace::IsMark(p)) {
      last = nullptr;
      continue;
    }
    if (last == nullptr) {
      visit(p.x, p.y, int64_t{p.z} + 1);
    } else {
      VisitLine(*last, p, [&](int32_t x, int32_t y) { visit(x, y, int64_t{p.z}); });
    }
    last = &p;
  }
}

// The units of the writing's box, and which of them are rubbed out.
class Page {
 public:
  // False when the ink is too large, or without memory.
  bool Create(const ConstSegment& strokes) {
    int64_t length = 0;
    Rect box{INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (const ConstRange& stroke : strokes) {
      const Point* last = nullptr;
      for (const Point& p : stroke) {
        if (Trace::IsMark(p)) continue;
        if (last != nullptr) length += Length(*last, p);
        last = &p;
        if (IsErase(stroke)) continue;
        box = {std::min(box.left, p.x), std::min(box.top, p.y), std::max(box.right, p.x), std::max(box.bottom, p.y)};
      }
    }
    left_ = box.left;
    top_ = box.top;
    width_ = box.Width() + 1;
    height_ = box.Height() + 1;
    if (width_ <= 0 || length > kMaxUnits || width_ > kMaxUnits / height_) return false;
    return units_.Reserve(width_ * height_) && units_.Resize(width_ * height_);
  }

  // Covers what the eraser passes along a stroke. False when that has become too much.
  bool Rub(const ConstRange& stroke) {
    int64_t last_x = 0, last_y = 0, last_half = -1;
    VisitStroke(stroke, [&](int64_t x, int64_t y, int64_t half) {
      if (half <= last_half && std::abs(x - last_x) <= 1 && std::abs(y - last_y) <= 1) {
        // Moved by one: only the edges in front are new.
        const int64_t edge_x = x + (x - last_x) * half;
        const int64_t edge_y = y + (y - last_y) * half;
        if (x != last_x) Fill(edge_x, y - half, edge_x, y + half);
        if (y != last_y) Fill(x - half, edge_y, x + half, edge_y);
      } else {
        Fill(x - half, y - half, x + half, y + half);
      }
      last_x = x;
      last_y = y;
      last_half = half;
    });
    return rubbed_ <= kMaxRubbed;
  }

  // Whether more than half of the units under a stroke are rubbed. Each counts once, however often the pen passed it:
  // slow writing has a point on every unit.
  bool IsRubbedOut(const ConstRange& stroke) {
    if (rubbed_ == 0) return false;
    int64_t drawn = 0;
    int64_t erased = 0;
    VisitStroke(stroke, [&](int32_t x, int32_t y, int64_t) {
      uint8_t& unit = At(x, y);
      if ((unit & kCounted) != 0) return;
      ++drawn;
      erased += unit;
      unit |= kCounted;
    });
    VisitStroke(stroke, [&](int32_t x, int32_t y, int64_t) { At(x, y) &= kRubbed; });
    return erased * 100 / std::max<int64_t>(drawn, 1) > 50;
  }

 private:
  // Bits of a unit.
  enum Unit : uint8_t { kRubbed = 1, kCounted = 2 };

  uint8_t& At(int64_t x, int64_t y) { return units_[(y - top_) * width_ + (x - left_)]; }

  // Both ends included; what lies outside the page is left out.
  void Fill(int64_t left, int64_t top, int64_t right, int64_t bottom) {
    left = std::max(left, left_);
    top = std::max(top, top_);
    right = std::min(right, left_ + width_ - 1);
    bottom = std::min(bottom, top_ + height_ - 1);
    if (left > right || top > bottom || all_rubbed_ || rubbed_ > kMaxRubbed) return;
    const int64_t area = (right - left + 1) * (bottom - top + 1);
    rubbed_ += area;
    all_rubbed_ = area == width_ * height_;
    for (int64_t y = top; y <= bottom; ++y) std::fill_n(&At(left, y), right - left + 1, kRubbed);
  }

  int64_t left_ = 0;
  int64_t top_ = 0;
  int64_t width_ = 0;
  int64_t height_ = 0;
  int64_t rubbed_ = 0;
  bool all_rubbed_ = false;
  MutableArray<uint8_t> units_;
};

// Sets keep[i] to 0 for each writing stroke that was rubbed out. False when the ink is too large, or without memory.
bool FindRubbedOut(const ConstSegment& strokes, MutableArray<uint8_t>& keep) {
  Page page;
  if (!page.Create(strokes)) return false;
  for (uint32_t i = strokes.size(); i-- > 0;) {
    if (IsErase(strokes[i])) {
      if (!page.Rub(strokes[i])) return false;
    } else {
      keep[i] = !page.IsRubbedOut(strokes[i]);
    }
  }
  return true;
}

// The same in units as coarse as it takes: those of a tablet may be a hundredth of a millimetre.
bool FindInCoarserUnits(const Trace& in, MutableArray<uint8_t>& keep) {
  constexpr int kMostHalvings = 31;
  Trace ink(in);
  for (int i = 0; i < kMostHalvings && ink.size() == in.size(); ++i) {
    for (Point& p : ink) {
      if (!Trace::IsMark(p)) p = {p.x >> 1, p.y >> 1, p.z >> 1};
    }
    const ConstSegment strokes(ink, Trace::kAnyMark);
    if (strokes.size() == keep.size() && FindRubbedOut(strokes, keep)) return true;
  }
  return false;
}

}  // namespace

int32_t EraseStroke::Run(const Trace& in, Trace& out) {
  const ConstSegment strokes(in, Trace::kAnyMark);
  const uint32_t erasing = std::count_if(strokes.begin(), strokes.end(), IsErase);
  const bool nothing = erasing == 0 || erasing == strokes.size();
  if (nothing) KAVRIN_LOG(kDebug, "Erase stroke is empty\n");
  MutableArray<uint8_t> keep;
  if (strokes.empty() || !strokes.complete() || !keep.Resize(strokes.size(), 1) || !out.Reserve(in.size())) return 1;
  if (!nothing && !FindRubbedOut(strokes, keep) && !FindInCoarserUnits(in, keep)) {
    std::fill(keep.begin(), keep.end(), 1);
  }

  out.Clear();
  for (uint32_t i = 0; i < strokes.size(); ++i) {
    if (!keep[i] || IsErase(strokes[i])) continue;
    for (const Point& p : strokes[i]) {
      if (!Trace::IsMark(p)) out.PushBack({p.x, p.y, 0});
    }
    out.PushBack({strokes[i].end()->x, strokes[i].end()->y, 0});
  }
  return nothing ? 1 : 0;
}

}  // namespace kavrin::hwr
