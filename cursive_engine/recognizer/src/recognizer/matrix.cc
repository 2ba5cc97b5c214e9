#include "recognizer/matrix.h"

#include <algorithm>

namespace recognizer {

namespace {

constexpr int kStartColumns = 3;  // a letter may leave out this many elements less one at its start

}  // namespace

Range CountVar(const Variant& variant, std::span<const uint8_t> costs, const int8_t* gains, Range input,
               int16_t* line) {
  const int count = static_cast<int>(costs.size());
  const int length = static_cast<int>(variant.elements.size());
  const int begin = std::max(input.first, 1) - 1;
  int end = begin;
  for (int k = 0; k < length; ++k) {
    const int skip = variant.elements[k].skip;
    const int8_t* gain = gains + k * count;
    end = std::min({count, input.end + length, input.end + k + 1});
    int left = 0, diagonal = 0;
    for (int c = begin; c < end; ++c) {
      const int above = line[c];
      left = std::max({left - costs[c], above - skip, diagonal + gain[c]});
      line[c] = static_cast<int16_t>(left);
      diagonal = above;
    }
    line[end] = 0;
  }
  return {begin, end};
}

Matrix::Matrix(const Prototypes& prototypes, const lowlevel::xrdata_type& xrdata)
    : prototypes_(prototypes), xrdata_(xrdata) {
  for (int i = 0; i < xrdata.count; ++i) costs_.push_back(xrdata.elements[i].penalty);
}

void Matrix::SetStart(int column) {
  std::fill(std::begin(input_line_), std::end(input_line_), int16_t{0});
  input_ = {column, std::min(column + kStartColumns, xrdata_.count)};
  int score = kStartWeight;
  for (int c = column; c < input_.end; ++c) {
    if (c > column) score -= costs_[c];
    input_line_[c] = static_cast<int16_t>(score);
  }
}

bool Matrix::CountSym(int code, uint8_t contexts) {
  const Letter* letter = prototypes_.Find(code);
  if (letter == nullptr) return false;
  const int count = xrdata_.count;
  std::vector<int8_t>& gains = gains_[code - kFirstCode];
  if (gains.empty()) {
    for (const Variant& variant : letter->variants) {
      for (const xrp_type& element : variant.elements) {
        for (int c = 0; c < count; ++c) gains.push_back(static_cast<int8_t>(element.Gain(xrdata_.elements[c])));
      }
    }
  }

  result_ = {count, 0};
  std::fill(std::begin(scores_), std::end(scores_), int16_t{0});
  const int8_t* gain = gains.data();
  for (int v = 0; v < kMaxVariants; ++v) {
    const Variant& variant = letter->variants[v];
    const int8_t* own = gain;
    gain += variant.elements.size() * count;
    if (variant.elements.empty() || !(variant.flags & contexts) || variant.penalty == kSwitchedOff) continue;
    int16_t line[lowlevel::kMaxXr + 2];
    std::copy(std::begin(input_line_), std::end(input_line_), line);
    const Range range = CountVar(variant, costs_, own, input_, line);
    result_ = {std::min(result_.first, range.first), std::max(result_.end, range.end)};
    for (int c = range.first; c < range.end; ++c) {
      const int score = line[c] - 2 * variant.penalty;
      if (score <= scores_[c]) continue;
      scores_[c] = static_cast<int16_t>(score);
      winners_[c] = static_cast<uint8_t>(v);
    }
  }
  return result_.end != 0;
}

}  // namespace recognizer
