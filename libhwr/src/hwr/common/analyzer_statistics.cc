#include <algorithm>
#include <cstdlib>
#include <numeric>

#include "hwr/common/analyzer.h"

namespace kavrin::hwr {

namespace {

// Profiles have many small values, for which counting is faster.
void SortValues(Analyzer::Values& values) {
  if (values.empty()) return;
  const auto [least, largest] = std::minmax_element(values.begin(), values.end());
  const int32_t first = *least;
  const int64_t range = int64_t{*largest} - first + 1;
  Analyzer::Values counts;
  if (range > 4 * int64_t{values.size()} || !counts.Reserve(range) || !counts.Resize(range)) {
    std::sort(values.begin(), values.end());
    return;
  }
  for (const int32_t value : values) ++counts[value - first];
  int32_t* next = values.begin();
  for (uint32_t i = 0; i < counts.size(); ++i) next = std::fill_n(next, counts[i], first + static_cast<int32_t>(i));
}

}  // namespace

int32_t Analyzer::Mean(const Values& values, bool skip_zero) {
  int64_t sum = 0;
  int64_t count = 0;
  for (const int32_t v : values) {
    if (skip_zero && v == 0) continue;
    sum += v;
    ++count;
  }
  return count == 0 ? 0 : static_cast<int32_t>(sum / count);
}

// Walks from the mean over the distinct values toward the side that holds more of them, until it doesn't any more. The
// answer is that value, the one before it (which may be the mean), or their middle, by how many are equal to it.
int32_t Analyzer::Median(const Values& values) {
  int32_t position = Mean(values, false);
  Values sorted;
  if (!sorted.Assign(values)) return position;
  SortValues(sorted);

  int64_t below = 0;
  int64_t equal = 0;
  int64_t above = 0;
  const auto stand_at = [&](int32_t value) {
    const auto [low, high] = std::equal_range(sorted.begin(), sorted.end(), value);
    below = low - sorted.begin();
    equal = high - low;
    above = sorted.end() - high;
    position = value;
  };
  stand_at(position);
  if (below == above) return position;
  const bool up = above > below;
  int64_t previous = position;
  while (up ? above > below : below > above) {
    previous = position;
    stand_at(up ? sorted[below + equal] : sorted[below - 1]);
  }
  const int64_t excess = std::abs(below - above);
  if (excess < equal) return position;
  return static_cast<int32_t>(excess == equal ? position - (position - previous) / 2 : previous);
}

Result Analyzer::SmoothValues(Values& values) {
  constexpr int64_t kWeights[] = {15, 12, 5};  // by distance
  constexpr int64_t kAll = kWeights[0] + 2 * (kWeights[1] + kWeights[2]);
  const int64_t size = values.size();
  // The unsmoothed values of the two entries before i: their places hold smoothed ones by now.
  int32_t before[2] = {0, 0};
  for (int64_t i = 0; i < size; ++i) {
    const int32_t value = values[i];
    int64_t sum = kWeights[0] * value;
    int64_t weights = kWeights[0];
    for (int64_t d = 1; d <= 2; ++d) {
      if (i - d >= 0) {
        sum += kWeights[d] * before[d - 1];
        weights += kWeights[d];
      }
      if (i + d < size) {
        sum += kWeights[d] * values[i + d];
        weights += kWeights[d];
      }
    }
    // A known divisor saves the division nearly always.
    values[i] = static_cast<int32_t>(weights == kAll ? sum / kAll : sum / weights);
    before[1] = before[0];
    before[0] = value;
  }
  return kSuccess;
}

// The threshold can only be one of the values, so the sorted values do for a histogram, however large they are.
bool Analyzer::GetThreshold(const Values& values, int32_t& threshold) {
  Values sorted;
  if (!sorted.Assign(values)) return false;
  SortValues(sorted);
  const int64_t sum = std::accumulate(sorted.begin(), sorted.end(), int64_t{0});
  const int64_t size = sorted.size();
  // Takes more than 64 bits only for values that no profile has; there an approximation does.
  double best = 0;
  int64_t low_sum = 0;
  for (int64_t i = 0; i + 1 < size; ++i) {
    low_sum += sorted[i];
    if (sorted[i] == sorted[i + 1]) continue;
    const int64_t low_count = i + 1;
    const int64_t high_count = size - low_count;
    const int64_t distance = low_sum / low_count - (sum - low_sum) / high_count;
    const double between =
        static_cast<double>(low_count * high_count) * (static_cast<double>(distance) * static_cast<double>(distance));
    if (between > best) {
      best = between;
      threshold = sorted[i];
    }
  }
  return true;
}

Result Analyzer::GetLocalMinMaxIndex(const Values& values, Values& indices) {
  indices.Clear();
  const uint32_t size = values.size();
  for (uint32_t i = 1; i + 1 < size;) {
    const int32_t previous = values[i - 1];
    const int32_t current = values[i];
    if (previous == current) {
      ++i;
      continue;
    }
    uint32_t next = i + 1;
    while (next < size && values[next] == current) ++next;
    if (next == size) break;
    if ((previous > current) == (values[next] > current)) {
      if (!indices.PushBack(static_cast<int32_t>((i - 1 + next) / 2))) return kOutOfMemory;
    }
    i = next;
  }
  return kSuccess;
}

Result Analyzer::GetLocalMinMaxY(const Trace& trace, Values& indices, bool smooth) {
  indices.Clear();
  Values heights;
  Values places;
  if (!heights.Reserve(trace.size()) || !places.Reserve(trace.size())) return kOutOfMemory;
  for (uint32_t i = 0; i < trace.size(); ++i) {
    if (Trace::IsMark(trace[i])) continue;
    heights.PushBack(trace[i].y);
    places.PushBack(static_cast<int32_t>(i));
  }
  if (smooth) (void)SmoothValues(heights);
  const Result result = GetLocalMinMaxIndex(heights, indices);
  for (int32_t& index : indices) index = places[index];
  return result;
}

Result Analyzer::EstimateCharSizeByMedian(const Trace& trace, int32_t& size, Values& extrema) {
  constexpr int32_t kMinHeight = 5;  // smaller ones are the tremble of a hand
  const Result result = GetLocalMinMaxY(trace, extrema, false);
  if (result != kSuccess) return result;

  if (extrema.size() <= 2) {
    const Rect bound = Trace::GetPointBound(trace.All());
    size = ClampToInt32(bound.Height() + 1);
    return kSuccess;
  }

  Values heights;
  if (!heights.Reserve(extrema.size())) return kOutOfMemory;
  for (uint32_t i = 1; i < extrema.size(); ++i) {
    const int64_t height = std::abs(int64_t{trace[extrema[i]].y} - trace[extrema[i - 1]].y);
    if (height > kMinHeight) heights.PushBack(ClampToInt32(height));
  }
  std::sort(heights.begin(), heights.end());
  size = heights.empty() ? kMinHeight : heights[heights.size() * uint64_t{2} / 3];
  return kSuccess;
}

}  // namespace kavrin::hwr
