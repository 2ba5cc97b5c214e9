#include "wrapper/recogmode.h"

#include "common/calls.h"
#include "wrapper/scrb_umber.h"

namespace umber {
namespace {

// Option bits of the C interface.
constexpr uint32_t kUpperCase = 0x4;
constexpr uint32_t kLowerCase = 0x8;
constexpr uint32_t kCommonSyllables = 0x100;
constexpr uint32_t kAllSyllables = 0x200;
constexpr uint32_t kConsonants = 0x400;
constexpr uint32_t kVowels = 0x1000;
constexpr uint32_t kSecondSymbols = 0x40000;
constexpr uint32_t kRareSyllables = 0x80000;

// Languages that are classes of characters to the engine.
constexpr struct {
  int32_t id;  // in the C interface
  uint32_t mode;
  uint32_t option;
} kClasses[] = {
    {112, kHiraganaMode, 0},
    {113, kKatakanaMode, 0},
    {115, kBopomofoMode, 0},
    {116, kArabicMode, 0},
    {117, kPersianMode, 0},
    {118, kUrduMode, 0},
    {119, kArabicSymbolMode, 0},
    {120, 0, kArabicDigitsOption},
    {128, kGestureMode, 0},
    {130, kExtendedGestureMode, 0},
    {131, kDigitMode, 0},
    {133, kSymbolMode, 0},
    {135, 0, 0x1},  // emoticons
    {137, kUrduMode | kDigitMode | kSymbolMode, 0},
    {138, kNoDotMode2, 0},
    {139, kNoDotMode1, 0},
};
// Those that write with the letters of English alone.
constexpr int32_t kPlainLatin[] = {0, 1, 56, 57};
constexpr int32_t kKorean = 101;
constexpr int32_t kJapanese = 114;
constexpr int32_t kSymbols = 132;

// Who names none of the cases wants both.
uint32_t ModeOfLetters(uint32_t options) {
  const uint32_t cases = options & (kUpperCase | kLowerCase);
  return cases == kUpperCase ? kUpperMode : cases == kLowerCase ? kLowerMode : kLetterModes;
}

uint32_t ModeOfKorean(uint32_t options) {
  constexpr struct {
    uint32_t option;
    uint32_t mode;
  } kForms[] = {{kCommonSyllables, kHangulMode},
                {kAllSyllables, kRareHangulMode},
                {kRareSyllables, kRareHangulMode},
                {kConsonants, kConsonantMode},
                {kVowels, kVowelMode}};
  uint32_t mode = 0;
  for (const auto& form : kForms) {
    if ((options & form.option) != 0) mode |= form.mode;
  }
  return mode != 0 ? mode : kHangulMode;
}

bool LoadKorean() {
  const std::span<const std::byte> image = GetTempletModel(kHangulTemplate);
  if (!image.empty() &&
      MODEL_LoadModel(reinterpret_cast<const uint8_t*>(image.data()), static_cast<uint32_t>(image.size()))) {
    return true;
  }
  KAVRIN_LOG(kError, "Korean Resource Load Fail");
  return false;
}

void AddLanguage(int32_t id, uint32_t options, tagKAVRC& rc) {
  rc.nRecogMode |= kUnicodeOutput;
  for (const auto& row : kClasses) {
    if (row.id != id) continue;
    rc.nRecogMode |= row.mode;
    rc.nRecogOption |= row.option;
    return;
  }
  if (id == kKorean) {
    if (LoadKorean()) rc.nRecogMode |= ModeOfKorean(options);
  } else if (id == kSymbols) {
    // Beside Hangul these are emoticons.
    if ((options & kSecondSymbols) != 0) {
      rc.nRecogOption |= 0x2;
    } else {
      rc.nRecogMode |= kSecondSymbolMode;
    }
  } else if (std::find(std::begin(kPlainLatin), std::end(kPlainLatin), id) != std::end(kPlainLatin) ||
             SetEuroLang(id, rc)) {
    rc.nRecogMode |= ModeOfLetters(options);
  }
}

}  // namespace

// The bits follow the ids, with a bit left out between Icelandic and Italian. Galician, which came later, has the
// letters of Spanish and shares its bit.
bool SetEuroLang(int32_t id, tagKAVRC& rc) {
  constexpr int32_t kAlbanian = 2, kSpanish = 14, kItalian = 17, kAll1 = 32, kBelarusian = 33, kAll2 = 55,
                    kGalician = 58;
  constexpr uint32_t kAll = 0x7fffffff;
  if (id < kAlbanian) return false;
  if (id == kGalician) id = kSpanish;
  if (id < kAll1) {
    rc.nEuroLang1 |= uint32_t{1} << (id - kAlbanian + (id >= kItalian ? 1 : 0));
  } else if (id == kAll1) {
    rc.nEuroLang1 |= kAll;
  } else if (id < kAll2) {
    rc.nEuroLang2 |= uint32_t{1} << (id - kBelarusian);
  } else if (id == kAll2) {
    rc.nEuroLang2 |= kAll;
  } else {
    return false;
  }
  return true;
}

void MSetRecogMode(const kavrin::hwr::SettingObject::Settings& settings, tagKAVRC& rc) {
  rc = {};
  rc.nCandidate = static_cast<int32_t>(std::min<uint32_t>(settings.candidate_count, kMaxCandidates));
  for (const auto& [id, options] : settings.languages) AddLanguage(id, static_cast<uint32_t>(options), rc);
  // Japanese has no characters of its own here. On its own it means both kana.
  if (settings.languages.size() == 1 && settings.languages[0].id == kJapanese) {
    rc.nRecogMode |= kHiraganaMode | kKatakanaMode;
  }
}

}  // namespace umber
