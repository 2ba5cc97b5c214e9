#include "common/calls.h"
#include "common/charclass.h"
#include "pairs/accents.h"
#include "pairs/digits.h"
#include "pairs/lower.h"
#include "pairs/signs.h"
#include "pairs/upper.h"

// Which groups of rules run for a character that may be a letter, a digit or a sign.
namespace umber {
namespace {

// Languages that write accented vowels of Latin-1 and no letters of the extended templates.
constexpr uint32_t kVowelLanguages1 = 0x8295ece;

// --- Rules before those of the groups ----------------------------------------------------------------------------

char16_t pair_k_from_h(const Stroke& s) {
  if (s.y(0) < s.y(1)) return kUndecided;
  const int bottom = s.Lowest(0, 8);
  const int top = s.Highest(bottom, 9);
  const int left = s.Leftmost(s.x(top) < s.x(top + 1) ? top + 1 : top, 10);
  const int right = left > top ? s.Rightmost(top, left) : top;
  const int bend = s.x(right) - s.x(left);
  return bend > 10 ? u'k' : bend < 5 ? u'h' : kUndecided;
}

char16_t pair_o_from_b_1(const Stroke& s) {
  const int bottom = s.Lowest(5, 9);
  return 3 * s.y(s.Highest(0, 3)) + s.y(bottom) < 4 * s.y(s.Highest(bottom + 1, 11)) ? 'b' : 'o';
}

char16_t confirmVX(const Character& c) {
  return c[0].x(11) - c[1].x(11) > 20 ? static_cast<char16_t>(c.Code() + 2) : kUndecided;
}

char16_t pair_5_from_t(const Character& c) {
  if (!c.HasMode(kLowerMode) || !c.HasMode(kDigitMode)) return kUndecided;
  const Stroke s = c[c[1].y(0) < c[0].y(0) ? 1 : 0];
  return s.Right() == 0 || s.Right() == 11 ? 't' : '5';
}

// Both arms bulge outward in a c.
char16_t pair_c_C_smallLB(const Stroke& s) {
  const int tip = s.Leftmost(4, 7);
  const auto get_area = [&s](int a, int b, int from, int to) {
    int area = 0;
    for (int i = from; i <= to; ++i) {
      area += s.y(i) * (s.x(a) - s.x(b)) + s.x(i) * (s.y(b) - s.y(a)) + s.y(a) * s.x(b) - s.x(a) * s.y(b);
    }
    return area;
  };
  const int upper = get_area(0, tip, 1, tip - 1);
  const int lower = get_area(tip, 11, tip + 1, 10);
  if (upper >= 0 || lower >= 0 || upper + lower >= -5999) return '<';
  return upper + lower >= -8000 ? kUndecided : u'c';
}

constexpr RuleRow kFirstRules[] = {
    {'h', 1, kNoBit, pair_k_from_h}, {'k', 1, kNoBit, pair_k_from_h}, {'b', 1, 0x1, pair_o_from_b_1},
    {'V', 2, kNoBit, confirmVX},     {'v', 2, kNoBit, confirmVX},     {'t', 2, kNoBit, pair_5_from_t},
};

constexpr RuleRow kBrackets[] = {
    {'<', 1, kNoBit, pair_c_C_smallLB},
    {'[', 1, kNoBit, [](const Stroke& s) { return IsSquareBracket(s) ? u'[' : u'c'; }},
};

// Runs rules whose letter counts only if the languages have it.
void RunInLanguages(const Character& c, bool restricted, void (*rules)(const Character&)) {
  const char16_t before = c.Code();
  rules(c);
  if (restricted && c.Code() != before && !c.IsInLanguages(c.Code())) c.SetCode(before);
}

// A letter whose mark isn't the one that its template has.
bool ConfirmAccent(const Character& c) {
  const uint32_t languages = c.rc.nEuroLang1;
  if (IsEuroAccentChars(c.Code()) && (languages & kVowelLanguages1) != 0 && (languages & kExtendedLanguages1) == 0) {
    if (!ConfirmLower_i(c)) CheckAccentShape(c, c.strokes() - 1);
    return true;
  }
  return false;
}

}  // namespace

void AlnumPairWiseRecognition(const Character& c) {
  if (ConfirmAccent(c)) return;
  RunInLanguages(c, true, [](const Character& c) { RunRules(kFirstRules, c); });
  if (c.strokes() == 1 && std::u16string_view(u"Wwnvro^").find(c.Code()) != std::u16string_view::npos &&
      c[0].IsSteadyInY(3)) {
    // All of these turn up or down somewhere.
    std::fill_n(engine._ucMinModels, kMaxCandidates, kNoCode);
    std::fill_n(engine._unMinDist, kMaxCandidates, kNoMatch);
    return;
  }
  if (c.HasMode(kLetterModes)) RunRules(kBrackets, c);

  const bool restricted = (c.rc.nEuroLang2 & kLatinLanguages2) != 0;
  const bool both_cases = c.HasMode(kUpperMode) && c.HasMode(kLowerMode);
  // A set of the user's own letters may lack the other case. Every request has a set of signs.
  const bool own_letters = (GetUserSetMode(0) & kLetterModes) != 0;
  if ((both_cases && !own_letters) || c.Code() == 'u' || c.Code() == 'U') {
    RunInLanguages(c, restricted, PairRec4GeneralEngLowUpper);
  }
  if ((c.Info() & kAnyBit) == 0) return;
  if (c.HasMode(kDigitMode)) PairRec4GeneralNum(c);
  if (c.HasMode(kUpperMode) && (!both_cases || IsUpperMode(c.Code()))) {
    RunInLanguages(c, restricted, PairRec4GeneralEngUpper);
  } else if (c.HasMode(kLowerMode) && (!both_cases || IsLowerMode(c.Code()))) {
    RunInLanguages(c, restricted, PairRec4GeneralEngLower);
  }
  if (c.HasMode(kSymbolModes)) PairRec4GeneralSpec(c);
  if (c.HasMode(kDigitMode) && c.HasMode(kSymbolMode)) PairRec4GeneralNumSym(c);
}

}  // namespace umber
