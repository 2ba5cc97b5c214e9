/*
 * Reads, edits, selects, reorders and hit tests the strokes of an ink document, which lie in
 * content_.strokes from bottom to top. Strokes are addressed by position, so an index is good
 * until the next removal, reordering or sort. An index without a stroke gives a neutral result
 * such as 0 or false. Changes to width, colour and shape hand the old state to the undo record
 * first, while the selection and the recognizable flag go without one.
 */
#include "cursive/inkdata.h"

#include <algorithm>
#include <cmath>

#include "cursive/geometry.h"

namespace cursive {

CInkData::CInkData() = default;
CInkData::~CInkData() = default;

// Copies strokes but neither texts nor images, and records no undo. The copies are complete before
// the old strokes go, so a document can be copied onto itself.
void CInkData::CopyData(const CInkData& source) {
  ElementArray<CVStroke> strokes;
  for (const auto& stroke : source.content_.strokes) strokes.Add(std::make_unique<CVStroke>(*stroke));
  content_.strokes = std::move(strokes);
}

// Reading.

int CInkData::HasStrokes(bool selectedOnly) const {
  if (!selectedOnly) return StrokesTotal();
  return static_cast<int>(std::count_if(content_.strokes.begin(), content_.strokes.end(),
                                        [](const auto& stroke) { return stroke->Is(CVStroke::kSelected); }));
}

int CInkData::GetStrokePointCnt(int index) const {
  const CVStroke* stroke = GetStroke(index);
  return stroke == nullptr ? 0 : stroke->Shape().GetSize();
}

POINTS CInkData::GetFirstPoint(int index) const {
  if (GetStrokePointCnt(index) == 0) return {0, 0};
  const CVPoint& point = GetStroke(index)->Shape()[0];
  return {point.x, point.y};
}

POINTS CInkData::GetLastPoint(int index) const {
  const int count = GetStrokePointCnt(index);
  if (count == 0) return {0, 0};
  const CVPoint& point = GetStroke(index)->Shape()[count - 1];
  return {point.x, point.y};
}

// Detects a nearly level stroke drawn from right to left: the ends lie at least 40 apart, x never
// grows on the way and the whole height is at most 15. From (100, 10) over (70, 14) to (50, 12)
// the length is 50 and the height 4, so the result is true. length is written before the points
// between are looked at, so use it only when the result is true.
bool CInkData::GetStrokeType(int index, int& length) const {
  constexpr float kMinLength = 40, kMaxHeight = 15;
  if (GetStrokePointCnt(index) < 2) return false;
  const CVArray<CVPoint>& shape = GetStroke(index)->Shape();
  const CVPoint& first = shape[0];
  const CVPoint& last = shape[shape.GetSize() - 1];
  if (!(first.x - last.x >= kMinLength && std::fabs(first.y - last.y) < kMaxHeight)) return false;

  length = ToInt(first.x - last.x);
  float top = first.y, bottom = first.y, x = first.x;
  for (const CVPoint& point : shape) {
    if (point.x > x) return false;
    x = point.x;
    top = std::min(top, point.y);
    bottom = std::max(bottom, point.y);
  }
  return bottom - top <= kMaxHeight;
}

// Changing strokes.

int CInkData::AddNewStroke(int width, uint32_t colour, uint32_t flags) {
  auto stroke = std::make_unique<CVStroke>(width, colour);
  if (flags != 0xFFFFFFFF) stroke->flags = flags;
  // The number is read here because the next line moves the stroke away. An added stroke has no
  // former state, so its entry keeps null.
  if (CUndoData* record = Recording(kStrokesAdded)) record->strokes.push_back({stroke->number, 0, nullptr});
  return content_.strokes.Add(std::move(stroke));
}

void CInkData::SetStroke(int index, int width, uint32_t colour) {
  CVStroke* stroke = GetStroke(index);
  if (stroke == nullptr) return;
  KeepColour(*stroke);
  stroke->width = width;
  stroke->colour = colour;
}

int CInkData::SetStrokeWidth(int index, int width) {
  const CVStroke* stroke = GetStroke(index);
  if (stroke == nullptr) return 0;
  SetStroke(index, width, stroke->colour);
  return width;
}

uint32_t CInkData::SetStrokeColor(int index, uint32_t colour) {
  const CVStroke* stroke = GetStroke(index);
  if (stroke == nullptr) return 0;
  SetStroke(index, stroke->width, colour);
  return colour;
}

void CInkData::SetSelWidth(int width) {
  // One recording around the loop gathers the strokes it changes into a single undo step.
  RecordUndo(kStrokesColoured);
  for (int i = 0; i < StrokesTotal(); ++i) {
    if (IsStrokeSelected(i)) SetStrokeWidth(i, width);
  }
  StopRecordingUndo();
}

void CInkData::SetSelColor(uint32_t colour) {
  RecordUndo(kStrokesColoured);
  for (int i = 0; i < StrokesTotal(); ++i) {
    if (IsStrokeSelected(i)) SetStrokeColor(i, colour);
  }
  StopRecordingUndo();
}

void CInkData::SetStrokeRecognizable(int index, bool on) {
  if (CVStroke* stroke = GetStroke(index)) stroke->Set(CVStroke::kRecognizable, on);
}

void CInkData::SetStrokesRecognizable(bool on, bool selectedOnly) {
  for (const auto& stroke : content_.strokes) {
    if (!selectedOnly || stroke->Is(CVStroke::kSelected)) stroke->Set(CVStroke::kRecognizable, on);
  }
}

bool CInkData::IsStrokeRecognizable(int index) const {
  const CVStroke* stroke = GetStroke(index);
  return stroke != nullptr && stroke->Is(CVStroke::kRecognizable);
}

bool CInkData::MoveStroke(int index, float dx, float dy, RECT* rect) {
  CVStroke* stroke = GetStroke(index);
  RECT before, after;
  if (!CalcStrokeRect(stroke, &before, true) || !std::isfinite(dx) || !std::isfinite(dy)) return false;
  KeepShape(*stroke);
  stroke->Move(dx, dy);
  CalcStrokeRect(stroke, &after, true);
  if (rect != nullptr) *rect = Union(before, after);
  return true;
}

bool CInkData::ResizeStroke(int index, float x0, float y0, float dsx, float dsy, RECT* rect) {
  CVStroke* stroke = GetStroke(index);
  RECT before, after;
  // Adding as double can't overflow for finite floats, so the sum is finite exactly when the four
  // values are.
  if (!CalcStrokeRect(stroke, &before, true) || !std::isfinite(double{x0} + y0 + dsx + dsy)) return false;
  KeepShape(*stroke);
  stroke->SetScaledPoints(x0, y0, dsx, dsy, false, nullptr);
  CalcStrokeRect(stroke, &after, true);
  if (rect != nullptr) {
    // For a pen width of 1 the margin is 2 * (1 + 1) = 4 on each side: boxes united to 98..122
    // across are reported as 94..126.
    const float margin = 2 * (static_cast<float>(stroke->width) + 1);
    *rect = Union(before, after);
    *rect = {rect->left - margin, rect->top - margin, rect->right + margin, rect->bottom + margin};
  }
  return true;
}

bool CInkData::SaveScaledStroke(int index) {
  CVStroke* stroke = GetStroke(index);
  return stroke != nullptr && stroke->StoreScaledPoints() > 0;
}

bool CInkData::ResetScaledStroke(int index) {
  CVStroke* stroke = GetStroke(index);
  return stroke != nullptr && stroke->RevertToOriginal();
}

void CInkData::RemoveStroke(int index) {
  if (GetStroke(index) == nullptr) return;
  if (CUndoData* record = Recording(kStrokesDeleted)) {
    // The entry is in place before the stroke leaves the array, so if push_back throws, the stroke
    // is still in the document. index is the position at this moment, after earlier removals.
    record->strokes.push_back({GetStroke(index)->number, index, nullptr});
    record->strokes.back().kept = content_.strokes.RemoveAt(index);
  } else {
    content_.strokes.RemoveAt(index);
  }
}

bool CInkData::RemoveSelected(bool all) {
  auto record = std::make_unique<CUndoData>(kStrokesDeleted);
  record->strokes = TakeOut(content_.strokes, HasStrokes(!all),
                            [all](const CVStroke& s) { return all || s.Is(CVStroke::kSelected); });
  return Record(std::move(record));
}

void CInkData::ChangeZOrder(int mode, bool toStart) {
  if (mode != 0) return;
  const bool moved = HasStrokes(true) > 0;
  // Both groups keep their inner order. With 10 and 40 selected, 30 10 40 20 becomes 30 20 10 40
  // for toStart false, and 10 40 30 20 for true.
  std::stable_partition(content_.strokes.begin(), content_.strokes.end(),
                        [toStart](const auto& stroke) { return stroke->Is(CVStroke::kSelected) == toStart; });
  if (toStart) {
    for (const auto& image : content_.images) {
      if (image->zOrder >= StrokesTotal()) image->zOrder = StrokesTotal() - 1;
    }
  }
  if (moved) StopRecordingUndo();
}

void CInkData::SortStrokes() {
  struct Entry {
    RECT box;
    int slack;  // strokes that overlap by this much count as level
    std::unique_ptr<CVStroke> stroke;
  };
  // Decides whether a belongs after b when going from left to right. With boxes 80 wide, slack is
  // 10 each: a left edge at 115 isn't behind one at 100, since 105 > 110 fails, but one at 125 is.
  const auto isBehind = [](const Entry& a, const Entry& b) {
    const RECT &p = a.box, &q = b.box;
    return (p.left - a.slack > q.left + b.slack && p.right > q.right) ||
           (p.left == q.left && p.right - a.slack > q.right + b.slack);
  };
  std::vector<Entry> entries;
  entries.reserve(StrokesTotal());
  // Empty ones stay at the end.
  const auto end = std::stable_partition(content_.strokes.begin(), content_.strokes.end(),
                                         [](const auto& stroke) { return !stroke->Shape().IsEmpty(); });
  // Moving the strokes out leaves null pointers at the front of the array until the last loop
  // fills the same positions again, so nothing in between may leave early or use content_.strokes.
  for (auto stroke = content_.strokes.begin(); stroke != end; ++stroke) {
    RECT box;
    CalcStrokeRect(stroke->get(), &box, true);
    entries.push_back({box, ToInt(box.right - box.left) / 8, std::move(*stroke)});
  }
  // That isn't an ordering, so the way of sorting matters.
  for (size_t i = 0; i < entries.size(); ++i) {
    for (size_t j = i + 1; j < entries.size(); ++j) {
      // The swap takes effect at once, so later entries are compared with the new one at i.
      // std::sort can't replace these loops, as it needs a strict weak ordering.
      if (isBehind(entries[i], entries[j])) std::swap(entries[i], entries[j]);
    }
  }
  for (size_t i = 0; i < entries.size(); ++i) content_.strokes[i] = std::move(entries[i].stroke);
}

// Selection and hit tests.

int CInkData::SelectStroke(int index, bool on) {
  CVStroke* stroke = GetStroke(index);
  if (stroke == nullptr) return 0;
  stroke->Set(CVStroke::kSelected, on);
  // Deselecting stores the scaled points as well, unlike SelectAllStrokes(false).
  return stroke->StoreScaledPoints();
}

bool CInkData::SelectAllStrokes(bool on) {
  bool changed = false;
  for (const auto& stroke : content_.strokes) {
    if (on) stroke->StoreScaledPoints();
    changed |= stroke->Is(CVStroke::kSelected) != on;
    stroke->Set(CVStroke::kSelected, on);
  }
  return changed;
}

int CInkData::SelectStrokesInRect(const RECT& rect) {
  SelectAllStrokes(false);
  int count = 0;
  for (int i = 0; i < StrokesTotal(); ++i) {
    if (!IsStrokeInRect(i, rect)) continue;
    SelectStroke(i, true);
    ++count;
  }
  return count;
}

bool CInkData::IsStrokeSelected(int index) const {
  const CVStroke* stroke = GetStroke(index);
  return stroke != nullptr && stroke->Is(CVStroke::kSelected);
}

bool CInkData::IsStrokeInRect(int index, const RECT& rect) const {
  const int count = GetStrokePointCnt(index);
  for (int i = 0; i < count; ++i) {
    const CVArray<CVPoint>& shape = GetStroke(index)->Shape();
    // For i = 0 both ends are the same point, so that a stroke of one point can be hit too.
    if (Crosses(shape[std::max(i - 1, 0)], shape[i], rect)) return true;
  }
  return false;
}

int CInkData::IsPointNearStroke(POINTS point) const {
  constexpr double kDistance = 12;
  // Goes from the top down, so the uppermost stroke in reach wins, not the nearest. Distance is
  // measured to the points and not to the lines between: (50, 0) misses a stroke from (0, 0) to
  // (100, 0).
  for (int i = StrokesTotal() - 1; i >= 0; --i) {
    for (const CVPoint& p : GetStroke(i)->Shape()) {
      const double dx = double{p.x} - point.x, dy = double{p.y} - point.y;
      if (dx * dx + dy * dy < kDistance * kDistance) return i;
    }
  }
  return -1;
}

bool CInkData::CalcTraceRect(RECT* rect, bool selectedOnly) const {
  bool found = false;
  *rect = {};
  for (const auto& stroke : content_.strokes) {
    RECT box;
    // The first box is taken as it is; a union with the zeroed rect would stretch the result to
    // the origin.
    if ((selectedOnly && !stroke->Is(CVStroke::kSelected)) || !CalcStrokeRect(stroke.get(), &box, true)) continue;
    *rect = found ? Union(*rect, box) : box;
    found = true;
  }
  return found;
}

}  // namespace cursive
