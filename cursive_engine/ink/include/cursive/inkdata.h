#pragma once

#include <cstdint>
#include <cstdio>
#include <memory>
#include <vector>

#include "cursive/objects.h"
#include "cursive/stroke.h"
#include "cursive/undo.h"

namespace cursive {

// A stroke as the recogniser gets it. The box has a margin of 1.
struct reco_stroke_type {
  int32_t line;    // from 1; 0 when the strokes weren't sorted
  int32_t key;     // the height at which it was written: the mean of y, longer steps of the pen counting more
  int32_t stroke;  // its index in the document
  float left, top, right, bottom;
};

// The ink document: strokes, texts and images with a selection, undo and files.
//
// An index outside gives null, 0 or -1. Changes are recorded only between RecordUndo and StopRecordingUndo, and only if
// they are of the kind that was announced.
class CInkData {
 public:
  CInkData();
  CInkData(const CInkData&) = delete;
  CInkData& operator=(const CInkData&) = delete;
  ~CInkData();

  // Strokes only.
  void CopyData(const CInkData& source);
  void FreeStrokes() { content_.strokes.SetSize(0); }

  bool shapeRecognition = false;  // whether the C interface makes clean shapes of new strokes

  // Reading.

  CVStroke* GetStroke(int index) const { return Get(content_.strokes, index); }
  int StrokesTotal() const { return content_.strokes.GetSize(); }
  int HasStrokes(bool selectedOnly) const;
  int GetStrokePointCnt(int index) const;
  // Copies the points to `points`, of any type with x and y; all pointers may be null. Answers the number of points, -1
  // without such a stroke.
  template <typename Point>
  int ReadOneStroke(int index, Point* points, int* width, uint32_t* colour) const {
    const CVStroke* stroke = GetStroke(index);
    if (stroke == nullptr) return -1;
    if (points != nullptr) {
      for (const CVPoint& point : stroke->Shape()) {
        points->x = point.x;
        points->y = point.y;
        ++points;
      }
    }
    if (width != nullptr) *width = stroke->width;
    if (colour != nullptr) *colour = stroke->colour;
    return stroke->Shape().GetSize();
  }
  POINTS GetFirstPoint(int index) const;
  POINTS GetLastPoint(int index) const;
  // Whether the stroke is a level line drawn to the left; its length in any case where it begins as one.
  bool GetStrokeType(int index, int& length) const;

  // The recognisable strokes, as one reads them when sorted: line by line, each from left to right. Few or flat strokes
  // stay in the document's order. A limit above 0 looks at the first strokes only.
  std::vector<reco_stroke_type> GetRecoStrokes(bool sort, bool selectedOnly, int limit = 0) const;

  // Changing strokes.

  // Without flags the stroke can be recognised and isn't selected. Answers its index.
  int AddNewStroke(int width, uint32_t colour, uint32_t flags = 0xFFFFFFFF);
  template <typename Point>
  int AddPointsToStroke(int index, const Point* points, int count) {
    CVStroke* stroke = GetStroke(index);
    return stroke == nullptr ? 0 : stroke->AddPoints(points, count);
  }
  void SetStroke(int index, int width, uint32_t colour);
  int SetStrokeWidth(int index, int width);
  uint32_t SetStrokeColor(int index, uint32_t colour);
  // As an undo step of its own.
  void SetSelWidth(int width);
  void SetSelColor(uint32_t colour);
  void SetStrokeRecognizable(int index, bool on);
  void SetStrokesRecognizable(bool on, bool selectedOnly);
  bool IsStrokeRecognizable(int index) const;
  // `rect` receives the box of the old and the new place together, with pen width.
  bool MoveStroke(int index, float dx, float dy, RECT* rect);
  bool ResizeStroke(int index, float x0, float y0, float dsx, float dsy, RECT* rect);
  bool SaveScaledStroke(int index);
  bool ResetScaledStroke(int index);
  void RemoveStroke(int index);
  // As an undo step of its own.
  bool RemoveSelected(bool all);
  // Mode 0 puts the selected strokes on top, or below everything; other modes do nothing.
  void ChangeZOrder(int mode, bool toStart);
  // From left to right.
  void SortStrokes();

  // Selection and hit tests.

  int SelectStroke(int index, bool on);
  bool SelectAllStrokes(bool on);
  int SelectStrokesInRect(const RECT& rect);
  bool IsStrokeSelected(int index) const;
  bool IsStrokeInRect(int index, const RECT& rect) const;
  // The topmost stroke with a point less than 12 units away, or -1.
  int IsPointNearStroke(POINTS point) const;

  // False without points. `meanY` is the recogniser's key, above.
  static bool CalcStrokeRect(const CVStroke* stroke, RECT* rect, bool withWidth, int* meanY = nullptr);
  bool CalcStrokeRect(int index, RECT* rect, bool withWidth) const {
    return CalcStrokeRect(GetStroke(index), rect, withWidth);
  }
  bool CalcTraceRect(RECT* rect, bool selectedOnly) const;

  // Texts. An index of an existing one replaces it, others append.

  CTextObject* AddTextObject(int x, int y, int width, int height, uint32_t valueA, const tagLOGFONTW* font,
                             const char16_t* text, int index);
  bool DeleteTextObject(int index);
  bool DeleteAllTextObjects(bool recordUndo);
  int TextsTotal() const { return content_.texts.GetSize(); }
  CTextObject* GetTextObject(int index) const { return Get(content_.texts, index); }
  // The first one whose frame has the point inside, not on the edge.
  CTextObject* GetTextObject(POINTS point) const;
  int GetTextObjectIndex(const CTextObject* object) const;
  bool SetTextFrame(int index, int x, int y, int width, int height);

  // Images, likewise. Those added by their bytes aren't recorded.

  int AddImageObject(int x, int y, int width, int height, uint32_t hostValue, int zOrder, void* bytes, uint32_t size,
                     void* userData, int index);
  CImageObject* AddImageObject(int x, int y, int width, int height, const char* path);
  bool DeleteImageObject(int index);
  bool DeleteAllImageObjects();
  int ImagesTotal() const { return content_.images.GetSize(); }
  CImageObject* GetImageObject(int index) const { return Get(content_.images, index); }
  // The last one, which lies on top.
  CImageObject* GetImageObject(POINTS point) const;
  int GetImageObjectIndex(const CImageObject* object) const;
  bool SetImageFrame(int index, int x, int y, int width, int height);

  // Undo. What is announced: undo.h.

  void RecordUndo(int type);
  // Keeps the object as it is now; it is about to be changed, moved or deleted, or has just been added.
  void RecordUndo(int type, const CTextObject* text);
  void RecordUndo(int type, const CImageObject* image);
  // A type says what the change of a text came to in the end: 16 it was changed, 32 it was deleted.
  void StopRecordingUndo(int type = 0);
  // Ends the recording of a move, which counts for nothing if the text is where it was.
  void FinishMoveTextUndo(const CTextObject* text);
  // Whether the last step keeps another state of this text.
  bool CanUndoForCurrentObject(const CTextObject* text) const;
  bool Undo();
  bool Redo();
  bool CanUndo() const { return undo_.CanUndo() || (recording_ != nullptr && !recording_->IsEmpty()); }
  bool CanRedo() const { return redo_.CanUndo(); }
  void FreeUndo();
  void SetUndoLevels(int levels);
  void RemoveLastUndo();
  // A history may outlive its document: taken off and put on a reloaded one it finds the strokes again by their points,
  // texts and images by their place.
  std::unique_ptr<CUndoAction> DetachUndo();
  void AttachUndo(std::unique_ptr<CUndoAction> saved);

  // Files and the clipboard. The forms are described in docs/formats.

  enum Flags : uint32_t {
    kMemory = 0x2,  // not a file
    kRaw = 0x4,
    kCompressed = 0xC,
    kForm = 0x3C,
    kPressures = 0x4000  // files only
  };
  // Writes at the file's position, or hands out a block for the caller to free; raw ink in memory is the selected
  // strokes.
  bool Write(uint32_t flags, FILE* file, void** data, int* size) const;
  // Compressed ink takes the place of the whole document, raw ink is added to it; both end the undo history. Damaged
  // ink changes nothing, except that an empty document without undo keeps what could be read of compressed ink.
  bool Read(uint32_t flags, FILE* file, const void* data, int size, bool skipImages);
  // The selected strokes as raw ink. Answers its size, 0 if it failed.
  int CopyRawInk(void** data) const;
  // Adds raw ink with its upper left corner at (x, y), or where it was for (0, 0).
  bool PasteRawInk(const void* data, int size, int x, int y);

 private:
  template <typename T>
  static T* Get(const ElementArray<T>& elements, int index) {
    return index < 0 || index >= elements.GetSize() ? nullptr : elements[index].get();
  }
  // The record that takes a change of this kind, or null.
  CUndoData* Recording(int type);
  // Makes a finished step the last one. Without changes it isn't one, and neither history loses anything.
  bool Record(std::unique_ptr<CUndoData> step);
  void KeepShape(const CVStroke& stroke);
  void KeepColour(const CVStroke& stroke);
  bool ReadCompressed(CCVStream& s, bool skipImages);
  void Append(ElementArray<CVStroke> strokes, int x, int y, bool recordUndo);

  InkContent content_;
  CUndoAction undo_;
  CUndoAction redo_;
  std::unique_ptr<CUndoData> recording_;
};

}  // namespace cursive
