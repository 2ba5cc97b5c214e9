/*
 * Looks for a better code than the first candidate of an Arabic character and returns it, or
 * kUndecided to leave things as they are. ArabicPairWiseRecognition picks a table by the number of
 * strokes and goes through it once from top to bottom, handing the code found so far from row to
 * row. Decisions that don't fit into rows are in the Read functions, which the tables call like
 * other rules. ArabicSymbolPairWiseRecognition instead searches the candidates for digits that one
 * stroke can make. Both pass their answer through Accept, which checks it against the recognition
 * mode.
 */
#include "common/candidates.h"
#include "common/charclass.h"
#include "pairs/arabicdigits.h"
#include "pairs/arabicrules.h"

// Letters and digits of the Arabic script told apart. The first candidate chooses a chain of rules, each of which looks
// at what the ones before have left open.
namespace umber {
namespace {

// One common bit is enough: a mask of 3 is met by bit 1 or bit 2.
bool Has(const Character& c, int bit) { return (c.Info() & bit) != 0; }

// --- Chains that tables can't tell ------------------------------------------------------------------------------

char16_t ReadAlefMaksura(const Character& c) {
  // A waw found here is still weighed against a sad, as kOneStroke does for a first candidate of
  // kWaw.
  if (pair_0648_from_0649(c[0]) == kWaw) return pair_0635_from_0648(c[0]);
  const char16_t code = pair_0633_from_0649(c[0]);
  return code == kAlefMaksura ? pair_0621_from_0649(c[0]) : code;
}

char16_t ReadSad(const Character& c) {
  // Bit 1 turns the first rule off and bit 2 turns the second on. A seen is final; otherwise the
  // second rule's result replaces the first, even if it is undecided.
  const char16_t code = Has(c, 1) ? kUndecided : pair_0633_from_0635(c[0]);
  return code != kSeen && Has(c, 2) ? pair_0635_from_0647(c[0]) : code;
}

// In Urdu the letter has two forms of its own.
char16_t ReadHeh(const Character& c) {
  if (c.HasMode(kUrduMode) && Has(c, 4)) return kHehGoal;
  char16_t code = Has(c, 1) ? pair_0635_from_0647(c[0]) : kUndecided;
  if (code != kSad && Has(c, 2)) code = pair_062f_from_0647(c[0]);
  // Without bit 4, a heh that no rule has changed becomes kHehDoachashmee in whatever mode; Accept
  // drops it if the mode lacks it.
  return (code == kUndecided || code == kHeh) && !Has(c, 4) ? kHehDoachashmee : code;
}

char16_t ReadDad(const Character& c) {
  // Bit 2 is looked at before bit 1, so a flat character with both still gets its rule.
  if (Has(c, 2) && Arabic_ConfirmIsFlat(c)) return pair_0636_from_0641(c);
  return Has(c, 1) ? kUndecided : pair_0634_from_0636_2(c);
}

char16_t ReadKhah(const Character& c) {
  const char16_t code = Has(c, 1) ? pair_062e_from_063a_bottom(c) : pair_062e_from_063a(c);
  // The last check is for a khah that was the first candidate and has been confirmed. A ghain that
  // has just become a khah skips it.
  return code == kKhah && c.Code() == kKhah && Has(c, 4) ? pair_062e_from_0637(c[0], c[1]) : code;
}

char16_t ReadNoon(const Character& c) {
  char16_t code = pair_0626_from_0646_2(c);
  if (code == kNoon) code = pair_2stk_0646_family_iso(c);
  // This drops whatever the two rules above have found.
  if (Has(c, 1) && !Arabic_ConfirmIsFlat(c)) return pair_0634_from_0636_2(c);
  // The order of these tests lets one result feed the next: a noon may become a feh, which is then
  // weighed against a dad, and a theh may become a sheen, which gets a check of its own.
  if (code == kNoon) code = pair_0641_from_0646(c);
  if (code == kFeh) return pair_0636_from_0641(c);
  if (code == kTheh) code = pair_0634_from_062b(c);
  return code == kSheen ? pair_0634_from_0636_2(c) : code;
}

char16_t ReadFeh(const Character& c) {
  // Bit 1 turns off the whole reading, for kQaf as well as kFeh.
  if (Has(c, 1)) return kUndecided;
  // A teh here means that the character is read as one of the noon family from now on, and the
  // three-way rule below isn't asked.
  if (pair_062a_from_0642(c) == kTeh) {
    char16_t code = pair_2stk_0646_family_iso(c);
    if (code == kTeh) code = pair_0634_from_0636(c);
    if (code == kTheh) code = pair_0634_from_062b(c);
    return code == kNoon ? pair_0641_from_0646(c) : code;
  }
  const char16_t code = pair_0641_0642_0624(c);
  return code == kFeh ? pair_0636_from_0641(c) : code;
}

// Comes after a rule has made a feh of a teh or theh: unless the character is flat, it becomes a
// dad.
char16_t ReadFlatFeh(const Character& c) { return Arabic_ConfirmIsFlat(c) ? kFeh : kDad; }

char16_t ReadThal(const Character& c) {
  return c.HasMode(kArabicMode) ? pair_0630_from_0626(c) : pair_0630_from_0632(c);
}

// --- Tables -----------------------------------------------------------------------------------------------------

constexpr char16_t kStart = 0;

// The first candidate stays the key for the whole pass, while the code to match in the third field
// changes as rules run. A row must therefore stand below the rows whose result it takes up.
struct Link {
  char16_t top;    // the first candidate
  int bits;        // one of them enables the rule
  char16_t after;  // what the rules before have left; kStart: anything
  Rule rule;
};

// Rows with kStart don't depend on earlier results. For kArabicTwo with bits 1 and 2 both set,
// both rules run and the lower row's result stands.
constexpr Link kOneStroke[] = {
    {kAlefMaksura, kNoBit, kStart, ReadAlefMaksura},
    {kHamza, kNoBit, kStart, pair_0648_from_0621},
    {kHah, 1, kStart, pair_062d_from_0639},
    {kAin, 1, kStart, pair_062d_from_0639},
    {kDal, kNoBit, kStart, pair_0648_from_062f},
    {kDal, 1, kDal, pair_062f_from_0647},
    {kSeen, kNoBit, kStart, pair_0633_from_0635},
    {kSad, kNoBit, kStart, ReadSad},
    {kLam, kNoBit, kStart, pair_0649_from_0644},
    {kHeh, kNoBit, kStart, ReadHeh},
    {kWaw, kNoBit, kStart, pair_0635_from_0648},
    {kNoonGhunna, 1, kStart, pair_06ba_from_0649},
    {kArabicOne, 1, kStart, pair_Arabic2_4_6_from_Arabic1},
    {kArabicTwo, 2, kStart, pair_0666_from_0662},
    {kArabicTwo, 1, kStart, pair_0663_from_0662},
    {kArabicThree, 1, kStart, pair_0663_from_0662},
    {kArabicFive, 3, kStart, ConfirmFive},
    {kArabicSix, 1, kStart, ConfirmSix},
    {kArabicNine, 2, kStart, ConfirmNine},
    {kPersianFour, 1, kStart, ConfirmPersianFour},
    {kPersianSix, 1, kStart, ConfirmPersianSix},
};

// A teh may go through several rows: if the family rule says noon, the rows for teh and theh are
// passed over, the noon row may give a feh, and ReadFlatFeh then settles feh or dad. With the feh
// row above the noon row, that last step would be lost.
constexpr Link kTwoStrokes[] = {
    {kDad, kNoBit, kStart, ReadDad},
    {kYehHamza, 1, kStart, pair_0626_from_0646_2},
    {kYehHamza, 1, kNoon, pair_2stk_0646_family_iso},
    {kYehHamza, 1, kTheh, pair_0634_from_062b},
    {kAlefMadda, kNoBit, kStart, pair_0622_from_0623},
    {kAlefMadda, kNoBit, kAlefHamza, pair_0624_from_0623},
    {kAlefHamza, kNoBit, kStart, pair_0622_from_0623},
    {kAlefHamza, kNoBit, kAlefHamza, pair_0624_from_0623},
    {kBeh, kNoBit, kStart, pair_0628_from_064a_2},
    {kBeh, 1, kBeh, pair_0628_from_067e},
    {kYeh, kNoBit, kStart, pair_0628_from_064a_2},
    {kYeh, 1, kBeh, pair_0628_from_067e},
    {kTeh, kNoBit, kStart, pair_2stk_0646_family_iso},
    {kTeh, kNoBit, kTeh, pair_0642_from_062a},
    {kTeh, kNoBit, kTheh, pair_0634_from_062b},
    {kTeh, kNoBit, kNoon, pair_0641_from_0646},
    {kTeh, kNoBit, kFeh, ReadFlatFeh},
    {kTheh, kNoBit, kStart, pair_2stk_0646_family_iso},
    {kTheh, kNoBit, kTeh, pair_0642_from_062a},
    {kTheh, kNoBit, kTheh, pair_0634_from_062b},
    {kTheh, kNoBit, kNoon, pair_0641_from_0646},
    {kTheh, kNoBit, kFeh, ReadFlatFeh},
    {kThal, kNoBit, kStart, pair_0624_from_0630},
    {kThal, 1, kThal, ReadThal},
    {kKhah, kNoBit, kStart, ReadKhah},
    {kGhain, kNoBit, kStart, ReadKhah},
    {kZain, kNoBit, kStart, pair_0624_from_0632},
    {kZain, kNoBit, kZain, pair_0630_from_0632},
    {kSheen, 1, kStart, pair_0634_from_0636_2},
    {kNoon, kNoBit, kStart, ReadNoon},
    {kFeh, kNoBit, kStart, ReadFeh},
    {kQaf, kNoBit, kStart, ReadFeh},
    {kKaf, 2, kStart, pair_0626_from_0643_2},
    {kDdal, 1, kStart, pair_0688_from_0691},
    {kDdal, 2, kStart, pair_0688_from_0691_2},
    {kRreh, 1, kStart, pair_0688_from_0691},
    {kRreh, 2, kStart, pair_0688_from_0691_2},
    {kTteh, 1, kStart, confirm_2stk_0679},
    {kJoinedYehHamza, 2, kStart, pair_0624_from_0626},
    {kJoinedYehHamza, 2, kYehHamza, pair_0630_from_0626},
};

char16_t ReadTehOfThree(const Character& c) {
  // Bit 2 spares a teh the comparison with qaf.
  const char16_t code = pair_0634_from_062a_3(c);
  return code == kTeh && !Has(c, 2) ? pair_062a_from_0642(c) : code;
}

// Both rows for kQaf need bit 1; a teh from the first goes on to the second, and other results
// stay as they are.
constexpr Link kThreeStrokes[] = {
    {kSheen, 1, kStart, pair_0698_from_0634},     {kTeh, kNoBit, kStart, ReadTehOfThree},
    {kTheh, kNoBit, kStart, pair_0634_from_062b}, {kTheh, 1, kTheh, pair_062a_from_062b_3},
    {kDdal, 1, kStart, pair_0688_from_0691},      {kRreh, 1, kStart, pair_0688_from_0691},
    {kQaf, 1, kStart, pair_062a_from_0642},       {kQaf, 1, kTeh, pair_062a_from_062b_3},
};

constexpr Link kFourStrokes[] = {
    {kSheen, 1, kStart, pair_0698_from_0634},
    {kJeh, 1, kStart, pair_0698_from_062b},
    {kTheh, kNoBit, kStart, pair_0634_from_062b},
    {kTheh, 1, kTheh, pair_0698_from_062b},
};

// The index is the number of strokes less one, so the order is fixed, and the limit of 4 in
// ArabicPairWiseRecognition must match the number of tables.
constexpr std::span<const Link> kChains[] = {kOneStroke, kTwoStrokes, kThreeStrokes, kFourStrokes};

// A rule that confirms the first candidate gives kUndecided here, so the caller can't tell it from
// a rule without an opinion.
char16_t Accept(const Character& c, char16_t code) {
  const bool is_answer = code != kUndecided && code != kNoCode && code != c.Code();
  return is_answer && IsArabicMode(c.rc.nRecogMode, code) ? code : kUndecided;
}

}  // namespace

char16_t ArabicPairWiseRecognition(const Character& c) {
  const char16_t top = c.Code();
  char16_t code = kUndecided;
  // Without rules the code stays undecided, but the step for teh marbuta below still runs.
  if (c.strokes() >= 1 && c.strokes() <= 4 && !Has(c, kWithoutRules)) {
    for (const Link& link : kChains[c.strokes() - 1]) {
      if (link.top != top || (link.bits != kNoBit && !Has(c, link.bits))) continue;
      // The result replaces the code even when it is kUndecided, which then keeps rows that wait
      // for a certain letter from running.
      if (link.after == kStart || link.after == code) code = link.rule(c);
    }
  }
  // The first candidate counts as a teh marbuta as long as no rule has named another letter. Urdu
  // has its own code for it.
  const bool is_teh_marbuta = code == kTehMarbuta || (code == kUndecided && top == kTehMarbuta);
  if (is_teh_marbuta && c.HasMode(kUrduMode)) code = kTehMarbutaGoal;
  return Accept(c, code);
}

char16_t ArabicSymbolPairWiseRecognition(const Character& c) {
  if (c.strokes() != 1) return kUndecided;
  const auto is_among_first = [](char16_t code, int count) {
    int rank;
    // The rank is read after InCands has found the code, since it has no value before.
    return InCands(code, &rank) && rank < count;
  };
  char16_t code = kUndecided;
  if (IsSymbolMode(c.Code())) {
    if (is_among_first(kArabicOne, 3) && confirm_arabic1(c[0])) {
      code = Has(c, 1) ? pair_Arabic2_4_6_from_Arabic1(c) : kArabicOne;
    }
    if (is_among_first(kArabicTwo, 4) && confirm_arabic2(c[0])) {
      // Bit 1 goes before bit 2, which agrees with kOneStroke, where the row for bit 1 comes later
      // and wins.
      if (Has(c, 1)) {
        code = pair_0663_from_0662(c);
      } else if (Has(c, 2)) {
        code = pair_0666_from_0662(c);
      }
    }
  }
  // The four doesn't need a sign as first candidate, but it needs kArabicMode. Coming last, it
  // replaces a one or two found above.
  if (c.HasMode(kArabicMode) && is_among_first(kArabicFour, 6) && confirm_arabic4(c[0])) code = kArabicFour;
  return Accept(c, code);
}

}  // namespace umber
