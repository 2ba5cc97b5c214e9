#pragma once

#include <algorithm>
#include <string_view>

#include "porting/string.h"

namespace kavrin::lm {

// How a language writes words: what the parsers of Latin, Cyrillic and Greek words differ in.
struct WordForm {
  // Rules for digits and marks, named after a language that has them.
  enum Grammar : uint8_t {
    kEnglish,     // "10%"; "x&y" and "U.S." are joined words
    kGerman,      // as English, but no % after digits
    kTurkish,     // as German, but only ' and - join words
    kIndonesian,  // as Turkish, but ' is a closing quote as well, not a joint
    kVietnamese,  // as Turkish, but one toned letter at most between joints, and no plural "CDs"
    kGrammars,
  };

  Grammar grammar;
  // Letters beside those of ASCII: Latin ones of both cases in any order, or each case in ascending order.
  std::u16string_view letters = {};
  std::u16string_view capitals = {};
  std::u16string_view small_letters = {};
  bool ascii_letters = true;
  std::u16string_view symbols = {};  // marks beyond ASCII that may stand alone
  std::u16string_view toned_capitals = {};
  std::u16string_view toned_small_letters = {};

  constexpr bool IsSorted() const {
    return std::ranges::is_sorted(capitals) && std::ranges::is_sorted(small_letters) &&
           std::ranges::is_sorted(symbols) && std::ranges::is_sorted(toned_capitals) &&
           std::ranges::is_sorted(toned_small_letters);
  }

  // Whether word is written so. Puts its dictionary form in out and sets bits of WordFlags; flags may be null.
  bool Parse(std::u16string_view word, bool number_tag, WideString* out, int32_t* flags) const;
};

}  // namespace kavrin::lm
