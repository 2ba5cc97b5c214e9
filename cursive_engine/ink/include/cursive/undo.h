#pragma once

#include <cstdint>
#include <memory>
#include <unordered_set>
#include <utility>
#include <vector>

#include "cursive/objects.h"
#include "cursive/stroke.h"

namespace cursive {

template <typename T>
using ElementArray = CVArray<std::unique_ptr<T>>;

// What a document holds.
struct InkContent {
  ElementArray<CVStroke> strokes;
  ElementArray<CTextObject> texts;
  ElementArray<CImageObject> images;

  bool IsEmpty() const { return strokes.IsEmpty() && texts.IsEmpty() && images.IsEmpty(); }
};

// Kinds of changes. Moved texts and images can't be redone.
enum UndoType {
  kStrokesDeleted = 1,
  kStrokesAdded = 2,
  kStrokesReshaped = 4,
  kStrokesColoured = 8,  // or their width changed
  kTextsChanged = 16,
  kTextsDeleted = 32,
  kTextsAdded = 64,
  kTextMoved = 128,
  kImagesChanged = 256,
  kImageMoved = 512,
  kImagesAdded = 1024,
  kImagesDeleted = 2048
};

// An element that a step of the history names, and what the step keeps of it: the element itself if it was deleted, a
// copy of its earlier state if it was changed, nothing if it was added.
template <typename T>
struct UndoElement {
  uint64_t number;
  int index;  // where a deleted one belongs
  std::unique_ptr<T> kept;
};

// Takes out the elements for which `goes` holds, `count` at most, and keeps them with their indexes.
template <typename T, typename Goes>
std::vector<UndoElement<T>> TakeOut(ElementArray<T>& elements, int count, Goes goes) {
  std::vector<UndoElement<T>> taken;
  taken.reserve(count);
  int kept = 0;
  for (int i = 0; i < elements.GetSize(); ++i) {
    if (goes(*elements[i])) {
      taken.push_back({elements[i]->number, i, std::move(elements[i])});
    } else if (kept++ != i) {
      elements[kept - 1] = std::move(elements[i]);
    }
  }
  elements.SetSize(kept);
  return taken;
}

// One step of a history.
struct CUndoData {
  explicit CUndoData(int type) : type(type) {}
  bool IsEmpty() const { return strokes.empty() && texts.empty() && images.empty(); }
  // While changes are recorded: an element is kept before the first one only.
  bool IsFirstChange(uint64_t number) { return changed.insert(number).second; }

  int type;
  std::vector<UndoElement<CVStroke>> strokes;
  std::vector<UndoElement<CTextObject>> texts;
  std::vector<UndoElement<CImageObject>> images;
  std::unordered_set<uint64_t> changed;
};

// A history of changes, the oldest of which go when it is full. Elements are named by their numbers; those that are
// gone from the document are passed over.
class CUndoAction {
 public:
  void Add(std::unique_ptr<CUndoData> record);
  // Takes the last step back and adds its reverse to the other history. False if there is none.
  bool DoUndo(InkContent& content, CUndoAction* opposite);

  bool CanUndo() const { return !records_.empty(); }
  const CUndoData* Last() const { return records_.empty() ? nullptr : records_.back().get(); }
  void RemoveLastUndo() {
    if (CanUndo()) records_.pop_back();
  }
  void FreeAll() { records_.clear(); }
  // 1 to 100; less than 1 means 10.
  void SetUndoLevel(int levels);

  // Notes how to find again the elements that this history names ...
  void Detach(const InkContent& content);
  // ... and gives their numbers to those of another document.
  void Attach(InkContent& content);

 private:
  using Trace = std::vector<std::pair<int32_t, int32_t>>;
  struct StrokeNote {
    uint64_t number;
    Trace trace;
    int place;  // among strokes with the same trace
  };

  void DropOldest();

  int levels_ = 10;
  std::vector<std::unique_ptr<CUndoData>> records_;  // the oldest first
  std::vector<StrokeNote> strokes_;
  std::vector<std::pair<uint64_t, int>> texts_;
  std::vector<std::pair<uint64_t, int>> images_;
};

}  // namespace cursive
