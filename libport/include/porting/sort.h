#pragma once

#include <cstddef>
#include <utility>

namespace kavrin {

// Shell sort with gaps 1, 4, 13, 40, … Elements that compare equal are exchanged, so their final order follows from
// this exact procedure; callers' results rest on it.
template <typename Iterator, typename Compare>
void Sort(Iterator first, Iterator last, Compare compare) {
  const std::ptrdiff_t n = last - first;
  if (n < 2) return;
  std::ptrdiff_t gap = 1;
  while (gap < (n - 1) / 3) gap = 3 * gap + 1;
  for (; gap > 0; gap = (gap - 1) / 3) {
    for (std::ptrdiff_t i = gap; i < n; ++i) {
      for (std::ptrdiff_t j = i - gap; j >= 0 && !compare(first[j], first[j + gap]); j -= gap) {
        std::swap(first[j], first[j + gap]);
      }
    }
  }
}

template <typename Iterator>
void Sort(Iterator first, Iterator last) {
  Sort(first, last, [](const auto& a, const auto& b) { return a < b; });
}

}  // namespace kavrin
