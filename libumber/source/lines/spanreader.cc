/*
 * Turns a run of strokes into features and compares these with the templates, keeping what can be
 * used again. A stroke is resampled when a span first needs it, relative to its own box, so that
 * the result fits every span it is part of. The features of the last span are kept as well, for
 * another mode. All work goes through the shared engine state, so each read replaces what the one
 * before left there.
 */
#include "lines/spanreader.h"

#include <cstdlib>

#include "common/blockmeasures.h"
#include "common/candidates.h"
#include "common/charclass.h"
#include "common/efeature.h"
#include "common/geometry.h"
#include "common/kavpen.h"
#include "common/resample.h"
#include "common/state.h"
#include "lines/helpers.h"

namespace umber {

SpanReader::SpanReader(const tagKAVINK& ink) : ink_(ink) {
  WORD_CharSizeEstimation(ink, boxes_, &width_, &height_);
  // The strokes have no initial values; without this, MakeFeatures could take leftover memory for
  // resampled points.
  for (int i = 0; i < ink.nStrokes; ++i) strokes_[i].is_resampled = false;
}

tagKAVRECT SpanReader::Box(int first, int end) const {
  tagKAVRECT box = boxes_[first];
  for (int i = first + 1; i < end; ++i) {
    const tagKAVRECT& other = boxes_[i];
    box = box.Union(other);
  }
  return box;
}

bool SpanReader::Read(const tagKAVRC& rc, int first, int end, tagKAVRESULT& result) {
  ClearCandidates(result);
  if (!MakeFeatures(rc, first, end) || !Ink2InkC2(ink_, first, end, engine._udInkC)) return false;
  RecognizeFeatures(rc, engine._udInkC, result);
  if (AreTwoStems(first, end)) {
    // Goes backwards so that a removal doesn't move candidates still to be checked. Signs stay; if
    // there are none, the read fails.
    for (int i = result.nCand - 1; i >= 0; --i) {
      const char16_t code = result.udCandList[i].unCode;
      if (IsAlphaMode(code) || IsNumericMode(code)) RemoveOneCand(result, i);
    }
  }
  if (end - first == 2 && boxes_[first].nRight <= boxes_[first + 1].nLeft) {
    // Few write a w so, and many "oo" and "ou".
    constexpr int32_t kCost = 100;
    for (int i = 0; i < result.nCand; ++i) {
      if (IsAmong(u"wW", result.udCandList[i].unCode)) result.udCandList[i].nDist += kCost;
    }
    // The added cost may put a w behind others: at 30 it becomes 130 and must follow an o at 60.
    kavSortCandidate(result.udCandList, result.nCand);
  }
  return result.nCand > 0;
}

// Templates would take "ll" for a V, whose strokes meet below, or for an O.
bool SpanReader::AreTwoStems(int first, int end) const {
  if (end - first != 2) return false;
  const tagKAVRECT& a = boxes_[first];
  const tagKAVRECT& b = boxes_[first + 1];
  const int height = std::max(a.Height(), b.Height());
  if (a.Height() < 3 * a.Width() || b.Height() < 3 * b.Width() || 2 * std::min(a.Height(), b.Height()) < height)
    return false;
  // The x of the upper end and of the lower end, whichever way the stroke was drawn.
  const auto ends = [this](int stroke) {
    const tagKAVPOINT& start = ink_.udPoints[ink_.unStrokeEnd[stroke]];
    const tagKAVPOINT& last = ink_.udPoints[ink_.unStrokeEnd[stroke + 1] - 1];
    return start.y < last.y ? std::pair(start.x, last.x) : std::pair(last.x, start.x);
  };
  const auto [a_top, a_bottom] = ends(first);
  const auto [b_top, b_bottom] = ends(first + 1);
  const int above = b_top - a_top;
  const int below = b_bottom - a_bottom;
  // The stems must keep their sides and stay apart at both ends. With a height of 100, distances
  // of 30 above and 20 below pass (400 > 100), but 30 and 4 don't (80), as in a V. Crossing
  // strokes have different signs.
  return (above > 0) == (below > 0) && 20 * std::min(std::abs(above), std::abs(below)) > height;
}

bool SpanReader::MakeFeatures(const tagKAVRC& rc, int first, int end) {
  const int strokes = end - first;
  // Must come before any copying: fet_ has room for just so many strokes.
  if (strokes > kMaxCharacterStrokes || ink_.unStrokeEnd[end] - ink_.unStrokeEnd[first] > kMaxCharacterPoints) {
    return false;
  }
  engData& data = engine._cvtData;
  const tagKAVRECT box = Box(first, end);
  SetBox(data, box);
  if (!IsPossibleShape(rc.nRecogMode, data)) return false;

  int dots = 0;
  for (int i = first; i < end; ++i) {
    if (!strokes_[i].is_resampled) Resample(i);
    dots += strokes_[i].is_dot;
  }
  if (dots == strokes && (rc.nRecogMode & kLetterModes) != 0 && (rc.nRecogMode & kSymbolModes) == 0) return false;

  // Again, because Resample uses the same engine data for its single stroke.
  SetBox(data, box);
  data.ucStrokes = static_cast<uint8_t>(strokes);
  // Only the features are independent of the mode; the checks above depend on it and are made each
  // time. At first both ends are 0, which matches no span with strokes.
  const bool is_known = first == first_ && end == end_;
  for (int i = 0; i < strokes; ++i) {
    const Stroke& from = strokes_[first + i];
    const tagKAVRECT& own = boxes_[first + i];
    engStroke& to = data.udStroke[i];
    SetBox(to, own);
    to.unPoints = kFeaturePoints;
    std::copy_n(from.sources, kFeaturePoints / 2, to.udPoints + kSourceIndexes);
    if (is_known) {
      std::transform(fet_[i].ucPoints, fet_[i].ucPoints + kFeaturePoints, to.udPoints, Widen);
      continue;
    }
    // From the stroke's box to that of the span: with left edges at 40 and 25, each x grows by 15.
    const int x = own.nLeft - box.nLeft;
    const int y = own.nTop - box.nTop;
    std::transform(from.points, from.points + kFeaturePoints, to.udPoints, [x, y](const tagKAVPOINT& p) {
      return tagKAVPOINT{static_cast<int16_t>(p.x + x), static_cast<int16_t>(p.y + y)};
    });
  }
  if (!is_known) {
    GetFeatureOfSimpleLine(data, fet_);
    // Set only here, together with fet_, so a span refused above leaves the kept features valid.
    first_ = first;
    end_ = end;
  }
  std::copy_n(fet_, strokes, engine._pFet);
  return true;
}

void SpanReader::Resample(int stroke) {
  Stroke& out = strokes_[stroke];
  const tagKAVRECT& box = boxes_[stroke];
  engData& data = engine._cvtData;  // whatever it holds is about to be replaced
  engStroke& work = data.udStroke[0];
  const tagKAVPOINT* points = ink_.udPoints + ink_.unStrokeEnd[stroke];
  data.ucStrokes = 1;
  work.unPoints = static_cast<uint16_t>(ink_.unStrokeEnd[stroke + 1] - ink_.unStrokeEnd[stroke]);
  SetBox(work, box);
  std::transform(points, points + work.unPoints, work.udPoints, [&box](const tagKAVPOINT& p) {
    return tagKAVPOINT{static_cast<int16_t>(p.x - box.nLeft), static_cast<int16_t>(p.y - box.nTop)};
  });
  // Has to look at the points as written, before newSimplyLine replaces them.
  out.is_dot = IsDotStroke(work);
  newSimplyLine(data);
  std::copy_n(work.udPoints, kFeaturePoints, out.points);
  std::copy_n(work.udPoints + kSourceIndexes, kFeaturePoints / 2, out.sources);
  out.is_resampled = true;
}

}  // namespace umber
