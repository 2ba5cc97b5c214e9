/* What each call answers at its edges. No model file is needed. */

#include "common.h"

/* Checks what the calls answer to missing objects, odd values and a missing engine. The tests
   share one setting, one ink and one result from main, and take their outputs in a, b and text.
   Their order matters: the log level is read before anything sets it, the calls without an engine
   come before SCRBCreate, and TestMissingObjects installs the setting that the last check in main
   finds gone. A failed check is counted and the run goes on. */
static int32_t a, b;
static const char16_t* text;

/* Runs before SCRBCreate with objects that exist already, so the refusals come from the lacking
   engine and not from the arguments. */
static void TestWithoutEngine(SCRBSetting setting, SCRBInk ink, SCRBResult result) {
  EXPECT(SCRBSetParam(SCRB_INK_DIRECTORY, "x/"), SCRB_NO_ENGINE);
  EXPECT(SCRBSetExternalResourcePath("x/"), SCRB_NOT_SUPPORTED);
  EXPECT(SCRBSetExternalLibraryPath("x/"), SCRB_NOT_SUPPORTED);
  EXPECT(SCRBAvailableLanguageList(&text, &a), SCRB_NO_ENGINE);
  EXPECT(SCRBSetAttribute(setting), SCRB_NO_ENGINE);
  EXPECT(SCRBRecognize(ink, result), SCRB_NO_ENGINE);
  /* Closing is fine even when there is nothing to close. */
  EXPECT(SCRBClose(), SCRB_OK);
}

/* The answer to NULL depends on the kind of object: SCRB_INVALID_PARAMETER for a setting,
   SCRB_NO_INK for most ink calls, and 0 or NULL for most getters of a result. */
static void TestMissingObjects(SCRBSetting setting, SCRBInk ink, SCRBResult result) {
  EXPECT(SCRBGetRevision(NULL), SCRB_INVALID_PARAMETER);
  EXPECT(SCRBAvailableLanguageList(NULL, &a), SCRB_INVALID_PARAMETER);
  EXPECT(SCRBAvailableLanguageList(&text, NULL), SCRB_INVALID_PARAMETER);
  /* Both outputs may be left out; the status is still 3, as in the first row of
     TestLanguageStatus. */
  EXPECT(SCRBGetLanguageStatus(0, NULL, NULL), 3);
  EXPECT(SCRBSetParam(SCRB_LOG_LEVEL, NULL), SCRB_OK);
  EXPECT(SCRBGetParam(SCRB_LOG_LEVEL, NULL), SCRB_OK);
  EXPECT(SCRBSetExternalResourcePath(NULL), SCRB_OK);
  EXPECT(SCRBSetExternalLibraryPath(NULL), SCRB_OK);

  SCRBDestroySettingObject(NULL);
  EXPECT(SCRBSetAttribute(NULL), SCRB_INVALID_PARAMETER);
  EXPECT(SCRBSetRecognitionMode(NULL, 1), SCRB_INVALID_PARAMETER);
  EXPECT(SCRBSetCandidateSize(NULL, 1), SCRB_INVALID_PARAMETER);
  EXPECT(SCRBSetContinuity(NULL, 1), SCRB_INVALID_PARAMETER);
  EXPECT(SCRBSetWritingArea(NULL, 0, 0, 1, 1, 0), SCRB_INVALID_PARAMETER);
  EXPECT(SCRBClearLanguage(NULL), SCRB_INVALID_PARAMETER);
  EXPECT(SCRBAddLanguage(NULL, 0, 0), SCRB_INVALID_PARAMETER);
  EXPECT(SCRBGetLanguageSize(NULL, &a), SCRB_INVALID_PARAMETER);
  EXPECT(SCRBGetLanguageSize(setting, NULL), SCRB_INVALID_PARAMETER);
  EXPECT(SCRBSetUserCharSet(NULL, u"a"), SCRB_INVALID_PARAMETER);
  EXPECT(SCRBSetUserCharSet(setting, NULL), SCRB_OK);
  /* Unlike the setters above, this one answers SCRB_OK without a setting. */
  EXPECT(SCRBSetUserVowelCharSet(NULL, 0), SCRB_OK);

  EXPECT(SCRBDestroyInkObject(NULL), SCRB_INVALID_PARAMETER);
  EXPECT(SCRBAddPoint(NULL, 1, 1), SCRB_NO_INK);
  EXPECT(SCRBEndStroke(NULL), SCRB_NO_INK);
  EXPECT(SCRBInkClear(NULL), SCRB_NO_INK);
  EXPECT(SCRBSetInkType(NULL, 0), SCRB_NO_INK);
  EXPECT(SCRBSetEraseThick(NULL, 1), SCRB_NO_INK);
  EXPECT(SCRBGetInkCount(NULL, &a), SCRB_NO_INK);
  EXPECT(SCRBGetInkCount(ink, NULL), SCRB_INVALID_PARAMETER);
  EXPECT(SCRBGetInkPoint(NULL, 0, &a, &b), SCRB_NO_INK);
  EXPECT(SCRBCopyInk(NULL, 0, 0, 0), NULL);

  EXPECT(SCRBDestroyResultObject(NULL), SCRB_INVALID_PARAMETER);
  /* A missing result has 6 lines by this count, though SCRBGetLine then gives NULL, so the count
     can't tell whether there is a result. */
  EXPECT(SCRBGetLineSize(NULL), 6);
  EXPECT(SCRBGetLine(NULL, 0), NULL);
  EXPECT(SCRBGetBlockSize(NULL), 0);
  EXPECT(SCRBGetBlock(NULL, 0), NULL);
  EXPECT(SCRBGetBlockInfo(NULL, &a), 0);
  EXPECT(SCRBGetCandidateSize(NULL), 0);
  EXPECT(SCRBGetCandidate(NULL, 0, &a), NULL);

  /* The point keeps the ink from being empty, so that the lacking setting is what the next call
     refuses. */
  SCRBAddPoint(ink, 1, 1);
  EXPECT(SCRBRecognize(ink, result), SCRB_INVALID_PARAMETER); /* no setting is installed */
  EXPECT(SCRBSetAttribute(setting), SCRB_OK);
  EXPECT(SCRBRecognize(NULL, result), SCRB_INVALID_PARAMETER);
  EXPECT(SCRBRecognize(ink, NULL), SCRB_INVALID_PARAMETER);
  /* Ink and result are swapped here: the call has to notice that a handle is of the wrong kind. */
  EXPECT(SCRBRecognize(result, ink), SCRB_INVALID_PARAMETER);
  /* TestInk expects to start with an empty ink. */
  SCRBInkClear(ink);
}

static void TestLogLevel(void) {
  /* The rows build on each other: 2 is set first, so that 7 and -1, which are answered with
     SCRB_OK, can be seen to leave it at 2. */
  static const struct { int32_t set, get; } kCases[] = {{2, 2}, {7, 2}, {-1, 2}, {0, 0}};
  EXPECT(SCRBGetParam(SCRB_LOG_LEVEL, &a), SCRB_OK);
  EXPECT(a, 0);
  for (size_t i = 0; i < sizeof(kCases) / sizeof(kCases[0]); ++i) {
    EXPECT(SCRBSetParam(SCRB_LOG_LEVEL, &kCases[i].set), SCRB_OK);
    SCRBGetParam(SCRB_LOG_LEVEL, &a);
    EXPECT(a, kCases[i].get);
  }
}

static void TestLanguageStatus(void) {
  static const struct {
    uint32_t language, status;
    const char* package;
  } kCases[] = {
      {0, 3, "com.brv.android.scrb.addon.en"},        {1, 3, "com.brv.android.scrb.addon.engb"},
      {2, 2, "com.brv.android.scrb.addon."},          {33, 0, "com.brv.android.scrb.addon."},
      {34, 2, "com.brv.android.scrb.addon."},         {56, 0, "com.brv.android.scrb.addon."},
      {102, 3, "com.brv.android.scrb.addon.zh"},      {140, 2, "com.brv.android.scrb.addon."},
      {141, 0, "com.brv.android.scrb.addon."},        {152, 0, "com.brv.android.scrb.addon."},
      {0xFFFFFFFF, 0, "com.brv.android.scrb.addon."},
  };
  for (size_t i = 0; i < sizeof(kCases) / sizeof(kCases[0]); ++i) {
    EXPECT(SCRBGetLanguageStatus(kCases[i].language, &text, &a), kCases[i].status);
    EXPECT(a, strlen(kCases[i].package));
    /* The text is UTF-16 and is narrowed for the comparison. Stopping at 39 leaves the last of the
       40 zeroed bytes as the end; the longest name here has 31 characters. */
    char package[40] = "";
    for (int k = 0; text[k] != 0 && k < 39; ++k) package[k] = (char)text[k];
    EXPECT_TEXT(package, kCases[i].package);
  }
}

static void TestSetting(SCRBSetting setting) {
  EXPECT(SCRBSetWritingArea(setting, 300, 50, 100, 20, 40), SCRB_OK);
  EXPECT(SCRBSetWritingArea(setting, 300, 50, 100, 20, 0), SCRB_OUT_OF_RANGE);
  EXPECT(SCRBSetWritingArea(setting, 300, 50, 100, 20, 100), SCRB_OUT_OF_RANGE);
  EXPECT(SCRBAddLanguage(setting, 0, 0), SCRB_OK);
  /* Adding doesn't check its values: 9999 with -1 counts just like language 0, which makes the
     size 2. */
  EXPECT(SCRBAddLanguage(setting, 9999, -1), SCRB_OK);
  EXPECT(SCRBGetLanguageSize(setting, &a), SCRB_OK);
  EXPECT(a, 2);
  EXPECT(SCRBClearLanguage(setting), SCRB_OK);
  SCRBGetLanguageSize(setting, &a);
  EXPECT(a, 0);
}

static void TestInk(SCRBInk ink) {
  /* Empty ink is reported ahead of the missing outputs; with a point in the ink the same NULLs
     give SCRB_INVALID_PARAMETER below. */
  EXPECT(SCRBGetInkPoint(ink, 0, NULL, NULL), SCRB_EMPTY_INK);
  EXPECT(SCRBAddPoint(ink, 7, 8), SCRB_OK);
  EXPECT(SCRBAddPoint(ink, 0x7FFFFFFF, 8), SCRB_OUT_OF_RANGE);
  EXPECT(SCRBEndStroke(ink), SCRB_OK);
  EXPECT(SCRBEndStroke(ink), SCRB_OK);
  EXPECT(SCRBGetInkCount(ink, &a), SCRB_OK);
  /* One for the point (7, 8) and one for the end of the stroke. The refused point and the second
     SCRBEndStroke added nothing. */
  EXPECT(a, 2);
  static const struct {
    int32_t index;
    uint32_t code;
    int32_t x, y;
  } kCases[] = {{-1, SCRB_OUT_OF_RANGE, 0, 0}, {0, SCRB_OK, 7, 8}, {1, SCRB_OK, -1, 0}, {2, SCRB_OUT_OF_RANGE, 0, 0}};
  for (size_t i = 0; i < sizeof(kCases) / sizeof(kCases[0]); ++i) {
    /* Without this, row 3 would still find the -1 that row 2 read as the end of the stroke, which
       comes back as the point (-1, 0). */
    a = b = 0;
    EXPECT(SCRBGetInkPoint(ink, kCases[i].index, &a, &b), kCases[i].code);
    EXPECT(a, kCases[i].x);
    EXPECT(b, kCases[i].y);
  }
  EXPECT(SCRBGetInkPoint(ink, 0, NULL, &b), SCRB_INVALID_PARAMETER);
  EXPECT(SCRBGetInkPoint(ink, 0, &a, NULL), SCRB_INVALID_PARAMETER);
  EXPECT(SCRBCopyInk(ink, 0, 0, -1), NULL); /* nothing was recognised yet */
}

int main(void) {
  SCRBSetting setting = SCRBCreateSettingObject();
  SCRBInk ink = SCRBCreateInkObject();
  SCRBResult result = SCRBCreateResultObject();
  TestLogLevel();
  TestWithoutEngine(setting, ink, result);
  EXPECT(SCRBCreate(), SCRB_OK);
  EXPECT(SCRBCreate(), SCRB_OK);
  TestMissingObjects(setting, ink, result);
  TestLanguageStatus();
  TestSetting(setting);
  TestInk(ink);

  /* Nobody may use the installed setting after this. */
  SCRBDestroySettingObject(setting);
  /* The ink still has its point from TestInk, so the refusal is due to the destroyed setting. */
  EXPECT(SCRBRecognize(ink, result), SCRB_INVALID_PARAMETER);
  SCRBDestroyInkObject(ink);
  SCRBDestroyResultObject(result);
  EXPECT(SCRBClose(), SCRB_OK);
  return failures != 0;
}
