#pragma once

#include <string>

#include "cconv/korean.h"
#include "wesra/syllable.h"

// Test texts: Johab and KS C 5601 from readable literals and back.
namespace kavrin::wesra {

inline std::string Ksc(std::u16string_view text) {
  std::string ksc(2 * text.size(), '\0');
  ksc.resize(utility::korean::NarrowUnits(text.data(), text.size(), ksc.data(), ksc.size()));
  return ksc;
}

inline std::string Text(std::u16string_view text) {
  std::string johab = Ksc(text);
  KscToJohab(johab.data(), johab.size());
  return johab;
}

// UTF-8 of a Johab text.
inline std::string Readable(std::string_view johab) {
  std::string ksc(johab);
  JohabToKsc(ksc.data(), ksc.size());
  std::string utf8(3 * ksc.size() + 3, '\0');
  utility::korean::KSC2UTF(ksc.c_str(), utf8.data());
  return utf8.c_str();
}

}  // namespace kavrin::wesra
