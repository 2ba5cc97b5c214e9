/*
 * Gathers pen entries in ink_ and does the work of a recognition on a copy of them.
 * CopyRecognizeInk takes the copy, EraseInk thins it, LineSegment or SplitFewStrokes cuts it into
 * lines_, and GetRecognizeInk and CopyInk read the result; that is also the order of the calls. A
 * new copy drops the lines, because they were cut from the earlier one.
 */
#include "hwr/context/inkobject.h"

#include <algorithm>

#include "hwr/arrangestroke/linesegmentation.h"
#include "hwr/erasestroke/erasestroke.h"
#include "porting/library/debug.h"

namespace kavrin::hwr {

namespace {

// Leaves out the third value, so a point repeated with another erase thickness is still a repeat.
// Two marks differ when their attributes do.
bool SamePosition(const Point& a, const Point& b) { return a.x == b.x && a.y == b.y; }

}  // namespace

InkObject::InkObject(const Trace& trace) {
  // Room for the whole trace comes first, so the ink isn't cut short halfway; without it the ink
  // stays empty.
  if (!ink_.Reserve(trace.size())) return;
  for (const Point& p : trace) {
    if (!Trace::IsMark(p) || p.y != 0) ink_.PushBack(p);
  }
}

Result InkObject::AddPoint(int32_t x, int32_t y, Type type) {
  if (x == Trace::kAttribMark) return KAVRIN_FAIL(kOutOfRange);
  // Tested before adding, so the ink can reach 30001 entries.
  if (ink_.size() > kMaxEntries) {
    KAVRIN_LOG(kWarning, "Too many points\n");
    return kSuccess;
  }
  Point point{0, 0, 0};
  if (type == kWriting) point = {x, y, 0};
  if (type == kErase) point = {x, y, erase_thickness};
  // One failed PushBack keeps complete_ false until Clear, and CopyRecognizeInk then yields
  // nothing rather than ink with a gap.
  if (ink_.empty() || !SamePosition(ink_.back(), point)) complete_ &= ink_.PushBack(point);
  return kSuccess;
}

void InkObject::EndStroke(Type type) {
  if (ink_.empty()) {
    KAVRIN_LOG(kWarning, "Ink Empty\n");
    return;
  }
  if (ink_.size() > kMaxEntries) {
    KAVRIN_LOG(kWarning, "Too many points\n");
    return;
  }
  // A type other than these two leaves 0,0,0, which is an ordinary point and no mark.
  Point mark{0, 0, 0};
  if (type == kWriting) mark = Trace::Mark(Trace::kEndStroke);
  if (type == kErase) mark = Trace::Mark(Trace::kEndErase);
  if (SamePosition(ink_.back(), mark)) {
    KAVRIN_LOG(kWarning, "Duplicated End Mark Point\n");
    return;
  }
  complete_ &= ink_.PushBack(mark);
}

uint32_t InkObject::GetStrokeSize() const { return ink_.CountStrokes(); }

void InkObject::CopyRecognizeInk() {
  recognize_ink_.Clear();
  lines_.Clear();
  if (ink_.empty()) {
    KAVRIN_LOG(kDebug, "Ink is empty\n");
    return;
  }
  // The room for a last mark comes first, so that the copy is whole or empty.
  if (!complete_ || !recognize_ink_.Reserve(size_t{ink_.size()} + 1)) return;
  recognize_ink_.Append(ink_);
  if (!Trace::IsMark(ink_.back())) recognize_ink_.PushBack(Trace::Mark(Trace::kEndStroke));
}

void InkObject::EraseInk() {
  const auto ends_erasing = [](const Point& p) { return Trace::IsMark(p) && p.y == Trace::kEndErase; };
  if (std::none_of(recognize_ink_.begin(), recognize_ink_.end(), ends_erasing)) return;
  Trace kept;
  // What it answers tells whether there was something to rub out.
  (void)EraseStroke().Run(recognize_ink_, kept);
  recognize_ink_.Swap(kept);
}

Result InkObject::LineSegment(LineForm form) {
  if (recognize_ink_.empty()) {
    KAVRIN_LOG(kError, "Recognizing Ink Empty...\n");
    return kFailed;
  }
  lines_.Clear();
  // A failure here is still kSuccess to the caller: without lines, GetRecognizeInk hands out the
  // whole ink.
  if (LineSegmentation().Run(recognize_ink_, lines_, form) != 0) {
    KAVRIN_LOG(kError, "Line segmentation is failed...\n");
    lines_.Clear();
  }
  return kSuccess;
}

bool InkObject::SplitFewStrokes() {
  // A local array, so that a failed attempt leaves the earlier lines as they are.
  MutableArray<Trace> lines;
  if (LineSegmentation().RunFewStrokes(recognize_ink_, lines) != 0) return false;
  lines_.Swap(lines);
  return true;
}

// The reference leads into this object, so a caller can rearrange the trace in place; the next
// copy or split replaces it.
Trace& InkObject::GetRecognizeInk(int32_t line) {
  KAVRIN_LOG(kDebug, "Stroke Size %d, Line %d\n", recognize_ink_.CountStrokes(), line);
  if (line < 0 || lines_.empty()) return recognize_ink_;
  return lines_[std::min<uint32_t>(line, lines_.size() - 1)];
}

InkObject* InkObject::CopyInk(int32_t start, int32_t end, int32_t line) {
  const Trace& trace = GetRecognizeInk(line);
  if (trace.empty()) return nullptr;
  const ConstSegment strokes(trace, Trace::kAnyMark);
  // The first two tests settle that end isn't negative before it is cast to unsigned.
  if (start < 0 || start > end || static_cast<uint32_t>(end) >= strokes.size()) {
    (void)KAVRIN_FAIL(kInvalidArgument);
    return nullptr;
  }
  Trace copy;
  // Each stroke with the entry that closes it.
  if (!copy.Append(strokes[start].begin(), strokes[end].end() + 1)) return nullptr;
  return new InkObject(copy);
}

}  // namespace kavrin::hwr
