/*
 * Corrects the candidates of a recognized character by what its shape alone can't settle: its
 * place and size in the writing area, and what the request admits. The CHAR_ functions edit a
 * result in place, with the best candidate at index 0. For letters, dots are settled first, then
 * signs by location, then case. Area and size rate come from the current settings, and the case
 * rules read the mode kept in engine rather than the one in the request. The last functions pick,
 * join or remove strokes; stroke k owns the points from unStrokeEnd[k] up to, but not including,
 * unStrokeEnd[k + 1].
 */
#include "common/charpost.h"

#include <string_view>
#include <utility>

#include "common/bounds.h"
#include "common/calls.h"
#include "common/candidates.h"
#include "common/charclass.h"
#include "common/geometry.h"
#include "common/state.h"

namespace umber {
namespace {

// Writing areas below this height say nothing about size and place.
constexpr int kLeastAreaHeight = 15;

constexpr char16_t kMiddleDot = 0xb7;
constexpr char16_t kDegree = 0xb0;
constexpr char16_t kArabicOne = 0x661;
constexpr char16_t kArabicFive = 0x665;
constexpr char16_t kArabicEight = 0x668;
constexpr char16_t kPersianFive = 0x6f5;
constexpr char16_t kAlef = 0x627;
constexpr char16_t kHangulEu = 0x3161;  // a level stroke

// Both edges belong to the box, so a box with equal top and bottom has height 1.
int GetHeight(const tagKAVRECT& box) { return box.nBottom + 1 - box.nTop; }

template <class Ink>
tagKAVRECT GetBox(const Ink& ink) {
  tagKAVRECT box;
  PREP_GetBoundingRectangle(ink.udPoints, 0, ink.nPoints, box);
  return box;
}

bool IsSmallStroke(const tagKAVINKC& ink, int k, int limit) {
  tagKAVRECT box;
  PREP_GetBoundingRectangle(ink.udPoints, ink.unStrokeEnd[k], ink.unStrokeEnd[k + 1], box);
  return GetHeight(box) < limit && box.nRight + 1 - box.nLeft < limit;
}

// The new candidate inherits the box of the former best one, which is why the box is read before
// the list is cleared.
void SetOnlyCandidate(tagKAVRESULT& result, char16_t code, int32_t distance) {
  const tagKAVRECT box = result.udCandList[0].udRect;
  ClearCandidates(result);
  result.udCandList[0] = {code, 0, distance, box};
  result.nCand = 1;
}

// Signs and digits that only their place tells apart, where digits and signs are wanted.
char16_t FindDigitOrSign(const tagKAVRC& rc, char16_t code, const tagKAVRECT& box, const tagKAVRECT& area) {
  const int height = GetHeight(area);
  char16_t found = 0;
  // This matters where a dot-sized mark is read as an Arabic or Persian zero: near the bottom it
  // is a full stop instead. In an area 90 high, a box that ends 29 above the bottom qualifies (87
  // < 90), one that ends 30 above doesn't.
  if (code != '.' && code == kavGetDotSizeCode(rc) && (area.nBottom - box.nBottom) * 3 < height) found = '.';
  if (code == kArabicOne && (box.nBottom - area.nTop) * 4 < height) found = '\'';
  // These look like rings that differ in place. One that ends in the upper two fifths is a degree
  // sign: in an area 100 high, an end 39 below the top gives 195 < 200. Further down, the script
  // of the request decides, with Arabic before the other Arabic-script languages.
  if (code == kArabicFive || code == kDegree || code == '0') {
    if ((box.nBottom - area.nTop) * 5 < 2 * height) {
      found = kDegree;
    } else if ((rc.nRecogMode & kArabicMode) != 0) {
      found = kArabicFive;
    } else {
      found = (rc.nRecogMode & kArabicScriptModes) != 0 ? kPersianFive : '0';
    }
  }
  int caret;
  int eight;
  // Both signs must be among the first three candidates. This choice overrides what the steps
  // above found.
  if (InCands('^', &caret) && InCands(kArabicEight, &eight) && std::max(caret, eight) < 3) {
    const bool small_and_high = (box.nTop - area.nTop) * 3 < height && 3 * GetHeight(box) < height;
    found = small_and_high ? '^' : kArabicEight;
  }
  return found;
}

// Small letters become capitals or the other way round, if the mode admits one case only. A stem may have been read as
// either l or I: it keeps its shape.
void ChangeCase(tagKAVRESULT& result, uint32_t mode) {
  const uint32_t letters = mode & kLetterModes;
  // With both cases wanted, or neither, there is no single case to convert to.
  if (letters != kUpperMode && letters != kLowerMode) return;
  for (int i = 0; i < result.nCand; ++i) {
    char16_t& code = result.udCandList[i].unCode;
    if (letters == kUpperMode) {
      code = code == 'l' ? u'I' : ToUpper(code);
    } else {
      code = code == 'I' ? u'l' : ToLower(code);
    }
  }
}

// A letter with a tone, which the table of languages may lack.
bool IsVietnameseLetter(const tagKAVRC& rc, char16_t code) {
  return (rc.nEuroLang1 & kVietnamese) != 0 && IsVietCompCode(code);
}

// Whether a letter's other case can be the answer.
bool MayReplace(const tagKAVRC& rc, char16_t code) {
  return PassesUserCharSet(code) &&
         (IsVietnameseLetter(rc, code) || kavIsValidEuroAlpha(rc, code, engine._bAlnumWordRec));
}

// Chooses the case of the best candidate by the height of the ink relative to the area. It leaves
// the result alone where that height tells nothing: a tiny area, a page of several lines, or a
// rate that is no percentage.
void ConfirmCharBySize(const tagKAVRC& rc, const tagKAVINKC& ink, tagKAVRESULT& result) {
  const tagKAVRECT area = GetSettingArea();
  const int rate = GetSizeRate();
  const uint32_t mode = engine._nOrgRecMode;
  const tagKAVRECT box = GetBox(ink);
  if (GetHeight(area) < kLeastAreaHeight || IsPage(area, box) || rate < 0 || rate > 100) return;
  // Signs in the mode let a request for one case pass too; ConfirmUpperLowerCode then converts the
  // result to that case.
  if ((mode & kLetterModes) != kLetterModes && (mode & kSymbolMode) == 0) return;
  const char16_t top = result.udCandList[0].unCode;
  if (!HasSameShapeUpper(top)) return;
  const char16_t code = kavIsUpperSize(top, area, box, rate) ? ToUpper(top) : ToLower(top);
  if (MayReplace(rc, code)) MakeFirstCand(result, code, rc.nCandidate);
}

// The capital of the best candidate becomes the second one.
void InsertCapital(tagKAVRESULT& result) {
  tagCANDINFO* list = result.udCandList;
  // In ASCII and in Latin-1 the cases lie 32 apart: o (0x6F) gives O (0x4F), ý (0xFD) gives Ý
  // (0xDD). Letters beyond U+00FF don't follow this, so the caller's list must not include them.
  const auto capital = static_cast<char16_t>(list[0].unCode - 32);
  int from;
  if (!InCandsResult(result, capital, &from)) {
    result.nCand = std::min(result.nCand + 1, kMaxCandidates);
    from = result.nCand - 1;
  }
  // Shifts the entries between the best one and the capital's old place back by one: o a O e
  // becomes o O a e. If the capital is new and the list is full, the last candidate is
  // overwritten. The capital takes over the distance and box of the small letter.
  std::copy_backward(list + 1, list + from, list + from + 1);
  list[1] = list[0];
  list[1].unCode = capital;
}

// 2 in the upper half of the line is a superscript, and the other way round, when both are candidates.
void VerifySquareNumber(const tagKAVINKC& ink, tagKAVRESULT& result) {
  constexpr int kNoDigit = 10;
  const tagKAVRECT area = GetSettingArea();
  const int middle = (area.nTop + area.nBottom) / 2;
  const tagKAVRECT box = GetBox(ink);
  if (IsPage(area, box)) return;
  const int bottom = box.nBottom;
  tagCANDINFO* list = result.udCandList;
  const auto swap_with = [&](int digit, int (*get_digit)(char16_t)) {
    // The test for kNoDigit keeps two codes that are no digits, both with index 10, from being
    // taken for a pair.
    for (int k = 1; k < result.nCand && digit != kNoDigit; ++k) {
      if (get_digit(list[k].unCode) == digit) return std::swap(list[0], list[k]);
    }
  };
  // GetIndexOfSquareNum reads plain digits and GetIndexOfNumber superscripts. With 2 best and ²
  // third, ink that ends above the middle swaps the two entries, distances included. Ink that ends
  // exactly on the middle changes nothing.
  if (bottom < middle) swap_with(GetIndexOfSquareNum(list[0].unCode), GetIndexOfNumber);
  if (bottom > middle) swap_with(GetIndexOfNumber(list[0].unCode), GetIndexOfSquareNum);
}

}  // namespace

bool IsDotSize(const tagKAVINKC& ink, int limit) { return ink.nStrokes == 1 && IsSmallStroke(ink, 0, limit); }

// A single point is a dot at any distance. A longer stroke must also match its best candidate at a
// distance above 100 and stay under 20 both ways.
bool IsDotPostConfirm(const tagKAVINKC& ink, int32_t distance) {
  return ink.nStrokes == 1 && (ink.nPoints == 1 || (distance > 100 && IsSmallStroke(ink, 0, 20)));
}

char16_t kavGetDotSizeCode(const tagKAVRC& rc) {
  const uint32_t mode = rc.nRecogMode;
  // The option stands in for digit mode, but not when Arabic signs are asked for.
  const bool arabic_digits = (rc.nRecogOption & kArabicDigitsOption) != 0 && (mode & kArabicSymbolMode) == 0;
  if ((mode & kDigitMode) == 0 && !arabic_digits) return '.';
  // The zeros U+06F0 and U+0660 are written as dots. Persian and Urdu are tested first, so they
  // win if Arabic is set as well.
  if ((mode & (kPersianMode | kUrduMode)) != 0) return 0x6f0;
  return (mode & kArabicMode) != 0 || (arabic_digits && (mode & kAlnumModes) == 0) ? 0x660 : '.';
}

// Tells an area for many lines from one for a single line, since the place within a page says
// nothing about a sign. A letter of size 40 makes a page of an area higher than 320. Smaller ink
// never does, or a mere dot would turn an ordinary area into a page.
bool IsPage(const tagKAVRECT& area, const tagKAVRECT& box) {
  constexpr int kLeastLetter = 40;
  constexpr int kMostLetters = 8;  // one above the other
  const int size = std::max(GetHeight(box), box.nRight + 1 - box.nLeft);
  return size >= kLeastLetter && GetHeight(area) > kMostLetters * size;
}

bool kavIsUpperSize(char16_t code, const tagKAVRECT& area, const tagKAVRECT& box, int rate) {
  // The rate is a percentage of the area's height: at 50, in an area 200 high, ink counts as big
  // from a height of 100.
  const bool big = rate * GetHeight(area) <= 100 * GetHeight(box);
  return big != (code == u'Þ' || code == u'þ');  // the small one is taller
}

// Returns the code that the place suggests, 0 to keep the best candidate, or kNoCode if that
// candidate can't be right and the next one should replace it.
char16_t kavSymbolOfLocation(const tagKAVRC& rc, char16_t code, const tagKAVRECT& box, const tagKAVRECT& area) {
  const int area_height = GetHeight(area);
  if (area_height < kLeastAreaHeight) return 0;
  const bool digits_and_signs =
      (rc.nRecogMode & kDigitMode) != 0 && (rc.nRecogMode & (kSymbolMode | kArabicSymbolMode)) != 0;
  const bool is_page = IsPage(area, box);
  const char16_t other = digits_and_signs && !is_page ? FindDigitOrSign(rc, code, box, area) : 0;

  const int top = box.nTop - area.nTop;
  const int bottom = box.nBottom - area.nTop;
  const bool tall = 4 * GetHeight(box) >= area_height;
  const bool low = 2 * bottom >= area_height;
  switch (code) {
    case '\'':
    case ',':
      // A quote or comma at least a quarter of the area high is neither.
      if (tall) return kNoCode;
      [[fallthrough]];
    case ')':
    case '/':
    case '1':
    case '>':
    case ']':
    case 'l':
    case '|':
    case '}':
      if (tall || (is_page && !IsAmong(u"',", code))) return other;
      if ((rc.nRecogMode & kSymbolModes) == 0 && (rc.nRecogOption & kEmoticonOptions) == 0) return other;
      // A short upright mark is a comma or a quote, depending on whether it reaches the middle. In
      // an area 100 high, a ) of height 20 becomes a comma if it ends 80 below the top, a quote if
      // it ends 30 below.
      return low ? ',' : '\'';
    case '(':
    case '<':
    case '{':
      return tall || low || is_page ? other : '\'';
    case '-':
      return 3 * top > 2 * area_height ? '_' : other;
    case '.':
      // A dot that ends in the upper three fifths is a middle dot, provided that the request
      // admits one.
      return 5 * bottom < 3 * area_height && IsSameMode(rc, kMiddleDot) ? kMiddleDot : other;
    case '\\':
      return tall || low || is_page ? other : '`';
    case '`':
      return 8 * GetHeight(box) > 5 * area_height ? '\\' : other;
    default:
      return other;
  }
}

void ConfirmSymbolByLocation(const tagKAVRC& rc, tagKAVRESULT& result, const tagKAVINK& ink) {
  if (result.nCand == 0) return;
  const char16_t code = kavSymbolOfLocation(rc, result.udCandList[0].unCode, GetBox(ink), GetSettingArea());
  if (code == kNoCode) {
    // A sole candidate stays, even if its size speaks against it, so that the result isn't left
    // empty.
    if (result.nCand > 1) MakeFirstCand(result, result.udCandList[1].unCode, rc.nCandidate);
    return;
  }
  tagKAVRC signs = rc;
  if ((rc.nRecogMode & kArabicSymbolMode) != 0) {
    // The location can suggest ASCII signs such as the comma, which are checked as kSymbolMode.
    // The change is made to a copy, so the caller's request keeps its Arabic signs.
    signs.nRecogMode = (rc.nRecogMode & ~kArabicSymbolMode) | kSymbolMode;
  }
  if (code != 0 && IsSameMode(signs, code)) MakeFirstCand(result, code, rc.nCandidate);
}

void ConfirmUpperLowerCode(const tagKAVRC& rc, const tagKAVINKC& ink, tagKAVRESULT& result) {
  if (result.nCand == 0) return;
  ConfirmCharBySize(rc, ink, result);
  const uint32_t letters = engine._nOrgRecMode & kLetterModes;
  const char16_t top = result.udCandList[0].unCode;
  if (letters == kUpperMode || letters == kLowerMode) {
    ChangeCase(result, letters);
    // Runs backwards, so that a removal doesn't move the entries still to be checked. It can empty
    // the list.
    for (int i = result.nCand - 1; i >= 0; --i) {
      const char16_t code = result.udCandList[i].unCode;
      const bool valid = IsVietnameseLetter(rc, code) || MatchingEuroLang(rc, code);
      if (!valid || !PassesUserCharSet(code)) RemoveOneCand(result, i);
    }
  } else if (IsAmong(u"ocsuwvzçíòóôõöùúûüý", top) && MayReplace(rc, ToUpper(top))) {
    // Size decides poorly for letters whose cases look alike, so the capital is kept as the second
    // choice.
    InsertCapital(result);
  }
  // Changing case can make two candidates equal: s and S both become S in a request for capitals.
  RemoveDupCands(result);
}

// Returns true if the ink was a dot and the result is settled, false after the ordinary
// corrections.
bool CHAR_EngPostProcessing(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT& result, const tagKAVINKC& compact) {
  if ((rc.nRecogMode & (kNoDotMode1 | kNoDotMode2)) == 0 && (rc.nRecogMode & kAlnumModes) != 0 &&
      IsDotPostConfirm(compact, result.udCandList[0].nDist)) {
    SetOnlyCandidate(result, kavGetDotSizeCode(rc), 35);
    ConfirmSymbolByLocation(rc, result, ink);
    return true;
  }
  const tagKAVRECT area = GetSettingArea();
  if (area.Height() > kLeastAreaHeight) ConfirmSymbolByLocation(rc, result, ink);
  // Comes after the location step, which may have put another code first: the case is judged on
  // the final best candidate.
  ConfirmUpperLowerCode(rc, compact, result);
  return false;
}

void CHAR_NumPostProcessing(const tagKAVRC& rc, const tagKAVINKC& ink, tagKAVRESULT& result) {
  constexpr uint32_t kDigitsAndSigns = kDigitMode | kSymbolMode;
  if ((rc.nRecogMode & kDigitsAndSigns) == kDigitsAndSigns) VerifySquareNumber(ink, result);
  RemoveDupCands(result);
}

void CHAR_HanPostProcessing(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT& result) {
  constexpr uint32_t kVowelsAndSigns = kVowelMode | kSymbolMode;
  char16_t& top = result.udCandList[0].unCode;
  int vowel;
  if ((rc.nRecogMode & kVowelsAndSigns) != kVowelsAndSigns || (top != '_' && top != '-') ||
      !InCandsResult(result, kHangulEu, &vowel)) {
    return;
  }
  tagKAVRECT box;
  // Measures the first stroke alone. The vowel wins if that stroke is wider than a third of the
  // area.
  PREP_GetBoundingRectangle(ink.udPoints, 0, ink.unStrokeEnd[1], box);
  const tagKAVRECT area = GetSettingArea();
  // Swaps just the codes; distances and boxes stay at their ranks.
  if (3 * box.Width() > area.Width()) std::swap(top, result.udCandList[vowel].unCode);
}

bool CHAR_GesPostProcessing(tagKAVRC& rc, char16_t gesture, tagKAVRESULT& result) {
  if (gesture == 0) {
    // The caller's request itself loses its gesture bits, so whatever uses it next no longer asks
    // for gestures.
    rc.nRecogMode &= ~(kGestureMode | kExtendedGestureMode);
    return false;
  }
  // Arabic script runs from right to left, so space (32) and backspace (8) trade places, except
  // where digits, which run from left to right, are wanted too.
  if ((rc.nRecogMode & kArabicScriptModes) != 0 && (rc.nRecogMode & kDigitMode) == 0) {
    if (gesture == 32) {
      gesture = 8;
    } else if (gesture == 8) {
      gesture = 32;
    }
  }
  SetOnlyCandidate(result, gesture, 0);
  return true;
}

void ChangeOrderDevPriority(const tagKAVRC& rc, tagKAVRESULT& result, int strokes) {
  if (strokes != 1 || result.nCand == 0) return;
  const uint32_t mode = rc.nRecogMode;
  char16_t& top = result.udCandList[0].unCode;
  // This slot holds a candidate only if nCand is above 1, so the branches below test nCand before
  // they read it.
  char16_t& second = result.udCandList[1].unCode;
  if ((mode & kDigitMode) != 0 && (mode & kLetterModes) != 0 && top == '5') {
    if (result.nCand == 1) {
      // With no alternative in the list the code is overwritten, and the 5 is lost; otherwise it
      // remains as the second candidate.
      top = 's';
    } else if (second == 'S' || second == 's') {
      std::swap(top, second);
    }
  }
  if ((mode & kSymbolMode) != 0 && (mode & kArabicScriptModes) != 0 && IsAmong(u"1|,')(", top)) {
    int alef;
    if (result.nCand == 1) {
      top = kAlef;
    } else if (InCandsResult(result, kAlef, &alef)) {
      std::swap(top, result.udCandList[alef].unCode);
    }
  }
}

void RUNON_ChangeCodeByRecMode(const tagKAVRC& rc, tagKAVRESULT* results, int count) {
  for (int i = 0; i < count; ++i) ChangeCase(results[i], rc.nRecogMode);
}

// Judges each result by its best candidate and returns how many remain. Kept results move to the
// front in their order, and the leftover slots are cleared because they would still hold outdated
// results.
int RemoveMismatchCandidateInUserSet(tagKAVRESULT* results, int count) {
  if (results == nullptr || count < 1) return count;
  tagKAVRESULT* const end = results + count;
  tagKAVRESULT* const kept = std::remove_if(
      results, end, [](const tagKAVRESULT& result) { return !IsUserCharSet(result.udCandList[0].unCode); });
  std::for_each(kept, end, [](tagKAVRESULT& result) { result.Clear(); });
  return static_cast<int>(kept - results);
}

// Makes a complete ink of stroke k, which must be below nStrokes. Returns false if the stroke has
// no points.
bool GetNthInkData(const tagKAVINKC& ink, tagKAVINKC& stroke, int k) {
  const int start = ink.unStrokeEnd[k];
  stroke.nStrokes = 1;
  stroke.nPoints = ink.unStrokeEnd[k + 1] - start;
  stroke.unStrokeEnd[0] = 0;
  stroke.unStrokeEnd[1] = static_cast<uint16_t>(stroke.nPoints);
  std::copy_n(ink.udPoints + start, stroke.nPoints, stroke.udPoints);
  return stroke.nPoints > 0;
}

// Writes the indices in ascending order, as the editing functions below need them. The array must
// have room for every stroke of the ink.
int GetIndexOfDotStrokes(const tagKAVINKC& ink, uint8_t* strokes, int limit) {
  int count = 0;
  for (int k = 0; k < ink.nStrokes; ++k) {
    if (IsSmallStroke(ink, k, limit)) strokes[count++] = static_cast<uint8_t>(k);
  }
  return count;
}

int GetIndexOfAdjStrokes(const tagKAVINKC& ink, uint8_t* strokes, int distance) {
  int count = 0;
  // Starts at 1, as the first stroke has no predecessor. The gap runs from the last point of the
  // stroke before, start[-1], to the first of this one.
  for (int k = 1; k < ink.nStrokes; ++k) {
    const tagKAVPOINT* start = ink.udPoints + ink.unStrokeEnd[k];
    if (newGetPointDist(start[-1], start[0]) < distance) strokes[count++] = static_cast<uint8_t>(k);
  }
  return count;
}

// Joins by dropping the boundary between two strokes; the points stay. The indices must ascend and
// be at least 1. Each join moves later strokes down by one, hence the - i: with boundaries 0 5 9
// 14 and strokes 1 and 2, the first join leaves 0 9 14, the second 0 14.
void ConnectNthStrokeToPreStroke(tagKAVINKC& ink, const uint8_t* strokes, int count) {
  for (int i = 0; i < count; ++i) {
    uint16_t* boundary = ink.unStrokeEnd + strokes[i] - i;
    std::copy(boundary + 1, ink.unStrokeEnd + ink.nStrokes + 1, boundary);
    --ink.nStrokes;
  }
}

void RemoveNthStrokeFromInk(tagKAVINKC& ink, const uint8_t* strokes, int count) {
  for (int i = 0; i < count; ++i) {
    uint16_t* boundary = ink.unStrokeEnd + strokes[i] - i;
    const auto removed = static_cast<uint16_t>(boundary[1] - boundary[0]);
    // Closes the gap in the points while nPoints still gives the old end. Removing stroke 1 from
    // boundaries 0 5 9 14 moves the points from 9 on to 5, and the later boundaries drop by 4,
    // which leaves 0 5 10.
    std::copy(ink.udPoints + boundary[1], ink.udPoints + ink.nPoints, ink.udPoints + boundary[0]);
    std::transform(boundary + 2, ink.unStrokeEnd + ink.nStrokes + 1, boundary + 1,
                   [removed](uint16_t end) { return static_cast<uint16_t>(end - removed); });
    ink.nPoints -= removed;
    --ink.nStrokes;
  }
}

}  // namespace umber
