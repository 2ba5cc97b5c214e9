#include "hwr/context/languageconverter.h"

#include <algorithm>
#include <iterator>

#include "porting/library/debug.h"

namespace kavrin::hwr {

namespace {

using Language = lm::LanguageRange;

// Option bits of the C interface.
constexpr int32_t kApiUpperCase = 0x4;
constexpr int32_t kApiLowerCase = 0x8;
constexpr int32_t kApiUnistroke = 0x40;
constexpr int32_t kApiCursive = 0x80;

const char* EnglishName(Language::Language language) {
  return Language::kLanguageString[language < Language::kLanguageCount ? language : Language::kNone];
}

}  // namespace

const LanguageConverter::LanguageTable LanguageConverter::kLanguageTable[] = {
    {0, Language::kEnglish, 0, 0},
    {1, Language::kEnglish, 0, 0},
    {2, Language::kAlbanian, 0, 0},
    {3, Language::kGerman, 0, 0},
    {4, Language::kBasque, 0, 0},
    {5, Language::kCatalan, 0, 0},
    {6, Language::kCroatian, 0, 0},
    {7, Language::kCzech, 0, 0},
    {8, Language::kDanish, 0, 0},
    {9, Language::kDutch, 0, 0},
    {10, Language::kEstonian, 0, 0},
    {11, Language::kFinnish, 0, 0},
    {12, Language::kFrench, 0, 0},
    {13, Language::kIrish, 0, 0},
    {14, Language::kSpanish, 0, 0},
    {15, Language::kHungarian, 0, 0},
    {16, Language::kIcelandic, 0, 0},
    {17, Language::kItalian, 0, 0},
    {18, Language::kLatvian, 0, 0},
    {19, Language::kLithuanian, 0, 0},
    {20, Language::kNorwegian, 0, 0},
    {21, Language::kPolish, 0, 0},
    {22, Language::kPortuguese, 0, 0},
    {23, Language::kPortuguese, 0, 0},
    {24, Language::kRomanian, 0, 0},
    {25, Language::kSerbian, 0x1, 0},
    {26, Language::kSlovak, 0, 0},
    {27, Language::kSlovenian, 0, 0},
    {28, Language::kSwedish, 0, 0},
    {29, Language::kTurkish, 0, 0},
    {30, Language::kVietnamese, 0, 0},
    {31, Language::kTatar, 0, 0},
    {33, Language::kBelarusian, 0, 0},
    {34, Language::kBulgarian, 0, 0},
    {35, Language::kGreek, 0, 0},
    {36, Language::kKazakh, 0, 0},
    {37, Language::kMacedonian, 0, 0},
    {38, Language::kMongolian, 0, 0},
    {39, Language::kRussian, 0, 0},
    {40, Language::kSerbian, 0x8, 0},
    {41, Language::kUkrainian, 0, 0},
    {42, Language::kTatar, 0x8, 0},
    {43, Language::kFijian, 0, 0},
    {44, Language::kMaori, 0, 0},
    {45, Language::kSamoan, 0, 0},
    {46, Language::kTahitian, 0, 0},
    {47, Language::kTonga, 0, 0},
    {48, Language::kOromo, 0, 0},
    {49, Language::kSouthernSotho, 0, 0},
    {50, Language::kSouthernSotho, 0, 0},
    {51, Language::kSwahili, 0, 0},
    {52, Language::kSwati, 0, 0},
    {53, Language::kXhosa, 0, 0},
    {54, Language::kZulu, 0, 0},
    {56, Language::kIndonesian, 0, 0},
    {57, Language::kMalay, 0, 0},
    {58, Language::kGalician, 0, 0},
    {101, Language::kKorean, 0, 0},
    {102, Language::kKorean, 0x1, 0},
    {103, Language::kChinese, 0x3, 0},
    {104, Language::kChinese, 0x1, 0},
    {105, Language::kChinese, 0x2, 0},
    {106, Language::kChinese, 0x800, 0},
    {107, Language::kChinese, 0x18, 0},
    {108, Language::kChinese, 0x8, 0},
    {109, Language::kChinese, 0x10, 0},
    {111, Language::kChinese, 0x400, 0},
    {112, Language::kJapanese, 0x2, 0},
    {113, Language::kJapanese, 0x4, 0},
    {114, Language::kJapanese, 0x1, 0},
    {115, Language::kBopomofo, 0, 0},
    {116, Language::kArabic, 0, 0},
    {117, Language::kPersian, 0, 0},
    {118, Language::kUrdu, 0, 0},
    {119, Language::kArabic, 0, 0x2000},
    {120, Language::kArabic, 0, 0x1000},
    {121, Language::kHindi, 0, 0},
    {122, Language::kBengali, 0, 0},
    {123, Language::kHebrew, 0, 0},
    {124, Language::kThai, 0, 0},
    {125, Language::kThai, 0, 0x2000},
    {126, Language::kThai, 0, 0x1000},
    {127, Language::kGestureExtension, 0, 0},
    {128, Language::kGesture, 0, 0x10},
    {131, Language::kNumeric, 0, 0},
    {132, Language::kSymbol, 0, 0},
    {133, Language::kSymbol, 0, 0},
    {151, Language::kChinese, 0x1000, 0},
};

Result LanguageConverter::Run(const SettingObject& setting, lm::LanguageRangeMap* map) const {
  KAVRIN_LOG(kDebug, "----- User Setting -----\n");
  for (const SettingObject::Language& wanted : setting.recognition.languages) {
    const auto* row = std::lower_bound(std::begin(kLanguageTable), std::end(kLanguageTable), wanted.id,
                                       [](const LanguageTable& r, int32_t id) { return r.id < id; });
    if (row == std::end(kLanguageTable) || row->id != wanted.id) {
      KAVRIN_LOG(kError, "Not supported language: %d", wanted.id);
      continue;
    }
    KAVRIN_LOG(kDebug, "language: %d(%s), option: %d\n", row->language, EnglishName(row->language), wanted.options);
    Language range{row->language, row->options, row->variant};
    SetOption(wanted.options, range);
    map->Insert({range.language, range});
  }
  if (setting.recognition.mode == SettingObject::kSingleCharacter) map->single_character = true;
  KAVRIN_LOG(kDebug, "------------------------\n");
  return kSuccess;
}

void LanguageConverter::SetOption(int32_t bits, lm::LanguageRange& range) const {
  // Cursive writing excludes unistrokes.
  if (bits & kApiCursive) {
    range.options |= Language::kCursive;
    KAVRIN_LOG(kDebug, "DTYPE_CURSIVE\n");
  } else if (bits & kApiUnistroke) {
    range.options |= Language::kUnistroke;
    if (bits & (kApiUpperCase | kApiLowerCase)) {
      range.options |= Language::kUpperCase | Language::kLowerCase;
      KAVRIN_LOG(kDebug, "DTYPE_UNISTROKE(with case)\n");
    }
  }

  static constexpr struct {
    int32_t api;
    uint32_t option;
    const char* name;
  } kOptions[] = {
      {kApiUpperCase, Language::kUpperCase, "DTYPE_UPPERCASE"},
      {kApiLowerCase, Language::kLowerCase, "DTYPE_LOWERCASE"},
      {0x1, Language::kAutoSpace, "DTYPE_AUTO_SPACE"},
      {0x20, Language::kMultiLine, "DTYPE_MULTI_LINE"},
      {0x100000, Language::kNumericOption, "DTYPE_NUMERIC"},
      {0x200000, Language::kSign, "DTYPE_SIGN"},
      {0x400, Language::kConsonant, "DTYPE_CONSONANT"},
      {0x1000, Language::kVowel, "DTYPE_VOWEL"},
      {0x4000, Language::kTone, "DTYPE_TONE"},
      {0x8000, Language::kCurrency, "DTYPE_CURRENCY"},
      {0x100, 0, "DTYPE_WANSUNG"},
      {0x200, 0, "DTYPE_JOHAP"},
      {0x2000, Language::kDependentVowel, "DTYPE_VOWEL_DEPENDENT"},
  };
  for (const auto& option : kOptions) {
    if ((bits & option.api) == 0) continue;
    range.options |= option.option;
    KAVRIN_LOG(kDebug, "%s\n", option.name);
  }
}

void LanguageConverter::LogPrintSetting(const lm::LanguageRangeMap& map) const {
  KAVRIN_LOG(kDebug, "-- Recognition Setting --\n");
  for (const auto& [language, range] : map) {
    KAVRIN_LOG(kDebug, "language: %d(%s), option: %d\n", language, EnglishName(language), range.options);
  }
  KAVRIN_LOG(kDebug, "-------------------------\n");
}

}  // namespace kavrin::hwr
