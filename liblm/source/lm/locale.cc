#include "lm/locale.h"

#include <algorithm>
#include <iterator>
#include <span>
#include <string_view>

namespace kavrin::lm {
namespace {

using Language = LanguageRange::Language;

enum Letters { kWithAscii, kOnlySet };

// What letters a language has. The template recognizers take the set, in this order, as their characters.
struct Alphabet {
  Language language;
  Letters letters;       // whether ASCII letters outside the set count as well
  const char* excluded;  // ASCII letters that are none in either case, even if the set has them
  const WideChar* set;
};
constexpr Alphabet kAlphabets[] = {
    {LanguageRange::kAlbanian, kWithAscii, "", u"ÇËçë"},
    {LanguageRange::kBasque, kWithAscii, "", u"ÑÜñüŔŕ"},
    {LanguageRange::kBelarusian, kOnlySet, "qwxy", u"АБВГДЕЁЖЗІЙКЛМНОПРСТУЎФХЦЧШЫЬЭЮЯабвгдеёжзійклмнопрстуўфхцчшыьэюя"},
    {LanguageRange::kBulgarian, kOnlySet, "qwxy", u"АБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЬЮЯабвгдежзийклмнопрстуфхцчшщъьюя"},
    {LanguageRange::kCatalan, kWithAscii, "", u"ÀÈÉÍÏÒÓÚÜÇĿÑàèéíïòóúüçŀñ"},
    {LanguageRange::kCroatian, kWithAscii, "qwxy", u"ČĆĐŠŽčćđšž"},
    {LanguageRange::kCzech, kWithAscii, "", u"ÁČĎÉĚÍŇÓŘŠŤÚŮÝŽáčďéěíňóřšťúůýž"},
    {LanguageRange::kDanish, kWithAscii, "", u"ÂÅÆÈÉÒÓÔØâåæèéòóôø"},
    {LanguageRange::kDutch, kWithAscii, "", u"ÄÉËÏÖÜäéëïöü"},
    {LanguageRange::kEnglish, kWithAscii, "", nullptr},
    {LanguageRange::kEstonian, kWithAscii, "", u"ÄÕÖÜŠŽäõöüšž"},
    {LanguageRange::kFinnish, kWithAscii, "", u"ÄÅÖäåö"},
    {LanguageRange::kFrench, kWithAscii, "", u"ÀÂÄÆÇÈÉÊËÎÏÔÙÛÜŒàâäæçèéêëîïôùûüœ"},
    {LanguageRange::kGaelic, kWithAscii, "jkqvwxyz", u"abcdefghilmnoprstuàèìòùáéó"},
    {LanguageRange::kGalician, kWithAscii, "jkwy", u"ÁÉÍÓÚÜÑáéíóúüñ"},
    {LanguageRange::kGerman, kWithAscii, "", u"ÄÖÜäöüß"},
    {LanguageRange::kHungarian, kWithAscii, "qwxy", u"ÁáÉéÍíÓÖŐóöőÚÜŰúüű"},
    {LanguageRange::kIcelandic, kOnlySet, "qwxy", u"AÁBDÐEÉFGHIÍJKLMNOÓPRSTUÚVXYÝÞÆÖaábdðeéfghiíjklmnoóprstuúvxyýþæö"},
    {LanguageRange::kIrish, kWithAscii, "", u"ÁÉÍÓÚáéíóú"},
    {LanguageRange::kItalian, kWithAscii, "", u"ÀÈÉÌÍÎÒÓÙÚàèéìíîòóùú"},
    {LanguageRange::kKazakh, kOnlySet, "qwxy",
     u"АӘБВГҒДЕЁЖЗИЙКҚЛМНҢОӨПРСТУҰҮФХҺЦЧШЩЪЫІЬЭЮЯаәбвгғдеёжзийкқлмнңоөпрстуұүфхһцчшщъыіьэюя"},
    {LanguageRange::kLatvian, kWithAscii, "qwxy", u"ĀČĒĢĪĶĻŅŠŪŽāčēģīķļņšūž"},
    {LanguageRange::kLithuanian, kWithAscii, "qwx", u"ĄČĖĘĮŠŪŲŽąčėęįšūųž"},
    {LanguageRange::kMaori, kWithAscii, "", u"ĀĒĪŌŪāēīōū"},
    {LanguageRange::kMongolian, kOnlySet, "qwxy",
     u"АБВГДЕЁЖЗИЙКЛМНОӨПРСТУҮФХЦЧШЩЪЫЬЭЮЯабвгдеёжзийклмноөпрстуүфхцчшщъыьэюя"},
    {LanguageRange::kNorwegian, kWithAscii, "", u"ÂÅÆÈÉÒÓÔØâåæèéòóôø"},
    {LanguageRange::kPolish, kWithAscii, "qvx", u"ĄĆĘŁŃÓŚŹŻąćęłńóśźż"},
    {LanguageRange::kPortuguese, kWithAscii, "", u"ÀÁÂÃÇÉÊÍÓÔÕÚÜàáâãçéêíóôõúü"},
    {LanguageRange::kRomanian, kWithAscii, "", u"ÂÎâîĂăŞşŢţ"},
    {LanguageRange::kRussian, kOnlySet, "qwxy", u"АБВГДЕЁЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯабвгдеёжзийклмнопрстуфхцчшщъыьэюя"},
    {LanguageRange::kSamoan, kWithAscii, "", u"ĀĒĪŌŪāēīōū"},
    {LanguageRange::kSerbian, kWithAscii, "qwxy", u"ĐĆŠŽČđćšžč"},
    {LanguageRange::kSlovak, kWithAscii, "", u"ÁÄÉÍÓÔÖÚÜÝáäéíóôöúüýČčĎďĹĺĽľŇňŐőŔŕŠšŤťŰűŽž"},
    {LanguageRange::kSlovenian, kWithAscii, "qwxy", u"ČŠŽčšž"},
    {LanguageRange::kSpanish, kWithAscii, "", u"ÁÉÍÑÓÚÜáéíñóúü"},
    {LanguageRange::kSwedish, kWithAscii, "", u"ÄÅÉÖÜäåéöü"},
    {LanguageRange::kTahitian, kWithAscii, "", u"ĀĒĪŌŪāēīōū"},
    {LanguageRange::kTatar, kWithAscii, "", u"ÄÇÑÖÜĞİŞäçñöüğış"},
    {LanguageRange::kTonga, kWithAscii, "", u"ĀĒĪŌŪāēīōū"},
    {LanguageRange::kTurkish, kWithAscii, "qwx", u"ÇĞIİÖŞÜçğıiöşü"},
    {LanguageRange::kUkrainian, kOnlySet, "qwxy",
     u"ЄІЇҐАБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЬЮЯєіїґабвгдежзийклмнопрстуфхцчшщьюя"},
};
static_assert(std::ranges::is_sorted(kAlphabets, {}, &Alphabet::language));

const Alphabet* FindAlphabet(Language language) {
  const auto* found = std::ranges::lower_bound(kAlphabets, language, {}, &Alphabet::language);
  return found != std::end(kAlphabets) && found->language == language ? found : nullptr;
}

bool IsAsciiLetter(WideChar c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

// Capitals first, first + step, ... last; their small letters stand `distance` higher.
struct Capitals {
  WideChar first;
  WideChar last;
  int step;
  int distance;

  bool Has(int c) const { return c >= first && c <= last && (c - first) % step == 0; }
};
constexpr Capitals kCyrillic[] = {
    {0x0400, 0x040F, 1, 0x50}, {0x0410, 0x042F, 1, 0x20}, {0x04BE, 0x04BE, 1, 1}, {0x04FE, 0x04FE, 1, 1}};
constexpr Capitals kGreek[] = {{0x0386, 0x0386, 1, 0x26},
                               {0x0388, 0x038A, 1, 0x25},
                               {0x038C, 0x038C, 1, 0x40},
                               {0x038E, 0x038F, 1, 0x3F},
                               {0x0391, 0x03AB, 1, 0x20}};
constexpr Capitals kLatin[] = {{'A', 'Z', 1, 0x20},    {0x00C0, 0x00D6, 1, 0x20}, {0x00D8, 0x00DE, 1, 0x20},
                               {0x0100, 0x0136, 2, 1}, {0x0139, 0x0147, 2, 1},    {0x014A, 0x0176, 2, 1},
                               {0x0179, 0x017D, 2, 1}, {0x1EA0, 0x1EF8, 2, 1}};

std::span<const Capitals> CapitalsOf(Language language) {
  switch (language) {
    case LanguageRange::kBulgarian:
    case LanguageRange::kKazakh:
    case LanguageRange::kRussian:
    case LanguageRange::kUkrainian:
      return kCyrillic;
    case LanguageRange::kGreek:
      return kGreek;
    default:
      return kLatin;
  }
}

constexpr WideChar kDottedCapitalI = 0x0130;
constexpr WideChar kDotlessSmallI = 0x0131;

WideChar ToLower(WideChar c, Language language) {
  if (language == LanguageRange::kTurkish && c == 'I') return kDotlessSmallI;
  if (language == LanguageRange::kTurkish && c == kDottedCapitalI) return 'i';
  for (const Capitals& range : CapitalsOf(language)) {
    if (range.Has(c)) return static_cast<WideChar>(c + range.distance);
  }
  return c;
}

WideChar ToUpper(WideChar c, Language language) {
  if (language == LanguageRange::kTurkish && c == 'i') return kDottedCapitalI;
  if (language == LanguageRange::kTurkish && c == kDotlessSmallI) return 'I';
  const auto ranges = CapitalsOf(language);
  for (const Capitals& range : ranges) {
    if (range.Has(c - range.distance)) return static_cast<WideChar>(c - range.distance);
  }
  // The one small letter whose capital stands in another block.
  return c == 0x00FF && ranges.data() == kLatin ? 0x0178 : c;
}

WideString Map(const WideString& text, Language language, WideChar (*map)(WideChar, Language)) {
  WideString mapped(text);
  for (WideChar& c : mapped) c = map(c, language);
  return mapped;
}

}  // namespace

const WideChar* Locale::GetCodeSet(Language language) {
  const Alphabet* alphabet = FindAlphabet(language);
  return alphabet == nullptr ? nullptr : alphabet->set;
}

bool Locale::IsSymbol(WideChar c) { return c > ' ' && c < 0x7F && !IsAsciiLetter(c) && !(c >= '0' && c <= '9'); }

bool Locale::IsCodeInSet(const WideChar* set, WideChar c) {
  return std::u16string_view(set).find(c) != std::u16string_view::npos;
}

bool Locale::IsUpper(WideChar c, Language language) {
  return std::ranges::any_of(CapitalsOf(language), [c](const Capitals& range) { return range.Has(c); });
}

bool Locale::IsAlpha(WideChar c, Language language) {
  const Alphabet* alphabet = FindAlphabet(language);
  if (alphabet == nullptr) return false;
  const bool ascii = IsAsciiLetter(c);
  if (ascii && std::string_view(alphabet->excluded).find(static_cast<char>(c | 0x20)) != std::string_view::npos) {
    return false;
  }
  if (alphabet->set != nullptr && IsCodeInSet(alphabet->set, c)) return true;
  return ascii && alphabet->letters == kWithAscii;
}

WideString Locale::StrLwr(const WideString& text, Language language) { return Map(text, language, ToLower); }

WideString Locale::StrUpr(const WideString& text, Language language) { return Map(text, language, ToUpper); }

void Locale::ISOCodeToLanguage(const WideString& code, WideString& name) {
  const auto* found =
      std::ranges::find(language_iso_string_, code.view(), [](const WideChar* s) { return std::u16string_view(s); });
  name = found == std::end(language_iso_string_) ? nullptr : language_string_[found - language_iso_string_];
}

const WideChar* const Locale::language_iso_string_[kISOLanguages] = {
    u"aa", u"ab", u"af", u"am", u"ar", u"as", u"ay", u"az", u"ba", u"be", u"bg", u"bh", u"bi", u"bn", u"bo", u"br",
    u"ca", u"co", u"cs", u"cy", u"da", u"de", u"dz", u"el", u"en", u"eo", u"es", u"et", u"eu", u"fa", u"fi", u"fj",
    u"fo", u"fr", u"fy", u"ga", u"gd", u"gl", u"gn", u"gu", u"ha", u"hi", u"hr", u"hu", u"hy", u"ia", u"ie", u"ik",
    u"in", u"is", u"it", u"iw", u"ja", u"ji", u"jw", u"ka", u"kk", u"kl", u"km", u"kn", u"ko", u"ks", u"ku", u"ky",
    u"la", u"ln", u"lo", u"lt", u"lv", u"mg", u"mi", u"mk", u"ml", u"mn", u"mo", u"mr", u"ms", u"mt", u"my", u"na",
    u"ne", u"nl", u"no", u"oc", u"om", u"or", u"pa", u"pl", u"ps", u"pt", u"qu", u"rm", u"rn", u"ro", u"ru", u"rw",
    u"sa", u"sd", u"sg", u"sh", u"si", u"sk", u"sl", u"sm", u"sn", u"so", u"sq", u"sr", u"ss", u"st", u"su", u"sv",
    u"sw", u"ta", u"te", u"tg", u"th", u"ti", u"tk", u"tl", u"tn", u"to", u"tr", u"ts", u"tt", u"tw", u"uk", u"ur",
    u"uz", u"vi", u"vo", u"wo", u"xh", u"yo", u"zh", u"zu"};

const WideChar* const Locale::language_string_[kISOLanguages] = {
    u"Afar",          u"Abkhazian",     u"Afrikaans",    u"Amharic",     u"Arabic",      u"Assamese",   u"Aymara",
    u"Azerbaijani",   u"Bashkir",       u"Byelorussian", u"Bulgarian",   u"Bihari",      u"Bislama",    u"Bengali",
    u"Tibetan",       u"Breton",        u"Catalan",      u"Corsican",    u"Czech",       u"Welsh",      u"Danish",
    u"German",        u"Bhutani",       u"Greek",        u"English",     u"Esperanto",   u"Spanish",    u"Estonian",
    u"Basque",        u"Persian",       u"Finnish",      u"Fiji",        u"Faeroese",    u"French",     u"Frisian",
    u"Irish",         u"Gaelic",        u"Galician",     u"Guarani",     u"Gujarati",    u"Hausa",      u"Hindi",
    u"Croatian",      u"Hungarian",     u"Armenian",     u"Interlingua", u"Interlingue", u"Inupiak",    u"Indonesian",
    u"Icelandic",     u"Italian",       u"Hebrew",       u"Japanese",    u"Yiddish",     u"Javanese",   u"Georgian",
    u"Kazakh",        u"Greenlandic",   u"Cambodian",    u"Kannada",     u"Korean",      u"Kashmiri",   u"Kurdish",
    u"Kirghiz",       u"Latin",         u"Lingala",      u"Laothian",    u"Lithuanian",  u"Latvian",    u"Malagasy",
    u"Maori",         u"Macedonian",    u"Malayalam",    u"Mongolian",   u"Moldavian",   u"Marathi",    u"Malay",
    u"Maltese",       u"Burmese",       u"Nauru",        u"Nepali",      u"Dutch",       u"Norwegian",  u"Occitan",
    u"Oromo",         u"Oriya",         u"Punjabi",      u"Polish",      u"Pashto",      u"Portuguese", u"Quechua",
    u"RhaetoRomance", u"Kirundi",       u"Romanian",     u"Russian",     u"Kinyarwanda", u"Sanskrit",   u"Sindhi",
    u"Sangro",        u"SerboCroatian", u"Singhalese",   u"Slovak",      u"Slovenian",   u"Samoan",     u"Shona",
    u"Somali",        u"Albanian",      u"Serbian",      u"Siswati",     u"Sesotho",     u"Sudanese",   u"Swedish",
    u"Swahili",       u"Tamil",         u"Tegulu",       u"Tajik",       u"Thai",        u"Tigrinya",   u"Turkmen",
    u"Tagalog",       u"Setswana",      u"Tonga",        u"Turkish",     u"Tsonga",      u"Tatar",      u"Twi",
    u"Ukrainian",     u"Urdu",          u"Uzbek",        u"Vietnamese",  u"Volapuk",     u"Wolof",      u"Xhosa",
    u"Yoruba",        u"Chinese",       u"Zulu"};

}  // namespace kavrin::lm
