#pragma once

#include <string_view>

#include "porting/array.h"
#include "porting/string.h"

namespace kavrin::hwr {

// Numbers texts, the same text always the same. A text is kept as a shorter one and its last unit, so that finding or
// adding one costs as much as the units it adds, however long it is. Numbers are dense: what is known of the texts can
// stand in an array.
class TextTree {
 public:
  static constexpr uint32_t kEmpty = 0;  // the empty text
  static constexpr uint32_t kNone = UINT32_MAX;

  // The text followed by more units; kNone without memory.
  uint32_t Extend(uint32_t text, std::u16string_view more);
  // Writes a text out; false without memory.
  bool Write(uint32_t text, WideString* out) const;

 private:
  struct Text {
    uint32_t shorter;
    char16_t last;
  };

  // Where the text's number stands in slots_, or the free slot for it.
  uint32_t* FindSlot(const Text& text);
  bool Grow();

  MutableArray<Text> texts_;      // by number
  MutableArray<uint32_t> slots_;  // numbers, found by hash; kEmpty where free
};

}  // namespace kavrin::hwr
