/* Ink documents: handwriting that is drawn, selected, moved, coloured, undone, pasted and saved, with texts and images.
 *
 *   INKDocument ink = INK_InitData();
 *   INK_AddStroke(ink, points, count, 2, 0xFF000000);
 *   INK_MoveStroke(ink, 0, 10, 0, NULL, true);
 *   INK_Undo(ink);
 *   INK_Serialize(ink, true, file, NULL, NULL, false);
 *   INK_FreeData(ink);
 *
 * y grows downward. Strokes, texts and images are named by their index, which changes when others go; the order of
 * strokes is also the one in which they lie on each other. Colours have alpha in their top byte. Rectangles are handed
 * out as x, y, width and height.
 *
 * Functions answer 1 (or a count) for success and 0 for failure unless they say otherwise; so they do without a
 * document. Points and distances that aren't finite are ignored. A document is used by one thread at a time. */
#ifndef SCRB_INK_H_
#define SCRB_INK_H_

#include <stdbool.h>
#include <stdint.h>
#include <stdio.h>
#ifndef __cplusplus
#include <uchar.h>
#endif

#ifdef __cplusplus
extern "C" {
#endif

#define INK_API __attribute__((visibility("default")))

typedef void* INKDocument;

typedef struct {
  float x, y;
} CGPoint;

enum { INK_BOLD = 1, INK_ITALIC = 2, INK_UNDERLINE = 4, INK_STRIKEOUT = 8 };

/* A text box. The values a to d are the program's own. */
typedef struct {
  float x, y, width, height; /* kept as integers */
  uint32_t value_b;
  int32_t hit_test_index;    /* read only: the index when INK_GetTextFromPoint found it last */
  const char16_t* text;      /* copied; what is read belongs to the document and lives as long as the text */
  int32_t text_length;       /* read only */
  const char16_t* face_name; /* copied, up to 31 units; what is read is the caller's to free */
  int32_t font_height;
  uint32_t style;
  uint32_t value_a;
  uint32_t colour;
  int32_t value_c;
  void* user_data; /* read only: INK_SetTextUserData */
  uint32_t value_d;
} ink_text_type;

typedef struct {
  float x, y, width, height; /* kept as integers */
  int32_t z_order;           /* among the strokes */
  int32_t hit_test_index;    /* read only */
  void* bytes;               /* from malloc, for the document to free; what is read may be set again */
  uint32_t size;
  void* user_data;
  uint32_t host_value;
} ink_image_type;

/* Documents. */

INK_API INKDocument INK_InitData(void);
/* The strokes only. */
INK_API INKDocument INK_CreateCopy(INKDocument ink);
INK_API void INK_FreeData(INKDocument ink);
/* Removes strokes and undo history; texts and images stay. */
INK_API void INK_Erase(INKDocument ink);

/* Undo. Recorded are strokes added whole, deleted and pasted, and what is asked to be. Strokes begun with
 * INK_AddEmptyStroke, colours and widths are not. */
INK_API int INK_Undo(INKDocument ink);
INK_API int INK_Redo(INKDocument ink);
INK_API int INK_CanUndo(INKDocument ink);
INK_API int INK_CanRedo(INKDocument ink);
INK_API void INK_EmptyUndoBuffer(INKDocument ink);
/* 1 to 100 steps, 10 at first. */
INK_API void INK_SetUndoLevels(INKDocument ink, int levels);

/* Saves at the position of a file, or with a null file to a block that the caller frees; loads likewise. Ink beyond
 * 8191 units can't be saved. Points are rounded to quarters of a unit, repeated ones left out, 16 colours kept. What
 * can't be read changes nothing, except that an empty document without undo keeps the readable part. Images are left
 * out on loading from memory if asked. */
INK_API int INK_Serialize(INKDocument ink, bool save, FILE* file, void** data, int* size, bool skip_images);
/* The selected strokes, as a block for the caller to free. */
INK_API int INK_Copy(INKDocument ink, void** data, int* size);
/* With the upper left corner at (x, y), or with (0, 0) where they were. The strokes arrive selected, as they were. */
INK_API int INK_Paste(INKDocument ink, const void* data, int size, float x, float y);

/* Strokes. */

/* Answers the index. */
INK_API int INK_AddEmptyStroke(INKDocument ink, int width, uint32_t colour);
/* Index -1 is the last stroke. Answers its number of points, or -1. */
INK_API int INK_AddPixelToStroke(INKDocument ink, int index, float x, float y);
/* Answers the number of points, which are those of a clean shape if one was recognised. Without points it adds an empty
 * stroke. */
INK_API int INK_AddStroke(INKDocument ink, const CGPoint* points, int count, int width, uint32_t colour);
/* Answers the number of points, 0 for an index behind the last stroke. `*points` is null or a block from malloc; it is
 * made large enough for the coordinates (x, y, x, y ...), and the caller frees it. All pointers may be null. */
INK_API int INK_GetStroke(INKDocument ink, int index, float** points, int* width, uint32_t* colour);
INK_API int INK_StrokeCount(INKDocument ink, bool selected_only);
/* Index -1 is the last stroke. Answers 1 even if there is none. */
INK_API int INK_DeleteStroke(INKDocument ink, int index);
INK_API int INK_DeleteSelectedStrokes(INKDocument ink, bool all);
/* Index -1 means the selected strokes, here and in the next functions. */
INK_API int INK_SetStrokeWidthAndColor(INKDocument ink, int index, uint32_t colour, int width);
/* The rectangle, which may be null, is what has to be drawn anew. */
INK_API int INK_MoveStroke(INKDocument ink, int index, float dx, float dy, float* rect, bool record_undo);
/* Adds to the factors by which the strokes are scaled around (x0, y0), until they are selected anew. `unused` is
 * ignored. */
INK_API int INK_ResizeStroke(INKDocument ink, int index, float x0, float y0, float dsx, float dsy, bool unused,
                             float* rect, bool record_undo);
/* A number that is kept with the stroke. It doesn't change the order. */
INK_API int INK_SetStrokeZOrder(INKDocument ink, int index, int z_order);
INK_API int INK_GetStrokeZOrder(INKDocument ink, int index);
/* Mode 0 puts the selected strokes on top, or below everything; there are no others. */
INK_API void INK_ChangeSelZOrder(INKDocument ink, int mode, bool to_start);
/* From left to right. */
INK_API void INK_SortInk(INKDocument ink);
INK_API int INK_GetStrokeRect(INKDocument ink, int index, float* rect, bool with_width);
INK_API int INK_GetDataRect(INKDocument ink, float* rect, bool selected_only);
/* The topmost stroke near a point, or -1. */
INK_API int INK_FindStrokeByPoint(INKDocument ink, float x, float y);

INK_API int INK_SelectStroke(INKDocument ink, int index, bool on);
/* Whether that changed anything. */
INK_API int INK_SelectAllStrokes(INKDocument ink, bool on);
/* Those that cross it, and no others. Answers how many, -1 without a document. */
INK_API int INK_SelectStrokesInRect(INKDocument ink, float x, float y, float width, float height);
INK_API int INK_IsStrokeSelected(INKDocument ink, int index);
/* Whether recognisers read the stroke. */
INK_API void INK_SetStrokeRecognizable(INKDocument ink, int index, bool on);
INK_API void INK_SetStrokesRecognizable(INKDocument ink, bool on, bool selected_only);
INK_API int INK_IsStrokeRecognizable(INKDocument ink, int index);

/* Shapes: rough strokes of more than 15 points that are drawn as clean ones. */

enum { INK_TRIANGLE = 1, INK_CIRCLE = 2, INK_QUADRILATERAL = 8, INK_LINE = 0x10, INK_ARROW = 0x20, INK_ZIGZAG = 0x40 };
/* Makes INK_AddStroke replace strokes by the shapes above, but for zigzags. */
INK_API void INK_EnableShapeRecognition(INKDocument ink, bool on);
INK_API int INK_IsShapeRecognitionEnabled(INKDocument ink);
/* Answers which of the shapes it is, or 0. */
INK_API int INK_RecognizeShape(const CGPoint* points, int count, int shapes);

/* Texts. None of this is recorded for undo unless asked. Adding answers -1 without a document. */

INK_API int INK_AddText(INKDocument ink, const ink_text_type* text);
/* Replaces a text, or adds one if there is none with this index. The new one has no user data yet. */
INK_API int INK_SetText(INKDocument ink, int index, const ink_text_type* text);
INK_API int INK_GetText(INKDocument ink, int index, ink_text_type* text);
/* Answers the index, or -1. */
INK_API int INK_GetTextFromPoint(INKDocument ink, float x, float y, ink_text_type* text);
INK_API int INK_SetTextFrame(INKDocument ink, int index, float x, float y, float width, float height);
INK_API int INK_SetTextUserData(INKDocument ink, int index, void* data);
INK_API int INK_DeleteText(INKDocument ink, int index);
INK_API int INK_DeleteAllTexts(INKDocument ink, bool record_undo);
INK_API int INK_CountTexts(INKDocument ink);

/* Images, which aren't recorded for undo. Adding and setting answer the index, or -1. */

INK_API int INK_AddImage(INKDocument ink, const ink_image_type* image);
INK_API int INK_SetImage(INKDocument ink, int index, const ink_image_type* image);
INK_API int INK_GetImage(INKDocument ink, int index, ink_image_type* image);
/* The topmost one. Answers the index, or -1. */
INK_API int INK_GetImageFromPoint(INKDocument ink, float x, float y, ink_image_type* image);
INK_API int INK_SetImageFrame(INKDocument ink, int index, float x, float y, float width, float height);
INK_API int INK_SetImageUserData(INKDocument ink, int index, void* data);
INK_API int INK_DeleteImage(INKDocument ink, int index);
INK_API int INK_DeleteAllImages(INKDocument ink);
INK_API int INK_CountImages(INKDocument ink);

#ifdef __cplusplus
}
#endif

#endif
