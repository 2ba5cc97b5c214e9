/*
 * Reads a Vietnamese letter by trying its strokes one after another as the tone mark and scoring
 * the letter that each split gives. RecoIncludingToneMark drives this: place, tone and body each
 * come from a helper, and Compose adds the distances of tone and body, so that splits compete in
 * one candidate list. PairVietComp_Latin is a later check of a result list against the vowel and
 * tone found, using the geometry of the topmost stroke. Both rest on tables with one row per vowel
 * and one column per tone, whose orders must agree.
 */
#include "pairs/vietnamese.h"

#include <cstdlib>
#include <string_view>

#include "common/candidates.h"
#include "common/charclass.h"
#include "common/efeature.h"
#include "common/matching.h"
#include "pairs/accents.h"
#include "pairs/part.h"

namespace umber {
namespace {

constexpr char16_t kGraveTone = 0x300;
constexpr char16_t kAcuteTone = 0x301;
constexpr char16_t kTildeTone = 0x303;
constexpr char16_t kHookTone = 0x309;
constexpr char16_t kDotTone = 0x323;
constexpr std::u16string_view kTones = u"\u0300\u0301\u0303\u0309\u0323";

// The letters of each vowel, in the order of the tones.
constexpr std::u16string_view kVowels = u"AEIOUYaeilouyÂÊÔâêôĂăƠơƯư";
// Five letters per vowel, one for each tone in the order of kTones, so a letter's index is 5 *
// vowel + tone. Blanks hold the places of the four tones above an i. The letter ị stands in the
// rows of both i and l, and a search finds that of i first.
constexpr std::u16string_view kLetters =
    u"ÀÁÃẢẠÈÉẼẺẸÌÍĨỈỊÒÓÕỎỌÙÚŨỦỤỲÝỸỶỴàáãảạèéẽẻẹ    ịìíĩỉỊòóõỏọùúũủụỳýỹỷỵ"
    u"ẦẤẪẨẬỀẾỄỂỆỒỐỖỔỘầấẫẩậềếễểệồốỗổộẰẮẴẲẶằắẵẳặỜỚỠỞỢờớỡởợỪỨỮỬỰừứữửự";
static_assert(kLetters.size() == kVowels.size() * kTones.size());
constexpr char16_t kNoLetter = u' ';

// The horned vowels are left out: their mark is neither circumflex nor breve, and CheckMark would
// try to replace a letter listed here when it finds neither.
constexpr std::u16string_view kMarkedVowels = u"ÂÊÔâêôĂă";

// The blank must be refused before the search, or it would be found as the first empty place in
// the row of i and pass for a letter.
size_t FindLetter(char16_t letter) { return letter == kNoLetter ? kLetters.npos : kLetters.find(letter); }

// The vowel of an accented one without its marks; 0 for other letters.
char16_t GetPlainVowel(char16_t code) {
  switch (GetBaseCode(code)) {
    case kBaseA:
      return 'A';
    case kBase_a:
      return 'a';
    case kBaseE:
      return 'E';
    case kBase_e:
      return 'e';
    case kBaseO:
      return 'O';
    case kBase_o:
      return 'o';
    default:
      return 0;
  }
}

// The same vowel with the mark, if it can have it.
char16_t AddVowelMark(char16_t vowel, int mark) {
  constexpr std::u16string_view kPlain = u"AEOaeo";
  const size_t i = kPlain.find(vowel);
  if (i == kPlain.npos) return 0;
  if (mark == kCircumflex) return u"ÂÊÔâêô"[i];
  // kCaron means the breve here, which only an A can have; an E or O with it gives 0, and
  // CheckMark then keeps its letter.
  return mark == kCaron && (vowel == 'A' || vowel == 'a') ? (vowel == 'A' ? u'Ă' : u'ă') : 0;
}

// --- The vowel --------------------------------------------------------------------------------------------------

void RecoVietBaseVowel(const tagKAVRC& rc, const tagENGFEATURE* fet, int strokes, tagKAVRESULT& result) {
  for (const tagTemplate id : {kLatinTemplate, kLatinExtendedTemplate}) {
    tagKAVRESULT found;
    found.Clear();
    newTestLetter(rc, id, fet, strokes, found);
    mergeKavResult(result, found);
  }
  // Goes from the end so that a removal doesn't move candidates still to be looked at. The l stays
  // in the list because it is the body of an i with a tone above.
  for (int i = result.nCand - 1; i >= 0; --i) {
    if (!IsAmong(kVowels, result.udCandList[i].unCode)) RemoveOneCand(result, i);
  }
}

// The letter without one stroke.
void RecognizeBody(const Character& letter, int mark, tagKAVRESULT& result) {
  const AnyCharacter any;
  Others others(letter, mark, mark);
  const std::span<int> strokes = others.strokes();
  const int count = static_cast<int>(strokes.size());
  const Part body(letter, strokes);
  if (!body.valid()) return;
  RecoVietBaseVowel(letter.rc, body.fet(), count, result);

  // Templates end with the vowel's own mark, but a writer may not.
  const int top = body.character().TopStroke();
  if (top < count - 1) {
    // Moves the topmost stroke to the end and keeps the order of the others: with three strokes
    // and the first on top, 0 1 2 becomes 1 2 0. This order is used only if it gives a nearer best
    // candidate or the written order gave none, and the pairwise check then gets the strokes in
    // the order that won.
    std::rotate(strokes.begin() + top, strokes.begin() + top + 1, strokes.end());
    const Part reordered(letter, strokes);
    tagKAVRESULT second;
    second.Clear();
    RecoVietBaseVowel(letter.rc, reordered.fet(), count, second);
    if (second.nCand > 0 && (result.nCand == 0 || second.udCandList[0].nDist < result.udCandList[0].nDist)) {
      mergeKavResult(result, second);
      PairWiseRecognizer(reordered.character(), result);
      return;
    }
  }
  PairWiseRecognizer(body.character(), result);
}

// --- Tone marks -------------------------------------------------------------------------------------------------

enum class Place { kNoMark, kBelow, kAbove };

// Whether another stroke that reaches higher crosses or touches this one, as the stem of a t does its bar.
bool HangsOnHigherStroke(const Character& c, int mark) {
  const Stroke p = c[mark];
  for (int k = 0; k < c.strokes(); ++k) {
    const Stroke q = c[k];
    // Smaller y is higher. This also skips the mark itself, whose top equals its own.
    if (q.min_y() >= p.min_y()) continue;
    for (int i = 0; i < p.last(); ++i) {
      for (int j = 0; j < q.last(); ++j) {
        if (kavIsCrossing(p[i], p[i + 1], q[j], q[j + 1])) return true;
      }
    }
  }
  return false;
}

Place GetMarkPlace(const Character& c, int mark) {
  const engData& data = c.data;
  const engStroke& stroke = data.udStroke[mark];
  // A mark above must lie wholly in the upper half. A stroke there that hangs on a higher one
  // belongs to the letter.
  if (stroke.nMaxY < data.nCenterY) return HangsOnHigherStroke(c, mark) ? Place::kNoMark : Place::kAbove;
  const bool is_dot = stroke.nWidth <= 6 && stroke.nHeight <= 6;
  // A dot need only start below the centre, but a larger stroke must start in the lowest third, as
  // it could be part of the letter. In a character from 30 to 120 that is below 90, since 3 * 90 =
  // 30 + 2 * 120.
  const bool is_below = is_dot ? stroke.nMinY > data.nCenterY : 3 * stroke.nMinY > data.nMinY + 2 * data.nMaxY;
  return is_below ? Place::kBelow : Place::kNoMark;
}

// Tildes that are straight, hooks and graves mistaken for each other.
void VietTonePairwiseRecognition(const Stroke& mark, uint16_t info, tagKAVRESULT& result) {
  const char16_t top = result.udCandList[0].unCode;
  if (result.nCand == 0 || (info & 1) == 0) return;
  const AccentShape shape = GetAccentShapeInfo(mark);
  char16_t tone = top;
  if (top == kTildeTone) {
    // Both conditions are needed: a flat stroke at another angle stays a tilde, and so does a
    // falling one that bulges by 20 or more.
    if (shape.bulge <= 19 && shape.angle > 270 && shape.angle < 350) tone = kGraveTone;
  } else if (top == kHookTone || top == kGraveTone) {
    // A hook must bulge by more than 25 and bend clockwise; with less of either it becomes a
    // grave, whichever of the two the templates preferred.
    tone = shape.bulge > 25 && shape.clockwise ? kHookTone : kGraveTone;
  }
  if (tone != top) MakeFirstCand(result, tone, result.nCand);
}

// How large a mark is where letters are some 120 units high. In finer units a dot isn't any larger.
int GetMarkSize(const engData& data, int mark) {
  constexpr int kLetterSize = 120;
  const int size = data.udStroke[mark].nSize;
  // Only scales down: a mark of 12 counts as 3 in a character of 480, but stays 12 in one of 60,
  // where scaling would make it 24.
  return std::min(size, size * kLetterSize / data.nSize);
}

void SetOnlyTone(tagKAVRESULT& result, char16_t tone, int32_t distance) {
  result.udCandList[0] = {tone, 0, distance, {}};
  result.nCand = 1;
}

void RecognizeTone(const Character& c, int mark, Place place, tagKAVRESULT& result) {
  const Stroke stroke = c[mark];
  const int size = GetMarkSize(c.data, mark);
  if (place == Place::kBelow) {
    // The dot is the only tone below, so no templates are asked. A large stroke isn't ruled out,
    // it just costs more.
    SetOnlyTone(result, kDotTone, size <= 6 ? 150 : size < 14 ? 300 : 600);
  } else if (size <= 3) {
    // A mark this small is judged by its direction alone, which leaves only grave and acute to
    // choose from.
    const bool falls = (stroke.feature().unShape & (kDirectionBits[1] | kDirectionBits[3])) != 0;
    SetOnlyTone(result, falls ? kGraveTone : kAcuteTone, 150);
  } else {
    const Part part(c, {&mark, 1});
    if (!part.valid() || !newTestLetter(c.rc, kVietnameseTemplate, part.fet(), 1, result)) return;
    VietTonePairwiseRecognition(part.character()[0], result.udCandList[0].unModelInfo, result);
  }

  // Marks stand in the middle, at the very top or bottom.
  int32_t penalty = 4 * std::abs((stroke.min_x() + stroke.max_x()) / 2 - 50);
  if (place == Place::kAbove) {
    if (mark != c.TopStroke()) penalty += 24 * stroke.min_y();
  } else {
    penalty += (mark == c.LowStroke() ? 12 : 36) * std::abs(100 - stroke.max_y());
  }
  // The same penalty goes to each candidate, so their order holds. A mark above centred at x = 60
  // costs 40; if it isn't the topmost stroke and starts at y = 10, another 240 is added, and a
  // template distance of 400 becomes 200 + 280 = 480.
  for (int i = 0; i < result.nCand; ++i) result.udCandList[i].nDist = result.udCandList[i].nDist / 2 + penalty;
}

// --- Letters ----------------------------------------------------------------------------------------------------

void AddLetter(tagKAVRESULT& result, char16_t code, int32_t distance) {
  tagCANDINFO* list = result.udCandList;
  int i;
  if (!InCandsResult(result, code, &i)) {
    if (result.nCand < kMaxCandidates) {
      i = result.nCand++;
      // Compose passes no distance above kNoMatch, so this start value is beaten and the new place
      // gets filled.
      list[i].nDist = kNoMatch + 1;
    } else {
      // The list is sorted after each change, so its last candidate is the worst and gives way
      // only to a nearer one. A letter already listed likewise keeps its smaller distance.
      i = kMaxCandidates - 1;
    }
  }
  if (distance >= list[i].nDist) return;
  list[i] = {code, 0, distance, {}};
  kavSortCandidate(list, result.nCand);
}

void Compose(const tagKAVRESULT& body, const tagKAVRESULT& tones, tagKAVRESULT& result) {
  for (int i = 0; i < body.nCand; ++i) {
    for (int k = 0; k < tones.nCand; ++k) {
      const int32_t distance = body.udCandList[i].nDist + tones.udCandList[k].nDist;
      // Pairs without a letter give 0 and drop out: an i with an acute does, while an l with an
      // acute becomes í.
      const char16_t code = GetVietCompCode(body.udCandList[i].unCode, tones.udCandList[k].unCode);
      if (distance <= kNoMatch && code != 0 && PassesUserCharSet(code)) AddLetter(result, code, distance);
    }
  }
}

// Where the line between the points farthest to both sides of a stroke crosses that from its start to its end, in
// percent of the latter.
int GetChordCrossRatio(const Stroke& mark, int angle) {
  const int last = mark.last();
  const int length = mark.Distance(0, last);
  const auto crossing = mark.Crossing(0, last, mark.Max(0, last, angle), mark.Min(0, last, angle));
  // A tilde bulges to both sides, so the line between its extremes crosses near the middle. A
  // simple arch has one extreme at or near an end, which puts the crossing there. No crossing
  // gives 0, which doesn't count as a tilde.
  return length == 0 || !crossing ? 0 : 100 * newGetPointDistB(mark[0], *crossing) / length;
}

// A vowel's own mark, circumflex or breve, or a tilde.
int GetVietMarkClass(const Stroke& mark) {
  const AccentShape shape = GetAccentShapeInfo(mark);
  // Must come before the bend is used, as a straight stroke has no real one. A mark 35 wide needs
  // a bulge of at least 6.
  if (6 * shape.bulge < std::max(mark.width(), mark.height()) + 1) return kNoAccent;
  // Angles wrap at 0, so what passes is a direction close to 0 from either side; the limits differ
  // a little with the bend.
  if (shape.clockwise ? shape.angle >= 36 && shape.angle <= 339 : shape.angle >= 45 && shape.angle <= 330) {
    return kNoAccent;
  }
  const int ratio = GetChordCrossRatio(mark, shape.angle);
  if (ratio >= 20 && ratio <= 80) return kTilde;
  return shape.clockwise ? kCircumflex : kCaron;
}

// What the vowel's own mark and its tone say of a letter that was chosen by its whole shape.
char16_t CheckMark(const Character& c, int mark, char16_t code, char16_t tone) {
  const auto or_same = [code](char16_t other) { return other == 0 ? code : other; };
  if (code == 'i') {
    const int size = c.data.udStroke[mark].nSize;
    // A dot of at least a sixth of the character's size is taken for a tone: in a character of
    // 120, one of 20 with an acute turns i into í.
    return size > 6 && 6 * size >= c.data.nSize ? or_same(GetVietCompCode('l', tone)) : code;
  }
  const int found = GetVietMarkClass(c[mark]);
  if (IsAmong(kMarkedVowels, code)) {
    // Without a circumflex or breve in the ink, the mark must have been the tone: â with an acute
    // becomes á.
    return found == kCaron || found == kCircumflex ? code : or_same(GetVietCompCode(GetPlainVowel(code), tone));
  }
  // A dot stands below, so the topmost stroke that is examined here may be the letter's own and
  // says nothing of a mark.
  if (!IsVietCompCode(code) || tone == kDotTone) return code;
  return or_same(AddVowelMark(GetVietBaseCode(code), found));
}

// A mark to the right of an o or u that was taken for a tone is a horn.
char16_t FindHorn(const Character& c, int mark, char16_t code) {
  const bool is_o = IsAmong(u"ÒÓòóỎỏ", code);
  if (c.strokes() < 2 || (!is_o && !IsAmong(u"ÚúỦủ", code))) return code;
  // The box starts inside out, so that the first point sets both corners.
  tagKAVPOINT least{100, 100};
  tagKAVPOINT most{0, 0};
  for (int k = 0; k < c.strokes(); ++k) {
    if (k == mark) continue;
    for (const tagKAVPOINTB& p : c[k].feature().ucPoints) {
      least = {std::min<int16_t>(least.x, p.x), std::min<int16_t>(least.y, p.y)};
      most = {std::max<int16_t>(most.x, p.x), std::max<int16_t>(most.y, p.y)};
    }
  }
  const auto middle = [](int x1, int x2, int y1, int y2) {
    return tagKAVPOINT{static_cast<int16_t>((x1 + x2) / 2), static_cast<int16_t>((y1 + y2) / 2)};
  };
  const Stroke m = c[mark];
  const int angle =
      newGetTwoPtAngle(middle(least.x, most.x, least.y, most.y), middle(m.min_x(), m.max_x(), m.min_y(), m.max_y()));
  // The angle runs from the middle of the other strokes to that of the mark; from 65 on, the mark
  // stands too far above to be a horn.
  if (angle >= 65) return code;
  return is_o ? u'ơ' : u'ư';
}

// Letters of two strokes that a tone on an i looks like.
char16_t CheckTonedI(const Stroke& tone, const Stroke& stem, char16_t code) {
  // A tone that reaches 16 or more below the top of the stem is an arm of a y: with the stem's top
  // at 30, from 46 on.
  if (IsAmong(u"ìÌíÍị", code) && tone.max_y() - stem.min_y() >= 16) return 'y';
  if (code == u'Ì') return u'ì';
  if (code == u'ĩ') {
    const int width = tone.width() + 1;
    const int bulge = GetAccentShapeInfo(tone).bulge;
    // A bar of a T may be slightly bent if it is wide and close to the stem: at a width of 50 it
    // may bulge by up to 7 and leave a gap of up to 6.
    const bool is_wide = width >= 7 * bulge && width >= 41 && width > 8 * (stem.min_y() - 1 - tone.max_y());
    return 10 * bulge < width || is_wide ? 'T' : code;
  }
  // The bowl of a p starts near the top of the stem and ends well below it, where a hook would
  // stay above.
  if (code == u'ỉ' && stem.min_y() - tone.y(0) <= 13 && tone.max_y() - stem.min_y() > 15) return 'p';
  return code;
}

}  // namespace

char16_t GetVietCompCode(char16_t vowel, char16_t tone) {
  const size_t v = kVowels.find(vowel);
  const size_t t = kTones.find(tone);
  if (v == kVowels.npos || t == kTones.npos) return 0;
  // For e with a hook, v = 7 and t = 3, so the letter is at 7 * 5 + 3 = 38, ẻ.
  const char16_t letter = kLetters[v * kTones.size() + t];
  return letter == kNoLetter ? 0 : letter;
}

bool IsVietCompCode(char16_t code) { return FindLetter(code) != kLetters.npos; }

char16_t GetVietBaseCode(char16_t letter) {
  const size_t i = FindLetter(letter);
  // Undoes the index: 38 / 5 = 7 gives e, and the remainder 3 gives the hook in GetVietToneCode.
  // For ị this yields i, even if it was composed from l.
  return i == kLetters.npos ? 0 : kVowels[i / kTones.size()];
}

char16_t GetVietToneCode(char16_t letter) {
  const size_t i = FindLetter(letter);
  return i == kLetters.npos ? 0 : kTones[i % kTones.size()];
}

AccentShape GetAccentShapeInfo(const Stroke& mark) {
  constexpr int kHook = 115;
  // A sharp turn next to an end is a hook of the pen; leaving that end point out keeps it from
  // tilting the line and faking a bulge.
  const int start = std::abs(mark.Turn(1)) >= kHook ? 1 : 0;
  const int end = std::abs(mark.Turn(10)) >= kHook ? 10 : 11;
  AccentShape shape{mark.PreciseDirection(start, end), false, 0, 0};
  int farthest = start;
  for (int i = start + 1; i < end; ++i) {
    const int distance = std::abs(mark.Offset(shape.angle, start, i));
    if (distance <= shape.bulge) continue;
    shape.bulge = distance;
    farthest = i;
  }
  // In a straight stroke no point is farther than the start, the cross product is 0 and clockwise
  // is true, so callers have to look at the bulge as well.
  shape.clockwise = mark.Cross(start, farthest, end) >= 0;
  shape.turn = std::abs(mark.Turn(start, farthest, end));
  return shape;
}

bool RecoIncludingToneMark(const Character& c, tagKAVRESULT& result, char16_t* vowel, char16_t* tone) {
  result.Clear();
  // A single stroke has no body left once the mark is taken off, so the loop doesn't run for it.
  // The splits share one result, where the nearest letter wins whichever stroke was its mark.
  for (int mark = 0; mark < c.strokes() && c.strokes() > 1; ++mark) {
    const Place place = GetMarkPlace(c, mark);
    if (place == Place::kNoMark) continue;
    tagKAVRESULT tones;
    tones.Clear();
    RecognizeTone(c, mark, place, tones);
    if (tones.nCand == 0) continue;
    tagKAVRESULT body;
    body.Clear();
    RecognizeBody(c, mark, body);
    Compose(body, tones, result);
  }
  // On failure vowel and tone are left as they were.
  if (result.nCand == 0) return false;
  *vowel = GetVietBaseCode(result.udCandList[0].unCode);
  *tone = GetVietToneCode(result.udCandList[0].unCode);
  return true;
}

void PairVietComp_Latin(const Character& c, tagKAVRESULT& result, char16_t vowel, char16_t tone) {
  if (vowel == 0 || tone == 0 || result.nCand == 0) return;
  // Read anew at each step, since each choice may put another letter first for the next check.
  const auto top = [&result] { return result.udCandList[0].unCode; };
  const auto choose = [&](char16_t code) {
    if (code != 0 && code != top() && IsSameMode(c.rc, code)) MakeFirstCand(result, code, c.rc.nCandidate);
  };
  const int mark = c.TopStroke();
  // Handles a different vowel only: if â leads but e with an acute was found, é is chosen. When
  // just the mark differs, the decision is left to CheckMark, which looks at the ink.
  if (IsAmong(kMarkedVowels, top()) && !IsAmong(kMarkedVowels, vowel) && GetPlainVowel(top()) != vowel) {
    choose(GetVietCompCode(vowel, tone));
  }
  // CheckMark comes first because it can turn a marked ô into ó, which FindHorn may then read as
  // ơ.
  choose(FindHorn(c, mark, CheckMark(c, mark, top(), tone)));
  if (c.strokes() == 2) choose(CheckTonedI(c[mark], c[1 - mark], top()));
}

}  // namespace umber
