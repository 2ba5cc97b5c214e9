/*
 * Settles which of several look-alike letters a written character is, by asking shape rules about
 * its strokes and replacing the code it holds. The entry function at the end runs the passes in a
 * fixed order: English look-alikes, bodies under accents, the accents, hooks below, then size and
 * the mark over an l. Each pass reads the code afresh, so a letter set by one steers the next. The
 * bits from Info() say which rules to ask, and their meaning changes with the current letter.
 * Answers mostly go through one gate that drops undecided ones and letters outside the chosen
 * languages.
 */
#include "common/charclass.h"
#include "pairs/accentpairs.h"
#include "pairs/europeanrules.h"
#include "pairs/lower.h"
#include "pairs/part.h"
#include "pairs/upper.h"

// Letters of the European languages, told from English ones and from each other. An accented letter is recognised as a
// whole, so both its body and its mark may be another one's: first the body is looked at without the mark, as if it
// were an English letter, then the mark. Nothing changes into a letter that the languages lack.
namespace umber {
namespace {

void Choose(const Character& c, char16_t code) {
  if (code == kUndecided || code == c.Code() || !c.IsInLanguages(code)) return;
  // The bits speak of the European letter's look-alikes.
  if (IsAlphaMode(code) && !IsAlphaMode(c.Code())) engine._cModelInfo[0] &= static_cast<uint16_t>(~kAnyBit);
  // Must come last: the tests above compare the new code with the one the character still holds.
  c.SetCode(code);
}

// --- English letters with a hook or a bar -----------------------------------------------------------------------

char16_t ChooseOfThorn(const Character& c) {
  const int info = c.Info();
  if (c.strokes() == 1) {
    char16_t code = kUndecided;
    // An answer overwrites an earlier one, so the order of the calls is a precedence: p beats b,
    // and b beats D. An undecided rule leaves the earlier answer standing.
    const auto consult = [&](int bit, char16_t (*rule)(const Stroke&)) {
      const char16_t answer = (info & bit) != 0 ? rule(c[0]) : kUndecided;
      if (answer != kUndecided) code = answer;
    };
    consult(1, pair_D_from_thorn_1);
    consult(2, pair_b_from_thorn_1);
    consult(4, pair_p_from_thorn_1);
    return code;
  }
  if (c.strokes() != 2) return kUndecided;
  // Bits 1 and 4 share one rule here, and bit 2 counts just when neither is set. A circle that is
  // not confirmed yields the character's code at index 1 rather than a fixed letter.
  if ((info & 5) != 0) return pair_D_P_from_thorn_2(c[0], c[1]);
  return (info & 2) != 0 && !confirm_thorn_circle_2(c[0], c[1]) ? c.Code(1) : kUndecided;
}

char16_t ChooseOfAe(const Character& c) {
  const char16_t code = pair_u_from_e6_1(c[0]);
  // A u found here is not final, since it may still be an n. The answer æ equals the code already
  // held and changes nothing.
  return code == 'u' ? pair_u_from_n_1(c[0], c.HasMode(kUpperMode)) : code;
}

// A row holds the current letter, its stroke count, a mask of info bits and the rule. One set bit
// of the mask is enough, and kNoBit asks the rule whatever the bits are.
constexpr RuleRow kEnglishPairs[] = {
    {u'a', 1, 4, pair_a_from_105_1},
    {u'f', 2, 4, pair_f_from_142_2},
    {u'l', 1, 2, pair_l_from_13c_1},
    {u't', 2, 4, pair_t_from_163_2},
    {u'u', 1, 4, pair_u_from_173_1},
    {u'Þ', kAnyStrokes, kNoBit, ChooseOfThorn},
    {u'þ', kAnyStrokes, kNoBit, ChooseOfThorn},
    {u'æ', 1, 1, ChooseOfAe},
    {u'ĺ', 2, kNoBit, pair_i_from_13a_2},
    {u'Ł', 2, 1, pair_t_from_141_2},
    {u'ł', 2, 1, pair_f_from_142_2},
};

void Latin_Eng_Pairwise(const Character& c) {
  for (const RuleRow& row : kEnglishPairs) {
    if (row.top != c.Code() || (row.strokes != kAnyStrokes && row.strokes != c.strokes())) continue;
    if (row.bits == kNoBit || (row.bits & c.Info()) != 0) Choose(c, row.rule(c));
    // The first row that fits by letter and strokes ends the search, even if its bits are unset.
    // Going on could undo a change: an f of two strokes turned into ł would next meet the ł row.
    return;
  }
}

// --- Bodies under accents ---------------------------------------------------------------------------------------

// What the body's single stroke is read as, given the base that the letter was taken for. kNoBase: no change.
int ReadBody(const Stroke& s, int base, int info, bool capitals) {
  // A bit has no meaning without the base: bit 1 asks about u for an a, but about L for a c.
  // Within a case the order of the tests decides when several bits are set.
  const auto has = [info](int bit) { return (info & bit) != 0; };
  switch (base) {
    case kBase_a:
      if (has(2) && pair_c_from_a_1(s) == 'c') return kBase_c;
      if (!has(1) || pair_u_from_a_1(s) != 'u') return kNoBase;
      // The rules are chained: a body that is no a is taken for a u, and that u is then held
      // against n.
      return pair_u_from_n_1(s, capitals) == 'n' ? kBase_n : kBase_u;
    case kBaseC:
    case kBase_c:
      if (has(1) && pair_L_from_C_1(s) == 'L') return kBaseL;
      return has(2) && pair_c_from_a_1(s) == 'a' ? kBase_a : kNoBase;
    case kBaseE: {
      // Folding the answer to a small letter lets one comparison serve both sizes, so a capital E
      // can end as a small s or c.
      const char16_t code = has(1) ? ToLower(pairU_C_from_E_1(s)) : kUndecided;
      if (code == 's') return kBase_s;
      if (code != 'c') return kNoBase;
      return pair_L_from_C_1(s) == 'L' ? kBaseL : kBase_c;
    }
    case kBase_e: {
      if (!has(1)) return kNoBase;
      // The search starts at point 1 and ends at 3, so that the corner has a neighbour on both
      // sides for the turn below.
      const int corner = s.Max(1, 3, 70);
      if (s.Cross(corner - 1, corner, corner + 1) > 0) return kBaseI;
      const int top = s.Max(corner + 1, 6, 35);
      return s.LeftBulge(top, s.Min(top + 1, 10, 135)).height > 0 ? kBaseI : kNoBase;
    }
    case kBaseG:
      return has(1) && pair_a_from_G_1(s) == 'a' ? kBase_a : kNoBase;
    case kBase_i:
      if (!has(1) || pair_y_from_i_1(s) != 'y') return kNoBase;
      return confirm_y(s) == 'g' ? kBase_g : kBase_y;
    case kBaseL:
      if (has(2) && pair_r_from_L(s) == 'r') {
        // Once the stroke looks like an r, the tests for z, c and y are out of reach. With bit 8
        // set, the n rule has the last word, and an unclear answer keeps the L.
        if (!has(8)) return kBase_r;
        const char16_t code = pair_r_from_n_1(s);
        return code == 'n' ? kBase_n : code == 'r' ? kBase_r : kNoBase;
      }
      if (has(4) && pair_z_from_L(s) == 'z') return pair_a_from_z_1(s) == 'a' ? kBase_a : kBase_z;
      if (has(1) && pair_L_from_C_1(s) == 'c') return kBase_c;
      return has(16) && pair_y_from_z_1(s) == 'y' ? kBase_y : kNoBase;
    case kBase_l:
      if (!has(1) || pair_s_from_l_1(s) != 's') return kNoBase;
      return pair_g_from_s_1(s) == 'g' ? kBase_g : kBase_s;
    case kBase_n:
      if (has(2)) {
        const char16_t code = pair_u_from_n_1(s, capitals);
        if (code == 'u') return pair_a_from_u_1(s) == 'a' ? kBase_a : kBase_u;
        if (code == 'R') return kBaseR;
      }
      if (has(1) && pair_r_from_n_1(s) == 'r') return kBase_r;
      return has(4) && pair_a_from_n_1(s) == 'a' ? kBase_a : kNoBase;
    case kBaseO:
    case kBase_o: {
      // Point 11 is the end of the stroke. An end at x 60, y 40 makes a G, even from a small o;
      // one at x 60, y 10 goes on to the tests for e and u.
      if (has(4) && s.y(11) > 29 && s.x(11) <= 70) return kBaseG;
      if (has(8) && s.y(s.Min(0, 4, 40)) <= 70) return kBase_e;
      return has(1) && pair_u_from_o_1(s) == 'u' ? kBase_u : kNoBase;
    }
    case kBaseR:
      return has(1) && pair_R_from_n_1(s) == 'n' ? kBase_n : kNoBase;
    case kBase_r:
      if (has(1) && pair_r_from_n_1(s) == 'n') return has(4) && pair_a_from_n_1(s) == 'a' ? kBase_a : kBase_n;
      return has(2) && pair_N_from_r_1(s) == 'N' ? kBaseN : kNoBase;
    case kBaseS:
    case kBase_s:
      return has(1) && pair_g_from_s_1(s) == 'g' ? kBase_g : kNoBase;
    case kBaseU:
    case kBase_u:
      if (has(4) && pair_a_from_u_1(s) == 'a') return kBase_a;
      if (has(1)) {
        const char16_t code = pair_u_from_n_1(s, capitals);
        if (code == 'n') return kBase_n;
        if (code == 'R') return kBaseR;
      }
      return has(2) && pair_u_from_o_1(s) == 'o' ? kBase_o : kNoBase;
    case kBase_y: {
      if (has(1) && pair_y_from_z_1(s) == 'z') return kBase_z;
      if (has(2) && confirm_y(s) == 'g') return kBase_g;
      if (!has(4)) return kNoBase;
      // The cup of a y, then the bow of its tail: without one of them it is a stem.
      const int left = s.Max(0, 1, 0);
      const int right = s.Max(left + 1, 4, 135);
      const Bulge cup = s.RightBulge(left, right);
      if (!cup) return kBaseI;
      // A cup at least half as deep as it is wide keeps the y: width 30 needs depth 15. A
      // shallower one leaves it to the tail, which must exceed a quarter of its own length: 11 for
      // a length of 40, as 10 gives an I.
      if (2 * cup.height >= s.Distance(left, right)) return kNoBase;
      const int foot = s.Min(right + 1, 9, 0);
      const int end = s.Max(foot + 1, 11, 90);
      const Bulge tail = s.LeftBulge(foot, end);
      return !tail || 4 * tail.height <= s.Distance(foot, end) ? kBaseI : kNoBase;
    }
    case kBaseZ:
    case kBase_z:
      if (has(1) && pair_a_from_z_1(s) == 'a') return kBase_a;
      if (!has(2) || pair_y_from_z_1(s) != 'y') return kNoBase;
      return confirm_y(s) == 'g' ? kBase_g : kBase_y;
    default:
      return kNoBase;
  }
}

int ReadBodyOfSeveral(const Character& body, int base, int info) {
  // These rules compare two strokes, so a body of three or more is left as it is.
  const auto decide = [&](int bit, Rule rule, char16_t code, int other) {
    return (info & bit) != 0 && body.strokes() == 2 && rule(body) == code ? other : kNoBase;
  };
  switch (base) {
    case kBase_g:
      return decide(1, pair_y_from_g_2, 'y', kBase_y);
    case kBase_n:
      return decide(2, pair_R_from_n_2, 'R', kBaseR);
    case kBaseR:
      return decide(1, pair_R_from_n_2, 'n', kBase_n);
    case kBaseT:
      return decide(1, pair_I_from_T_2, 'I', kBaseI);
    // Their rules look at the first stroke, however many there are.
    case kBaseC:
    case kBase_c:
    case kBase_e:
    case kBaseL:
    case kBase_l:
    case kBaseS:
    case kBase_s:
      // The flag for capitals can be false, because none of the cases reached from here reads it.
      return ReadBody(body[0], base, info, false);
    default:
      return kNoBase;
  }
}

// Splits the letter into mark and body, reads the body as a plain letter, then puts the accent
// back on the base found. A dieresis counts as two strokes, other accents as one. When no stroke
// is left for the body, as with a dieresis letter of two strokes, nothing is done.
void Latin1_LatinEx_BasePairWise(const Character& c) {
  const int base = GetBaseCode(c.Code());
  const int accent = GetAccentType(c.Code());
  const int marks = accent == kDieresis ? 2 : 1;
  if (base == kNoBase || c.strokes() <= marks) return;
  // A single mark is entered twice, so that one and two marks can be left out by the same call.
  std::pair<int, int> mark = {c.TopStroke(), c.TopStroke()};
  if (marks == 2) mark = FindTopTwoStrokes(c);
  Others others(c, mark.first, mark.second);
  if (others.strokes().empty()) return;
  const Part part(c, others.strokes());
  if (!part.valid()) return;
  const Character& body = part.character();
  const int found = body.strokes() == 1 ? ReadBody(body[0], base, c.Info(), c.HasMode(kUpperMode))
                                        : ReadBodyOfSeveral(body, base, c.Info());
  if (found == kNoBase || SwapResultByBase(c.rc, found, accent)) return;
  // Reached when the languages' letters offer no such base with the same accent; a similar accent
  // is then tried on the new base.
  SwapResultByBase(c.rc, found, GetPossibleSimilarAccent(c.rc, found, accent, nullptr));
}

// --- Hooks below ------------------------------------------------------------------------------------------------

bool HasLatinCedilla(char16_t code) { return IsAmong(u"ÇçĄąĘęĢĮįĶķĻļŅņŖŗŞşŢţŲų", code); }

char16_t ReadJoinedCedilla(const Stroke& s, char16_t top, int info) {
  const auto has = [info](int bit) { return (info & bit) != 0; };
  char16_t code = kUndecided;
  switch (top) {
    case u'ļ':
      if (has(2)) code = pair_s_from_13c_1(s);
      // An s is final. A ļ from the first rule is still open to the second, provided that bit 1 is
      // set.
      if (code == 's' || !has(1)) return code;
      code = pair_l_from_13c_1(s);
      // The l rule measures just the size of the hook. If it is big enough to stay, its side
      // decides between ļ and Į.
      return code == u'ļ' ? pair_13c_from_12e_1(s) : code;
    case u'Ų':
    case u'ų':
      if (has(1) && pair_u_from_173_1(s) == 'u') return pair_u_from_a_1(s);
      return has(2) ? pair_173_from_105_1(s) : kUndecided;
    case u'Į':
      if (!has(1)) return kUndecided;
      code = pair_l_from_12e_1(s);
      return code == u'Į' ? pair_13c_from_12e_1(s) : code;
    case u'ą':
      if (has(1) && pair_a_from_105_1(s) == 'a') return pair_u_from_a_1(s);
      return has(2) ? pair_173_from_105_1(s) : kUndecided;
    default:
      return kUndecided;
  }
}

// A cedilla of its own under a body of one stroke.
char16_t ReadCedilla(const Character& c, const Stroke& body, int info) {
  const auto has = [info](int bit) { return (info & bit) != 0; };
  const auto read_n = [&] { return pair_u_from_n_1(body, c.HasMode(kUpperMode)); };
  switch (c.Code()) {
    case u'Ç':
    case u'ç':
      return has(1) && pair_c_from_a_1(body) == 'a' ? u'ą' : kUndecided;
    case u'Ģ':
      return has(1) && pair_a_from_G_1(body) == 'a' ? u'ą' : kUndecided;
    case u'Į':
      if (has(2) && pair_t_from_12e_2(c[0]) == 't') return 't';
      // Here Į is not returned at once, so that bit 8 can still have the hook itself doubted and
      // the letter read as a plain I.
      if (has(4) && pair_13c_from_12e_2(c) == u'ļ') return u'ļ';
      return has(8) ? pair_I_from_12e_2(c[0], c[1]) : kUndecided;
    case u'į':
      return has(1) ? pair_i_from_12f_2(c) : kUndecided;
    case u'Ļ':
      return has(1) && pair_L_from_C_1(body) == 'c' ? u'Ç' : kUndecided;
    case u'ļ':
      if (has(1) && pair_s_from_l_1(body) == 's') return u'ş';
      return has(2) ? pair_13c_from_12e_2(c) : kUndecided;
    case u'ņ':
      if (has(2) && read_n() == 'u') return u'ų';
      return has(1) && pair_R_from_n_1(body) == 'R' ? u'Ŗ' : kUndecided;
    case u'Ŗ':
      return has(1) && pair_R_from_n_1(body) == 'n' ? u'ņ' : kUndecided;
    case u'ŗ':
      return has(1) && pair_r_from_n_1(body) == 'n' ? u'ņ' : kUndecided;
    case u'Ţ':
      return has(1) ? pair_T_from_162_2(c) : kUndecided;
    case u'ţ':
      return has(1) ? pair_t_from_163_2(c) : kUndecided;
    case u'ą':
      if (has(4)) return pair_a_from_105_2(c[0], c[1]);
      if (!has(2) || pair_a_from_u_1(body) != 'u') return kUndecided;
      // The stroke below is kept whatever the body becomes, so n and u come back with their hooks.
      return read_n() == 'n' ? u'ņ' : u'ų';
    case u'Ų':
    case u'ų':
      if (!has(1)) return kUndecided;
      if (read_n() == 'n') return u'ņ';
      return pair_a_from_u_1(body) == 'a' ? u'ą' : kUndecided;
    default:
      return kUndecided;
  }
}

char16_t ReadCedillaOfThree(const Character& c, const Character& body, int info) {
  const bool first = (info & 1) != 0;
  switch (c.Code()) {
    case u'Ķ':
    case u'ķ':
      // Three strokes less the cedilla leave two for the body, which is why both can be indexed.
      return (info & 2) != 0 && pair_K_from_R_2(body[0], body[1]) == 'R' ? u'Ŗ' : kUndecided;
    case u'ņ':
      return first && pair_R_from_n_2(body[0], body[1]) == 'R' ? u'Ŗ' : kUndecided;
    case u'Ŗ':
      return first && pair_R_from_n_2(body[0], body[1]) == 'n' ? u'ņ' : kUndecided;
    default:
      return kUndecided;
  }
}

void LatinCedillaPair(const Character& c) {
  // A single stroke has no cedilla to take off, so body and hook are judged together. Otherwise
  // the lowest stroke counts as the cedilla and the rest as the body; letters of four strokes or
  // more stay unchanged.
  if (c.strokes() == 1) return Choose(c, ReadJoinedCedilla(c[0], c.Code(), c.Info()));
  Others others(c, c.LowStroke(), c.LowStroke());
  const Part part(c, others.strokes());
  if (!part.valid()) return;
  const Character& body = part.character();
  if (c.strokes() == 2) Choose(c, ReadCedilla(c, body[0], c.Info()));
  if (c.strokes() == 3) Choose(c, ReadCedillaOfThree(c, body, c.Info()));
}

// --- Size -------------------------------------------------------------------------------------------------------

// An i or an l under an acute.
char16_t pair_ed_from_13a_1(const Character& c) {
  constexpr int kLeastAreaHeight = 16;
  const int top = c.TopStroke();
  // Taking the other stroke as 1 - top holds for exactly two strokes, which the caller checks.
  const engStroke& mark = c.data.udStroke[top];
  const engStroke& body = c.data.udStroke[1 - top];
  // A gap of more than half the body's height means an i: for a body of 40, a gap of 21 does and
  // 20 does not.
  if (2 * (body.nMinY - mark.nMaxY) > body.nHeight) return u'í';
  const tagKAVRECT area = GetSettingArea();
  const int height = area.nBottom + 1 - area.nTop;
  if (height < kLeastAreaHeight) return kUndecided;
  // The body must fill a third of the writing area to be an l: in an area of 60, a height of 20
  // gives ĺ and 19 gives í.
  return 3 * body.nHeight >= height ? u'ĺ' : u'í';
}

}  // namespace

void Eng_Latin1_EX_PairWiseRecognition(const Character& c) {
  Latin_Eng_Pairwise(c);
  // The range is looked up at each call, not once, because the passes in between may have changed
  // the letter.
  const auto is_in_range = [&c](int first, int last) {
    const int range = FindEuroCodeRange(c.Code());
    return first <= range && range <= last;
  };
  if (is_in_range(1, 2)) {
    if (IsEuroAccentChars(c.Code())) {
      // The body goes first, so that the accent is judged on the letter with its new base.
      Latin1_LatinEx_BasePairWise(c);
      Latin1_LatinEx_AccentPairWise(c);
    }
    if (HasLatinCedilla(c.Code())) LatinCedillaPair(c);
    if ((c.Code() == u'í' || c.Code() == u'ĺ') && c.strokes() == 2) Choose(c, pair_ed_from_13a_1(c));
  }
  if (is_in_range(2, 2) && c.strokes() == 2) {
    if (c.Code() == u'Ĺ' || c.Code() == u'Ľ') Choose(c, pair_0139_from_013d(c));
    // An ĺ chosen by size just above can get here too, and its mark is then held against a caron.
    if (c.Code() == u'ĺ' || c.Code() == u'ľ') Choose(c, pair_013a_from_013e(c));
  }
}

}  // namespace umber
