/*
 * Translates the language ids and option bits of the C interface into LanguageRange entries. Run
 * looks up each wanted id in kLanguageTable, starts a range from the row's own option and variant
 * bits, lets SetOption add what the caller's bits ask for, and inserts it into the map, where
 * ranges of one language merge. The converter keeps nothing between calls: the result lies in the
 * caller's map, which LogPrintSetting can print afterwards.
 */
#include "hwr/context/languageconverter.h"

#include <algorithm>
#include <iterator>

#include "porting/library/debug.h"
#include "scrb/scrb.h"

namespace kavrin::hwr {

namespace {

using lm::LanguageRange;

// A value from kLanguageCount on is shown as kNone, which keeps the index below the count.
const char* EnglishName(LanguageRange::Language language) {
  return LanguageRange::kLanguageString[language < LanguageRange::kLanguageCount ? language : LanguageRange::kNone];
}

}  // namespace

// Run finds rows by binary search, so a new row must go where its id keeps the order; otherwise
// ids may not be found. The columns are id, language, variant and options. Variant bits add up
// within a language: SCRB_CHINESE has 0x3, the 0x1 of row 104 with the 0x2 of
// SCRB_TRADITIONAL_CHINESE, and row 107 has 0x18, the 0x8 of 108 with the 0x10 of 109. Options in
// a row hold without the caller asking, such as 0x2000 for SCRB_ARABIC_SIGNS.
const LanguageConverter::LanguageTable LanguageConverter::kLanguageTable[] = {
    {SCRB_ENGLISH, LanguageRange::kEnglish, 0, 0},
    {SCRB_BRITISH_ENGLISH, LanguageRange::kEnglish, 0, 0},
    {SCRB_ALBANIAN, LanguageRange::kAlbanian, 0, 0},
    {SCRB_GERMAN, LanguageRange::kGerman, 0, 0},
    {SCRB_BASQUE, LanguageRange::kBasque, 0, 0},
    {SCRB_CATALAN, LanguageRange::kCatalan, 0, 0},
    {SCRB_CROATIAN, LanguageRange::kCroatian, 0, 0},
    {SCRB_CZECH, LanguageRange::kCzech, 0, 0},
    {SCRB_DANISH, LanguageRange::kDanish, 0, 0},
    {SCRB_DUTCH, LanguageRange::kDutch, 0, 0},
    {SCRB_ESTONIAN, LanguageRange::kEstonian, 0, 0},
    {SCRB_FINNISH, LanguageRange::kFinnish, 0, 0},
    {SCRB_FRENCH, LanguageRange::kFrench, 0, 0},
    {SCRB_IRISH, LanguageRange::kIrish, 0, 0},
    {SCRB_SPANISH, LanguageRange::kSpanish, 0, 0},
    {SCRB_HUNGARIAN, LanguageRange::kHungarian, 0, 0},
    {SCRB_ICELANDIC, LanguageRange::kIcelandic, 0, 0},
    {SCRB_ITALIAN, LanguageRange::kItalian, 0, 0},
    {SCRB_LATVIAN, LanguageRange::kLatvian, 0, 0},
    {SCRB_LITHUANIAN, LanguageRange::kLithuanian, 0, 0},
    {SCRB_NORWEGIAN, LanguageRange::kNorwegian, 0, 0},
    {SCRB_POLISH, LanguageRange::kPolish, 0, 0},
    {SCRB_PORTUGUESE, LanguageRange::kPortuguese, 0, 0},
    {SCRB_BRAZILIAN_PORTUGUESE, LanguageRange::kPortuguese, 0, 0},
    {SCRB_ROMANIAN, LanguageRange::kRomanian, 0, 0},
    {SCRB_SERBIAN_LATIN, LanguageRange::kSerbian, 0x1, 0},
    {SCRB_SLOVAK, LanguageRange::kSlovak, 0, 0},
    {SCRB_SLOVENIAN, LanguageRange::kSlovenian, 0, 0},
    {SCRB_SWEDISH, LanguageRange::kSwedish, 0, 0},
    {SCRB_TURKISH, LanguageRange::kTurkish, 0, 0},
    {SCRB_VIETNAMESE, LanguageRange::kVietnamese, 0, 0},
    {SCRB_TATAR_LATIN, LanguageRange::kTatar, 0, 0},
    {SCRB_BELARUSIAN, LanguageRange::kBelarusian, 0, 0},
    {SCRB_BULGARIAN, LanguageRange::kBulgarian, 0, 0},
    {SCRB_GREEK, LanguageRange::kGreek, 0, 0},
    {SCRB_KAZAKH, LanguageRange::kKazakh, 0, 0},
    {SCRB_MACEDONIAN, LanguageRange::kMacedonian, 0, 0},
    {SCRB_MONGOLIAN, LanguageRange::kMongolian, 0, 0},
    {SCRB_RUSSIAN, LanguageRange::kRussian, 0, 0},
    {SCRB_SERBIAN_CYRILLIC, LanguageRange::kSerbian, 0x8, 0},
    {SCRB_UKRAINIAN, LanguageRange::kUkrainian, 0, 0},
    {SCRB_TATAR_CYRILLIC, LanguageRange::kTatar, 0x8, 0},
    {SCRB_FIJIAN, LanguageRange::kFijian, 0, 0},
    {SCRB_MAORI, LanguageRange::kMaori, 0, 0},
    {SCRB_SAMOAN, LanguageRange::kSamoan, 0, 0},
    {SCRB_TAHITIAN, LanguageRange::kTahitian, 0, 0},
    {SCRB_TONGAN, LanguageRange::kTonga, 0, 0},
    {SCRB_OROMO, LanguageRange::kOromo, 0, 0},
    {SCRB_SOUTHERN_SOTHO, LanguageRange::kSouthernSotho, 0, 0},
    {50, LanguageRange::kSouthernSotho, 0, 0},
    {SCRB_SWAHILI, LanguageRange::kSwahili, 0, 0},
    {SCRB_SWATI, LanguageRange::kSwati, 0, 0},
    {SCRB_XHOSA, LanguageRange::kXhosa, 0, 0},
    {SCRB_ZULU, LanguageRange::kZulu, 0, 0},
    {SCRB_INDONESIAN, LanguageRange::kIndonesian, 0, 0},
    {SCRB_MALAY, LanguageRange::kMalay, 0, 0},
    {SCRB_GALICIAN, LanguageRange::kGalician, 0, 0},
    {SCRB_KOREAN, LanguageRange::kKorean, 0, 0},
    {102, LanguageRange::kKorean, 0x1, 0},
    {SCRB_CHINESE, LanguageRange::kChinese, 0x3, 0},
    {104, LanguageRange::kChinese, 0x1, 0},
    {SCRB_TRADITIONAL_CHINESE, LanguageRange::kChinese, 0x2, 0},
    {106, LanguageRange::kChinese, 0x800, 0},
    {107, LanguageRange::kChinese, 0x18, 0},
    {108, LanguageRange::kChinese, 0x8, 0},
    {109, LanguageRange::kChinese, 0x10, 0},
    {111, LanguageRange::kChinese, 0x400, 0},
    {SCRB_HIRAGANA, LanguageRange::kJapanese, 0x2, 0},
    {SCRB_KATAKANA, LanguageRange::kJapanese, 0x4, 0},
    {SCRB_JAPANESE, LanguageRange::kJapanese, 0x1, 0},
    {SCRB_BOPOMOFO, LanguageRange::kBopomofo, 0, 0},
    {SCRB_ARABIC, LanguageRange::kArabic, 0, 0},
    {SCRB_PERSIAN, LanguageRange::kPersian, 0, 0},
    {SCRB_URDU, LanguageRange::kUrdu, 0, 0},
    {SCRB_ARABIC_SIGNS, LanguageRange::kArabic, 0, 0x2000},
    {SCRB_ARABIC_DIGITS, LanguageRange::kArabic, 0, 0x1000},
    {SCRB_HINDI, LanguageRange::kHindi, 0, 0},
    {SCRB_BENGALI, LanguageRange::kBengali, 0, 0},
    {SCRB_HEBREW, LanguageRange::kHebrew, 0, 0},
    {SCRB_THAI, LanguageRange::kThai, 0, 0},
    {125, LanguageRange::kThai, 0, 0x2000},
    {126, LanguageRange::kThai, 0, 0x1000},
    {SCRB_DIGIT_GESTURES, LanguageRange::kGestureExtension, 0, 0},
    {SCRB_GESTURES, LanguageRange::kGesture, 0, 0x10},
    {SCRB_NUMBERS, LanguageRange::kNumeric, 0, 0},
    {SCRB_PUNCTUATION, LanguageRange::kSymbol, 0, 0},
    {SCRB_SYMBOLS, LanguageRange::kSymbol, 0, 0},
    {151, LanguageRange::kChinese, 0x1000, 0},
};

// An id without a row doesn't change the answer. It is kSuccess even when no language was added,
// so a caller that needs one has to look at the map.
Result LanguageConverter::Run(const SettingObject& setting, lm::LanguageRangeMap* map) const {
  KAVRIN_LOG(kDebug, "----- User Setting -----\n");
  // These are the languages of the recognition copy, so CopyRecognizeSetting has to come after
  // AddLanguage and before this.
  for (const SettingObject::Language& wanted : setting.recognition.languages) {
    // Gives the first row whose id isn't below the wanted one, which need not be a match: 110 has
    // no row and stops at 111.
    const auto* row = std::lower_bound(std::begin(kLanguageTable), std::end(kLanguageTable), wanted.id,
                                       [](const LanguageTable& r, int32_t id) { return r.id < id; });
    // The end comes first, because it can't be read: 152 lies beyond the last row, 151.
    if (row == std::end(kLanguageTable) || row->id != wanted.id) {
      KAVRIN_LOG(kError, "Not supported language: %d", wanted.id);
      continue;
    }
    KAVRIN_LOG(kDebug, "language: %d(%s), option: %d\n", row->language, EnglishName(row->language), wanted.options);
    // LanguageRange takes options before variant, the other way round than a row of the table.
    LanguageRange range{row->language, row->options, row->variant};
    SetOption(wanted.options, range);
    // A language that is already in the map gets the new bits added: SCRB_CHINESE and 108 together
    // give the variant 0x3 | 0x8 = 0xb.
    map->Insert({range.language, range});
  }
  // Sets the flag but doesn't take it back, so a map used again keeps it from an earlier run.
  if (setting.recognition.mode == SettingObject::kSingleCharacter) map->single_character = true;
  KAVRIN_LOG(kDebug, "------------------------\n");
  return kSuccess;
}

// Adds bits and clears none, so the options from the table row stay. Cursive and unistroke are
// settled first since they depend on other bits; the rest go through a table, one by one.
void LanguageConverter::SetOption(int32_t bits, lm::LanguageRange& range) const {
  // Cursive writing excludes unistrokes.
  if (bits & SCRB_CURSIVE) {
    range.options |= LanguageRange::kCursive;
    KAVRIN_LOG(kDebug, "DTYPE_CURSIVE\n");
  } else if (bits & SCRB_UNISTROKES) {
    range.options |= LanguageRange::kUnistroke;
    // One case bit is enough for both cases: 0x44, unistrokes with one case, becomes 0xc008, where
    // 0xc000 is the two cases. The table below sets one of them again, which changes nothing.
    if (bits & (SCRB_CAPITALS | SCRB_SMALL_LETTERS)) {
      range.options |= LanguageRange::kUpperCase | LanguageRange::kLowerCase;
      KAVRIN_LOG(kDebug, "DTYPE_UNISTROKE(with case)\n");
    }
  }

  // Pairs an interface bit with the option it sets and the name it is logged under. The two
  // syllable rows set nothing and are there for the log. Cursive and unistrokes have no row, as
  // they are dealt with above.
  static constexpr struct {
    int32_t api;
    uint32_t option;
    const char* name;
  } kOptions[] = {
      {SCRB_CAPITALS, LanguageRange::kUpperCase, "DTYPE_UPPERCASE"},
      {SCRB_SMALL_LETTERS, LanguageRange::kLowerCase, "DTYPE_LOWERCASE"},
      {SCRB_AUTO_SPACE, LanguageRange::kAutoSpace, "DTYPE_AUTO_SPACE"},
      {SCRB_MULTI_LINE, LanguageRange::kMultiLine, "DTYPE_MULTI_LINE"},
      {SCRB_DIGITS, LanguageRange::kNumericOption, "DTYPE_NUMERIC"},
      {SCRB_SIGNS, LanguageRange::kSign, "DTYPE_SIGN"},
      {SCRB_CONSONANTS, LanguageRange::kConsonant, "DTYPE_CONSONANT"},
      {SCRB_VOWELS, LanguageRange::kVowel, "DTYPE_VOWEL"},
      {SCRB_TONES, LanguageRange::kTone, "DTYPE_TONE"},
      {SCRB_CURRENCY, LanguageRange::kCurrency, "DTYPE_CURRENCY"},
      {SCRB_COMMON_SYLLABLES, 0, "DTYPE_WANSUNG"},
      {SCRB_ALL_SYLLABLES, 0, "DTYPE_JOHAP"},
      {SCRB_DEPENDENT_VOWELS, LanguageRange::kDependentVowel, "DTYPE_VOWEL_DEPENDENT"},
  };
  for (const auto& option : kOptions) {
    // Several rows can match, so the loop runs through to the end. Bits without a row have no
    // effect.
    if ((bits & option.api) == 0) continue;
    range.options |= option.option;
    KAVRIN_LOG(kDebug, "%s\n", option.name);
  }
}

// Prints the merged options of each language, whereas Run logs the caller's bits for each id.
// English with 0x100 shows as 256 there and as 0 here.
void LanguageConverter::LogPrintSetting(const lm::LanguageRangeMap& map) const {
  KAVRIN_LOG(kDebug, "-- Recognition Setting --\n");
  for (const auto& [language, range] : map) {
    KAVRIN_LOG(kDebug, "language: %d(%s), option: %d\n", language, EnglishName(language), range.options);
  }
  KAVRIN_LOG(kDebug, "-------------------------\n");
}

}  // namespace kavrin::hwr
