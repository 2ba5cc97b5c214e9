/*
 * Answers questions about single letters of a language and maps text between capitals and small
 * letters, all from constant tables. Two sources work independently: the alphabet table, searched
 * by FindAlphabet, tells which letters a language uses, while the ranges picked by CapitalsOf tell
 * which codes are capitals and how far off their small letters stand. A language can therefore
 * have case mapping without an alphabet, as Greek does. Names for ISO codes come from two parallel
 * arrays. No call changes any state, so their order is free.
 */
#include "lm/locale.h"

#include <algorithm>
#include <iterator>
#include <span>
#include <string_view>

#include "lm/alphabet.h"

namespace kavrin::lm {
namespace {

using Language = LanguageRange::Language;

// Each row tells whether ASCII letters count besides the listed ones, which of them do not, and
// the letters with their grammar. Excluded letters are written small because IsAlpha folds a
// letter before it looks there. For Croatian, a and č are letters but q is not. A new row has to
// go where its language stands in the order of the enum values, and kOtherScript is what makes
// IsLatin false.
constexpr Alphabet kAlphabets[] = {
    {LanguageRange::kAlbanian, kWithAscii, "", {WordForm::kIndonesian, u"ÇËçë"}},
    {LanguageRange::kBasque, kWithAscii, "", {WordForm::kIndonesian, u"ÑÜñüŔŕ"}},
    {LanguageRange::kBelarusian,
     kOnlySet,
     "qwxy",
     {kOtherScript, u"АБВГДЕЁЖЗІЙКЛМНОПРСТУЎФХЦЧШЫЬЭЮЯабвгдеёжзійклмнопрстуўфхцчшыьэюя"}},
    {LanguageRange::kBulgarian,
     kOnlySet,
     "qwxy",
     {kOtherScript, u"АБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЬЮЯабвгдежзийклмнопрстуфхцчшщъьюя"}},
    {LanguageRange::kCatalan, kWithAscii, "", {WordForm::kIndonesian, u"ÀÈÉÍÏÒÓÚÜÇĿÑàèéíïòóúüçŀñ"}},
    {LanguageRange::kCroatian, kWithAscii, "qwxy", {WordForm::kTurkish, u"ČĆĐŠŽčćđšž"}},
    {LanguageRange::kCzech, kWithAscii, "", {WordForm::kTurkish, u"ÁČĎÉĚÍŇÓŘŠŤÚŮÝŽáčďéěíňóřšťúůýž"}},
    {LanguageRange::kDanish, kWithAscii, "", {WordForm::kGerman, u"ÂÅÆÈÉÒÓÔØâåæèéòóôø"}},
    {LanguageRange::kDutch, kWithAscii, "", {WordForm::kGerman, u"ÄÈÉËÏÖÜäèéëïöü"}},
    {LanguageRange::kEnglish, kWithAscii, "", {WordForm::kEnglish}},
    {LanguageRange::kEstonian, kWithAscii, "", {WordForm::kTurkish, u"ÄÕÖÜŠŽäõöüšž"}},
    {LanguageRange::kFijian, kWithAscii, "", {WordForm::kIndonesian}},
    {LanguageRange::kFinnish, kWithAscii, "", {WordForm::kGerman, u"ÄÅÖäåö"}},
    {LanguageRange::kFrench, kWithAscii, "", {WordForm::kGerman, u"ÀÂÄÆÇÈÉÊËÎÏÔÙÛÜŒàâäæçèéêëîïôùûüœ"}},
    {LanguageRange::kGaelic, kWithAscii, "jkqvwxyz", {WordForm::kIndonesian, u"abcdefghilmnoprstuàèìòùáéó"}},
    {LanguageRange::kGalician, kWithAscii, "jkwy", {WordForm::kIndonesian, u"ÁÉÍÓÚÜÑáéíóúüñ"}},
    {LanguageRange::kGerman, kWithAscii, "", {WordForm::kGerman, u"ÄÉÖÜäéöüß"}},
    {LanguageRange::kHungarian, kWithAscii, "qwxy", {WordForm::kTurkish, u"ÁáÉéÍíÓÖŐóöőÚÜŰúüű"}},
    {LanguageRange::kIcelandic,
     kOnlySet,
     "qwxy",
     {WordForm::kIndonesian, u"AÁBDÐEÉFGHIÍJKLMNOÓPRSTUÚVXYÝÞÆÖaábdðeéfghiíjklmnoóprstuúvxyýþæö"}},
    {LanguageRange::kIndonesian, kWithAscii, "", {WordForm::kIndonesian}},
    {LanguageRange::kIrish, kWithAscii, "", {WordForm::kIndonesian, u"ÁÉÍÓÚáéíóú"}},
    {LanguageRange::kItalian, kWithAscii, "", {WordForm::kGerman, u"ÀÈÉÌÍÎÒÓÙÚàèéìíîòóùú"}},
    {LanguageRange::kKazakh,
     kOnlySet,
     "qwxy",
     {kOtherScript, u"АӘБВГҒДЕЁЖЗИЙКҚЛМНҢОӨПРСТУҰҮФХҺЦЧШЩЪЫІЬЭЮЯаәбвгғдеёжзийкқлмнңоөпрстуұүфхһцчшщъыіьэюя"}},
    {LanguageRange::kLatvian, kWithAscii, "qwxy", {WordForm::kIndonesian, u"ĀČĒĢĪĶĻŅŠŪŽāčēģīķļņšūž"}},
    {LanguageRange::kLithuanian, kWithAscii, "qwx", {WordForm::kIndonesian, u"ĄČĖĘĮŠŪŲŽąčėęįšūųž"}},
    {LanguageRange::kMalay, kWithAscii, "", {WordForm::kIndonesian}},
    {LanguageRange::kMaori, kWithAscii, "", {WordForm::kIndonesian, u"ĀĒĪŌŪāēīōū"}},
    {LanguageRange::kMongolian,
     kOnlySet,
     "qwxy",
     {kOtherScript, u"АБВГДЕЁЖЗИЙКЛМНОӨПРСТУҮФХЦЧШЩЪЫЬЭЮЯабвгдеёжзийклмноөпрстуүфхцчшщъыьэюя"}},
    {LanguageRange::kNorwegian, kWithAscii, "", {WordForm::kGerman, u"ÀÂÅÆÈÉÊÒÓÔØàâåæèéêòóôø"}},
    {LanguageRange::kOromo, kWithAscii, "", {WordForm::kIndonesian}},
    {LanguageRange::kPolish, kWithAscii, "qvx", {WordForm::kTurkish, u"ĄĆĘŁŃÓŚŹŻąćęłńóśźż"}},
    {LanguageRange::kPortuguese, kWithAscii, "", {WordForm::kGerman, u"ÀÁÂÃÇÉÊÍÓÔÕÚÜàáâãçéêíóôõúü"}},
    {LanguageRange::kRomanian, kWithAscii, "", {WordForm::kIndonesian, u"ÂÎâîĂăŞşŢţ"}},
    {LanguageRange::kRussian,
     kOnlySet,
     "qwxy",
     {kOtherScript, u"АБВГДЕЁЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯабвгдеёжзийклмнопрстуфхцчшщъыьэюя"}},
    {LanguageRange::kSamoan, kWithAscii, "", {WordForm::kIndonesian, u"ĀĒĪŌŪāēīōū"}},
    {LanguageRange::kSerbian, kWithAscii, "qwxy", {WordForm::kIndonesian, u"ĐĆŠŽČđćšžč"}},
    {LanguageRange::kSlovak, kWithAscii, "", {WordForm::kIndonesian, u"ÁÄÉÍÓÔÖÚÜÝáäéíóôöúüýČčĎďĹĺĽľŇňŐőŔŕŠšŤťŰűŽž"}},
    {LanguageRange::kSlovenian, kWithAscii, "qwxy", {WordForm::kTurkish, u"ČŠŽčšž"}},
    {LanguageRange::kSouthernSotho, kWithAscii, "", {WordForm::kIndonesian}},
    {LanguageRange::kSpanish, kWithAscii, "", {WordForm::kGerman, u"ÁÉÍÑÓÚÜáéíñóúü"}},
    {LanguageRange::kSwahili, kWithAscii, "", {WordForm::kIndonesian}},
    {LanguageRange::kSwati, kWithAscii, "", {WordForm::kIndonesian}},
    {LanguageRange::kSwedish, kWithAscii, "", {WordForm::kGerman, u"ÄÅÉÖÜäåéöü"}},
    {LanguageRange::kTahitian, kWithAscii, "", {WordForm::kIndonesian, u"ĀĒĪŌŪāēīōū"}},
    {LanguageRange::kTatar, kWithAscii, "", {WordForm::kIndonesian, u"ÄÇÑÖÜĞİŞäçñöüğış"}},
    {LanguageRange::kTonga, kWithAscii, "", {WordForm::kIndonesian, u"ĀĒĪŌŪāēīōū"}},
    {LanguageRange::kTurkish, kWithAscii, "qwx", {WordForm::kTurkish, u"ÇĞIİÖŞÜçğıiöşü"}},
    {LanguageRange::kUkrainian,
     kOnlySet,
     "qwxy",
     {kOtherScript, u"ЄІЇҐАБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЬЮЯєіїґабвгдежзийклмнопрстуфхцчшщьюя"}},
    {LanguageRange::kVietnamese,
     kWithAscii,
     "",
     {.grammar = WordForm::kVietnamese,
      .capitals = u"ÂÊÔĂĐƠƯ",
      .small_letters = u"âêôăđơư",
      .toned_capitals = u"ÀÁÃÈÉÌÍÒÓÕÙÚÝĨŨẠẢẤẦẨẪẬẮẰẲẴẶẸẺẼẾỀỂỄỆỈỊỌỎỐỒỔỖỘỚỜỞỠỢỤỦỨỪỬỮỰỲỴỶỸ",
      .toned_small_letters = u"àáãèéìíòóõùúýĩũạảấầẩẫậắằẳẵặẹẻẽếềểễệỉịọỏốồổỗộớờởỡợụủứừửữựỳỵỷỹ"}},
    {LanguageRange::kXhosa, kWithAscii, "", {WordForm::kIndonesian}},
    {LanguageRange::kZulu, kWithAscii, "", {WordForm::kIndonesian}},
};
// FindAlphabet searches by halves and would miss languages in an unsorted table, so a misplaced
// row stops the build.
static_assert(std::ranges::is_sorted(kAlphabets, {}, &Alphabet::language));
// Runs each form's own order check while compiling, so a wrong list is never met at run time.
static_assert(std::ranges::all_of(kAlphabets, [](const Alphabet& alphabet) { return alphabet.form.IsSorted(); }));

// Looks at ASCII alone; letters such as É are left to the tables.
bool IsAsciiLetter(WideChar c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

// Capitals first, first + step, ... last; their small letters stand `distance` higher.
struct Capitals {
  WideChar first;
  WideChar last;
  // With step 2 capitals and small letters alternate: from 0x0100, 0x0102 is a capital, but 0x0103
  // is not, as 3 % 2 is 1.
  int step;
  // Added to a capital to get its small letter and subtracted for the way back: A, 0x41, plus 0x20
  // is a, 0x61.
  int distance;

  // Takes an int because ToUpper passes a letter minus the distance, which can be negative. As a
  // WideChar, 0x10 - 0x20 would wrap round to 0xFFF0 instead of staying below every range.
  bool Has(int c) const { return c >= first && c <= last && (c - first) % step == 0; }
};
// The first two ranges adjoin but differ in distance: Ё at 0x0401 goes to 0x0451, А at 0x0410 to
// 0x0430. A range whose first and last are equal holds a single letter.
constexpr Capitals kCyrillic[] = {
    {0x0400, 0x040F, 1, 0x50}, {0x0410, 0x042F, 1, 0x20}, {0x04BE, 0x04BE, 1, 1}, {0x04FE, 0x04FE, 1, 1}};
// Letters with a tonos lie apart from the plain ones and at uneven distances, so they need entries
// of their own: Ά at 0x0386 goes to 0x03AC, Ό at 0x038C to 0x03CC.
constexpr Capitals kGreek[] = {{0x0386, 0x0386, 1, 0x26},
                               {0x0388, 0x038A, 1, 0x25},
                               {0x038C, 0x038C, 1, 0x40},
                               {0x038E, 0x038F, 1, 0x3F},
                               {0x0391, 0x03AB, 1, 0x20}};
// The gap at 0x00D7 leaves out the multiplication sign, and with it the division sign at 0x00F7 on
// the way back. Later ranges start anew where the capitals change between even and odd codes:
// 0x0136 is one, and so is 0x0139.
constexpr Capitals kLatin[] = {{'A', 'Z', 1, 0x20},    {0x00C0, 0x00D6, 1, 0x20}, {0x00D8, 0x00DE, 1, 0x20},
                               {0x0100, 0x0136, 2, 1}, {0x0139, 0x0147, 2, 1},    {0x014A, 0x0176, 2, 1},
                               {0x0179, 0x017D, 2, 1}, {0x1EA0, 0x1EF8, 2, 1}};

// Exactly one set applies to a language, so for Russian an ASCII A is no capital. Languages not
// named here get the Latin set, even those without an alphabet. The span refers to the constant
// arrays themselves, which lets ToUpper recognise kLatin by its address.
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

// Turkish pairs i with İ and ı with I, against the ranges, so both mappings treat these letters
// before they look at the ranges.
constexpr WideChar kDottedCapitalI = 0x0130;
constexpr WideChar kDotlessSmallI = 0x0131;

// Works on a copy and replaces one code unit by one, so the length stays the same. A letter
// without a single counterpart in the ranges is left alone: ß remains ß in capitals.
WideString Map(const WideString& text, Language language, WideChar (*map)(WideChar, Language)) {
  WideString mapped(text);
  for (WideChar& c : mapped) c = map(c, language);
  return mapped;
}

}  // namespace

const Alphabet* FindAlphabet(Language language) {
  const auto* found = std::ranges::lower_bound(kAlphabets, language, {}, &Alphabet::language);
  // The search yields the first row that is not below the language, which may belong to a later
  // one or be the end. The end must be ruled out before the row is read.
  return found != std::end(kAlphabets) && found->language == language ? found : nullptr;
}

bool Locale::IsLatin(Language language) {
  const Alphabet* alphabet = FindAlphabet(language);
  // A language without a row is not Latin here, although CapitalsOf gives it the Latin ranges.
  return alphabet != nullptr && alphabet->form.grammar != kOtherScript;
}

const WideChar* Locale::GetCodeSet(Language language) {
  const Alphabet* alphabet = FindAlphabet(language);
  // Null tells that the language has no row. Otherwise the pointer leads into the constant table,
  // so the caller must not free it and may keep it.
  return alphabet == nullptr ? nullptr : alphabet->form.letters.data();
}

// Covers the visible ASCII characters that are neither letters nor digits. The hyphen is a symbol,
// while the space, the control codes and anything from 0x7F up are not.
bool Locale::IsSymbol(WideChar c) { return c > ' ' && c < 0x7F && !IsAsciiLetter(c) && !(c >= '0' && c <= '9'); }

// The set must not be null and must end with a zero, which itself is not part of it: a c of 0 is
// never found.
bool Locale::IsCodeInSet(const WideChar* set, WideChar c) {
  return std::u16string_view(set).find(c) != std::u16string_view::npos;
}

// Asks the ranges and not the alphabet, so a letter can be upper without being alphabetic: for
// Croatian, Q is a capital here but IsAlpha refuses it.
bool Locale::IsUpper(WideChar c, Language language) {
  return std::ranges::any_of(CapitalsOf(language), [c](const Capitals& range) { return range.Has(c); });
}

bool Locale::IsAlpha(WideChar c, Language language) {
  const Alphabet* alphabet = FindAlphabet(language);
  if (alphabet == nullptr) return false;
  const bool ascii = IsAsciiLetter(c);
  // Excluded letters go first, as otherwise the ASCII rule at the end would let them in. Setting
  // bit 0x20 turns Q into q; that and the cast to char hold only for ASCII, hence the test before
  // them.
  if (ascii && std::string_view(alphabet->excluded).find(static_cast<char>(c | 0x20)) != std::string_view::npos) {
    return false;
  }
  if (alphabet->form.letters.find(c) != std::u16string_view::npos) return true;
  // Decides about ASCII letters that the alphabet does not list: c passes for Danish, but not for
  // Icelandic, which has kOnlySet.
  return ascii && alphabet->ascii == kWithAscii;
}

WideChar Locale::ToLower(WideChar c, Language language) {
  if (language == LanguageRange::kTurkish && c == 'I') return kDotlessSmallI;
  if (language == LanguageRange::kTurkish && c == kDottedCapitalI) return 'i';
  for (const Capitals& range : CapitalsOf(language)) {
    // The ranges of a set do not overlap, so the first match is the only one. É, 0x00C9, becomes
    // 0x00E9; small letters, digits and signs match none and come back unchanged.
    if (range.Has(c)) return static_cast<WideChar>(c + range.distance);
  }
  return c;
}

WideChar Locale::ToUpper(WideChar c, Language language) {
  if (language == LanguageRange::kTurkish && c == 'i') return kDottedCapitalI;
  if (language == LanguageRange::kTurkish && c == kDotlessSmallI) return 'I';
  const auto ranges = CapitalsOf(language);
  for (const Capitals& range : ranges) {
    // The ranges list capitals only, so the letter is moved down first and then looked up: é,
    // 0x00E9, less 0x20 is 0x00C9, which lies in the second Latin range. A capital such as A,
    // moved down to 0x21, falls outside and stays.
    if (range.Has(c - range.distance)) return static_cast<WideChar>(c - range.distance);
  }
  // The one small letter whose capital stands in another block.
  return c == 0x00FF && ranges.data() == kLatin ? 0x0178 : c;
}

WideString Locale::StrLwr(const WideString& text, Language language) { return Map(text, language, ToLower); }

WideString Locale::StrUpr(const WideString& text, Language language) { return Map(text, language, ToUpper); }

// Compares the texts one after the other and heeds case, so "en" is found but "EN" is not.
void Locale::ISOCodeToLanguage(const WideString& code, WideString& name) {
  const auto* found =
      std::ranges::find(language_iso_string_, code.view(), [](const WideChar* s) { return std::u16string_view(s); });
  // The index of the code is that of the name. An unknown code assigns null, so the former name is
  // not kept.
  name = found == std::end(language_iso_string_) ? nullptr : language_string_[found - language_iso_string_];
}

// A code and its name share an index, so an entry must be added to both arrays at the same place
// and kISOLanguages raised with them. A list shorter than that would end in null pointers, which
// the search would then read. Some codes are the old ones: Hebrew is iw, Indonesian in and Yiddish
// ji, while he, id and yi are not found.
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

// German stands at index 21, as de does above. The names are texts of their own and do not follow
// the Language enumerators: be gives Byelorussian beside kBelarusian, and fj gives Fiji beside
// kFijian, so the two cannot be matched by spelling.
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
