/*
 * Keeps the partial answers of one place in two fixed sections, free strings and dictionary words,
 * each with its own threshold. Insert fills a section, then overwrites its lightest entry; it
 * doesn't test the weight, which is left to Accepts. Trim collects the survivors and Sort orders
 * them by the weights they have by then. Survivors point into the slots, so a later Insert can
 * change what they show.
 */
#include "recognizer/beam.h"

#include <algorithm>
#include <array>

namespace recognizer {

void Partial::Add(int change) {
  weight = static_cast<int16_t>(weight + change);
  // The share is held within -127 and 127 while the total takes the whole change: a share of 100
  // plus 50 becomes 127.
  if (length) weights[length - 1] = static_cast<int8_t>(std::clamp(weights[length - 1] + change, -127, 127));
}

// A beam of 256 gives 32 slots to free strings and 224 to dictionaries. With more than kMaxBeam,
// slot numbers would run into the weight in the keys.
Position::Position(int beam, int delta) : delta_(delta), partials_(beam), keys_(2 * beam) {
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

Partial* Position::Insert(const Partial& partial, int weight) {
  const int wide = delta_ + delta_ / 4;
  Section& s = sections_[IsDictionary(partial.kind)];
  Partial* slot = &partials_[s.next];
  *slot = partial;
  slot->weight = static_cast<int16_t>(weight);
  int32_t* keys = &keys_[2 * s.begin];
  int node = s.size + s.next - s.begin;
  // Weight 100 in slot 37 makes 25637: the least key belongs to the lightest entry, and its low 8
  // bits are the slot.
  keys[node] = weight * kMaxBeam + s.next;
  while (node /= 2) keys[node] = std::min(keys[2 * node], keys[2 * node + 1]);
  if (IsDictionary(partial.kind)) {
    s.threshold = std::max({s.threshold, best_ - wide, weight - wide});
  } else if (weight > best_) {
    best_ = weight;
    s.threshold = std::max(s.threshold, weight - wide);
  }
  if (s.count < s.size) ++s.count;
  s.next = s.begin + s.count;
  // Until the section is full its tree may hold keys from before Clear, so the root is not read.
  if (s.count < s.size) return slot;
  s.next = keys[1] & (kMaxBeam - 1);
  s.threshold = std::max(s.threshold, (keys[1] - s.next) / kMaxBeam);
  return slot;
}

void Position::Expect(int best, int free_threshold, int dictionary_threshold) {
  best_ = std::max(best_, best);
  sections_[0].threshold = std::max(sections_[0].threshold, free_threshold);
  sections_[1].threshold = std::max(sections_[1].threshold, dictionary_threshold);
}

void Position::Trim() {
  survivors.clear();
  for (const Section& s : sections_) {
    for (int i = s.begin; i < s.begin + s.count; ++i) {
      Partial& p = partials_[i];
      if (!IsDictionary(p.kind) && p.weight < s.threshold) p.weight = 0;
      if (p.weight >= best_ - delta_) survivors.push_back(&p);
    }
  }
}

void Position::Sort() {
  // Equal ones stay in their order.
  std::array<int32_t, kMaxBeam> keys;
  int count = 0;
  for (const Partial* p : survivors) {
    if (p->weight < best_ - delta_) continue;
    keys[count++] = -p->weight * kMaxBeam + static_cast<int>(p - partials_.data());
  }
  std::sort(keys.begin(), keys.begin() + count);
  survivors.clear();
  for (int i = 0; i < count; ++i) survivors.push_back(&partials_[keys[i] & (kMaxBeam - 1)]);
}

}  // namespace recognizer
