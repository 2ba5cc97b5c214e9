#pragma once

#include "apexor/base.h"

namespace SCRB {

// What kind of writing a recognition asks for, and what a run of templates answers to.
struct CharType {
  uint32_t m_language = 0;  // a bit per language or script group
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
