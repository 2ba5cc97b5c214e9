#include "recognizer/marks.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "lowlevel/base.h"
#include "lowlevel/lowlevel.h"
#include "recognizer/prototypes.h"

namespace recognizer {

namespace {

// What an answer pays for a letter without its mark, and for a mark without a letter.
constexpr int kMissing = 10, kStray = 12;
constexpr int kStrayDash = 24;  // for a dash that stands for two dots
constexpr int kDash = 40;       // in percent of a small letter's height

bool IsDotted(uint8_t c) { return c == 'i' || c == 'j'; }

template <class Range>
void Extend(const Range& other, Range* range) {
  range->left = std::min(range->left, other.left);
  range->right = std::max(range->right, other.right);
}

}  // namespace

int MarksOver(uint8_t letter) {
  if (letter < 0x80) return IsDotted(letter);
  if (std::strchr("\xDF\xE6\xE7\xF8", letter) != nullptr) return 0;
  return std::strchr("\xE4\xEB\xEF\xF6\xFC\xFF", letter) != nullptr ? 2 : 1;
}

std::vector<Tick> FindTicks(const lowlevel::rc_type& rc) {
  constexpr double kHighest = 1.4, kWidest = 0.9, kLowest = 0.6, kDot = 0.25;  // in heights of small letters
  const double height = rc.line_height, lowest = rc.baseline - kLowest * height;
  std::vector<Tick> ticks;
  for (int first = 1, i = 1; i < rc.point_count; ++i) {
    if (rc.trace[i].y != lowlevel::kPenLift) continue;
    Tick tick = {first, i, INT16_MAX, INT16_MAX, INT16_MIN, INT16_MIN};
    for (int k = first; k < i; ++k) {
      const auto [x, y] = rc.trace[k];
      tick.left = std::min<int>(tick.left, x);
      tick.right = std::max<int>(tick.right, x);
      tick.top = std::min<int>(tick.top, y);
      tick.bottom = std::max<int>(tick.bottom, y);
    }
    if (first < i && tick.height() <= kHighest * height && tick.width() <= kWidest * height && tick.bottom <= lowest) {
      if (ticks.size() == kMostTicks) return {};
      ticks.push_back(tick);
    }
    first = i + 1;
  }
  // The bar of a t has the letter's top over it.
  std::erase_if(ticks, [&](const Tick& tick) {
    if (tick.width() <= std::max<double>(tick.height(), kDot * height)) return false;
    for (int k = 0; k < rc.point_count; ++k) {
      const auto [x, y] = rc.trace[k];
      const bool own = tick.first <= k && k < tick.end;
      if (!own && y != lowlevel::kPenLift && y < tick.top && tick.left <= x && x <= tick.right) return true;
    }
    return false;
  });
  std::sort(ticks.begin(), ticks.end(), [](const Tick& a, const Tick& b) { return a.x() < b.x(); });
  return ticks;
}

int CountTicks(const std::string& text) {
  int ticks = 0;
  for (const char c : text) {
    const auto letter = static_cast<uint8_t>(c);
    // Some write the bar of an f high above it.
    ticks += lowlevel::IsLower(letter) ? letter == 'f' || MarksOver(letter) > 0 : c == '\'';
  }
  return ticks;
}

MarkCheck::MarkCheck(const lowlevel::xrdata_type& xrdata, const lowlevel::rc_type& rc, std::span<const int> columns)
    : height_(std::max<int>(rc.line_height, 1)) {
  if (rc.language != lowlevel::kEnglish) ticks_ = FindTicks(rc);
  if (ticks_.empty()) return;
  for (size_t i = 1; i < columns.size(); ++i) {
    Range& body = bodies_.emplace_back();
    Range& marks = marks_.emplace_back();
    for (int k = columns[i - 1] + 1; k <= columns[i]; ++k) {
      const lowlevel::xrd_el_type& xr = xrdata.elements[k];
      if (lowlevel::X_IsBreak(&xr)) continue;
      Extend(Range{xr.box.left, xr.box.right}, lowlevel::GetXrMovable(&xr) ? &marks : &body);
    }
  }
}

int MarkCheck::CostOver(uint8_t letter, const Range& range, const Tick& tick) const {
  constexpr int kAside = 6, kBeyond = 14;  // for a small letter's height from its middle, and from its edge
  // In percent of that height: smaller ones are no accents, larger ones hardly dots.
  constexpr int kSmall = 20, kLarge = 35;
  constexpr int kDotForAccent = 8, kTooLarge = 80;
  const int x = tick.x(), size = std::max(tick.height(), tick.width()) * 100 / height_;
  const int beyond = std::max({0, range.left - x, x - range.right});
  const int aside = std::abs(x - (range.left + range.right) / 2);
  const int stray = CostAlone(tick);
  int cost = (beyond * kBeyond + aside * kAside) / height_;
  if (IsDotted(letter)) {
    cost += std::max(0, size - kLarge) * kTooLarge / 100;
  } else if (letter == 'f' || letter == 't') {
    if (tick.width() * 100 < kLarge * height_) cost = kStray;  // no bar
  } else if (lowlevel::IsLower(letter) && MarksOver(letter) == 1 && size < kSmall) {
    cost += kDotForAccent;
  }
  return std::min(cost, stray);
}

// What a mark costs that belongs to no letter. Dots slip in, and quotes; a dash was drawn for two dots.
int MarkCheck::CostAlone(const Tick& tick) const {
  const bool is_dash = tick.width() * 100 > kDash * height_ && tick.height() * 3 < tick.width();
  return is_dash ? kStrayDash : kStray;
}

// The cheapest way to give marks and letters to each other, both in their order.
int MarkCheck::Cost(const Partial& partial) const {
  constexpr int kHalf = 6;     // for one dot where two belong; a dash stands for both
  constexpr int kAstray = 10;  // for a quote that stands over a letter and not beside it
  const int count = static_cast<int>(ticks_.size());
  if (count == 0) return 0;
  std::array<int, kMostTicks + 1> best = {}, next;  // when the letters so far have as many marks
  std::array<int, kMostTicks> stray;                // what each costs without a letter
  for (int n = 0; n < count; ++n) {
    stray[n] = CostAlone(ticks_[n]);
    best[n + 1] = best[n] + stray[n];
  }
  for (int i = 0, begin = 0, end = 0; i < partial.length; ++i, begin = end) {
    end = begin + partial.spans[i];
    const auto c = static_cast<uint8_t>(partial.text[i]);
    // Other signs are made of marks, and some letters are written in several strokes.
    const bool any = lowlevel::IsLower(c) ? LooksLikeCapital(c, partial.variants[i]) || c == 'f' || c == 't'
                                          : std::strchr(".,-_", c) == nullptr;
    const int most = any ? count : MarksOver(c);
    if (begin == end || most == 0) continue;
    Range range, before, after;
    for (int k = begin; k < end; ++k) Extend(bodies_[k], &range);
    if (range.empty()) {
      for (int k = begin; k < end; ++k) Extend(marks_[k], &range);
      for (int k = begin; k > 0 && before.empty(); --k) before = bodies_[k - 1];
      for (size_t k = end; k < bodies_.size() && after.empty(); ++k) after = bodies_[k];
    }
    for (int n = 0; n <= count; ++n) {
      next[n] = best[n] + (any ? 0 : kMissing);
      for (int own = 1, cost = 0; own <= std::min(n, most); ++own) {
        const Tick& tick = ticks_[n - own];
        cost += CostOver(c, range, tick) + (tick.x() < before.right || tick.x() > after.left ? kAstray : 0);
        const bool half = !any && own < most && tick.width() * 100 < kDash * height_;
        next[n] = std::min(next[n], best[n - own] + cost + (half ? kHalf : 0));
      }
      if (n > 0) next[n] = std::min(next[n], next[n - 1] + stray[n - 1]);
    }
    best = next;
  }
  return best[count];
}

}  // namespace recognizer
