/*
 * Reorders the candidates of a character by the geometry of its ink. CheckSize judges by the
 * number, size and proportions of the strokes, CheckPlace by where the ink stands in the writing
 * box and how much of it it fills. Both work in place through List, a view of the caller's entries
 * that brings codes to the top and adjusts distances. CheckSize may drop the top candidate, so its
 * caller has to go on with the count it returns.
 */
#include <algorithm>
#include <cstdlib>
#include <string_view>

#include "line_engine/character/candidate_steps.h"
#include "line_engine/character/strokes.h"

namespace line_engine {

namespace {

// A larger code would be cut to 16 bits by the cast and could match another character.
bool IsIn(uint32_t code, std::u16string_view codes) {
  return code <= 0xFFFF && codes.find(static_cast<char16_t>(code)) != codes.npos;
}

// The candidates of a character while rules reorder them.
class List {
 public:
  List(Candidate* entries, int count) : m_entries(entries), m_count(count) {}

  int count() const { return m_count; }
  uint32_t top() const { return m_count ? m_entries[0].code : 0; }
  bool IsTop(std::u16string_view codes) const { return IsIn(top(), codes); }

  // Moves a code to the top, just before what stood there, when it is among the first `limit`. A forced one replaces
  // the last when it isn't.
  bool Promote(uint32_t code, int limit = kMaxExpandedCandidates, bool force = false) {
    // The distance of entry 1 is read below, so there must be two.
    if (m_count < 2 || limit < 2) return false;
    int at = 0;
    while (at < m_count && m_entries[at].code != code) at++;
    if (at >= std::min(limit, m_count)) {
      if (!force) return false;
      at = m_count - 1;
    }
    std::copy_backward(m_entries, m_entries + at, m_entries + at + 1);
    m_entries[0].code = code;
    // The new top comes out one nearer than the old: promoting C in A 100, B 120, C 130 gives C
    // 99, A 100, B 120. From 0 nothing can be taken off, and both have 0.
    if (m_entries[1].distance) m_entries[0].distance = m_entries[1].distance - 1;
    return true;
  }
  bool Force(uint32_t code) { return Promote(code, kMaxExpandedCandidates, true); }
  // Each in turn: the last one found ends on top.
  void PromoteAll(std::u16string_view codes, int limit = kMaxExpandedCandidates) {
    for (const char16_t code : codes) Promote(code, limit);
  }

  // Moves the entry at a place to the top. Distances stay where they are.
  void Raise(int at) {
    // Raising C in A 100, B 120, C 130 gives C 100, A 120, B 130.
    const uint32_t code = m_entries[at].code;
    for (; at > 0; at--) m_entries[at].code = m_entries[at - 1].code;
    m_entries[0].code = code;
  }
  // The first of some codes behind the top.
  bool RaiseFirst(std::u16string_view codes) {
    for (int i = 1; i < m_count; i++) {
      if (!IsIn(m_entries[i].code, codes)) continue;
      Raise(i);
      return true;
    }
    return false;
  }

  // The entries before a place move down with their distances; the top keeps its own.
  void RaiseEntry(int at) {
    // Raising C in A 100, B 120, C 130 gives C 100, A 100, B 120.
    const Candidate raised{m_entries[at].code, m_entries[0].distance};
    std::copy_backward(m_entries, m_entries + at, m_entries + at + 1);
    m_entries[0] = raised;
  }

  void RemoveTop() { std::copy(m_entries + 1, m_entries + m_count--, m_entries); }
  const Candidate& operator[](int i) const { return m_entries[i]; }
  List From(int first) { return List(m_entries + first, m_count - first); }

 private:
  Candidate* m_entries;
  int m_count;
};

// Characters that look like another one to the engine, and which is meant as a rule.
bool SettleLookAlikes(List* list) {
  // True ends the checks of CheckSize, even where nothing was moved. 耒 lets them go on when 来
  // isn't among the first three.
  switch (list->top()) {
    case u'丿':
      list->PromoteAll(u"'’,，");
      return true;
    case u'丅':
      list->Promote('T');
      return true;
    case u'卅':
      list->Force(u'州');
      return true;
    case u'耒':
      return list->Promote(u'来', 3);
    case u'诒':
      list->Promote(u'治', 3);
      return true;
    default:
      return false;
  }
}

// Hebrew letters that a digit or a sign hides.
void FindHebrew(List* list, int strokes) {
  if (strokes == 1 && list->top() == '7') list->Promote(0x05E8, 5);
  if (!list->IsTop(u"),")) return;
  for (int i = 1; i < std::min(list->count(), 6); i++) {
    if ((*list)[i].code < 0x05D0 || (*list)[i].code > 0x05EA) continue;
    list->RaiseEntry(i);
    return;
  }
}

bool CanBeGesture(uint32_t code, int strokes, int width, int height) {
  // Codes up to 32 stand for gestures. Backspace, 8, needs a single stroke at least three times as
  // wide as high, say 60 by 20; return and space need one no higher than wide.
  switch (code) {
    case 8:
      return strokes < 2 && width >= 3 * height;
    case 9:
      return strokes < 2;
    case 13:
    case 32:
      return strokes < 2 && height <= width;
    default:
      return strokes < 5;
  }
}

// Whether the stroke is far longer than its box: a small letter then, in a program whose units are coarse. A dot or a
// comma goes straight.
bool HasTurns(const InkPoint* ink, int size) {
  int64_t length = 0;  // doubled
  for (; !ink[1].IsMark(); ink++) {
    const int dx = std::abs(ink[1].X() - ink[0].X()), dy = std::abs(ink[1].Y() - ink[0].Y());
    // The longer side plus half the shorter approximates the length; doubled, it needs no
    // fraction. A straight 10 by 10 gives 30, which isn't over 3 * 10, while an L of that size
    // gives 40.
    length += 2 * std::max(dx, dy) + std::min(dx, dy);
  }
  constexpr int kLetter = 5;  // the least size of one
  return size >= kLetter && length > 3 * int64_t{size};
}

void CheckMark(const CharacterRequest& request, List* list, int size) {
  const auto admits = [&](uint32_t code) { return request.model->Admits(code, request.range, request.language); };
  if (size < 9) {
    bool found = false;
    // Each admitted dot goes on top of the one before, so the full stop wins where it is admitted.
    for (const char16_t dot : {u'·', u'・', u'.'}) {
      if (!admits(dot)) continue;
      list->Force(dot);
      found = true;
    }
    if (found) return;
  }
  if (size < 12) {
    const bool middle = list->Promote(u'・', 8), low = list->Promote('.', 5);
    if (middle || low) return;
  }
  const uint32_t top = list->top();
  if (size < 21) {
    if (!IsIn(top, u"`\\、")) {
      if (list->Promote(u'ヽ', 6)) return;
    } else if (list->Promote(u'、', 6)) {
      list->Promote(u'ヽ', 6);
      return;
    }
  }
  if (top == '`') {
    list->Promote(u'、', 6);
    list->Promote(u'ヽ', 8);
  } else if (IsIn(top, u"'’") && (list->Promote(u'，') || list->Promote(','))) {
    return;
  }
  // Up to 30, a slash, 1 or closing bracket is taken for a comma. It is forced in even when the
  // list lacks it, so the model must admit it.
  if (size > 30 || !IsIn(top, u"/1）)")) return;
  if (admits(u'，')) {
    list->Force(u'，');
  } else if (admits(',')) {
    list->Force(',');
  }
}

}  // namespace

int CheckSize(const CharacterRequest& request, const InkPoint* ink, Candidate* entries, int count) {
  StrokeBox boxes[8];
  const int strokes = FindStrokes(ink, boxes);
  const InkBox box = JoinBoxes(std::span(boxes).first(strokes));
  const int width = box.Width(), height = box.Height(), size = std::max(width, height);
  List list(entries, count);
  if (count < 2 || SettleLookAlikes(&list)) return count;

  const auto extent = [](const InkBox& b) { return std::max(b.right - b.left, b.bottom - b.top); };
  // Vertical values grow downward, so the second stroke lies wholly below the first. Under a first
  // one of 60 it must be smaller than 20.
  if (strokes == 2 && list.IsTop(u"マ7<\uE81E)；〉）>") && boxes[1].box.top > boxes[0].box.bottom &&
      3 * extent(boxes[1].box) < extent(boxes[0].box)) {
    list.Promote('?');
  }
  if (strokes < 2 && size <= 20 && list.IsTop(u"O0o")) {
    // Both calls must run: 。 goes above ゜ when the list has both.
    const bool high = list.Promote(u'゜'), low = list.Promote(u'。');
    if (high || low) return list.count();
  }
  if (request.model->Admits(0x05D0, request.range, request.language)) FindHebrew(&list, strokes);
  if (list.top() <= 32 && !CanBeGesture(list.top(), strokes, width, height)) list.RemoveTop();

  // For ink 40 high the bound is 35: a wider 1 becomes a slash, a narrower slash a 1, and at 35
  // nothing changes.
  if (list.top() == '1' && width > 7 * height / 8) {
    list.Promote('/');
  } else if (list.top() == '/' && width < 7 * height / 8) {
    list.Promote('1');
  }
  if (strokes == 2 && list.IsTop(u",，'’")) {
    if (!list.Promote(u'；')) list.Promote(';');
  } else if (strokes == 1 && list.IsTop(u";；")) {
    if (!list.Promote(u'，')) list.Promote(',');
  }
  if (strokes < 2 && !HasTurns(ink, size)) CheckMark(request, &list, size);
  // One stroke leaves none for a dot. Raising entry i moves only those before it, so the loop can
  // go on, and the last match ends on top.
  if (strokes == 1 && list.IsTop(u"!！？?ｉi")) {
    for (int i = 1; i < std::min(list.count(), 5); i++) {
      if (IsIn(list[i].code, u"（，｛），｝)(}{|1Ll,")) list.RaiseEntry(i);
    }
  }
  return list.count();
}

namespace {

// The character's place in the writing box.
struct Place {
  int top;     // of the writing box
  int height;  // of the writing box
  InkBox ink;

  int Extent() const { return ink.bottom - ink.top; }
  int UpperHalf() const { return top + height / 2; }
  int LastQuarter() const { return top + height - height / 4; }
};

bool PlaceRing(const Place& p, List* list) {
  const int extent = p.Extent();
  if (!list->IsTop(u"。゜oO0")) return false;
  if (list->IsTop(u"。゜") && 3 * extent > p.height && list->RaiseFirst(u"o0O")) return true;
  // In a box 80 high, an O of 28 becomes a small one wherever it stands; one of 40 isn't settled
  // here and goes on to PlaceLetter.
  if (3 * extent < p.height && p.ink.bottom <= p.UpperHalf()) {
    list->Promote(u'゜');
  } else if (extent < p.height / 4 && p.ink.top >= p.UpperHalf()) {
    list->Promote(u'。');
  } else if (extent < 3 * p.height / 8) {
    list->Promote('o');
  } else {
    return false;
  }
  return true;
}

bool PlaceLetter(const Place& p, List* list) {
  const int height = p.ink.Height();
  const uint32_t top = list->top();
  constexpr int kCase = 'a' - 'A';
  // Both cases of these letters have one shape, so half the box decides. True is returned even if
  // nothing was moved, which keeps the later rules away.
  if (list->IsTop(u"cosuvwxz")) {
    if (height >= p.height / 2) list->Promote(top - kCase, 5);
  } else if (list->IsTop(u"COSUVWXZ")) {
    if (height < p.height / 2) list->Promote(top + kCase, 5);
  } else if (list->IsTop(u"yp")) {
    // In a box 80 high, ink over 60 makes a capital, and so does ink over 40 that ends above the
    // lowest quarter, where a descender would reach.
    if (height > 3 * p.height / 4 || (height > p.height / 2 && p.ink.bottom < p.LastQuarter())) {
      list->Promote(top - kCase, 2);
    }
  } else if (list->IsTop(u"YP")) {
    if (height <= p.height / 2 || (height < 5 * p.height / 8 && p.ink.bottom > p.LastQuarter())) {
      list->Promote(top + kCase, 2);
    }
  } else {
    return false;
  }
  return true;
}

bool PlaceKana(const Place& p, int box_width, List* list) {
  constexpr std::u16string_view kSmall = u"ぁぃぅぇぉっゃゅょゎァィゥェォヵヶッャュョヮ";
  constexpr std::u16string_view kLarge = u"あいうえおつやゆよわアイウエオカケツヤユヨワ";
  const bool small = 3 * p.ink.Height() <= p.height && 3 * p.ink.Width() <= box_width;
  // Equal places in the two strings are one kana in both sizes, so the strings must stay in step.
  // Small ink looks for a large kana to replace, and the other way round.
  const std::u16string_view &from = small ? kLarge : kSmall, &to = small ? kSmall : kLarge;
  const size_t at = list->top() <= 0xFFFF ? from.find(static_cast<char16_t>(list->top())) : from.npos;
  if (at == from.npos) return false;
  list->Promote(to[at]);
  return true;
}

bool PlaceDash(const Place& p, int box_width, List* list) {
  if (!list->IsTop(u"_-一")) return false;
  const int width = p.ink.right - p.ink.left;
  // The lowest quarter of the box decides before the width does. Between a quarter and half of the
  // box's width the order stays.
  if (p.ink.top >= p.LastQuarter()) {
    list->Promote('_', 5);
  } else if (width <= box_width / 4) {
    list->Promote('-', 3);
  } else if (width >= box_width / 2) {
    list->Promote(u'一', 3);
  }
  return true;
}

bool PlaceComma(const Place& p, List* list) {
  const bool long_stroke = p.Extent() > p.height / 2;
  if (list->IsTop(u",，")) {
    if (p.ink.bottom < p.top + 3 * p.height / 8) {
      list->PromoteAll(u"'’", 5);
    } else if (long_stroke) {
      list->PromoteAll(u"ノ)）", 5);
    }
  } else if (list->IsTop(u"'’")) {
    if (p.ink.top > p.UpperHalf()) {
      list->PromoteAll(u",，", 5);
    } else if (long_stroke) {
      list->PromoteAll(u"ノ)）", 5);
    }
  } else if (list->IsTop(u")）ノ/") && p.Extent() < p.height / 2) {
    if (p.ink.top > p.UpperHalf()) {
      list->PromoteAll(u",，", 5);
    } else if (p.ink.bottom < p.UpperHalf()) {
      list->PromoteAll(u"'’", 5);
    }
  } else {
    return false;
  }
  return true;
}

void PlaceDot(const Place& p, List* list) {
  const int height = p.ink.Height();
  if (height > p.height / 2 && list->IsTop(u"、.·`")) return list->PromoteAll(u"\\ヽ");
  if (list->top() == '\\') {
    if (height >= p.height / 4) {
      list->Promote(u'ヽ');
    } else if (!list->RaiseFirst(u"、.·`・")) {
      return;
    }
  }
  if (!list->IsTop(u"、.·`ヽ・")) return;
  const int middle = (p.ink.top + p.ink.bottom) >> 1;
  const bool flat = height <= p.height / 16;
  // In a box 80 high, a middle from 50 down makes a low mark and one above 30 a high one; ink up
  // to 5 high is flat.
  if (middle >= p.top + 5 * p.height / 8) {
    list->Promote(u'、');
    if (flat) {
      list->PromoteAll(u".・");
    } else if (list->count() >= 4) {
      // Brings a later ヽ to the third place, leaving the two on top alone. Promote needs two
      // entries, hence the four.
      list->From(2).Promote(u'ヽ');
    }
  } else if (middle < p.top + 3 * p.height / 8) {
    list->Promote('`');
  } else if (flat) {
    list->PromoteAll(u"·・");
  } else if (height < p.height / 2) {
    list->Promote(u'ヽ');
  }
}

}  // namespace

void CheckPlace(const WritingBox& box, const InkPoint* ink, Candidate* entries, int count) {
  StrokeBox boxes[5];
  const int strokes = FindStrokes(ink, boxes);
  if (count < 2 || strokes < 1 || strokes > 4) return;
  const Place place{box.top, box.height, JoinBoxes(std::span(boxes).first(strokes))};
  List list(entries, count);
  // The first rule that knows the top settles it, and the rest don't run. PlaceRing has to come
  // before PlaceLetter, as o and O are in both. No rule here removes an entry, so the caller's
  // count stays right.
  if (PlaceRing(place, &list) || PlaceLetter(place, &list) || PlaceKana(place, box.width, &list) ||
      PlaceDash(place, box.width, &list) || PlaceComma(place, &list)) {
    return;
  }
  PlaceDot(place, &list);
}

}  // namespace line_engine
