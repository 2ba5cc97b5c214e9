/*
 * Sorts single character codes into kinds: letters by case and language, digits, signs, gestures
 * and the letters of other scripts. Many kinds are tested against strings of code ranges, while
 * the languages of Latin letters come from a table built at compile time. IsSameMode brings this
 * together: it admits a code when the request's modes do and the user's set of characters lets it
 * pass. That set is shared state, replaced by SetUserCharSet and lifted for as long as an
 * AnyCharacter object lives.
 */
#include "common/charclass.h"

#include <array>
#include <utility>

#include "common/calls.h"

namespace umber {
namespace {

constexpr bool Between(char16_t first, char16_t code, char16_t last) { return first <= code && code <= last; }

// The string lists first and last codes in turn.
constexpr bool InRanges(std::u16string_view ranges, char16_t code) {
  // Takes two codes per step, so the length must be even, and a single code is listed twice, as in
  // ÿÿ.
  for (size_t i = 0; i < ranges.size(); i += 2) {
    if (Between(ranges[i], code, ranges[i + 1])) return true;
  }
  return false;
}

constexpr char16_t kFirstEuroLetter = u'A';
constexpr char16_t kLastEuroLetter = 0x1b0;

// Letters that the same languages write.
constexpr struct {
  EuroLetter languages;
  std::u16string_view letters;
} kEuroLetters[] = {
    {{0x7fffffff, 0x3ffc00}, u"AEIMNOPTUaeimnoptu"},
    {{0x7fffffff, 0x3f8400}, u"BCDJYbcdj"},
    {{0x7fffffff, 0x3ff400}, u"FVfv"},
    {{0x7fffffff, 0x3f9c00}, u"Gg"},
    {{0x7fffffff, 0x3fec00}, u"Hh"},
    {{0x7fffffff, 0x3fc400}, u"K"},
    {{0x7fffffff, 0x3fcc00}, u"k"},
    {{0x7fffffff, 0x3fd400}, u"LSls"},
    {{0x7fffffff, 0x3b8400}, u"Qqy"},
    {{0x7fffffff, 0x3fac00}, u"Rr"},
    {{0x7fffffff, 0x3f8c00}, u"Ww"},
    {{0x7fffffff, 0x3b8000}, u"Xx"},
    {{0x7fffffff, 0x3f8000}, u"Zz"},

    {{0x215daa, 0}, u"ÀÈÒàèò"},
    {{0x47307cb3, 0}, u"Áá"},
    {{0x67b075b3, 0}, u"Ââ"},
    {{0x201482, 0}, u"Ãã"},
    {{0x4f3277b3, 0}, u"Ää"},
    {{0x80a4260, 0}, u"Åå"},
    {{0x84040, 0}, u"Ææ"},
    {{0x573034b9, 0}, u"Ç"},
    {{0x573134bb, 0}, u"ç"},
    {{0x47337dbb, 0}, u"Éé"},
    {{0x202055a2, 0}, u"Êê"},
    {{0x73074b3, 0}, u"Ëë"},
    {{0x215ca2, 0}, u"Ìì"},
    {{0x47307cbb, 0}, u"Ííú"},
    {{0x7b075b3, 0}, u"Îî"},
    {{0x2054aa, 0}, u"Ïï"},
    {{0x4000, 0}, u"ÐÞðþ"},
    {{0x40201486, 0}, u"Ññ"},
    {{0x7327dbb, 0}, u"Ó"},
    {{0x47327dbb, 0}, u"ó"},
    {{0x273074b3, 0}, u"Ôô"},
    {{0x221582, 0}, u"Õõ"},
    {{0x5f3277b3, 0}, u"Öö"},
    {{0x80040, 0}, u"Øø"},
    {{0x215da2, 0}, u"Ùù"},
    {{0x7307cbb, 0}, u"Ú"},
    {{0x2055a2, 0}, u"Ûû"},
    {{0x573275bb, 0}, u"Üü"},
    {{0x7307cb3, 0}, u"Ýý"},
    {{0x79060b3, 0}, u"ß"},
    {{0x2054a2, 0}, u"ÿ"},

    {{0x20100, 0}, u"Āā"},
    {{0x27902031, 0}, u"ĂăĐđ"},
    {{0x6142031, 0}, u"Ąą"},
    {{0x7122131, 0}, u"ĆćŃńŚśŹź"},
    {{0x7162131, 0}, u"ČčŠšŽž"},
    {{0x6102031, 0}, u"Ďď"},
    {{0x20000, 0}, u"ĒēġĪī"},
    {{0x60020, 0}, u"Ėė"},
    {{0x7142031, 0}, u"Ęę"},
    {{0x7102031, 0}, u"ĚěĹĺŇňŐőŔŕŘřŤťŮůŰű"},
    {{0x100, 0}, u"Ĝĝ"},
    {{0x50000020, 0}, u"Ğğİı"},
    {{0x20020, 0}, u"ĢģĶķĻļŅņŖŗ"},
    {{0x40020, 0}, u"ĮįŲų"},
    {{0x7000031, 0}, u"Ľľ"},
    {{0x7902031, 0}, u"Łł"},
    {{0x57902031, 0}, u"Şş"},
    {{0x2902021, 0}, u"Ţţ"},
    {{0x60000, 0}, u"Ūū"},
    {{0x20, 0}, u"Ÿ"},
    {{0x7122031, 0}, u"Żż"},
    {{0x20000000, 0}, u"ƠơƯư"},
};

// The same by code; both words are 0 where there is no letter.
constexpr auto kEuroLetterByCode = [] {
  std::array<EuroLetter, kLastEuroLetter - kFirstEuroLetter + 1> table{};
  for (const auto& [languages, letters] : kEuroLetters) {
    // A letter outside the bounds would stop the compilation, as the table is a constant.
    for (const char16_t letter : letters) table[letter - kFirstEuroLetter] = languages;
  }
  return table;
}();

// A superscript's place is its value. Unicode keeps 1, 2 and 3 apart from the others, so
// subtracting codes wouldn't do.
constexpr std::u16string_view kSuperscripts = u"⁰¹²³⁴⁵⁶⁷⁸⁹";

char16_t user_set[kMaxUserCharSet];
// The modes of which the set has at least one character; only these are restricted by it.
uint32_t user_set_modes;

// Ranges in which capital and small letter stand side by side.
enum class Pairs { kNone, kEvenUpper, kOddUpper };
Pairs GetPairs(char16_t code) {
  // Ā is 0x100 and ā 0x101, but Ĺ is 0x139 and ĺ 0x13a: the parity turns within the block, and
  // turns again before Ź at 0x179.
  if (InRanges(u"\u0100\u0137\u0149\u0178\u01a0\u01a1\u1ea0\u1ef9", code)) return Pairs::kEvenUpper;
  if (InRanges(u"\u0138\u0148\u0179\u017e\u01af\u01b0", code)) return Pairs::kOddUpper;
  return Pairs::kNone;
}

constexpr bool IsAsciiSign(char16_t code) { return InRanges(u"!/:@[`{~", code); }

}  // namespace

const char16_t _latin1Symbol[32] = {0x20ac, 0x203b, 0x00b8, 0x0192, 0x201e, 0x2026, 0x2020, 0x2021,
                                    0x02c6, 0x2030, 0x0160, 0x2039, 0x0152, 0x20b4, 0x2116, 0x0020,
                                    0x0020, 0x201b, 0x2032, 0x201c, 0x201d, 0x2022, 0x2013, 0x2014,
                                    0x02dc, 0x2122, 0x0161, 0x203a, 0x0153, 0x0020, 0x0020, 0x0178};

int32_t _nUserCharSet;

void SetUserCharSet(std::u16string_view set) {
  _nUserCharSet = 0;
  user_set_modes = 0;
  // The old set is already dropped here, so one that is too long leaves every character allowed.
  if (set.size() > kMaxUserCharSet) return;
  for (char16_t code : set) {
    // Candidates are compared in the codes of the narrow templates, which have no letters beyond Latin-1.
    const char16_t* symbol = std::find(std::begin(_latin1Symbol), std::end(_latin1Symbol), code);
    if (symbol != std::end(_latin1Symbol) && FindEuroCodeRange(code) != 2)
      code = static_cast<char16_t>(128 + (symbol - _latin1Symbol));
    if (code == u'₩') code = 10;
    if (code == u'√') code = 26;
    user_set[_nUserCharSet++] = code;
    // The kinds are found from the converted code: ₩ counts as a sign by its 10, not by its
    // Unicode value.
    if (IsNumericMode(code)) user_set_modes |= kDigitMode;
    if (IsSymbolMode(code)) user_set_modes |= kSymbolMode;
    if (IsUpperMode(code)) user_set_modes |= kUpperMode;
    if (IsLowerMode(code)) user_set_modes |= kLowerMode;
  }
}

bool IsUserCharSet(char16_t code) {
  return _nUserCharSet == 0 || IsAmong({user_set, static_cast<size_t>(_nUserCharSet)}, code);
}

// The set limits only the kinds it contains: with the set 123, a 4 is refused, while the letter a
// passes because the set has no letters.
bool PassesUserCharSet(char16_t code) { return !IsUserSetMode(user_set_modes, code) || IsUserCharSet(code); }

// Only the count and the modes are put aside; the codes stay in user_set, so the set mustn't be
// replaced while an object lives. Objects may nest: an inner one saves and restores 0.
AnyCharacter::AnyCharacter() : size_(std::exchange(_nUserCharSet, 0)), modes_(std::exchange(user_set_modes, 0)) {}

AnyCharacter::~AnyCharacter() {
  _nUserCharSet = size_;
  user_set_modes = modes_;
}

uint32_t GetUserSetMode(uint32_t mode) { return mode | user_set_modes; }

bool IsUserSetMode(uint32_t mode, char16_t code) {
  return ((mode & kDigitMode) != 0 && IsNumericMode(code)) || ((mode & kSymbolMode) != 0 && IsSymbolMode(code)) ||
         ((mode & kUpperMode) != 0 && IsUpperMode(code)) || ((mode & kLowerMode) != 0 && IsLowerMode(code));
}

int FindEuroCodeRange(char16_t code) {
  if (IsAlphaMode(code)) return 0;
  if (Between(0xc0, code, 0xff)) return 1;
  return Between(0x100, code, kLastEuroLetter) ? 2 : 3;
}

const EuroLetter* FindEuroLetter(char16_t code) {
  if (!Between(kFirstEuroLetter, code, kLastEuroLetter)) return nullptr;
  const EuroLetter& letter = kEuroLetterByCode[code - kFirstEuroLetter];
  // Each row of the list has a bit in lang1, so a 0 there is enough to tell that no row names the
  // code.
  return letter.lang1 == 0 ? nullptr : &letter;
}

bool MatchingEuroLang(const tagKAVRC& rc, char16_t code) {
  // Without languages the plain letters A to Z still pass, but none of the European letters beyond
  // them.
  if (rc.nEuroLang1 == 0 && rc.nEuroLang2 == 0) return !IsEuropeanAlphabet(code);
  // Digits, signs and codes above 0x1b0 aren't judged by language.
  if (FindEuroCodeRange(code) == 3) return true;
  const EuroLetter* letter = FindEuroLetter(code);
  return letter != nullptr && letter->In(rc);
}

bool IsSameModeChar(const tagKAVRC& rc, char16_t code) {
  const uint32_t mode = rc.nRecogMode;
  if ((mode & kGestureMode) != 0 && IsGestureMode(code)) return true;
  if ((mode & kHiraganaMode) != 0 && IsHiraganaCode(code)) return true;
  if ((mode & kKatakanaMode) != 0 && IsKatakanaCode(code)) return true;
  if ((mode & kBopomofoMode) != 0 && IsBPMFMode(code)) return true;
  constexpr std::u16string_view kToneMarks = u"\u0300\u0301\u0303\u0309\u0323";
  // The combining tone marks are neither capital nor small by the tests below, so they need a rule
  // of their own.
  if ((mode & kLetterModes) != 0 && (rc.nEuroLang1 & kVietnamese) != 0 && IsAmong(kToneMarks, code)) return true;
  if ((mode & kArabicScriptModes) != 0 && IsArabicMode(mode, code)) return true;
  if ((mode & kUpperMode) != 0 && IsUpperMode(code)) return true;
  if ((mode & kLowerMode) != 0 && IsLowerMode(code)) return true;
  if ((mode & kDigitMode) != 0 && IsNumericMode(code)) return true;
  if ((mode & kSymbolMode) == 0) return false;
  return (rc.nRecogOption & kMixedSymbols) != 0 ? IsMixSymbolMode(code) : IsSymbolMode(code);
}

bool IsSameMode(const tagKAVRC& rc, char16_t code) { return IsSameModeChar(rc, code) && PassesUserCharSet(code); }

bool IsUpperAlpha(char16_t code) { return Between('A', code, 'Z'); }
bool IsLowerAlpha(char16_t code) { return Between('a', code, 'z'); }
bool IsAlphaMode(char16_t code) { return IsUpperAlpha(code) || IsLowerAlpha(code); }

bool IsUpperEuropean(char16_t code) {
  if (InRanges(u"ÀÖØÞ", code)) return true;
  const Pairs pairs = GetPairs(code);
  // Ĺ, 0x139, is odd in an odd-upper range: both comparisons are false, hence equal, hence a
  // capital.
  return pairs != Pairs::kNone && (code % 2 == 0) == (pairs == Pairs::kEvenUpper);
}

bool IsLowerEuropean(char16_t code) {
  if (InRanges(u"ßöøÿ", code)) return true;
  return GetPairs(code) != Pairs::kNone && !IsUpperEuropean(code);
}

bool IsEuropeanAlphabet(char16_t code) { return IsUpperEuropean(code) || IsLowerEuropean(code); }
bool IsUpperMode(char16_t code) { return IsUpperAlpha(code) || IsUpperEuropean(code); }
bool IsLowerMode(char16_t code) { return IsLowerAlpha(code) || IsLowerEuropean(code); }

char16_t ToLower(char16_t code) {
  if (!IsUpperMode(code)) return code;
  if (code < 0x100) return code + 32;
  // ÿ lies in Latin-1, 121 codes below Ÿ; the other pairs stand side by side.
  return code == u'Ÿ' ? u'ÿ' : code + 1;
}

char16_t ToUpper(char16_t code) {
  // ß has no capital here; subtracting 32 would make it ¿.
  if (!IsLowerMode(code) || code == u'ß') return code;
  if (code == u'ÿ') return u'Ÿ';
  return code < 0x100 ? code - 32 : code - 1;
}

// Ç, Ą and Ø aren't among these, so EuroCharFilteringByLang seeks no similar accent when one of
// them loses the first place.
bool IsEuroAccentChars(char16_t code) { return InRanges(u"ÀÅÈÏÑÖÙÝàåèïñöùýÿÿĀăĆďĒėĚġģīĹĺĽľŃńŇŕŘśŠšŤűŸž", code); }

bool HasSameShapeUpper(char16_t code) {
  // Folding first gives both cases the same answer and lets the range below start at the small ọ,
  // 0x1ecd.
  code = ToLower(code);
  return IsAmong(u"copsuvwxzçòóôõöøùúûüþćčőśşšũūůűųźżžơư", code) || Between(0x1ecd, code, 0x1ef1);
}

bool IsArabicMode(uint32_t mode, char16_t code) {
  // Digit mode switches from letters to digits: with it set, no letter of these scripts passes.
  const bool digits = (mode & kDigitMode) != 0;
  if ((mode & kPersianMode) != 0 && !digits &&
      ((InRanges(u"\u0621\u063a\u0641\u064a", code) && code != 0x624) ||
       IsAmong(u"\u067e\u0686\u0698\u06a9\u06af\u06cc\ufe8b", code))) {
    return true;
  }
  if ((mode & kUrduMode) != 0 && !digits) {
    // Refuses these for Arabic, too, when both are requested; Persian, tested before, still admits
    // them.
    if (IsAmong(u"\u0623\u0625\u0643", code)) return false;
    if (InRanges(u"\u0621\u063a\u0641\u0649\u06c0\u06c3", code) ||
        IsAmong(u"\u0679\u067e\u0686\u0688\u0691\u0698\u06a9\u06af\u06ba\u06be\u06cc\u06d2\u06d3", code)) {
      return true;
    }
  }
  if ((mode & kArabicMode) != 0 && !digits && (InRanges(u"\u0621\u063a\u0641\u064a", code) || code == 0xfe8b)) {
    return true;
  }
  // Those of U+0660 that U+06F0 has in the same shape serve both rows.
  if ((mode & (kPersianMode | kUrduMode)) != 0 && digits &&
      InRanges(u"\u06f0\u06f9\u0661\u0663\u0665\u0665\u0667\u0669", code)) {
    return true;
  }
  // The whole row, including 0, 4 and 6, which the Persian and Urdu test above leaves out.
  return (mode & kArabicMode) != 0 && digits && Between(0x660, code, 0x669);
}

bool IsBPMFMode(char16_t code) { return Between(0x3105, code, 0x3129); }
bool is_special_char(char16_t code) { return code < 0x410; }
bool is_not_high(char16_t code) { return IsAmong(u"жмхшщэя", code); }

bool IsNumericMode(char16_t code) { return Between('0', code, '9'); }

bool IsSymbolMode(char16_t code) {
  // 10 and 26 are the codes that SetUserCharSet gives to ₩ and √. The space isn't a sign; it
  // counts as a gesture.
  return IsAsciiSign(code) || InRanges(u"\x0a\x0b\x1a\x1a\u0080\u008c\u008f\u009d\u00a1\u00bf", code) ||
         IsAmong(u"×÷", code);
}

// Stricter than PassesUserCharSet: a set of letters alone shuts out every sign.
bool IsMixSymbolMode(char16_t code) { return IsAsciiSign(code) && IsUserCharSet(code); }
bool IsHonyongSymbol(char16_t code) { return IsAmong(u"\x0a\x0b!#$%&*/?@\\", code); }
bool IsGestureMode(char16_t code) { return InRanges(u"\x01\x01\x03\x0f\x18\x18\x1f\x20", code); }

bool IsGestureExMode(char16_t code) {
  return InRanges(u"\u2006\u2010\u2190\u2199", code) ||
         IsAmong(
             u"\u2014\u207d\u207e\u208d\u208e\u250c\u250f\u2510\u2513\u2514\u2517\u2518\u251b\u25da\u25db\u25e0\u25e1",
             code);
}

// Leaves out the two-headed arrows 0x2194 and 0x2195, which IsGestureExMode takes.
bool IsFlickMode(char16_t code) { return InRanges(u"\u2190\u2193\u2196\u2199", code); }

int GetIndexOfSquareNum(char16_t digit) { return IsNumericMode(digit) ? digit - '0' : 10; }

int GetIndexOfNumber(char16_t superscript) {
  // For other codes find yields npos, which the minimum turns into 10; the cast has to come after
  // it.
  return static_cast<int>(std::min<size_t>(kSuperscripts.find(superscript), 10));
}

}  // namespace umber
