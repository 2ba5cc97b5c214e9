// The C interface of ink documents: each function is one or a few calls of CInkData.
#include <scrb/ink.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <new>

#include "cursive/geometry.h"
#include "cursive/inkdata.h"
#include "cursive/shapes.h"

using cursive::CImageObject;
using cursive::CInkData;
using cursive::CTextObject;
using cursive::RECT;
using cursive::ToInt;

namespace {

constexpr int kMinShapePoints = 16;
constexpr int kBold = 700;
// A document may hold other weights than the two PlaceText sets. Any above 400 is handed out as
// bold, so 700 comes back as bold and 0 does not.
constexpr int kBolderThan = 400;

// Without a document, or without memory, the answer is `neutral`.
template <typename Answer, typename Function>
Answer With(INKDocument ink, Answer neutral, Function function) {
  if (ink == nullptr) return neutral;
  try {
    // The cast turns a bool from the function into 1 or 0 where the answer is an int. Exceptions
    // other than bad_alloc pass through to the caller.
    return static_cast<Answer>(function(*static_cast<CInkData*>(ink)));
  } catch (const std::bad_alloc&) {
    return neutral;
  }
}

// For functions without an answer. The inner call has three arguments and so picks the template
// above, with an int that is thrown away.
template <typename Function>
void With(INKDocument ink, Function function) {
  With(ink, 0, [&](CInkData& data) {
    function(data);
    return 0;
  });
}

// The C side gets left, top, width and height: a box from (10, 20) to (40, 25) becomes 10, 20, 30,
// 5. Callers that don't want it pass null.
void HandOut(const RECT& box, float* rect) {
  if (rect == nullptr) return;
  rect[0] = box.left;
  rect[1] = box.top;
  rect[2] = box.right - box.left;
  rect[3] = box.bottom - box.top;
}

// Calls `change(index, &box)` for one stroke, or with index -1 for the selected ones, as an undo step if asked.
template <typename Change>
int ChangeStrokes(CInkData& data, int index, float* rect, bool recordUndo, Change change) {
  // Recording is opened around the whole loop, so that the change of many selected strokes is
  // undone as one step.
  if (recordUndo) data.RecordUndo(cursive::kStrokesReshaped);
  RECT all;
  int changed = 0;
  // An index at or past the number of strokes makes no pass, and the answer is 0.
  for (int i = index == -1 ? 0 : index; i < data.StrokesTotal(); ++i) {
    RECT box;
    if ((index != -1 || data.IsStrokeSelected(i)) && change(i, &box)) {
      // The first box is taken as it is, because `all` holds nothing meaningful before it. Later
      // ones widen it.
      all = changed ? cursive::Union(all, box) : box;
      changed = 1;
    }
    if (index != -1) break;
  }
  if (recordUndo) data.StopRecordingUndo();
  // If nothing changed, the caller's rect keeps its old values.
  if (changed) HandOut(all, rect);
  return changed;
}

// Counts char16_t units, not bytes, and relies on a terminating zero.
size_t Length(const char16_t* text) {
  size_t length = 0;
  while (text[length] != 0) ++length;
  return length;
}

// Serves both adding, with index -1, and replacing. The answer is 1 once the text is placed, not
// its index, and 0 if no text is given.
int PlaceText(CInkData& data, int index, const ink_text_type* text) {
  if (text == nullptr) return 0;
  cursive::tagLOGFONTW font = {};
  font.height = text->font_height;
  font.weight = (text->style & INK_BOLD) != 0 ? kBold : 0;
  font.italic = (text->style & INK_ITALIC) != 0;
  font.underline = (text->style & INK_UNDERLINE) != 0;
  font.strikeout = (text->style & INK_STRIKEOUT) != 0;
  if (text->face_name != nullptr) {
    // Copies at most one character less than the field holds. The font was zeroed above, so the
    // name stays terminated even when it is cut.
    std::copy_n(text->face_name, std::min(Length(text->face_name), std::size(font.faceName) - 1), font.faceName);
  }
  CTextObject* object = data.AddTextObject(ToInt(text->x), ToInt(text->y), ToInt(text->width), ToInt(text->height),
                                           text->value_a, &font, text->text, index);
  // These values are no parameters of AddTextObject, so they are set on the object it returns.
  object->valueB = text->value_b;
  object->valueC = text->value_c;
  object->valueD = text->value_d;
  object->colour = text->colour;
  return 1;
}

// The answer tells whether the object exists. With a null `text` nothing is filled in, so a caller
// can use it as a plain test.
bool HandOut(const CTextObject* object, ink_text_type* text) {
  if (object == nullptr || text == nullptr) return object != nullptr;
  const cursive::tagLOGFONTW& font = object->font;
  const size_t size = (Length(font.faceName) + 1) * sizeof(char16_t);
  // The name is a copy from malloc that nothing here keeps, so it is the caller's to free. If
  // there is no memory, face_name is null and the rest is still filled in. The struct is
  // overwritten whole, including a face_name from an earlier call.
  auto* faceName = static_cast<char16_t*>(std::malloc(size));
  if (faceName != nullptr) std::memcpy(faceName, font.faceName, size);

  *text = {};
  text->x = static_cast<float>(object->x);
  text->y = static_cast<float>(object->y);
  text->width = static_cast<float>(object->width);
  text->height = static_cast<float>(object->height);
  text->value_b = object->valueB;
  text->hit_test_index = object->hitTestIndex;
  if (object->HasContent()) {
    // Unlike the face name this is no copy: it points into the object's own string and is good
    // only as long as that string is unchanged. An object without content leaves it null with
    // length 0.
    text->text = object->text.c_str();
    text->text_length = static_cast<int32_t>(object->text.size());
  }
  text->face_name = faceName;
  // Heights of either sign are handed out as positive, -24 as 24. The smallest int has no positive
  // counterpart, and std::abs of it would be undefined.
  text->font_height = font.height == INT32_MIN ? INT32_MAX : std::abs(font.height);
  text->style = (font.weight > kBolderThan ? INK_BOLD : 0) | (font.italic != 0 ? INK_ITALIC : 0) |
                (font.underline != 0 ? INK_UNDERLINE : 0) | (font.strikeout != 0 ? INK_STRIKEOUT : 0);
  text->value_a = object->valueA;
  // Follows the same rule as the colour table of compressed ink: 0 in the top byte becomes 0xFF.
  text->colour = object->colour >> 24 == 0 ? object->colour | 0xFF000000 : object->colour;
  text->value_c = object->valueC;
  text->user_data = object->userData;
  text->value_d = object->valueD;
  return true;
}

// A missing image gives -1. Otherwise the answer is that of AddImageObject, which gets index -1
// for a new image.
int PlaceImage(CInkData& data, int index, const ink_image_type* image) {
  if (image == nullptr) return -1;
  return data.AddImageObject(ToInt(image->x), ToInt(image->y), ToInt(image->width), ToInt(image->height),
                             image->host_value, image->z_order, image->bytes, image->size, image->user_data, index);
}

// Works like the one for texts, with no copy at all: the struct borrows the object's bytes, so the
// caller must not free them or use them after the object has changed or gone.
bool HandOut(const CImageObject* object, ink_image_type* image) {
  if (object == nullptr || image == nullptr) return object != nullptr;
  *image = {};
  image->x = static_cast<float>(object->corners[0].x);
  image->y = static_cast<float>(object->corners[0].y);
  image->width = static_cast<float>(object->width);
  image->height = static_cast<float>(object->height);
  image->z_order = object->zOrder;
  image->hit_test_index = object->hitTestIndex;
  image->bytes = object->bytes.data();
  image->size = object->bytes.size();
  image->user_data = object->userData;
  // A file may hold anything.
  const double value = object->hostValue;
  // Converting a double outside the range of the target type is undefined, so the range is tested
  // first. A NaN fails both comparisons and gives 0, as -1 does; 7.9 gives 7.
  image->host_value = value >= 0 && value <= UINT32_MAX ? static_cast<uint32_t>(value) : 0;
  return true;
}

// Turns the points into whole numbers for the recognizer. With fewer than 16 points or none given
// it answers 0 and leaves `out` alone.
int RecognizeShape(const CGPoint* points, int count, int shapes, std::vector<cursive::POINTS>* out) {
  if (points == nullptr || count < kMinShapePoints) return 0;
  std::vector<cursive::POINT> integers;
  for (int i = 0; i < count; ++i) integers.push_back({ToInt(points[i].x), ToInt(points[i].y)});
  return cursive::RecognizeShape(integers.data(), count, shapes, out);
}

}  // namespace

// Documents.

INKDocument INK_InitData(void) { return new (std::nothrow) CInkData; }

INKDocument INK_CreateCopy(INKDocument ink) {
  return With<INKDocument>(ink, nullptr, [](const CInkData& data) {
    // The unique_ptr frees a half-made copy if memory runs out in CopyData. After release() the
    // copy belongs to the caller, who gives it back through INK_FreeData.
    auto copy = std::make_unique<CInkData>();
    copy->CopyData(data);
    return copy.release();
  });
}

void INK_FreeData(INKDocument ink) { delete static_cast<CInkData*>(ink); }

void INK_Erase(INKDocument ink) {
  With(ink, [](CInkData& data) {
    // The undo steps are freed along with the strokes, so changes made before can't be undone
    // afterwards.
    data.FreeUndo();
    data.FreeStrokes();
  });
}

int INK_Undo(INKDocument ink) {
  return With(ink, 0, [](CInkData& data) { return data.Undo(); });
}

int INK_Redo(INKDocument ink) {
  return With(ink, 0, [](CInkData& data) { return data.Redo(); });
}

int INK_CanUndo(INKDocument ink) {
  return With(ink, 0, [](const CInkData& data) { return data.CanUndo(); });
}

int INK_CanRedo(INKDocument ink) {
  return With(ink, 0, [](const CInkData& data) { return data.CanRedo(); });
}

void INK_EmptyUndoBuffer(INKDocument ink) {
  With(ink, [](CInkData& data) { data.FreeUndo(); });
}

void INK_SetUndoLevels(INKDocument ink, int levels) {
  With(ink, [&](CInkData& data) { data.SetUndoLevels(levels); });
}

int INK_Serialize(INKDocument ink, bool save, FILE* file, void** data, int* size, bool skip_images) {
  // Without a file the document goes to or comes from memory. Both directions use the compressed
  // form.
  const uint32_t flags = file != nullptr ? CInkData::kCompressed : CInkData::kCompressed | CInkData::kMemory;
  return With(ink, 0, [&](CInkData& document) {
    if (save) return document.Write(flags, file, data, size);
    if (file != nullptr) return document.Read(flags, file, nullptr, 0, skip_images);
    // For loading, `data` and `size` are inputs and both are needed; with a file they are not
    // used. For saving they are passed on to Write as they are.
    return data != nullptr && size != nullptr && document.Read(flags, nullptr, *data, *size, skip_images);
  });
}

int INK_Copy(INKDocument ink, void** data, int* size) {
  return With(ink, 0, [&](const CInkData& document) {
    const int written = document.CopyRawInk(data);
    // Set even when nothing was written, so the size is 0 then. Without a document it is left as
    // it was.
    if (size != nullptr) *size = written;
    return written != 0;
  });
}

int INK_Paste(INKDocument ink, const void* data, int size, float x, float y) {
  return With(ink, 0, [&](CInkData& document) { return document.PasteRawInk(data, size, ToInt(x), ToInt(y)); });
}

// Strokes.

int INK_AddEmptyStroke(INKDocument ink, int width, uint32_t colour) {
  return With(ink, 0, [&](CInkData& data) { return data.AddNewStroke(width, colour); });
}

// A negative index means the last stroke: with three strokes, -1 becomes 2. The answer is the
// stroke's number of points after the addition, or -1 for an index past the end. No undo step is
// recorded here.
int INK_AddPixelToStroke(INKDocument ink, int index, float x, float y) {
  return With(ink, -1, [&](CInkData& data) {
    const int count = data.StrokesTotal();
    if (index >= count) return -1;
    const int stroke = index < 0 ? count - 1 : index;
    const CGPoint point{x, y};
    data.AddPointsToStroke(stroke, &point, 1);
    return data.GetStrokePointCnt(stroke);
  });
}

int INK_AddStroke(INKDocument ink, const CGPoint* points, int count, int width, uint32_t colour) {
  return With(ink, 0, [&](CInkData& data) {
    std::vector<cursive::POINTS> shape;
    // The shape is looked for before the document is touched. If one is found, its points take the
    // place of the drawn ones, of which none are stored.
    const bool clean = data.shapeRecognition && RecognizeShape(points, count, cursive::kDrawableShapes, &shape) != 0;
    // The undo step covers the new stroke alone. Its points are added after recording has stopped,
    // by the index that AddNewStroke returned.
    data.RecordUndo(cursive::kStrokesAdded);
    const int index = data.AddNewStroke(width, colour);
    data.StopRecordingUndo();
    if (clean) return data.AddPointsToStroke(index, shape.data(), static_cast<int>(shape.size()));
    // Without points the stroke is still there, but empty, and the answer is 0.
    return points == nullptr ? 0 : data.AddPointsToStroke(index, points, count);
  });
}

// `*points` must be null or a block from malloc or realloc, since it is resized here and handed
// back. A caller can pass the same pointer for stroke after stroke and free it once at the end.
int INK_GetStroke(INKDocument ink, int index, float** points, int* width, uint32_t* colour) {
  return With(ink, -1, [&](const CInkData& data) {
    if (index >= data.StrokesTotal()) return 0;
    const int count = data.GetStrokePointCnt(index);
    if (points == nullptr || data.GetStroke(index) == nullptr) {
      // With no place for the points, or no such stroke, the block is not touched, and
      // ReadOneStroke is left to deal with width and colour.
      return data.ReadOneStroke<CGPoint>(index, nullptr, width, colour);
    }
    // One more, so that an empty stroke has a block, too.
    void* block = std::realloc(*points, (size_t{1} + count) * sizeof(CGPoint));
    // When realloc fails the old block is still valid, and `*points` is not changed, so the caller
    // can still free it.
    if (block == nullptr) return -1;
    *points = static_cast<float*>(block);
    return data.ReadOneStroke(index, static_cast<CGPoint*>(block), width, colour);
  });
}

int INK_StrokeCount(INKDocument ink, bool selected_only) {
  return With(ink, 0, [&](const CInkData& data) { return data.HasStrokes(selected_only); });
}

int INK_DeleteStroke(INKDocument ink, int index) {
  return With(ink, 0, [&](CInkData& data) {
    data.RecordUndo(cursive::kStrokesDeleted);
    // Index -1 means the last stroke. The answer is 1 for any document, whatever the index was.
    data.RemoveStroke(index == -1 ? data.StrokesTotal() - 1 : index);
    data.StopRecordingUndo();
    return 1;
  });
}

int INK_DeleteSelectedStrokes(INKDocument ink, bool all) {
  return With(ink, 0, [&](CInkData& data) { return data.RemoveSelected(all); });
}

int INK_SetStrokeWidthAndColor(INKDocument ink, int index, uint32_t colour, int width) {
  return With(ink, 0, [&](CInkData& data) {
    // A single index gives 1 without a look at whether the stroke exists. For -1 the answer tells
    // whether anything is selected.
    if (index != -1) {
      data.SetStroke(index, width, colour);
      return 1;
    }
    for (int i = 0; i < data.StrokesTotal(); ++i) {
      if (data.IsStrokeSelected(i)) data.SetStroke(i, width, colour);
    }
    return data.HasStrokes(true) > 0 ? 1 : 0;
  });
}

int INK_MoveStroke(INKDocument ink, int index, float dx, float dy, float* rect, bool record_undo) {
  return With(ink, 0, [&](CInkData& data) {
    // By nothing it is no step, and leaves those that may be redone.
    return ChangeStrokes(data, index, rect, record_undo && (dx != 0 || dy != 0),
                         [&](int i, RECT* box) { return data.MoveStroke(i, dx, dy, box); });
  });
}

int INK_ResizeStroke(INKDocument ink, int index, float x0, float y0, float dsx, float dsy, bool /*unused*/, float* rect,
                     bool record_undo) {
  return With(ink, 0, [&](CInkData& data) {
    // Any index outside the document stands for the selected strokes here, whereas INK_MoveStroke
    // takes just -1 that way.
    const int strokes = index >= 0 && index < data.StrokesTotal() ? index : -1;
    return ChangeStrokes(data, strokes, rect, record_undo && (dsx != 0 || dsy != 0),
                         [&](int i, RECT* box) { return data.ResizeStroke(i, x0, y0, dsx, dsy, box); });
  });
}

int INK_SetStrokeZOrder(INKDocument ink, int index, int z_order) {
  // `data` is const, yet GetStroke gives a stroke that can be changed. The z-order is set
  // directly, without an undo step.
  return With(ink, 0, [&](const CInkData& data) {
    cursive::CVStroke* stroke = data.GetStroke(index);
    if (stroke != nullptr) stroke->zOrder = z_order;
    return stroke != nullptr;
  });
}

int INK_GetStrokeZOrder(INKDocument ink, int index) {
  return With(ink, 0, [&](const CInkData& data) {
    const cursive::CVStroke* stroke = data.GetStroke(index);
    // A missing stroke gives -1, which can't be told from a stroke whose z-order is -1. Without a
    // document the answer is 0.
    return stroke == nullptr ? -1 : stroke->zOrder;
  });
}

void INK_ChangeSelZOrder(INKDocument ink, int mode, bool to_start) {
  With(ink, [&](CInkData& data) { data.ChangeZOrder(mode, to_start); });
}

void INK_SortInk(INKDocument ink) {
  With(ink, [](CInkData& data) { data.SortStrokes(); });
}

int INK_GetStrokeRect(INKDocument ink, int index, float* rect, bool with_width) {
  return With(ink, 0, [&](const CInkData& data) {
    RECT box;
    // On failure the caller's rect isn't written, so it should look at the answer first.
    if (!data.CalcStrokeRect(index, &box, with_width)) return false;
    HandOut(box, rect);
    return true;
  });
}

int INK_GetDataRect(INKDocument ink, float* rect, bool selected_only) {
  return With(ink, 0, [&](const CInkData& data) {
    RECT box;
    if (!data.CalcTraceRect(&box, selected_only)) return false;
    HandOut(box, rect);
    return true;
  });
}

int INK_FindStrokeByPoint(INKDocument ink, float x, float y) {
  return With(ink, 0, [&](const CInkData& data) {
    // The point is brought to whole units before the search, though it is passed on as floats.
    return data.IsPointNearStroke({static_cast<float>(ToInt(x)), static_cast<float>(ToInt(y))});
  });
}

int INK_SelectStroke(INKDocument ink, int index, bool on) {
  return With(ink, 0, [&](CInkData& data) { return data.SelectStroke(index, on); });
}

int INK_SelectAllStrokes(INKDocument ink, bool on) {
  return With(ink, 0, [&](CInkData& data) { return data.SelectAllStrokes(on); });
}

int INK_SelectStrokesInRect(INKDocument ink, float x, float y, float width, float height) {
  // The rectangle arrives with a size and is passed on as corners: x = 10 with width 30 ends at
  // 40. Without a document the answer is -1, which sets it apart from an answer of 0.
  return With(ink, -1, [&](CInkData& data) { return data.SelectStrokesInRect({x, y, x + width, y + height}); });
}

int INK_IsStrokeSelected(INKDocument ink, int index) {
  return With(ink, 0, [&](const CInkData& data) { return data.IsStrokeSelected(index); });
}

void INK_SetStrokeRecognizable(INKDocument ink, int index, bool on) {
  With(ink, [&](CInkData& data) { data.SetStrokeRecognizable(index, on); });
}

void INK_SetStrokesRecognizable(INKDocument ink, bool on, bool selected_only) {
  With(ink, [&](CInkData& data) { data.SetStrokesRecognizable(on, selected_only); });
}

int INK_IsStrokeRecognizable(INKDocument ink, int index) {
  return With(ink, 0, [&](const CInkData& data) { return data.IsStrokeRecognizable(index); });
}

// Shapes.

void INK_EnableShapeRecognition(INKDocument ink, bool on) {
  With(ink, [&](CInkData& data) { data.shapeRecognition = on; });
}

int INK_IsShapeRecognitionEnabled(INKDocument ink) {
  return With(ink, 0, [](const CInkData& data) { return data.shapeRecognition; });
}

int INK_RecognizeShape(const CGPoint* points, int count, int shapes) {
  // There is no document here, so With can't be used and lack of memory is caught separately. The
  // points of the shape are dropped; the caller learns just the answer of the recognizer.
  try {
    std::vector<cursive::POINTS> unused;
    return RecognizeShape(points, count, shapes, &unused);
  } catch (const std::bad_alloc&) {
    return 0;
  }
}

// Texts.

int INK_AddText(INKDocument ink, const ink_text_type* text) {
  // The answer is -1 without a document but 0 without a text, while INK_SetText gives 0 for both.
  return With(ink, -1, [&](CInkData& data) { return PlaceText(data, -1, text); });
}

int INK_SetText(INKDocument ink, int index, const ink_text_type* text) {
  return With(ink, 0, [&](CInkData& data) { return PlaceText(data, index, text); });
}

int INK_GetText(INKDocument ink, int index, ink_text_type* text) {
  return With(ink, 0, [&](const CInkData& data) { return HandOut(data.GetTextObject(index), text); });
}

int INK_GetTextFromPoint(INKDocument ink, float x, float y, ink_text_type* text) {
  return With(ink, -1, [&](const CInkData& data) {
    const CTextObject* object = data.GetTextObject({x, y});
    // `text` may be null if just the index is wanted. A point that meets no text gives -1.
    return HandOut(object, text) ? object->hitTestIndex : -1;
  });
}

int INK_SetTextFrame(INKDocument ink, int index, float x, float y, float width, float height) {
  return With(ink, 0, [&](CInkData& data) {
    return data.SetTextFrame(index, ToInt(x), ToInt(y), ToInt(width), ToInt(height));
  });
}

int INK_SetTextUserData(INKDocument ink, int index, void* data) {
  return With(ink, 0, [&](const CInkData& document) {
    CTextObject* text = document.GetTextObject(index);
    // Just the pointer is stored, so what it points to remains the caller's and must live as long
    // as it is used. INK_GetText hands it back in user_data.
    if (text != nullptr) text->userData = data;
    return text != nullptr;
  });
}

int INK_DeleteText(INKDocument ink, int index) {
  return With(ink, 0, [&](CInkData& data) { return data.DeleteTextObject(index); });
}

int INK_DeleteAllTexts(INKDocument ink, bool record_undo) {
  return With(ink, 0, [&](CInkData& data) { return data.DeleteAllTextObjects(record_undo); });
}

int INK_CountTexts(INKDocument ink) {
  return With(ink, 0, [](const CInkData& data) { return data.TextsTotal(); });
}

// Images.

int INK_AddImage(INKDocument ink, const ink_image_type* image) {
  return With(ink, -1, [&](CInkData& data) { return PlaceImage(data, -1, image); });
}

int INK_SetImage(INKDocument ink, int index, const ink_image_type* image) {
  // Failure is -1 here, for a missing document as for a missing image, whereas INK_SetText uses 0.
  return With(ink, -1, [&](CInkData& data) { return PlaceImage(data, index, image); });
}

int INK_GetImage(INKDocument ink, int index, ink_image_type* image) {
  return With(ink, 0, [&](const CInkData& data) { return HandOut(data.GetImageObject(index), image); });
}

int INK_GetImageFromPoint(INKDocument ink, float x, float y, ink_image_type* image) {
  return With(ink, -1, [&](const CInkData& data) {
    const CImageObject* object = data.GetImageObject({x, y});
    // The index comes from the object found, so it is also right when `image` is null and nothing
    // is filled in.
    return HandOut(object, image) ? object->hitTestIndex : -1;
  });
}

int INK_SetImageFrame(INKDocument ink, int index, float x, float y, float width, float height) {
  return With(ink, 0, [&](CInkData& data) {
    return data.SetImageFrame(index, ToInt(x), ToInt(y), ToInt(width), ToInt(height));
  });
}

int INK_SetImageUserData(INKDocument ink, int index, void* data) {
  // Works as for texts: the pointer is set directly on the object, without an undo step, and the
  // answer tells whether there is such an image.
  return With(ink, 0, [&](const CInkData& document) {
    CImageObject* image = document.GetImageObject(index);
    if (image != nullptr) image->userData = data;
    return image != nullptr;
  });
}

int INK_DeleteImage(INKDocument ink, int index) {
  return With(ink, 0, [&](CInkData& data) { return data.DeleteImageObject(index); });
}

int INK_DeleteAllImages(INKDocument ink) {
  return With(ink, 0, [](CInkData& data) { return data.DeleteAllImageObjects(); });
}

int INK_CountImages(INKDocument ink) {
  return With(ink, 0, [](const CInkData& data) { return data.ImagesTotal(); });
}
