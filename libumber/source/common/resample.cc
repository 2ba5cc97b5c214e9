#include "common/resample.h"

#include "common/bounds.h"
#include "common/geometry.h"

// A stroke is walked from output to output: what is left of it is shared evenly among the outputs that are left, and
// the next one is placed a share further. A sharp corner on the way there becomes an output itself. Lengths are in
// tenths.
namespace umber {
namespace {

constexpr int kMaxStrokePoints = kSourceIndexes;
constexpr int kSharpTurn = 76;  // degrees

int32_t GetLength(const tagKAVPOINT& a, const tagKAVPOINT& b) { return 10 * newGetPointDist(a, b); }

// The first of the sharpest corners between two points; 0 if there is none.
int FindCorner(const tagKAVPOINT* points, int from, int to) {
  int corner = 0;
  int sharpest = kSharpTurn - 1;
  for (int i = from + 1; i < to; ++i) {
    const int turn = std::abs(newGetThreePtAngle(points[i - 1], points[i], points[i + 1]));
    if (turn > sharpest) {
      sharpest = turn;
      corner = i;
    }
  }
  return corner;
}

// Reduces m points to n of them; m isn't less than n. Changes the points. sources receives where each output comes
// from.
void Simplify(tagKAVPOINT* points, int m, int n, tagKAVPOINT* out, uint16_t* sources) {
  int32_t lengths[kMaxStrokePoints];  // from the point before
  for (int i = 1; i < m; ++i) lengths[i] = GetLength(points[i - 1], points[i]);
  out[0] = points[0];
  sources[0] = 0;
  const auto put = [&](int output, const tagKAVPOINT& p, int source) {
    out[output] = p;
    sources[output] = static_cast<uint16_t>(source);
  };

  int last = 0;  // where the latest output comes from
  for (int j = 1; j <= n - 2;) {
    if (last == m - 1) {
      put(j++, points[m - 1], m - 1);
      continue;
    }
    int32_t walked[kMaxStrokePoints];  // from the latest output
    walked[last + 1] = GetLength(points[last], points[last + 1]);
    for (int i = last + 2; i < m; ++i) walked[i] = walked[i - 1] + lengths[i];
    const int32_t share = walked[m - 1] / (n - j);
    int next = last + 1;
    while (walked[next] < share) ++next;

    const int corner = j >= 2 && j <= n - 3 ? FindCorner(points, last, next) : 0;
    if (corner != 0) {
      // A corner close behind the latest output takes its place.
      const int32_t distance = newGetPointDist(points[last], points[corner]);
      if (distance * 20 >= share || newGetPointDist(points[next], points[corner]) <= distance) ++j;
      put(j - 1, points[corner], corner);
      last = corner;
      continue;
    }
    const int32_t excess = walked[next] - share;
    if (excess == 0) {
      last = next;
    } else {
      last = next - 1;
      points[last] = newFindInnerPoint(points[last], points[next], excess / 10);
    }
    put(j++, points[last], last);
  }
  put(n - 1, points[m - 1], m - 1);
}

// The sources of a stroke's points stand behind its points.
void SetSourceIndex(engStroke& stroke, int i, uint16_t source) {
  tagKAVPOINT& pair = stroke.udPoints[kMaxStrokePoints + i / 2];
  (i % 2 == 0 ? pair.x : pair.y) = static_cast<int16_t>(source);
}

void SimplifyStroke(engStroke& stroke, int n, uint16_t* sources) {
  tagKAVPOINT* points = stroke.udPoints;
  int m = stroke.unPoints;
  for (int i = 0; i < m; ++i) points[i] = {std::max<int16_t>(points[i].x, 0), std::max<int16_t>(points[i].y, 0)};
  for (; m < n; ++m) points[m] = m == 0 ? tagKAVPOINT{} : points[m - 1];
  tagKAVPOINT out[kMaxSimplePoints];
  Simplify(points, m, n, out, sources);
  std::copy_n(out, n, points);
  stroke.unPoints = static_cast<uint16_t>(n);
}

struct StrokeSizes {
  tagKAVRECT boxes[kMaxStrokes];
  int of[kMaxStrokes] = {};
  int largest;

  explicit StrokeSizes(const tagKAVINK& ink) {
    for (int s = 0; s < ink.nStrokes; ++s) {
      PREP_GetBoundingRectangle(ink.udPoints, ink.unStrokeEnd[s], ink.unStrokeEnd[s + 1], boxes[s]);
      of[s] = std::max(boxes[s].Width(), boxes[s].Height());
    }
    largest = *std::max_element(of, of + kMaxStrokes);
  }
};

// Whether a stroke is a dot beside another one. Sizes and distances are parts of the largest stroke.
bool IsSlip(const tagKAVINK& ink, const StrokeSizes& sizes, int stroke, int other) {
  constexpr int kSize = 20;
  constexpr int kReach = 6;
  if (kSize * sizes.of[stroke] >= sizes.largest || kSize * sizes.of[other] < sizes.largest) return false;
  const tagKAVPOINT& dot = ink.udPoints[ink.unStrokeEnd[stroke]];
  return std::any_of(ink.udPoints + ink.unStrokeEnd[other], ink.udPoints + ink.unStrokeEnd[other + 1],
                     [&](const tagKAVPOINT& p) { return kReach * newGetPointDist(p, dot) < sizes.largest; });
}

// Whether a stroke stands on the middle of a level line, as the tick of ㅊ does. The next stroke may start there.
bool IsTickOnLine(const tagKAVINK& ink, const StrokeSizes& sizes, int stroke) {
  constexpr int kReach = 8;
  const tagKAVRECT& tick = sizes.boxes[stroke];
  for (int s = 0; s < ink.nStrokes; ++s) {
    const tagKAVRECT& line = sizes.boxes[s];
    const int length = std::abs(ink.udPoints[ink.unStrokeEnd[s]].x - ink.udPoints[ink.unStrokeEnd[s + 1] - 1].x);
    const int from_middle = std::abs(tick.nLeft + tick.nRight - line.nLeft - line.nRight);
    if (length > 2 * std::max(line.Height(), tick.Width()) && 2 * from_middle < length &&
        tick.nTop + tick.nBottom < line.nTop + line.nBottom && kReach * (line.nTop - tick.nBottom) < sizes.largest) {
      return true;
    }
  }
  return false;
}

bool IsSerif(const tagKAVINK& ink, const StrokeSizes& sizes, int stroke, int other) {
  constexpr int kSize = 5;
  constexpr int kReach = 16;
  constexpr int kOther = 3;  // times the serif
  if (kSize * sizes.of[stroke] >= sizes.largest || kSize * sizes.of[other] < sizes.largest ||
      kOther * sizes.of[stroke] >= sizes.of[other]) {
    return false;
  }
  const tagKAVPOINT& start = ink.udPoints[ink.unStrokeEnd[other]];
  const tagKAVPOINT& end = ink.udPoints[ink.unStrokeEnd[other + 1] - 1];
  return std::any_of(ink.udPoints + ink.unStrokeEnd[stroke], ink.udPoints + ink.unStrokeEnd[stroke + 1],
                     [&](const tagKAVPOINT& p) {
                       return kReach * std::min(newGetPointDist(p, start), newGetPointDist(p, end)) < sizes.largest;
                     });
}

void RemoveStrokes(tagKAVINK& ink, bool with_serifs) {
  const StrokeSizes sizes(ink);
  bool removed[kMaxStrokes] = {};
  for (int s = 0; s < ink.nStrokes; ++s) {
    const bool may_be_serif = with_serifs && !IsTickOnLine(ink, sizes, s);
    for (int k = 0; k < ink.nStrokes && !removed[s]; ++k) {
      removed[s] = IsSlip(ink, sizes, s, k) || (may_be_serif && IsSerif(ink, sizes, s, k));
    }
  }
  int strokes = 0;
  int points = 0;
  for (int s = 0, from = 0; s < ink.nStrokes; ++s) {
    const int end = ink.unStrokeEnd[s + 1];
    if (!removed[s]) {
      std::copy(ink.udPoints + from, ink.udPoints + end, ink.udPoints + points);
      points += end - from;
      ink.unStrokeEnd[++strokes] = static_cast<uint16_t>(points);
    }
    from = end;
  }
  ink.nStrokes = strokes;
  ink.nPoints = points;
}

}  // namespace

void newSimplyLine(engData& data) {
  for (int i = 0; i < data.ucStrokes; ++i) {
    uint16_t sources[kFeaturePoints];
    const int last = std::max(data.udStroke[i].unPoints - 1, 0);  // a short stroke was filled up
    SimplifyStroke(data.udStroke[i], kFeaturePoints, sources);
    for (int k = 0; k < kFeaturePoints; ++k) {
      SetSourceIndex(data.udStroke[i], k, static_cast<uint16_t>(std::min<int>(sources[k], last)));
    }
  }
}

int SourceIndex(const engStroke& stroke, int i) {
  const tagKAVPOINT& pair = stroke.udPoints[kMaxStrokePoints + i / 2];
  return i % 2 == 0 ? pair.x : pair.y;
}

void CustomSimplyLine(engData& data, int n) {
  uint16_t sources[kMaxSimplePoints];
  for (int i = 0; i < data.ucStrokes; ++i) SimplifyStroke(data.udStroke[i], n, sources);
}

void RegulateSamplePts(tagKAVPOINTB* points, int n) {
  tagKAVPOINT from[kMaxSimplePoints];
  tagKAVPOINT to[kMaxSimplePoints];
  uint16_t sources[kMaxSimplePoints];
  std::transform(points, points + n, from, Widen);
  Simplify(from, n, n, to, sources);
  for (int i = 0; i < n; ++i) points[i] = {static_cast<uint8_t>(to[i].x), static_cast<uint8_t>(to[i].y)};
}

bool Ink2InkC(tagKAVINKC& compact, const tagKAVINK& ink) {
  if (ink.nPoints > kMaxCompactPoints || ink.nStrokes > kMaxCompactStrokes) return false;
  compact.nStrokes = ink.nStrokes;
  compact.nPoints = ink.nPoints;
  std::copy_n(ink.unStrokeEnd, ink.nStrokes + 1, compact.unStrokeEnd);
  std::copy_n(ink.udPoints, ink.nPoints, compact.udPoints);
  return true;
}

bool Ink2InkC2(const tagKAVINK& ink, int first, int end, tagKAVINKC& compact) {
  if (first < 0 || end > ink.nStrokes || end - first < 1 || end - first > kMaxCompactStrokes) return false;
  const int start = ink.unStrokeEnd[first];
  const int points = ink.unStrokeEnd[end] - start;
  if (points < 1 || points >= kMaxCompactPoints) return false;
  compact.nStrokes = end - first;
  compact.nPoints = points;
  for (int i = 0; i <= end - first; ++i) {
    compact.unStrokeEnd[i] = static_cast<uint16_t>(ink.unStrokeEnd[first + i] - start);
  }
  std::copy_n(ink.udPoints + start, points, compact.udPoints);
  return true;
}

void RemoveSlips(tagKAVINK& ink) { RemoveStrokes(ink, false); }
void RemoveSlipsAndSerifs(tagKAVINK& ink) { RemoveStrokes(ink, true); }

}  // namespace umber
