/* Reads Hangul with good and with damaged models: hangul_test MODEL_FOLDER */

#include <sys/stat.h>
#include <unistd.h>

#include "common.h"

/* Draws Hangul from tables of corners and checks at which place among the candidates the right
   character comes, first under several options and then with damaged model files. The damage test
   flips one byte at a time in a copy of the Korean file and expects recognition to fail, then goes
   back to the good folder. The tests share the setting, ink and result. Since main moves into a
   temporary folder before the models are used, MODEL_FOLDER must be an absolute path. */
static SCRBSetting setting;
static SCRBInk ink;
static SCRBResult result;

/* The first two are languages for SCRBAddLanguage; the rest are bits for its options and can be
   combined. */
enum { kKorean = 101, kNumeric = 131, kCommon = 0x100, kAll = 0x200, kConsonants = 0x400 };

typedef struct {
  int x, y;
} Corner;
/* A table of strokes ends with a count of 0, and Draw relies on that to stop. Other strokes need
   at least 2 corners. */
typedef struct {
  Corner corners[8];
  int count;
} Stroke;

/* The syllable U+AC01, with its strokes in writing order. */
static const Stroke kGak[] = {{{{10, 20}, {130, 20}, {110, 120}}, 3},
                              {{{220, 0}, {220, 160}}, 2},
                              {{{220, 80}, {290, 80}}, 2},
                              {{{60, 190}, {230, 190}, {220, 290}}, 3},
                              {{{0}}, 0}};
static const Stroke kTtom[] = {{{{30, 0}, {130, 0}}, 2},      {{{30, 0}, {30, 80}, {130, 80}}, 3},
                               {{{160, 0}, {260, 0}}, 2},     {{{160, 0}, {160, 80}, {260, 80}}, 3},
                               {{{145, 105}, {145, 160}}, 2}, {{{0, 160}, {290, 160}}, 2},
                               {{{60, 190}, {60, 290}}, 2},   {{{60, 190}, {230, 190}, {230, 290}}, 3},
                               {{{60, 290}, {230, 290}}, 2},  {{{0}}, 0}};
static const Stroke kRieul[] = {{{{20, 0}, {240, 0}, {235, 130}}, 3},
                                {{{25, 130}, {235, 130}}, 2},
                                {{{25, 130}, {30, 270}, {260, 265}}, 3},
                                {{{0}}, 0}};
/* The letter of kRieul, drawn flatter, above a vowel: TestOptions checks that the two are told
   apart. */
static const Stroke kRo[] = {
    {{{70, 0}, {220, 0}, {215, 60}}, 3}, {{{75, 60}, {215, 60}}, 2},  {{{75, 60}, {75, 130}, {230, 125}}, 3},
    {{{145, 165}, {145, 240}}, 2},       {{{0, 240}, {290, 240}}, 2}, {{{0}}, 0}};

static void Draw(const Stroke* strokes, int points) {
  SCRBInkClear(ink);
  for (; strokes->count != 0; ++strokes) {
    for (int i = 0; i < points; ++i) {
      /* Counts in steps of 1 / (points - 1) of a side, so whole numbers suffice. With 3 corners
         and 15 points, point 7 gives 14, which is side 1 with way 0: exactly the middle corner. */
      const int at = i * (strokes->count - 1);
      /* The last point would otherwise start a side that isn't there: 28 / 14 is 2, but the last
         side is 1, with way 14. */
      const int k = i == points - 1 ? strokes->count - 2 : at / (points - 1);
      const Corner* a = &strokes->corners[k];
      const int way = at - k * (points - 1);
      SCRBAddPoint(ink, a[0].x + (a[1].x - a[0].x) * way / (points - 1),
                   a[0].y + (a[1].y - a[0].y) * way / (points - 1));
    }
    SCRBEndStroke(ink);
  }
}

static void Choose(int options, int digits) {
  SCRBClearLanguage(setting);
  SCRBAddLanguage(setting, kKorean, options);
  if (digits != 0) SCRBAddLanguage(setting, kNumeric, 0);
  SCRBSetRecognitionMode(setting, SCRB_SINGLE_CHARACTER);
  SCRBSetAttribute(setting);
}

/* The place of a character among the candidates, -1 for none. */
static int PlaceOf(char16_t character) {
  /* A failed recognition looks the same as a character that isn't among the candidates. */
  if (SCRBRecognize(ink, result) != SCRB_OK) return -1;
  SCRBBlock block = SCRBGetBlock(SCRBGetLine(result, 0), 0);
  for (uint32_t i = 0; i < SCRBGetCandidateSize(block); ++i) {
    int32_t length = 0;
    if (SCRBGetCandidate(block, i, &length)[0] == character) return (int)i;
  }
  return -1;
}

static void TestOptions(void) {
  /* The first two rows differ in the number of points alone. The next two read the same strokes,
     and U+B620 has to be missing with kCommon. */
  static const struct {
    const Stroke* strokes;
    int points, options, digits;
    char16_t character;
    int place;
  } kCases[] = {
      {kGak, 15, 0, 0, u'\uAC01', 0},
      {kGak, 300, 0, 0, u'\uAC01', 0},
      {kTtom, 20, kAll, 0, u'\uB620', 0},
      {kTtom, 20, kCommon, 0, u'\uB620', -1},
      {kRieul, 20, kCommon | kConsonants, 1, u'\u3139', 0},
      {kRo, 20, kCommon | kConsonants, 1, u'\uB85C', 0},
  };
  for (size_t i = 0; i < sizeof(kCases) / sizeof(kCases[0]); ++i) {
    Choose(kCases[i].options, kCases[i].digits);
    Draw(kCases[i].strokes, kCases[i].points);
    const int place = PlaceOf(kCases[i].character);
    if (place != kCases[i].place) printf("case %zu:\n", i);
    EXPECT(place, kCases[i].place);
  }
}

/* Lowest byte first. The cast keeps a high last byte from being shifted into the sign of an int. */
static uint32_t ReadU32(const unsigned char* p) { return p[0] | p[1] << 8 | p[2] << 16 | (uint32_t)p[3] << 24; }

/* The file is closed before the folder is set, so the engine can't meet a half-written one. The
   folder "damaged" must exist. */
static void WriteModels(const unsigned char* data, size_t size) {
  FILE* file = fopen("damaged/ko.hdb", "wb");
  EXPECT(file != NULL && fwrite(data, 1, size, file) == size, 1);
  if (file != NULL) fclose(file);
  SCRBSetExternalResourcePath("damaged/");
}

/* Any byte of the letters' length and of the first letter may be wrong. */
static void TestDamagedLetters(const char* models) {
  /* Static because 16 MiB is too much for many stacks; a model file has to fit. */
  static unsigned char data[1 << 24];
  char path[1000];
  snprintf(path, sizeof(path), "%s/ko.hdb", models);
  FILE* file = fopen(path, "rb");
  const size_t size = file == NULL ? 0 : fread(data, 1, sizeof(data), file);
  if (file != NULL) fclose(file);
  static const unsigned char kLetters[8] = {2, 0, 4, 0, 86, 0, 0, 0}; /* model, database, language, vendor */
  /* Records follow each other from byte 96. A head has 44 bytes, with the length of the data
     behind it at 36: a length of 100 leads from 96 to 240. */
  size_t record = 96;
  while (record + 44 < size && memcmp(data + record, kLetters, sizeof(kLetters)) != 0) {
    record += 44 + ReadU32(data + record + 36);
  }
  EXPECT(record + 44 < size, 1);
  /* Without the record the writes below would miss the buffer. Failures in TestOptions end the
     test here as well. */
  if (failures != 0) return;

  mkdir("damaged", 0700);
  /* The new engine has none of the good models that TestOptions read. */
  SCRBClose();
  SCRBCreate();
  Choose(0, 0);
  Draw(kGak, 20);
  for (size_t i = 0; i < 16; ++i) {
    /* Flipping all the bits is sure to change the byte, and flipping them again puts it back, so
       one byte is wrong at a time. */
    unsigned char* byte = &data[record + 44 + i];
    *byte ^= 0xff;
    WriteModels(data, size);
    const uint32_t code = SCRBRecognize(ink, result);
    const int is_read = i != 12 && i != 13 && (i < 10 || i > 11); /* the others aren't */
    if (is_read && code != SCRB_FAILED) printf("byte %zu:\n", i);
    if (is_read) EXPECT(code, SCRB_FAILED);
    *byte ^= 0xff;
    if (!is_read) {
      /* Damage in bytes 10 to 13 isn't noticed, so the engine may now hold the letters. A new one
         has to read the next damaged file, and needs the setting installed again. */
      SCRBClose();
      SCRBCreate();
      SCRBSetAttribute(setting);
    }
  }
  SCRBSetExternalResourcePath(models);
  /* The ink is still kGak. The engine that just failed has to recover once it gets good models,
     without a restart. */
  EXPECT(PlaceOf(u'\uAC01'), 0);
}

int main(int argc, char** argv) {
  if (argc != 2) return 2;
  char folder[] = "/tmp/hangul_test-XXXXXX";
  /* The damaged files are written with relative paths, so they land in this folder, which is
     removed at the end. */
  if (mkdtemp(folder) == NULL || chdir(folder) != 0) return 2;

  EXPECT(SCRBCreate(), SCRB_OK);
  EXPECT(SCRBSetExternalResourcePath(argv[1]), SCRB_OK);
  setting = SCRBCreateSettingObject();
  ink = SCRBCreateInkObject();
  result = SCRBCreateResultObject();
  TestOptions();
  TestDamagedLetters(argv[1]);
  SCRBDestroyResultObject(result);
  SCRBDestroyInkObject(ink);
  SCRBDestroySettingObject(setting);
  SCRBClose();
  RemoveFolder(folder);
  return failures != 0;
}
