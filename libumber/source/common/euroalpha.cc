/*
 * Accepts a code by the languages set in rc, trying the Vietnamese range, then IsAlphaMode without
 * Latin languages, then the letter from FindEuroLetter.
 */
#include "common/calls.h"
#include "common/charclass.h"

namespace umber {

bool kavIsValidEuroAlpha(const tagKAVRC& rc, char16_t code, bool /*run_on*/) {
  if ((rc.nEuroLang1 & kVietnamese) != 0 && ((code >= 0x1ecd && code <= 0x1ef1) || code == u'ũ')) return true;
  if (IsAlphaMode(code) && (rc.nEuroLang2 & kLatinLanguages2) == 0) return true;
  const EuroLetter* letter = FindEuroLetter(code);
  return letter != nullptr && letter->In(rc);
}

}  // namespace umber
