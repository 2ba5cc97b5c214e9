#pragma once

#include <cstdint>

#include "porting/string.h"

namespace kavrin::hwr {

// The marks that make other letters of Latin ones.
enum Accent : uint8_t {
  kGrave,
  kAcute,
  kCircumflex,
  kTilde,
  kMacron,
  kBreve,
  kDotAbove,
  kDiaeresis,
  kHookAbove,
  kRing,
  kDoubleAcute,
  kCaron,
  // Below the letter.
  kDotBelow,
  kCedilla,
  kOgonek,
  kAccents
};

// The letter with the accent; 0 where no language has that. Of several accents, the one below the letter comes first.
WideChar PutAccent(WideChar letter, Accent accent);

// The letter without its last accent, and which that was: kAccents for a plain letter.
struct AccentedLetter {
  WideChar letter;
  Accent accent;
};
AccentedLetter TakeAccent(WideChar letter);

}  // namespace kavrin::hwr
