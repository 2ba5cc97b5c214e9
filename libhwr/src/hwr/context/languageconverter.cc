#include "hwr/context/languageconverter.h"

#include <algorithm>
#include <iterator>

#include "porting/library/debug.h"

namespace kavrin::hwr {

namespace {

using lm::LanguageRange;

// Option bits of the C interface.
constexpr int32_t kApiUpperCase = 0x4;
constexpr int32_t kApiLowerCase = 0x8;
constexpr int32_t kApiUnistroke = 0x40;
constexpr int32_t kApiCursive = 0x80;

const char* EnglishName(LanguageRange::Language language) {
  return LanguageRange::kLanguageString[language < LanguageRange::kLanguageCount ? language : LanguageRange::kNone];
}

}  // namespace

const LanguageConverter::LanguageTable LanguageConverter::kLanguageTable[] = {
    {0, LanguageRange::kEnglish, 0, 0},
    {1, LanguageRange::kEnglish, 0, 0},
    {2, LanguageRange::kAlbanian, 0, 0},
    {3, LanguageRange::kGerman, 0, 0},
    {4, LanguageRange::kBasque, 0, 0},
    {5, LanguageRange::kCatalan, 0, 0},
    {6, LanguageRange::kCroatian, 0, 0},
    {7, LanguageRange::kCzech, 0, 0},
    {8, LanguageRange::kDanish, 0, 0},
    {9, LanguageRange::kDutch, 0, 0},
    {10, LanguageRange::kEstonian, 0, 0},
    {11, LanguageRange::kFinnish, 0, 0},
    {12, LanguageRange::kFrench, 0, 0},
    {13, LanguageRange::kIrish, 0, 0},
    {14, LanguageRange::kSpanish, 0, 0},
    {15, LanguageRange::kHungarian, 0, 0},
    {16, LanguageRange::kIcelandic, 0, 0},
    {17, LanguageRange::kItalian, 0, 0},
    {18, LanguageRange::kLatvian, 0, 0},
    {19, LanguageRange::kLithuanian, 0, 0},
    {20, LanguageRange::kNorwegian, 0, 0},
    {21, LanguageRange::kPolish, 0, 0},
    {22, LanguageRange::kPortuguese, 0, 0},
    {23, LanguageRange::kPortuguese, 0, 0},
    {24, LanguageRange::kRomanian, 0, 0},
    {25, LanguageRange::kSerbian, 0x1, 0},
    {26, LanguageRange::kSlovak, 0, 0},
    {27, LanguageRange::kSlovenian, 0, 0},
    {28, LanguageRange::kSwedish, 0, 0},
    {29, LanguageRange::kTurkish, 0, 0},
    {30, LanguageRange::kVietnamese, 0, 0},
    {31, LanguageRange::kTatar, 0, 0},
    {33, LanguageRange::kBelarusian, 0, 0},
    {34, LanguageRange::kBulgarian, 0, 0},
    {35, LanguageRange::kGreek, 0, 0},
    {36, LanguageRange::kKazakh, 0, 0},
    {37, LanguageRange::kMacedonian, 0, 0},
    {38, LanguageRange::kMongolian, 0, 0},
    {39, LanguageRange::kRussian, 0, 0},
    {40, LanguageRange::kSerbian, 0x8, 0},
    {41, LanguageRange::kUkrainian, 0, 0},
    {42, LanguageRange::kTatar, 0x8, 0},
    {43, LanguageRange::kFijian, 0, 0},
    {44, LanguageRange::kMaori, 0, 0},
    {45, LanguageRange::kSamoan, 0, 0},
    {46, LanguageRange::kTahitian, 0, 0},
    {47, LanguageRange::kTonga, 0, 0},
    {48, LanguageRange::kOromo, 0, 0},
    {49, LanguageRange::kSouthernSotho, 0, 0},
    {50, LanguageRange::kSouthernSotho, 0, 0},
    {51, LanguageRange::kSwahili, 0, 0},
    {52, LanguageRange::kSwati, 0, 0},
    {53, LanguageRange::kXhosa, 0, 0},
    {54, LanguageRange::kZulu, 0, 0},
    {56, LanguageRange::kIndonesian, 0, 0},
    {57, LanguageRange::kMalay, 0, 0},
    {58, LanguageRange::kGalician, 0, 0},
    {101, LanguageRange::kKorean, 0, 0},
    {102, LanguageRange::kKorean, 0x1, 0},
    {103, LanguageRange::kChinese, 0x3, 0},
    {104, LanguageRange::kChinese, 0x1, 0},
    {105, LanguageRange::kChinese, 0x2, 0},
    {106, LanguageRange::kChinese, 0x800, 0},
    {107, LanguageRange::kChinese, 0x18, 0},
    {108, LanguageRange::kChinese, 0x8, 0},
    {109, LanguageRange::kChinese, 0x10, 0},
    {111, LanguageRange::kChinese, 0x400, 0},
    {112, LanguageRange::kJapanese, 0x2, 0},
    {113, LanguageRange::kJapanese, 0x4, 0},
    {114, LanguageRange::kJapanese, 0x1, 0},
    {115, LanguageRange::kBopomofo, 0, 0},
    {116, LanguageRange::kArabic, 0, 0},
    {117, LanguageRange::kPersian, 0, 0},
    {118, LanguageRange::kUrdu, 0, 0},
    {119, LanguageRange::kArabic, 0, 0x2000},
    {120, LanguageRange::kArabic, 0, 0x1000},
    {121, LanguageRange::kHindi, 0, 0},
    {122, LanguageRange::kBengali, 0, 0},
    {123, LanguageRange::kHebrew, 0, 0},
    {124, LanguageRange::kThai, 0, 0},
    {125, LanguageRange::kThai, 0, 0x2000},
    {126, LanguageRange::kThai, 0, 0x1000},
    {127, LanguageRange::kGestureExtension, 0, 0},
    {128, LanguageRange::kGesture, 0, 0x10},
    {131, LanguageRange::kNumeric, 0, 0},
    {132, LanguageRange::kSymbol, 0, 0},
    {133, LanguageRange::kSymbol, 0, 0},
    {151, LanguageRange::kChinese, 0x1000, 0},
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
    LanguageRange range{row->language, row->options, row->variant};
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
    range.options |= LanguageRange::kCursive;
    KAVRIN_LOG(kDebug, "DTYPE_CURSIVE\n");
  } else if (bits & kApiUnistroke) {
    range.options |= LanguageRange::kUnistroke;
    if (bits & (kApiUpperCase | kApiLowerCase)) {
      range.options |= LanguageRange::kUpperCase | LanguageRange::kLowerCase;
      KAVRIN_LOG(kDebug, "DTYPE_UNISTROKE(with case)\n");
    }
  }

  static constexpr struct {
    int32_t api;
    uint32_t option;
    const char* name;
  } kOptions[] = {
      {kApiUpperCase, LanguageRange::kUpperCase, "DTYPE_UPPERCASE"},
      {kApiLowerCase, LanguageRange::kLowerCase, "DTYPE_LOWERCASE"},
      {0x1, LanguageRange::kAutoSpace, "DTYPE_AUTO_SPACE"},
      {0x20, LanguageRange::kMultiLine, "DTYPE_MULTI_LINE"},
      {0x100000, LanguageRange::kNumericOption, "DTYPE_NUMERIC"},
      {0x200000, LanguageRange::kSign, "DTYPE_SIGN"},
      {0x400, LanguageRange::kConsonant, "DTYPE_CONSONANT"},
      {0x1000, LanguageRange::kVowel, "DTYPE_VOWEL"},
      {0x4000, LanguageRange::kTone, "DTYPE_TONE"},
      {0x8000, LanguageRange::kCurrency, "DTYPE_CURRENCY"},
      {0x100, 0, "DTYPE_WANSUNG"},
      {0x200, 0, "DTYPE_JOHAP"},
      {0x2000, LanguageRange::kDependentVowel, "DTYPE_VOWEL_DEPENDENT"},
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
