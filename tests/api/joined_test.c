/* The recogniser of joined writing on its own: joined_test MODEL_FOLDER [DICTIONARY] */

#include <scrb/hwr.h>
#include <scrb/reco.h>

#include "common.h"

/* The letters i, u and n without their dots: three arches. */
static void Draw(INKDocument ink, float left) {
  CGPoint points[120];
  /* Each of the three arches takes 40 points: y goes from 400 to 500 halfway and is back at 405 at
     the last one. At 3 units of x per point a stroke is 357 wide, so the two begun at 100 and 800
     leave a gap of 343 between them. */
  for (int i = 0; i < 120; ++i) {
    const int way = i % 40;
    points[i].x = left + (float)i * 3;
    points[i].y = 400 + (float)(way < 20 ? way : 40 - way) * 5;
  }
  INK_AddStroke(ink, points, 120, 2, 0);
}

static void TestDictionary(const char* path) {
  uint32_t status = 0;
  HWRRecognizer hwr = HWR_InitRecognizer(path, NULL, NULL, NULL, HWR_ENGLISH, &status);
  EXPECT(status, HWR_USE_MAIN_DICT);
  EXPECT(HWR_IsWordInDict(hwr, "garden"), 1);
  EXPECT(HWR_IsWordInDict(hwr, "gardem"), 0);
  HWR_FreeRecognizer(hwr, NULL, NULL, NULL);
}

int main(int argc, char** argv) {
  if (argc > 2) TestDictionary(argv[2]);
  /* Starts at 1, as the 0 expected below must come from the call: without its dictionary file the
     recogniser is still made. */
  uint32_t status = 1;
  HWRRecognizer hwr = HWR_InitRecognizer("no such file", NULL, NULL, NULL, HWR_ENGLISH, &status);
  EXPECT(hwr != NULL, 1);
  EXPECT(status, 0);
  EXPECT(HWR_InitRecognizer(NULL, NULL, NULL, NULL, 12, NULL) == NULL, 1);
  EXPECT(HWR_GetRecognitionFlags(hwr), 0x3F06);
  /* The setter returns the mode that was set before, not the new one. */
  EXPECT(HWR_SetRecognitionMode(hwr, HWR_LETTERS), HWR_TEXT);
  EXPECT_TEXT(HWR_GetLanguageName(hwr), "English");
  EXPECT(HWR_SetDictionaryData(hwr, NULL, 0), 1);

  INKDocument ink = INK_InitData();
  EXPECT(HWR_RecognizeInkData(hwr, ink, -1, 0, 0, 0, 0) == NULL, 1);
  Draw(ink, 100);
  Draw(ink, 800);
  HWR_StopAsyncReco(hwr); /* has nothing to stop */
  const char* text = HWR_RecognizeInkData(hwr, ink, -1, 1, 0, 0, 0);
  EXPECT(text != NULL, 1);
  EXPECT(HWR_GetResultWordCount(hwr), 2);
  EXPECT(HWR_GetResultStrokesNumber(hwr, 1, 0), 1);
  /* The caller frees this word, but not the text of the whole result above. */
  char* first = HWR_GetResultWord(hwr, 0, 0);
  EXPECT(text != NULL && first != NULL && strncmp(text, first, strlen(first)) == 0, 1);
  free(first);
  EXPECT(HWR_GetResultWord(hwr, 2, 0) == NULL, 1);

  /* In steps, and as one word. */
  HWR_SetRecognitionFlags(hwr, HWR_GetRecognitionFlags(hwr) | HWR_ONE_WORD);
  /* The same two strokes must now count as one word instead of two. */
  EXPECT(HWR_PreRecognizeInkData(hwr, ink, 0, 0), 1);
  EXPECT(HWR_Recognize(hwr), 1);
  EXPECT(HWR_GetResultWordCount(hwr), 1);
  const CGPoint outside[2] = {{0, 0}, {31000, 0}};
  EXPECT(HWR_RecognizerAddStroke(hwr, outside, 2), 1);
  /* With a stroke 31000 wide the run itself still succeeds; only the result is absent. */
  EXPECT(HWR_Recognize(hwr), 1);
  EXPECT(HWR_GetResult(hwr) == NULL, 1);

  EXPECT(HWR_Recognize(NULL), 0);
  EXPECT(HWR_GetResultWordCount(NULL), 0);
  EXPECT(HWR_SetRecognitionMode(NULL, 0), -1);

  EXPECT(HWR_SetLetterShapes(hwr, HWR_GetLetterShapes(hwr)), 1);
  EXPECT(HWR_SetDefaultShapes(hwr), 1);
  EXPECT(HWR_EnableCorvistaCalc(hwr, 0), 1);
  /* Against the 0x3F06 at the start, 0x20 is set and 0x2000 cleared, after HWR_ONE_WORD was added
     and the calculator switched off. */
  EXPECT(HWR_GetRecognitionFlags(hwr), 0x1F26);
  /* Room for four bytes, the 20 characters of the name and the final zero. */
  char id[25];
  EXPECT(RecoGetRecID(id), 0x1000002);
  EXPECT_TEXT(id + 4, "Recognizer 4.0ALL-US");

  double value = 0;
  EXPECT(CorvistaCalc("12*3=", ".,", &value), 1);
  EXPECT((int)value, 36);
  /* Gives 0 with the calculator off, though CorvistaCalc has just worked out the same string. */
  EXPECT(HWR_CalculateString(hwr, "12*3="), 0);
  EXPECT(GestureCheck(HWR_GESTURE_RIGHT, outside, 2, 0, 0), 0);
  HWR_FreeRecognizer(hwr, NULL, NULL, NULL);
  HWR_FreeRecognizer(NULL, NULL, NULL, NULL);
  INK_FreeData(ink);
  return failures != 0;
}
