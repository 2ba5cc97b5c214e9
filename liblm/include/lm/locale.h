#pragma once

#include "lm/languagerange.h"
#include "porting/string.h"

namespace kavrin::lm {

// What the framework knows of the characters of single languages: letters beyond ASCII, upper and lower case,
// punctuation. Constant tables only, for any thread.
class Locale {
 public:
  using Language = LanguageRange::Language;

  // The letters that a language adds to ASCII, closed with zero, or its whole alphabet where it has little in common
  // with ASCII; null for languages without a set. Template recognizers take it as their character set.
  static const WideChar* GetCodeSet(Language language);
  static bool IsCodeInSet(const WideChar* set, WideChar c);  // the set is not null

  static bool IsLatin(Language language);  // whether its words are written in Latin letters

  static bool IsSymbol(WideChar c);  // ASCII punctuation

  // Languages without letters here (Greek, the scripts) have none at all.
  static bool IsAlpha(WideChar c, Language language);

  // Case goes by script, which follows from the language: the Cyrillic rules leave Latin letters alone.
  static bool IsUpper(WideChar c, Language language);
  static WideChar ToLower(WideChar c, Language language);
  static WideChar ToUpper(WideChar c, Language language);
  static WideString StrLwr(const WideString& text, Language language);
  static WideString StrUpr(const WideString& text, Language language);

  // The English name of a two-letter code of the older ISO 639 ("iw" is Hebrew); empty when there is none.
  static void ISOCodeToLanguage(const WideString& code, WideString& name);

 private:
  static constexpr int kISOLanguages = 136;
  static const WideChar* const language_iso_string_[kISOLanguages];
  static const WideChar* const language_string_[kISOLanguages];
};

}  // namespace kavrin::lm
