/*
 * Splits accented letters into a base and an accent, puts them together again, and judges from a
 * mark's points which accent it looks like. Decompose and Compose both read kLetters, so a letter
 * changes its accent by way of its base. The shape tests go by the signs of a mark's steps, with y
 * growing downwards. CheckAccentShape joins the two halves: the first shape that fits names an
 * accent, and SwapResult brings the matching letter forward in engine._ucMinModels, the candidate
 * list that the functions here edit in place.
 */
#include "pairs/accents.h"

#include <string_view>
#include <utility>

#include "common/bounds.h"
#include "common/charclass.h"

namespace umber {
namespace {

constexpr int kAccents = 9;
constexpr char16_t kNoLetter = u' ';

// Letters by base and accent. The templates' code of Ÿ is 0x9F; an i with a dot is the plain letter.
constexpr std::u16string_view kLetters[kBases] = {
    u"ÀÁÂÃÄÅĀĂ ", u"àáâãäåāă ", u" Ć     Č ", u" ć     č ",      u"ÈÉÊ Ë ĒĚĖ", u"èéê ë ēěė", u"  Ĝ    Ğ ",
    u" ģĝ    ğġ", u"ÌÍÎ Ï Ī İ", u"ìíî ï ī i", u" Ĺ     Ľ ",      u" ĺ     ľ ", u" Ń Ñ   Ň ", u" ń ñ   ň ",
    u"ÒÓÔÕÖ    ", u"òóôõö    ", u" Ŕ     Ř ", u" ŕ     ř ",      u" Ś     Š ", u" ś     š ", u"       Ť ",
    u"       ť ", u"ÙÚÛ ÜŮŪ  ", u"ùúû üůū  ", u" Ý  \u009f    ", u" ý  ÿ    ", u" Ź     ŽŻ", u" ź     žż",
};

// Letters with a base that the table lacks. They have the accent class of the dieresis.
constexpr std::pair<char16_t, int> kOtherLetters[] = {
    {u'Ő', kBaseO}, {u'ő', kBase_o}, {u'Ű', kBaseU}, {u'ű', kBase_u}, {u'Ÿ', kBaseY}};

// What an accent may have been meant for, likeliest first.
constexpr Accent kSimilar[kAccents][kAccents - 1] = {
    {kDotAbove, kAcute, kMacron, kTilde, kCaron, kCircumflex, kRing, kDieresis},
    {kDotAbove, kGrave, kMacron, kTilde, kCaron, kCircumflex, kRing, kDieresis},
    {kRing, kTilde, kMacron, kDotAbove, kGrave, kCaron, kAcute, kDieresis},
    {kMacron, kCircumflex, kCaron, kDotAbove, kGrave, kRing, kAcute, kDieresis},
    {kTilde, kCircumflex, kCaron, kRing, kMacron, kDotAbove, kGrave, kAcute},
    {kCaron, kCircumflex, kTilde, kMacron, kAcute, kDotAbove, kGrave, kDieresis},
    {kTilde, kCircumflex, kGrave, kCaron, kDotAbove, kAcute, kRing, kDieresis},
    {kRing, kMacron, kTilde, kDotAbove, kGrave, kCircumflex, kAcute, kDieresis},
    {kMacron, kAcute, kGrave, kCaron, kCircumflex, kRing, kTilde, kDieresis},
};

// kNoBase is 29 and kBases 28, so a letter without a base fails here and can't index kLetters.
bool IsBase(int base) { return base >= 0 && base < kBases; }
bool IsAccent(int accent) { return accent >= 0 && accent < kAccents; }

// A number out of range and a gap in the row both give 0. kBaseE with kCaron reads place 7 of its
// row, Ě; with kTilde it meets the space at place 3.
char16_t Compose(int base, int accent) {
  if (!IsBase(base) || !IsAccent(accent)) return 0;
  const char16_t letter = kLetters[base][accent];
  return letter == kNoLetter ? 0 : letter;
}

struct Parts {
  int base = kNoBase;
  int accent = kNoAccent;
};

// Plain letters have neither base nor accent here, and i and İ count as plain although the table
// has them. The space is refused first because find would match a gap.
Parts Decompose(char16_t code) {
  if (code == 'i' || code == u'İ' || code == kNoLetter) return {};
  for (int base = 0; base < kBases; ++base) {
    const size_t accent = kLetters[base].find(code);
    // ÿ keeps its base but reports no accent, so GetCorrespondCode can still turn it into ý.
    if (accent != kLetters[base].npos) return {base, code == u'ÿ' ? kNoAccent : static_cast<int>(accent)};
  }
  // This works one way: Ő splits into O and kDieresis, but Compose makes Ö of them.
  for (const auto& [letter, base] : kOtherLetters) {
    if (letter == code) return {base, kDieresis};
  }
  return {};
}

// The steps of a mark. One that doesn't move has a single point.
struct Steps {
  // If all points equal the first, n is 1, and the shape tests tell a dot by that. Otherwise steps
  // run from 0 to n - 2, since step i needs point i + 1.
  explicit Steps(const Stroke& mark) : p(mark) {
    const tagKAVPOINTB* points = mark.points();
    n = std::count(points, points + kFeaturePoints, points[0]) == kFeaturePoints ? 1 : kFeaturePoints;
  }
  int dx(int i) const { return p.x(i + 1) - p.x(i); }
  int dy(int i) const { return p.y(i + 1) - p.y(i); }

  const Stroke& p;
  int n;
};

}  // namespace

bool IsGraveChar(char16_t code) { return GetAccentType(code) == kGrave; }
bool IsAcuteChar(char16_t code) { return GetAccentType(code) == kAcute; }
bool IsCircumflexChar(char16_t code) { return GetAccentType(code) == kCircumflex; }
bool IsTildeChar(char16_t code) { return GetAccentType(code) == kTilde; }
bool IsRingChar(char16_t code) { return GetAccentType(code) == kRing; }
int GetAccentType(char16_t code) { return Decompose(code).accent; }
int GetBaseCode(char16_t code) { return Decompose(code).base; }
char16_t GetCorrespondCode(int accent, char16_t code) { return Compose(GetBaseCode(code), accent); }

// True means that both numbers are in range. A gap in the table still gives true, with 0 in the
// code.
bool GetCompositeAccentChar(int base, int accent, char16_t* code) {
  if (!IsBase(base) || !IsAccent(accent)) return false;
  *code = Compose(base, accent);
  return true;
}

// Each place further down the row of kSimilar costs 15. For È the first choice is Ė at 15; if the
// languages lack it, É follows at 30. On -1 the penalty is left unset.
int GetPossibleSimilarAccent(const tagKAVRC& rc, int base, int accent, int32_t* penalty) {
  if (!IsBase(base) || !IsAccent(accent)) return -1;
  int32_t sum = 0;
  for (const Accent similar : kSimilar[accent]) {
    sum += 15;
    const char16_t code = Compose(base, similar);
    if (code == 0 || !kavIsValidEuroAlpha(rc, code, engine._bAlnumWordRec)) continue;
    if (penalty != nullptr) *penalty = sum;
    return similar;
  }
  return -1;
}

bool IsGraveShape(const Stroke& mark) {
  const Steps m(mark);
  // The first two steps and the last are left out, so a hook at either end does no harm.
  for (int i = 2; i < m.n - 2; ++i) {
    if (m.dx(i) < 0 || m.dy(i) < 0) return false;
  }
  return m.n >= 5;
}

bool IsAcuteShape(const Stroke& mark) {
  const Steps m(mark);
  // A dot passes as an acute; CheckAccentShape relies on this to get from í back to i.
  if (m.n < 4) return true;
  int i = 1;
  while (i < m.n - 2 && m.dx(i) <= 0 && m.dy(i) >= 0) ++i;
  if (i == m.n - 2) return true;
  // It may go down at first, but must lean throughout.
  if (i > m.n / 3) return false;
  for (; i < m.n - 2; ++i) {
    if (m.dx(i) > 0) return false;
  }
  return true;
}

bool IsCircumflexShape(const Stroke& mark) {
  const Steps m(mark);
  int top = 1;
  if (m.n > 3 && m.dy(1) <= 0) {
    for (top = 2; top < m.n - 2 && m.dy(top) <= 0;) ++top;
  }
  // The top must lie in the middle half: with 12 points, from 3 to 9. A dot fails, as its top of 1
  // exceeds 3 * 1 / 4 = 0.
  if (top < m.n / 4 || top > 3 * m.n / 4) return false;
  for (int i = top + 1; i < m.n - 2; ++i) {
    if (m.dy(i) < 0) return false;
  }
  return true;
}

bool IsTildeShape(const Stroke& mark) {
  const Steps m(mark);
  if (m.n < 4 || m.dy(1) > 0) return false;
  int top = 2;
  while (top < m.n - 2 && m.dy(top) <= 0) ++top;
  // A flat mark, or one that rises to the end, has no top to come down from.
  if (top == m.n - 2 || mark.x(top) <= mark.x(0)) return false;
  int bottom = top + 1;
  while (bottom < m.n - 1 && m.dy(bottom) >= 0) ++bottom;
  // If bottom reaches the last point, the mark hasn't risen again and lacks the second bend.
  return bottom < m.n - 1 && mark.x(bottom) <= mark.x(m.n - 1) && mark.y(bottom) > mark.y(top);
}

bool IsRingShape(const Stroke& mark) {
  const Steps m(mark);
  // A closed loop ends near its start, but so does a dot, and any mark that ends further left
  // passes too.
  if (mark.x(0) >= mark.x(m.n - 1)) return true;
  if (m.n < 5 || m.dy(2) < 0) return false;
  int lowest = 3;
  while (lowest < m.n - 2 && m.dy(lowest) >= 0) ++lowest;
  return lowest >= 4 && lowest <= m.n / 2 + 1;
}

// The old best letter takes the place of the one found, so it stays a candidate.
void SwapResult(int accent) {
  char16_t* codes = engine._ucMinModels;
  const char16_t code = GetCorrespondCode(accent, codes[0]);
  if (code == 0) return;
  for (int i = 1; i < kMaxCandidates && codes[i] != kNoCode; ++i) {
    if (codes[i] == code) return std::swap(codes[0], codes[i]);
  }
}

void SwapResultByValue(char16_t code) {
  for (char16_t& other : engine._ucMinModels) {
    if (other == code) return std::swap(engine._ucMinModels[0], other);
  }
  engine._ucMinModels[0] = code;
}

// The list isn't searched, so the old best letter is overwritten instead of moving down.
bool SwapResultByBase(const tagKAVRC& rc, int base, int accent) {
  const char16_t code = Compose(base, accent);
  if (code == 0 || !MatchingEuroLang(rc, code)) return false;
  engine._ucMinModels[0] = code;
  return true;
}

bool ConfirmLower_i(const Character& c) {
  const char16_t top = c.Code();
  // GetBaseCode gives no base for a plain i, hence the separate test.
  if (top != 'i' && (GetBaseCode(top) != kBase_i || top == u'ï')) return false;
  if (c.ink.nStrokes > 1) {
    tagKAVRECT box;
    PREP_GetBoundingRectangle(c.ink.udPoints, c.ink.unStrokeEnd[1], c.ink.unStrokeEnd[2], box);
    if (box.Width() > 10 || box.Height() > 6) return false;
  }
  char16_t* codes = engine._ucMinModels;
  for (int i = 1; i < kMaxCandidates && codes[i] != kNoCode; ++i) {
    if (codes[i] != 'i') continue;
    std::swap(codes[0], codes[i]);
    break;
  }
  // True even if no i was among the candidates; the list is then unchanged.
  return true;
}

bool ConfirmEuropeanLower_i(const Character& c) {
  const tagKAVINKC& ink = c.ink;
  // Ink that ends below the end of the first stroke has no mark above to judge. The i isn't moved
  // forward in this case.
  if (ink.nPoints == 0 || ink.udPoints[ink.nPoints - 1].y > ink.udPoints[ink.unStrokeEnd[1] - 1].y) return true;
  // ConfirmLower_i must come first, as it also moves the i. The tests after it allow a larger
  // mark.
  return ConfirmLower_i(c) || c.strokes() < 2 || c[1].width() == 0 || (c[1].width() <= 13 && c[1].height() < 14);
}

void CheckAccentShape(const Character& c, int mark) {
  if (GetAccentType(c.Code()) == kDieresis) return;
  // The order matters, since the first fit ends the search. The ring accepts so many marks that it
  // has to come last.
  constexpr std::pair<bool (*)(const Stroke&), Accent> kShapes[] = {{IsGraveShape, kGrave},
                                                                    {IsAcuteShape, kAcute},
                                                                    {IsCircumflexShape, kCircumflex},
                                                                    {IsTildeShape, kTilde},
                                                                    {IsRingShape, kRing}};
  for (const auto& [is_shape, accent] : kShapes) {
    if (!is_shape(c[mark])) continue;
    if (GetAccentType(c.Code()) != accent) SwapResult(accent);
    // The first three accents on an i may be just a slanted dot, so the plain i wins if the mark
    // is small enough.
    if (accent <= kCircumflex && GetBaseCode(c.Code()) == kBase_i && ConfirmEuropeanLower_i(c)) {
      SwapResultByValue('i');
    }
    return;
  }
}

}  // namespace umber
