/*
 * Looks the letter up in a table of composed forms and then judges by the place of the stroke.
 */
#include "lines/cedilla.h"

#include "common/calls.h"
#include "lines/helpers.h"

namespace umber {

bool IsLatinCedilla(const tagKAVRC& rc, char16_t letter, const tagKAVRECT& letter_box, const tagKAVRECT& stroke) {
  constexpr std::u16string_view kLetters = u"CcAaEeGIiKkLlNnRrSsTtUu";
  constexpr std::u16string_view kComposed = u"ÇçĄąĘęĢĮįĶķĻļŅņŖŗŞşŢţŲų";
  static_assert(kLetters.size() == kComposed.size());
  const size_t i = kLetters.find(letter);
  if (i == kLetters.npos || !kavIsValidEuroAlpha(rc, kComposed[i], true)) return false;
  // For a letter from 0 to 90 the stroke must begin beyond 60, in the lowest third.
  if (3 * stroke.nTop <= letter_box.nTop + 2 * letter_box.nBottom) return false;
  return letter_box.Height() >= 5 * GetColumnsBetween(letter_box, stroke);
}

}  // namespace umber
