/*
 * Turns one candidate letter, a run of elements in xrdata, into two fixed arrays: signed bytes in
 * inputs and element types in elements. The constructor hands Draw to GetPolyCo; Draw puts down
 * the letter's box, and DrawLetter and DrawAround add the pictures behind it. The constructor then
 * scales and copies the results into inputs in the order way, place, pictures. The element types
 * come straight from xrdata, so they are filled even when GetPolyCo fails.
 */
#include "recognizer/letterview.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "lowlevel/lowlevel.h"
#include "recognizer/boxes.h"
#include "recognizer/tidyink.h"

namespace recognizer {

namespace {

using lowlevel::PS_point_type, lowlevel::_RECT;

// What GetPolyCo writes: the pen's way, and behind it what Draw makes of the letter.
struct Drawn {
  _RECT box;
  // As large as what way and place leave of kInputs, so the copy in the constructor ends where
  // inputs ends.
  int8_t pictures[LetterView::kInputs - LetterView::kWay - LetterView::kPlace];
};
struct Encoded {
  uint8_t way[LetterView::kWay];
  Drawn drawn;
};
// Draw casts a plain byte pointer to Drawn, so the box has to begin right behind the way, without
// padding.
static_assert(offsetof(Encoded, drawn) == LetterView::kWay);

// A picture in which ink is shared by the four cells around it.
template <int side>
class Picture {
 public:
  // Places go from 0 to side - 1.
  void Add(float x, float y, float ink) {
    // The cast rounds down, as places are not negative. At x = 2.25, column 2 gets three quarters
    // of the ink and column 3 one quarter.
    const int column = static_cast<int>(x), row = static_cast<int>(y);
    const float right = x - static_cast<float>(column), low = y - static_cast<float>(row);
    cells_[row][column] += ink * (1 - right) * (1 - low);
    cells_[row][column + 1] += ink * right * (1 - low);
    cells_[row + 1][column] += ink * (1 - right) * low;
    cells_[row + 1][column + 1] += ink * right * low;
  }
  int8_t* Write(int8_t* out) const {
    // Ink of 1 becomes 50, and from 2.54 on a cell stays at 127, the most an int8_t holds.
    constexpr float kInk = 50, kMost = 127;
    for (int row = 0; row < side; ++row) {
      for (int column = 0; column < side; ++column) {
        *out++ = static_cast<int8_t>(std::min(kInk * cells_[row][column], kMost));
      }
    }
    return out;
  }

 private:
  // One row and one column more than Write puts out: at place side - 1 Add still touches the next
  // cell, though with weight 0.
  float cells_[side + 1][side + 1] = {};
};

// Where a point lies in a picture.
struct Frame {
  float x, y;                // the middle
  float per_x, per_y, half;  // cells for a unit, and half of all cells

  // With x = 160, per_x = 7 / 120 and half = 3.5, the point 100 falls on column 0 and 220 on
  // column 7.
  float Column(float v) const { return (v - x) * per_x + half; }
  float Row(float v) const { return (v - y) * per_y + half; }
};

float Middle(int a, int b) { return static_cast<float>(a + b) / 2; }

// A lift is marked in y alone. Without this test the end of one stroke would be joined to the
// start of the next.
bool IsLine(const PS_point_type& a, const PS_point_type& b) {
  return a.y != lowlevel::kPenLift && b.y != lowlevel::kPenLift;
}

// Each piece of a line goes to the two directions between which it runs.
int8_t* DrawLetter(const PS_point_type* trace, const lowlevel::Part_of_letter* parts, const Frame& frame, int8_t* out) {
  // kDiagonal is about the square root of 2, so the ink of a piece stays close to its length in
  // cells.
  constexpr float kEdge = LetterView::kSide - 1, kDiagonal = 1.4F, kDot = 0.5F;
  Picture<LetterView::kSide> pictures[LetterView::kDirections];
  // Points outside the box are drawn on the edge, which also keeps Add inside its cells.
  const auto add = [&](int direction, float x, float y, float ink) {
    pictures[direction].Add(std::clamp(frame.Column(x), 0.0F, kEdge), std::clamp(frame.Row(y), 0.0F, kEdge), ink);
  };
  for (const auto* part = parts; part->last != 0; ++part) {
    // A part of a single point has no pieces, so the loop below would leave no trace of it.
    if (part->first == part->last) add(2, trace[part->first].x, trace[part->first].y, kDot);
    for (int i = part->first + 1; i <= part->last; ++i) {
      const PS_point_type &a = trace[i - 1], &b = trace[i];
      if (!IsLine(a, b)) continue;
      const float right = static_cast<float>(b.x - a.x) * frame.per_x,
                  down = static_cast<float>(b.y - a.y) * frame.per_y;
      const float across = std::abs(right), along = std::abs(down), x = Middle(a.x, b.x), y = Middle(a.y, b.y);
      // Directions go in eighths of a turn from 0, right, through 2, down, since y grows downward.
      // A piece 3 cells right and 1 down gives 2 to direction 0 and 1.4 to direction 1.
      add(across > along ? (right > 0 ? 0 : 4) : (down > 0 ? 2 : 6), x, y, std::abs(across - along));
      add(right > 0 ? (down > 0 ? 1 : 7) : (down > 0 ? 3 : 5), x, y, kDiagonal * std::min(across, along));
    }
  }
  for (const auto& picture : pictures) out = picture.Write(out);
  return out;
}

void DrawAround(const PS_point_type* trace, int first, int last, const lowlevel::Part_of_letter* parts,
                const Frame& frame, int8_t* out) {
  constexpr float kEdge = LetterView::kAroundSide - 1;
  Picture<LetterView::kAroundSide> picture;
  // A piece needs the point before it, so index 0 can't be the second point even when an element's
  // first is 0.
  for (int i = std::max(first, 1); i <= last; ++i) {
    const PS_point_type &a = trace[i - 1], &b = trace[i];
    if (!IsLine(a, b)) continue;
    // A piece goes by the index of its second point, as in DrawLetter, so what was drawn there is
    // left out here.
    bool own = false;
    for (const auto* part = parts; part->last != 0; ++part) own = own || (i > part->first && i <= part->last);
    const float x = frame.Column(Middle(a.x, b.x)), y = frame.Row(Middle(a.y, b.y));
    // Ink outside is dropped and not moved to the edge, where distant strokes would pile up.
    if (own || x < 0 || y < 0 || x > kEdge || y > kEdge) continue;
    picture.Add(x, y, static_cast<float>(std::abs(b.x - a.x) + std::abs(b.y - a.y)) * frame.per_x);
  }
  picture.Write(out);
}

int Draw(int start, int count, const lowlevel::xrdata_type* xrdata, const PS_point_type* trace, uint8_t* out,
         const _RECT* box, const lowlevel::Part_of_letter* parts) {
  constexpr int kNeighbours = 6;  // elements around the letter
  // A letter 4 wide and 120 high counts as 60 wide, so it covers a fifteenth of the picture's
  // width. kLeast keeps dots from being blown up and the divisions from meeting 0.
  constexpr float kLeast = 10, kThin = 0.5F;
  const auto width = static_cast<float>(box->right - box->left), height = static_cast<float>(box->bottom - box->top);
  // Each side takes the whole picture, but thin letters stay thin.
  const float across = std::max({width, kThin * height, kLeast}), down = std::max({height, kThin * width, kLeast});
  const float x = Middle(box->left, box->right), y = Middle(box->top, box->bottom);
  constexpr float kEdge = LetterView::kSide - 1, kAroundEdge = LetterView::kAroundSide - 1;
  // One scale for both directions keeps the proportions, and the letter's longer side takes half
  // the picture, which leaves room for neighbours.
  const float around = kAroundEdge / (2 * std::max(across, down));
  // These starting values make an empty range, so DrawAround draws nothing if no element is in
  // reach.
  int first = INT16_MAX, last = 0;
  const int end = std::min(xrdata->count, start + count + kNeighbours);
  for (int i = std::max(0, start - kNeighbours); i < end; ++i) {
    first = std::min<int>(first, xrdata->elements[i].first);
    last = std::max<int>(last, xrdata->elements[i].last);
  }
  auto* drawn = reinterpret_cast<Drawn*>(out);
  drawn->box = *box;
  int8_t* next = DrawLetter(trace, parts, {x, y, kEdge / across, kEdge / down, kEdge / 2}, drawn->pictures);
  DrawAround(trace, first, last, parts, {x, y, around, around, kAroundEdge / 2}, next);
  return 0;
}

bool IsBreak(const lowlevel::xrd_el_type& xr) { return xr.type >= lowlevel::X_BR && xr.type <= lowlevel::X_BR5; }

}  // namespace

// The letter is the elements from first to end - 1. Both first and count must be at least 1,
// because the elements at first - 1 and end - 1 are read.
LetterView::LetterView(const lowlevel::xrdata_type& xrdata, const lowlevel::rc_type& rc, int first, int count) {
  const int end = first + count;
  std::fill(std::begin(inputs), std::end(inputs), int8_t{0});
  inputs[kWay + kPlace - 1] = 64;  // always on
  // Not initialized; it is read only after GetPolyCo has answered 0. Otherwise inputs stays 0 but
  // for the constant.
  Encoded encoded;
  if (lowlevel::GetPolyCo(first, count, &xrdata, rc.trace, encoded.way, rc.language, Draw) == 0) {
    const _RECT& box = encoded.drawn.box;
    const float tidy = kTidyHeight, line = rc.line_height > 0 ? static_cast<float>(rc.line_height) : tidy;
    const auto slope = static_cast<float>(GetBaseBord(rc)) / 128;
    // The baseline is tilted about the middle of the whole trace and taken at the middle of this
    // letter.
    const float baseline = static_cast<float>(rc.baseline > 0 ? rc.baseline : rc.trace_box.bottom) +
                           slope * (Middle(box.left, box.right) - Middle(rc.trace_box.left, rc.trace_box.right));
    const auto width = static_cast<float>(box.right - box.left), height = static_cast<float>(box.bottom - box.top);
    // Each value is multiplied by 64 below and reaches its limit near 2 or -2. The subtracted 2
    // moves sizes, which are never negative, into that range: a letter as high as the line gives
    // 1.25 - 2 = -0.75, stored as -48.
    const float place[kPlace - 1] = {0.8F * (baseline - box.top) / line,
                                     0.8F * (baseline - box.bottom) / line,
                                     0.8F * (rc.trace_box.bottom - box.bottom) / tidy,
                                     0.8F * (box.top - rc.trace_box.top) / tidy,
                                     1.25F * height / line - 2,
                                     1.25F * width / line - 2,
                                     1.25F * height / tidy - 2,
                                     1.25F * width / tidy - 2,
                                     height / (width + 10) - 2,
                                     0.25F * static_cast<float>(count) - 2,
                                     first <= 1 ? 1.0F : -1.0F,
                                     end >= xrdata.count - 1 ? 1.0F : -1.0F,
                                     IsBreak(xrdata.elements[first - 1]) ? 1.0F : -1.0F,
                                     IsBreak(xrdata.elements[end - 1]) ? 1.0F : -1.0F,
                                     rc.line_height > 0 ? 0.6F * line / tidy : 0};
    int8_t* out = inputs;
    // Moves 0 to 255 onto -128 to 127.
    for (const uint8_t byte : encoded.way) *out++ = static_cast<int8_t>(byte - 128);
    for (const float v : place) *out++ = static_cast<int8_t>(std::clamp(64 * v, -127.0F, 127.0F));
    // The 1 steps over the constant set at the start.
    std::copy(std::begin(encoded.drawn.pictures), std::end(encoded.drawn.pictures), out + 1);
  }
  // Places without an element get 0, so each group keeps its position whatever the letter's
  // length. Elements before the letter and those at its end are listed backwards, nearest to the
  // border first.
  uint8_t* out = elements;
  const auto add = [&](int i, bool known) {
    *out++ = known && i >= 0 && i < xrdata.count ? xrdata.elements[i].type & 63 : 0;
  };
  for (int k = 1; k <= kBefore; ++k) add(first - k, true);
  for (int k = 0; k < kFirst; ++k) add(first + k, k < count);
  for (int k = 1; k <= kLast; ++k) add(end - k, k <= count);
  for (int k = 0; k < kBehind; ++k) add(end + k, true);
}

}  // namespace recognizer
