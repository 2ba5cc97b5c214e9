#include "cursive/inkdata.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "cursive/geometry.h"

namespace cursive {
namespace {

constexpr int kObjectTypes = kTextsChanged | kTextsDeleted | kTextsAdded | kTextMoved | kImagesChanged | kImageMoved |
                             kImagesAdded | kImagesDeleted;

template <typename T>
int IndexOf(const ElementArray<T>& elements, const T* element) {
  for (int i = 0; i < elements.GetSize(); ++i) {
    if (elements[i].get() == element) return i;
  }
  return -1;
}

// An index outside appends. The new object is the old one in another state, also for the undo history.
template <typename T>
int Place(ElementArray<T>& objects, std::unique_ptr<T> object, int index) {
  if (index < 0 || index >= objects.GetSize()) return objects.Add(std::move(object));
  object->number.Inherit(objects[index]->number);
  objects[index] = std::move(object);
  return index;
}

template <typename T>
bool Delete(ElementArray<T>& objects, int index) {
  if (index < 0 || index >= objects.GetSize()) return false;
  objects.RemoveAt(index);
  return true;
}

template <typename T>
T* HitTest(T* object, int index, double x, double y, POINTS point) {
  if (!(x < point.x && point.x < x + object->width && y < point.y && point.y < y + object->height)) return nullptr;
  object->hitTestIndex = index;
  return object;
}

}  // namespace

CInkData::CInkData() = default;
CInkData::~CInkData() = default;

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
  if (!CalcStrokeRect(stroke, &before, true) || !std::isfinite(double{x0} + y0 + dsx + dsy)) return false;
  KeepShape(*stroke);
  stroke->SetScaledPoints(x0, y0, dsx, dsy, false, nullptr);
  CalcStrokeRect(stroke, &after, true);
  if (rect != nullptr) {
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
  for (auto stroke = content_.strokes.begin(); stroke != end; ++stroke) {
    RECT box;
    CalcStrokeRect(stroke->get(), &box, true);
    entries.push_back({box, ToInt(box.right - box.left) / 8, std::move(*stroke)});
  }
  // That isn't an ordering, so the way of sorting matters.
  for (size_t i = 0; i < entries.size(); ++i) {
    for (size_t j = i + 1; j < entries.size(); ++j) {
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
    if (Crosses(shape[std::max(i - 1, 0)], shape[i], rect)) return true;
  }
  return false;
}

int CInkData::IsPointNearStroke(POINTS point) const {
  constexpr double kDistance = 12;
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
    if ((selectedOnly && !stroke->Is(CVStroke::kSelected)) || !CalcStrokeRect(stroke.get(), &box, true)) continue;
    *rect = found ? Union(*rect, box) : box;
    found = true;
  }
  return found;
}

// Texts.

CTextObject* CInkData::AddTextObject(int x, int y, int width, int height, uint32_t valueA, const tagLOGFONTW* font,
                                     const char16_t* text, int index) {
  auto object = std::make_unique<CTextObject>(x, y, width, height, font, text);
  object->valueA = valueA;
  if (const CTextObject* old = GetTextObject(index)) {
    CUndoData* record = Recording(kTextsChanged);
    if (record != nullptr && record->IsFirstChange(old->number)) {
      record->texts.push_back({old->number, index, std::make_unique<CTextObject>(*old)});
    }
  } else if (CUndoData* record = Recording(kTextsAdded)) {
    record->texts.push_back({object->number, 0, nullptr});
  }
  return GetTextObject(Place(content_.texts, std::move(object), index));
}

bool CInkData::DeleteTextObject(int index) { return Delete(content_.texts, index); }

bool CInkData::DeleteAllTextObjects(bool recordUndo) {
  if (TextsTotal() == 0) return false;
  auto record = std::make_unique<CUndoData>(kTextsDeleted);
  for (int i = 0; i < TextsTotal(); ++i) {
    // The copy has no user data: that is the host's to free now.
    const CTextObject& text = *GetTextObject(i);
    record->texts.push_back({text.number, i, std::make_unique<CTextObject>(text)});
  }
  content_.texts.SetSize(0);
  if (recordUndo) Record(std::move(record));
  return true;
}

CTextObject* CInkData::GetTextObject(POINTS point) const {
  for (int i = 0; i < TextsTotal(); ++i) {
    CTextObject* text = GetTextObject(i);
    if (HitTest(text, i, text->x, text->y, point)) return text;
  }
  return nullptr;
}

int CInkData::GetTextObjectIndex(const CTextObject* object) const { return IndexOf(content_.texts, object); }

bool CInkData::SetTextFrame(int index, int x, int y, int width, int height) {
  CTextObject* text = GetTextObject(index);
  if (text != nullptr) text->SetFrame(x, y, width, height);
  return text != nullptr;
}

// Images.

int CInkData::AddImageObject(int x, int y, int width, int height, uint32_t hostValue, int zOrder, void* bytes,
                             uint32_t size, void* userData, int index) {
  CImageObject* old = GetImageObject(index);
  ImageBytes content;
  if (old != nullptr && bytes != nullptr && old->bytes.data() == bytes) {
    content = std::move(old->bytes);
    content.Shrink(size);
  } else {
    content = ImageBytes(bytes, size);
  }
  auto object = std::make_unique<CImageObject>(x, y, width, height, std::move(content), userData);
  object->zOrder = zOrder;
  object->hostValue = hostValue;
  return Place(content_.images, std::move(object), index);
}

CImageObject* CInkData::AddImageObject(int x, int y, int width, int height, const char* path) {
  auto object = std::make_unique<CImageObject>(x, y, path, width, height);
  if (path != nullptr) {
    // An undo step of its own, unless one of added images is being recorded.
    auto step = std::make_unique<CUndoData>(kImagesAdded);
    CUndoData* open = Recording(kImagesAdded);
    (open != nullptr ? open : step.get())->images.push_back({object->number, 0, nullptr});
    Record(std::move(step));
  }
  return GetImageObject(content_.images.Add(std::move(object)));
}

bool CInkData::DeleteImageObject(int index) { return Delete(content_.images, index); }

bool CInkData::DeleteAllImageObjects() {
  const bool any = ImagesTotal() > 0;
  content_.images.SetSize(0);
  return any;
}

CImageObject* CInkData::GetImageObject(POINTS point) const {
  for (int i = ImagesTotal() - 1; i >= 0; --i) {
    CImageObject* image = GetImageObject(i);
    if (HitTest(image, i, image->corners[0].x, image->corners[0].y, point)) return image;
  }
  return nullptr;
}

int CInkData::GetImageObjectIndex(const CImageObject* object) const { return IndexOf(content_.images, object); }

bool CInkData::SetImageFrame(int index, int x, int y, int width, int height) {
  CImageObject* image = GetImageObject(index);
  if (image != nullptr) image->SetFrame(x, y, width, height);
  return image != nullptr;
}

// Undo.

CUndoData* CInkData::Recording(int type) {
  if (recording_ == nullptr) return nullptr;
  // What becomes of a text or an image shows only when it is done.
  if ((recording_->type & kObjectTypes) != 0 && (type & kObjectTypes) != 0 && recording_->IsEmpty()) {
    recording_->type = type;
  }
  return recording_->type == type ? recording_.get() : nullptr;
}

bool CInkData::Record(std::unique_ptr<CUndoData> step) {
  if (step == nullptr || step->IsEmpty()) return false;
  undo_.Add(std::move(step));
  redo_.FreeAll();
  return true;
}

void CInkData::KeepShape(const CVStroke& stroke) {
  CUndoData* record = Recording(kStrokesReshaped);
  if (record == nullptr || !record->IsFirstChange(stroke.number)) return;
  auto kept = std::make_unique<CVStroke>();
  kept->SetShape(stroke.Shape());
  record->strokes.push_back({stroke.number, 0, std::move(kept)});
}

void CInkData::KeepColour(const CVStroke& stroke) {
  CUndoData* record = Recording(kStrokesColoured);
  if (record == nullptr || !record->IsFirstChange(stroke.number)) return;
  record->strokes.push_back({stroke.number, 0, std::make_unique<CVStroke>(stroke.width, stroke.colour)});
}

void CInkData::RecordUndo(int type) {
  StopRecordingUndo();
  recording_ = std::make_unique<CUndoData>(type);
}

void CInkData::RecordUndo(int type, const CTextObject* text) {
  RecordUndo(type);
  if (text == nullptr) return;
  const int index = GetTextObjectIndex(text);
  recording_->IsFirstChange(text->number);
  recording_->texts.push_back({text->number, index < 0 ? INT_MAX : index,
                               type == kTextsAdded ? nullptr : std::make_unique<CTextObject>(*text)});
}

void CInkData::RecordUndo(int type, const CImageObject* image) {
  RecordUndo(type);
  if (image == nullptr) return;
  const int index = GetImageObjectIndex(image);
  std::unique_ptr<CImageObject> kept;
  if (type == kImageMoved) {
    kept = std::make_unique<CImageObject>();
    kept->SetFrame(image->corners[0].x, image->corners[0].y, image->width, image->height);
  } else if (type != kImagesAdded) {
    kept = std::make_unique<CImageObject>(*image);
  }
  recording_->images.push_back({image->number, index < 0 ? INT_MAX : index, std::move(kept)});
}

void CInkData::StopRecordingUndo(int type) {
  constexpr int kChangedOrDeleted = kTextsChanged | kTextsDeleted;
  if (recording_ != nullptr && (type & kChangedOrDeleted) != 0) {
    if (recording_->type == kTextsAdded && type == kTextsDeleted) {
      recording_.reset();
    } else if ((recording_->type & kChangedOrDeleted) != 0) {
      recording_->type = type;
    }
  }
  Record(std::move(recording_));
}

void CInkData::FinishMoveTextUndo(const CTextObject* text) {
  if (recording_ != nullptr && recording_->type == kTextMoved && !recording_->IsEmpty() && text != nullptr) {
    const CTextObject& before = *recording_->texts[0].kept;
    if (before.x == text->x && before.y == text->y && before.width == text->width && before.height == text->height) {
      recording_.reset();
    }
  }
  StopRecordingUndo();
}

bool CInkData::CanUndoForCurrentObject(const CTextObject* text) const {
  const CUndoData* last = recording_ != nullptr && !recording_->IsEmpty() ? recording_.get() : undo_.Last();
  if (text == nullptr || last == nullptr || last->type != kTextsChanged) return false;
  const CTextObject& kept = *last->texts[0].kept;
  return static_cast<const TextBlock&>(kept) != *text || kept.text != text->text;
}

bool CInkData::Undo() {
  StopRecordingUndo();
  return undo_.DoUndo(content_, &redo_);
}

bool CInkData::Redo() {
  StopRecordingUndo();
  return redo_.DoUndo(content_, &undo_);
}

void CInkData::FreeUndo() {
  recording_.reset();
  undo_.FreeAll();
  redo_.FreeAll();
}

void CInkData::SetUndoLevels(int levels) {
  undo_.SetUndoLevel(levels);
  redo_.SetUndoLevel(levels);
}

void CInkData::RemoveLastUndo() {
  StopRecordingUndo();
  undo_.RemoveLastUndo();
}

std::unique_ptr<CUndoAction> CInkData::DetachUndo() {
  StopRecordingUndo();
  redo_.FreeAll();
  if (!undo_.CanUndo()) return nullptr;
  auto saved = std::make_unique<CUndoAction>(std::move(undo_));
  undo_.FreeAll();
  saved->Detach(content_);
  return saved;
}

void CInkData::AttachUndo(std::unique_ptr<CUndoAction> saved) {
  FreeUndo();
  if (saved == nullptr) return;
  undo_ = std::move(*saved);
  undo_.Attach(content_);
}

}  // namespace cursive
