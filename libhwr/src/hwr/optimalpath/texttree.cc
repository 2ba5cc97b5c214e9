#include "hwr/optimalpath/texttree.h"

#include <algorithm>

namespace kavrin::hwr {

uint32_t TextTree::Extend(uint32_t text, std::u16string_view more) {
  for (const char16_t unit : more) {
    // At most half of the slots are taken.
    if (2 * texts_.size() >= slots_.size() && !Grow()) return kNone;
    uint32_t* slot = FindSlot({text, unit});
    if (*slot == kEmpty) {
      *slot = texts_.size();
      texts_.PushBack({text, unit});
    }
    text = *slot;
  }
  return text;
}

bool TextTree::Write(uint32_t text, WideString* out) const {
  out->Clear();
  for (; text != kEmpty; text = texts_[text].shorter) {
    if (!out->PushBack(texts_[text].last)) return false;
  }
  std::reverse(out->begin(), out->end());
  return true;
}

uint32_t* TextTree::FindSlot(const Text& text) {
  const uint32_t mask = slots_.size() - 1;
  // Texts that differ in the last unit stand near each other, but apart: side by side they would make long searches.
  for (uint32_t i = text.shorter * 2654435769u + text.last * 5u;; ++i) {
    uint32_t* slot = &slots_[i & mask];
    const Text& found = texts_[*slot];
    if (*slot == kEmpty || (found.shorter == text.shorter && found.last == text.last)) return slot;
  }
}

bool TextTree::Grow() {
  const uint32_t size = std::max(1024u, 2 * slots_.size());
  if (!texts_.Reserve(size / 2) || !slots_.Reserve(size)) return false;
  if (texts_.empty()) texts_.PushBack({});  // the empty text
  slots_.Clear();
  slots_.Resize(size);
  for (uint32_t i = 1; i < texts_.size(); ++i) *FindSlot(texts_[i]) = i;
  return true;
}

}  // namespace kavrin::hwr
