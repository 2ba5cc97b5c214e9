#pragma once

#include <cstdint>

// Two-byte codes of running text to Johab and back: what every conversion of whole texts is made of.
namespace kavrin::utility::korean {

inline constexpr uint16_t kUnknown = 0x3F3F;  // "??"

// A result below 0x8000 is two ASCII characters: the likeness of a symbol, or kUnknown.
uint16_t KscToJohab(uint8_t lead, uint8_t trail);
uint16_t JohabToKsc(uint16_t johab);

}  // namespace kavrin::utility::korean
