#pragma once

#include <atomic>
#include <mutex>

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

  // Refused and repeated positions are logged and change nothing.
  void AddPoint(int32_t x, int32_t y, Type type);
  void AddPoint(int32_t x, int32_t y) { AddPoint(x, y, type); }
  void EndStroke(Type type);
  void EndStroke() { EndStroke(type); }
  void Clear() { ink_.Clear(); }

  // Ends of writing strokes.
  uint32_t GetStrokeSize() const;
  // Entries, marks included.
  uint32_t GetPointSize() const { return ink_.size(); }
  const Trace& GetInk() const { return ink_; }
  bool Empty() const { return ink_.empty(); }

  // Makes the recognition ink a copy of the ink that ends with a mark.
  void CopyRecognizeInk();

  // Removes the strokes that erase strokes rubbed out of the recognition ink.
  Result EraseRecognizeInk();
  // Splits the recognition ink into lines; answers how many there are.
  uint32_t SplitLines();

  // The trace to recognise: a line of the last split, or the whole recognition ink for a negative line or without a
  // split. Beyond the last line: the last one.
  Trace& GetRecognizeInk(int32_t line);

  // A new ink of the strokes start to end of a line, owned by the caller; null when there are no such strokes.
  InkObject* CopyInk(int32_t start, int32_t end, int32_t line);

  // Guards the ink between a change and the snapshot. Held for moments only.
  std::mutex& mutex() const { return mutex_; }

  Type type = kWriting;
  int32_t erase_thickness = 1;
  // Raised while a recognition takes its snapshot.
  std::atomic<bool> busy = false;

 private:
  mutable std::mutex mutex_;
  MutableArray<Trace> lines_;
  Trace ink_;
  Trace recognize_ink_;
};

}  // namespace kavrin::hwr
