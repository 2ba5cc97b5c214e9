#pragma once

#include <string_view>

#include "porting/string.h"

namespace kavrin::hwr {

// Where signs stand in Latin text. Most look like some letter or digit ("l", "1", "/", "|", "(", "!"), so that only
// their places tell them apart: a bar within a word is an "l". Costs are in units of a candidate's score.
class LatinSigns {
 public:
  static bool IsLetter(WideChar c) { return c >= 0xC0 || (c >= u'a' && c <= u'z'); }
  static bool IsDigit(WideChar c) { return c >= u'0' && c <= u'9'; }
  static bool IsSign(WideChar c) { return !IsLetter(c) && !IsDigit(c); }

  // What the languages of a request use apostrophes for.
  struct Apostrophes {
    bool elides = false;          // "l'eau"
    bool before_endings = false;  // "Ankara'da"
  };

  // Of the last character of an unfinished word, if it is a sign or stands somewhere behind one.
  static int32_t CostOfLast(std::u16string_view word, Apostrophes use);
  // Of the word's end, and of brackets that have no partner.
  static int32_t CostOfEnd(std::u16string_view word);
};

}  // namespace kavrin::hwr
