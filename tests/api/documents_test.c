/* Ink documents as a program uses them: drawing, undo, what belongs to whom, files between other data. */

#include <scrb/ink.h>

#include "common.h"

/* Exercises ink documents through the INK calls: strokes, undo, shapes, texts, images and saving.
   A test makes its own documents and frees them, so the tests don't depend on one another. Much of
   what is checked is ownership, such as buffers that the caller frees and image bytes that pass to
   the document. EXPECT compares whole numbers, so a float is cut before it is compared. */
static INKDocument Draw(int strokes) {
  INKDocument ink = INK_InitData();
  for (int i = 0; i < strokes; ++i) {
    CGPoint points[40];
    /* Varies by stroke and point, with fractions for the files to keep: point 39 of stroke 7 is
       (144, 29.25). */
    for (int k = 0; k < 40; ++k) points[k] = (CGPoint){(float)(i % 50 * 20 + k % 7), (float)(k * (1 + i % 5)) / 4};
    EXPECT(INK_AddStroke(ink, points, 40, 1 + i % 3, 0xFF000000u + i % 9), 40);
  }
  return ink;
}

/* Without a document the calls answer 0, -1 or NULL, and erasing or freeing does nothing that the
   caller must handle. */
static void TestWithoutDocument(void) {
  float* points = NULL;
  ink_text_type text = {0};
  ink_image_type image = {0};
  EXPECT(INK_CreateCopy(NULL), NULL);
  EXPECT(INK_Undo(NULL), 0);
  EXPECT(INK_AddPixelToStroke(NULL, 0, 1, 1), -1);
  EXPECT(INK_GetStroke(NULL, 0, &points, NULL, NULL), -1);
  EXPECT(INK_SelectStrokesInRect(NULL, 0, 0, 1, 1), -1);
  EXPECT(INK_AddText(NULL, &text), -1);
  EXPECT(INK_GetImageFromPoint(NULL, 0, 0, &image), -1);
  EXPECT(INK_Serialize(NULL, true, NULL, NULL, NULL, false), 0);
  INK_Erase(NULL);
  INK_FreeData(NULL);
}

static void TestUndo(void) {
  INKDocument ink = INK_InitData();
  const CGPoint a = {1, 1}, b = {2, 2};
  INK_AddStroke(ink, &a, 1, 1, 0);
  INK_AddStroke(ink, &b, 1, 1, 0);
  INK_DeleteStroke(ink, 0);
  /* The deletion and the two additions are one step each, so three steps lead back to an empty
     document. */
  for (int i = 0; i < 3; ++i) EXPECT(INK_Undo(ink), 1);
  EXPECT(INK_StrokeCount(ink, false), 0);
  for (int i = 0; i < 3; ++i) EXPECT(INK_Redo(ink), 1);
  EXPECT(INK_StrokeCount(ink, false), 1);
  /* The second stroke has moved up to index 0, as the first is deleted again. */
  EXPECT(INK_FindStrokeByPoint(ink, 2, 2), 0);

  /* What changes nothing costs nothing. */
  INK_Undo(ink);
  /* The undo above left a step to redo, and a real change would drop it. No stroke is selected, so
     this deletes nothing, and the moves by 0 and the scaling by 1 change nothing either. */
  INK_DeleteSelectedStrokes(ink, false);
  EXPECT(INK_MoveStroke(ink, -1, 1, 1, NULL, true), 0);
  EXPECT(INK_MoveStroke(ink, 0, 0, 0, NULL, true), 1);
  EXPECT(INK_ResizeStroke(ink, 0, 1, 1, 0, 0, false, NULL, true), 1);
  EXPECT(INK_CanRedo(ink), 1);
  INK_FreeData(ink);
}

static void TestStrokes(void) {
  INKDocument ink = Draw(3), other = INK_InitData();
  /* Index -1 means the last stroke. Without strokes that gives 0, while a stroke number that
     doesn't exist gives -1. */
  EXPECT(INK_AddPixelToStroke(other, -1, 1, 1), 0);
  EXPECT(INK_AddPixelToStroke(other, 0, 1, 1), -1);
  INK_AddEmptyStroke(other, 5, 6);
  EXPECT(INK_AddPixelToStroke(other, -1, 7, 8), 1);

  /* One buffer for strokes of any length, from any document. */
  float* points = NULL;
  int width = 0;
  uint32_t colour = 0;
  EXPECT(INK_GetStroke(other, 0, &points, &width, &colour), 1);
  EXPECT(points[1], 8);
  EXPECT(width, 5);
  EXPECT(colour, 6);
  for (int i = 0; i < 2000; ++i) INK_AddPixelToStroke(ink, 0, 9, 9);
  /* The 40 points from Draw and the 2000 added. The call enlarges the buffer it gave for a single
     point, so points must be NULL or come from an earlier call, and is freed once at the end. */
  EXPECT(INK_GetStroke(ink, 0, &points, NULL, NULL), 2040);
  EXPECT(points[2 * 2039], 9);
  EXPECT(INK_GetStroke(ink, 0, NULL, NULL, NULL), 2040);
  /* A stroke past the end has 0 points; -1 is for a missing document. */
  EXPECT(INK_GetStroke(ink, 3, &points, NULL, NULL), 0);
  free(points);

  /* An empty stroke is passed over. */
  float rect[4];
  INK_AddEmptyStroke(other, 1, 0);
  INK_AddEmptyStroke(other, 1, 0);
  /* Stroke 1 stays empty between two strokes with a point, at x 7 and 27. */
  INK_AddPixelToStroke(other, 2, 27, 8);
  INK_SelectAllStrokes(other, true);
  /* Here -1 means the selected strokes. */
  EXPECT(INK_MoveStroke(other, -1, 10, 0, rect, false), 1);
  EXPECT(rect[2], 38);
  EXPECT(INK_GetDataRect(other, rect, true), 1);
  EXPECT(rect[0], 11);
  /* A width and not a right edge, since the points are now at x 17 and 37: from 11 it reaches
     about 39. The 38 from the move is wider by the 10 moved, which fits a rectangle around the old
     and new places. */
  EXPECT(rect[2], 28);
  EXPECT(INK_GetStrokeZOrder(other, 9), -1);
  INK_FreeData(other);
  INK_FreeData(ink);
}

static void TestShapes(void) {
  INKDocument ink = INK_InitData();
  CGPoint points[30];
  /* Almost a level line: y wavers between 100 and 102 while x runs to 290. */
  for (int i = 0; i < 30; ++i) points[i] = (CGPoint){(float)(10 * i), (float)(100 + i % 3)};
  EXPECT(INK_AddStroke(ink, points, 30, 1, 0), 30);
  INK_EnableShapeRecognition(ink, true);
  /* With recognition on, the line is kept as 2 points instead of the 30 above. */
  EXPECT(INK_AddStroke(ink, points, 30, 1, 0), 2);
  EXPECT(INK_AddStroke(ink, points, 15, 1, 0), 15); /* too few */
  EXPECT(INK_RecognizeShape(points, 30, INK_LINE | INK_CIRCLE), INK_LINE);
  /* The flags limit what may be found, so a line isn't reported when the caller asks for circles. */
  EXPECT(INK_RecognizeShape(points, 30, INK_CIRCLE), 0);
  INK_FreeData(ink);
}

static void TestTextsAndImages(void) {
  INKDocument ink = INK_InitData(), other = INK_InitData();
  ink_text_type text = {.x = 10.9f,
                        .y = 20,
                        .width = 30,
                        .height = 40,
                        .text = u"text",
                        .face_name = u"Sans",
                        .font_height = -12,
                        .style = INK_BOLD | INK_UNDERLINE,
                        .colour = 0x123456,
                        .value_c = 3};
  EXPECT(INK_AddText(ink, &text), 1);
  EXPECT(INK_GetTextFromPoint(ink, 10, 30, &text), -1); /* on the edge */
  EXPECT(INK_GetTextFromPoint(ink, 11, 30, &text), 0);
  /* The cut in EXPECT means that 10.9 would pass here too. */
  EXPECT(text.x, 10);
  EXPECT(text.text_length, 4);
  EXPECT(text.text[4], 0);
  EXPECT(text.face_name[3], 's');
  EXPECT(text.font_height, 12);
  EXPECT(text.style, INK_BOLD | INK_UNDERLINE);
  EXPECT(text.colour, 0xFF123456);
  EXPECT(text.value_c, 3);
  EXPECT(INK_SetText(ink, 0, &text), 1); /* with its own text */
  EXPECT(INK_CountTexts(ink), 1);
  /* The caller frees the name it was given, but after INK_SetText has read it. */
  free((void*)text.face_name);
  EXPECT(INK_DeleteAllTexts(ink, true), 1);
  EXPECT(INK_Undo(ink), 1);
  EXPECT(INK_CountTexts(ink), 1);

  /* Bytes have one owner, however often they are set. */
  ink_image_type image = {.width = 10, .height = 10, .bytes = calloc(100, 1), .size = 100, .host_value = 0xFFFFFFFF};
  /* From here the document owns the bytes; the test doesn't free them. */
  EXPECT(INK_AddImage(ink, &image), 0);
  EXPECT(INK_GetImage(ink, 0, &image), 1);
  void* bytes = image.bytes;
  image.width = 20;
  EXPECT(INK_SetImage(ink, 0, &image), 0);
  /* The first image already owns these bytes, so the second gets a copy, as the differing pointer
     below shows. Sharing them would free them twice. */
  EXPECT(INK_AddImage(ink, &image), 1);
  EXPECT(INK_AddImage(other, &image), 0);
  /* Both images cover x 15, as the first was widened from 10 to 20; the later one is found. */
  EXPECT(INK_GetImageFromPoint(ink, 15, 5, &image), 1);
  EXPECT(image.bytes != bytes, 1);
  EXPECT(image.size, 100);
  EXPECT(image.host_value, 0xFFFFFFFF);
  EXPECT(INK_GetImage(ink, 0, &image), 1);
  EXPECT(image.bytes == bytes, 1);
  EXPECT(INK_DeleteAllImages(ink), 1);
  EXPECT(INK_DeleteAllImages(ink), 0);
  INK_FreeData(other);
  INK_FreeData(ink);
}

/* Between two blocks of the program's own data. */
static void TestFiles(void) {
  INKDocument ink = Draw(2000), loaded = INK_InitData();
  FILE* file = tmpfile();
  fputs("before", file);
  EXPECT(INK_Serialize(ink, true, file, NULL, NULL, false), 1);
  fputs("behind", file);
  char block[7] = "";
  /* C wants the position set between writing to a stream and reading from it. */
  rewind(file);
  EXPECT(fread(block, 1, 6, file), 6);
  EXPECT_TEXT(block, "before");
  EXPECT(INK_Serialize(loaded, false, file, NULL, NULL, false), 1);
  /* Asks for one byte more than there is: getting 6 shows that loading stopped right behind the
     document. */
  EXPECT(fread(block, 1, 7, file), 6);
  EXPECT_TEXT(block, "behind");
  fclose(file);

  void* data[2] = {NULL, NULL};
  int size[2] = {0, 0};
  EXPECT(INK_Serialize(ink, true, NULL, &data[0], &size[0], false), 1);
  EXPECT(INK_Serialize(loaded, true, NULL, &data[1], &size[1], false), 1);
  EXPECT(size[0], size[1]);
  /* Equal bytes show that loading kept what saving writes. */
  EXPECT(memcmp(data[0], data[1], size[0]), 0);
  EXPECT(INK_Serialize(loaded, false, NULL, &data[0], &size[0], false), 1);
  --size[0];
  EXPECT(INK_Serialize(loaded, false, NULL, &data[0], &size[0], false), 0);
  /* Loading replaces the strokes, or there would be 4000, and the failed load of a block one byte
     short leaves them as they were. */
  EXPECT(INK_StrokeCount(loaded, false), 2000);
  free(data[0]);
  free(data[1]);
  INK_FreeData(loaded);
  INK_FreeData(ink);
}

int main(void) {
  TestWithoutDocument();
  TestUndo();
  TestStrokes();
  TestShapes();
  TestTextsAndImages();
  TestFiles();
  return failures != 0;
}
