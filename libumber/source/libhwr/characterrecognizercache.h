#pragma once

#include <tuple>

#include "common/records.h"
#include "porting/assocarray.h"

namespace kavrin::hwr {

// Remembers what a character was read as, so that the same strokes in the same place needn't be read twice.
class CharacterRecognizerCache : public BuiltinBase {
 public:
  void Clear() { results_.Clear(); }

  // Null when the character isn't known. Valid until the next change.
  const umber::tagKAVRESULT* Get(const umber::tagKAVINKC& ink, const umber::tagKAVRECT& box) const {
    const auto* found = results_.Find({ink.nStrokes, box});
    return found == results_.end() ? nullptr : &found->second;
  }

  // Replaces what was known. False without memory.
  bool Set(const umber::tagKAVINKC& ink, const umber::tagKAVRECT& box, const umber::tagKAVRESULT& result) {
    const auto [at, is_new] = results_.Insert({{ink.nStrokes, box}, result});
    if (at == results_.end()) return false;
    if (!is_new) at->second = result;
    return true;
  }

 private:
  struct KeyType {
    int32_t strokes;
    umber::tagKAVRECT box;

    friend bool operator<(const KeyType& a, const KeyType& b) {
      const auto fields = [](const KeyType& k) {
        return std::tie(k.strokes, k.box.nLeft, k.box.nTop, k.box.nRight, k.box.nBottom);
      };
      return fields(a) < fields(b);
    }
  };

  AssocArray<KeyType, umber::tagKAVRESULT> results_;
};

}  // namespace kavrin::hwr
