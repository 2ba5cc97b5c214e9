/*
 * Scales a character's ink to a fixed frame, reduces it to dominant points, drops hooks, and later
 * resamples these points or cuts single letters out of them. PREP_Preprocessing has to come first:
 * it changes the ink in place and sets the least lengths in hangul that IsNear and IsOnTheWay
 * depend on. Every point kept carries in unOrgIndex the index of its ink sample, which is how
 * SampleSegment finds its way back to the ink between two of them. CLAS_PreClassification then
 * scales one letter by its kind and derives its class from strokes and turns.
 */
#include "hangul/preprocess.h"

#include <cstdlib>

#include "hangul/angles.h"
#include "hangul/codes.h"

// Three passes over the ink. Each stroke's turning points are where x or y changes direction; those that matter, and
// where the stroke bends most between them, are its dominant points. Samples then fill the long pieces between these.
namespace umber {
namespace {

// In units of the frame, so it has its meaning only after scaling.
constexpr int kTurnNoise = 4;
constexpr int kMaxTurns = 100;

enum TurnType : uint8_t { kNoTurn, kTurnX, kTurnY };
struct Turn {
  int index;
  TurnType type;
};
struct TurnList {
  int count = 0;
  std::array<Turn, kMaxTurns> turns;

  bool Add(int index, TurnType type) {
    if (count == kMaxTurns) return false;
    turns[count++] = {index, type};
    return true;
  }
  const Turn& last() const { return turns[count - 1]; }
};

// The limits belong to the current character, 4 to 7 units on either axis, and both axes have to
// be within them.
bool IsNear(const tagKAVPOINT& a, const tagKAVPOINT& b) {
  return std::abs(a.x - b.x) <= hangul._cMinWLength && std::abs(a.y - b.y) <= hangul._cMinHLength;
}

template <typename Point, typename Other>
int SquaredDist(const Point& a, const Other& b) {
  const int dx = a.x - b.x;
  const int dy = a.y - b.y;
  return dx * dx + dy * dy;
}

// For scaled points, which lie within the frame. Larger or negative values would lose their upper
// bits.
tagKAVPOINTB Narrow(const tagKAVPOINT& p) { return {static_cast<uint8_t>(p.x), static_cast<uint8_t>(p.y)}; }

int PREP_NormalizeCharacter(const tagKAVRC& rc, tagKAVINKC& ink) {
  tagKAVRECT box;
  PREP_GetBoundingRectangle(ink.udPoints, 0, ink.nPoints, box);
  // The added 1 keeps a flat stroke from dividing by zero and the scaled values below
  // kHangulFrame.
  const int width = box.nRight + 1 - box.nLeft;
  const int height = box.nBottom + 1 - box.nTop;
  const int longer = std::max(width, height);
  // A vowel of one stroke stays as thin as it is.
  const bool thin = ink.nStrokes == 1 && (rc.nRecogMode & kVowelMode) != 0 && longer / std::min(width, height) >= 4;
  // Both axes of a thin vowel are divided by its length, so its shape is kept. The lower bound of
  // kHangulFrame means that a small one isn't enlarged.
  const int from_width = thin ? std::max(longer, kHangulFrame) : width;
  const int from_height = thin ? from_width : height;
  for (int i = 0; i < ink.nPoints; ++i) {
    tagKAVPOINT& p = ink.udPoints[i];
    p.x = static_cast<int16_t>((p.x - box.nLeft) * kHangulFrame / from_width);
    p.y = static_cast<int16_t>((p.y - box.nTop) * kHangulFrame / from_height);
  }
  // What is enlarged is noisier.
  const auto least = [](int size) { return size > 57 ? 4 : std::min(288 / size, 7); };
  // Taken from the size before scaling: 58 and more give 4, 50 gives 288 / 50 = 5, and 41 or less
  // gives 7.
  hangul._cMinWLength = least(width);
  hangul._cMinHLength = least(height);
  // The height in percent of the width, 50 for 200 by 100. A thin vowel answers 0 instead.
  return thin ? 0 : std::min(height * 100 / width, 32767);
}

// Fills list with the first point, the turns in x and y between, and the last point. False when
// the list is full.
bool PREP_CheckXYTurn(const tagKAVPOINT* points, int first, int last, TurnList& list) {
  list.count = 0;
  list.Add(first, kNoTurn);
  // A stroke of one point gets it twice, so the list has a start and an end in any case.
  if (first + 1 >= last) return list.Add(last, kNoTurn);
  struct Axis {
    TurnType type, other;
    int16_t tagKAVPOINT::*value;
    bool rises;
  };
  Axis axes[] = {{kTurnX, kTurnY, &tagKAVPOINT::x, points[first + 1].x > points[first].x},
                 {kTurnY, kTurnX, &tagKAVPOINT::y, points[first + 1].y > points[first].y}};
  int ref = first;
  for (int i = first + 1; i < last; ++i) {
    for (Axis& axis : axes) {
      const int step = points[i + 1].*axis.value - points[i].*axis.value;
      if (step == 0 || (step > 0) == axis.rises) continue;
      // A turn back counts after a turn of the other axis, or if the path has gone more than
      // kTurnNoise along this axis since ref.
      if (list.last().type == axis.other || std::abs(points[ref].*axis.value - points[i].*axis.value) > kTurnNoise) {
        if (!list.Add(i, axis.type)) return false;
      } else if (list.last().type == axis.type) {
        // A small turn back undoes the one before it. With x going 0, 50, 47, 90, the turn at 50
        // is entered, and at 47, only 3 further on, it is taken out again.
        --list.count;
      }
      axis.rises = !axis.rises;
      // One reference serves both axes: the last turn still in the list, which is an older one
      // after a removal.
      ref = list.last().index;
    }
  }
  // A turn close to the end gives way to the end itself. The start is kept, however short the
  // stroke is.
  if (list.count > 1 && IsNear(points[list.last().index], points[last])) --list.count;
  return list.Add(last, kNoTurn);
}

// Whether the path goes on as before at b, with too little to one side to matter.
bool IsOnTheWay(const tagKAVPOINT& a, const tagKAVPOINT& b, const tagKAVPOINT& c) {
  const int ax = b.x - a.x;
  const int ay = b.y - a.y;
  const int bx = c.x - b.x;
  const int by = c.y - b.y;
  const bool same_x = ax * bx >= 0;
  const bool same_y = ay * by >= 0;
  const auto both_within = [](int u, int v, int limit) { return std::abs(u) <= limit && std::abs(v) <= limit; };
  // Steps of 3,20 and then -2,25 are on the way: y goes on, and x stays within kTurnNoise on both
  // sides of b.
  return (same_x && same_y && (both_within(ax, bx, hangul._cMinWLength) || both_within(ay, by, hangul._cMinHLength))) ||
         (same_y && both_within(ax, bx, kTurnNoise)) || (same_x && both_within(ay, by, kTurnNoise));
}

// Appends the dominant points of a stroke.
bool PREP_GetSegmentationResult(const tagKAVPOINT* points, const TurnList& list, tagPREP_CDATA& data) {
  const int start = data.ucPointCount;
  const auto write = [&](int index) {
    if (data.ucPointCount == kMaxHangulPoints) return false;
    data.unOrgIndex[data.ucPointCount++] = static_cast<uint16_t>(index);
    return true;
  };
  int from = list.turns[0].index;
  if (!write(from)) return false;
  for (int j = 1; j < list.count; ++j) {
    const int to = list.turns[j].index;
    // The point from stays where it is when a turn is left out, so the next piece is judged over
    // its whole length.
    if (j + 1 < list.count && IsOnTheWay(points[from], points[to], points[list.turns[j + 1].index])) continue;
    if (IsNear(points[from], points[to])) continue;
    if (to - from > 3) {
      const int middle = PREP_GetMiddlePoint(points, from, to);
      // An answer of 0 can't be a real point here, since the search begins behind from.
      if (middle != 0 && !IsNear(points[from], points[middle])) {
        if (!write(middle)) return false;
        from = middle;
        if (IsNear(points[from], points[to])) continue;
      }
    }
    if (!write(to)) return false;
    from = to;
  }
  const int last = list.last().index;
  // The true end of the stroke has to be kept. If the start is the only point so far, the end is
  // appended, even on the same spot; otherwise it takes the place of the last point written, which
  // may have been near it. So a stroke has at least two points.
  if (data.ucPointCount == start + 1) {
    if (!write(last)) return false;
  } else {
    data.unOrgIndex[data.ucPointCount - 1] = static_cast<uint16_t>(last);
  }
  for (int i = start; i < data.ucPointCount; ++i) data.udPoints[i] = Narrow(points[data.unOrgIndex[i]]);
  return true;
}

int CityDist(const tagKAVPOINTB& a, const tagKAVPOINTB& b) { return std::abs(a.x - b.x) + std::abs(a.y - b.y); }

// Whether the pen came to the start p1 of a stroke from a little way off.
bool IsStartHook(const tagKAVPOINTB& p0, const tagKAVPOINTB& p1, const tagKAVPOINTB& p2) {
  const int hook = CityDist(p0, p1);
  const int next = CityDist(p1, p2);
  // The piece after the hook must be at least 2.5 times as long: 10 is enough for a hook of 4.
  if (2 * next < 5 * hook) return false;
  const int angle = PAIR_TwoPtAngle(p1, p2);
  const int turn = PAIR_ThreePtAngleB(p0, p1, p2);
  // How nearly the path must reverse depends on the direction after the hook. From 90 to 190
  // degrees a turn over 160 or under -145 will do, but from 46 to 89 it takes 176.
  if (angle > 45 && angle <= 190) return angle < 90 ? turn >= 176 : turn > 160 || turn < -145;
  if (angle > 190 && angle < 315) {
    const int difference = angle - PAIR_TwoPtAngle(p0, p1);
    if (difference >= 1 && difference <= 180) return turn > 140;
    // A long piece after the hook, more than eight times its length, lowers the bound from 171 to
    // 151.
    return std::abs(turn) >= (next > 8 * hook ? 151 : 171);
  }
  return turn < -140 || (angle >= 11 && angle <= 45 ? turn >= 176 : turn > 170);
}

// Whether it left the end p1 on its way to the next stroke. count: the points of the stroke.
bool IsEndHook(const tagKAVPOINTB& p0, const tagKAVPOINTB& p1, const tagKAVPOINTB& p2, int count) {
  const int before = CityDist(p0, p1);
  const int hook = CityDist(p1, p2);
  if (before < 2 * hook) return false;
  // For a hook of 10, a piece of 20 to 24 before it is short. It then counts as a hook only by the
  // strong negative turn of directions between 191 and 314.
  const bool is_short = 2 * before < 5 * hook;
  const int angle = PAIR_TwoPtAngle(p0, p1);
  const int turn = PAIR_ThreePtAngleB(p0, p1, p2);
  if (angle <= 45 || angle >= 315) {
    if (turn > 150 && before > 7 * hook) return true;
    return !is_short && ((turn > 165 && count == 3) || std::abs(turn) > 170);
  }
  if (angle <= 190) return !is_short && (turn > 155 || turn < -140);
  if (turn < (angle < 240 ? -155 : -135)) return true;
  return !is_short && turn > (angle < 240 ? 165 : 170);
}

// Closes the gaps in place. The writing position count never passes the reading position i, so no
// point is overwritten before it has been copied.
void PREP_RemoveHook(tagPREP_CDATA& data) {
  int count = 0;
  for (int s = 0; s < data.cSegCount; ++s) {
    int first = data.cSegStart[s];
    int end = data.cSegStart[s + 1];
    const tagKAVPOINTB* p = data.udPoints.data();
    const int points = end - first;
    if (points > 2 && IsStartHook(p[first], p[first + 1], p[first + 2])) ++first;
    // Counted again after the start hook was taken off, so that two points remain of a stroke of
    // three.
    if (end - first > 2 && IsEndHook(p[end - 3], p[end - 2], p[end - 1], end - first)) --end;
    // The old start has been read above, and the next stroke's start is still the old one when its
    // turn comes.
    data.cSegStart[s] = static_cast<uint8_t>(count);
    for (int i = first; i < end; ++i, ++count) {
      data.udPoints[count] = data.udPoints[i];
      data.unOrgIndex[count] = data.unOrgIndex[i];
    }
  }
  data.cSegStart[data.cSegCount] = static_cast<uint8_t>(count);
  data.ucPointCount = count;
}

// One segment's samples, appended to points and indexes. False when there are more than limit.
struct Samples {
  tagKAVPOINTB* points;
  uint16_t* indexes;
  int limit;
  int count = 0;

  bool Add(const tagKAVPOINTB& p, int index) {
    if (count == limit) return false;
    points[count] = p;
    indexes[count++] = static_cast<uint16_t>(index);
    return true;
  }
  // Gives up one place before it fills it, so the limit can't be hit. There has to be a sample
  // already.
  void Replace(const tagKAVPOINTB& p, int index) {
    --count;
    Add(p, index);
  }
  const tagKAVPOINTB& last() const { return points[count - 1]; }
};

// Distances are compared as squares: 81 stands for 9 units, 61 for a little under 8. The first
// point goes in unchanged, and the segment's last point ends up as its last sample.
bool SampleSegment(const tagKAVINKC& ink, const tagPREP_CDATA& from, int segment, Samples& to) {
  const int first = from.cSegStart[segment];
  const int end = from.cSegStart[segment + 1];
  const int start = to.count;
  if (!to.Add(from.udPoints[first], from.unOrgIndex[first])) return false;
  int ref = first;
  bool skipped = false;
  for (int k = first + 1; k < end; ++k) {
    const tagKAVPOINTB& p = from.udPoints[k];
    const int index = from.unOrgIndex[k];
    const int step = SquaredDist(from.udPoints[ref], p);
    bool is_new;
    if (step > 81) {
      // A long piece is filled from the ink, with a sample wherever the path is at least 9 from
      // the previous one. This may add p itself; the distance below is then 0, and p replaces
      // itself instead of coming twice.
      for (int i = from.unOrgIndex[ref] + 1; i <= index; ++i) {
        if (SquaredDist(ink.udPoints[i], to.last()) > 80 && !to.Add(Narrow(ink.udPoints[i]), i)) return false;
      }
      is_new = SquaredDist(p, to.last()) > 61;
    } else {
      const bool is_last = k == end - 1;
      // A close point is still new after a skipped one if the step is over 40. The end is new when
      // the start is the only sample, so a dot keeps two.
      is_new = step == 81 || (skipped && step > 40) || SquaredDist(p, to.last()) > 61 ||
               (is_last && (to.count == start + 1 || step > 61));
      if (!is_new && !is_last) {
        skipped = true;
        // Measures the next step from the point before the skipped one, which lets short steps add
        // up.
        ref = k - 1;
        continue;
      }
    }
    if (is_new) {
      if (!to.Add(p, index)) return false;
    } else {
      to.Replace(p, index);
    }
    skipped = false;
    ref = k;
  }
  return true;
}

template <typename Record>
void SetSegmentTypes(Record& data) {
  for (int s = 0; s < data.cSegCount; ++s) {
    const int first = data.cSegStart[s];
    const int last = data.cSegStart[s + 1] - 1;
    for (int k = first; k < last; ++k) {
      const tagKAVPOINTB& next = data.udPoints[k + 1];
      const int dx = next.x + 1 - data.udPoints[k].x;
      const int dy = next.y + 1 - data.udPoints[k].y;
      // This stays for a piece of a longer segment that goes neither right nor down by enough. One
      // from 20,0 to 0,0 has dx -19 and dy 1.
      SegType type = kNoSeg;
      if (last == first + 1) {
        // The whole segment is one piece, so the bounds are stricter. To 29,9 from the origin it
        // is level, as 30 >= 3 * 10; to 20,20 it is neither, and kEitherSeg is left.
        type = dx >= 3 * dy                   ? kLevelSeg
               : dy >= 2 * dx                 ? kUprightSeg
               : next.x >= 66 && next.y <= 47 ? kLevelSeg
                                              : kEitherSeg;
      } else if (dx > 3 && dy < dx) {
        type = kLevelSeg;
      } else if (dy > 3 && dx <= dy) {
        type = kUprightSeg;
      }
      data.ucSegType[k] = type;
    }
    data.ucSegType[last] = kNoSeg;
  }
}

bool PREP_NormalizeJaso(const tagPREP_CDATA& from, int first, int end, tagPREPJASO& jaso) {
  struct Size {
    int width, height;
  };
  // Indexed by ucKind, which has to be set before the call.
  constexpr Size kSizes[] = {{21, 42}, {65, 20}, {62, 50}, {42, 29}, {0, 0}, {42, 29}};
  const int start = from.cSegStart[first];
  const int count = from.cSegStart[end] - start;
  if (count > kMaxJasoPoints) return false;
  hangul._udJasoRect = PREP_GetBoundingRectangleB(from.udPoints.data(), start, start + count);
  // The names are bound by position and depend on the order of the fields in tagKAVRECT.
  const auto& [top, left, right, bottom] = hangul._udJasoRect;
  const int width = hangul._cJasoWidth = right - left + 1;
  const int height = hangul._cJasoHeight = bottom - top + 1;
  jaso.cPointCount = count;
  jaso.cSegCount = end - first;
  // Runs up to end itself, since the last entry closes the last segment.
  for (int s = first; s <= end; ++s) jaso.cSegStart[s - first] = static_cast<uint8_t>(from.cSegStart[s] - start);

  // A letter that is one thin line stays thin.
  Size to = kSizes[jaso.ucKind];
  Size of = {width, height};
  if (jaso.ucKind == kUprightVowel && height > 7 * width && width < to.width) {
    // Gives x the scale of y. A vowel 5 wide and 40 high, as 40 > 7 * 5, is divided by 40 on both
    // axes.
    to.width = to.height;
    of.width = height;
  } else if (jaso.ucKind == kLevelVowel && 5 * height < 2 * width && height < to.height) {
    to.height = to.width;
    of.height = width;
  }
  for (int i = 0; i < count; ++i) {
    const tagKAVPOINTB& p = from.udPoints[start + i];
    jaso.udPoints[i] = {static_cast<uint8_t>(to.width * (p.x - left) / of.width),
                        static_cast<uint8_t>(to.height * (p.y - top) / of.height)};
    jaso.unOrgIndex[i] = from.unOrgIndex[start + i];
    jaso.ucSegType[i] = from.ucSegType[start + i];
  }
  return true;
}

int CountTurns(const tagPREPJASO& jaso, uint8_t tagKAVPOINTB::*value) {
  if (jaso.cPointCount < 3) return 0;
  int ref = jaso.udPoints[0].*value;
  int last = jaso.udPoints[1].*value;
  bool rises = ref < last;
  int count = 0;
  for (int i = 2; i < jaso.cPointCount; ++i) {
    const int next = jaso.udPoints[i].*value;
    // How far the path has gone back from its farthest value. Steps of up to kTurnNoise leave last
    // alone, so they add up: after 0, 20, 18, 15 it is 5, and a turn is counted.
    const int back = rises ? last - next : next - last;
    if (back > kTurnNoise) {
      // A run too short to matter changes the direction without being counted.
      if (std::abs(last - ref) > kTurnNoise) ++count;
      rises = !rises;
      ref = last;
    } else if (back > 0) {
      continue;
    }
    last = next;
  }
  return count;
}

}  // namespace

bool PREP_Preprocessing(const tagKAVRC& rc, tagKAVINKC& ink) {
  tagPREP_CDATA& data = hangul._udPrepData;
  data = {};
  if (ink.nPoints == 0) return false;
  data.unAspect = PREP_NormalizeCharacter(rc, ink);
  // Keeps a pointer to the caller's ink, which must live as long as this is in use.
  hangul._pudNormal = &ink;
  data.cSegCount = ink.nStrokes;
  TurnList turns;
  for (int s = 0; s < ink.nStrokes; ++s) {
    // The entry for s is where the stroke begins, and the next is one past its end. A stroke
    // without points makes the whole character fail.
    const int first = ink.unStrokeEnd[s];
    const int last = ink.unStrokeEnd[s + 1] - 1;
    if (last < first || !PREP_CheckXYTurn(ink.udPoints, first, last, turns) ||
        !PREP_GetSegmentationResult(ink.udPoints, turns, data)) {
      return false;
    }
    data.cSegStart[s + 1] = static_cast<uint8_t>(data.ucPointCount);
  }
  PREP_RemoveHook(data);
  return true;
}

// The ink must be the scaled one from was made of. As to is cleared first, it can't be the same
// object as from. Its counts are set at the end and stay 0 on failure.
bool PREP_SameIntervalSampling(const tagKAVINKC& ink, const tagPREP_CDATA& from, tagPREP_CDATA& to) {
  to = {};
  Samples samples{to.udPoints.data(), to.unOrgIndex.data(), kMaxHangulPoints};
  for (int s = 0; s < from.cSegCount; ++s) {
    if (!SampleSegment(ink, from, s, samples)) return false;
    to.cSegStart[s + 1] = static_cast<uint8_t>(samples.count);
  }
  to.cSegCount = from.cSegCount;
  to.ucPointCount = samples.count;
  SetSegmentTypes(to);
  return true;
}

bool PREP_SameIntervalJasoSampling(const tagKAVINKC& ink, const tagPREP_CDATA& from, int first, int end,
                                   tagPREPJASO& to) {
  // Clears ucKind as well, so the caller sets the kind afterwards. The points stay in the frame of
  // the character.
  to = {};
  if (end - first > kMaxConsonantStrokes) return false;
  Samples samples{to.udPoints.data(), to.unOrgIndex.data(), kMaxJasoPoints};
  for (int s = first; s < end; ++s) {
    if (!SampleSegment(ink, from, s, samples)) return false;
    to.cSegStart[s - first + 1] = static_cast<uint8_t>(samples.count);
  }
  to.cSegCount = end - first;
  to.cPointCount = samples.count;
  SetSegmentTypes(to);
  return true;
}

void PREP_SetSegmentType(tagPREP_CDATA& data) { SetSegmentTypes(data); }

bool PREP_CopyChosungSameInterval(const tagPREP_CDATA& from, int count, tagPREPJASO& to) {
  to = {};
  to.ucKind = kInitial;
  if (count <= 0 || count > kMaxJasoPoints) return false;
  // Counts the segments that begin before count; the last may be cut short. With starts 0, 5, 9
  // and a count of 7 the result has two, with starts 0, 5 and end 7.
  int segments = 0;
  while (segments < from.cSegCount && from.cSegStart[segments] < count) ++segments;
  if (segments > kMaxConsonantStrokes) return false;
  to.cSegCount = segments;
  to.cPointCount = count;
  std::copy_n(from.cSegStart.begin(), segments, to.cSegStart.begin());
  to.cSegStart[segments] = static_cast<uint8_t>(count);
  std::copy_n(from.udPoints.begin(), count, to.udPoints.begin());
  std::copy_n(from.unOrgIndex.begin(), count, to.unOrgIndex.begin());
  std::copy_n(from.ucSegType.begin(), count, to.ucSegType.begin());
  return true;
}

int CLAS_PreClassification(const tagPREP_CDATA& from, int first, int end, JasoKind kind, uint16_t vowel,
                           tagPREPJASO& jaso) {
  const int strokes = end - first;
  if (strokes < 1 || (kind != kAnyVowel && !IsConsonant(kind))) return -1;
  // The limits also keep the classes apart: eight strokes with the most turns give 48 * 7 + 42 + 5
  // = 383, and the vowels begin at 384.
  if (strokes > (kind == kAnyVowel ? kMaxVowelStrokes : kMaxConsonantStrokes)) return -1;
  const int type = CLAS_GetJungsungType(vowel);
  // The type of a vowel serves as its kind and thus picks its size in PREP_NormalizeJaso.
  jaso.ucKind = kind == kAnyVowel ? static_cast<JasoKind>(type) : kind;
  if (!PREP_NormalizeJaso(from, first, end, jaso)) return -1;
  if (kind == kAnyVowel) return VowelClass(strokes, type);
  // Counted after scaling, so kTurnNoise applies to the letter's own frame. Two strokes with three
  // turns in x and one in y make class 48 + 18 + 1 = 67.
  const TurnCounts turns = CLAS_GetTurnCount(jaso);
  return ConsonantClass(strokes, turns.x, turns.y);
}

TurnCounts CLAS_GetTurnCount(const tagPREPJASO& jaso) {
  return {CountTurns(jaso, &tagKAVPOINTB::x), CountTurns(jaso, &tagKAVPOINTB::y)};
}

tagKAVRECT PREP_GetBoundingRectangleB(const tagKAVPOINTB* points, int from, int to) {
  // An empty range leaves this as it is, with left beyond right.
  tagKAVRECT box = {32767, 32767, 0, 0};
  for (int i = from; i < to; ++i) {
    const tagKAVPOINT p = Widen(points[i]);
    box = {std::min(box.nTop, p.y), std::min(box.nLeft, p.x), std::max(box.nRight, p.x), std::max(box.nBottom, p.y)};
  }
  return box;
}

int PREP_GetMiddlePoint(const tagKAVPOINT* points, int a, int b) {
  const int64_t dx = points[b].x - points[a].x;
  const int64_t dy = points[b].y - points[a].y;
  int64_t farthest = -1;
  int middle = 0;
  for (int i = a + 1; i < b; ++i) {
    // The distance from the line times the line's length. Raw ink can pass 32 bits here.
    const int64_t offset = std::abs((points[i].x - points[a].x) * dy - (points[i].y - points[a].y) * dx);
    if (offset > farthest) {
      farthest = offset;
      middle = i;
    }
  }
  // Asks for a distance of at least 17 percent of the line's length. Over a line of 100, a point
  // 20 off gives 200000 >= 170000 and is taken, one 16 off isn't. Without a point between, -1
  // fails the test.
  return farthest * 100 >= 17 * (dx * dx + dy * dy) ? middle : 0;
}

}  // namespace umber
