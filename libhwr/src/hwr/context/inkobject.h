#pragma once

#include <atomic>
#include <mutex>

#include "hwr/arrangestroke/findlines.h"
#include "hwr/trace.h"

namespace kavrin::hwr {

// The ink handle of the C interface. The caller adds points and ends strokes; a recognition works on a snapshot of
// them, the recognition ink, and may split that into lines.
class InkObject : public BuiltinBase {
 public:
  enum Type : int32_t { kWriting = 0, kErase = 1 };

  // An ink takes no entry once it holds more than this, marks included.
  static constexpr uint32_t kMaxEntries = 30000;

  InkObject() = default;
  // An ink of the trace's entries, without marks that have no attribute.
  explicit InkObject(const Trace& trace);

  // 4 for an x that would read as a pen-up mark. A repeated position, and a point or stroke end that the ink has no
  // room for, change nothing and answer 0.
  Result AddPoint(int32_t x, int32_t y, Type type);
  Result AddPoint(int32_t x, int32_t y) { return AddPoint(x, y, type); }
  void EndStroke(Type type);
  void EndStroke() { EndStroke(type); }
  void Clear() {
    ink_.Clear();
    complete_ = true;
  }

  // Ends of writing strokes.
  uint32_t GetStrokeSize() const;
  // Entries, marks included.
  uint32_t GetPointSize() const { return ink_.size(); }
  const Trace& GetInk() const { return ink_; }
  bool Empty() const { return ink_.empty(); }

  // Makes the recognition ink a copy of the ink that ends with a mark; empty without memory, now or for any entry since
  // the last Clear. It has no lines yet.
  void CopyRecognizeInk();
  // Removes erase strokes, and what they rubbed out, from the recognition ink; all of it without memory.
  void EraseInk();

  // Splits the recognition ink into lines. 1 when it is empty. Ink that can't be split gives no lines and 0.
  Result LineSegment(LineForm form = kLeftToRight);
  // Few strokes are one line. When they can't be read as one, this splits them after all; false when it finds no second
  // line.
  bool SplitFewStrokes();
  uint32_t GetLineSize() const { return lines_.size(); }

  // The trace to recognise: a line of the last split, or the whole recognition ink for a negative line or without a
  // split. Beyond the last line: the last one.
  Trace& GetRecognizeInk(int32_t line);

  // A new ink of the strokes start to end of a line, owned by the caller; null when there are no such strokes.
  InkObject* CopyInk(int32_t start, int32_t end, int32_t line);

  // Guards the ink between a change and the snapshot. Whoever adds, clears or copies on a thread of its own holds it
  // around the call; the functions here don't take it.
  std::mutex& mutex() const { return mutex_; }

  Type type = kWriting;
  int32_t erase_thickness = 1;
  // Raised while a recognition takes its snapshot.
  std::atomic<bool> busy = false;

 private:
  mutable std::mutex mutex_;
  MutableArray<Trace> lines_;
  Trace ink_;
  bool complete_ = true;  // no entry has been lost for want of memory
  Trace recognize_ink_;
};

}  // namespace kavrin::hwr
