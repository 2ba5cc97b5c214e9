/*
 * Brings a word's strokes into the form that the low-level analysis takes, runs the analysis, and
 * marks in its result where the word might be divided. Frame moves and shrinks the strokes,
 * PointsOf strings them together with pen lifts, and WordInk owns the elements that come out.
 * MarkGaps needs the result of Analyse and finds the strokes again by their lifts.
 */
#include "recognizer/word.h"

#include <algorithm>
#include <cstdlib>
#include <new>
#include <utility>

#include "lowlevel/base.h"
#include "lowlevel/lowlevel.h"
#include "recognizer/wordcutter.h"

namespace recognizer {

namespace {

// The analysis works with 16 bits, and its steps add widths and heights.
constexpr int64_t kLargest = 6500;
constexpr int kMargin = 100;
constexpr size_t kMostPoints = lowlevel::kMaxPoints - 2;

uint16_t MarkClasses(int language) {
  switch (language) {
    case lowlevel::kEnglish:
      return 1;
    case lowlevel::kFrench:
      return 4;
    case lowlevel::kGerman:
      return 2;
    case lowlevel::kItalian:
      return 7;
    case lowlevel::kSwedish:
    case lowlevel::kNorwegian:
    case lowlevel::kDanish:
    case lowlevel::kFinnish:
      return 9;
    default:
      return 15;
  }
}

}  // namespace

Box BoxOf(const Strokes& strokes) {
  Box box;
  for (const auto& stroke : strokes) {
    for (const auto& [x, y] : stroke) {
      box.left = std::min<int64_t>(box.left, x);
      box.right = std::max<int64_t>(box.right, x);
      box.top = std::min<int64_t>(box.top, y);
      box.bottom = std::max<int64_t>(box.bottom, y);
    }
  }
  return box;
}

// The size is at least kLargest, so small words are moved but not enlarged.
Frame::Frame(const Strokes& word)
    : box_(BoxOf(word)), size_(std::max({box_.right - box_.left, box_.bottom - box_.top, kLargest})) {}

double Frame::scale() const { return static_cast<double>(kLargest) / static_cast<double>(size_); }

double Frame::PlaceY(double y) const { return (y - static_cast<double>(box_.top)) * scale() + kMargin; }

// Both directions share one scale, which keeps the word's shape. In a word 13000 wide, a point
// 6500 from the left lands at 6500 * 6500 / 13000 + 100 = 3350.
lowlevel::PS_point_type Frame::Place(const StrokePoint& p) const {
  return {static_cast<int16_t>((p.x - box_.left) * kLargest / size_ + kMargin),
          static_cast<int16_t>((p.y - box_.top) * kLargest / size_ + kMargin)};
}

// The result begins with a lift, and each stroke ends with one, even an empty stroke. Lifts are
// not thinned out, so very many strokes can still exceed kMaxPoints, and Analyse then returns
// false.
std::vector<lowlevel::PS_point_type> PointsOf(const Strokes& word, const Frame& frame) {
  size_t count = 0;
  for (const auto& stroke : word) count += stroke.size() + 1;
  // Very long words lose points evenly.
  const size_t step = count / kMostPoints + 1;
  std::vector<lowlevel::PS_point_type> points = {{0, lowlevel::kPenLift}};
  for (const auto& stroke : word) {
    for (size_t k = 0; k < stroke.size(); k += step) points.push_back(frame.Place(stroke[k]));
    points.push_back({0, lowlevel::kPenLift});
  }
  return points;
}

WordInk::WordInk() { lowlevel::AllocXrdata(&string_, lowlevel::kMaxXr); }
WordInk::~WordInk() { lowlevel::FreeXrdata(&string_); }

// rc_ points into the points, so the two have to change places together. Each destructor then
// frees the elements it got in exchange.
void WordInk::Swap(WordInk* other) {
  std::swap(points, other->points);
  std::swap(rc_, other->rc_);
  std::swap(string_, other->string_);
}

// Returns false for too many points or a failed analysis. Lack of memory throws instead, and is
// asked for before the result is looked at.
bool WordInk::Analyse(int language, const ExpectedLine& line, const std::function<bool()>* stop) {
  if (string_.elements == nullptr) throw std::bad_alloc();
  if (points.size() > lowlevel::kMaxPoints) return false;
  (void)lowlevel::HWRMemoryRanOut();
  rc_ = {};
  rc_.mark_classes = MarkClasses(language);
  rc_.rec_flags = lowlevel::kTextFlags;
  rc_.rec_mode = 1;
  rc_.language = language;
  rc_.point_count = static_cast<int16_t>(points.size());
  rc_.trace = points.data();
  rc_.stop = stop;
  const int32_t measures[] = {0, 0, line.slant};
  rc_.ws_results = measures;
  if (line.height > 0) {
    constexpr int kHalfSure = 50;
    rc_.exp_line_height = static_cast<int16_t>(line.height);
    rc_.exp_baseline = static_cast<int16_t>(line.baseline);
    rc_.exp_upper_conf = rc_.exp_base_conf = line.sure ? 100 : kHalfSure;
  }
  lowlevel::PreprocessTrajectory(&rc_);
  // This pointed to a local array, which must not be reached through rc_ after the call.
  rc_.ws_results = nullptr;
  const bool found = lowlevel::low_level(points.data(), &string_, &rc_) == 0;
  rc_.stop = nullptr;
  if (lowlevel::HWRMemoryRanOut()) throw std::bad_alloc();
  if (!found) return false;
  // The analysis marks the usual ends of letters. But any join may go up from the bottom, as that from p to l does.
  for (int i = 1; i + 1 < string_.count; ++i) {
    lowlevel::xrd_el_type& xr = string_.elements[i];
    const int next = lowlevel::xr_type_merits[string_.elements[i + 1].type & 63];
    if (lowlevel::xr_type_merits[xr.type & 63] & lowlevel::kXrLower && next & lowlevel::kXrUpper)
      xr.flags |= lowlevel::kLetterEnd;
  }
  return true;
}

// The gaps are one rating for each stroke, read when its lift is met; the last stroke's is not
// used. A rating of 0 is no gap, and sure ones, either way, leave the elements as they are.
void WordInk::MarkGaps(const std::vector<int>& gaps) {
  int stroke = 0, right = 0, x = 0;
  // Bits 4 to 6 hold the grade, and the old one is cleared first. A gap of 45 is graded 3, one of
  // -50 is graded 5.
  const auto set = [](lowlevel::xrd_el_type* xr, int gap) {
    xr->flags = static_cast<uint8_t>((xr->flags & ~(7 << 4)) | gap << 4);
  };
  for (size_t i = 1; i < points.size() && stroke + 1 < static_cast<int>(gaps.size()); ++i) {
    if (points[i].y != lowlevel::kPenLift) {
      right = std::max<int>(right, points[i].x);
      continue;
    }
    const int gap = gaps[stroke++];
    if (right > 0) x = std::exchange(right, 0);  // a stroke may be empty
    if (gap == 0 || std::abs(gap) >= kSureGap) continue;
    // The search runs from the end, so the last break that fits wins: by its first point, or
    // because its box spans the stroke's right edge.
    for (int k = string_.count - 2; k > 0; --k) {
      lowlevel::xrd_el_type& xr = string_.elements[k];
      if (!lowlevel::X_IsBreak(&xr)) continue;
      if (xr.first + 1 != static_cast<int>(i) && (x < xr.box.left || x > xr.box.right)) continue;
      set(&xr, gap >= 70 ? 2 : gap >= 30 ? 3 : gap >= -30 ? 4 : gap >= -70 ? 5 : 6);
      break;
    }
  }
  // A word may follow a dash.
  for (int k = 2; k + 2 < string_.count; ++k) {
    lowlevel::xrd_el_type* xr = string_.elements + k;
    const auto parts = [](const lowlevel::xrd_el_type& e) {
      return e.type == lowlevel::X_BR || e.type == lowlevel::X_BR2;
    };
    if ((xr->type != lowlevel::X_ST && xr->type != lowlevel::X_XT) || !parts(xr[-1]) || !parts(xr[1])) continue;
    set(xr - 1, 0);
    set(xr + 1, 1);
  }
}

}  // namespace recognizer
