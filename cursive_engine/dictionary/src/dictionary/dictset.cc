/*
 * Walks several dictionaries as one: the start offers the first letters of up to kMost of them,
 * each marked in its position's low byte with its dictionary's index, and every later step stays
 * in that dictionary.
 */
#include "dictionary/dictset.h"

#include <algorithm>

namespace dictionary {

namespace {

// Positions leave their lowest byte free: it tells whose they are.
constexpr uint32_t kOwner = 0xFF;

}  // namespace

int DictSet::GetNextSyms(const fw_buf_type* position, fw_buf_type* out) const {
  if (position != nullptr && position->position > kOwner) {
    fw_buf_type at = *position;
    const uint32_t owner = at.position & kOwner;
    at.position -= owner;
    const int count = dicts_[owner]->GetNextSyms(&at, out);
    for (int i = 0; i < count; ++i) out[i].position |= owner;
    return count;
  }
  int all = 0;
  for (size_t owner = 0; owner < std::min(dicts_.size(), kMost); ++owner) {
    fw_buf_type symbols[kMaxSymbols];
    // The dictionary fills a buffer of its own, as it may return more than out has room for. A
    // letter that two dictionaries share comes out twice, once for each owner.
    const int count = std::min(dicts_[owner]->GetNextSyms(nullptr, symbols), kMaxSymbols - all);
    for (int i = 0; i < count; ++i, ++all) {
      out[all] = symbols[i];
      out[all].position |= static_cast<uint32_t>(owner);
    }
  }
  return all;
}

bool DictSet::CheckWord(std::string_view word, uint8_t* attribute) const {
  return std::any_of(dicts_.begin(), dicts_.end(), [&](const auto& dict) { return dict->CheckWord(word, attribute); });
}

bool DictSet::compact() const {
  return std::any_of(dicts_.begin(), dicts_.end(), [](const auto& dict) { return dict->compact(); });
}

}  // namespace dictionary
