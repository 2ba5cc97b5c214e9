// The sums over all cuts are made place by place, once from the beginning and once from the end. Together they tell how
// likely each stretch is to be a letter.
#include "cursive/lattice.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "recognizer/cutnet.h"

namespace models {

namespace {

using recognizer::CutNet;

constexpr int kLongest = 17;  // elements of a letter
constexpr size_t kOutputs = CutNet::kOutputs;
constexpr double kNever = -1e9;
// Ratings of other heights would do as well. This draws them to where the likelihoods of all texts have the sum 1.
constexpr double kLevelled = 0.02;

void Add(double more, double* sum) {
  const double high = std::max(*sum, more), low = std::min(*sum, more);
  *sum = low <= kNever ? high : high + std::log1p(std::exp(low - high));
}

}  // namespace

Lattice::Lattice(const SpelledWord& word) {
  const lowlevel::xrdata_type& xr = word.ink.string();
  std::vector<int> ends;
  for (int i = 0; i < xr.count; ++i) {
    if (xr.elements[i].flags & lowlevel::kLetterEnd) ends.push_back(i);
  }
  places_ = ends.size();
  for (size_t from = 0; from < places_; ++from) {
    for (size_t to = from + 1; to < places_ && ends[to] <= ends[from] + kLongest; ++to) {
      stretches_.push_back({from, to});
      views.emplace_back(xr, word.ink.rc(), ends[from] + 1, ends[to] - ends[from]);
    }
  }
  for (const char c : word.text) text_.push_back(static_cast<size_t>(CutNet::OutputOf(static_cast<uint8_t>(c))));
}

float Lattice::Compare(const std::vector<float>& ratings, std::vector<float>* slopes) const {
  const size_t count = stretches_.size(), letters = text_.size();
  constexpr float kImpossible = std::numeric_limits<float>::infinity();
  if (count == 0 || letters == 0) return kImpossible;
  // Of each stretch, whatever letter it is.
  std::vector<double> any(count);
  for (size_t i = 0; i < count; ++i) {
    const float* own = &ratings[i * kOutputs];
    const float most = *std::max_element(own, own + kOutputs);
    float sum = 0;
    for (size_t k = 0; k < kOutputs; ++k) sum += std::exp(own[k] - most);
    any[i] = most + std::log(sum);
  }
  std::vector<double> before(places_, kNever), behind(places_, kNever);
  before.front() = behind.back() = 0;
  for (size_t i = 0; i < count; ++i) Add(before[stretches_[i].from] + any[i], &before[stretches_[i].to]);
  for (size_t i = count; i-- > 0;) Add(behind[stretches_[i].to] + any[i], &behind[stretches_[i].from]);
  const double all = before.back();
  // The same for the text alone, by its letters used so far.
  std::vector<double> own_before((letters + 1) * places_, kNever), own_behind(own_before.size(), kNever);
  own_before.front() = own_behind.back() = 0;
  const auto rating = [&](size_t i, size_t letter) { return ratings[i * kOutputs + text_[letter]]; };
  for (size_t n = 0; n < letters; ++n) {
    for (size_t i = 0; i < count; ++i) {
      const double from = own_before[n * places_ + stretches_[i].from];
      if (from > kNever) Add(from + rating(i, n), &own_before[(n + 1) * places_ + stretches_[i].to]);
    }
  }
  for (size_t n = letters; n-- > 0;) {
    for (size_t i = count; i-- > 0;) {
      const double to = own_behind[(n + 1) * places_ + stretches_[i].to];
      if (to > kNever) Add(to + rating(i, n), &own_behind[n * places_ + stretches_[i].from]);
    }
  }
  const double own = own_before.back();
  if (own <= kNever) return kImpossible;

  slopes->assign(ratings.size(), 0);
  const double level = 1 + kLevelled * all / static_cast<double>(places_);
  for (size_t i = 0; i < count; ++i) {
    const auto [from, to] = stretches_[i];
    constexpr double kLeast = -10;
    float* slope = &(*slopes)[i * kOutputs];
    const double share = before[from] + behind[to] - all;
    if (share + any[i] > kLeast) {
      for (size_t k = 0; k < kOutputs; ++k) {
        slope[k] = static_cast<float>(level) * std::exp(static_cast<float>(share) + ratings[i * kOutputs + k]);
      }
    }
    for (size_t n = 0; n < letters; ++n) {
      const double used = own_before[n * places_ + from] + rating(i, n) + own_behind[(n + 1) * places_ + to] - own;
      if (used > kLeast) slope[text_[n]] -= static_cast<float>(std::exp(used));
    }
  }
  return static_cast<float>((all - own) / static_cast<double>(letters));
}

}  // namespace models
