/*
 * Decides which characters go into which model file and how each is labelled. ModelPlans ties a
 * file to language bits and to one of the character tests above it. For a single letter, BitsOf
 * then narrows the plan's bits, and TypeOf gives the classes that a request can choose by, with
 * IsCapital settling the case. Tests for whole scripts also take digits and ASCII signs, while
 * IsLatin1 and IsLatinEx leave ASCII out.
 */
#include "apexor/model_plan.h"

#include <algorithm>
#include <iterator>

#include "apexor/char_type.h"
#include "lm/locale.h"

namespace models {

namespace {

using kavrin::lm::LanguageRange;
using kavrin::lm::Locale;

bool IsDigit(char16_t c) { return c >= u'0' && c <= u'9'; }
bool IsSign(char16_t c) { return c > u' ' && c < 0x7F && Locale::IsSymbol(c); }
bool IsAscii(char16_t c) { return c > u' ' && c < 0x7F; }
// What every script is written with.
bool IsCommon(char16_t c) { return IsDigit(c) || IsSign(c); }

// The four listed letters lie outside the range of codes.
bool IsLatin1(char16_t c) { return (c >= 0xA1 && c <= 0xFF) || c == u'Œ' || c == u'œ' || c == u'Ÿ' || c == u'ẞ'; }
// Leaves out what IsLatin1 took, such as Œ at 0x152, so that no character is in both files.
bool IsLatinEx(char16_t c) { return c >= 0x100 && c <= 0x24F && !IsLatin1(c); }
bool IsVietnamese(char16_t c) {
  return IsAscii(c) || (c >= 0x1EA0 && c <= 0x1EF9) ||
         std::u16string_view(u"ÀÁÂÃÈÉÊÌÍÒÓÔÕÙÚÝàáâãèéêìíòóôõùúýĂăĐđĨĩŨũƠơƯư").find(c) != std::u16string_view::npos;
}

bool IsGreek(char16_t c) { return IsCommon(c) || (c >= 0x370 && c <= 0x3FF); }
bool IsCyrillic(char16_t c) { return IsCommon(c) || (c >= 0x400 && c <= 0x52F); }
bool IsHebrew(char16_t c) { return IsCommon(c) || (c >= 0x5D0 && c <= 0x5EA); }
bool IsDevanagari(char16_t c) { return c >= 0x900 && c <= 0x97F; }
bool IsBengali(char16_t c) { return c >= 0x980 && c <= 0x9FF; }

// The language is a template parameter because ModelPlan::takes is a plain function pointer and
// can't carry it along.
template <Language language>
bool IsAlphabet(char16_t c) {
  // The code set is only asked within the Cyrillic blocks, so other characters it may hold don't
  // get in.
  return IsCommon(c) || (c >= 0x400 && c <= 0x52F && Locale::IsCodeInSet(Locale::GetCodeSet(language), c));
}

}  // namespace

// Built at the first call and kept, so references to plans stay valid.
const std::vector<ModelPlan>& ModelPlans() {
  static const std::vector<ModelPlan> plans = {
      {LanguageRange::kLatin, SCRB::kLatinBit, IsAscii},
      {LanguageRange::kLatin1, SCRB::kLatin1Bit, IsLatin1},
      {LanguageRange::kLatinEx, SCRB::kLatinExBit, IsLatinEx},
      {LanguageRange::kEnglishUnistroke, SCRB::kLatinBit, IsAscii, true},
      {LanguageRange::kVietnamese, SCRB::kVietnameseBit, IsVietnamese},
      {LanguageRange::kNumeric, SCRB::kNumericBit, IsDigit, false, false},
      {LanguageRange::kSymbol, SCRB::kSymbolBit, IsSign, false, false},
      {LanguageRange::kGreek, SCRB::kGreekBit, IsGreek},
      {LanguageRange::kRussian, SCRB::kRussianBit, IsAlphabet<LanguageRange::kRussian>},
      {LanguageRange::kBulgarian, SCRB::kBulgarianBit, IsAlphabet<LanguageRange::kBulgarian>},
      {LanguageRange::kUkrainian, SCRB::kUkrainianBit, IsAlphabet<LanguageRange::kUkrainian>},
      {LanguageRange::kKazakh, SCRB::kKazakhBit, IsAlphabet<LanguageRange::kKazakh>},
      {LanguageRange::kCyrillic, SCRB::kCyrillicBit | SCRB::kBelarusianBit | SCRB::kMongolianBit, IsCyrillic},
      {LanguageRange::kHebrew, SCRB::kHebrewBit, IsHebrew},
      {LanguageRange::kHindi, SCRB::kHindiBit, IsDevanagari},
      {LanguageRange::kBengali, SCRB::kBengaliBit, IsBengali},
      // Digits, drawn large and fast.
      {LanguageRange::kGestureExtension, SCRB::kGestureBit, IsDigit},
  };
  return plans;
}

// Only the shared Cyrillic plan is affected: a letter of neither alphabet keeps just kCyrillicBit
// there, while digits keep all three bits.
uint32_t BitsOf(const ModelPlan& plan, char16_t letter) {
  uint32_t bits = plan.bits;
  if (!IsAlphabet<LanguageRange::kBelarusian>(letter)) bits &= ~SCRB::kBelarusianBit;
  if (!IsAlphabet<LanguageRange::kMongolian>(letter)) bits &= ~SCRB::kMongolianBit;
  return bits;
}

bool IsCapital(char16_t letter) {
  struct Letters {
    char16_t first;
    char16_t last;
    int step;  // 2 where capitals and small letters take turns
  };
  // Where case alternates, `first` sets whether capitals are even or odd: 0x100 is one and 0x101
  // isn't, but from 0x139 on the odd codes are. That is why these ranges are split.
  constexpr Letters kCapitals[] = {{u'A', u'Z', 1},   {0xC0, 0xDE, 1},   {0x100, 0x136, 2},  {0x139, 0x147, 2},
                                   {0x14A, 0x176, 2}, {0x178, 0x178, 1}, {0x179, 0x17D, 2},  {0x1A0, 0x1A0, 1},
                                   {0x1AF, 0x1AF, 1}, {0x386, 0x38F, 1}, {0x391, 0x3AB, 1},  {0x400, 0x42F, 1},
                                   {0x460, 0x4BE, 2}, {0x4D0, 0x52E, 2}, {0x1E00, 0x1EFE, 2}};
  return std::any_of(std::begin(kCapitals), std::end(kCapitals), [&](const Letters& letters) {
    return letter >= letters.first && letter <= letters.last && (letter - letters.first) % letters.step == 0;
  });
}

uint32_t TypeOf(char16_t character) {
  // RarityOf has its own copies of kDigit and kSign, so these must change together.
  constexpr uint32_t kCapital = 0x1;
  constexpr uint32_t kSmall = 0x2;
  constexpr uint32_t kConsonant = 0x4;
  constexpr uint32_t kVowel = 0x8;
  constexpr uint32_t kDependentVowel = 0x10;
  constexpr uint32_t kDigit = 0x20;
  constexpr uint32_t kSign = 0x40;

  if (IsDigit(character)) return kDigit;
  // Signs must be sorted out before letters: × is 0xD7, within the capitals' range 0xC0 to 0xDE.
  if (IsSign(character) || std::u16string_view(u"¡¿«»×÷").find(character) != std::u16string_view::npos) return kSign;
  if (IsDevanagari(character) || IsBengali(character)) {
    // Both blocks have the same order.
    const int place = character % 0x80;
    // The digits 0x966 and 0x9E6 both give place 0x66.
    if (place >= 0x66 && place <= 0x6F) return kDigit;
    if (place == 0x64 || place == 0x65) return kSign;
    // Vowels that stand alone. Like the other letters of these scripts they get both case bits, so
    // a request for either case finds them.
    if ((place >= 0x04 && place <= 0x14) || place == 0x60 || place == 0x61) return kCapital | kSmall | kVowel;
    const bool dependent =
        place < 0x04 || place == 0x3C || (place >= 0x3E && place <= 0x4D) || place == 0x62 || place == 0x63;
    return kCapital | kSmall | (dependent ? kDependentVowel : kConsonant);
  }
  // Other scripts don't tell sounds apart here, so a request for any kind of sound matches their
  // letters.
  const uint32_t any_sound = kConsonant | kVowel | kDependentVowel;
  if (IsHebrew(character)) return kCapital | kSmall | any_sound;
  // Whatever isn't a known capital counts as small, also letters without case.
  return any_sound | (IsCapital(character) ? kCapital : kSmall);
}

}  // namespace models
