#pragma once

#include <cstdint>

namespace umber {

// The template blocks of the engine. The numbers are those of the model files' makers and never change.
enum tagTemplate : int32_t {
  kLatinTemplate = 0,  // letters, digits and symbols
  kLatinExtendedTemplate = 1,
  kVietnameseTemplate = 4,  // tone marks
  kArabicTemplate = 5,      // Arabic and Urdu letters, digits of both forms
  kPersianTemplate = 6,
  kArabicSymbolTemplate = 7,
  kHangulTemplate = 8,
  kKanaTemplate = 9,
  kKanaMarkTemplate = 10,
  kBopomofoTemplate = 11,
  kHindiTemplate = 19,
  kBengaliTemplate = 20,
  kHebrewTemplate = 21,
};

// Blocks whose codes and model infos have one byte each; the others have two.
inline bool IsNarrow(tagTemplate id) { return id == kLatinTemplate || id == kArabicSymbolTemplate; }

}  // namespace umber
