#include "model_plan.h"

#include <algorithm>
#include <iterator>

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

bool IsLatin1(char16_t c) { return (c >= 0xA1 && c <= 0xFF) || c == u'Œ' || c == u'œ' || c == u'Ÿ' || c == u'ẞ'; }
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

template <Language language>
bool IsAlphabet(char16_t c) {
  return IsCommon(c) || (c >= 0x400 && c <= 0x52F && Locale::IsCodeInSet(Locale::GetCodeSet(language), c));
}

}  // namespace

const std::vector<ModelPlan>& ModelPlans() {
  static const std::vector<ModelPlan> plans = {
      {LanguageRange::kLatin, 0x1, IsAscii},
      {LanguageRange::kLatin1, 0x2000, IsLatin1},
      {LanguageRange::kLatinEx, 0x40000, IsLatinEx},
      {LanguageRange::kEnglishUnistroke, 0x1, IsAscii, true},
      {LanguageRange::kVietnamese, 0x200000, IsVietnamese},
      {LanguageRange::kNumeric, 0x4000, IsDigit},
      {LanguageRange::kSymbol, 0x8000, IsSign},
      {LanguageRange::kGreek, 0x2, IsGreek},
      {LanguageRange::kRussian, 0x1000, IsAlphabet<LanguageRange::kRussian>},
      {LanguageRange::kBulgarian, 0x20000, IsAlphabet<LanguageRange::kBulgarian>},
      {LanguageRange::kUkrainian, 0x80000, IsAlphabet<LanguageRange::kUkrainian>},
      {LanguageRange::kKazakh, 0x100000, IsAlphabet<LanguageRange::kKazakh>},
      {LanguageRange::kCyrillic, 0xC00004, IsCyrillic},
      {LanguageRange::kHebrew, 0x8, IsHebrew},
      {LanguageRange::kHindi, 0x20, IsDevanagari},
      {LanguageRange::kBengali, 0x40, IsBengali},
      // Digits, drawn large and fast.
      {LanguageRange::kGestureExtension, 0x10000, IsDigit},
  };
  return plans;
}

bool IsCapital(char16_t letter) {
  struct Letters {
    char16_t first;
    char16_t last;
    int step;  // 2 where capitals and small letters take turns
  };
  constexpr Letters kCapitals[] = {{u'A', u'Z', 1},   {0xC0, 0xDE, 1},   {0x100, 0x136, 2}, {0x139, 0x147, 2},
                                   {0x14A, 0x176, 2}, {0x179, 0x17D, 2}, {0x386, 0x38F, 1}, {0x391, 0x3AB, 1},
                                   {0x400, 0x42F, 1}, {0x460, 0x4BE, 2}, {0x4D0, 0x52E, 2}, {0x1E00, 0x1EFE, 2}};
  return std::any_of(std::begin(kCapitals), std::end(kCapitals), [&](const Letters& letters) {
    return letter >= letters.first && letter <= letters.last && (letter - letters.first) % letters.step == 0;
  });
}

}  // namespace models
