#pragma once

#include "apexor/base.h"

namespace SCRB {

// Which languages templates are for: a request gets those that share a bit with it.
enum LanguageBit : uint32_t {
  kLatinBit = 0x1,
  kGreekBit = 0x2,
  kCyrillicBit = 0x4,  // all letters of the script, for languages without a bit of their own
  kHebrewBit = 0x8,
  kHindiBit = 0x20,
  kBengaliBit = 0x40,
  kKoreanBit = 0x200,
  kJapaneseBit = 0x400,
  kRussianBit = 0x1000,
  kLatin1Bit = 0x2000,  // letters with marks, those of western Europe
  kNumericBit = 0x4000,
  kSymbolBit = 0x8000,
  kGestureBit = 0x10000,
  kBulgarianBit = 0x20000,
  kLatinExBit = 0x40000,  // letters with marks, the others
  kUkrainianBit = 0x80000,
  kKazakhBit = 0x100000,
  kVietnameseBit = 0x200000,
  kBelarusianBit = 0x400000,
  kMongolianBit = 0x800000,
};

// Languages whose templates show the strokes of a character in few of the orders and directions that people write them
// in: the engine tries the others. Latin has templates for them.
inline constexpr uint32_t kAnyOrderBits = kGreekBit | kCyrillicBit | kHebrewBit | kHindiBit | kBengaliBit |
                                          kRussianBit | kBulgarianBit | kUkrainianBit | kKazakhBit | kBelarusianBit |
                                          kMongolianBit;

// What kind of writing a recognition asks for, and what a run of templates answers to.
struct CharType {
  uint32_t m_language = 0;  // bits of LanguageBit
  uint32_t m_reserved = 0;  // compared for equality only
  uint32_t m_type = 0;  // a bit per class of characters: 0x1 upper case, 0x2 lower case, 0x20 digits, 0x40 symbols ...
  friend bool operator==(const CharType&, const CharType&) = default;
};

// A template-set image. Whoever hands it to the engine keeps it alive while it's installed.
struct TemplateData {
  const uint8_t* m_data = nullptr;
  uint32_t m_size = 0;
};

}  // namespace SCRB
