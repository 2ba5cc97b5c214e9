/*
 * Tells apart marks that look alike by their size, their height on the line and the text before
 * them. RUNON_SymbolDistRegulation first applies the overlap rule to signs of several strokes,
 * then one branch for the code: it confirms the reading, changes its distance or, where
 * GetCodeByPlace returns another code, has ReadAs put that first. Place measures the span against
 * the ink and the writing area, and GetEnding looks at the best text in front. The features and
 * models in the engine state must be those of this span, and FindLargeSign overwrites the models.
 */
#include "lines/symbolrules.h"

#include "common/calls.h"
#include "common/charclass.h"
#include "common/state.h"
#include "common/strokeshape.h"
#include "lines/cedilla.h"
#include "lines/helpers.h"
#include "lines/spanrules.h"
#include "pairs/character.h"

namespace umber {
namespace {

constexpr int32_t kConfirmed = 32;
constexpr char16_t kMiddleDot = 0xb7;
constexpr char16_t kIdeographicStop = 0x3002;

void ConfirmIf(bool condition, const RunonSpan& span) {
  if (condition) span.distance() = kConfirmed;
}

// Where the span stands in the ink, or the ink in the writing area.
class Place {
 public:
  explicit Place(const RunonSpan& span)
      : box_(span.reader.Box(span.first, span.end)),
        ink_(span.reader.Box(0, span.reader.ink().nStrokes)),
        area_(GetSettingArea()) {}

  // y grows downwards. Since the ink's place in the area counts as well, a mark can be low and
  // high at once, for example at the top of an ink in the lower half of the area. Callers that ask
  // for both depend on the order.
  bool IsLow() const { return IsBelowMiddle(box_, ink_) || IsBelowMiddle(ink_, area_); }
  bool IsHigh() const { return IsAboveMiddle(box_, ink_) || IsAboveMiddle(ink_, area_); }
  bool IsMid() const { return IsInMiddle(box_, ink_) || IsInMiddle(ink_, area_); }
  // In an ink from 0 to 100, a bar from 95 to 97 qualifies: 5 * 95 = 475 is over 300, and the ink
  // is more than five times as high. The last test is for an ink that starts in the lowest fifth
  // of the area.
  bool IsUnderBar() const {
    const int height = ink_.Height();
    return (5 * (box_.nTop - ink_.nTop) > 3 * height && box_.Height() > 0 && height > 10 &&
            height > 5 * box_.Height()) ||
           5 * (ink_.nTop - area_.nTop) > 4 * area_.Height();
  }
  bool IsExtremeHigh() const { return box_.nBottom < (ink_.nBottom + 4 * ink_.nTop) / 5; }
  // Low in the writing area and flat.
  bool IsLowQuotation() const {
    return 2 * (area_.nBottom - box_.nTop) > area_.Height() && 4 * box_.Height() < area_.Height();
  }

  // 0 small, 1 medium, 2 large.
  int GetSize(const tagKAVRECT& box) const {
    // For an ink of height 100, less than 40 is small and less than 66 medium. Whatever the ink, a
    // mark below a tenth of the area's height stays small and one below a seventh is medium at
    // most.
    const int height = box.Height();
    if (height < 2 * ink_.Height() / 5 || height < area_.Height() / 10) return 0;
    return height < 2 * ink_.Height() / 3 || height < area_.Height() / 7 ? 1 : 2;
  }
  int GetSize() const { return GetSize(box_); }

 private:
  static bool IsBelowMiddle(const tagKAVRECT& a, const tagKAVRECT& b) { return a.nTop > (b.nTop + b.nBottom) / 2; }
  static bool IsAboveMiddle(const tagKAVRECT& a, const tagKAVRECT& b) { return a.nBottom < (b.nTop + b.nBottom) / 2; }
  static bool IsInMiddle(const tagKAVRECT& a, const tagKAVRECT& b) {
    return a.nBottom < (b.nTop + 2 * b.nBottom) / 3 && a.nTop > (2 * b.nTop + b.nBottom) / 3;
  }

  const tagKAVRECT box_, ink_, area_;
};

// The last two characters before the span, 0 where there is none.
struct Ending {
  char16_t last = 0, second_last = 0;
  bool IsTwoApostrophes() const { return last == '\'' && second_last == '\''; }
};

Ending GetEnding(const RunonSpan& span) {
  Ending ending;
  const t_Result* path = span.paths.Best(span.first);
  if (path == nullptr || path->unCode == 0) return ending;
  ending.last = path->unCode;
  // The last character took cStrokes strokes, so the one before it ends that many strokes earlier.
  ending.second_last = span.paths.Get(span.first - path->cStrokes, path->nPrevious).unCode;
  return ending;
}

// The code comes first; distances stay where they are.
void ReadAs(const RunonSpan& span, char16_t code) {
  tagKAVRESULT& result = span.result;
  tagCANDINFO* list = result.udCandList;
  int place = 0;
  while (place < result.nCand && list[place].unCode != code) ++place;
  if (place < result.nCand) {
    std::swap(list[0].unCode, list[place].unCode);
    return;
  }
  // A list with ',' at 100 and '@' at 2000 that is read as an apostrophe starts with the
  // apostrophe at 100 and the ',' at 2000. If the list is full, its last code drops out.
  result.nCand = std::min(result.nCand + 1, kMaxCandidates);
  for (int i = result.nCand - 1; i > 0; --i) list[i].unCode = list[i - 1].unCode;
  list[0].unCode = code;
}

// What the character would be if it weren't a small mark; 0 if it's nothing.
char16_t FindLargeSign(const RunonSpan& span) {
  int kept = 0;
  // Leaves out the small marks and keeps both lists in step, so that PairRec4GeneralSpec decides
  // among the remaining models.
  for (int i = 0; i < kMaxCandidates && engine._ucMinModels[i] != 0; ++i) {
    if (IsAmong(u",`'", engine._ucMinModels[i])) continue;
    engine._ucMinModels[kept] = engine._ucMinModels[i];
    engine._cModelInfo[kept++] = engine._cModelInfo[i];
  }
  for (; kept < kMaxCandidates; ++kept) {
    engine._ucMinModels[kept] = kNoCode;
    engine._cModelInfo[kept] = 0;
  }
  PairRec4GeneralSpec(Character(span.rc, engine._udInkC, engine._pFet));
  const char16_t code = engine._ucMinModels[0];
  return code == kNoCode ? u'\0' : code;
}

void CheckQuotationMark(const RunonSpan& span, const Place& place) {
  int32_t& distance = span.distance();
  if (span.strokes() == span.reader.ink().nStrokes && distance < 700) {
    distance = place.IsLowQuotation() ? kConfirmed : distance + 256;
  } else if (place.IsHigh() && place.GetSize() == 0) {
    distance = GetEnding(span).IsTwoApostrophes() ? kConfirmed : distance / 2;
  } else if (place.GetSize() == 2) {
    distance += 200;
  } else if (place.IsLow()) {
    distance += 100;
  }
}

// Two marks, one over the other, that were read as separate characters before; or an i.
char16_t CheckColon(const RunonSpan& span, const Place& place) {
  const Ending ending = GetEnding(span);
  if (IsAmong(u">,/).}", ending.last) && IsAmong(u"`'~-", ending.second_last)) {
    if (span.strokes() < 2) return 0;
    tagENGFEATURE* fet = engine._pFet;
    // Fills in the extremes of the first two strokes, which the next lines read. For columns 10 to
    // 20 and 30 to 40 the gap is 30 - 1 - 20 = 9; it's negative where they overlap.
    GetMinMaxValue(fet, 2);
    const int gap = std::max(fet[0].ucMinX, fet[1].ucMinX) - 1 - std::min(fet[0].ucMaxX, fet[1].ucMaxX);
    ConfirmIf(gap <= 19 && span.distance() <= 799 && fet[1].ucPoints[0].y > fet[0].ucPoints[0].y + 30, span);
    return 0;
  }
  return ending.last == 'l' && place.GetSize(span.reader.Box(span.end - 1)) != 0 ? u'i' : u'\0';
}

// What a mark is by its size and place; 0 for what it was read as.
char16_t GetCodeByPlace(const RunonSpan& span) {
  const Place place(span);
  const char16_t code = span.code();
  const bool has_symbols = (span.rc.nRecogMode & kSymbolMode) != 0;
  // Alone, a mark tells nothing of its size.
  const int size = span.strokes() == span.reader.ink().nStrokes ? 3 : place.GetSize();
  // Size 3 is neither small nor large, so a mark that makes up the whole ink fails the tests of
  // size and is judged by its place, if at all.
  const bool is_large = size == 1 || size == 2;
  if (IsAmong(u"(),/<>I[]l{|}", code)) {
    if (size == 0) return has_symbols && place.IsHigh() ? u'\'' : place.IsLow() ? u',' : u'\0';
    return is_large && has_symbols && code == ',' ? FindLargeSign(span) : u'\0';
  }
  switch (code) {
    case '"':
      CheckQuotationMark(span, place);
      return 0;
    case '\'':
      if (size == 0 && place.IsLow()) return ',';
      return is_large ? FindLargeSign(span) : u'\0';
    case '-':
      if (has_symbols) return place.IsUnderBar() ? u'_' : u'\0';
      if (place.IsExtremeHigh()) span.distance() += 200;
      return 0;
    case '.':
      if (IsSameMode(span.rc, kMiddleDot) && place.IsMid()) return kMiddleDot;
      return place.IsHigh() && size == 0 ? u'\'' : u'\0';
    case ':':
    case ';':
      return CheckColon(span, place);
    case '\\':
      return has_symbols && place.IsHigh() && size == 0 ? u'`' : u'\0';
    case '`':
      if (size == 2) return '\\';
      return size == 0 && place.IsLow() ? u',' : u'\0';
    case u'°':
      return IsSameMode(span.rc, kIdeographicStop) && place.IsLow() ? kIdeographicStop : u'\0';
    default:
      return 0;
  }
}

void CheckEqualsSign(const RunonSpan& span) {
  if (span.strokes() != 2) return;
  if ((span.rc.nRecogMode & kSymbolMode) == 0) {
    if ((span.rc.nRecogMode & (kSecondSymbolMode | kUrduMode)) != 0) RUNON_OverlapedCharRegulation(span);
    return;
  }
  tagENGFEATURE* fet = engine._pFet;
  GetMinMaxValue(fet, 2);
  // Bars from 0 to 50 and 5 to 55 share 46 columns; 92 isn't less than the first bar's 51, so they
  // may be confirmed. With 40 to 90 it's 11, and 22 is less.
  const int overlap = std::min(fet[0].ucMaxX, fet[1].ucMaxX) + 1 - std::max(fet[0].ucMinX, fet[1].ucMinX);
  if (2 * overlap < fet[0].ucMaxX + 1 - fet[0].ucMinX) {
    span.distance() += 300;
  } else {
    ConfirmIf(span.distance() <= 879, span);
  }
}

}  // namespace

void RUNON_SymbolDistRegulation(const RunonSpan& span, char16_t before) {
  const char16_t code = span.code();
  const int n = span.strokes();
  const SpanReader& reader = span.reader;
  // The 1 added lets strokes with no columns between them count as close even in a flat span.
  const int height = reader.Box(span.first, span.end).Height() + 1;
  const auto is_close = [&](int a, int b) {
    return 5 * GetColumnsBetween(reader.Box(span.first + a), reader.Box(span.first + b)) < height;
  };
  // How many strokes must overlap.
  constexpr struct {
    std::u16string_view codes;
    int least, most;
  } kOverlaps[] = {{u"[]$+§«»¢£", 2, 2}, {u"₩", 2, 3}, {u"#¥", 4, 4}, {u"%*®¤", 3, 3}};
  for (const auto& row : kOverlaps) {
    if (IsAmong(row.codes, code) && n >= row.least && n <= row.most) RUNON_OverlapedCharRegulation(span);
  }
  if (IsAmong(u"\"'(),-./:;<>I\\`l{|}°", code) || (IsAmong(u"[]", code) && n == 1)) {
    const char16_t other = GetCodeByPlace(span);
    if (other != 0) ReadAs(span, other);
  } else if (IsAmong(u"!?¡¿¦", code)) {
    ConfirmIf(n == 2 && span.distance() < 500 && is_close(0, 1), span);
  } else if (code == u'¤') {
    ConfirmIf(n == 5 && (is_close(0, 3) || is_close(0, 2)), span);
  } else if (code == '=') {
    CheckEqualsSign(span);
  } else if (code == u'…') {
    const Place place(span);
    if (IsSameMode(span.rc, kMiddleDot) && (place.IsMid() || place.IsHigh())) span.distance() += 200;
  } else if (code == u'€' && n == 3 && before == '=') {
    const tagKAVRECT& bow = reader.Box(span.first);
    const tagKAVRECT bars = reader.Box(span.first + 1, span.end);
    ConfirmIf(RUNON_OverlapRatio(bow.nLeft, bow.nRight, bars.nLeft, bars.nRight) > 50, span);
  }
  // Comes after GetCodeByPlace because CheckQuotationMark may have moved the distance across 700.
  // It also confirms a mark after two apostrophes that isn't both small and high.
  ConfirmIf(code == '"' && span.distance() < 700 && GetEnding(span).IsTwoApostrophes(), span);
}

}  // namespace umber
