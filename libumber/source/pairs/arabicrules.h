#pragma once

#include "pairs/character.h"

// Rules for letters and digits of the Arabic script that a dot, a dash or a loop tells apart. Rules of two letters,
// named by their codes, answer one of them unless something else is said.
namespace umber {

// Letters of the rules' names.
inline constexpr char16_t kHamza = 0x621;
inline constexpr char16_t kAlefMadda = 0x622;
inline constexpr char16_t kAlefHamza = 0x623;
inline constexpr char16_t kWawHamza = 0x624;
inline constexpr char16_t kYehHamza = 0x626;
inline constexpr char16_t kBeh = 0x628;
inline constexpr char16_t kTehMarbuta = 0x629;
inline constexpr char16_t kTeh = 0x62a;
inline constexpr char16_t kTheh = 0x62b;
inline constexpr char16_t kHah = 0x62d;
inline constexpr char16_t kKhah = 0x62e;
inline constexpr char16_t kDal = 0x62f;
inline constexpr char16_t kThal = 0x630;
inline constexpr char16_t kZain = 0x632;
inline constexpr char16_t kSeen = 0x633;
inline constexpr char16_t kSheen = 0x634;
inline constexpr char16_t kSad = 0x635;
inline constexpr char16_t kDad = 0x636;
inline constexpr char16_t kTah = 0x637;
inline constexpr char16_t kAin = 0x639;
inline constexpr char16_t kGhain = 0x63a;
inline constexpr char16_t kFeh = 0x641;
inline constexpr char16_t kQaf = 0x642;
inline constexpr char16_t kKaf = 0x643;
inline constexpr char16_t kLam = 0x644;
inline constexpr char16_t kNoon = 0x646;
inline constexpr char16_t kHeh = 0x647;
inline constexpr char16_t kWaw = 0x648;
inline constexpr char16_t kAlefMaksura = 0x649;
inline constexpr char16_t kYeh = 0x64a;
inline constexpr char16_t kTteh = 0x679;
inline constexpr char16_t kPeh = 0x67e;
inline constexpr char16_t kDdal = 0x688;
inline constexpr char16_t kRreh = 0x691;
inline constexpr char16_t kJeh = 0x698;
inline constexpr char16_t kNoonGhunna = 0x6ba;
inline constexpr char16_t kHehDoachashmee = 0x6be;
inline constexpr char16_t kHehGoal = 0x6c1;
inline constexpr char16_t kTehMarbutaGoal = 0x6c3;
inline constexpr char16_t kJoinedYehHamza = 0xfe8b;

// --- Shapes -----------------------------------------------------------------------------------------------------

// A short stroke beside a letter's body. Two dots are written as a dash, three as a cap.
enum class ShortStroke { kDot, kBend, kUpright, kCap, kClosed, kTick, kDash };
ShortStroke Arabic_ConfirmShortStk(const Stroke& s);
bool IsSmallTah(const Stroke& s);                   // the small ط of ٹ ڈ ڑ
bool Arabic_IsCircleStart(const Stroke& s, int y);  // a loop that crosses itself above y
bool Arabic_IsSLine(const Stroke& s, int limit);
bool Arabic_ConfirmIsFlat(const Character& c);  // the body has no bowl behind its teeth

// --- One stroke -------------------------------------------------------------------------------------------------

char16_t pair_0621_from_0649(const Stroke& s);  // or undecided
char16_t pair_062d_from_0639(const Stroke& s);
char16_t pair_062f_from_0647(const Stroke& s);
char16_t pair_0633_from_0635(const Stroke& s);
char16_t pair_0633_from_0649(const Stroke& s);  // or undecided
char16_t pair_0635_from_0647(const Stroke& s);  // or undecided
char16_t pair_0635_from_0648(const Stroke& s);  // or undecided
char16_t pair_0648_from_0621(const Stroke& s);  // or undecided
char16_t pair_0648_from_062f(const Stroke& s);
char16_t pair_0648_from_0649(const Stroke& s);
char16_t pair_0649_from_0644(const Stroke& s);

// --- Body and marks ---------------------------------------------------------------------------------------------

// Letters on a bowl, by their mark: ن ت ث, ك or ئ, or kNoCode.
char16_t pair_2stk_0646_family_iso(const Character& c);
char16_t confirm_2stk_0679(const Character& c);  // the same, or ٹ

char16_t pair_0622_from_0623(const Character& c);  // or undecided
char16_t pair_0624_from_0623(const Character& c);  // or undecided
char16_t pair_0624_from_0630(const Character& c);
char16_t pair_0624_from_0632(const Character& c);
char16_t pair_0624_from_0626(const Character& c);
char16_t pair_0626_from_0643_2(const Character& c);
char16_t pair_0626_from_0646_2(const Character& c);
char16_t pair_0628_from_064a_2(const Character& c);
char16_t pair_0628_from_067e(const Character& c);
char16_t pair_062a_from_062b_3(const Character& c);
char16_t pair_062a_from_0642(const Character& c);
char16_t pair_062e_from_0637(const Stroke& s0, const Stroke& s1);
char16_t pair_062e_from_063a(const Character& c);
char16_t pair_062e_from_063a_bottom(const Character& c);
char16_t pair_0630_from_0626(const Character& c);  // or an answer of pair_0630_from_0632
char16_t pair_0630_from_0632(const Character& c);  // or ڈ, ڑ or undecided
char16_t pair_0634_from_062a_3(const Character& c);
char16_t pair_0634_from_062b(const Character& c);
char16_t pair_0634_from_0636(const Character& c);
char16_t pair_0634_from_0636_2(const Character& c);
char16_t pair_0636_from_0641(const Character& c);
char16_t pair_0641_0642_0624(const Character& c);
char16_t pair_0641_from_0646(const Character& c);
char16_t pair_0642_from_062a(const Character& c);
char16_t pair_0688_from_0691(const Character& c);    // or ذ, ز or undecided
char16_t pair_0688_from_0691_2(const Character& c);  // or undecided
char16_t pair_0698_from_0634(const Character& c);
char16_t pair_0698_from_062b(const Character& c);
char16_t pair_06ba_from_0649(const Character& c);

}  // namespace umber
