/*
 * Answers geometric questions about the strokes of a character and runs the tables of rules that
 * ask them. A Kana makes a KanaStroke for a stroke number, which ties the feature points to the
 * ink they came from. Both share one flag, raised when a rule reads a landmark that isn't there.
 * RunKanaRules goes down its rows in order, and Ask clears the flag before it calls a rule, so a
 * miss silences that rule and not the next.
 */
#include "bpmf/kana.h"

namespace umber {
namespace {

// The last stroke with the greatest value.
template <typename Value>
int FindLast(const Kana& kana, Value value) {
  int found = 0;
  for (int k = 1; k < kana.strokes(); ++k) {
    if (value(kana[k].box()) >= value(kana[found].box())) found = k;
  }
  return found;
}

}  // namespace

std::optional<InkCorner> KanaStroke::Corner(int before, int i, int after) const {
  const int at = Source(i);
  // Neighbouring feature points can come from the same point of the ink. One step outwards keeps
  // the corner from having a side of no length.
  if (before == at) --before;
  if (after == at) ++after;
  if (before < 0 || after >= points_) return std::nullopt;
  const auto smooth = [&](int k) {
    const auto relative = [&](int j) {
      return tagKAVPOINT{static_cast<int16_t>(ink_[j].x - ink_[at].x), static_cast<int16_t>(ink_[j].y - ink_[at].y)};
    };
    tagKAVPOINT out = relative(k);
    // The filter needs two points on either side, so points near the ends stay as written. The
    // middle point is filtered too and needn't be 0, 0 afterwards.
    if (k >= 2 && k < points_ - 2) {
      const tagKAVPOINT near[] = {relative(k - 2), relative(k - 1), out, relative(k + 1), relative(k + 2)};
      kavGetFilteredPoint(near, 5, 2, out);
    }
    return out;
  };
  return InkCorner{smooth(before), smooth(at), smooth(after)};
}

int KanaStroke::Loop(int from, int to, int split) const {
  const int start = Source(from);
  return GetRadiusOfSelfIntersect({ink_ + start, Source(to) - start + 1}, Source(split) - start);
}

std::optional<tagKAVPOINTB> Meet(const KanaStroke& s, int a, int b, const KanaStroke& t, int c, int d) {
  // Missing ends need no test: a negative b or d leaves its loop empty.
  if (a < 0 || c < 0) return std::nullopt;
  for (int i = a; i < b; ++i) {
    for (int k = c; k < d; ++k) {
      tagKAVPOINTB at;
      if (kavGetIntersectPt(s[i], s[i + 1], t[k], t[k + 1], at)) return at;
    }
  }
  return std::nullopt;
}

KanaStroke Kana::operator[](int k) const {
  const tagKAVINKC& ink = character_.ink;
  // unStrokeEnd[k] is where stroke k starts: with 0, 14, 30 stroke 1 has 16 points from 14 on.
  const int start = ink.unStrokeEnd[k];
  return {character_[k], character_.data.udStroke[k], ink.udPoints + start, ink.unStrokeEnd[k + 1] - start, &lost_};
}

int Kana::Deepest() const {
  return FindLast(*this, [](const StrokeBox& box) { return box.nMaxY; });
}
int Kana::Topmost() const {
  return FindLast(*this, [](const StrokeBox& box) { return -box.nMinY; });
}
int Kana::Rightmost() const {
  return FindLast(*this, [](const StrokeBox& box) { return box.nMaxX; });
}

Kana::BulgeTurn Kana::KANAPAIR_GetBulgeTurn(int stroke) const {
  const KanaStroke s = (*this)[stroke];
  const int k = s.Right(2, 11).index;
  if (k == kNone) return kStraight;
  const auto corner = s.Corner(s.Source(k - 1), k, s.Source(k + 1));
  if (!corner) return kStraight;
  // Ink that falls through all three points counts as onward even if it turns clockwise, so this
  // test comes first.
  if (corner->Falls() || corner->Turn() < 0) return kOnward;
  return corner->Turn() > 0 ? kClockwise : kStraight;
}

bool KANAPAIR_FindArcTurn(const tagKAVPOINT* ink, int from, int to, ArcTurn turn) {
  // Grows until the turn.
  const auto value = [&](int i) { return turn == ArcTurn::kRightward ? -ink[i].x : ink[i].y; };
  const auto left_bulge = [ink](int a, int b) {
    int index;
    int32_t height = 0;
    kavGetMaxCurvePoint(ink, a, b, 1, &index, &height);
    return height;
  };
  for (int i = from + 2; i < to - 1; ++i) {
    if (value(i) <= value(i - 1)) continue;
    // Skips a level stretch, so that a flat top counts as one turn. If it lasts until the end,
    // nothing turns back.
    int next = i + 1;
    while (next <= to && value(next) == value(i)) ++next;
    if (next > to) return false;
    if (value(next) > value(i)) continue;
    const int before = newGetPointDist(ink[i], ink[from]);
    const int first = left_bulge(0, i);
    if (before >= 1 && first >= 6 && 13 * before > 100 * first) continue;
    const int after = newGetPointDist(ink[i], ink[to]);
    const int second = left_bulge(i, to);
    if (after > 0 && second > 5 && 13 * after <= 100 * second) return true;
  }
  return false;
}

char16_t RunKanaRules(std::span<const KanaRow> rows, const Kana& kana, char16_t top, int info) {
  for (const KanaRow& row : rows) {
    if (row.top != top || (row.strokes != kAnyStrokes && row.strokes != kana.strokes())) continue;
    if ((info & row.bits) != row.bits) continue;
    char16_t code = Or(kana.Ask(row.rule), top);
    for (const auto& [answer, rule] : row.then) {
      // The second entry sees what the first one answered. A silent row.rule leaves top here, so
      // an entry for top still runs.
      if (rule != nullptr && code == answer) code = Or(kana.Ask(rule), code);
    }
    if (code != top) return code;
  }
  return kUndecided;
}

}  // namespace umber
