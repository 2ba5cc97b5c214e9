/* Recognises the ink of a file and prints each sample as a picture with its texts beside it:
 *
 *   recognize MODEL_FOLDER INK_FILE [LANGUAGE [OPTIONS]]
 *
 * A line of the file is a sample. " | " parts its strokes, a blank the points of a stroke, and a point is x,y with y
 * growing downward. What stands before the last TAB isn't read, nor are lines that begin with "#". LANGUAGE is a number
 * that scrb.h names, English without it, and OPTIONS are its options in hexadecimal: 80 for joined writing. */
#define _POSIX_C_SOURCE 200809L /* for getline */

#include <scrb/scrb.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

enum { kAlternatives = 4, kRows = 8, kColumns = 44 };

static SCRBSetting MakeSetting(int language, int options) {
  SCRBSetting setting = SCRBCreateSettingObject();
  SCRBAddLanguage(setting, language, SCRB_MULTI_LINE | options);
  /* Arabic, Hindi and their relatives are read a character at a time. */
  const int single = language >= SCRB_ARABIC && language <= SCRB_BENGALI;
  SCRBSetRecognitionMode(setting, single ? SCRB_SINGLE_CHARACTER : SCRB_MULTI_CHARACTER);
  SCRBSetAttribute(setting);
  return setting;
}

/* Adds the strokes of "x,y x,y | x,y ..." to the ink. */
static void ReadStrokes(const char* text, SCRBInk ink) {
  long x, y;
  int size;
  while (sscanf(text, " %ld,%ld%n", &x, &y, &size) == 2) {
    SCRBAddPoint(ink, (int32_t)x, (int32_t)y);
    text += size;
    if (strncmp(text, " |", 2) == 0) {
      SCRBEndStroke(ink);
      text += 2;
    }
  }
  SCRBEndStroke(ink);
}

/* The results are UTF-16. */
static void PrintText(const char16_t* text) {
  for (; text != NULL && *text != 0; ++text) {
    if (*text < 0x80) {
      putchar(*text);
    } else if (*text < 0x800) {
      printf("%c%c", 0xC0 | *text >> 6, 0x80 | (*text & 0x3F));
    } else {
      printf("%c%c%c", 0xE0 | *text >> 12, 0x80 | (*text >> 6 & 0x3F), 0x80 | (*text & 0x3F));
    }
  }
}

/* A line of the result is a list of words. Their k-th candidates together are the k-th reading of the line. A word that
 * has fewer keeps its best. */
static void PrintReading(SCRBLine line, uint32_t k) {
  for (uint32_t i = 0; i < SCRBGetBlockSize(line); ++i) {
    SCRBBlock word = SCRBGetBlock(line, i);
    if (i != 0) putchar(' ');
    PrintText(SCRBGetCandidate(word, k < SCRBGetCandidateSize(word) ? k : 0, NULL));
  }
}

static uint32_t CountReadings(SCRBLine line) {
  uint32_t most = 0;
  for (uint32_t i = 0; i < SCRBGetBlockSize(line); ++i) {
    const uint32_t count = SCRBGetCandidateSize(SCRBGetBlock(line, i));
    if (count > most) most = count;
  }
  return most;
}

/* What stands in a row beside the picture: the best reading of a line of writing, and below it the next ones. */
static void PrintResult(SCRBResult result, uint32_t row) {
  SCRBLine line = SCRBGetLine(result, row / 2);
  const uint32_t readings = CountReadings(line);
  if (row % 2 == 0 && readings != 0) PrintReading(line, 0);
  for (uint32_t k = 1; row % 2 == 1 && k < readings && k <= kAlternatives; ++k) {
    printf(k == 1 ? "  or " : ", ");
    PrintReading(line, k);
  }
}

/* The characters from U+2800 on are pictures of 2 x 4 dots. */
typedef struct {
  unsigned char dots[kRows][kColumns];
  uint32_t rows; /* with ink */
} Picture;

static void SetDot(Picture* picture, int x, int y) {
  static const unsigned char kDots[4][2] = {{0x01, 0x08}, {0x02, 0x10}, {0x04, 0x20}, {0x40, 0x80}};
  picture->dots[y / 4][x / 2] |= kDots[y % 4][x % 2];
  if (picture->rows < (uint32_t)y / 4 + 1) picture->rows = (uint32_t)y / 4 + 1;
}

static Picture Draw(SCRBInk ink) {
  Picture picture;
  memset(&picture, 0, sizeof(picture));
  int32_t count = 0, left = INT32_MAX, top = INT32_MAX, right = INT32_MIN, bottom = INT32_MIN, x, y;
  SCRBGetInkCount(ink, &count);
  for (int32_t i = 0; i < count; ++i) {
    SCRBGetInkPoint(ink, i, &x, &y);
    if (x == -1 && y == 0) continue; /* the end of a stroke */
    if (x < left) left = x;
    if (x > right) right = x;
    if (y < top) top = y;
    if (y > bottom) bottom = y;
  }
  double scale = (right - left) / (2.0 * kColumns - 1);
  if (scale < (bottom - top) / (4.0 * kRows - 1)) scale = (bottom - top) / (4.0 * kRows - 1);
  if (scale == 0) scale = 1;
  if (right - left < 2 * (bottom - top)) scale *= 2; /* a character or two */

  double from_x = -1, from_y = 0;
  for (int32_t i = 0; i < count; ++i) {
    SCRBGetInkPoint(ink, i, &x, &y);
    if (x == -1 && y == 0) {
      from_x = -1;
      continue;
    }
    const double to_x = (x - left) / scale, to_y = (y - top) / scale;
    const int steps = 4 * kRows;
    for (int k = from_x < 0 ? steps : 0; k <= steps; ++k) {
      const double t = (double)k / steps;
      SetDot(&picture, (int)(t == 1 ? to_x : from_x + (to_x - from_x) * t),
             (int)(t == 1 ? to_y : from_y + (to_y - from_y) * t));
    }
    from_x = to_x;
    from_y = to_y;
  }
  return picture;
}

static void Print(SCRBInk ink, SCRBResult result) {
  const Picture picture = Draw(ink);
  for (uint32_t row = 0; row < picture.rows || row < 2 * SCRBGetLineSize(result); ++row) {
    for (int i = 0; i < kColumns; ++i) {
      const char16_t dots[2] = {(char16_t)(0x2800 + (row < kRows ? picture.dots[row][i] : 0)), 0};
      PrintText(dots);
    }
    printf("   ");
    PrintResult(result, row);
    putchar('\n');
  }
  putchar('\n');
}

int main(int argc, char** argv) {
  if (argc < 3) {
    fprintf(stderr, "usage: recognize MODEL_FOLDER INK_FILE [LANGUAGE [OPTIONS]]\n");
    return 2;
  }
  FILE* file = fopen(argv[2], "r");
  if (file == NULL) {
    perror(argv[2]);
    return 1;
  }
  SCRBCreate();
  SCRBSetExternalResourcePath(argv[1]);
  SCRBSetting setting = MakeSetting(argc > 3 ? atoi(argv[3]) : 0, argc > 4 ? (int)strtol(argv[4], NULL, 16) : 0);
  SCRBInk ink = SCRBCreateInkObject();
  SCRBResult result = SCRBCreateResultObject();

  char* line = NULL;
  size_t size = 0;
  while (getline(&line, &size, file) != -1) {
    if (line[0] == '#' || line[0] == '\n') continue;
    const char* tab = strrchr(line, '\t');
    SCRBInkClear(ink);
    ReadStrokes(tab == NULL ? line : tab + 1, ink);
    if (SCRBRecognize(ink, result) != SCRB_OK) printf("Nothing recognised:\n");
    Print(ink, result);
  }

  free(line);
  fclose(file);
  SCRBDestroyResultObject(result);
  SCRBDestroyInkObject(ink);
  SCRBDestroySettingObject(setting);
  SCRBClose();
  return 0;
}
