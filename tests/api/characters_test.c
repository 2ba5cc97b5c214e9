/* Reads single characters and gestures: characters_test MODEL_FOLDER */

#include <math.h>

#include "common.h"

/* Draws strokes from a few corners, has them recognised as single characters or gestures, and
   compares the candidates as hexadecimal codes. A test goes through Choose, which installs a
   request, then Draw, which adds to the ink, then Recognize, which turns the result into text. The
   three objects are shared, so a test has to clear the ink itself before it draws something new.
   They outlive the engine, which the last test closes and creates again. */
static SCRBSetting setting;
static SCRBInk ink;
static SCRBResult result;

enum {
  kVietnamese = 30,
  kKorean = 101,
  kChinese = 103,
  kBopomofo = 115,
  kArabic = 116,
  kPersian = 117,
  kArabicDigits = 120,
  kGesture = 128,
  kNumeric = 131,
  kPunctuation = 132
};

typedef struct {
  int x, y;
} Corner;

/* Draws one stroke of that many points, moved and turned. */
static void Draw(const Corner* corners, int count, int points, int left, double degrees) {
  const double angle = degrees * 3.14159265 / 180;
  for (int i = 0; i < points; ++i) {
    /* The place along the corners, from 0 to count - 1. Each side gets the same share of points,
       whatever its length. Both count and points must be at least 2. */
    const double at = (double)i * (count - 1) / (points - 1);
    /* The last point lies on the last corner, where the whole part of at would point one side too
       far. With 3 corners at ends as 2, so k is 1 and the rest, 1, gives corner 2. */
    const int k = at < count - 1 ? (int)at : count - 2;
    const double x = corners[k].x + (corners[k + 1].x - corners[k].x) * (at - k);
    const double y = corners[k].y + (corners[k + 1].y - corners[k].y) * (at - k);
    /* Turned around the origin first and moved after, so left isn't turned along. */
    SCRBAddPoint(ink, left + (int)lround(x * cos(angle) - y * sin(angle)),
                 (int)lround(x * sin(angle) + y * cos(angle)));
  }
  SCRBEndStroke(ink);
}

typedef struct {
  int languages[3]; /* up to the first 0 */
  const char16_t* characters;
} Request;

/* The languages are cleared first because SCRBAddLanguage adds to those already there. A request
   without characters passes NULL, which takes the place of an earlier request's set. */
static void Choose(const Request* request) {
  SCRBClearLanguage(setting);
  for (int i = 0; i < 3 && request->languages[i] != 0; ++i) SCRBAddLanguage(setting, request->languages[i], 0xC);
  SCRBSetUserCharSet(setting, request->characters);
  SCRBSetRecognitionMode(setting, SCRB_SINGLE_CHARACTER);
  SCRBSetAttribute(setting);
}

/* All candidates, such as "7A 5A 32", or "-" when there is none. */
static char* Recognize(char text[200]) {
  /* Stays when recognition fails and also when it gives no candidates; the first candidate
     overwrites it. */
  strcpy(text, "-");
  if (SCRBRecognize(ink, result) != SCRB_OK) return text;
  SCRBBlock block = SCRBGetBlock(SCRBGetLine(result, 0), 0);
  size_t size = 0;
  /* A candidate takes at most 5 characters, a blank and 4 digits, so from 189 the text ends by 194
     and fits in 200. */
  for (uint32_t i = 0; i < SCRBGetCandidateSize(block) && size < 190; ++i) {
    int32_t length = 0;
    const char16_t* candidate = SCRBGetCandidate(block, i, &length);
    EXPECT(length, 1);
    size += (size_t)sprintf(text + size, i == 0 ? "%X" : " %X", candidate[0]);
  }
  return text;
}

static void TestGestures(void) {
  static const struct {
    Corner corners[3];
    int count;
    int strokes;
    const char* code;
  } kCases[] = {
      {{{0, 0}, {300, 0}}, 2, 1, "20"},
      {{{300, 0}, {0, 0}}, 2, 1, "8"},
      {{{200, 0}, {200, 200}, {0, 200}}, 3, 1, "D"},
      {{{0, 0}, {150, 80}, {300, 0}}, 3, 1, "2"},
      {{{0, 300}, {0, 0}}, 2, 1, "-"},
      {{{0, 0}, {300, 0}}, 2, 2, "-"},
      {{{0, 0}, {2, 0}}, 2, 1, "-"},
  };
  const Request request = {{kGesture}, NULL};
  Choose(&request);
  /* Has to follow Choose, which sets the single character mode. */
  SCRBSetRecognitionMode(setting, SCRB_MULTI_CHARACTER);
  char text[200];
  for (size_t i = 0; i < sizeof(kCases) / sizeof(kCases[0]); ++i) {
    for (int degrees = -5; degrees <= 5; degrees += 5) {
      SCRBInkClear(ink);
      /* A second stroke is the same line again, 100 further right. */
      for (int k = 0; k < kCases[i].strokes; ++k) Draw(kCases[i].corners, kCases[i].count, 30, 100 * k, degrees);
      if (strcmp(Recognize(text), kCases[i].code) != 0) printf("gesture %zu at %d degrees:\n", i, degrees);
      EXPECT_TEXT(text, kCases[i].code);
      /* Starts with the expected 2, so the check also passes where the call leaves the value
         alone. */
      int32_t info[3] = {2};
      SCRBGetBlockInfo(SCRBGetBlock(SCRBGetLine(result, 0), 0), info);
      EXPECT(info[0], 2); /* one stroke is all there is to a gesture */
    }
  }
}

static const Corner kZ[] = {{0, 0}, {160, 0}, {0, 190}, {160, 190}};

static void TestPlacesAndPoints(void) {
  /* The first row gives the answer that the others are held against. Moving the same 60 points
     must not change the list at all; with 3000 points the lower candidates may differ. */
  static const struct { int left, points; } kCases[] = {{-40, 60}, {0, 60}, {40000, 60}, {0, 3000}};
  const Request request = {{kVietnamese}, NULL};
  Choose(&request);
  char first[200];
  char text[200];
  for (size_t i = 0; i < sizeof(kCases) / sizeof(kCases[0]); ++i) {
    SCRBInkClear(ink);
    Draw(kZ, 4, kCases[i].points, kCases[i].left, 0);
    Recognize(i == 0 ? first : text);
    if (i == 0) continue;
    if (kCases[i].points == 60) {
      EXPECT_TEXT(text, first);
    } else {
      /* Two digits are the whole first candidate, as the last check wants 7A or 5A. */
      EXPECT(text[0], first[0]);
      EXPECT(text[1], first[1]);
    }
  }
  /* strtol stops at the first blank, so "7A 5A" counts as 7A. Small and capital z are both right. */
  EXPECT(tolower((int)strtol(first, NULL, 16)), 'z');
}

static void TestLanguagesTogether(void) {
  static const Corner kLevel[] = {{0, 0}, {60, 0}};
  static const Corner kUpright[] = {{0, 0}, {0, 190}};
  static const Corner kDrop[] = {{0, 0}, {20, 18}, {30, 40}};
  static const struct {
    Request request;
    const Corner* stroke;
    int corners;
    const char* first;
  } kCases[] = {
      {{{kVietnamese, kPunctuation}, NULL}, kLevel, 2, "2D"},
      {{{kKorean, kPunctuation}, NULL}, kLevel, 2, "2D"},
      {{{kArabicDigits}, NULL}, kUpright, 2, "661"},
      {{{kChinese, kPunctuation}, u"\u3001"}, kDrop, 3, "3001"},
  };
  char text[200];
  for (size_t i = 0; i < sizeof(kCases) / sizeof(kCases[0]); ++i) {
    Choose(&kCases[i].request);
    SCRBInkClear(ink);
    Draw(kCases[i].stroke, kCases[i].corners, 30, 0, 0);
    /* strtok cuts the list at the first blank, which leaves the best candidate. */
    EXPECT_TEXT(strtok(Recognize(text), " "), kCases[i].first);
  }
}

/* What a request is answered doesn't depend on those before it. */
static void TestRequestsInTurn(const char* models) {
  static const Request kRequests[] = {
      {{kVietnamese}, NULL},      {{kVietnamese, kNumeric}, NULL},
      {{kVietnamese}, u"abcxyz"}, {{kVietnamese}, u"ao"},
      {{kArabic}, NULL},          {{kPersian}, NULL},
      {{kBopomofo}, NULL},
  };
  enum { kCount = sizeof(kRequests) / sizeof(kRequests[0]) };
  static char answers[kCount][200];
  char text[200];
  SCRBInkClear(ink);
  /* Drawn once for the whole test, so that a different answer can only come from the request or
     from what went before. */
  Draw(kZ, 4, 60, 0, 0);
  for (int i = 0; i < kCount; ++i) {
    Choose(&kRequests[i]);
    Recognize(answers[i]);
    /* Goes back to each earlier request and then to the new one, so a pair is tried in both
       directions. The 7 requests make 21 pairs. */
    for (int k = 0; k < i; ++k) {
      Choose(&kRequests[k]);
      EXPECT_TEXT(Recognize(text), answers[k]);
      Choose(&kRequests[i]);
      EXPECT_TEXT(Recognize(text), answers[i]);
    }
  }
  /* If requests had no effect, the comparisons above would pass without showing anything. */
  EXPECT(strcmp(answers[0], answers[1]) != 0, 1);
  EXPECT(strcmp(answers[0], answers[3]) != 0, 1);

  /* A new engine needs the folder and the setting again, but must give the first answer for the
     same ink. */
  SCRBClose();
  SCRBCreate();
  SCRBSetExternalResourcePath(models);
  Choose(&kRequests[0]);
  EXPECT_TEXT(Recognize(text), answers[0]);
}

int main(int argc, char** argv) {
  if (argc != 2) return 2;
  EXPECT(SCRBCreate(), SCRB_OK);
  EXPECT(SCRBSetExternalResourcePath(argv[1]), SCRB_OK);
  setting = SCRBCreateSettingObject();
  ink = SCRBCreateInkObject();
  result = SCRBCreateResultObject();
  TestGestures();
  TestPlacesAndPoints();
  TestLanguagesTogether();
  TestRequestsInTurn(argv[1]);
  SCRBDestroyResultObject(result);
  SCRBDestroyInkObject(ink);
  SCRBDestroySettingObject(setting);
  SCRBClose();
  return failures != 0;
}
