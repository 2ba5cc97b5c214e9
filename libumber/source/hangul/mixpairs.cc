/*
 * Decides which candidate comes first when a result mixes signs, Hangul letters, syllables and
 * Latin characters. MIXPAIR_PairwiseRecognize takes the first candidate of each class and does
 * nothing unless two classes are present. A sign against a letter in ink of one stroke is
 * resampled and judged by the shape of its bulges; if that keeps the top candidate, the division
 * of the syllable is measured instead. The pair rules answer with the winner, and several give
 * back the code they were handed when the measures leave the case open.
 */
#include "common/calls.h"
#include "common/candidates.h"
#include "common/charclass.h"
#include "common/resample.h"
#include "hangul/consonantpairs.h"
#include "hangul/match.h"
#include "hangul/preprocess.h"

// Hangul beside Latin writing: letters that look like signs (ㄷ and <, ㅡ and ~), and syllables that look like single
// letters (로 and ㄹ). The first are told by the stroke, the second by how the syllable was divided.
namespace umber {
namespace {

// The height of a stretch's bulge to one side; if it has none there, that to the other side, below 0.
int GetBend(const Bulge& one, const Bulge& other) { return one ? one.height : -other.height; }

// The added one keeps the size above 0 for a box of a single point; pair_NEUNG_HIUT divides by it.
int GetSize(const tagKAVRECT& box) { return std::max(box.Width(), box.Height()) + 1; }

// --- One stroke of 24 points ----------------------------------------------------------------------------------------

struct Ends {
  int first, last;
};

// Where an open angle or bow, drawn from its upper end, begins and ends without hooks.
Ends FindBowEnds(const FineStroke& s) { return {s.Max(0, 2, 15), s.Max(21, 23, 75)}; }

// A < has straight arms.
bool IsDigutNotLess(const FineStroke& s) {
  const int a = s.Highest(0, 2);
  const int b = s.Lowest(20, 23);
  const Bulge tip = s.RightBulge(a, b);
  if (!tip) return true;
  const int k = tip.index;
  // Bends to the two sides count against each other. Arms with 4 and 3 give 7 and make it ㄷ; 6 and
  // -2 give 4, which still passes for straight.
  return GetBend(s.RightBulge(a, k), s.LeftBulge(a, k)) + GetBend(s.RightBulge(k, b), s.LeftBulge(k, b)) >= 5;
}

bool IsRightBow(const FineStroke& s) {
  const Bulge tip = s.LeftBulge(0, 23);
  return tip && s.Direction(tip.index, 0) <= 180 && s.Direction(0, 23) <= 280;
}

// The slant from end to end settles most strokes: below 290 it's the parenthesis, from 305 on it's
// ㄴ. In between, the bulges of the two arms are added: over 20 is round enough, 13 to 20 needs the
// direction back to the tip as well, and 12 or less stays ㄴ.
bool IsLeftParenthesisNotNiun(const FineStroke& s) {
  const auto [a, b] = FindBowEnds(s);
  const int slant = s.Direction(a, b);
  if (slant < 290 || slant >= 305) return slant < 290;
  const Bulge tip = s.RightBulge(a, b);
  if (!tip) return false;
  const int round = s.RightBulge(a, tip.index).height + s.RightBulge(tip.index, b).height;
  return round > 20 || (round > 12 && s.Direction(b, tip.index) < 170);
}

bool IsLessNotNiun(const FineStroke& s) {
  const auto [a, b] = FindBowEnds(s);
  const Bulge tip = s.RightBulge(a, b);
  const int slant = s.Direction(a, b);
  return tip && slant <= 304 && (slant <= 205 || s.Direction(a, tip.index) <= 235);
}

bool IsLeftBowNotSiot(const FineStroke& s) {
  const auto [a, b] = FindBowEnds(s);
  const Bulge tip = s.RightBulge(a, b);
  // A lower part that bulges to the left by more than 4 keeps the stroke a ㅅ.
  return tip && s.LeftBulge(tip.index, b).height <= 4;
}

bool IsLeftBowNotOO(const FineStroke& s) {
  const auto [a, b] = FindBowEnds(s);
  const Bulge tip = s.RightBulge(a, b);
  if (!tip) return false;
  const int back = s.Direction(b, tip.index);
  // Up to 160 the direction back to the tip is enough. From 161 to 194 the upper part must also be
  // nearly free of a bulge to the left.
  return back <= 160 || (back <= 194 && s.LeftBulge(a, tip.index).height <= 6);
}

bool IsLeftBowNotII(const FineStroke& s) {
  const int a = s.Highest(0, 2);
  const int b = s.Lowest(20, 23);
  const int length = s.Distance(a, b);
  const Bulge tip = s.RightBulge(a, b);
  // The tip must stand out by two fifths of the distance between the ends, 20 for a distance of
  // 50. Ends that coincide are ruled out first, since any height would reach two fifths of 0.
  return tip && length != 0 && 5 * tip.height >= 2 * length;
}

bool IsPeakNotEU(const FineStroke& s) {
  const int a = s.Min(0, 5, 115);
  const int b = s.Max(20, 23, 75);
  const int length = s.Distance(a, b);
  const Bulge tip = s.LeftBulge(a, b);
  return tip && length != 0 && 3 * tip.height >= length;
}

char16_t pair_GIYUK_CARET(const FineStroke& s, char16_t code) {
  const int a = s.Min(0, 8, 115);
  const int b = s.Min(18, 23, 20);
  const Bulge tip = s.LeftBulge(a, b);
  if (!tip) return code;
  // Both directions run backwards, from the end to the tip and from there to the start, and their
  // sum is compared.
  return s.Direction(b, tip.index) + s.Direction(tip.index, a) < 330 ? u'ㄱ' : u'^';
}

char16_t pair_EU_TILDE(const FineStroke& s) {
  const int a = s.Leftmost(0, 2);
  const int b = s.Rightmost(21, 23);
  const int middle = (a + b) / 2;
  // The halves are measured towards opposite sides, so equal signs mean a wave, whichever way it
  // begins. Bends of 8 and 6 give 14 and a tilde; 8 and -6 are one bow to the same side and stay
  // ㅡ.
  const int up = GetBend(s.LeftBulge(a, middle), s.RightBulge(a, middle));
  const int down = GetBend(s.RightBulge(middle, b), s.LeftBulge(middle, b));
  const bool is_wave = (up < 0 && down < 0) || (up > 0 && down > 0);
  return is_wave && std::abs(up + down) > 12 ? u'~' : u'ㅡ';
}

// --- A divided syllable ---------------------------------------------------------------------------------------------

// The samples of a syllable: the initial consonant from 0 to initial_end, the vowel, and the final consonant to the
// end.
struct Divided {
  explicit Divided(const tagHANSEGRES& segments)
      : data(*segments.pudSampling),
        p(SamplesOf(data)),
        initial_end(segments.udBestJung.ucChoEnd),
        vowel_start(segments.udBestJung.ucVowelStart),
        vowel_end(segments.udBestJung.ucVowelEnd),
        final_start(segments.udBestJung.ucJongStart) {}

  // Here `to` is the last sample inside the box, while the bounding function takes the end behind
  // it.
  tagKAVRECT Box(int from, int to) const { return PREP_GetBoundingRectangleB(p.points(), from, to + 1); }
  tagKAVRECT VowelBox() const { return Box(vowel_start, vowel_end); }
  // The middle of the vowel: the first point of its second half.
  int vowel_middle() const { return vowel_start + (vowel_end + 1 - vowel_start) / 2; }
  int size() const { return GetSize(Box(0, p.last())); }

  // Must stay declared before `p`: members are initialized in the order of their declaration, and
  // `p` is made from it. It's a reference, so the sampling has to outlive this object.
  const tagPREP_CDATA& data;
  Samples p;
  int initial_end, vowel_start, vowel_end, final_start;
};

char16_t pair_RO_RIUL(const Divided& d) {
  const Samples& p = d.p;
  const Bulge corner = p.RightBulge(d.vowel_start, d.vowel_end);
  if (!corner) return u'ㄹ';
  const int k = corner.index;
  const int size = GetSize(d.VowelBox());
  const int bend = GetBend(p.LeftBulge(d.vowel_start, k), p.RightBulge(d.vowel_start, k)) +
                   GetBend(p.LeftBulge(k, d.vowel_end), p.RightBulge(k, d.vowel_end));
  // Arms that bend by more than a tenth of the vowel's size decide at once: at size 40 a sum of 5
  // does, 4 doesn't.
  if (10 * bend > size) return u'로';
  const Bulge inner = p.RightBulge(p.Max(0, (d.initial_end + 1) / 2, 120), d.initial_end);
  if (!inner) return u'ㄹ';
  const int distance = p.Distance(k, inner.index);
  return 19 * size <= 50 * distance && 5 * size < 4 * distance ? u'로' : u'ㄹ';
}

char16_t pair_REO_RIULGIYUK(const Divided& d, char16_t code) {
  const Samples& p = d.p;
  // The corner is looked for strictly between the vowel's ends, so at least three samples are
  // needed.
  if (d.vowel_end - d.vowel_start < 2) return code;
  const int corner = p.Max(d.vowel_start + 1, d.vowel_end - 1, 135);
  const int left = p.Leftmost(d.vowel_start, corner - 1);
  const tagKAVRECT initial = d.Box(0, d.initial_end);
  // The vowel's leftmost point is placed within the height of the initial consonant, with y
  // growing downwards. For an initial from 0 to 40, a y of 23 or more, below 55 percent, means 러;
  // the next test takes a y under 10, the top quarter, for ㄺ.
  if (20 * p.y(left) > 9 * initial.nTop + 11 * initial.nBottom) return u'러';
  const Bulge bend = p.RightBulge(left, corner);
  if (4 * p.y(left) < 3 * initial.nTop + initial.nBottom || !bend) return u'ㄺ';
  const tagKAVRECT vowel = d.VowelBox();
  const int size = std::max((vowel.Width() + vowel.Height()) / 2, 1);
  // Between those limits the bend decides, and a flat one leaves the order alone: at size 50 a
  // height of 2 keeps the code, 3 gives 러.
  return size >= 25 * bend.height ? code : u'러';
}

char16_t pair_NEUNG_HIUT(const Divided& d, char16_t code) {
  const Samples& p = d.p;
  const int n = d.initial_end + 1;
  if (n <= 2) return code;
  // The corner's two ends come from different halves of the initial's samples, so that the stretch
  // between them spans the bend.
  const int end = p.Max(n / 2, n - 1, 70);
  const Bulge corner = p.RightBulge(p.Max(0, n / 2, 30), end);
  if (!corner || p.Direction(end, corner.index) <= 164) return u'ㅎ';
  const int height = 100 * corner.height / d.size();
  // The percentage is cut to a whole number, and 8 to 10 leave the question open. At size 50 a
  // height of 6 gives 12 and 능, 5 and 4 keep the code, and 3 gives 6 and ㅎ.
  return height > 10 ? u'능' : height < 8 ? u'ㅎ' : code;
}

char16_t pair_GEUNG_HIUT(const Divided& d, char16_t code) {
  const Samples& p = d.p;
  const int n = d.initial_end + 1;
  if (n <= 2) return code;
  const int end = p.Min(n / 2, n - 1, 30);
  const Bulge corner = p.LeftBulge(p.Min(0, n / 2, 70), end);
  if (!corner || p.Direction(end, corner.index) > 140) return u'ㅎ';
  const int size = d.size();
  // The corner lies clearly above the vowel's bar.
  const int a = p.Min(d.vowel_start, d.vowel_middle(), 110);
  const int b = p.Max(d.vowel_middle(), d.vowel_end, 110);
  // The cross product divided by the length of the bar is the corner's distance from it.
  // Multiplying out avoids the division, which would fail for a bar of length 0; the limit is a
  // fifth of the size.
  if (5 * p.Cross(a, corner.index, b) < size * p.Distance(a, b)) return u'ㅎ';
  // At size 50, a corner higher than 10 means 긍 and one lower than 5 means ㅎ; 5 to 10 keep the
  // code.
  return size < 5 * corner.height ? u'긍' : size > 10 * corner.height ? u'ㅎ' : code;
}

char16_t pair_GEUN_RIUL(const Divided& d, char16_t code) {
  const Samples& p = d.p;
  // Without a final consonant its start lies behind the last sample, and there is no box to
  // measure.
  if (d.final_start > p.last()) return code;
  const tagKAVRECT vowel = d.VowelBox();
  const int size = d.size();
  // The gap from the initial's right edge to the final's left edge, plus the vowel's width. Parts
  // that lie one above the other make the gap negative. At size 50 a sum of 21 already means 근,
  // and one below 0 means ㄹ.
  const int width = d.Box(d.final_start, p.last()).nLeft - d.Box(0, d.initial_end).nRight + vowel.Width();
  if (5 * width > 2 * size) return u'근';
  if (width < 0) return u'ㄹ';
  const int strokes = d.data.cSegCount;
  if (strokes < 2) return code;
  // Whether a neighbour keeps away from the vowel's bar.
  const int left = p.Leftmost(d.vowel_start, d.vowel_middle());
  const int right = p.Rightmost(d.vowel_middle(), d.vowel_end);
  // As in pair_GEUNG_HIUT, this asks for a fifth of the size as distance from the bar. The final
  // is tested from right to left and the initial from left to right, because they lie on opposite
  // sides and the sign of the cross product has to come out positive for both.
  const int limit = size * p.Distance(left, right);
  if (d.final_start == d.data.cSegStart[strokes - 1] &&
      5 * p.Cross(right, p.Max(d.final_start, (d.final_start + p.last()) / 2, 20), left) > limit) {
    return u'근';
  }
  // The initial is tested only where the vowel begins with the second stroke, so that the initial
  // is exactly the first one.
  if (d.vowel_start != d.data.cSegStart[1]) return code;
  return 5 * p.Cross(left, p.Lowest((d.initial_end + 1) / 2, d.initial_end), right) > limit ? u'근' : code;
}

// --- Which rule ------------------------------------------------------------------------------------------------------

// The first candidate of each class, 0 for none.
struct Classes {
  char16_t sign = 0, letter = 0, syllable = 0, latin = 0;

  explicit Classes(const tagKAVRESULT& result) {
    for (int i = 0; i < result.nCand; ++i) {
      // Latin is asked before signs, so a code that both tests accept counts as Latin. Codes of no
      // class are passed over.
      const char16_t code = result.udCandList[i].unCode;
      char16_t* first = code >= 0x3131 && code <= 0x3163                                ? &letter
                        : code >= 0xac00 && code <= 0xd7a3                              ? &syllable
                        : IsUpperMode(code) || IsLowerMode(code) || IsNumericMode(code) ? &latin
                        : IsSymbolMode(code)                                            ? &sign
                                                                                        : nullptr;
      if (first != nullptr && *first == 0) *first = code;
    }
  }
  int count() const { return (sign != 0) + (letter != 0) + (syllable != 0) + (latin != 0); }
};

// The top candidate picks the rule, and its opponent is the first candidate of the other class. A
// sign further down isn't tried: with ( ahead of <, ㄴ is tested against ( alone.
char16_t FindWinner(const FineStroke& s, char16_t top, uint16_t info, const Classes& classes) {
  const char16_t sign = classes.sign;
  const auto choose = [&](bool is_sign) { return is_sign ? sign : top; };
  const bool is_left_bow = sign == u'(' || sign == u'<';
  switch (top) {
    case u'<':
      return classes.letter == u'ㄷ' && IsDigutNotLess(s) ? u'ㄷ' : top;
    case u'~':
      return classes.letter == u'ㅡ' ? pair_EU_TILDE(s) : top;
    case u'ㄱ':
      if (sign == u'^' && (info & kLookAlike1) != 0) return pair_GIYUK_CARET(s, top);
      return choose((sign == u')' || sign == u'>') && (info & kLookAlike2) != 0 && IsRightBow(s));
    case u'ㄴ':
      return choose((sign == u'(' && IsLeftParenthesisNotNiun(s)) || (sign == u'<' && IsLessNotNiun(s)));
    case u'ㅅ':
      return choose(is_left_bow && (info & kLookAlike1) != 0 && IsLeftBowNotSiot(s));
    case u'ㅓ':
      return choose(sign == u'^' && (info & kLookAlike1) != 0 && pair_GIYUK_CARET(s, top) != u'ㄱ');
    case u'ㅗ':
      return choose(is_left_bow && IsLeftBowNotOO(s));
    case u'ㅡ':
      if (sign == u'~') return pair_EU_TILDE(s);
      // The second test may also answer ㄱ, which is neither the top candidate nor the sign.
      return sign == u'^' && (info & kLookAlike1) != 0 && IsPeakNotEU(s) ? pair_GIYUK_CARET(s, sign) : top;
    case u'ㅣ':
      return choose(is_left_bow && IsLeftBowNotII(s));
    default:
      return top;
  }
}

char16_t FindWinner(const Divided& d, char16_t top, const Classes& classes) {
  const int strokes = d.data.cSegCount;
  const auto is_pair = [&](char16_t letter, char16_t syllable, int most_strokes) {
    // The top candidate must belong to the pair, or a rule could push a Latin character or a sign
    // from the first place. As there is one letter and one syllable in `classes`, no more than one
    // pair can fit, and the order of the tests below doesn't matter.
    return strokes <= most_strokes && classes.letter == letter && classes.syllable == syllable &&
           (top == letter || top == syllable);
  };
  if (top == u'ㄹ' && is_pair(u'ㄹ', u'로', 2)) return pair_RO_RIUL(d);
  if (is_pair(u'ㄹ', u'근', 3)) return pair_GEUN_RIUL(d, top);
  if (is_pair(u'ㄺ', u'러', 4)) return pair_REO_RIULGIYUK(d, top);
  if (is_pair(u'ㅎ', u'능', 3)) return pair_NEUNG_HIUT(d, top);
  if (is_pair(u'ㅎ', u'긍', 3)) return pair_GEUNG_HIUT(d, top);
  return top;
}

}  // namespace

void MIXPAIR_PairwiseRecognize(const tagKAVRC& rc, const tagKAVINKC& ink, engData& data, tagKAVRESULT& result,
                               tagHANSEGRES* segments) {
  const Classes classes(result);
  if (classes.count() < 2) return;
  const char16_t top = result.udCandList[0].unCode;
  char16_t winner = top;
  if (classes.sign != 0 && classes.letter != 0 && ink.nStrokes == 1) {
    // When resampling fails, the result stays as it was and the division isn't looked at either.
    if (!ResampleInk(rc, ink, data, kMaxSimplePoints)) return;
    const FineStroke stroke(data.udStroke[0].udPoints, kMaxSimplePoints);
    winner = FindWinner(stroke, top, result.udCandList[0].unModelInfo, classes);
  }
  // Divided follows both pointers and uses the vowel's end as an index, so these tests must come
  // before it is built.
  const bool is_divided = segments != nullptr && segments->pudSampling != nullptr &&
                          segments->udBestJung.ucVowelEnd < segments->pudSampling->ucPointCount;
  // The division is consulted only if the stroke hasn't already changed the winner.
  if (winner == top && is_divided) winner = FindWinner(Divided(*segments), top, classes);
  if (winner != top) MakeFirstCand(result, winner, rc.nCandidate);
}

}  // namespace umber
