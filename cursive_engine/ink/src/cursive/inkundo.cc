// The part of CInkData that records changes and takes them back.
#include <climits>

#include "cursive/inkdata.h"

namespace cursive {
namespace {

constexpr int kObjectTypes = kTextsChanged | kTextsDeleted | kTextsAdded | kTextMoved | kImagesChanged | kImageMoved |
                             kImagesAdded | kImagesDeleted;

}  // namespace

// Gives the open record only to changes of its own type, and null otherwise. KeepShape and
// KeepColour count on that: a change that nobody is recording is passed over without an error.
CUndoData* CInkData::Recording(int type) {
  if (recording_ == nullptr) return nullptr;
  // What becomes of a text or an image shows only when it is done.
  if ((recording_->type & kObjectTypes) != 0 && (type & kObjectTypes) != 0 && recording_->IsEmpty()) {
    recording_->type = type;
  }
  return recording_->type == type ? recording_.get() : nullptr;
}

// An empty step is turned away before redo_ is touched, so a recording in which nothing happened
// doesn't cost the user the steps to redo. A real one makes those steps void, since they were
// taken from a state that is now left behind.
bool CInkData::Record(std::unique_ptr<CUndoData> step) {
  if (step == nullptr || step->IsEmpty()) return false;
  undo_.Add(std::move(step));
  redo_.FreeAll();
  return true;
}

// Has to run before the stroke changes, as it keeps the shape that it finds. Later changes to the
// same stroke within one record are skipped, so undoing goes back to the shape at the start.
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

// Closes the record that is still open as a step of its own; two recordings never run into one.
void CInkData::RecordUndo(int type) {
  StopRecordingUndo();
  recording_ = std::make_unique<CUndoData>(type);
}

void CInkData::RecordUndo(int type, const CTextObject* text) {
  RecordUndo(type);
  if (text == nullptr) return;
  const int index = GetTextObjectIndex(text);
  recording_->IsFirstChange(text->number);
  // INT_MAX stands for the place of a text that isn't in the list yet. An added text keeps no
  // copy, because taking it back needs only its number.
  recording_->texts.push_back({text->number, index < 0 ? INT_MAX : index,
                               type == kTextsAdded ? nullptr : std::make_unique<CTextObject>(*text)});
}

void CInkData::RecordUndo(int type, const CImageObject* image) {
  RecordUndo(type);
  if (image == nullptr) return;
  const int index = GetImageObjectIndex(image);
  std::unique_ptr<CImageObject> kept;
  // Copying an image copies its bytes too, so a move keeps just the frame.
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
    // A text that was added and deleted within one recording leaves no step at all. For the other
    // types the outcome decides: a record begun as kTextsChanged and stopped with kTextsDeleted is
    // stored as a deletion.
    if (recording_->type == kTextsAdded && type == kTextsDeleted) {
      recording_.reset();
    } else if ((recording_->type & kChangedOrDeleted) != 0) {
      recording_->type = type;
    }
  }
  // The move leaves recording_ null, also when Record turns the step away.
  Record(std::move(recording_));
}

void CInkData::FinishMoveTextUndo(const CTextObject* text) {
  if (recording_ != nullptr && recording_->type == kTextMoved && !recording_->IsEmpty() && text != nullptr) {
    const CTextObject& before = *recording_->texts[0].kept;
    // A text put back where it was makes no step, and so redo_ survives too.
    if (before.x == text->x && before.y == text->y && before.width == text->width && before.height == text->height) {
      recording_.reset();
    }
  }
  StopRecordingUndo();
}

bool CInkData::CanUndoForCurrentObject(const CTextObject* text) const {
  // An open record with content is newer than anything in undo_, so it is asked first.
  const CUndoData* last = recording_ != nullptr && !recording_->IsEmpty() ? recording_.get() : undo_.Last();
  if (text == nullptr || last == nullptr || last->type != kTextsChanged) return false;
  const CTextObject& kept = *last->texts[0].kept;
  // The cast compares the fields of TextBlock alone; the string is compared separately.
  return static_cast<const TextBlock&>(kept) != *text || kept.text != text->text;
}

bool CInkData::Undo() {
  // The open record becomes the newest step and is therefore the one undone. Storing it also
  // empties redo_ before DoUndo gets that list.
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
  // A moved-from object may be left in any valid state, so undo_ is emptied explicitly.
  undo_.FreeAll();
  saved->Detach(content_);
  return saved;
}

void CInkData::AttachUndo(std::unique_ptr<CUndoAction> saved) {
  // The present history goes even if there is nothing to attach.
  FreeUndo();
  if (saved == nullptr) return;
  undo_ = std::move(*saved);
  undo_.Attach(content_);
}

}  // namespace cursive
