// The loops over rows have no branches, which lets the compiler make vector code of them.

#include "hwr/common/inkrows.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>
#include <utility>

#include "hwr/common/analyzer.h"

namespace kavrin::hwr {
namespace {

constexpr int32_t kFar = 1 << 29;

}  // namespace

InkRows::InkRows(int32_t columns, int32_t rows, int32_t pen_width) : columns_(columns), rows_(rows) {
  // A larger pen covers no more.
  half_ = std::min((std::max(pen_width, -1) - 1) / 2, std::max(columns, rows));
  // A line that touches the image may begin and end outside.
  const size_t margin = Analyzer::kMaxDraws + 2 * size_t(std::max(half_, 0)) + 2;
  const size_t size = rows + 2 * margin;
  // Only the room is used: nothing of it is read before it's written.
  if (!room_.Reserve(4 * size + 4 * size_t(rows))) return;
  int32_t* at = room_.begin() + margin;
  for (int32_t** lane : {&pass_.first, &pass_.last, &spare_.first, &spare_.last}) {
    *lane = at;
    at += size;
  }
  at -= margin;
  for (int32_t** lane : {&outer_.first, &outer_.last, &sums_, &met_}) {
    *lane = at;
    at += rows;
  }
  std::fill_n(outer_.first, rows, kFar);
  std::fill_n(outer_.last, rows, -kFar);
  std::fill_n(sums_, 2 * rows, 0);
  complete_ = true;
}

void InkRows::MoveTo(int32_t x, int32_t y) {
  EndPass();
  x_ = x;
  y_ = y;
}

bool InkRows::LineTo(int32_t x, int32_t y) {
  const int64_t length = std::max(std::abs(int64_t{x} - x_), std::abs(int64_t{y} - y_)) + 1;
  if (length >= Analyzer::kMaxDraws) return false;
  const auto is_outside = [this](int32_t a, int32_t b, int32_t size) {
    return std::max(a, b) < -half_ || std::min(a, b) > size - 1 + half_;
  };
  if (!complete_ || half_ < 0 || is_outside(x_, x, columns_) || is_outside(y_, y, rows_)) {
    MoveTo(x, y);
    return true;
  }

  const int32_t direction = (y > y_) - (y < y_);
  if (direction * direction_ < 0) EndPass();
  int32_t* first = pass_.first + y_;
  int32_t* last = pass_.last + y_;
  if (top_ > bottom_) {
    top_ = bottom_ = y_;
    *first = *last = x_;
  }
  if (direction != 0) direction_ = direction;
  const uint32_t dx = std::abs(x - x_);
  const uint32_t dy = std::abs(y - y_);
  const int32_t step = x > x_ ? 1 : -1;
  // Bresenham's steps in closed form, because a step that waits for the one before takes several times as long. Where a
  // row begins is a quotient by 2 * dy. Its upper half is that of a product with `unit`, since lines are short.
  const uint64_t unit = 0xFFFFFFFFu / std::max(2u * dy, 1u) + 1;
  if (dx <= dy) {
    uint64_t place = dy * unit;
    for (uint32_t i = 0; i < dy; ++i) {
      place += 2 * dx * unit;
      first += direction;
      last += direction;
      *first = *last = x_ + step * static_cast<int32_t>(place >> 32);
    }
  } else {
    const auto leave_row = [&](int32_t at) {
      *first = std::min(*first, at);
      *last = std::max(*last, at);
    };
    uint64_t place = (dx + 2 * dy - 1) * unit;
    for (uint32_t i = 0; i < dy; ++i) {
      const int32_t at = x_ + step * static_cast<int32_t>(place >> 32);
      place += 2 * dx * unit;
      leave_row(at - step);
      first += direction;
      last += direction;
      *first = *last = at;
    }
    leave_row(x);
  }
  x_ = x;
  y_ = y;
  top_ = std::min(top_, y);
  bottom_ = std::max(bottom_, y);
  return true;
}

void InkRows::EndPass() {
  for (int32_t i = 0; i < half_ && top_ <= bottom_; ++i) Widen();
  const Pass pass = {std::max(top_, 0), std::min(bottom_ + 1, rows_), passed_.size()};
  if (pass.top < pass.end && !Keep(pass)) Draw(pass);
  direction_ = 0;
  top_ = 0;
  bottom_ = -1;
}

// By one pixel to all sides, the corners included.
void InkRows::Widen() {
  const auto [first, last] = pass_;
  const auto [wide_first, wide_last] = spare_;
  for (const int32_t row : {top_ - 2, top_ - 1, bottom_ + 1, bottom_ + 2}) {
    first[row] = kFar;
    last[row] = -kFar;
  }
  const int32_t top = --top_;
  const int32_t bottom = ++bottom_;
  for (int32_t row = top; row <= bottom; ++row) {
    wide_first[row] = std::min(std::min(first[row - 1], first[row]), first[row + 1]) - 1;
  }
  for (int32_t row = top; row <= bottom; ++row) {
    wide_last[row] = std::max(std::max(last[row - 1], last[row]), last[row + 1]) + 1;
  }
  std::swap(pass_, spare_);
}

// False when the drawing needs an image.
bool InkRows::Keep(const Pass& pass) {
  constexpr uint32_t kMaxPasses = 4096;
  constexpr uint32_t kMaxPassed = 1 << 18;
  const uint32_t size = pass.end - pass.top;
  const uint32_t needed = pass.at + 2 * size;
  if (!image_.empty() || passes_.size() == kMaxPasses || needed > kMaxPassed) return false;
  complete_ = complete_ && (needed <= passed_.capacity() || passed_.Reserve(std::max(2 * needed, 4096u))) &&
              (passes_.size() < passes_.capacity() || passes_.Reserve(std::max(2 * passes_.size(), 32u)));
  if (!complete_) return true;
  passed_.Resize(needed);
  passes_.PushBack(pass);

  const int32_t end = columns_ - 1;
  const int32_t* const drawn_first = pass_.first + pass.top;
  const int32_t* const drawn_last = pass_.last + pass.top;
  int32_t* const first = passed_.begin() + pass.at;
  int32_t* const last = first + size;
  for (uint32_t i = 0; i < size; ++i) {
    const int32_t from = std::max(drawn_first[i], 0);
    const int32_t to = std::min(drawn_last[i], end);
    first[i] = from > to ? kFar : from;
    last[i] = from > to ? -kFar : to;
  }
  int32_t* const outer_first = outer_.first + pass.top;
  int32_t* const outer_last = outer_.last + pass.top;
  int32_t* const sums = sums_ + pass.top;
  int32_t* const met = met_ + pass.top;
  for (uint32_t i = 0; i < size; ++i) {
    met[i] |= (first[i] <= outer_last[i]) & (last[i] >= outer_first[i]);
    sums[i] += std::max(last[i] - first[i] + 1, 0);
  }
  for (uint32_t i = 0; i < size; ++i) outer_first[i] = std::min(outer_first[i], first[i]);
  for (uint32_t i = 0; i < size; ++i) outer_last[i] = std::max(outer_last[i], last[i]);
  return true;
}

void InkRows::Draw(const Pass& pass) {
  const auto draw = [this](int32_t row, int32_t first, int32_t last) {
    first = std::max(first, 0);
    last = std::min(last, columns_ - 1);
    if (first <= last) std::fill_n(image_.begin() + int64_t{row} * columns_ + first, last - first + 1, uint8_t{1});
  };
  if (image_.empty()) {
    const size_t size = size_t(rows_) * columns_;
    complete_ = complete_ && image_.Reserve(size) && image_.Resize(size);
    if (!complete_) return;
    for (const Pass& kept : passes_) {
      const int32_t* first = passed_.begin() + kept.at;
      const int32_t* last = first + (kept.end - kept.top);
      for (int32_t row = kept.top; row < kept.end; ++row) draw(row, *first++, *last++);
    }
  }
  for (int32_t row = pass.top; row < pass.end; ++row) draw(row, pass_.first[row], pass_.last[row]);
}

bool InkRows::Count(MutableArray<int32_t>& counts) {
  EndPass();
  if (!complete_ || !counts.Reserve(rows_) || !row_.Reserve(passes_.size())) return false;
  counts.Clear();
  counts.Resize(rows_);
  for (int32_t row = 0; row < rows_; ++row) {
    if (!image_.empty()) {
      const uint8_t* pixels = image_.begin() + int64_t{row} * columns_;
      counts[row] = std::accumulate(pixels, pixels + columns_, 0);
    } else {
      counts[row] = met_[row] == 0 ? sums_[row] : CountMet(row);
    }
  }
  return true;
}

int32_t InkRows::CountMet(int32_t row) {
  row_.Clear();
  for (const Pass& pass : passes_) {
    if (row < pass.top || row >= pass.end) continue;
    const int32_t* first = passed_.begin() + pass.at + (row - pass.top);
    row_.PushBack({*first, first[pass.end - pass.top]});
  }
  const auto is_before = [](const auto& a, const auto& b) { return a.first < b.first; };
  // Writing goes to the right.
  if (!std::is_sorted(row_.begin(), row_.end(), is_before)) std::sort(row_.begin(), row_.end(), is_before);
  int32_t count = 0;
  int32_t end = 0;  // of what has been counted
  for (const auto& [first, last] : row_) {
    count += std::max(last + 1 - std::max(first, end), 0);
    end = std::max(end, last + 1);
  }
  return count;
}

}  // namespace kavrin::hwr
