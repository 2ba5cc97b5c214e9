#include "wrapper/recogmode.h"

#include <span>

#include "common/calls.h"
#include "scrb/scrb.h"
#include "wrapper/scrb_umber.h"

namespace umber {
namespace {

// Options that the C interface keeps to itself.
constexpr uint32_t kSecondSymbols = 0x40000;
constexpr uint32_t kRareSyllables = 0x80000;

// Languages that are classes of characters to the engine.
constexpr struct {
  int32_t id;  // in the C interface
  uint32_t mode;
  uint32_t option;
} kClasses[] = {
    {SCRB_HIRAGANA, kHiraganaMode, 0},
    {SCRB_KATAKANA, kKatakanaMode, 0},
    {SCRB_BOPOMOFO, kBopomofoMode, 0},
    {SCRB_ARABIC, kArabicMode, 0},
    {SCRB_PERSIAN, kPersianMode, 0},
    {SCRB_URDU, kUrduMode, 0},
    {SCRB_ARABIC_SIGNS, kArabicSymbolMode, 0},
    {SCRB_ARABIC_DIGITS, 0, kArabicDigitsOption},
    {SCRB_GESTURES, kGestureMode, 0},
    {130, kExtendedGestureMode, 0},
    {SCRB_NUMBERS, kDigitMode, 0},
    {SCRB_SYMBOLS, kSymbolMode, 0},
    {135, 0, 0x1},  // emoticons
    {137, kUrduMode | kDigitMode | kSymbolMode, 0},
    {138, kNoDotMode2, 0},
    {139, kNoDotMode1, 0},
};
// Those that write with the letters of English alone.
constexpr int32_t kPlainLatin[] = {SCRB_ENGLISH, SCRB_BRITISH_ENGLISH, SCRB_INDONESIAN, SCRB_MALAY};

// Kinds of characters that a language's options can name, and what is meant when they name none.
struct Kind {
  uint32_t option;
  uint32_t mode;
};
constexpr Kind kLatinKinds[] = {{SCRB_CAPITALS, kUpperMode},
                                {SCRB_SMALL_LETTERS, kLowerMode},
                                {SCRB_DIGITS, kDigitMode},
                                {SCRB_SIGNS, kSymbolMode}};
constexpr Kind kKoreanKinds[] = {{SCRB_COMMON_SYLLABLES, kHangulMode},
                                 {SCRB_ALL_SYLLABLES, kRareHangulMode},
                                 {kRareSyllables, kRareHangulMode},
                                 {SCRB_CONSONANTS, kConsonantMode},
                                 {SCRB_VOWELS, kVowelMode}};

uint32_t ModeOf(std::span<const Kind> kinds, uint32_t options, uint32_t usual) {
  uint32_t mode = 0;
  for (const Kind& kind : kinds) {
    if ((options & kind.option) != 0) mode |= kind.mode;
  }
  return mode != 0 ? mode : usual;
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
  if (id == SCRB_KOREAN) {
    if (LoadKorean()) rc.nRecogMode |= ModeOf(kKoreanKinds, options, kHangulMode);
  } else if (id == SCRB_PUNCTUATION) {
    // Beside Hangul these are emoticons.
    if ((options & kSecondSymbols) != 0) {
      rc.nRecogOption |= 0x2;
    } else {
      rc.nRecogMode |= kSecondSymbolMode;
    }
  } else if (std::find(std::begin(kPlainLatin), std::end(kPlainLatin), id) != std::end(kPlainLatin) ||
             SetEuroLang(id, rc)) {
    rc.nRecogMode |= ModeOf(kLatinKinds, options, kLetterModes);
  }
}

}  // namespace

// The bits follow the ids, with a bit left out between Icelandic and Italian. Galician, which came later, has the
// letters of Spanish and shares its bit.
bool SetEuroLang(int32_t id, tagKAVRC& rc) {
  constexpr int32_t kAll1 = 32, kAll2 = 55;  // every language of its half
  constexpr uint32_t kAll = 0x7fffffff;
  if (id < SCRB_ALBANIAN) return false;
  if (id == SCRB_GALICIAN) id = SCRB_SPANISH;
  if (id < kAll1) {
    rc.nEuroLang1 |= uint32_t{1} << (id - SCRB_ALBANIAN + (id >= SCRB_ITALIAN ? 1 : 0));
  } else if (id == kAll1) {
    rc.nEuroLang1 |= kAll;
  } else if (id < kAll2) {
    rc.nEuroLang2 |= uint32_t{1} << (id - SCRB_BELARUSIAN);
  } else if (id == kAll2) {
    rc.nEuroLang2 |= kAll;
  } else {
    return false;
  }
  return true;
}

void MSetRecogMode(const kavrin::hwr::SettingObject::Settings& settings, tagKAVRC& rc) {
  rc = {};
  rc.nCandidate = static_cast<int32_t>(std::clamp<uint32_t>(settings.candidate_count, 1, kMaxCandidates));
  for (const auto& [id, options] : settings.languages) AddLanguage(id, static_cast<uint32_t>(options), rc);
  // Japanese has no characters of its own here. On its own it means both kana.
  if (settings.languages.size() == 1 && settings.languages[0].id == SCRB_JAPANESE) {
    rc.nRecogMode |= kHiraganaMode | kKatakanaMode;
  }
}

}  // namespace umber
