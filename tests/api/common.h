/* What the C programs of this folder share: a check that goes on after a failure, and a pen. */
#ifndef TESTS_API_COMMON_H_
#define TESTS_API_COMMON_H_

#include <ctype.h>
#include <scrb/scrb.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

static int failures = 0;

#define EXPECT(actual, expected) Expect(__FILE__, __LINE__, #actual, (long)(actual), (long)(expected))

static inline void Expect(const char* file, int line, const char* what, long actual, long expected) {
  if (actual == expected) return;
  printf("%s:%d: %s is %ld, not %ld\n", file, line, what, actual, expected);
  ++failures;
}

#define EXPECT_TEXT(actual, expected) ExpectText(__FILE__, __LINE__, #actual, (actual), (expected))

static inline void ExpectText(const char* file, int line, const char* what, const char* actual, const char* expected) {
  if (strcmp(actual, expected) == 0) return;
  printf("%s:%d: %s is \"%s\", not \"%s\"\n", file, line, what, actual, expected);
  ++failures;
}

/* Removes a folder that the test made with mkdtemp. */
static inline void RemoveFolder(const char* folder) {
  char command[100];
  snprintf(command, sizeof(command), "rm -r %s", folder);
  EXPECT(system(command), 0);
}

/* Draws small v and z side by side. */
static inline void Write(SCRBInk ink, const char* letters, int left, int top) {
  static const int kV[4][2] = {{0, 300}, {40, 400}, {80, 500}, {160, 300}};
  static const int kZ[4][2] = {{0, 300}, {160, 300}, {0, 490}, {160, 490}};
  for (; *letters != '\0'; ++letters, left += 260) {
    const int(*corners)[2] = *letters == 'v' ? kV : kZ;
    for (int i = 0; i < 24; ++i) {
      const int* a = corners[i / 8];
      const int* b = corners[i / 8 + 1];
      SCRBAddPoint(ink, left + a[0] + (b[0] - a[0]) * (i % 8) / 7, top + a[1] + (b[1] - a[1]) * (i % 8) / 7);
    }
    SCRBEndStroke(ink);
  }
}

/* The first text of every block in small letters, blocks parted by blanks and lines by "/". Valid until the next call.
 */
static inline const char* Read(SCRBResult result) {
  static char text[200];
  size_t size = 0;
  for (uint32_t i = 0; i < SCRBGetLineSize(result); ++i) {
    SCRBLine line = SCRBGetLine(result, i);
    if (i != 0) text[size++] = '/';
    for (uint32_t j = 0; j < SCRBGetBlockSize(line); ++j) {
      int32_t length = 0;
      const char16_t* candidate = SCRBGetCandidate(SCRBGetBlock(line, j), 0, &length);
      if (j != 0) text[size++] = ' ';
      for (int32_t k = 0; k < length && size < sizeof(text) - 3; ++k) text[size++] = (char)tolower(candidate[k]);
    }
  }
  text[size] = '\0';
  return text;
}

#endif
