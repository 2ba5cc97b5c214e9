#include <cstdlib>
#include <string_view>

#include "common/bounds.h"
#include "common/calls.h"
#include "common/charclass.h"
#include "pairs/character.h"

// Syllables that look like letters: 니 like n, u and a; 디 like a; 그 like z and e; 오 like Q; and whatever has two
// crossing strokes like x. A rule answers the letter that it is sure of.
namespace umber {
namespace {

// A letter this much farther than the first candidate is out of question.
constexpr int kClose = 14;

constexpr bool IsHangul(char16_t code) { return code >= 0x8000; }
char16_t Fold(char16_t code) { return IsUpperAlpha(code) ? ToLower(code) : code; }

// The ink in a square of its own, both ways from 0 to 71: what the rules' limits are for.
class Square {
 public:
  explicit Square(const tagKAVINKC& ink) : ink_(ink) {
    constexpr int kSize = 71;
    tagKAVRECT box;
    PREP_GetBoundingRectangle(ink.udPoints, 0, ink.nPoints, box);
    const int width = std::max(box.Width(), 1);
    const int height = std::max(box.Height(), 1);
    std::transform(ink.udPoints, ink.udPoints + ink.nPoints, points_, [&](const tagKAVPOINT& p) {
      return tagKAVPOINT{static_cast<int16_t>((p.x - box.nLeft) * kSize / width),
                         static_cast<int16_t>((p.y - box.nTop) * kSize / height)};
    });
  }
  FineStroke operator[](int k) const {
    return {points_ + ink_.unStrokeEnd[k], ink_.unStrokeEnd[k + 1] - ink_.unStrokeEnd[k]};
  }

 private:
  const tagKAVINKC& ink_;
  tagKAVPOINT points_[kMaxCompactPoints];
};

// How far a stretch lies left and right of the line between two points, added up over its points.
struct Sides {
  int left = 0;
  int right = 0;
};

Sides AddDistances(const FineStroke& s, int from, int to, int a, int b) {
  Sides sides;
  const int dy = s.y(b) - s.y(a);
  for (int i = from; i < to && dy != 0; ++i) {
    const int distance = s.x(i) - s.x(a) - (s.y(i) - s.y(a)) * (s.x(b) - s.x(a)) / dy;
    (distance > 0 ? sides.right : sides.left) += std::abs(distance);
  }
  return sides;
}

char16_t confirm_han_ni_eng_nua(const FineStroke& s, const tagKAVRESULT& result) {
  const int half = s.height() / 2;
  const int min_y = s.min_y();
  const int last = s.last();
  // Where the stroke first goes up from below, and where it then goes down from above.
  int foot = 0;
  while (foot < last && (s.y(foot + 1) >= s.y(foot) || s.y(foot) - min_y <= half)) ++foot;
  int head = foot + 1;
  while (head < last && (s.y(head + 1) <= s.y(head) || std::abs(s.y(head) - s.y(foot)) <= half)) ++head;
  if (foot == last) return kUndecided;
  head = std::min(head, last);  // a u may end there

  int syllable = 0;
  int n = 0;
  int u = 0;
  int a = 0;
  if (result.udCandList[1].nDist - result.udCandList[0].nDist <= kClose) {
    const char16_t second = Fold(result.udCandList[1].unCode);
    syllable = 5;
    n = second == 'n' ? 5 : 0;
    u = second == 'u' ? 5 : 0;
    a = second == 'a' ? 5 : 0;
  }
  const int min_x = s.min_x();
  if (s.x(foot) == min_x) {
    n += 5;
    syllable += 3;
  }
  if (s.y(foot) >= s.y(last)) {
    u += 5;
    n += 3;
    a += 5;
  }
  if (std::abs(s.x(0) - s.x(head)) < std::abs(min_x - s.x(head)) / 2) a += 10;

  if (s.x(foot) != s.x(head)) {
    const Sides up = AddDistances(s, foot, head, foot, head);
    if (up.left < up.right / 10) {
      u += 10;
      syllable += 2;
    } else if (up.left / 10 > up.right) {
      n += 10;
    } else {
      a += 2;
    }
  }
  if (s.x(head) == s.x(last)) {
    if (s.x(head) != s.x(head + (last + 1 - head) / 2)) {
      u += 5;
      n += 5;
    }
  } else {
    const Sides down = AddDistances(s, head, last + 1, head, last);
    if ((down.left < down.right && down.left > down.right / 10) ||
        (down.left > down.right && down.left / 10 < down.right)) {
      syllable += 5;
    } else {
      u += 3;
      n += 1;
      a += 5;
    }
  }
  if (syllable > std::max({n, u, a})) return kUndecided;
  if (u > std::max({n, syllable, a})) return 'u';
  if (n > std::max({u, syllable, a})) return 'n';
  return a > std::max({n, u, syllable}) ? 'a' : kUndecided;
}

char16_t confirm_han_di_eng_a(const FineStroke& s, const tagKAVRESULT& result) {
  // The ㄷ of the syllable goes right first and comes back to below its start.
  const int right = s.last() < 3 ? kNone : s.First(2, s.last() - 1, [&](int i) { return s.x(i + 1) < s.x(i); });
  const int back = right == kNone || s.x(right) <= s.x(0)
                       ? kNone
                       : s.First(right, s.last() - 1, [&](int i) { return s.x(i) <= s.x(0); });
  if (back != kNone && std::abs(s.y(0) - s.y(back)) <= 4) return kUndecided;
  for (int i = 1; i < result.nCand; ++i) {
    if (!IsHangul(result.udCandList[i].unCode)) return result.udCandList[i].unCode;
  }
  return kUndecided;
}

char16_t confirm_han_g_eng_e(const FineStroke& s, const tagKAVRESULT&) {
  if (s.last() < 3) return kUndecided;
  const int right = s.First(2, s.last() - 1, [&](int i) { return s.x(i + 1) < s.x(i); });
  if (right == kNone || right + 1 >= s.last()) return kUndecided;
  const int left = s.First(right + 1, s.last() - 1, [&](int i) { return s.x(i + 1) > s.x(i); });
  if (left == kNone) return kUndecided;
  const Sides sides = AddDistances(s, right, left, 0, right);
  return sides.left > sides.right ? 'e' : kUndecided;
}

char16_t confirm_han_g_eng_z(const FineStroke& s, const tagKAVRESULT&) {
  // The corner from which the stroke goes right for the last time, and the points at some distance on both sides.
  int corner = s.last();
  while (corner > 0 && s.x(corner) >= s.x(corner - 1)) --corner;
  int apart = (s.x(s.last()) - s.x(corner)) / 10;
  if (apart == 0) apart = 2;
  const auto is_apart = [&](int i) { return s.x(i) - s.x(corner) > apart; };
  int before = corner - 1;
  while (before > 0 && !is_apart(before)) --before;
  int after = corner + 1;
  while (after < s.last() && !is_apart(after)) ++after;
  if (before < 1 || after >= s.last()) return kUndecided;
  return s.Turn(before, corner, after) >= 10 ? 'z' : kUndecided;
}

char16_t confirm_han_oh_eng_Q(const FineStroke& s0, const FineStroke& s1) {
  if (s1.last() < 1 || s1.y(0) >= 2 * s0.max_y() / 3) return kUndecided;
  return s1.x(s1.Leftmost(0, s1.last() - 1)) - 2 <= s1.x(0) ? 'Q' : kUndecided;
}

char16_t confirm_eng_x_from_han(const FineStroke& s0, const FineStroke& s1) {
  if (s1.last() < 1) return kUndecided;
  const int left = s1.x(s1.Leftmost(0, s1.last() - 1));
  const int right = s1.x(s1.Rightmost(0, s1.last() - 1));
  return s0.max_x() + 2 >= left || std::abs(s0.width() - (right - left)) < 5 ? 'x' : kUndecided;
}

// Syllables in the output's code: Unicode or the engine's own.
struct Syllable {
  char16_t unicode, own;
  char16_t In(const tagKAVRC& rc) const { return (rc.nRecogMode & kUnicodeOutput) != 0 ? unicode : own; }
};
constexpr Syllable kNi = {u'니', 0x9380};
constexpr Syllable kDi = {u'디', 0x9f80};
constexpr Syllable kGeu = {u'그', 0x8740};

char16_t FindLetter(const tagKAVRC& rc, const tagKAVINKC& ink, const tagKAVRESULT& result) {
  const char16_t top = result.udCandList[0].unCode;
  const Square square(ink);
  if (ink.nStrokes == 2) {
    return top == u'오' ? confirm_han_oh_eng_Q(square[0], square[1]) : confirm_eng_x_from_han(square[0], square[1]);
  }
  if (ink.nStrokes != 1) return kUndecided;
  const auto has = [&result](char16_t letter) {
    return std::any_of(result.udCandList, result.udCandList + result.nCand,
                       [letter](const tagCANDINFO& c) { return Fold(c.unCode) == letter; });
  };
  if (top == kNi.In(rc)) return confirm_han_ni_eng_nua(square[0], result);
  if (top == kDi.In(rc)) return confirm_han_di_eng_a(square[0], result);
  if (top != kGeu.In(rc)) return kUndecided;
  if (has('z')) return confirm_han_g_eng_z(square[0], result);
  return has('e') ? confirm_han_g_eng_e(square[0], result) : kUndecided;
}

}  // namespace

void SimiarMixPairwise(const tagKAVRC& rc, const tagKAVINKC& ink, tagKAVRESULT& result) {
  if (result.nCand < 2 || !FindSimialMixed(rc, result)) return;
  const char16_t letter = Fold(FindLetter(rc, ink, result));
  tagCANDINFO* list = result.udCandList;
  if (letter == kUndecided || letter == Fold(list[0].unCode)) return;
  for (int i = 1; i < result.nCand && list[i].nDist - list[0].nDist <= kClose; ++i) {
    if (Fold(list[i].unCode) == letter) return std::swap(list[0].unCode, list[i].unCode);
  }
}

}  // namespace umber
