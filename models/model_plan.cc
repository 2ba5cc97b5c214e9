/*
 * Lists the models to build and tells which characters belong to each. A plan pairs an engine
 * language and its bits with a test for one UTF-16 unit, and MakeTemplates asks that test about
 * each sample's text. The tests may overlap: a digit passes for the numeric plan and also for
 * Greek or Hebrew.
 */
#include "model_plan.h"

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
// Œ, œ and Ÿ lie within this range but count as Latin 1, so they are taken out here.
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
  // The range is checked first, so the language's code set is asked only about Cyrillic letters.
  return IsCommon(c) || (c >= 0x400 && c <= 0x52F && Locale::IsCodeInSet(Locale::GetCodeSet(language), c));
}

}  // namespace

const std::vector<ModelPlan>& ModelPlans() {
  // Built at the first call and shared by later ones. Bits alone don't identify a plan: the Latin
  // and unistroke plans have the same bits and test, and differ in the last flag, which admits
  // only samples of one stroke.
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

}  // namespace models
