#include "recognizer/beam.h"

#include <algorithm>

namespace recognizer {

void Partial::Add(int change) {
  weight = static_cast<int16_t>(weight + change);
  if (length) weights[length - 1] = static_cast<int8_t>(std::clamp(weights[length - 1] + change, -127, 127));
}

Position::Position(int beam, int delta) : delta_(delta), partials_(beam) {
  sections_[0].begin = 0;
  sections_[0].size = beam / 8;
  sections_[1].begin = beam / 8;
  sections_[1].size = beam - beam / 8;
  Clear();
}

void Position::Clear() {
  best_ = 0;
  for (Section& s : sections_) {
    s.count = s.threshold = 0;
    s.next = s.begin;
  }
  survivors.clear();
}

void Position::Insert(const Partial& partial) {
  const int weight = partial.weight, wide = delta_ + delta_ / 4;
  Section& s = sections_[IsDictionary(partial.kind)];
  partials_[s.next] = partial;
  if (IsDictionary(partial.kind)) {
    s.threshold = std::max({s.threshold, best_ - wide, weight - wide});
  } else if (weight > best_) {
    best_ = weight;
    s.threshold = std::max(s.threshold, weight - wide);
  }
  if (s.count < s.size) ++s.count;
  s.next = s.begin + s.count;
  if (s.count < s.size) return;
  const auto begin = partials_.begin() + s.begin;
  const auto worst =
      std::min_element(begin, begin + s.size, [](const Partial& a, const Partial& b) { return a.weight < b.weight; });
  s.next = static_cast<int>(worst - partials_.begin());
  s.threshold = std::max<int>(s.threshold, worst->weight);
}

void Position::Expect(int best, int free_threshold, int dictionary_threshold) {
  best_ = std::max(best_, best);
  sections_[0].threshold = std::max(sections_[0].threshold, free_threshold);
  sections_[1].threshold = std::max(sections_[1].threshold, dictionary_threshold);
}

void Position::Trim() {
  const Section& s = sections_[0];
  for (int i = 0; i < s.count; ++i) {
    if (partials_[i].weight < s.threshold) partials_[i].weight = 0;
  }
}

void Position::Sort() {
  survivors.clear();
  for (const Section& s : sections_) {
    for (int i = 0; i < s.count; ++i) survivors.push_back(&partials_[s.begin + i]);
  }
  std::stable_sort(survivors.begin(), survivors.end(),
                   [](const Partial* a, const Partial* b) { return a->weight > b->weight; });
  const auto last =
      std::find_if(survivors.begin(), survivors.end(), [&](const Partial* p) { return p->weight < best_ - delta_; });
  survivors.erase(last, survivors.end());
}

}  // namespace recognizer
