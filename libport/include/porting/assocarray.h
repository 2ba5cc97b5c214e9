#pragma once

#include <algorithm>
#include <utility>

#include "porting/array.h"

namespace kavrin {

template <typename A, typename B>
struct Pair {
  A first;
  B second;
  friend bool operator==(const Pair&, const Pair&) = default;
};

template <typename K>
struct Less {
  bool operator()(const K& a, const K& b) const { return a < b; }
};

// A sorted map in one array: look-ups are binary searches, an insertion moves the later pairs. Made for the few dozen
// entries of a registry. It doesn't own what a pointer value points to.
template <typename K, typename V, typename Compare = Less<K>>
class AssocArray : public MutableArray<Pair<K, V>> {
 public:
  using Item = Pair<K, V>;

  // The pair with this key, or end().
  Item* Find(const K& key) {
    Item* at = LowerBound(key);
    return at != this->end() && !Compare()(key, at->first) ? at : this->end();
  }
  const Item* Find(const K& key) const { return const_cast<AssocArray*>(this)->Find(key); }

  // Where the key's pair stands and whether it is new. A key that is present keeps its value; growth that finds no
  // memory changes nothing and answers {end(), false}.
  std::pair<Item*, bool> Insert(const Item& item) {
    Item* at = LowerBound(item.first);
    if (at != this->end() && !Compare()(item.first, at->first)) return {at, false};
    const size_t index = at - this->begin();
    if (!this->PushBack(item)) return {this->end(), false};
    std::rotate(this->begin() + index, this->end() - 1, this->end());
    return {this->begin() + index, true};
  }

  // The value under key, value-initialised first when the key is new. Without memory: a scratch value, map unchanged.
  V& operator[](const K& key) {
    Item* at = Find(key);
    if (at == this->end()) at = Insert({key, V()}).first;
    if (at != this->end()) return at->second;
    static thread_local V lost;
    lost = V();
    return lost;
  }

  // The i-th pair in key order.
  Item& Nth(size_t i) { return this->data()[i]; }
  const Item& Nth(size_t i) const { return this->data()[i]; }

 private:
  Item* LowerBound(const K& key) {
    return std::lower_bound(this->begin(), this->end(), key,
                            [](const Item& item, const K& k) { return Compare()(item.first, k); });
  }
};

}  // namespace kavrin
